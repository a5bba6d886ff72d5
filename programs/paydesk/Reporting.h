#pragma once

#include <QString>

class QWidget;

namespace paydesk {

class Session;

// The wage changes on their way to the superior office and back. Both ask for the file and tell what became
// of it.

// Saved businesses of the persons of a key query, in the calculation database. "All": those among whom
// somebody may look for a name; who isn't reported is told. Answers how many were; 0: the officer cancelled.
int report(Session& session, const QString& business, const QString& persons, const QString& all,
           QWidget* window);
// Whoever came from elsewhere and has a saved wage, of the unit and category at hand.
void reportNewcomers(Session& session, QWidget* window);
// The answer to a report, or a report of this office that is taken back.
void receiveDecision(Session& session, QWidget* window);

// Where a report goes; empty: the officer cancelled.
QString reportFile(Session& session, const QString& business, QWidget* window);
bool mayTakeBack(int persons, QWidget* window);

}  // namespace paydesk
