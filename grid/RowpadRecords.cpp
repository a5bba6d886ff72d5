/*
 * Adds, moves and removes records of the chosen set through common::Records. The main set is the
 * special case: there a new row is a new person and removing a row removes the person, while other
 * sets work on single records of a person or unit. The refusal methods give the reason as text,
 * empty when the act is allowed; add and remove don't ask them, so the caller has to.
 */
#include "grid/RowpadRecords.h"

#include <stdexcept>

#include "common/CurrentRows.h"
#include "common/Records.h"
#include "common/Tables.h"

namespace grid {

using common::PersonKey;

QString RowpadRecords::addRefusal() const {
    if (!settings_.AllowRecordEdit) return "这里不能增加记录。";
    if (settings_.isUnitSet() && table().isMain()) return "单位、部门和岗位在机构设置中增加。";
    return settings_.rights.T_Priv3.has(settings_.SetID) ? QString() : "您没有增加这个子集记录的权限。";
}

QString RowpadRecords::removeRefusal() const {
    if (!settings_.AllowRecordEdit) return "这里不能删除记录。";
    if (settings_.isUnitSet() && table().isMain()) return "单位、部门和岗位在机构设置中删除。";
    return settings_.rights.T_Priv4.has(settings_.SetID) ? QString() : "您没有删除这个子集记录的权限。";
}

RowKey RowpadRecords::addPerson() {
    // Up to three parts, the first required. "0101:010102" gives 0101 as the unit and 010102 for
    // E0122, and leaves M9021 unset.
    const QStringList places = settings_.AddRecordValues.split(':');
    if (places.value(0).isEmpty()) throw std::runtime_error("请先在机构树上选择新人员所在的单位。");
    ado::Connection& cn = *settings_.DataCn;
    common::Values values;
    for (const auto& [field, place] : {std::pair("E0122", 1), std::pair("M9021", 2)})
        if (!places.value(place).isEmpty() && common::hasColumn(cn, table().name(), field))
            values[field] = places[place];
    const PersonKey person = common::Records(cn, table()).addPerson(places[0], values);
    // addPerson returns only the person's key, so the ID of the new row is read back.
    const int id = cn.value("select ID from " + table().name() + " where B0110=? and A0100=?",
                            {person.unit, person.person})
                       .toInt();
    return {person, id};
}

RowKey RowpadRecords::add(const PersonKey& person, const std::optional<RowKey>& before) {
    ado::Transaction transaction(*settings_.DataCn);
    common::Records records(*settings_.DataCn, table());
    RowKey made;
    if (table().isMain()) {
        made = addPerson();
        // The move gives the row another ID, and the caller must get that one.
        if (before) made.id = moveBefore(made, *before);
    } else {
        if (person.isEmpty())
            throw std::runtime_error(settings_.isUnitSet() ? "请先选择一个单位。" : "请先选择一个人员。");
        made = {person, before ? records.insertBefore(person, before->id) : records.add(person)};
    }
    transaction.commit();
    return made;
}

int RowpadRecords::moveBefore(const RowKey& row, const RowKey& before) {
    if (!table().isMain() && row.person != before.person)
        throw std::runtime_error("只能在同一个人员的记录之间移动。");
    return common::Records(*settings_.DataCn, table()).moveBefore(row.person, row.id, before.id);
}

void RowpadRecords::remove(const RowKey& row) {
    common::Records records(*settings_.DataCn, table());
    if (table().isMain())
        records.removePerson(row.person);
    else
        records.remove(row.person, row.id);
}

void RowpadRecords::removeAll(const RowpadRows& rows, const std::function<void(int)>& progress) {
    ado::Transaction transaction(*settings_.DataCn);
    for (int row = 0; row < rows.count(); ++row) {
        remove(rows.key(row));
        // Reports every hundredth row, so row 200 of 800 gives 25. The long long keeps the product
        // from overflowing int; 100 is reported only after the commit.
        if (row % 100 == 0) progress(int(100LL * row / rows.count()));
    }
    transaction.commit();
    progress(100);
}

void RowpadRecords::removeHistory(const QString& condition, const History& history) {
    if (table().isMain()) throw std::runtime_error("基本情况子集没有历史记录!");
    ado::Connection& cn = *settings_.DataCn;
    const bool units = settings_.isUnitSet();
    // The desc applies to ID alone, so the rows of one person stay together, as the counting below
    // needs.
    const ado::Recordset rows =
        cn.Execute("select B0110," + QString(units ? "''" : "A0100") + " A0100,ID from " + table().name() +
                   " where " + condition + " order by B0110,A0100,ID" + (history.fromLast ? " desc" : ""));
    ado::Transaction transaction(cn);
    int place = 0;
    PersonKey person;
    for (const ado::Row row : rows) {
        const PersonKey here{row.text(0), row.text(1)};
        // Counts within one person and starts again at 1 for the next. With IDs 1, 2, 3, fromLast
        // and a count of 2, the places are 3, 2, 1: IDs 3 and 2 go, or just 2 with onlyOne.
        place = here == person ? place + 1 : 1;
        person = here;
        if (history.onlyOne ? place != history.count : place > history.count) continue;
        remove({here, int(row.integer(2))});
    }
    transaction.commit();
}

}  // namespace grid
