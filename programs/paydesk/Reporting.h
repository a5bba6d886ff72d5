#pragma once

#include <QString>

class QWidget;

namespace paydesk {

class Session;

// The wage changes on their way to the superior office and back. Both ask for the file and tell what became
// of it.

// Saved businesses of the persons of a key query, in the calculation database.
bool canReport(Session& session, const QString& persons);
void report(Session& session, const QString& persons, QWidget* window);
// The answer to a report, or a report of this office that is taken back.
void receiveDecision(Session& session, QWidget* window);

}  // namespace paydesk
