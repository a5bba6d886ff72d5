#pragma once

#include <QHash>
#include <QStringList>
#include <QVariant>
#include <functional>

#include "common/CodeBook.h"
#include "sheetroll/Rosters.h"
#include "sheetroll/Settings.h"

namespace sheetroll {

// The lines of a roster for all chosen persons, ready for the sheet.
class RosterRows {
  public:
    RosterRows(const Settings& settings, const Roster& roster, int year);
    RosterRows(const RosterRows&) = delete;
    RosterRows& operator=(const RosterRows&) = delete;

    int count() const { return int(lines_.size()); }
    // Of the first, second … column: descriptions in place of codes; invalid where nothing is to stand.
    QVariantList values(int line) const;
    // Who has wage changes that found no place, and which. Of a business everybody is looked for.
    const QStringList& unplaced() const { return unplaced_; }

  private:
    struct Cell {
        int number;
        Group group;
        QString codes;
        bool knownOnly;                        // a code without a description stays empty
        const ado::Recordset* rows = nullptr;  // persons or wages
        int place = 0;                         // in them
    };
    struct PersonLine : Line {
        int person;
        bool isFirst;
    };
    using SqlOf = std::function<QString(const QString& field)>;
    void chooseFields(const Settings& settings, const Roster& roster, const SqlOf& sqlOf,
                      const QHash<QString, QString>& classes, QStringList& ofPerson, QStringList& ofWage);
    struct Sets;
    void addPerson(int person, Career& career, const Sets& sets);
    QVariant value(const PersonLine& line, const Cell& cell) const;
    QVariant shown(const Cell& cell, const QVariant& value) const;

    common::CodeBook codes_;
    std::vector<Cell> cells_;
    ado::Recordset persons_, wages_;
    std::vector<std::array<QString, 2>> assessments_;  // of the year before and the last year, by person
    std::vector<PersonLine> lines_;
    QStringList unplaced_;
    int year_;
    bool isOfBusiness_;
};

}  // namespace sheetroll
