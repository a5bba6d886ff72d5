/*
 * Takes a report into the approving office's tables, gives it up again, or files the decisions and
 * makes the answer. Rows go from the package through work tables into the buffers and, marked in
 * Status2 with their business and work table, beside the settled rows. Later steps find them by
 * that mark, so filing must not clear it too early. Two tables register the package and its
 * persons; its state goes from Open to Settled. Receiving, filing and giving up each have one
 * transaction, and the latter two first follow key changes made here meanwhile.
 */
#include "exchange/ReceivedPackages.h"

#include <algorithm>

#include "ado/Turn.h"
#include "business/BusinessSettings.h"
#include "business/OrderMarks.h"
#include "common/Categories.h"
#include "common/CurrentRows.h"
#include "common/FieldModel.h"
#include "common/Records.h"
#include "common/Refuse.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkLock.h"
#include "common/WorkTable.h"
#include "exchange/Moves.h"
#include "exchange/PackageBuilder.h"
#include "exchange/RowTests.h"
#include "files/Files.h"
#include "persons/StartNumber.h"
#include "standards/StaffKinds.h"

namespace exchange {

using business::Filing;
using common::PersonKeys;
using common::quoted;
using common::SetTable;

namespace {

// What only an approval writes: a package can't bring it along.
const QStringList results{"M5503", "M5512", "M5513", "M5523", "M5524", "M5803", "M5824"};

// The wage that a report starts from isn't the one that the person has here: for the approver, and as short
// as an opinion for the unit.
struct OtherStart {
    QString told, advice;
};

// The row holds two keys and then a pair for each amount, this office's value before the reported
// one: amount 0 is in columns 2 and 3, amount 1 in 4 and 5. The first amount that differs is
// named; the last one is taken without a test.
OtherStart otherStart(const QVector<common::Field>& amounts, const ado::Row& row) {
    constexpr int first = 2, longest = 50;
    const auto isOther = [&](int i) { return row.number(first + 2 * i) != row.number(first + 2 * i + 1); };
    int i = 0;
    while (i + 1 < amounts.size() && !isOther(i)) ++i;
    const QString &name = amounts[i].caption, here = row.text(first + 2 * i),
                  there = row.text(first + 2 * i + 1), way = "，请先发送工资记录";
    // The advice is the first text whose oldLength is at most 50, the width of its column; each
    // says less than the one before. If none fits it stays empty, while told is kept whole.
    OtherStart out{"原工资不同：" + name + "上报时为" + there + "，本单位为" + here, {}};
    for (const QString& text : {name + "原为" + there + "，审批单位为" + here + way,
                                name + "与审批单位的不同" + way, "原工资与审批单位的不同" + way})
        if (out.advice.isEmpty() && files::oldLength(text) <= longest) out.advice = text;
    return out;
}

}  // namespace

// The order decides the message: the kind, then whether this office sent the package itself, then
// what became of it here. An unknown id passes. A settled package stays refused for good, since
// filing leaves its entry in the table.
void ReceivedPackages::require(const Letter& letter) const {
    if (letter.kind != Letter::Report)
        throw std::runtime_error("这是审批结果，请上报单位在工资管理的主界面选择【审批数据接收】。");
    if (cn_.value("select State from GZ_SentPackage where PackageId=?", {letter.id}).isValid())
        throw std::runtime_error("这是本单位自己上报的数据包，请交给上级单位审批。");
    const ado::Recordset known =
        cn_.Execute("select State,UserName from GZ_ReceivedPackage where PackageId=?", {letter.id});
    if (known.RecordCount() == 0) return;
    if (known.row().integer(0) == Settled) throw std::runtime_error("这个数据包已经审批存档。");
    common::refuse("这个数据包已经接收，正在审批。\n接收的用户：" +
                   common::userText(cn_, known.row().text(1)));
}

void ReceivedPackages::requireKnown(const Letter& letter) const {
    if (!common::categoriesWith(cn_, "A001").contains(letter.category, Qt::CaseInsensitive))
        throw std::runtime_error("本单位没有这个人员类别：" + letter.category.toStdString());
    // A business is a number, a comma and a name, and the name may have commas itself: "12,a,b" is
    // number 12 with the name "a,b". Number, name and category must all fit one entry.
    for (const QString& business : letter.businesses)
        if (!cn_.value("select BIName from GZ_BusinessItem where BusinessID=? and BIName=? and Typeid=?",
                       {business.section(',', 0, 0).toInt(), business.section(',', 1), letter.category})
                 .isValid())
            throw std::runtime_error("本单位没有设置业务“" + business.section(',', 1).toStdString() + "”。");
    const QStringList written = business::SelectSet(cn_, letter.category);
    for (const QString& set : letter.sets)
        if (!written.contains(set) || table(letter, set).isMain())
            throw std::runtime_error(
                ("数据包中有工资业务以外的指标集“" + common::setName(cn_, set) + "”，没有接收。")
                    .toStdString());
    // Later steps use these two without asking whether they came: takeRows demands a current row
    // in them for each person, and receive takes the status from A058.
    for (const char* set : {"A055", "A058"})
        if (!letter.sets.contains(set)) throw std::runtime_error("数据包中缺少工资变动，没有接收。");
}

// The order matters. Persons must be here before their rows, and the wages are compared before
// takeRows puts reported rows into the same table. Orphans are given up ahead of the transaction,
// because giveUp opens its own.
ReceivedPackage ReceivedPackages::receive(Package& report, const common::Rights& rights) {
    const ado::Turn::Part whole(0, 1);
    ado::asPart(0, 0.02, [&] { giveUpOrphans(); });
    const Letter& letter = report.letter();
    const ReceivedPackage out{letter.id,         letter.category, letter.sender,
                              letter.businesses, letter.sets,     common::workTable(business::ApprovalTable)};
    ado::Transaction transaction(cn_);
    require(letter);
    requireKnown(letter);
    const Arrivals arrived = ado::asPart(
        0.02, 0.05, [&] { return Arrivals(cn_, letter.category, rights, report.cn(), "Persons"); });
    ado::asPart(0.05, 0.08, [&] { takePersons(report, arrived); });
    cn_.Execute("create table " + out.persons +
                "(B0110 varchar(50),A0100 varchar(50),Status varchar(250),Outdated varchar(250),"
                "Advice varchar(50),IsUnknown int,Lacking varchar(250),Reason varchar(50),IsUnclear int,"
                "Decision varchar(1),IsOut int,IsCorrected int,primary key(B0110,A0100))");
    cn_.Execute("insert into " + out.persons + "(B0110,A0100) select B0110,A0100 from " + arrived.table());
    {
        const ado::Turn::Part start(0.09, 0.2);
        compareStarts(report, out, arrived);
    }
    {
        const ado::Turn::Part rows(0.2, 0.8);
        takeRows(report, out);
    }
    // The buffer has this office's marks only after takeRows. Status must be filled before the
    // next statement, which reads it to drop the remarks on the starting wage for transfers.
    cn_.Execute("update p set Status=w.Status2 from " + out.persons + " p inner join " +
                table(letter, "A058").buffer() +
                " w on w.B0110=p.B0110 and w.A0100=p.A0100 and left(w.Status,1)='1'");
    cn_.Execute("update " + out.persons + " set Outdated=null,Advice=null,IsUnknown=null where " +
                common::marksTransfer("Status"));
    // Serial gets the name of the work table, by which giveUpOrphans tells whether an open package
    // still has one. giveUp reads the sets back from here as well.
    cn_.Execute(
        "insert into GZ_ReceivedPackage(PackageId,Typeid,Sender,Businesses,Sets,Serial,UserName,Received,State) "
        "values(?,?,?,?,?,?,?,?,?)",
        {out.id, out.category, out.sender.left(250), out.businesses.join('\n'), out.sets.join(','),
         out.persons, user_, ado::serverTime(), int(Open)});
    // IsNew is kept because giving up and filing remove the records of newcomers at a time when
    // the arrivals are gone.
    cn_.Execute(
        "insert into GZ_ReceivedPerson(PackageId,B0110,A0100,IsNew) select ?,B0110,A0100,IsNew from " +
            arrived.table(),
        {out.id});
    ado::asPart(0.85, 1, [&] { transaction.commit(); });
    return out;
}

QStringList ReceivedPackages::otherUnits(Package& report, const common::Rights& rights) const {
    if (unitsCalledOtherwise(cn_, report.cn(), "select code from sr_department").isEmpty()) return {};
    const Arrivals arrived(cn_, report.letter().category, rights, report.cn(), "Persons");
    arrived.follow(report.cn());
    return arrived.newUnits(report.cn());
}

QStringList ReceivedPackages::samePersons(Package& report, const common::Rights& rights) const {
    const Arrivals arrived(cn_, report.letter().category, rights, report.cn(), "Persons");
    arrived.follow(report.cn());
    return arrived.others(rights);
}

void ReceivedPackages::takePersons(Package& report, const Arrivals& arrived) {
    const Letter& letter = report.letter();
    // When follow answers true, the arrivals are carried into each user table of the package that
    // has a column A0100. Later steps select from the package by person, so this comes before all
    // of them.
    if (arrived.follow(report.cn())) {
        QStringList tables;
        for (const ado::Row row : report.cn().Execute("select name from sysobjects where xtype='U'"))
            if (const QString table = row.text(0); common::hasColumn(report.cn(), table, "A0100"))
                tables << table;
        arrived.carryInto(report.cn(), tables);
    }
    arrived.requireNumbers();
    arrived.requireOwn();
    arrived.requireHere();
    arrived.requireCategory();
    arrived.requireSettled();

    // ReceivePackage selects in the package, where the table of arrivals doesn't exist, so the
    // newcomers' keys are copied there. Whoever still has no row in A001 afterwards is refused.
    const QString newcomers = arrived.keys("IsNew=1");
    if (cn_.value(newcomers).isValid()) {
        report.cn().Execute("create table Newcomers(B0110A0100 varchar(50))");
        report.cn().CopyRows("insert into Newcomers values(?)", cn_, newcomers);
        PackageBuilder{&cn_, &report.cn(), letter.category, "select B0110A0100 from Newcomers"}
            .ReceivePackage();
        arrived.refuse("数据包中缺少人员信息",
                       "B0110+A0100 not in (select B0110+A0100 from " + table(letter, "A001").name() + ")");
    }
    arrived.requireSeen();
    persons::keepNumbersFree(cn_);
}

// A report may come late, after others were filed here: what it was computed from is no longer true. Or this
// office never had that wage: then nobody here ever saw whether it's right.
void ReceivedPackages::compareStarts(Package& report, const ReceivedPackage& package,
                                     const Arrivals& arrived) {
    const QString wages = SetTable("A058", package.category).name();
    const common::WorkTable start(cn_, "Start");
    // An empty copy of the wage table. If the package lacks that table, start stays empty, and
    // everyone with a current wage here counts as different.
    cn_.Execute("select * into " + start + " from " + wages + " where 1=0");
    if (common::hasTable(report.cn(), wages)) {
        const ado::Transaction trial(report.cn());  // the package stays as it came
        ado::asPart(0, 0.5, [&] { common::repairCurrentRows(report.cn(), wages); });
        PackageBuilder builder{&cn_, &report.cn(), package.category, "select B0110+A0100 from Persons"};
        builder.CurrentOnly = true;
        const ado::Turn::Part unpacking(0.5, 0.9);
        builder.unpack(wages, start);
        followMoves(cn_, start, package.category);
    }
    QVector<common::Field> amounts;
    QStringList differs{"s.ID is null"}, values{"p.B0110", "p.A0100"};
    for (const common::Field& field :
         common::readFields(cn_, {"A058", package.category}, common::Rights::everything())) {
        if (!field.isNumber()) continue;
        amounts << field;
        // Null counts as 0, so a missing amount and a zero agree. This office's value goes first
        // and the reported one second, which is the order otherStart reads.
        for (const char* row : {"w.", "s."}) values << "isnull(" + (row + field.name) + ",0)";
        differs << values.last() + "<>" + values[values.size() - 2];
    }
    // Both sides are joined by their current rows. If both have one, a differing amount makes the
    // person Outdated, and so does a wage that exists only here. A wage that exists only in the
    // package makes him IsUnknown. With none on either side he gets no remark.
    const QString same = " on %1.B0110=p.B0110 and %1.A0100=p.A0100 and left(%1.Status,1)='1'";
    std::vector<QVariantList> outdated;
    for (const ado::Row row : cn_.Execute("select " + values.join(',') + " from " + package.persons +
                                          " p inner join " + wages + " w" + same.arg("w") + " left join " +
                                          start + " s" + same.arg("s") + " where " + differs.join(" or "))) {
        const OtherStart found = otherStart(amounts, row);
        outdated.push_back({found.told, found.advice, row.text(0), row.text(1)});
    }
    cn_.WriteRows("update " + package.persons + " set Outdated=?,Advice=? where B0110=? and A0100=?",
                  outdated);
    // A newcomer's wage was brought here by this same package, so its agreement would prove
    // nothing. He is found by IsNew instead.
    cn_.Execute("update p set IsUnknown=1 from " + package.persons + " p inner join " + start + " s" +
                same.arg("s") + " left join " + wages + " w" + same.arg("w") +
                " where w.ID is null or p.B0110+p.A0100 in (" + arrived.keys("IsNew=1") + ")");
    // Who retires starts from what he earned where he worked.
    for (const QString& other : otherCategories(cn_, package.category)) {
        const QString there = SetTable("A058", other).name();
        // Only amounts that the other category has too are compared. The leading "1=1" keeps the
        // condition valid if there are none; then a current wage there is enough.
        QStringList agrees{"1=1"};
        for (const common::Field& field : amounts)
            if (common::hasColumn(cn_, there, field.name))
                agrees << "isnull(w." + field.name + ",0)=isnull(s." + field.name + ",0)";
        cn_.Execute("update p set IsUnknown=null from " + package.persons + " p inner join " + start + " s" +
                    same.arg("s") + " inner join " + there + " w" + same.arg("w") +
                    " where p.IsUnknown=1 and " + agrees.join(" and "));
    }
}

// The rows of a buffer, with this office's marks.
void ReceivedPackages::unpackMarked(const PackageBuilder& builder, const ReceivedPackage& package,
                                    const QString& buffer, const QString& rows) {
    {
        const ado::Turn::Part unpacking(0, 0.7);
        builder.unpack(buffer, rows);
    }
    followMoves(cn_, rows, package.category);
    // Status2 becomes the business, a comma and the work table. begin ends with a comma to keep
    // names apart: "3,Rise," doesn't claim a row of "3,Riser,x". A row that meets no branch gets
    // null, which the query below refuses.
    QString mark = "case";
    for (const QString& business : package.businesses) {
        const QString begin = quoted(business + ",");
        mark += " when left(Status2,len(" + begin + "))=" + begin + " then " +
                quoted(business + "," + package.persons);
    }
    // History that no business claims keeps its mark, but only if one of the businesses is a
    // transfer. Otherwise it gets null like any stray row.
    if (std::ranges::any_of(package.businesses, common::isTransfer))
        mark += " when " + common::isHistory() + " then Status2";
    QStringList changes{"Status2=" + mark + " end"};
    for (const QString& column : common::columnsOf(cn_, rows))
        if (results.contains(column, Qt::CaseInsensitive)) changes << column + "=null";
    cn_.Execute("update " + rows + " set " + changes.join(','));
    // History must have a row of the same person beside it, in the same set, that is marked as a
    // transfer.
    const QString strayHistory = common::isHistory("h.") + " and not exists(select * from " + rows +
                                 " o where o.B0110=h.B0110 and o.A0100=h.A0100 and " +
                                 common::marksTransfer("o.Status2") + ")";
    if (cn_.value("select top 1 h.B0110 from " + rows + " h where h.Status2 is null or " + strayHistory)
            .isValid())
        throw std::runtime_error("数据包中有不属于这些业务的数据，没有接收。");
    common::repairCurrentRows(cn_, rows);
}

// Who comes from elsewhere has settled his posts at the unit already, so they don't wait in its buffers. The
// last one comes with his order, unless it's his here: his wage is that of this post.
void ReceivedPackages::addPosts(PackageBuilder records, const ReceivedPackage& package, const SetTable& set,
                                const QString& rows) {
    const QString since = standards::postDate(set.set()), grade = standards::postGrade(set.set());
    if (since.isEmpty() || !std::ranges::any_of(package.businesses, common::isTransfer)) return;
    const common::WorkTable posts(cn_, "Posts");
    cn_.Execute("select * into " + posts + " from " + set.name() + " where 1=0");
    records.CurrentOnly = true;
    records.unpack(set.name(), posts);
    followMoves(cn_, posts, package.category);
    const QString same = " on %1.B0110=p.B0110 and %1.A0100=p.A0100 and ";
    // The mark comes from the buffer of A055, so that set must have been taken before this one.
    // The left join also empties the mark of everyone without a transfer order, and rows without a
    // mark are deleted below.
    cn_.Execute("update p set Status2=o.Status2 from " + posts + " p left join " +
                SetTable("A055", package.category).buffer() + " o" + same.arg("o") +
                common::marksTransfer("o.Status2"));
    // The same date and grade as in his current post here mean the same post, so it loses its mark
    // too. If either is null the comparison doesn't hold, and the post stays.
    cn_.Execute("update p set Status2=null from " + posts + " p inner join " + set.name() + " k" +
                same.arg("k") + "left(k.Status,1)='1' and k." + since + "=p." + since + " and k." + grade +
                "=p." + grade);
    cn_.Execute("delete from " + posts + " where Status2 is null");
    common::copyRows(cn_, posts, rows);
    common::repairCurrentRows(cn_, rows);
}

// The rows get this office's marks and IDs. Reported and computed ones keep the same IDs.
void ReceivedPackages::takeRows(Package& report, const ReceivedPackage& package) {
    const Letter& letter = report.letter();
    const PackageBuilder builder{&cn_, &report.cn(), letter.category, "select B0110+A0100 from Persons"};
    const RowTests tests(cn_, report.cn(), table(letter, "A001"));
    const PersonKeys all(cn_, package.keys());
    for (const QString& set : letter.sets) {
        const auto part = ado::Turn::Part::of(letter.sets, set);
        const SetTable target = table(letter, set);
        // Each set passes through two work tables: reported goes to the buffer and the main table,
        // computed to the calculation. Both are tested before anything of the set is copied.
        const common::WorkTable reported(cn_, "In"), computed(cn_, "In");
        for (const auto& [rows, buffer, done] : {std::tuple(reported.name(), target.buffer(), 0.0),
                                                 {computed.name(), target.calculation(), 0.2}}) {
            const ado::Turn::Part unpacking(done, done + 0.2);
            cn_.Execute("select * into " + rows + " from " + target.name() + " where 1=0");
            unpackMarked(builder, package, buffer, rows);
            if (buffer == target.buffer()) addPosts(builder, package, target, rows);
            tests.require(target, rows);
        }
        // Each person needs a current row that isn't history, in the reported and in the computed
        // rows alike. A001 gives the names for the message.
        if (set == "A055" || set == "A058")
            for (const auto& [rows, reason] : {std::pair(reported.name(), "数据包中缺少下列人员的工资变动"),
                                               {computed.name(), "数据包中缺少下列人员的计算值"}})
                refuseThose(cn_, reason,
                            "select a.A0101 from " + table(letter, "A001").name() + " a inner join " +
                                package.persons +
                                " p on p.B0110=a.B0110 and p.A0100=a.A0100 where p.B0110+p.A0100 not in "
                                "(select B0110+A0100 from " +
                                rows + " where left(Status,1)='1' and not " + common::isHistory() +
                                ") order by a.B0110,a.ID");
        if (set == "A055") cn_.Execute("update " + reported + " set M5504=?", {business::Reported});
        // The IDs must be final before the copies, since the work tables, the buffers and the main
        // table are to share them. The primary key waits for the same reason: the server refuses
        // it while keys are repeated.
        ado::asPart(0.4, 0.45, [&] { business::follow(cn_, reported, target.name(), "1=1", computed); });
        ado::asPart(0.45, 0.5, [&] { common::copyRows(cn_, reported, target.buffer()); });
        ado::asPart(0.5, 0.55, [&] { common::copyRows(cn_, computed, target.calculation()); });
        cn_.Execute("alter table " + reported + " add primary key(B0110,A0100,ID)");
        const ado::Turn::Part filing(0.55, 1);
        // History isn't filed here. It stays in the buffer, from where renew fetches it once its
        // person has passed.
        all.inPortions([&](const PersonKeys& some) {
            business::fileRows(cn_, reported, target.name(), Filing::Append,
                               "not " + common::isHistory() + " and " + some.condition());
        });
    }
}

// --- the end of an approval ---

void ReceivedPackages::clearBuffers(const QString& category, const PersonKeys& persons) {
    // These are the sets that the category's businesses can write, not just those of one package,
    // and rows go by person, whatever their mark. Callers must have read what they still need from
    // the buffers.
    const QStringList sets = business::SelectSet(cn_, category);
    for (const QString& set : sets) {
        const auto part = ado::Turn::Part::of(sets, set);
        const SetTable table(set, category);
        if (!common::ensureSetBuffers(cn_, table)) continue;
        for (const QString& buffer : {table.buffer(), table.calculation()})
            cn_.Execute("delete from " + buffer + " where " + persons.condition());
    }
}

// Persons may have got other keys here since the package came. The work table is asked for first
// because the packages of giveUpOrphans have lost theirs.
void ReceivedPackages::follow(const ReceivedPackage& package) {
    for (const QString& table : {QString("GZ_ReceivedPerson"), package.persons})
        if (common::hasTable(cn_, table)) followMoves(cn_, table, package.category);
}

// Who went to another category took the reported rows along, where nobody approves them.
void ReceivedPackages::clearOthers(const ReceivedPackage& package) {
    for (const QString& category : otherCategories(cn_, package.category))
        for (const QString& set : package.sets) {
            const SetTable target(set, category);
            for (const QString& table : {target.name(), target.buffer(), target.calculation()}) {
                if (!common::hasTable(cn_, table)) continue;
                // The persons are noted before the delete; afterwards no marked row would tell
                // whose current rows need repair.
                const PersonKeys gone(
                    cn_, "select distinct B0110+A0100 from " + table + " where " + package.marked());
                if (gone.isEmpty()) continue;
                cn_.Execute("delete from " + table + " where " + package.marked());
                common::repairCurrentRows(cn_, table, gone.query());
            }
        }
}

void ReceivedPackages::giveUp(const QString& id) {
    const ado::Turn::Part whole(0, 1);
    ado::Transaction transaction(cn_);
    const ado::Recordset found = cn_.Execute(
        "select Typeid,Sets,Serial from GZ_ReceivedPackage where PackageId=? and State=?", {id, int(Open)});
    if (found.RecordCount() == 0) return;
    const QString category = found.row().text(0).trimmed();
    const ReceivedPackage package{
        id, category, {}, {}, common::setIds(found.row().text(1)), found.row().text(2)};
    follow(package);
    // The keys come from the register and not from the work table, which an orphan no longer has.
    // follow must run before this, or they would be the former ones.
    const QString all = "select B0110+A0100 from GZ_ReceivedPerson where PackageId=" + quoted(id);
    const PersonKeys persons(cn_, all);
    {
        const ado::Turn::Part rows(0, 0.6);
        persons.inPortions([&](const PersonKeys& some) {
            for (const QString& set : package.sets) {
                const QString table = SetTable(set, category).name();
                cn_.Execute("delete from " + table + " where " + package.marked() + " and " +
                            some.condition());
                common::repairCurrentRows(cn_, table, some.query());
            }
        });
    }
    {
        const ado::Turn::Part buffers(0.6, 0.8);
        clearBuffers(category, persons);
    }
    clearOthers(package);
    common::Records records(cn_, SetTable("A001", category));
    for (const ado::Row row :
         cn_.Execute("select B0110,A0100 from GZ_ReceivedPerson where PackageId=? and IsNew=1", {id}))
        records.removePerson({row.text(0), row.text(1)});
    for (const char* table : {"GZ_ReceivedPerson", "GZ_ReceivedPackage"})
        cn_.Execute(QString("delete from ") + table + " where PackageId=?", {id});
    common::dropWorkTable(cn_, package.persons);
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
}

// An orphan is an open package whose table named in Serial is gone. Each is given up in a
// transaction of its own, the oldest first; settled packages are left alone, though filing drops
// their table too.
void ReceivedPackages::giveUpOrphans() {
    for (const ado::Row row : cn_.Execute(
             "select PackageId,Serial from GZ_ReceivedPackage where State=? order by Received", {int(Open)}))
        if (!common::hasTable(cn_, row.text(1))) giveUp(row.text(0));
}

// The history that came with them takes the place of their former rows.
void ReceivedPackages::renew(const SetTable& table, const PersonKeys& passed) {
    const QString theirs = common::isHistory() + " and " + passed.condition();
    if (!cn_.value("select top 1 B0110 from " + table.buffer() + " where " + theirs).isValid()) return;
    business::giveWay(cn_, table.name(), table.buffer(), passed.condition());
    // The work table lets the rows lose their mark before they enter the main table, while those
    // in the buffer keep theirs.
    const common::WorkTable history(cn_, "History");
    cn_.Execute("select * into " + history + " from " + table.buffer() + " where " + theirs);
    cn_.Execute("update " + history + " set Status2=''" + (table.set() == "A055" ? ",M5504=null" : ""));
    common::copyRows(cn_, history, table.name());
}

// A person has passed if his current row in A055 has this package's mark and M5524 says Passed.
// This one decision covers all his sets: whoever in the portion hasn't passed loses his reported
// rows in each of them.
void ReceivedPackages::fileRowsOf(const PersonKeys& persons, const ReceivedPackage& package, Filing filing) {
    // Person by person: a server takes rows that meet several conditions for very few, and joins accordingly.
    const PersonKeys passed(cn_,
                            "select B0110A0100 from " + persons.table() + " k where (select count(*) from " +
                                SetTable("A055", package.category).name() +
                                " o where o.B0110+o.A0100=k.B0110A0100 and left(Status,1)='1' and M5524=" +
                                quoted(business::Passed) + " and " + package.marked() + ")>0");
    const QString refused =
        "B0110+A0100 in (" + persons.query() + " where B0110A0100 not in (" + passed.query() + "))";
    for (const QString& set : package.sets) {
        const SetTable table(set, package.category);
        const QString marked = package.marked() + " and " + persons.condition();
        // The unit gets the rows as they are approved.
        cn_.Execute("delete from " + table.buffer() + " where not " + common::isHistory() + " and " +
                    persons.condition());
        // Copied before the refused rows are deleted from the main table, so the buffer shows
        // refusals as well when the answer is made.
        common::copyRows(cn_, table.name(), table.buffer(),
                         marked + (standards::postDate(set).isEmpty()
                                       ? QString()
                                       : " and not " + common::marksTransfer("Status2")));  // it has them
        common::repairCurrentRows(cn_, table.buffer(), persons.query());
        cn_.Execute("delete from " + table.name() + " where " + marked + " and " + refused);
        // Say a person who passed has settled rows 1, 2 and 3 and reported rows 4 and 5, of which
        // 5 is current. Overwriting deletes 3, the last settled one, and 4, so 1, 2 and 5 remain.
        // This must precede renew, whose rows are settled too and could be taken for the last one.
        if (business::filingOf(set, filing) == Filing::Overwrite) {
            const common::WorkTable left(cn_, "Left");
            cn_.Execute("select B0110,A0100,max(ID) ID into " + left + " from " + table.name() +
                        " where isnull(Status2,'')='' and " + passed.condition() +
                        " and B0110+A0100 in (select B0110+A0100 from " + table.name() + " where " + marked +
                        ") group by B0110,A0100");
            cn_.Execute("delete t from " + table.name() + " t inner join " + left +
                        " l on l.B0110=t.B0110 and l.A0100=t.A0100 and l.ID=t.ID");
            cn_.Execute("delete from " + table.name() + " where left(Status,1)<>'1' and " + marked);
        }
        renew(table, passed);
        // Noted while the mark is still there, as the update below erases it. In A055 that update
        // also turns M5504 from Reported into null and leaves other values as they are.
        const PersonKeys filed(cn_, "select distinct B0110+A0100 from " + table.name() + " where " + marked);
        cn_.Execute("update " + table.name() + " set Status2=''" +
                    (set == "A055" ? ",M5504=nullif(M5504," + quoted(business::Reported) + ")" : "") +
                    " where " + marked);
        // This covers the whole portion and not just those filed: the refused have lost rows too,
        // perhaps the current one.
        common::repairCurrentRows(cn_, table.name(), persons.query());
        business::settleBeside(cn_, table, filed);
    }
}

bool ReceivedPackages::file(const ReceivedPackage& package, Filing filing, const Deliver& deliver) {
    ado::Transaction transaction(cn_);
    // Must come first: the check below and the portions go by the keys in the work table, which
    // may be outdated.
    follow(package);
    if (cn_.value(package.keys() + " where B0110+A0100 not in (select B0110+A0100 from " +
                  SetTable("A001", package.category).name() + ")")
            .isValid())
        throw std::runtime_error(
            "有的上报人员已经不在这个人员类别中。请退出审批放弃这项业务，再重新接收数据包。");
    const PersonKeys all(cn_, package.keys());
    {
        const ado::Turn::Part rows(0, 0.6);
        all.inPortions([&](const PersonKeys& some) { fileRowsOf(some, package, filing); });
    }
    // The answer is made after fileRowsOf has put the decided rows into the buffers and before
    // clearBuffers empties them. Refused newcomers still have their records at this point.
    SendPackage answer = [&] {
        const ado::Turn::Part packing(0.6, 0.8);
        return SendPackage(cn_, package.category, all.query(), package.id);
    }();
    // His next report brings his records anew, as the unit has corrected them.
    const PersonKeys refusedNewcomers(
        cn_, "select B0110+A0100 from GZ_ReceivedPerson where PackageId=" + quoted(package.id) +
                 " and IsNew=1 and B0110+A0100 not in (select B0110+A0100 from " +
                 SetTable("A055", package.category).buffer() +
                 " where left(Status,1)='1' and M5524=" + quoted(business::Passed) + ")");
    {
        const ado::Turn::Part buffers(0.8, 0.9);
        // The refused newcomers were found by these buffers, so they can't be emptied sooner. The
        // main table could no longer tell, as its marks are cleared.
        clearBuffers(package.category, all);
    }
    clearOthers(package);
    common::Records records(cn_, SetTable("A001", package.category));
    for (const ado::Row row : cn_.Execute("select B0110,A0100 from GZ_ReceivedPerson where PackageId=? and " +
                                              refusedNewcomers.condition(),
                                          {package.id}))
        records.removePerson({row.text(0), row.text(1)});
    // The packed answer is stored with the state, so that it can be handed out again when the same
    // report is brought back. Only the persons' entries are deleted; the package's own entry lets
    // require recognize it.
    cn_.Execute("update GZ_ReceivedPackage set State=?,Answer=? where PackageId=?",
                {int(Settled), answer.Packed(), package.id});
    cn_.Execute("delete from GZ_ReceivedPerson where PackageId=?", {package.id});
    // Delivery happens before the commit. If it fails, the function answers false without
    // committing and without dropping the work table.
    if (deliver) {
        answer.Send(deliver);
        if (!answer.Delivered()) return false;
    }
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
    common::dropWorkTable(cn_, package.persons);
    return true;
}

QByteArray ReceivedPackages::answer(Package& report, const common::Rights& rights) const {
    if (report.letter().kind != Letter::Report) return {};  // an answer has the number of its report
    const QByteArray out = answer(report.letter().id);
    if (out.isEmpty()) return out;
    // Only a settled package gets this far. Its persons are worked out anew from the report,
    // because filing has deleted them from the register.
    const Arrivals persons(cn_, report.letter().category, rights, report.cn(), "Persons");
    persons.follow(report.cn());
    persons.requireSeen("IsNew=0");
    // Newcomers who were refused have no records here.
    const common::Granted units = rights.units();
    // The first entry keeps the list from being empty, which "not in" doesn't allow, when the user
    // has no units.
    QStringList own{"''"};
    for (const QString& unit : units.names()) own << quoted(unit);
    if (!units.isEverything())
        persons.refuse("您没有下列人员的权限", "IsNew=1 and B0110 not in (" + own.join(',') + ")");
    return out;
}

// An open or unknown package finds no row, and the missing value becomes an empty array, which the
// other overload passes on before it asks for any rights.
QByteArray ReceivedPackages::answer(const QString& id) const {
    return cn_
        .value("select Answer from GZ_ReceivedPackage where PackageId=? and State=?", {id, int(Settled)})
        .toByteArray();
}

}  // namespace exchange
