#pragma once

#include <QDate>
#include <QMap>
#include <QStringList>
#include <QVariant>
#include <vector>

// Wage histories of the sample persons: the reform of 2006 and what posts and assessments make of it.
namespace database {

int lastAssessment();  // the year before the one in which the sample is made

// Years that count for the reform: both end years.
constexpr int yearsTo2006(int year) {
    return 2006 - year + 1;
}

struct Person {
    QString category, unit, department, name, sex, education;
    QDate birth, start;
    struct Appointment {
        int year;
        QString post;
    };
    std::vector<Appointment> posts;
    QMap<int, QString> results;    // assessments other than the usual one
    int until = lastAssessment();  // no wage change after this year; 2005: not yet reformed
    int left = 0;                  // year of retirement
    int leftMonth = 1;
    QString station;
    QString group;  // special group, such as 18 for athletes

    bool isCivilServant() const {
        return category == "A001" || category == "A022" || (category == "A003" && unit == "0101");
    }
    bool isAthlete() const { return group == "18" || group == "19" || group == "1A" || group == "1B"; }
    bool isWorker() const { return category == "A021" || (category == "A002" && education >= "07"); }
    // For who started after the reform: the end of his probation, and the post that his education then gives
    // him.
    QDate confirmed() const;
    QString firstPost() const;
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

// Columns of the main set about the reform of 2006. No result: the person still waits for it.
Columns reformRecord(const Person& person, const WageChange* result);

}  // namespace database
