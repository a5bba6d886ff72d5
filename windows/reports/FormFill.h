#pragma once

#include "reports/Expression.h"
#include "reports/Sheet.h"
#include "reports/WageItems.h"

namespace reports {

// Writes data into a form. One object serves one category and many persons.
class FormFill {
  public:
    FormFill(ado::Connection& cn, const forms::Form& form, const QString& category, const Reading& reading);
    FormFill(const FormFill&) = delete;
    FormFill& operator=(const FormFill&) = delete;

    // The form without data; a roster with one empty line. With a unit it is this unit's and the category's.
    Sheet empty(const QString& unit = {});

    // Registration forms. Reads some persons (or units) at once, then gives each one's form in this order; a
    // key that the user may not see, or that isn't there, has none.
    void read(const std::vector<common::PersonKey>& keys);
    std::optional<Sheet> registration(const common::PersonKey& key);
    // Where the values of the last one come from: cells that are one field and nothing else. On a card the
    // user types there.
    struct Source {
        Sheet::Place cell;
        QString set, field;
        int record;  // in a table of the set's records; -1 = the current one
        int id;      // of the row; 0 = not stored yet
        QVariant value;
    };
    const std::vector<Source>& sources() const { return sources_; }

    // Rosters and statistics of the persons who meet a condition on the main set.
    struct Scope {
        QString unit, department, condition;  // codes include what lies below them; condition: a key query
    };
    Sheet table(const Scope& scope, const QDate& today = {});
    int count() const { return data_.count(); }  // persons read last

  private:
    struct Piece {
        QString text;
        Expression value = {};
        bool isValue = false, isChoice = false;  // isChoice: the value tells which records
        int set = -1, last = 0;
        std::vector<Piece> parts = {};
    };
    struct Cell {
        const forms::Cell* form;
        std::vector<Piece> pieces;
    };
    struct Row {
        const forms::Row* form;
        int set;
        std::vector<Cell> cells;
        // Of a row for each amount: those rows, and whether somebody has one.
        std::vector<Row> amounts = {};
        Expression isShown = {};
    };
    class TextBuilder;
    std::vector<Piece> compiled(const std::vector<forms::Piece>& pieces);
    Row compiled(const forms::Row& row);
    Row compiled(const forms::Row& row, const WageItem& item);
    void readWage(const common::Rights& rights);
    void begin(const QString& unit, const QString& department = {}, const QDate& today = {});
    Sheet frame() const;
    // Without a place: only what is known without data.
    void add(Sheet& sheet, const Row& row, const FormData::Place* place) const;
    void write(TextBuilder& text, const std::vector<Piece>& pieces, const FormData::Place* place) const;
    void addAmounts(Sheet& sheet, const Row& row, const FormData::Place& place) const;
    void fill(Sheet& sheet, Sheet::Place at, const std::vector<Piece>& pieces,
              const FormData::Place* place) const;
    void noteSources(const Sheet& sheet, const Row& row, const FormData::Place& place);
    void addEnd(Sheet& sheet, const Row& row, const FormData::Place* place) const;
    void hideEmptyColumns(Sheet& sheet, int lastPerson) const;

    ado::Connection &cn_, &photos_;
    forms::Form form_;
    QString category_, categoryName_;
    FormData data_;
    Expression::Report report_;
    std::vector<WageItem> wage_;
    std::vector<Row> rows_;
    std::vector<Source> sources_;
};

}  // namespace reports
