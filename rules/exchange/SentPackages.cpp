/*
 * Follows reported wage orders until they are decided. report() packs and marks them and commits
 * only after delivery, takeBack() lifts the marks, and takeAnswer() files the approved rows, marks
 * the refused orders and closes the report. They share GZ_SentPackage, whose State goes from
 * Waiting to TakenBack or Answered, GZ_SentPerson with its persons, and the mark M5504 in the
 * buffered orders. A report that was taken back can still be answered. As persons may move in the
 * meantime, takeBack() and takeAnswer() follow the moves before they use the stored keys.
 */
#include "exchange/SentPackages.h"

#include "ado/Turn.h"
#include "business/Basis.h"
#include "business/BusinessSettings.h"
#include "business/Filing.h"
#include "business/OrderMarks.h"
#include "common/CurrentRows.h"
#include "common/FieldModel.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkTable.h"
#include "exchange/Arrivals.h"
#include "exchange/Moves.h"
#include "exchange/PackageBuilder.h"
#include "exchange/RowTests.h"

namespace exchange {

using common::PersonKeys;
using common::quoted;
using common::SetTable;

namespace {

// Reported rows "b" beside those of the answer "r". They keep their order on both sides.
QString besideAnswer(const QString& buffer, const QString& rows, const PersonKeys& persons) {
    // IDs differ on both sides, so rows are paired by their distance from the person's first one.
    // With 7, 8, 9 here and 1, 2, 3 in the answer, 8 meets 2, since both are 1 away from the
    // first.
    const QString first = "(select B0110,A0100,min(ID) ID from %1 group by B0110,A0100) ";
    return " from " + buffer + " b inner join " + first.arg(buffer) +
           "fb on fb.B0110=b.B0110 and fb.A0100=b.A0100 inner join " + rows +
           " r on r.B0110=b.B0110 and r.A0100=b.A0100 inner join " + first.arg(rows) +
           "fr on fr.B0110=r.B0110 and fr.A0100=r.A0100 where r.ID-fr.ID=b.ID-fb.ID and b.B0110+b.A0100 in (" +
           persons.query() + ")";
}

// Who has more rows in a buffer than in the answer.
QString personsWithMore(const QString& buffer, const QString& rows) {
    // Three rows here against two in the answer name the person. One whom the answer doesn't have
    // counts as 0 there, and so is named for any row.
    const QString counted = "(select B0110+A0100 person,count(*) number from %1 group by B0110+A0100) ";
    return "select b.person from " + counted.arg(buffer) + "b left join " + counted.arg(rows) +
           "r on r.person=b.person where b.number>isnull(r.number,0)";
}

}  // namespace

// All rows of a person in the buffer must be unreported. A single other one makes the maximum 1
// and keeps him out.
QString SentPackages::reportable(const QString& category, const QString& persons) const {
    return "select B0110+A0100 from " + SetTable("A055", category).buffer() + " where B0110+A0100 in (" +
           persons + ") group by B0110+A0100 having max(case when " + business::isUnreported() +
           " then 0 else 1 end)=0";
}

// The left join keeps persons without such an order; they appear with their name alone. A reason
// is added in brackets only where there is one.
QStringList SentPackages::namesWithReason(const QString& category, const QString& persons) const {
    QStringList out;
    for (const ado::Row row :
         cn_.Execute("select a.A0101,o.M5523 from " + SetTable("A001", category).name() + " a left join " +
                     SetTable("A055", category).buffer() +
                     " o on o.B0110=a.B0110 and o.A0100=a.A0100 and left(o.Status,1)='1' "
                     "where a.B0110+a.A0100 in (" +
                     persons + ") order by a.B0110,a.ID"))
        out << row.text(0) + (row.text(1).trimmed().isEmpty() ? "" : "（" + row.text(1).trimmed() + "）");
    return out;
}

void SentPackages::requireOfficer(const QString& category) const {
    if (!business::doesWages(cn_, user_, category))
        throw std::runtime_error("您没有办理这个人员类别工资业务的权限。");
}

// Delivery comes after all else but the commit: a failure before it sends nothing, and a failed
// delivery leaves nothing marked. Persons whose data changed since they were saved are left out
// and named in the result.
SentPackages::Reported SentPackages::report(const QString& category, const QString& persons,
                                            const Deliver& deliver) {
    requireOfficer(category);
    const business::Basis basis(cn_, category);
    ado::Transaction transaction(cn_, category);
    const PersonKeys saved(cn_, reportable(category, persons));
    if (saved.isEmpty()) throw std::runtime_error("没有可以上报的业务，请先计算并保存。");
    // Of 10 saved persons with 2 changed, 8 are ready. One person may have several changes, hence
    // the distinct.
    const PersonKeys changed(cn_, "select distinct * from (" + basis.changed(saved) + ") c"),
        ready(cn_, saved.query() + " where B0110A0100 not in (" + changed.query() + ")");
    Reported out;
    for (const ado::Row row : cn_.Execute("select A0101 from " + SetTable("A001", category).name() +
                                          " where " + changed.condition() + " order by B0110,ID"))
        out.changed << row.text(0);
    // With nobody left to send there is no result that could carry the names, so the message does.
    if (ready.isEmpty())
        throw std::runtime_error("下列人员的信息在保存以后改动过，没有上报，请重做业务：" +
                                 out.changed.join("、").toStdString());
    const ado::Turn::Part whole(0, 1);
    SendPackage package(cn_, category, ready.query());  // up to 0.9
    // The bytes are kept beside the state for as long as the report waits; close() empties them.
    cn_.Execute(
        "insert into GZ_SentPackage(PackageId,Typeid,UserName,Sent,State,Businesses,Packed) "
        "values(?,?,?,?,?,?,?)",
        {package.letter().id, category, user_, ado::serverTime(), int(Waiting),
         package.letter().businesses.join('\n'), package.Packed()});
    {
        const ado::Turn::Part marks(0.92, 0.95);
        // Orders and persons are marked in the same portions. GZ_SentPerson keeps the keys that
        // they have at this moment, which is why later steps must follow the moves.
        ready.inPortions([&](const PersonKeys& some) {
            cn_.Execute(
                "update " + SetTable("A055", category).buffer() + " set M5504=? where " + some.condition(),
                {business::Reported});
            cn_.Execute("insert into GZ_SentPerson(PackageId,B0110,A0100) select ?,B0110,A0100 from " +
                            SetTable("A001", category).name() + " where " + some.condition(),
                        {package.letter().id});
        });
    }
    package.Send(deliver);
    // Leaves without a commit, so the stored package and the marks don't stay. The caller sees it
    // by a count of 0.
    if (!package.Delivered()) return {};
    out.count = ready.count();
    ado::asPart(0.95, 1, [&] { transaction.commit(); });
    return out;
}

// Answers Waiting or TakenBack and throws for the rest: an id that is unknown in this category, or
// a report that was answered before. So no answer is taken twice.
SentPackages::State SentPackages::unanswered(const Letter& letter) const {
    const QVariant state = cn_.value("select State from GZ_SentPackage where PackageId=? and Typeid=?",
                                     {letter.id, letter.category});
    if (!state.isValid()) throw std::runtime_error("这个数据包不是从本单位上报的，没有接收。");
    if (state.toInt() == Answered) throw std::runtime_error("这个数据包的审批结果已经接收过了。");
    return State(state.toInt());
}

void SentPackages::requireWaiting(const Letter& report) const {
    if (unanswered(report) == TakenBack) throw std::runtime_error("这个数据包已经撤回。");
}

// Compares by A0100 alone, because the unit of a person may have changed since the report. An
// empty clause means that the rights set no limit, and then nothing needs to be searched.
void SentPackages::requireSeen(const Letter& report, const common::Rights& rights) const {
    requireOfficer(report.category);
    const SetTable main("A001", report.category);
    const QString seen = rights.clause(main);
    if (!seen.isEmpty() &&
        cn_.value("select top 1 A0100 from " + main.name() +
                      " where A0100 in (select A0100 from GZ_SentPerson where PackageId=?) and A0100 not in "
                      "(select A0100 from " +
                      main.name() + " where " + seen + ")",
                  {report.id})
            .isValid())
        throw std::runtime_error("这次上报中有您无权管理的人员。");
}

// The bytes go together with the state Waiting, which is also the only one in which packed() gives
// them out.
void SentPackages::close(const Letter& letter, State state) {
    cn_.Execute("update GZ_SentPackage set State=?,Packed=null where PackageId=?", {int(state), letter.id});
}

QString SentPackages::peopleOf(const Letter& letter) const {
    return "select B0110+A0100 from GZ_SentPerson where PackageId=" + quoted(letter.id);
}

// Another report of these is under way. When it comes back refused there is nothing to do again: their wages
// are in force.
void SentPackages::settleOthers(const Letter& letter, const PersonKeys& passed) {
    // Found by A0100, so that a report from before a move to another unit is reached too.
    // takeAnswer() reads the mark when the answer to that other report comes.
    cn_.Execute(
        "update GZ_SentPerson set IsSettled=1 where PackageId in (select PackageId from GZ_SentPackage "
        "where Typeid=? and State=? and PackageId<>?) and A0100 in (select A0100 from " +
            SetTable("A001", letter.category).name() + " where " + passed.condition() + ")",
        {letter.category, int(Waiting), letter.id});
}

// Who went to another category took his reported orders along; no answer will reach them there.
void SentPackages::releaseWhoLeft(const Letter& letter) {
    // Whoever also waits in a report of his new category keeps the mark, since that answer is
    // still to come. A category may have no buffer for orders, and is then skipped.
    for (const QString& category : otherCategories(cn_, letter.category))
        if (const QString orders = SetTable("A055", category).buffer(); common::hasTable(cn_, orders))
            cn_.Execute(
                "update " + orders +
                    " set M5504=null where M5504=? and A0100 in (select A0100 from GZ_SentPerson where "
                    "PackageId=?) and A0100 not in (select p.A0100 from GZ_SentPerson p inner join GZ_SentPackage "
                    "s on s.PackageId=p.PackageId where s.Typeid=? and s.State=?)",
                {business::Reported, letter.id, category, int(Waiting)});
}

// The person who sent it appears by his real name, or by the user name if there is none. The last
// value tells whether the bytes are still kept.
QVector<SentPackages::UnderWay> SentPackages::underWay(const QString& category) const {
    QVector<UnderWay> out;
    for (
        const ado::Row row : cn_.Execute(
            "select s.PackageId,s.Sent,isnull((select u.RealName from SM_UserId u where u.UserName=s.UserName),"
            "s.UserName),s.Businesses,case when s.Packed is null then 0 else 1 end,"
            "(select count(*) from GZ_SentPerson p where p.PackageId=s.PackageId) from GZ_SentPackage s where "
            "s.Typeid=? and s.State=? order by s.Sent desc,s.PackageId",
            {category, int(Waiting)})) {
        // report() joined the businesses with line breaks, and here they are split again. Sender
        // and sets stay empty, so this letter serves to identify the report.
        Letter letter{Letter::Report, row.text(0), category, {}, {}, {}};
        letter.businesses = row.text(3).split('\n', Qt::SkipEmptyParts);
        out.push_back({letter, row.date(1), row.text(2), int(row.integer(5)), row.integer(4) != 0});
    }
    return out;
}

// Empty for a report that is unknown or no longer waits.
QByteArray SentPackages::packed(const QString& id) const {
    return cn_.value("select Packed from GZ_SentPackage where PackageId=? and State=?", {id, int(Waiting)})
        .toByteArray();
}

int SentPackages::takeBack(const Letter& letter) {
    requireOfficer(letter.category);
    ado::Transaction transaction(cn_);
    requireWaiting(letter);
    // Before peopleOf() is read: a person who changed his unit would otherwise not be found in the
    // buffer by his stored key.
    followMoves(cn_, "GZ_SentPerson", letter.category);
    const PersonKeys persons(cn_, peopleOf(letter));
    const ado::Turn::Part marks(0, 0.9);
    persons.inPortions([&](const PersonKeys& some) {
        // Only the mark Reported is lifted; orders in another state are left as they are.
        cn_.Execute("update " + SetTable("A055", letter.category).buffer() +
                        " set M5504=null where M5504=? and " + some.condition(),
                    {business::Reported});
    });
    releaseWhoLeft(letter);
    close(letter, TakenBack);
    const int count = persons.count();
    transaction.commit();
    return count;
}

// All of it is one transaction on the own database, so an answer that is refused at any step
// leaves the report waiting as before. First the persons of the answer are held against those
// reported, then each set is tested, filed and cleared, and at the end the report is closed.
SentPackages::Decided SentPackages::takeAnswer(Package& answer) {
    const Letter& letter = answer.letter();
    requireOfficer(letter.category);
    const QString here = SetTable("A001", letter.category).name();
    const ado::Turn::Part whole(0, 1);
    ado::Transaction transaction(cn_);
    const common::WorkTable decided(cn_, "Decided");
    // After a taking back the approvals still count, as the other office has decided them. Its
    // refusals don't: the list of refused persons is then kept empty by 1=0.
    const bool wasTakenBack = unanswered(letter) == TakenBack;
    cn_.Execute("create table " + decided +
                "(B0110 varchar(20),A0100 varchar(30),A0101 varchar(50),Result varchar(1))");
    common::copyRows(answer.cn(), "Persons", cn_, decided);
    // Both lists are brought to the present units before they are compared. Otherwise a person who
    // moved would seem to be missing on one side and strange on the other.
    for (const QString& table : {QString("GZ_SentPerson"), decided.name()})
        followMoves(cn_, table, letter.category);
    // Passed are only those who still stand in the main set of this category; the others are named
    // as gone below.
    const PersonKeys reported(cn_, peopleOf(letter)),
        passed(cn_, "select B0110+A0100 from " + decided + " where Result=" + quoted(business::Passed) +
                        " and B0110+A0100 in (select B0110+A0100 from " + here + ")"),
        refused(cn_, "select B0110+A0100 from " + decided + " where Result=" + quoted(business::Failed) +
                         (wasTakenBack ? " and 1=0" : ""));
    // Tested both ways: a person in the answer who wasn't reported stops it, and so does a
    // reported one whom the answer leaves out.
    if (cn_.value("select B0110 from " + decided + " where B0110+A0100 not in (" + reported.query() + ")")
            .isValid() ||
        cn_.value(reported.query() + " where B0110A0100 not in (select B0110+A0100 from " + decided + ")")
            .isValid())
        throw std::runtime_error("审批结果中的人员与上报的不一致，没有接收。");
    // An empty result counts as neither of the two, thanks to isnull; a plain "not in" would pass
    // over it.
    refuseThose(cn_, "审批结果中下列人员既没有通过，也没有不通过，没有接收",
                "select A0101 from " + decided + " where isnull(Result,'') not in (" +
                    quoted(business::Passed) + "," + quoted(business::Failed) + ")");
    if (wasTakenBack && passed.isEmpty())
        throw std::runtime_error("这个数据包已经撤回，上级单位也没有审批通过。");
    // Those who wait for an answer again keep their orders until it comes.
    const PersonKeys settled(
        cn_, wasTakenBack
                 ? passed.query() + " where B0110A0100 not in (select B0110+A0100 from " +
                       SetTable("A055", letter.category).buffer() + " where " + business::isReported() + ")"
                 : reported.query() + " where B0110A0100 not in (" + refused.query() + ")");

    Decided out;
    out.passed = passed.count();
    out.wasTakenBack = wasTakenBack;
    // Approved, but no longer in the category. Their rows can't be filed here, and the caller
    // learns their names.
    for (const ado::Row row :
         cn_.Execute("select A0101 from " + decided + " where Result=? and B0110+A0100 not in (" +
                         passed.query() + ") order by B0110,A0100",
                     {business::Passed}))
        out.gone << row.text(0);
    const PackageBuilder builder{&cn_, &answer.cn(), letter.category, "select B0110+A0100 from Persons"};
    const RowTests tests(cn_, answer.cn(), {"A001", letter.category});
    const QStringList sets = business::SelectSet(cn_, letter.category);
    QMap<QString, QStringList> changed;
    QSet<QString> others;  // saved more than was reported
    const ado::Turn::Part decisions(0.1, 0.9);
    for (const QString& set : sets) {
        const auto part = ado::Turn::Part::of(sets, set);
        const SetTable table(set, letter.category);
        if (!common::ensureSetBuffers(cn_, table)) continue;
        const common::WorkTable rows(cn_, "Answer");
        // An empty table with the columns of the set. The rows of the answer wait in it until they
        // are tested and filed.
        cn_.Execute("select * into " + rows + " from " + table.name() + " where 1=0");
        // A set that the answer doesn't bring leaves the table empty. It still goes through the
        // steps below, so that its buffers are cleared as well.
        if (letter.sets.contains(set)) builder.unpack(table.buffer(), rows);
        // Tested before the moves are followed, because the messages look up names in the package,
        // which has the persons under the keys they were sent with.
        tests.require(table, rows);
        followMoves(cn_, rows, letter.category);
        {
            const ado::Turn::Part filing(0.3, 0.8);
            // This and the comparison need the reported rows in the buffers and all rows of the
            // answer. So they come before file(), which removes the rows of those who didn't pass,
            // and before the buffers are cleared.
            tellRefused(letter, set, rows, refused);
            for (const auto& [person, lines] : changes(table, rows, passed).asKeyValueRange())
                changed[person] += lines;
            // After a taking back the orders could be worked on again. More rows here than in the
            // answer show work that the other office never saw.
            if (wasTakenBack && set == "A055")
                for (const ado::Row row : cn_.Execute(personsWithMore(table.buffer(), rows)))
                    others << row.text(0);
            file(letter, set, rows, passed);
        }
        // What is settled now stands in the sets themselves, so neither its buffered nor its
        // computed rows are needed any longer.
        for (const QString& buffer : {table.buffer(), table.calculation()})
            cn_.Execute("delete from " + buffer + " where " + settled.condition());
        cn_.Execute("delete from " + table.buffer() + " where " + common::isHistory() + " and " +
                    refused.condition());
    }
    // Replaces the mark Reported, so the orders of the refused no longer count as under way. After
    // a taking back nobody is refused, and this changes nothing.
    cn_.Execute("update " + SetTable("A055", letter.category).buffer() + " set M5504=?,M5524=? where " +
                    refused.condition(),
                {business::Rejected, business::Failed});
    cn_.Execute(
        "update " + SetTable("A058", letter.category).buffer() + " set M5824=? where " + refused.condition(),
        {business::Failed});
    // The map is sorted by unit and person, so all changes of one person come together, whichever
    // set they are from.
    for (const QStringList& lines : std::as_const(changed)) out.changed += lines;
    // Names those whose buffered work was cleared although it wasn't what was approved: they had
    // more orders, or other values.
    if (wasTakenBack)
        for (const ado::Row row : cn_.Execute("select B0110+A0100,A0101 from " + here + " where " +
                                              settled.condition() + " order by B0110,ID"))
            if (others.contains(row.text(0)) || changed.contains(row.text(0))) out.dropped << row.text(1);
    // Asked before the next step, which deletes buffers in which the reasons stand.
    out.refused = namesWithReason(letter.category, refused.query());
    // Refused here, but approved meanwhile by another report, as settleOthers() noted. Their
    // orders would only ask again for what is already in force, so the buffers are emptied except
    // for the main set's.
    const PersonKeys overtaken(
        cn_, refused.query() + " where B0110A0100 in (" + peopleOf(letter) + " and IsSettled=1)");
    for (const QString& set : sets)
        if (const SetTable table(set, letter.category); !table.isMain())
            for (const QString& buffer : {table.buffer(), table.calculation()})
                cn_.Execute("delete from " + buffer + " where " + overtaken.condition());
    settleOthers(letter, passed);
    releaseWhoLeft(letter);
    close(letter, Answered);
    transaction.commit();
    return out;
}

// What the approver wrote about their rows, which keep their order on both sides.
void SentPackages::tellRefused(const Letter& letter, const QString& set, const QString& rows,
                               const PersonKeys& refused) {
    // Sets that aren't named here have no remarks, and the method ends without a statement.
    static const QHash<QString, QStringList> remarks{{"A055", {"M5502", "M5512", "M5513", "M5522", "M5523"}},
                                                     {"A058", {"M5802", "M5804"}}};
    QStringList values;
    for (const QString& column : remarks.value(set)) values << column + "=r." + column;
    if (values.isEmpty()) return;
    cn_.Execute("update b set " + values.join(',') +
                besideAnswer(SetTable(set, letter.category).buffer(), rows, refused));
}

// By person. The columns that approvals write themselves begin with "M".
QMap<QString, QStringList> SentPackages::changes(const SetTable& table, const QString& rows,
                                                 const PersonKeys& passed) const {
    QVector<common::Field> fields;
    QStringList columns, values;
    // Only fields that the user may read are compared, so the lines tell him nothing beyond his
    // rights.
    for (const common::Field& field : common::readFields(cn_, table, common::Rights::read(cn_, user_)))
        if (!field.name.startsWith('M')) {
            fields << field;
            columns << field.name;
            // Reported and approved value stand side by side, which the loop below relies on to
            // find them.
            values << "b." + field.name << "r." + field.name;
        }
    QMap<QString, QStringList> out;
    if (fields.isEmpty()) return out;
    const common::CodeBook codes(cn_);
    const common::FieldValues texts(codes);
    // The server picks rows in which at least one column differs; the loop then finds out which.
    // The text from besideAnswer() ends within its where, so a further condition can follow.
    for (const ado::Row row :
         cn_.Execute("select b.B0110+b.A0100,(select A0101 from " + table.main().name() +
                     " m where m.B0110=b.B0110 and m.A0100=b.A0100)," + values.join(',') +
                     besideAnswer(table.buffer(), rows, passed) + " and " +
                     common::differ("b", "r", columns) + " order by b.B0110,b.A0100,b.ID"))
        for (int i = 0; i < fields.size(); ++i) {
            // Key and name take columns 0 and 1. Field 0 is then in 2 and 3, field 1 in 4 and 5.
            const QVariant reported = row.value(2 * i + 2), approved = row.value(2 * i + 3);
            const auto shown = [&](const QVariant& value) {
                const QString text = texts.text(fields[i], value);
                return text.isEmpty() ? "空" : text;
            };
            // Numbers are compared by value, so 1200 and 1200.00 are no change, nor are an empty
            // number and 0.
            if (fields[i].isNumber() ? reported.toDouble() != approved.toDouble()
                                     : reported.toString() != approved.toString())
                out[row.text(0)] << row.text(1) + "　" + fields[i].caption + "：" + shown(reported) +
                                        " 改为 " + shown(approved);
        }
    return out;
}

// The approved rows follow those that settled here, in the order in which they were made.
void SentPackages::file(const Letter& letter, const QString& set, const QString& rows,
                        const PersonKeys& passed) {
    const QString settled = SetTable(set, letter.category).name();
    // From here on the table holds rows of passed persons alone, which the steps below take for
    // granted.
    cn_.Execute("delete from " + rows + " where B0110+A0100 not in (" + passed.query() + ")");
    // The result in the list of persons isn't enough: each who passed must also bring an order
    // whose Status begins with 1, and in A055 one that says Passed itself. Otherwise he would be
    // settled without the wages that were approved.
    if ((set == "A055" || set == "A058") &&
        cn_.value(passed.query() + " where B0110A0100 not in (select B0110+A0100 from " + rows +
                  " where left(Status,1)='1'" +
                  (set == "A055" ? " and M5524=" + quoted(business::Passed) : QString()) + ")")
            .isValid())
        throw std::runtime_error("审批结果中缺少通过的工资变动，没有接收。");
    common::repairCurrentRows(cn_, rows);
    business::giveWay(cn_, settled, rows);
    business::follow(cn_, rows, settled);
    // Status2 names the business of a buffered row and M5504 the state of its report. Both concern
    // orders under way, so they are emptied before the rows are filed.
    cn_.Execute("update " + rows + " set Status2=''");
    if (set == "A055") cn_.Execute("update " + rows + " set M5504=null");
    // Added only after the steps that fit the rows to those settled here. It also stops the filing
    // if a person has the same ID twice.
    cn_.Execute("alter table " + rows + " add primary key(B0110,A0100,ID)");
    passed.inPortions([&](const PersonKeys& some) {
        business::fileRows(cn_, rows, settled, business::Filing::Append, some.condition());
        // Takes only persons who have rows in this set, which may be fewer than those who passed.
        business::settleBeside(
            cn_, {set, letter.category},
            {cn_, "select distinct B0110+A0100 from " + rows + " where " + some.condition()});
    });
}

}  // namespace exchange
