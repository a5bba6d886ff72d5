#pragma once

#include <QHash>
#include <QVariant>
#include <functional>
#include <map>
#include <vector>

#include "ado/Connection.h"
#include "common/Names.h"
#include "standards/Entry.h"
#include "standards/Vocabulary.h"

namespace standards {

// Part of a statement.
struct Term {
    QString sql;
    Type type;
};

// A table with one row for each person. Every line of a formula fills a column for all persons at once, and
// lines that don't need each other do it in one statement.
class Worksheet {
  public:
    // Kept: see standards::run; empty = nothing. "Finds": whatever is otherwise stays, and is added to the
    // table.
    Worksheet(ado::Connection& cn, const QString& category, const QString& kept = {}, bool finds = false);

    // Column with a field of the person's current row in a set, as computed so far, or of the row before
    // that.
    QString read(const QString& set, bool former, const QString& field, Type type);
    struct Line {
        Term value;
        QString title;       // where it stands, for messages
        bool needed = true;  // every person must get a value
        QString asked = {};  // what the officer fills in, where it isn't a field
    };
    QString compute(const Line& line);
    // What was computed last goes into the current rows at the end.
    void write(const QString& set, const QString& field);
    QString table(const QString& set) const { return common::SetTable(set, category_).name(); }
    // Column with the ID below which stand the wages from before the business.
    QString wageEnd();
    // Table with the columns k1 to kn and amount.
    QString standard(const NamedStandard& standard);
    // Table with the moves between its grades: grade, step, fresh (the new grade), reached (its step),
    // recounts.
    QString moves(const NamedStandard& standard);

    // Computes and writes everything or nothing. Persons: a table with the column B0110A0100.
    void run(const QString& persons);
    void findChanged(const QString& persons) { work(computation(persons)); }
    // What a field will get once the persons have new rows: into a table (B0110A0100, Value). Who gets no
    // value, or no wage, isn't there.
    void foresee(const QString& persons, const QString& field, const QString& wage, const QString& into);
    QStringList results() const;  // "A058.E5804"

  private:
    struct Read {
        QString field, column;
        Type type;
    };
    struct Record {
        QString set;
        bool former;
        QString id;  // column with the row's ID
        std::vector<Read> reads = {};
        QHash<QString, QString> writes = {};  // field, column or value
    };
    struct Column {
        QString name;  // or the value, when it is the same for everybody
        Line line;
        int level;                     // above those of the columns that it uses; 0 has nothing to compute
        QString set = {}, field = {};  // that it is written into, if any
        QString target() const { return set + "." + field; }
    };
    Record& record(const QString& set, bool former);
    QString newColumn(const char* type);
    bool mayStay(const QString& target) const { return finds_ || keptFields_.contains(target); }
    static QString isRowOf(const Record& record, const QString& row);
    QString formerRow(const QString& set);
    std::vector<std::function<void()>> computation(const QString& persons);
    void work(const std::vector<std::function<void()>>& steps);

    void makeStandard(const NamedStandard& standard);
    QString movesFor(const NamedStandard& standard) const;
    void makeMoves(const NamedStandard& standard);
    void makeRows(const QString& persons);
    void compute(int level);
    void keep(const Column& column);
    void addChanged(const Column& column);
    QString currentRow(const QString& set);
    void requireValues();
    QString reason(const Column& line);
    QVector<common::PersonKey> those(const QString& condition);
    QString nameOf(const QString& set, const QString& field);
    void store(const Record& record);
    Lack lacking(const QString& condition);

    ado::Connection& cn_;
    QString category_;
    QString kept_;            // table of the fields that stay
    QStringList keptFields_;  // those that it names
    bool finds_;              // see the constructor
    bool areRowsNew_ = true;  // else the current ones are those before them
    QStringList columns_;     // with their types
    QString wageEnd_;
    std::map<QString, int> levels_;  // of computed columns
    std::vector<Record> records_;
    std::vector<Column> lines_;
    std::vector<NamedStandard> standards_, graded_;  // graded_: those whose moves are needed
};

}  // namespace standards
