#pragma once

#include "common/PersonKeys.h"
#include "common/Rights.h"
#include "duewatch/Person.h"
#include "standards/Standards.h"

namespace duewatch {

// Persons of a unit and its sub-units whom the user may see.
QString unitQuery(const QString& category, const QString& unit, const common::Rights& rights);
// Those of them whom a check of the year asks about. Who has an order of a later year is done already.
QString personQuery(const QString& category, const QString& unit, int year, const common::Rights& rights);

// Names of those whom the year before didn't assess: a rise of theirs may be hidden.
QStringList unassessed(ado::Connection& cn, const QString& category, const QString& personQuery, int year);

// Who of a unit's persons can't be checked by what is probably a slip, each with it: "何俊（没有职务）".
QStringList unchecked(ado::Connection& cn, const QString& category, const QString& unitQuery);

// Finds whose grade, step or salary scale rises in a year. Every checked person gets a reminder row of the
// year (A011) that tells the kind of rise or the reason against it, and the years without a competent
// assessment are counted anew. All of it is written, or nothing.
class YearCheck {
  public:
    YearCheck(ado::Connection& cn, const QString& category, standards::Standards& standards)
        : cn_(cn), category_(category), standards_(standards) {}

    void run(const QString& personQuery, int year);

  private:
    struct Reminder {
        common::PersonKey key;
        QString kind, remark;
        QVariant grade, step, wage;
        bool isWithheld = false;  // a due grade rise
    };
    struct Count {
        common::PersonKey key;
        QVariantList values;
    };

    void check(const common::PersonKeys& persons);
    // Fields of everybody's current row as the orders are counted: saved ones too.
    QHash<QString, QStringList> current(const char* set, const char* fields, const QString& keys,
                                        const QString& which = {}) const;
    // On somebody who is due: was he so a year before already, with the same wage?
    QString remarkOn(bool wasDue, const common::PersonKey& person) const;
    bool isLastScale(const QString& kind, const QString& scale);
    void checkCivilServants(const QString& keys);
    void checkCivilServantsByReform(const QString& keys);
    void checkOrganWorkers(const QString& keys);
    void checkInstitutionStaff(const QString& keys);
    void countAthletes();
    void countTechnicalGrades(const QString& keys);
    void remind(const Person& person, const QString& kind, const QString& remark = {});
    void writeReminders(const QString& keys);
    void writeCounts(const common::SetTable& table, const QStringList& fields, const QString& keys,
                     const std::vector<Count>& counts);

    ado::Connection& cn_;
    const QString category_;
    standards::Standards& standards_;
    int year_ = 0;
    Persons persons_;
    // The start of the last order that didn't only bring new standards.
    QHash<QString, QStringList> paidSince_;
    std::vector<Reminder> reminders_;
};

}  // namespace duewatch
