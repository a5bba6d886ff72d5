/*
 * Lists the wage business items open to a user, and carries a chosen one with its persons to
 * another program as text. The sender calls of() and text(), the receiver read() and
 * takePersons(). A single person travels in the text itself, any other number through a work table
 * that both sides reach by its name.
 */
#include "start/WageBusinesses.h"

#include <algorithm>

#include "common/Tables.h"

namespace start {

namespace {

constexpr auto severalPersons = "expA0100";

}  // namespace

std::vector<BusinessItem> wageBusinesses(ado::Connection& cn, SysCommon& services, const QString& personType,
                                         const QString& unitType) {
    std::vector<BusinessItem> out;
    if (!services.rights().TYPE_PRIV.has(personType)) return out;
    // The unit category is passed twice: once to compare, once to let an empty one match every
    // row.
    for (const ado::Row row : cn.Execute("select distinct A.BusinessID,A.BusinessName,BIName,AccountID,"
                                         "UserNameList,menuVisible from Gz_businessType A,GZ_BusinessItem B "
                                         "where A.BusinessID=B.BusinessID and A.Type='UB' and B.Typeid=? and "
                                         "(B.UnitType=? or ?='')",
                                         {personType, unitType, unitType}))
        if (services.isAdministrator() || common::listHas(row.text("UserNameList"), services.UserName()))
            out.push_back({int(row.integer("BusinessID")), row.text("BusinessName"),
                           int(row.integer("AccountID")), row.text("BIName"), personType,
                           row.text("menuVisible") == "1"});
    // Names begin with a number: "2、…" stands before "12、…".
    const auto number = [](const BusinessItem& item) {
        return item.BusinessItemName.section("、", 0, 0).toInt();
    };
    // "2、a" gives 2 and "12、b" gives 12. A name without a leading number gives 0 and comes first;
    // equal numbers are ordered by the whole name.
    std::ranges::sort(out, [&](const BusinessItem& a, const BusinessItem& b) {
        return std::pair(number(a), a.BusinessItemName) < std::pair(number(b), b.BusinessItemName);
    });
    return out;
}

BusinessRequest BusinessRequest::of(ado::Connection& cn, const BusinessItem& item,
                                    const QVector<common::PersonKey>& persons) {
    // An empty list takes the way through the table too.
    if (persons.size() == 1) return {item, persons[0].unit, persons[0].person};
    const QString table = common::workTable("businessCode");
    cn.Execute("create table " + table + "(B0110 varchar(70),A0100 varchar(70))");
    std::vector<QVariantList> rows;
    for (const common::PersonKey& key : persons) rows.push_back({key.unit, key.person});
    cn.WriteRows("insert into " + table + " values(?,?)", rows);
    return {item, table, severalPersons};
}

QString BusinessRequest::text() const {
    return QStringList{QString::number(item.BusinessId),
                       item.BusinessName,
                       QString::number(item.AccountId),
                       item.BusinessItemName,
                       unit,
                       person,
                       item.PersonType}
        .join('$');
}

std::optional<BusinessRequest> BusinessRequest::read(const QString& text) {
    const QStringList fields = text.split('$');
    // Exactly seven fields or nothing. The category is last in the text, hence fields[6] inside
    // the item. isInMenus isn't carried and comes back as true.
    if (fields.size() != 7) return {};
    return BusinessRequest{
        {fields[0].toInt(), fields[1], fields[2].toInt(), fields[3], fields[6]}, fields[4], fields[5]};
}

QVector<common::PersonKey> BusinessRequest::takePersons(ado::Connection& cn) const {
    if (person != severalPersons) return {{unit, person}};
    QVector<common::PersonKey> out;
    // The name came in as text, so only one with "##", a global temporary table that other
    // connections can see, is read and dropped; an ordinary table is never touched.
    if (!unit.startsWith("##") || !common::hasTable(cn, unit)) return out;
    for (const ado::Row row :
         cn.Execute("select B0110,A0100 from " + common::bracketed(unit) + " order by B0110,A0100"))
        out << common::PersonKey{row.text(0), row.text(1)};
    // Dropped after reading, so the persons can be taken once; a second call finds no table and
    // answers an empty list.
    common::dropWorkTable(cn, unit);
    return out;
}

}  // namespace start
