/*
 * Builds the SQL of a grid as text, once in the constructor, from pieces that the other methods
 * put together. from_ and where_ hold the joined tables and the conditions, order_ the sorting,
 * and oneRow_ the access to a single row by its key. Each key statement starts with unit, person
 * and ID, so readers can go by column number. In the usual order of persons, keys() leaves the
 * sorting to its caller and numberOrder_ names the columns for it; with groups or sort keys of its
 * own, the database sorts.
 */
#include "grid/RowpadQuery.h"

#include <QRegularExpression>
#include <stdexcept>

#include "common/Names.h"
#include "common/Tables.h"

namespace grid {

using common::quoted;

namespace {

// True if a condition limits nothing: it is blank, or the word for "all" in any case.
bool means(const QString& text, const char* all) {
    return text.trimmed().isEmpty() || text.trimmed().compare(QLatin1String(all), Qt::CaseInsensitive) == 0;
}

// Where the rows of a set are read, under the set's own name.
QString tableOf(const RowpadSource& settings, const QString& set) {
    // With "T1" instead of "A058" this gives "T1 AS A058", so all other clauses can go on naming
    // A058.
    const QString other = settings.Instead.value(set);
    return other.isEmpty() ? set : other + " AS " + set;
}

}  // namespace

QString RowpadSource::rowCondition() const {
    // Each condition gets its own brackets, or an OR inside one would loosen the others. Empty if
    // there is none.
    QStringList all;
    for (const QString& condition : {HistoryCondition, PeriodFilter})
        if (!condition.trimmed().isEmpty())
            all << "(" + common::withMainSet(condition, table().main().name()) + ")";
    if (CurrentRecordsOnly && !table().isMain()) all << "LEFT(Status,1)='1'";
    return all.join(" AND ");
}

RowpadQuery::RowpadQuery(const RowpadSource& settings, const QVector<common::Field>& columns) {
    // The order of the steps counts: the names and flags are read by source(), conditions() and
    // addOrder(), and addOrder() must run before hasPlaces() and order_ are used.
    const common::SetTable table(settings.SetID, settings.TypeID);
    units_ = settings.isUnitSet();
    isMain_ = table.isMain();
    table_ = table.name();
    main_ = table.main().name();
    key_ = units_ ? table_ + ".B0110,'' AS A0100," : table_ + ".B0110," + table_ + ".A0100,";
    all_ = " FROM " + tableOf(settings, table_);
    from_ = " FROM " + source(settings);
    where_ = " WHERE " + conditions(settings);
    addOrder(settings);
    numbers_ = table_ + ".ID" + (hasPlaces() ? "," + main_ + ".ID AS oID" : "");
    isOfQuery_ = isMain_ && !means(settings.Condition, "UN");
    // Kept without its "SELECT TOP n", which keysOfFirst() puts in front.
    if (!isMain_ && !numberOrder_.empty() && settings.MasterB0110.isEmpty() &&
        means(settings.Condition, "UN")) {
        const QStringList chosen = persons(settings);
        firstPersons_ = main_ + ".B0110+" + main_ + ".A0100 FROM " + main_ +
                        (chosen.isEmpty() ? QString() : " WHERE " + chosen.join(" AND ")) + " ORDER BY " +
                        main_ + ".ID";
    }

    QStringList values;
    if (!units_ && !isMain_) values << main_ + ".A0101";
    for (const common::Field& column : columns) values << table_ + "." + column.name;
    const QString all = values.isEmpty() ? QString() : "," + values.join(',');
    // Leaves out the conditions of the list, so a row can still be read after a change made it
    // unfit for them. The question marks must stay in the order of parameters().
    oneRow_ = " FROM " + joined(tableOf(settings, table_)) + " WHERE " + table_ + ".B0110=?" +
              (units_ ? "" : " AND " + table_ + ".A0100=?") + (isMain_ ? "" : " AND " + table_ + ".ID=?");
    isMarked_ = !isMain_ && !settings.isAlone && settings.Instead.isEmpty();
    // One more for the ID in front. A sub-set of persons with two fields reads ID, A0101 and both
    // fields, so this is 4, and the columns of the whole row begin at number 4.
    valueCount_ = int(values.size()) + 1;
    row_ = "SELECT " + table_ + ".ID" + all + (isMarked_ ? "," + table_ + ".*" : "") + oneRow_;
    full_ = "SELECT " + key_ + main_ + ".B0110 AS mB0110," + (units_ ? "''" : main_ + ".A0100") +
            " AS mA0100," + table_ + ".ID" + all + from_ + where_ + order_;
}

// A person has one row in a main set, whose ID is a place that changes.
QVariantList RowpadQuery::parameters(const common::RowKey& row) const {
    // Gives unit, person and ID for a sub-set of persons, unit and person for their main set, unit
    // and ID for a sub-set of units.
    QVariantList out{row.person.unit};
    if (!units_) out << row.person.person;
    if (!isMain_) out << row.id;
    return out;
}

common::RowMark RowpadQuery::markOf(const ado::Recordset& row) const {
    // The name is split behind the set: "A058A001" gives "A058" and "A001".
    return isMarked_ ? common::markOf({table_.left(4), table_.mid(4)}, row, 0, valueCount_) : 0;
}

// Conditions on the rows name their columns bare, so they stand inside, where no other table is.
QString RowpadQuery::source(const RowpadSource& settings) const {
    const QString own = tableOf(settings, table_), rows = settings.rowCondition();
    return joined(rows.isEmpty() ? own : "(SELECT * FROM " + own + " WHERE " + rows + ") AS " + table_);
}

QString RowpadQuery::joined(const QString& own) const {
    // A main set needs no join. For the others, the inner join drops rows whose person or unit
    // isn't in the main set.
    if (isMain_) return own;
    return own + " INNER JOIN " + main_ + " ON " + main_ + ".B0110=" + table_ + ".B0110" +
           (units_ ? QString() : " AND " + main_ + ".A0100=" + table_ + ".A0100");
}

QStringList RowpadQuery::persons(const RowpadSource& settings) const {
    QStringList out;
    const QString key = settings.table().key(main_);
    if (!means(settings.Condition, "UN"))
        out << key + " IN (" + common::withMainSet(settings.Condition, main_) + ")";
    if (!means(settings.DeptCondition, "1=1"))
        out << "(" + common::withMainSet(settings.DeptCondition, main_) + ")";
    // The user's rights are added whatever the other conditions say; all of them are joined by
    // AND.
    if (const QString own = settings.rights.clause(settings.table().main()); !own.isEmpty()) out << own;
    return out;
}

QString RowpadQuery::conditions(const RowpadSource& settings) const {
    QStringList all = persons(settings);
    if (!settings.MasterB0110.isEmpty()) all << table_ + ".B0110=" + quoted(settings.MasterB0110);
    if (!settings.MasterA0100.isEmpty() && !units_) all << table_ + ".A0100=" + quoted(settings.MasterA0100);
    // Never empty, so that others can append " AND ..." to where_ without a test.
    return all.isEmpty() ? "(1=1)" : "(" + all.join(" AND ") + ")";
}

// A field of another set counts by the person's current row there.
QString RowpadQuery::valueOf(const RowpadSource& settings, const QString& field) const {
    if (field.compare("B0110", Qt::CaseInsensitive) == 0) return main_ + ".B0110";
    const std::optional<common::Field> known = common::findField(*settings.Cn, field);
    // Empty if the dictionary doesn't know the field or its table has no such column. addOrder()
    // then skips the field, while expressionOf() throws.
    if (!known) return {};
    const common::SetTable table(known->set, settings.TypeID);
    if (!common::hasColumn(settings.dataCn(), table.name(), known->name)) return {};
    const QString column = table.name() + "." + known->name;
    if (table.name() == table_ || table.name() == main_) return column;
    // TOP 1 because a subquery used as a value may give only one row: of several current rows the
    // highest ID counts, and without one the value is NULL.
    return "(SELECT TOP 1 " + column + " FROM " + tableOf(settings, table.name()) + " WHERE " +
           table.same(table.name(), main_) + " AND LEFT(" + table.name() + ".Status,1)='1' ORDER BY " +
           table.name() + ".ID DESC)";
}

void RowpadQuery::addOrder(const RowpadSource& settings) {
    QStringList keys;
    for (const QString& name : settings.groupFields()) {
        // The first empty name ends the list, whereas a field that can't be read is only passed
        // over.
        if (name.isEmpty()) break;
        const QString expression = valueOf(settings, name);
        if (expression.isEmpty()) continue;
        // B0110 needs no entry in the dictionary to be sorted by, so a heading is made up for it
        // here.
        groups_ << common::findField(*settings.Cn, name)
                       .value_or(common::Field{"", "B0110", "单位", common::Field::Text, 20, 0, "UN", ""});
        groupExpressions_ << expression;
        keys << expression;
    }
    for (const SortKey& key : settings.sortKeys()) {
        if (key.field.isEmpty()) break;
        // A sort key that is a group field already is left out, with its direction: within a group
        // it has one value, and SQL Server refuses a column named twice in ORDER BY.
        const QString expression = valueOf(settings, key.field);
        if (!expression.isEmpty() && !keys.contains(expression))
            keys << expression + (key.descending ? " DESC" : "");
    }
    // Numbers of columns, from 0: 2 is the row's ID and 3 is oID, the person's place. A sub-set
    // thus goes by person first, then by ID.
    if (keys.isEmpty() && !units_) numberOrder_ = isMain_ ? std::vector{2} : std::vector{3, 2};
    keys << (units_ ? main_ + ".B0110" : main_ + ".ID");
    if (!isMain_) keys << table_ + ".ID";
    order_ = " ORDER BY " + keys.join(',');
}

QString RowpadQuery::keys() const {
    // No ORDER BY here. In the other case the group values follow the ID as g1, g2 and so on, so
    // column 3 is oID or g1 depending on the order.
    if (!numberOrder_.empty()) return "SELECT " + key_ + numbers_ + from_ + where_;
    QString groups;
    for (qsizetype i = 0; i < groupExpressions_.size(); ++i)
        groups += "," + groupExpressions_[i] + QString(" AS g%1").arg(i + 1);
    return "SELECT " + key_ + table_ + ".ID" + groups + from_ + where_ + order_;
}

QString RowpadQuery::keysOfPerson() const {
    // Works only while keys() ends with its conditions; behind an ORDER BY the added text would be
    // no valid SQL.
    return keys() + " AND " + table_ + ".B0110=? AND " + table_ + ".A0100=?";
}

QString RowpadQuery::firstKeys(int count) const {
    return "SELECT TOP " + QString::number(count) + " " + key_ + numbers_ + from_ + where_ + order_;
}

QString RowpadQuery::keysOfFirst(int count) const {
    if (firstPersons_.isEmpty()) return {};
    // Both limits are needed: the inner one picks the first persons, the outer one cuts their
    // rows, as 50 persons may have far more than 50.
    return "SELECT TOP " + QString::number(count) + " " + key_ + numbers_ + from_ + where_ + " AND " +
           table_ + ".B0110+" + table_ + ".A0100 IN (SELECT TOP " + QString::number(count) + " " +
           firstPersons_ + ")" + order_;
}

QString RowpadQuery::matching(const QString& condition) const {
    return "SELECT " + key_ + table_ + ".ID" + from_ + where_ + " AND (" + condition + ")";
}

// A category may stand behind the set, as in "A058A001.E5803": the formula is for all that have the field.
QString RowpadQuery::expressionOf(const RowpadSource& settings, const QString& formula) const {
    // Only names, numbers and signs: the text becomes a part of the statement.
    static const QRegularExpression piece(
        R"(\s*(?:(?:[A-Z]\d{3}){1,2}\.([A-Z]\d{4})|\d+(?:\.\d+)?|[-+*/()]))",
        QRegularExpression::CaseInsensitiveOption);
    QString expression;
    qsizetype done = 0;
    for (auto found = piece.globalMatch(formula); found.hasNext();) {
        const QRegularExpressionMatch each = found.next();
        // The search jumps over what it can't match, so a gap between two pieces shows foreign
        // text. In "A058.E5803;1" the second piece starts at 11 instead of 10; "done" stays at 10
        // and the formula is refused below.
        if (each.capturedStart() != done) break;
        done = each.capturedEnd();
        const QString field = each.captured(1).toUpper();
        const QString value = field.isEmpty() ? QString() : valueOf(settings, field);
        if (!field.isEmpty() && value.isEmpty())
            throw std::runtime_error(("公式中的指标没有构建：" + field).toStdString());
        // A missing value counts as 0, or a single NULL would make the whole sum NULL.
        expression += field.isEmpty() ? each.captured() : "ISNULL(" + value + ",0)";
    }
    if (done != formula.size()) throw std::runtime_error(("不能计算公式：" + formula).toStdString());
    return expression;
}

QString RowpadQuery::computed(const RowpadSource& settings, const QString& formula) const {
    return "SELECT " + expressionOf(settings, formula) + oneRow_;
}

QString RowpadQuery::allComputed(const RowpadSource& settings, const QString& field,
                                 const QString& formula) const {
    // The field is read from the grid's own set, so it must be a column there; the formula may
    // also use other sets.
    return "SELECT " + key_ + table_ + ".ID," + table_ + "." + field + "," + expressionOf(settings, formula) +
           from_ + where_;
}

}  // namespace grid
