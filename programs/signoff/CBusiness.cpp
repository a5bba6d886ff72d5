/*
 * Takes one reported package of wage orders through its approval: it is received, computed anew,
 * audited, decided on person by person, and then filed or given up. The state between these steps
 * is package_, empty while nothing is open, and isDecided_, which audit() alone sets to true and
 * without which SetCheckResult() and file() refuse to work. Computing fills the calculation tables
 * and leaves the reported rows as they were. The audit's findings go into the package's table of
 * persons, from there into the prefix "ERR" of Status2, and finally into the result fields. A new
 * calculation makes another audit necessary.
 */
#include "signoff/CBusiness.h"

#include "ado/Turn.h"
#include "business/OrderMarks.h"
#include "common/CurrentRows.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkTable.h"
#include "exchange/Moves.h"
#include "files/Log.h"
#include "postmove/Histories.h"

namespace signoff {

using common::PersonKeys;
using common::quoted;

namespace {

// The field of each set that holds the result of the approval. mark(), writeResults() and
// resultField() go through this list, so a set added here also gets the prefix "ERR" and needs its
// result field in the rows, the buffer and the calculation alike.
constexpr std::pair<const char*, const char*> results[]{{"A055", "M5524"}, {"A058", "M5824"}};

// Joins the persons of all lacks into one list. Somebody who is named in two lacks comes twice.
QVector<common::PersonKey> everybody(const QVector<standards::Lack>& lacking) {
    QVector<common::PersonKey> out;
    for (const standards::Lack& each : lacking) out += each.persons;
    return out;
}

}  // namespace

// giveUp() passes errors on, and an exception that leaves a destructor ends the program, hence the
// wrapper.
CBusiness::~CBusiness() {
    files::tolerate("end of an approval", [this] { giveUp(); });
}

bool CBusiness::mayApprove(const common::Rights& rights, const QString& category) {
    return rights.OperPriv.has("FUNC_APPROVE_" + category);
}

// Category and open package are checked before anything is received. When receiving throws,
// package_ isn't assigned, so nothing counts as open.
void CBusiness::receive(exchange::Package& report, const common::Rights& rights) {
    if (!mayApprove(rights, report.letter().category))
        throw std::runtime_error("你没有此人员类别的审批权限!");
    if (isOpen()) throw std::runtime_error("请先办完已经接收的业务。");
    package_ = received_.receive(report, rights);
    isDecided_ = false;
}

// Without an open package this does nothing, so it can be called repeatedly, and the destructor
// can call it after file() has closed the package.
void CBusiness::giveUp() {
    if (!isOpen()) return;
    const auto close = [this] {
        package_.reset();
        isDecided_ = false;
    };
    try {
        received_.giveUp(package_->id);
    } catch (const ado::Error& error) {
        // A stopped statement leaves the package open, so that giving up can be tried again. After
        // another database error the package is closed all the same, and the error still reaches
        // the caller.
        if (error.number() == tsql::Stopped) throw;
        // Without this table it has no owner any more.
        files::tolerate("sign of an approval", [this] { common::dropWorkTable(cn_, package_->persons); });
        close();
        throw;
    }
    close();
}

void CBusiness::follow() {
    if (!isOpen()) return;
    ado::Transaction transaction(cn_, package_->category);
    received_.follow(*package_);
    transaction.commit();
}

// Those of a list that was read earlier.
PersonKeys CBusiness::find(const QVector<common::PersonKey>& persons) {
    // The table of persons has to be brought up to date first, and then the list in the same way.
    // Otherwise somebody who moved after the list was read would be under a new key in one of them
    // and under the old key in the other.
    received_.follow(*package_);
    const common::WorkTable listed(cn_, "Listed");
    cn_.Execute("create table " + listed + "(B0110 varchar(50),A0100 varchar(50))");
    std::vector<QVariantList> rows;
    for (const common::PersonKey& each : persons) rows.push_back({each.unit, each.person});
    cn_.WriteRows("insert into " + listed + " values(?,?)", rows);
    exchange::followMoves(cn_, listed, package_->category);
    // Somebody on the list who isn't in the package is dropped here, so callers never touch
    // others. They work with the returned keys and not with the list they passed in.
    return {cn_, package_->keys() + " where B0110+A0100 in (select B0110+A0100 from " + listed + ")"};
}

// Condition on the main table of persons, to be put into a larger query. Without an open package
// it is "1=0", which selects nobody and still is valid SQL. Those who were taken out of the
// package are left out too.
QString CBusiness::scope() const {
    if (!isOpen()) return "1=0";
    return QString(
               "exists(select * from %1 p where p.B0110=%2.B0110 and p.A0100=%2.A0100 and p.IsOut is null)")
        .arg(package_->persons, table("A001").name());
}

// Works without an open package as well: it then reads from A001A001 under the condition "1=0",
// which gives an empty result instead of an error.
QString CBusiness::PersonKeySql() const {
    const QString main = isOpen() ? table("A001").name() : "A001A001";
    return "select " + main + ".B0110+" + main + ".A0100 from " + main + " where " + scope();
}

// Changes of an order: only the current one is signed.
QString CBusiness::signature() const {
    QStringList out;
    // The date comes from the server, so a wrong clock on the approver's computer doesn't get into
    // an order. Rows whose Status doesn't begin with 1 get their own value back, so one update can
    // run over all rows of a person.
    for (const auto& [column, value] :
         {std::pair("M5512", user_), {"M5513", ado::serverTime().toString("yyyy-MM-dd")}})
        out << QString("%1=case when left(Status,1)='1' then %2 else %1 end").arg(column, quoted(value));
    return out.join(',');
}

// Signs the orders and computes everybody in one transaction, so an error leaves neither
// signatures nor half of the amounts. Needs an open package.
CBusiness::Uncomputed CBusiness::calculate() {
    ado::Transaction transaction(cn_, package_->category);
    received_.follow(*package_);
    {
        const ado::Turn::Part orders(0, 0.2);
        PersonKeys(cn_, package_->keys()).inPortions([this](const PersonKeys& some) {
            // Rows and buffer are signed alike. The rows are limited by the mark of the package,
            // while the buffer needs no such limit and gets the condition "1=1".
            for (const auto& [rows, own] : {std::pair(table("A055").name(), package_->marked()),
                                            {table("A055").buffer(), QString("1=1")}})
                cn_.Execute("update " + rows + " set " + signature() + " where " + own + " and " +
                            some.condition());
        });
    }
    const Uncomputed out = ado::asPart(0.2, 0.9, [this] { return computeAll({cn_, package_->keys()}); });
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
    // The amounts may differ from those that the last audit saw, so its decisions no longer
    // suffice for filing.
    isDecided_ = false;
    return out;
}

CBusiness::Uncomputed CBusiness::computeAll(const PersonKeys& whose) {
    // This has to be noted before the orders are computed: corrected() compares some sets with the
    // calculation, which is about to be overwritten. The mark is only ever set here, so somebody
    // corrected once is computed again at later audits too.
    cn_.Execute("update " + package_->persons + " set IsCorrected=1 where " + whose.condition() +
                " and B0110+A0100 in (" + corrected() + ")");
    // Amounts of former standards only the unit could compute.
    const QString computed = table("A058").calculation(), wages = table("A058").name(),
                  same = "%1.B0110=%2.B0110 and %1.A0100=%2.A0100 and %1.ID=%2.ID";
    // Sets aside the unit's own calculation of wages that were renewed since, because computing
    // would replace it. Those marked as corrected are left out: for them the amounts computed here
    // count.
    const common::WorkTable former(cn_, "Former");
    cn_.Execute("select * into " + former + " from " + computed + " where " + whose.condition() +
                " and B0110+A0100 not in (select B0110+A0100 from " + package_->persons +
                " where IsCorrected=1) and exists(select w.ID from " + wages + " w where " +
                same.arg("w", computed) + " and w." + package_->marked() + " and " +
                Audit::isRenewed(*package_, "w") + ")");
    const QVector<standards::Lack> lacking = computeOrders(whose);
    // The rows just computed have to go before the former ones are put back, or the same person
    // and ID would be there twice.
    cn_.Execute("delete from " + computed + " where exists(select f.ID from " + former + " f where " +
                same.arg("f", computed) + ")");
    common::copyRows(cn_, former, computed);
    return note(lacking, whose);
}

// From the last one to the first. Formulas compute the current rows, so while an order is computed those that
// were built on it are away.
QVector<standards::Lack> CBusiness::computeOrders(const PersonKeys& whose) {
    QVector<standards::Lack> lacking = ado::asPart(0, 0.6, [&] { return computeCurrent(whose); });
    const QString orders = table("A055").name(),
                  current = orders + " where left(Status,1)='1' and " + package_->marked();
    // Persons with a current order of this package and an earlier one in it as well. Only they
    // need another round, and when there are none the recursion ends.
    const PersonKeys others(cn_, "select distinct B0110+A0100 from " + orders +
                                     " where left(Status,1)<>'1' and " + package_->marked() + " and " +
                                     whose.condition() + " and B0110+A0100 in (select B0110+A0100 from " +
                                     current + ")");
    if (others.isEmpty()) return lacking;
    // Keeps the marks of the current orders, by which the rows of the other sets that belong to
    // the same order are found. It is read before any row is taken away.
    const common::WorkTable last(cn_, "Last");
    cn_.Execute("select B0110,A0100,Status2 into " + last + " from " + current + " and " +
                others.condition());
    cn_.Execute("alter table " + last + " add primary key(B0110,A0100)");
    std::vector<std::pair<QString, common::WorkTable>> away;
    // Moves rows of these persons into a work table and deletes them from their own. Afterwards
    // the rows that remain get a current one again, since the next round computes only rows whose
    // Status begins with 1.
    const auto takeAway = [&](const QString& rows, const QString& like, const QString& same) {
        const QString those = others.condition() + " and exists(select * from " + like +
                              " l where l.B0110=" + rows + ".B0110 and l.A0100=" + rows + ".A0100 and " +
                              same.arg(rows) + ")";
        away.emplace_back(rows, common::WorkTable(cn_, "Away"));
        cn_.Execute("select * into " + away.back().second + " from " + rows + " where " + those);
        cn_.Execute("alter table " + away.back().second + " add primary key(B0110,A0100,ID)");
        cn_.Execute("delete from " + rows + " where " + those);
        common::repairCurrentRows(cn_, rows, others.query());
    };
    // An example: with the mark "ERRabc" on the last order, rows marked "ERRabc" and rows marked
    // "abc" are both taken along.
    for (const QString& set : package_->sets) {
        // "ERR" stands before the marks of orders and wages alone.
        takeAway(table(set).name(), last, "%1.Status2 in (l.Status2,substring(l.Status2,4,250))");
        // The calculation is matched by the IDs of the rows that were just taken away, so this has
        // to follow the call above.
        takeAway(table(set).calculation(), away.back().second, "%1.ID=l.ID");
    }
    // Each round takes away one more order per person, so with three orders the third is computed
    // first, then the second, then the first.
    lacking += ado::asPart(0.6, 1, [&] { return computeOrders(others); });
    for (const auto& [rows, later] : away) {
        // While the later rows were away, an earlier row was made the current one. It has to lose
        // that mark before the later rows return with theirs, or a person would have two current
        // rows.
        cn_.Execute("update " + rows +
                    " set Status='0000000000' where left(Status,1)='1' and B0110+A0100 in "
                    "(select B0110+A0100 from " +
                    later + ")");
        common::copyRows(cn_, later, rows);
    }
    return lacking;
}

QVector<standards::Lack> CBusiness::computeCurrent(const PersonKeys& whose) {
    QVector<standards::Lack> lacking;
    for (const QString& business : package_->businesses) {
        const auto part = ado::Turn::Part::of(package_->businesses, business);
        // For "1,1、正常晋升工资" this looks up BusinessID 1 and BIName "1、正常晋升工资": only the first comma
        // separates, so a name may contain further ones.
        const QString list =
            cn_.value("select SF_List from GZ_BusinessItem where BusinessID=? and BIName=? and Typeid=?",
                      {business.section(',', 0, 0).toInt(), business.section(',', 1), package_->category})
                .toString();
        // Without standards and formulas nothing could be computed, and the amounts of the unit
        // would pass for computed ones. The exception also stops the businesses that come after
        // this one.
        if (common::listEntries(list).isEmpty()) throw std::runtime_error("未关联标准表和公式！");
        // Those whose current row belongs to this business; the formulas write into it.
        const PersonKeys persons(cn_, "select B0110+A0100 from " + table("A055").name() +
                                          " where left(Status,1)='1' and " + package_->marked() + " and " +
                                          package_->isOf(business) + " and " + whose.condition());
        if (persons.isEmpty()) continue;
        if (common::isTransfer(business)) {
            lacking += computeHistories(persons, common::listEntries(list).join(','));
            continue;
        }
        persons.inPortions(
            [&](const PersonKeys& some) { lacking += compute(some, common::listEntries(list).join(',')); });
    }
    return lacking;
}

// What a unit or an approver may type.
QStringList CBusiness::typedColumns(const QString& set) const {
    // Columns that begin with M or Status and the key columns don't count as typed. So the
    // signature and the result that the approval itself writes never make an order look corrected.
    QStringList out = common::columnsOf(cn_, table(set).buffer());
    out.removeIf([](const QString& column) {
        return column.startsWith('M') || column.startsWith("Status") ||
               QStringList{"B0110", "A0100", "ID"}.contains(column);
    });
    return out;
}

// Key query: for whom an order isn't computed from what it says now. The approver changed something, also a
// value that no formula gives, such as an allowance; or the unit entered another post after its calculation.
QString CBusiness::corrected() const {
    QStringList queries;
    const auto add = [&](const QString& set, const QString& former, const QStringList& columns,
                         const QString& which) {
        // Without columns there is nothing to compare, and the query is left out of the union.
        if (!columns.isEmpty())
            queries << "select b.B0110+b.A0100 from " + former + " b inner join " + table(set).name() +
                           " t on t.B0110=b.B0110 and t.A0100=b.A0100 and t.ID=b.ID and t." +
                           package_->marked() + " where " + common::differ("t", "b", columns) + which;
    };
    for (const QString& set : package_->sets) {
        const QStringList columns = typedColumns(set);
        if (set != "A055" && set != "A058") {
            // Sets other than orders and wages are compared with the calculation, and whatever
            // their Status is.
            add(set, table(set).calculation(), columns, "");
            continue;
        }
        // In earlier rows each typed column counts, also one that a formula gives. In the current
        // rows below, columns that the formulas of their business give are left out, because there
        // computing decides on the value.
        add(set, table(set).buffer(), columns, " and left(t.Status,1)<>'1'");
        for (const QString& business : package_->businesses) {
            const QStringList computed = computedFields(cn_, business, package_->category);
            QStringList others = columns;
            others.removeIf([&](const QString& column) { return computed.contains(set + "." + column); });
            add(set, table(set).buffer(), others,
                " and left(t.Status,1)='1' and " + package_->isOf(business, "t.Status2"));
        }
    }
    return queries.join(" union ");
}

// Who passed by hand before this was known has to be decided again.
CBusiness::Uncomputed CBusiness::note(const QVector<standards::Lack>& lacking, const PersonKeys& whose) {
    // The lacks of these persons are entered anew below, so whoever can be computed by now loses
    // his. The others of the package keep theirs.
    cn_.Execute("update " + package_->persons + " set Lacking=null where Lacking is not null and " +
                whose.condition());
    constexpr int longest = 250;
    std::vector<QVariantList> rows;
    Uncomputed out;
    for (const standards::Lack& each : lacking) {
        if (!out.reasons.contains(each.after)) out.reasons << each.after;
        for (const common::PersonKey& person : each.persons)
            rows.push_back({each.after.left(longest), business::Passed, person.unit, person.person});
    }
    // nullif takes back only a decision to pass; a decision to fail stays. The reason was cut to
    // 250 characters for the column, while the caller gets it in full.
    cn_.WriteRows("update " + package_->persons +
                      " set Lacking=?,Decision=nullif(Decision,?) where B0110=? and A0100=?",
                  rows);
    // The names cover everybody in the package who lacks something, also from earlier runs,
    // whereas the reasons come from this run alone.
    for (const ado::Row row :
         cn_.Execute("select m.A0101 from " + table("A001").name() + " m inner join " + package_->persons +
                     " p on p.B0110=m.B0110 and p.A0100=m.A0100 where p.Lacking is not null order by "
                     "m.B0110,m.ID"))
        out.names << row.text(0);
    return out;
}

// The formulas write into the current rows, which are then again as they were reported. What the unit typed
// over its own calculation isn't there meanwhile; what the approver typed is. Whom they can't compute keeps
// what his unit did.
QVector<standards::Lack> CBusiness::compute(const PersonKeys& persons, const QString& entries) {
    const QString own = "left(Status,1)='1' and " + persons.condition();
    std::map<QString, common::WorkTable> kept;
    // Copies the current rows of all sets of the package, since the formulas overwrite them. This
    // has to come before the update below, which changes them already.
    for (const QString& set : package_->sets)
        cn_.Execute("select * into " + kept.try_emplace(set, cn_, "Kept").first->second + " from " +
                    table(set).name() + " where " + own);
    for (const QString set : {"A055", "A058"}) {
        QStringList changes;
        // An example: the unit calculated 1141 and reported 1500. If the row still says 1500, it
        // equals the buffer and the formulas start from 1141. If the approver typed 1200, it
        // differs from the buffer and 1200 stays.
        for (const QString& column : typedColumns(set))
            changes << column + "=case when " + common::differ("t", "b", {column}) + " then t." + column +
                           " else c." + column + " end";
        const QString same = " on %1.B0110=t.B0110 and %1.A0100=t.A0100 and %1.ID=t.ID";
        cn_.Execute("update t set " + changes.join(',') + " from " + table(set).name() + " t inner join " +
                    table(set).buffer() + " b" + same.arg("b") + " inner join " + table(set).calculation() +
                    " c" + same.arg("c") + " where left(t.Status,1)='1' and t.B0110+t.A0100 in (" +
                    persons.query() + ")");
    }
    const QVector<standards::Lack> lacking = standards::runForMost(cn_, entries, package_->category, persons);
    const PersonKeys left(cn_, everybody(lacking));
    // Those who couldn't be computed are excluded here, so their calculation isn't replaced. The
    // reported rows are restored for everybody, as the formulas may have changed them for these
    // persons too.
    const QString done = own + " and not " + left.condition();
    for (const QString& set : package_->sets) {
        const QString rows = table(set).name(), computed = table(set).calculation();
        cn_.Execute("delete from " + computed + " where " + done);
        common::copyRows(cn_, rows, computed, done);
        cn_.Execute("delete from " + rows + " where " + own);
        common::copyRows(cn_, kept.at(set), rows, own);
    }
    return lacking;
}

// Who comes from elsewhere has his wages since the reform worked out anew. Only the calculation gets the last
// ones; his records are again as they were.
QVector<standards::Lack> CBusiness::computeHistories(const PersonKeys& persons, const QString& entries) {
    const QString own = " where left(Status,1)='1' and " + persons.condition();
    std::map<QString, std::pair<QStringList, std::vector<QVariantList>>> computed;
    QVector<standards::Lack> lacking;
    {
        // Never committed: what is computed in this block is undone at its end. Therefore the
        // results are read into memory before that and written only afterwards.
        const ado::Transaction trial(cn_);
        // So the reported order gives way like those that were computed before.
        cn_.Execute("update " + table("A055").name() + " set M5510=?" + own, {postmove::computedOrder});
        const postmove::Histories histories = postmove::computeHistories(cn_, package_->category, persons);
        lacking = standards::runForMost(cn_, entries, package_->category, persons);
        for (qsizetype i = 0; i < histories.left.size(); ++i)
            lacking << standards::Lack{
                {}, histories.missing[i].section("：", -1), {}, 1, {histories.left[i]}};
        const PersonKeys left(cn_, everybody(lacking));
        const QString done = own + " and not " + left.condition();
        for (const char* set : {"A055", "A058"}) {
            auto& [columns, rows] = computed[set];
            for (const QString& column : common::columnsOf(cn_, table(set).name()))
                if (!column.startsWith('M') &&
                    !QStringList{"B0110", "A0100", "ID", "Status", "Status2"}.contains(column,
                                                                                       Qt::CaseInsensitive))
                    columns << column;
            for (const ado::Row row : cn_.Execute("select " + columns.join(',') + ",B0110,A0100 from " +
                                                  table(set).name() + done)) {
                QVariantList values;
                // The two values after the columns are B0110 and A0100. They come last because the
                // update below binds them to its where clause.
                for (int i = 0; i < columns.size() + 2; ++i) values << row.value(i);
                rows.push_back(values);
            }
        }
    }
    for (const auto& [set, found] : computed)
        cn_.WriteRows("update " + table(set).calculation() + " set " + found.first.join("=?,") +
                          "=? where left(Status,1)='1' and B0110=? and A0100=?",
                      found.second);
    return lacking;
}

std::vector<Finding> CBusiness::audit() {
    ado::Transaction transaction(cn_, package_->category);
    ado::asPart(0, 0.05, [this] {
        received_.follow(*package_);
        // Who can't be computed here and passed by hand keeps that decision.
        const PersonKeys again(cn_, package_->keys() + " where (Lacking is null or isnull(Decision,'')<>" +
                                        quoted(business::Passed) +
                                        ") and (IsCorrected=1 or B0110+A0100 in (" + corrected() + "))");
        if (!again.isEmpty()) computeAll(again);
    });
    std::vector<Finding> findings = ado::asPart(0.05, 0.6, [this] { return Audit(cn_, *package_).run({}); });
    {
        const ado::Turn::Part marking(0.6, 0.9);
        mark(findings);
    }
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
    isDecided_ = true;
    return findings;
}

// "ERR" stands before the mark of everybody who wasn't found right. The results follow while his rows are at
// hand.
void CBusiness::mark(const std::vector<Finding>& findings) {
    noteReasons(findings);
    const PersonKeys all(cn_, package_->keys()),
        wrong(cn_, package_->keys() + " where Reason is not null and IsUnclear is null or IsOut=1");
    all.inPortions([&](const PersonKeys& some) {
        const PersonKeys failed(cn_, some.query() + " where B0110A0100 in (" + wrong.query() + ")");
        for (const auto& [set, field] : results)
            cn_.Execute("update " + table(set).name() +
                        " set Status2=case when left(Status2,3)='ERR' then substring(Status2,4,250) else "
                        "'ERR'+Status2 end where " +
                        package_->marked() + " and " + some.condition() +
                        " and case when left(Status2,3)='ERR' then 1 else 0 end<>case when " +
                        failed.condition() + " then 1 else 0 end");
        writeResults(some);
    });
    tellReasons();
}

// Those of the audit before go.
void CBusiness::noteReasons(const std::vector<Finding>& findings) {
    const QString& noted = package_->persons;
    // An opinion goes only if it equals the reason noted by the last audit; what the approver
    // wrote himself stays. This has to run before the reasons are cleared, as they are what it is
    // compared with.
    cn_.Execute("update o set M5523=null from " + table("A055").name() + " o inner join " + noted +
                " p on p.B0110=o.B0110 and p.A0100=o.A0100 and p.Reason=o.M5523 where o." +
                package_->marked());
    cn_.Execute("update " + noted + " set Reason=null,IsUnclear=null where Reason is not null");
    Wording wording(cn_);
    std::vector<QVariantList> rows;
    for (const Finding& finding : findings)
        if (!finding.passes())
            rows.push_back({wording.reason(finding), finding.fails() ? QVariant() : 1, finding.person.unit,
                            finding.person.person});
    cn_.WriteRows("update " + noted + " set Reason=?,IsUnclear=? where B0110=? and A0100=?", rows);
    // The unit can't know this, and has to do something about it.
    cn_.Execute("update " + noted + " set Reason=Advice where Advice is not null");
}

// Records the decision and lets writeResults() derive the result from it. Whoever has the prefix
// "ERR" is refused there even if he is passed here; choice() names these persons beforehand.
void CBusiness::SetCheckResult(bool passes, const QVector<common::PersonKey>& persons,
                               const QString& reason) {
    if (!isDecided_) throw std::runtime_error("请先审核。");
    ado::Transaction transaction(cn_, package_->category);
    const ado::Turn::Part whole(0, 1);
    const PersonKeys chosen = find(persons);
    whole.advance(0.05);
    cn_.Execute("update " + package_->persons + " set Decision=? where " + chosen.condition(),
                {passes ? business::Passed : business::Failed});
    // The approver has now judged what was unclear. If the mark stayed, writeResults() would go on
    // refusing these persons.
    if (passes)
        cn_.Execute("update " + package_->persons + " set Reason=null,IsUnclear=null where IsUnclear=1 and " +
                    chosen.condition());
    {
        const ado::Turn::Part results(0.1, 0.9);
        chosen.inPortions([&](const PersonKeys& some) {
            for (const auto& [rows, own] : {std::pair(table("A055").name(), package_->marked()),
                                            {table("A055").buffer(), QString("1=1")}})
                cn_.Execute("update " + rows + " set M5523=? where " + own + " and " + some.condition(),
                            {reason});
            writeResults(some);
        });
    }
    tellReasons();
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
}

void CBusiness::takeOut(const common::PersonKey& person) {
    ado::Transaction transaction(cn_, package_->category);
    const PersonKeys gone = find({person});
    cn_.Execute("update " + package_->persons + " set IsOut=1,Decision=? where " + gone.condition(),
                {business::Failed});
    for (const auto& [rows, own] :
         {std::pair(table("A055").name(), package_->marked()), {table("A055").buffer(), QString("1=1")}})
        cn_.Execute("update " + rows + " set M5523='审批单位已将其移出本次业务' where " + own + " and " +
                    gone.condition());
    // Before an audit there are no results to correct. The next one refuses him anyway, since
    // mark() counts everybody with IsOut as wrong.
    if (isDecided_) writeResults(gone);
    transaction.commit();
}

// By the last audit.
QString CBusiness::failed() const {
    return "select B0110+A0100 from " + table("A055").name() + " where " + package_->marked() +
           " and left(Status2,3)='ERR'";
}

QString CBusiness::resultField(const QString& set) {
    for (const auto& [each, field] : results)
        if (set == each) return field;
    return {};
}

// Who passed the audit passes, unless the approver decided otherwise.
void CBusiness::writeResults(const PersonKeys& persons) {
    const QString whose = " and " + persons.condition();
    // The refused are collected before the updates, so rows, buffer and calculation get the same
    // result. The signature belongs to orders only, and the calculation gets the result without
    // it.
    const PersonKeys refused(cn_, package_->keys() +
                                      " where (IsUnclear=1 or Decision=" + quoted(business::Failed) +
                                      " or B0110+A0100 in (" + failed() + whose + "))" + whose);
    for (const auto& [set, field] : results) {
        const QString result = QString(field) + "=case when " + refused.condition() + " then " +
                               quoted(business::Failed) + " else " + quoted(business::Passed) + " end",
                      signedResult = set == QString("A055") ? result + "," + signature() : result;
        for (const auto& [rows, changes, own] :
             {std::tuple(table(set).name(), signedResult, package_->marked()),
              {table(set).buffer(), signedResult, QString("1=1")},
              {table(set).calculation(), result, QString("1=1")}})
            cn_.Execute("update " + rows + " set " + changes + " where " + own + whose);
    }
}

// The unit reads what the approver wrote, or else what the audit found.
void CBusiness::tellReasons() {
    cn_.Execute(
        "update o set M5523=p.Reason from " + table("A055").name() + " o inner join " + package_->persons +
        " p on p.B0110=o.B0110 and p.A0100=o.A0100 where p.Reason is not null and isnull(o.M5523,'')='' and "
        "o." +
        package_->marked());
}

QStringList CBusiness::names(bool passed) {
    follow();
    const PersonKeys persons(cn_, package_->keys());
    const ado::Turn::Part reading(0.1, 1, ado::Turn::Part::OneStatement);
    QStringList out;
    for (const ado::Row row :
         cn_.Execute("select m.A0101 from " + table("A001").name() + " m inner join " + table("A055").name() +
                     " o on o.B0110=m.B0110 and o.A0100=m.A0100 and left(o.Status,1)='1' and o." +
                     package_->marked() + " where m.B0110+m.A0100 in (" + persons.query() +
                     ") and isnull(o.M5524,'')" + (passed ? "=" : "<>") + quoted(business::Passed) +
                     " order by m.B0110,m.ID"))
        out << row.text(0);
    return out;
}

CBusiness::Choice CBusiness::choice(bool passes, const QVector<common::PersonKey>& persons) {
    ado::Transaction transaction(cn_, package_->category);
    const PersonKeys chosen = find(persons);
    // Committed before the reading, so that the moves which find() followed are kept and the
    // transaction doesn't last through the query.
    transaction.commit();
    const ado::Turn::Part reading(0.1, 1, ado::Turn::Part::OneStatement);
    Choice out;
    for (const ado::Row row :
         cn_.Execute("select B0110,A0100,A0101,case when B0110+A0100 in (" + failed() + " and " +
                     chosen.condition() + ") then 1 else 0 end from " + table("A001").name() + " where " +
                     chosen.condition() + " order by B0110,ID")) {
        // Only a wish to pass somebody can be refused; with passes false everybody goes into names
        // and persons. Those in unclear are listed in addition, so a person can be there and in
        // names as well.
        const bool isRefused = passes && row.integer(3) == 1;
        (isRefused ? out.refused : out.names) << row.text(2);
        if (!isRefused) out.persons.push_back({row.text(0), row.text(1)});
    }
    for (const ado::Row row : cn_.Execute(
             "select A0101 from " + table("A001").name() + " where B0110+A0100 in (" + package_->keys() +
             " where IsUnclear=1) and " + chosen.condition() + " order by B0110,ID"))
        out.unclear << row.text(0);
    return out;
}

QVector<persons::RetiredPerson> CBusiness::retired(const QString& keys) const {
    if (package_->category != persons::retiredCategory) return {};
    return persons::retiredPersons(cn_, common::Rights::everything(), keys);
}

// Returns false when the package wasn't filed. As with an exception, the commit isn't reached
// then, and the package stays open and decided, so filing can be tried again.
bool CBusiness::file(business::Filing filing, const exchange::Deliver& deliver) {
    if (!isDecided_) throw std::runtime_error("请先审核。");
    ado::Transaction transaction(cn_);
    ado::asPart(0, 0.05, [this] { received_.follow(*package_); });
    // Other programs can write these rows as well.
    const QString passed = "select B0110+A0100 from " + table("A055").name() +
                           " where left(Status,1)='1' and M5524=" + quoted(business::Passed) + " and " +
                           package_->marked();
    QStringList changed;
    {
        const ado::Turn::Part audit(0.05, 0.4);
        // Audits once more exactly those who are to be filed, inside the transaction that files
        // them. A single person who no longer passes stops the filing of all.
        for (const Finding& finding : Audit(cn_, *package_).run(passed))
            if (!finding.passes()) changed << finding.name;
    }
    if (!changed.isEmpty())
        throw std::runtime_error("下列人员的数据在审核以后改动过，请重新审核：" +
                                 changed.join("、").toStdString());
    const ado::Turn::Part rest(0.4, 1);
    // The keys are taken before the filing, since the query depends on marks and results in the
    // rows. They are needed afterwards to remove the former records of retired persons.
    const PersonKeys filed(cn_, passed);
    if (!received_.file(*package_, filing, deliver)) return false;
    persons::removeFormerRecords(cn_, retired(filed.query()), common::Rights::everything());
    transaction.commit();
    // Closed only after the commit, so an error up to there leaves the approval as it was.
    package_.reset();
    isDecided_ = false;
    return true;
}

}  // namespace signoff
