/*
 * Builds a whole package in its constructor, so that an object of this class has its bytes ready
 * to send. It gathers the businesses and sets from the buffered orders into a letter, opens a
 * package with it, and fills that in one transaction: first the persons with their results, then
 * the buffers of each set, and for a report the records too. The letter must be complete before
 * the package is made from it.
 */
#include "exchange/SendPackage.h"

#include "ado/Turn.h"
#include "business/OrderMarks.h"
#include "common/PersonKeys.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "exchange/PackageBuilder.h"

namespace exchange {

using common::SetTable;

SendPackage::SendPackage(ado::Connection& cn, const QString& category, const QString& keyQuery,
                         const QString& answered) {
    const common::PersonKeys persons(cn, keyQuery);
    const SetTable main("A001", category), orders("A055", category);
    Letter letter{answered.isEmpty() ? Letter::Report : Letter::Answer, answered, category, {}, {}, {}};
    QString sets;
    // Each mark in Status2 stands for one business, and its sets come from GZ_BusinessItem.
    // History rows are passed over, as they belong to no order of now.
    for (const ado::Row row :
         cn.Execute("select distinct Status2 from " + orders.buffer() + " where " + persons.condition() +
                    " and not " + common::isHistory() + " order by Status2")) {
        const auto mark = common::BusinessMark::of(row.text(0));
        if (!mark) throw std::runtime_error("有的工资变动不属于任何业务，不能传送。");
        const QString business = mark->businessId + "," + mark->itemName;
        if (letter.businesses.contains(business)) continue;
        letter.businesses << business;
        sets += cn.value("select SetidList from GZ_BusinessItem where BusinessID=? and BIName=? and Typeid=?",
                         {mark->businessId.toInt(), mark->itemName, category})
                    .toString() +
                ",";
    }
    // The lists of several businesses were strung together with commas. The main set is left out
    // of them.
    for (const QString& set : common::setIds(sets))
        if (!SetTable(set, category).isMain()) letter.sets << set;
    letter.sender = PackageBuilder{&cn, nullptr, category, persons.query()}.Sender();

    Package package(letter);
    // The letter of a report went in with an empty id. The caller files the package under the id
    // of this copy, so it is read back from the package.
    letter_ = package.letter();
    ado::Connection& target = package.cn();
    ado::Transaction transaction(target);
    PackageBuilder builder{&cn, &target, category, persons.query()};
    builder.Count = persons.count();
    target.Execute(
        "create table Persons(B0110 varchar(20),A0100 varchar(30),A0101 varchar(50),C0139 varchar(18),"
        "Result varchar(1),primary key(B0110,A0100))");
    // Any result but Passed goes out as Failed, an empty one too. In a report this says nothing
    // yet; in an answer it is the decision.
    const QString query =
        QString(
            "select a.B0110,a.A0100,a.A0101,a.C0139,case when o.M5524=%1 then %1 else %2 end from %3 "
            "a inner join %4 o on o.B0110=a.B0110 and o.A0100=a.A0100 and left(o.Status,1)='1' "
            "where a.B0110+a.A0100 in (%5)")
            .arg(common::quoted(business::Passed), common::quoted(business::Failed), main.name(),
                 orders.buffer(), persons.query());
    ado::asPart(0, 0.05, [&] { target.CopyRows("insert into Persons values(?,?,?,?,?)", cn, query); });
    const int count = target.value("select count(*) from Persons").toInt();
    // The inner join drops persons without an order whose Status begins with 1. Ten keys with nine
    // rows here mean that one has none, and nothing is packed.
    if (count == 0 || count != persons.count()) throw std::runtime_error("有的人员没有工资变动，不能传送。");
    {
        // An answer carries no records, so its buffers take up a larger part of the turn.
        const ado::Turn::Part buffers(0.05, letter.kind == Letter::Report ? 0.2 : 0.6);
        for (const QString& set : letter.sets) {
            const auto part = ado::Turn::Part::of(letter.sets, set);
            for (const QString& buffer :
                 {SetTable(set, category).buffer(), SetTable(set, category).calculation()})
                builder.pack(buffer);
        }
    }
    if (letter.kind == Letter::Report) {
        const ado::Turn::Part records(0.2, 0.7);
        builder.BuildPackage();
    }
    // Committed first, so that packed() finds the tables finished. The last tenth of the turn is
    // left to the caller.
    transaction.commit();
    const ado::Turn::Part packing(0.7, 0.9);
    packed_ = package.packed();
}

}  // namespace exchange
