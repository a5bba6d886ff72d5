/*
 * Runs a list of standards and formulas over the records of the persons of a query, within one
 * transaction. distributeReformData() first turns down items that set the reason of an order, then
 * picks the persons and hands them in portions to distribute(). For civil servants and A021 that
 * puts the rows of open businesses into their sets, runs the items in two parts, split at the post
 * formula, and takes the rows out again. Ahead of each run refuseOtherWages() stops items that
 * would change wages.
 */
#include "duewatch/ReformData.h"

#include "ado/Turn.h"
#include "business/StandardRunner.h"
#include "common/CurrentRows.h"
#include "common/PersonKeys.h"
#include "common/Refuse.h"
#include "common/Tables.h"
#include "common/WorkTable.h"
#include "standards/Entry.h"

namespace duewatch {

namespace {

// The rows of open businesses, put into their sets as if these were done, until they are taken out again.
class PreparedRows {
  public:
    // The rows are noted before they are copied: afterwards the condition finds none of them, and
    // takeOut() needs the list. Prepared orders go from 17 to 18 in E5511 because distribute()
    // asks for 18 when it looks for post changes.
    PreparedRows(ado::Connection& cn, const common::SetTable& set, const common::PersonKeys& persons)
        : cn_(cn), set_(set), persons_(persons) {
        const QString prepared = persons.condition() +
                                 " and B0110+A0100+cast(ID as varchar) not in"
                                 " (select B0110+A0100+cast(ID as varchar) from " +
                                 set.name() + " where " + persons.condition() + ")";
        for (const ado::Row row :
             cn.Execute("select B0110+A0100,ID from " + set.buffer() + " where " + prepared))
            rows_.push_back({row.text(0), row.integer(1)});
        if (rows_.empty()) return;
        common::copyRows(cn, set.buffer(), set.name(), prepared);
        if (set.set() == "A055") write("update A055" + set.category() + " set E5511='18'", " and E5511='17'");
        common::repairCurrentRows(cn, set.name(), persons.query());
    }
    // Has to be called, as no destructor does it. An exception skips it and leaves the undoing to
    // the transaction, which then isn't committed.
    void takeOut() {
        if (rows_.empty()) return;
        write("delete from " + set_.name(), "");
        common::repairCurrentRows(cn_, set_.name(), persons_.query());
    }

  private:
    void write(const QString& statement, const QString& more) {
        cn_.WriteRows(statement + " where B0110+A0100=? and ID=?" + more, rows_);
    }
    ado::Connection& cn_;
    const common::SetTable set_;
    // Held by reference, so the keys have to outlive this object.
    const common::PersonKeys& persons_;
    std::vector<QVariantList> rows_;
};

// Who holds the present post by several rows has held it since the first of them.
void recountPostYears(ado::Connection& cn, const common::PersonKeys& persons, int year) {
    // P are the rows with the same A0724 as the current row C, null matching empty. The first date
    // moves on by A8113 months, then both end years count: 2010-03-01 and 14 months give
    // 2011-05-01, so for 2015 the result is 2015-2011+1=5.
    std::vector<QVariantList> years;
    for (const ado::Row row : cn.Execute(
             "select P.B0110+P.A0100,min(P.A0707),max(M.A8113) from A007A001 P"
             " inner join A007A001 C on C.B0110=P.B0110 and C.A0100=P.A0100 and left(C.Status,1)='1'"
             " and isnull(C.A0724,'')=isnull(P.A0724,'')"
             " inner join A001A001 M on M.B0110=P.B0110 and M.A0100=P.A0100"
             " where P.B0110+P.A0100 in (" +
             persons.query() + ") group by P.B0110+P.A0100 having count(*)>1 and min(P.A0707) is not null"))
        years.push_back({year - row.date(1).date().addMonths(int(row.integer(2))).year() + 1, row.text(0)});
    cn.WriteRows("update A007A001 set C0703=? where B0110+A0100=? and left(Status,1)='1'", years);
}

}  // namespace

namespace {

// From this formula on, persons whose post changes this year stay out.
qsizetype placeOfPosts(const QString& items, bool isCivilServant) {
    // The comma put in front lets the first item match and makes the index fit items itself: in
    // "S3,F252,F9," it is 3, where F252 starts. -1 means that the formula isn't in the list.
    return ("," + items).indexOf(isCivilServant ? ",F252," : ",F253,", 0, Qt::CaseInsensitive);
}

// A formula that gives orders their reason decides about somebody's next wage. On settled records it would
// change the wages that are paid.
void refuseBusinesses(ado::Connection& cn, const QString& category, const QString& items) {
    QStringList names;
    for (const QString& item : common::listEntries(items))
        if (standards::results(cn, item, category).contains("A055.A5515"))
            names << standards::entryOf(cn, item).title();
    if (!names.isEmpty())
        common::refuse(names.join("、") + "决定工资变动，只能在工资业务中计算。请在“预警设置”中取消勾选。");
}

// So would a standard that says otherwise than what is paid, such as a new one.
void refuseOtherWages(ado::Connection& cn, const QString& category, const QString& items,
                      const common::PersonKeys& persons) {
    const common::WorkTable changed(cn, "Changed");
    cn.Execute("create table " + changed + "(B0110A0100 varchar(50),Field varchar(20))");
    standards::findChanged(cn, items, category, persons.table(), changed);
    // Changes to fields outside A058 pass. A person with several changed fields is listed once,
    // since the work table is only asked with "in".
    const ado::Recordset found = cn.Execute("select A0101 from " + common::SetTable("A001", category).name() +
                                            " where B0110+A0100 in (select B0110A0100 from " + changed +
                                            " where Field like 'A058.%') order by B0110,ID");
    constexpr int named = 3;
    standards::Lack others{"算出的工资与",
                           "的现行工资不同。工资变动只能在工资业务中办理，请在“预警设置”中取消勾选。",
                           {},
                           found.RecordCount()};
    for (int row = 0; row < std::min(named, others.count); ++row) others.names << found.at(row).text(0);
    if (others.count > 0) common::refuse(others.text());
}

void distribute(ado::Connection& cn, const QString& category, const QString& items,
                const common::PersonKeys& persons, int year) {
    const bool isCivilServant = category == "A001", isOfOrgan = isCivilServant || category == "A021";
    // The check comes before the run, so a list that would change wages is refused before it
    // writes. The second part is checked after the first has run and so builds on its results.
    const auto run = [&](const QString& list, const common::PersonKeys& whose) {
        if (list.isEmpty() || whose.isEmpty()) return;
        refuseOtherWages(cn, category, list, whose);
        business::StandardRunner(cn).RunStandardsAndFormulas(list, category, whose.table());
    };
    if (!isOfOrgan) return run(items, persons);
    PreparedRows orders(cn, {"A055", category}, persons),
        posts(cn, {isCivilServant ? "A007" : "A013", category}, persons);
    const qsizetype split = placeOfPosts(items, isCivilServant);
    run(split < 0 ? items : items.left(split), persons);
    if (split >= 0) {
        if (isCivilServant) recountPostYears(cn, persons, year);
        // Leaves out persons with an order of reason 1E or 20 dated in the year or later. The
        // where is appended, so persons.query() must have none of its own at its end.
        const common::PersonKeys others(
            cn, persons.query() + " where B0110A0100 not in (select B0110+A0100 from A055" + category +
                    " where E5511='18' and A5515 in ('1E','20') and year(A5545)>=" + QString::number(year) +
                    " and B0110+A0100 in (" + persons.query() + "))");
        run(items.mid(split), others);
    }
    posts.takeOut();
    orders.takeOut();
}

}  // namespace

void distributeReformData(ado::Connection& cn, const QString& category, const QString& items,
                          const QString& personQuery, int year) {
    if (items.isEmpty()) return;
    refuseBusinesses(cn, category, items);
    ado::Transaction transaction(cn, category);
    // Who has no wage yet, or that of a beginner, has nothing to compute.
    const auto current = [&](const char* set) {
        // Ends in mid-condition: A058 goes on with "in (...)", while A055 has nothing to compare
        // and closes it with "is not null".
        return "select B0110+A0100 from " + common::SetTable(set, category).name() +
               " where left(Status,1)='1' and B0110+A0100 ";
    };
    const common::PersonKeys persons = ado::asPart(0, 0.3, [&] {
        return common::PersonKeys(
            cn, current("A058") + "in (" + personQuery + ") and B0110+A0100 not in (" + current("A055") +
                    "is not null and A5510 in (select Kind from StaffKinds where Probation<>''))");
    });
    const ado::Turn::Part rest(0.3, 1);
    // Prepared rows go in and out portion by portion, but the commit waits for the last one, so an
    // exception in a late portion keeps the earlier ones from being stored.
    persons.inPortions([&](const common::PersonKeys& some) { distribute(cn, category, items, some, year); });
    transaction.commit();
}

}  // namespace duewatch
