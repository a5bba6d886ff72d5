#include "common/Changes.h"

#include <map>

#include "ado/Turn.h"
#include "common/ApprovalMark.h"
#include "common/Records.h"
#include "common/Refuse.h"
#include "common/Tables.h"
#include "common/WageAmounts.h"

namespace common {

namespace {

bool isSame(const QVariant& a, const QVariant& b) {
    if (a.isValid() && b.isValid() && a.typeId() != QMetaType::QString && a.typeId() != QMetaType::QDateTime)
        return a.toDouble() == b.toDouble();
    return a == b;
}

// Answers the totals that changed, too.
QVector<Change> writeRow(ado::Connection& cn, const SetTable& table, const WageAmounts& wage,
                         const Change* begin, const Change* end) {
    const RowKey& row = begin->row;
    const bool units = table.set().startsWith('B');
    Values values;
    for (const Change* change = begin; change != end; ++change) values[change->field.name] = change->after;
    const QStringList written = values.keys();
    const QVector<Field> totals = wage.totals(written);
    QStringList columns;
    for (const QString& field : written) columns << bracketed(field);
    if (!totals.isEmpty()) {
        columns << "Status2";
        for (const Field& field : totals + wage.all())
            if (!values.contains(field.name)) columns << field.name;
    }
    const ado::Recordset found = cn.Execute("select " + columns.join(',') + " from " + table.name() +
                                                " where B0110=? and ID=?" + (units ? "" : " and A0100=?"),
                                            units ? QVariantList{row.person.unit, row.id}
                                                  : QVariantList{row.person.unit, row.id, row.person.person});
    if (found.RecordCount() == 0) throw Outdated("这条记录已被删除，请刷新。");
    const ado::Row now = found.at(0);
    for (const Change* change = begin; change != end; ++change)
        if (!isSame(now.value(int(written.indexOf(change->field.name))), change->before))
            throw Outdated("“" + change->field.caption + "”已被其他人修改，请核对。");
    QVector<Change> following;
    if (!totals.isEmpty() && WageAmounts::isSettled(now.text("Status2"))) {
        Values after = values;
        for (const Field& field : wage.all())
            if (!after.contains(field.name)) after[field.name] = now.value(field.name);
        const Values sums = wage.totals(written, after);
        for (const Field& field : totals)
            if (const QVariant before = now.value(field.name); !isSame(before, sums[field.name]))
                following << Change{row, field, before, sums[field.name]};
        values.insert(sums);
    }
    Records(cn, table).update(row.person, row.id, values);
    return following;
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
        if (item->mayBeEntered) (item->unit == unit ? own : others) << item->code;
    if (own.isEmpty() && !others.isEmpty()) return others[0];
    return own.size() == 1 ? own[0] : name;
}

}  // namespace

bool neverEmpty(const Field& field) {
    return QStringList{"A0101", "B0110", "E0122", "B0105", "M9021"}.contains(field.name);
}

QString check(const FieldValues& values, const QString& typed, Change& change) {
    const Field& field = change.field;
    const QString& unit = change.row.person.unit;
    const bool isPlace = field.codeClass == "UM" && !unit.isEmpty();
    const bool isName = isPlace && field.name == "E0122" && !values.codes().knows("UM", typed.trimmed());
    const Checked checked =
        values.checked(field, isName ? ownDepartment(values.codes(), unit, typed.trimmed()) : typed);
    change.after = checked.value;
    const bool isElsewhere =
        isPlace && checked.value.isValid() && values.codes().unitOf(checked.value.toString()) != unit;
    if (isElsewhere) return "“" + field.caption + "”要在本单位中选择。";
    if (checked.ok() && !checked.value.isValid() && neverEmpty(field) && change.before.isValid())
        return "“" + field.caption + "”不能为空。";
    return checked.refusal;
}

void requireDecided(ado::Connection& cn, const SetTable& table, const RowKey& row) {
    if (table.isMain() || table.set().startsWith('B')) return;
    if (cn.value("select ID from " + table.name() + " where B0110=? and A0100=? and ID=? and " +
                     awaitsApproval(),
                 {row.person.unit, row.person.person, row.id})
            .isValid())
        refuse("这条记录正在审批，审批结束后才能修改。");
}

void requireDecided(ado::Connection& cn, const QString& category, const PersonKey& person) {
    const QString ofPerson = " where B0110=? and A0100=?";
    const QVariantList key{person.unit, person.person};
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
        const Change* next = std::find_if(change, end, [&](const Change& each) {
            return each.row != change->row || each.field.set != change->field.set;
        });
        const SetTable table(change->field.set, category);
        if (writer == Writer::Officer) requireDecided(cn, table, change->row);
        const WageAmounts& wage = wages.try_emplace(table.set(), cn, table).first->second;
        out += QVector<Change>(change, next) + writeRow(cn, table, wage, change, next);
        change = next;
        ado::Turn::Part::advance(double(change - changes.constData()) / double(changes.size()));
    }
    transaction.commit();
    return out;
}

QVector<Change> reversed(const QVector<Change>& changes) {
    QVector<Change> out;
    for (const Change& change : changes) out.prepend({change.row, change.field, change.after, change.before});
    return out;
}

}  // namespace common
