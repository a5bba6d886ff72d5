#include "exchange/SentPackages.h"

#include "business/BusinessSettings.h"
#include "business/Filing.h"
#include "business/OrderMarks.h"
#include "common/CurrentRows.h"
#include "common/Tables.h"
#include "exchange/Moves.h"
#include "exchange/PackageBuilder.h"

namespace exchange {

using common::PersonKeys;
using common::quoted;
using common::SetTable;

QString SentPackages::reportable(const QString& category, const QString& persons) const {
    return "select B0110+A0100 from " + SetTable("A055", category).buffer() + " where B0110+A0100 in (" +
           persons + ") group by B0110+A0100 having max(case when " + business::isUnreported() +
           " then 0 else 1 end)=0";
}

QStringList SentPackages::names(const QString& category, const QString& persons) const {
    QStringList out;
    for (const ado::Row row : cn_.Execute("select A0101 from " + SetTable("A001", category).name() +
                                          " where B0110+A0100 in (" + persons + ") order by B0110,ID"))
        out << row.text(0);
    return out;
}

int SentPackages::report(const QString& category, const QString& persons, const Deliver& deliver) {
    ado::Transaction transaction(cn_);
    const PersonKeys ready(cn_, reportable(category, persons));
    if (ready.isEmpty()) throw std::runtime_error("没有可以上报的业务，请先计算并保存。");
    SendPackage package(cn_, category, ready.query());
    cn_.Execute("update " + SetTable("A055", category).buffer() + " set M5504=? where " + ready.condition(),
                {business::Reported});
    cn_.Execute("insert into GZ_SentPackage(PackageId,Typeid,UserName,Sent,State) values(?,?,?,?,?)",
                {package.letter().id, category, user_, ado::serverTime(), int(UnderWay)});
    cn_.Execute("insert into GZ_SentPerson(PackageId,B0110,A0100) select ?,B0110,A0100 from " +
                    SetTable("A001", category).name() + " where " + ready.condition(),
                {package.letter().id});
    const int count = ready.count();
    package.Send(deliver);
    if (!package.Delivered()) return 0;
    transaction.commit();
    return count;
}

void SentPackages::require(const Letter& letter) const {
    const QVariant state = cn_.value("select State from GZ_SentPackage where PackageId=? and Typeid=?",
                                     {letter.id, letter.category});
    if (!state.isValid()) throw std::runtime_error("这个数据包不是从本单位上报的，没有接收。");
    if (state.toInt() == Answered) throw std::runtime_error("这个数据包的审批结果已经接收过了。");
    if (state.toInt() == TakenBack) throw std::runtime_error("这个数据包已经撤回，它的审批结果无效。");
}

void SentPackages::close(const Letter& letter, State state) {
    cn_.Execute("update GZ_SentPackage set State=? where PackageId=?", {int(state), letter.id});
}

QString SentPackages::peopleOf(const Letter& letter) const {
    return "select B0110+A0100 from GZ_SentPerson where PackageId=" + quoted(letter.id);
}

// Who went to another category took his reported orders along; no answer will reach them there.
void SentPackages::releaseWhoLeft(const Letter& letter) {
    for (const QString& category : otherCategories(cn_, letter.category))
        if (const QString orders = SetTable("A055", category).buffer(); common::hasTable(cn_, orders))
            cn_.Execute(
                "update " + orders +
                    " set M5504=null where M5504=? and A0100 in (select A0100 from GZ_SentPerson where "
                    "PackageId=?) and A0100 not in (select p.A0100 from GZ_SentPerson p inner join GZ_SentPackage "
                    "s on s.PackageId=p.PackageId where s.Typeid=? and s.State=?)",
                {business::Reported, letter.id, category, int(UnderWay)});
}

int SentPackages::takeBack(const Package& report) {
    const Letter& letter = report.letter();
    ado::Transaction transaction(cn_);
    require(letter);
    followMoves(cn_, "GZ_SentPerson", letter.category);
    const PersonKeys persons(cn_, peopleOf(letter));
    cn_.Execute("update " + SetTable("A055", letter.category).buffer() +
                    " set M5504=null where M5504=? and " + persons.condition(),
                {business::Reported});
    releaseWhoLeft(letter);
    close(letter, TakenBack);
    const int count = persons.count();
    transaction.commit();
    return count;
}

SentPackages::Decided SentPackages::takeAnswer(Package& answer) {
    const Letter& letter = answer.letter();
    const QString here = SetTable("A001", letter.category).name(), decided = common::workTable("Decided");
    ado::Transaction transaction(cn_);
    require(letter);
    cn_.Execute("create table " + decided +
                "(B0110 varchar(20),A0100 varchar(30),A0101 varchar(50),Result varchar(1))");
    common::copyRows(answer.cn(), "Persons", cn_, decided);
    for (const QString& table : {QString("GZ_SentPerson"), decided}) followMoves(cn_, table, letter.category);
    const PersonKeys reported(cn_, peopleOf(letter)),
        passed(cn_, "select B0110+A0100 from " + decided + " where Result=" + quoted(business::Passed) +
                        " and B0110+A0100 in (select B0110+A0100 from " + here + ")"),
        refused(cn_, "select B0110+A0100 from " + decided + " where Result=" + quoted(business::Failed));
    if (cn_.value("select B0110 from " + decided + " where B0110+A0100 not in (" + reported.query() + ")")
            .isValid() ||
        cn_.value(reported.query() + " where B0110A0100 not in (select B0110+A0100 from " + decided + ")")
            .isValid())
        throw std::runtime_error("审批结果中的人员与上报的不一致，没有接收。");

    Decided out{passed.count(), names(letter.category, refused.query()), {}};
    for (const ado::Row row :
         cn_.Execute("select A0101 from " + decided + " where Result=? and B0110+A0100 not in (" +
                         passed.query() + ") order by B0110,A0100",
                     {business::Passed}))
        out.gone << row.text(0);
    const PackageBuilder builder{&cn_, &answer.cn(), letter.category, "select B0110+A0100 from Persons"};
    const QStringList sets = business::SelectSet(cn_, letter.category);
    for (const QString& set : sets) {
        const SetTable table(set, letter.category);
        if (!common::ensureSetBuffers(cn_, table)) continue;
        const QString rows = common::workTable("Answer");
        cn_.Execute("select * into " + rows + " from " + table.name() + " where 1=0");
        if (letter.sets.contains(set)) builder.unpack(table.buffer(), rows);
        followMoves(cn_, rows, letter.category);
        file(letter, set, rows, passed);
        for (const QString& buffer : {table.buffer(), table.calculation()})
            cn_.Execute("delete from " + buffer + " where B0110+A0100 in (" + peopleOf(letter) +
                        ") and B0110+A0100 not in (" + refused.query() + ")");
        common::dropWorkTable(cn_, rows);
    }
    cn_.Execute("update " + SetTable("A055", letter.category).buffer() + " set M5504=?,M5524=? where " +
                    refused.condition(),
                {business::Rejected, business::Failed});
    cn_.Execute(
        "update " + SetTable("A058", letter.category).buffer() + " set M5824=? where " + refused.condition(),
        {business::Failed});
    releaseWhoLeft(letter);
    close(letter, Answered);
    common::dropWorkTable(cn_, decided);
    transaction.commit();
    return out;
}

// The approved rows follow those that settled here, in the order in which they were made.
void SentPackages::file(const Letter& letter, const QString& set, const QString& rows,
                        const PersonKeys& passed) {
    const QString settled = SetTable(set, letter.category).name();
    cn_.Execute("delete from " + rows + " where B0110+A0100 not in (" + passed.query() + ")");
    if ((set == "A055" || set == "A058") &&
        cn_.value(passed.query() + " where B0110A0100 not in (select B0110+A0100 from " + rows +
                  " where left(Status,1)='1'" +
                  (set == "A055" ? " and M5524=" + quoted(business::Passed) : QString()) + ")")
            .isValid())
        throw std::runtime_error("审批结果中缺少通过的工资变动，没有接收。");
    common::repairCurrentRows(cn_, rows);
    business::follow(cn_, rows, settled);
    cn_.Execute("update " + rows + " set Status2=''");
    if (set == "A055") cn_.Execute("update " + rows + " set M5504=null");
    business::fileRows(cn_, rows, settled, business::Filing::Append);
}

}  // namespace exchange
