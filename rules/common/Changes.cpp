/*
 * Writes edited values into rows of sets, provided the rows still say what the user was shown.
 * Typed text goes through check, which fills in the new value; writeChanges then splits the
 * changes into groups by row, within one transaction, and writeRow compares marks and old values,
 * works out wage totals and updates the record. A mark is a sum of shares, one for each value, so
 * it can follow a change by subtracting and adding. The other functions find, guard or take back
 * rows, by the same marks or by the approval condition on Status2.
 */
#include "common/Changes.h"

#include <cmath>
#include <map>

#include "ado/Turn.h"
#include "common/ApprovalMark.h"
#include "common/Records.h"
#include "common/Refuse.h"
#include "common/Tables.h"
#include "common/WageAmounts.h"

namespace common {

namespace {

// Numbers are compared as doubles, so an integer 5 equals 5.0. A text or a date with time in a, or
// a missing value on either side, is left to QVariant's own comparison.
bool isSame(const QVariant& a, const QVariant& b) {
    if (a.isValid() && b.isValid() && a.typeId() != QMetaType::QString && a.typeId() != QMetaType::QDateTime)
        return a.toDouble() == b.toDouble();
    return a == b;
}

// Marks start from 1, so that a row without any content differs from 0, which in a RowKey stands
// for no mark.
constexpr RowMark emptyRow = 1;

// The share of one value, so that a mark can follow a change. Equal values count the same, whatever their
// type.
RowMark share(const SetTable& table, const QString& field, const QVariant& value) {
    static const QStringList others{"B0110", "A0100", "ID", "STATUS"};
    const QString name = field.toUpper();
    if (others.contains(name) || WageAmounts::isTotal(table, name)) return 0;
    const int type = value.typeId();
    const bool isDate = type == QMetaType::QDate || type == QMetaType::QDateTime,
               isText = !value.isValid() || type == QMetaType::QString;
    // One spelling for each value: 12 and 12.0 both become "12", and a date becomes the same text
    // as that date at midnight.
    const QString text = isDate   ? value.toDateTime().toString(Qt::ISODate)
                         : isText ? value.toString()
                                  : QString::number(value.toDouble(), 'g', 15);
    // The name is hashed along with the text, so two fields that swap their values change the
    // mark. Null and empty text both count 0.
    return text.isEmpty() ? 0 : RowMark(qHashMulti(0, name, text));
}

// Does the increase of a current wage say what it gained over the one before? Then it goes on doing so.
bool tellsIncrease(ado::Connection& cn, const SetTable& table, const RowKey& row, const ado::Row& now) {
    if (!WageAmounts::isSettled(now.text("Status2")) || !now.text("Status").startsWith('1') ||
        !hasColumn(cn, table.name(), "C5804"))
        return false;
    const QVariant former = cn.value(
        "select top 1 C5804 from " + table.name() + " where B0110=? and A0100=? and ID<? order by ID desc",
        {row.person.unit, row.person.person, row.id});
    // With 3000 before, 3200 now and an increase of 200 the difference is 0, so it tells the gain.
    // With an increase of 150 it is 50, and the increase stays as it is.
    return former.isValid() &&
           std::abs(now.number("C5804") - former.toDouble() - now.number("E5881")) < 0.005;
}

// By how much an increase follows what changes in a reported or settled wage, since no formula counts it
// anew.
double gained(ado::Connection& cn, const SetTable& table, const WageAmounts& wage, const RowKey& row,
              const ado::Row& now, const Values& values, const Values& sums) {
    // An increase that is among the written values wins, and one that isn't stored isn't invented.
    if (values.contains("E5881") || wage.all().isEmpty() || now.isNull("E5881")) return 0;
    const bool hasTotal = sums.contains("C5804");
    if (!awaitsApproval(now.text("Status2")) && !(hasTotal && tellsIncrease(cn, table, row, now))) return 0;
    // A total that goes from 3200 to 3250 raises the increase by 50. Where the column exists but
    // no new total was counted, nothing follows.
    if (hasTotal) return sums["C5804"].toDouble() - now.number("C5804");
    if (hasColumn(cn, table.name(), "C5804")) return 0;
    double out = 0;  // everything counts
    // Only written amounts can differ: 100 to 130 and 50 to 40 make 20 together.
    for (const Field& field : wage.all())
        if (values.contains(field.name))
            out += values[field.name].toDouble() - now.value(field.name).toDouble();
    return out;
}

// The next reported order was built on this one, and rises by so much less.
QVector<Change> lowerNext(ado::Connection& cn, const SetTable& table, const RowKey& row, double less) {
    // If this order gains 50, an increase of 200 in the next one becomes 150. Only the nearest
    // reported row with a higher ID is touched.
    QVector<Change> out;
    for (const ado::Row next :
         cn.Execute("select top 1 ID,E5881 from " + table.name() +
                        " where B0110=? and A0100=? and ID>? and E5881 is not null and " + awaitsApproval() +
                        " order by ID",
                    {row.person.unit, row.person.person, row.id})) {
        const int id = int(next.integer(0));
        // The row gets no mark here, so taking this change back relies on its ID and the value
        // before.
        out << Change{{row.person, id}, *findField(cn, "E5881"), next.value(1), next.number(1) - less};
        Records(cn, table).update(row.person, id, {{"E5881", out.last().after}});
    }
    return out;
}

// Answers the changes with the totals that followed.
QVector<Change> writeRow(ado::Connection& cn, const SetTable& table, const WageAmounts& wage, Writer writer,
                         const Change* begin, const Change* end) {
    Records records(cn, table);
    RowKey row = begin->row;
    ado::Recordset found = records.read(row.person, row.id);
    // Nothing under the old key: the person may stand under another unit code by now, so look once
    // more with the present one.
    if (found.RecordCount() == 0) {
        row.person = records.present(row.person);
        found = records.read(row.person, row.id);
    }
    if (found.RecordCount() == 0) throw Replaced(begin->row);
    if (writer == Writer::Officer) requireDecided(cn, table, row);
    const ado::Row now = found.row();
    // Both sums lose the shares of the fields to be written, "others" by what is stored and
    // "shown" by what the user saw. If they are equal afterwards, the rest of the row is as it was
    // shown. The numbers are unsigned, so passing below zero does no harm.
    RowMark others = markOf(table, found), shown = row.mark;  // without the values that change
    // To be asked before the loop, which takes shares away from "others".
    const bool isEmpty = others == emptyRow;
    const Change* elsewhere = nullptr;
    Values values;
    for (const Change* change = begin; change != end; ++change) {
        const QVariant stored = now.value(change->field.name);
        others -= share(table, change->field.name, stored);
        shown -= share(table, change->field.name, change->before);
        // Only remembered for now: if the rest of the row differs too, it's another row, and
        // Replaced has to be thrown rather than Outdated.
        if (!elsewhere && !isSame(stored, change->before)) elsewhere = change;
        values[change->field.name] = change->after;
    }
    if (row.mark != 0 && shown != others) throw Replaced(begin->row);
    if (elsewhere) throw Outdated("“" + elsewhere->field.caption + "”已被其他人修改，请核对。");
    QVector<Change> out(begin, end);
    for (Change& change : out) change.row.person = row.person;
    const bool isReported = awaitsApproval(now.text("Status2"));
    Values sums;
    if (isReported || WageAmounts::isSettled(now.text("Status2"))) {
        const QStringList written = values.keys();
        const QVector<Field> totals = wage.totals(written);
        // Totals need all amounts, so those that nobody changed are filled in from the stored row.
        Values after = values;
        for (const Field& field : wage.all())
            if (!after.contains(field.name)) after[field.name] = now.value(field.name);
        wage.requireAgreement(values, after);
        sums = wage.totals(written, after);
        // All totals are written below, but only those that really differ are answered as changes.
        for (const Field& field : totals)
            if (const QVariant before = now.value(field.name); !isSame(before, sums[field.name]))
                out << Change{row, field, before, sums[field.name]};
    }
    const double more = gained(cn, table, wage, row, now, values, sums);
    if (more != 0) {
        sums["E5881"] = now.number("E5881") + more;
        out << Change{row, *findField(cn, "E5881"), now.value("E5881"), sums["E5881"]};
        // The old increase leaves the mark here. The new one comes back with the other changes
        // after the update.
        others -= share(table, "E5881", now.value("E5881"));
    }
    values.insert(sums);
    // Filling an empty row makes it the current one if it stands after the present one: with
    // current row 4 and empty row 5, row 4 must be decided, then 5 takes over. For a row with
    // content "former" is its own ID, and nothing happens.
    if (const int former = isEmpty ? records.currentId(row.person) : row.id; former < row.id) {
        requireDecided(cn, table, {row.person, former});  // see Records::add
        records.makeCurrent(row.person, row.id);
    }
    records.update(row.person, row.id, values);
    // Totals have a share of 0, so adding all changes gives the mark of the row as written. The
    // caller can go on with it without reading again.
    if (row.mark != 0) {
        for (const Change& change : out) others += share(table, change.field.name, change.after);
        for (Change& change : out) change.row.mark = others;
    }
    // After the marks are set, since these changes belong to another row.
    if (more != 0 && isReported) out += lowerNext(cn, table, row, more);
    return out;
}

QStringList setTablesOf(ado::Connection& cn, const QString& category) {
    QStringList out;
    for (const QString& table : tablesOfCategory(cn, category))
        if (isSetTable(table)) out << table;
    return out;
}

// Many units have an 办公室: the name means that of the person's own one. Without one it's that of any other,
// which is refused as such.
QString ownDepartment(const CodeBook& codes, const QString& unit, const QString& name) {
    QStringList own, others;
    for (const CodeItem* item : codes.named("UM", name))
        if (item->mayBeEntered && !item->isPost) (item->unit == unit ? own : others) << item->code;
    if (own.isEmpty() && !others.isEmpty()) return others[0];
    // Two departments of that name in the own unit leave the text as typed, so no choice is made
    // here.
    return own.size() == 1 ? own[0] : name;
}

}  // namespace

// The order of columns doesn't matter to a sum. The row must exist; callers here look at the count
// first.
RowMark markOf(const SetTable& table, const ado::Recordset& rows, int row, int first) {
    RowMark out = emptyRow;
    for (int column = first; column < int(rows.columns().size()); ++column)
        out += share(table, rows.columnName(column), rows.at(row).value(column));
    return out;
}

bool neverEmpty(const Field& field) {
    return QStringList{"A0101", "B0110", "E0122", "B0105", "M9021"}.contains(field.name);
}

QString check(const FieldValues& values, const QString& typed, Change& change) {
    const Field& field = change.field;
    const QString& unit = change.row.person.unit;
    const bool isPlace = field.codeClass == "UM" && !unit.isEmpty();
    // A known code is taken as such, even if a department also has it as its name.
    const bool isName = isPlace && field.name == "E0122" && !values.codes().knows("UM", typed.trimmed());
    const Checked checked =
        values.checked(field, isName ? ownDepartment(values.codes(), unit, typed.trimmed()) : typed);
    // Filled in even if a refusal follows, so the caller must look at the answer before using it.
    change.after = checked.value;
    const CodeItem* place = isPlace ? values.codes().find("UM", checked.value.toString()) : nullptr;
    if (isPlace && checked.value.isValid() && (!place || place->unit != unit))
        return "“" + field.caption + "”要在本单位中选择。";
    if (place && !isPlaceOf(field.name, *place))
        return "“" + field.caption + "”要选择" + (place->isPost ? "部门，不是岗位。" : "岗位，不是部门。");
    // Only emptying is refused. A field that had no value before may stay without one.
    if (checked.ok() && !checked.value.isValid() && neverEmpty(field) && change.before.isValid())
        return "“" + field.caption + "”不能为空。";
    return checked.refusal;
}

// Without a mark it's enough that the row exists.
int requireShown(ado::Connection& cn, const SetTable& table, const RowKey& row) {
    const ado::Recordset found = Records(cn, table).read(row.person, row.id);
    if (found.RecordCount() == 0 || (row.mark != 0 && markOf(table, found) != row.mark)) throw Replaced(row);
    return int(found.integer("ID"));
}

// Several rows may say the same. The one that still has the old ID ends the search; otherwise the
// last match read counts. If rows 2 and 3 match and the ID was 3, the answer is 3.
int findShown(ado::Connection& cn, const SetTable& table, const RowKey& row) {
    int out = 0;
    const ado::Recordset his = Records(cn, table).readAll(row.person);
    for (int i = 0; i < his.RecordCount() && out != row.id; ++i)
        if (markOf(table, his, i) == row.mark) out = int(his.at(i).integer("ID"));
    return out;
}

RowKey rowAt(ado::Connection& cn, const SetTable& table, const PersonKey& person, int id) {
    const ado::Recordset row = Records(cn, table).read(person, id);
    return {person, id, row.RecordCount() > 0 ? markOf(table, row) : 0};
}

bool takeBackRow(ado::Connection& cn, const SetTable& table, const RowKey& added, const RowKey& former) {
    ado::Transaction transaction(cn, table.category());
    const int id = findShown(cn, table, added);
    Records records(cn, table);
    // Nothing has been written up to here, so leaving without a commit loses nothing.
    if (id == 0 || (table.isMain() && records.hasOtherRows(added.person))) return false;
    if (table.isMain()) {
        records.removePerson(added.person);
    } else {
        // The former row is looked up by its mark too, as its ID may have moved. It becomes
        // current before the added one goes, and only if the added one is still current.
        const int before = findShown(cn, table, former);
        if (before > 0 && records.currentId(added.person) == id) records.makeCurrent(added.person, before);
        records.remove(added.person, id);
    }
    transaction.commit();
    return true;
}

void requireDecided(ado::Connection& cn, const SetTable& table, const RowKey& row) {
    // Main sets and sets of units pass without a query.
    if (table.isMain() || table.isOfUnits()) return;
    if (cn.value("select ID from " + table.name() + " where B0110=? and A0100=? and ID=? and " +
                     awaitsApproval(),
                 {row.person.unit, row.person.person, row.id})
            .isValid())
        refuse("这条记录正在审批，审批结束后才能修改。");
}

void requireDecided(ado::Connection& cn, const QString& category, const PersonKey& person) {
    const QString ofPerson = " where B0110=? and A0100=?";
    const QVariantList key{person.unit, person.person};
    // Goes through every set table of the category and refuses at the first hit, with the person's
    // name in the message.
    for (const QString& set : setTablesOf(cn, category))
        if (cn.value("select ID from " + set + ofPerson + " and " + awaitsApproval(), key).isValid())
            refuse(cn.value("select A0101 from " + SetTable("A001", category).name() + ofPerson, key)
                       .toString() +
                   "有正在审批的记录，审批结束后才能删除。");
}

QString beingApproved(ado::Connection& cn, const QString& category) {
    QStringList parts;
    for (const QString& set : setTablesOf(cn, category))
        parts << "select B0110+A0100 from " + set + " where " + awaitsApproval();
    // "union" drops duplicates, so a person with such rows in two sets appears once. Without set
    // tables the text is empty.
    return parts.join(" union ");
}

QVector<Change> writeChanges(ado::Connection& cn, const QString& category, const QVector<Change>& changes,
                             Writer writer) {
    const ado::Turn::Part all(0, 1);
    ado::Transaction transaction(cn, category);
    QVector<Change> out;
    std::map<QString, WageAmounts> wages;  // by set
    const Change *change = changes.constData(), *end = change + changes.size();
    while (change != end) {
        // Comparing rows ignores the mark. If changes of one marked row stood apart, the second
        // group would meet the row as the first one left it, and be refused as Replaced.
        const Change* next = std::find_if(change, end, [&](const Change& each) {
            return each.row != change->row || each.field.set != change->field.set;
        });
        const SetTable table(change->field.set, category);
        // Built once for each set and kept for its later rows.
        const WageAmounts& wage = wages.try_emplace(table.set(), cn, table).first->second;
        out += writeRow(cn, table, wage, writer, change, next);
        change = next;
        ado::Turn::Part::advance(double(change - changes.constData()) / double(changes.size()));
    }
    // An exception from any row leaves before this, so earlier rows aren't committed either.
    transaction.commit();
    return out;
}

QVector<Change> reversed(const QVector<Change>& changes) {
    QVector<Change> out;
    // Last change first, with old and new value swapped. The rows keep their marks, so an answer
    // of writeChanges is compared with what it wrote.
    for (const Change& change : changes) out.prepend({change.row, change.field, change.after, change.before});
    return out;
}

}  // namespace common
