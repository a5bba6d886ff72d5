#pragma once

#include <QDate>
#include <QMap>
#include <QStringList>
#include <QVariant>
#include <vector>

// Wage histories of the sample persons: the reform of 2006 and what posts and assessments make of it.
namespace database {

inline constexpr int lastAssessment = 2025;

struct Person {
    QString category, unit, department, name, sex, education;
    QDate birth, start;
    struct Appointment {
        int year;
        QString post;
    };
    std::vector<Appointment> posts;
    QMap<int, QString> results;  // assessments other than the usual one
    int until = lastAssessment;  // no wage change after this year
    int left = 0;                // year of retirement
    QString athlete;

    bool inOrgan() const { return category == "A001" || category == "A021" || category == "A022"; }
    QString result(int year) const;  // of the yearly assessment
    bool passed(int year) const;     // competent or better
    // The post of that year; nothing before the first one.
    const Appointment* postIn(int year) const;
};

using Columns = QList<std::pair<QString, QVariant>>;

// One order and the wage that it sets.
struct WageChange {
    QDate date;
    QString kind, reason;
    int gradeYear = 0, stepYear = 0;  // from which years count for the next rise
    Columns wage;
    int total = 0;
};
std::vector<WageChange> career(const Person& person);

}  // namespace database
