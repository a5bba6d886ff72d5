/*
 * Checks that one changed wage amount gives the same result in the yearly check, in an ordinary
 * business, in the approval and in a transfer from another category. The fixture keeps two
 * databases, the unit's and the approving office's, and loads each amount into both. A case
 * computes an order first, then reports it to the office and counts what the audit rejects. The
 * second test takes only the last two steps, for businesses that load no new amount.
 */
#include <gtest/gtest.h>

#include "common/Tables.h"
#include "duewatch/YearCheck.h"
#include "exchange/tests/ReportingUnit.h"
#include "postmove/TransferTables.h"
#include "postmove/clsBusiness.h"
#include "signoff/CBusiness.h"

namespace {

// An office loads one new amount for each kind of staff. Everybody who pays, checks or reminds takes it from
// there.
class StandardsJourney : public testing::Test {
  protected:
    StandardsJourney() {
        postmove::registerProcedures();
        superior.open(approval);
    }
    // Both databases need the same amount: the unit computes with its own, and the audit runs on
    // the connection of the office.
    void load(const QString& amount) {
        for (ado::Connection* cn : {&unit.cn, &approval}) cn->Execute(amount);
    }
    // The new wage of a person in a business.
    QString paid(const QString& name, const QString& wage) {
        // The order must be computed before the query, which takes the record whose Status begins
        // with 1. The wage column is spliced into the text because a column name can't be bound;
        // the person's name is bound.
        EXPECT_EQ(unit.compute({name}), 1);
        return unit.cn
            .value("select " + wage + " from GZ_A058" + unit.category + " w,A001" + unit.category +
                       " a where a.B0110=w.B0110 and a.A0100=w.A0100 and left(w.Status,1)='1' and a.A0101=?",
                   {name})
            .toString();
    }
    // Needs an order computed just before, as report() must send exactly one. Returns how many
    // findings of the audit don't pass, so 0 means that the office agrees.
    int refused() {
        EXPECT_EQ(unit.report(), 1);
        signoff::CBusiness business(approval, "SA");
        exchange::Package package(unit.file);
        business.receive(package, common::Rights::everything());
        const auto findings = business.audit();
        EXPECT_EQ(findings.size(), 1);
        const auto failed = std::ranges::count_if(findings, [](const auto& each) { return !each.passes(); });
        // Nothing is filed and no answer goes back, so the unit's order stays undecided.
        business.giveUp();
        return int(failed);
    }
    // What somebody earns who comes from another category: passed in 2006 and 2007.
    QString transferred(bool (postmove::clsBusiness::*method)(const QString&, const QString&, const QString&),
                        const QString& reformed, const QString& wage) {
        // Builds a person P in unit 01, imports him, runs the given transfer, writes the result
        // back and reads the wage. His rows are deleted at the end.
        ado::Connection& cn = unit.cn;
        const QString category = unit.category;
        cn.Execute("insert into A001" + category +
                   "(B0110,A0100,ID,A0101,A0141) values('01','P',100,'P','1990-08-01')");
        if (category == "A021")
            cn.Execute(
                "insert into A013A021(B0110,A0100,ID,Status,A1305,C1301) "
                "values('01','P',100,'1000000000','3','2000-05-01')");
        // reformed is a ready list of assignments, such as "C0117='211',C0108=17", and so becomes
        // part of the statement.
        cn.Execute("update A001" + category + " set " + reformed + " where A0100='P'");
        // The year serves as the ID too, which keeps the two rows apart: 2006 gets ID 2006 and the
        // date 2006-12-01.
        for (const int year : {2006, 2007})
            cn.Execute(
                "insert into A025" + category + "(B0110,A0100,ID,A2510,A2520) values('01','P',?,?,'12')",
                {year, QDate(year, 12, 1)});
        const char* import = category == "A001"   ? "GT_JG_DataImport"
                             : category == "A021" ? "GT_JGGR_DataImport"
                                                  : "GT_SY_DataImport";
        // The condition is itself a quoted argument, so its inner quotes are doubled: ''01P''
        // arrives as '01P', the unit code followed by the person code.
        cn.Execute(import + QString(" ' and b0110+a0100 in(''01P'')'"));
        postmove::clsBusiness library;
        library.setCn(&cn);
        library.setCurrentYear(2008);
        library.doConnectToMDB();
        (library.*method)("01", "P", category);
        EXPECT_EQ(library.takeMessages(), QStringList());
        // The wage is read from the A058 table of the category, so the results have to be written
        // back before the query.
        cn.Execute("GT_WageAndWageChange_BackFill '" + category + "','and a.b0110+a.a0100 in(''01P'')'");
        const QString found =
            cn.value("select " + wage + " from A058" + category + " where A0100='P' and left(Status,1)='1'")
                .toString();
        // The wage has been read by now, so the rise computed here can't change what is returned.
        risesAgain();
        // The staff table has two cases of category A002. The second inserts P under the same key
        // again, so no row of the first may remain.
        for (const QString& table : common::tablesOfCategory(cn, category))
            cn.Execute("delete from " + table + " where A0100='P'");
        return found;
    }

    // The ordinary rise finds whoever was transferred, and can compute from what the transfer wrote.
    void risesAgain() {
        ado::Connection& cn = unit.cn;
        for (const int year : {2024, 2025})
            cn.Execute(
                "insert into A025" + unit.category + "(B0110,A0100,ID,A2510,A2520) values('01','P',?,?,'12')",
                {year, QDate(year, 12, 1)});
        // LimitExpr is used as a subquery that yields the joined keys of those who are due. P was
        // inserted once, so the count must be 1.
        const QString due =
            cn.value("select LimitExpr from GZ_BusinessItem where BIName=?", {unit.item}).toString();
        EXPECT_EQ(cn.value("select count(*) from A001" + unit.category +
                           " where A0100='P' and B0110+A0100 in (" + due + ")")
                      .toInt(),
                  1);
        // compute() is given names. P has the same letter as name and as person code, so it finds
        // him.
        EXPECT_EQ(unit.compute({"P"}), 1);
    }

    testing::ReportingUnit unit;
    // Declared before the connection that is opened on it. Members are destroyed in reverse order,
    // so approval goes first.
    testing::Installation superior;
    ado::Connection approval;
};

TEST_F(StandardsJourney, OneAmountCountsEverywhere) {
    using postmove::clsBusiness;
    const struct {
        const char *category, *item, *person, *load, *wage, *amount;
        bool (clsBusiness::*transfer)(const QString&, const QString&, const QString&);
        const char* reformed;
    } staff[] = {
        {"A001", "1、正常晋升工资", "何俊", "update tjGwy_zwgz_new set dc06=656 where jb='22'", "E5805",
         "656", &clsBusiness::doTransferJgGwyBusiness, "C0117='211',C0108=17,C0101=2,E0106='22',E0104='05'"},
        {"A021", "3、正常晋升工资", "彭守田", "update tjJggr_gwgz_new set dc15=1040 where jb='0202'", "I5807",
         "1040", &clsBusiness::doTransferJgJsGrBusiness, "G0114='0202',E0108='14',C0108=17"},
        {"A002", "2、正常晋升工资", "石磊", "update ZZ_01_SYDW_GLRY_XJGZ set gzbz=263 where xj='13'", "I5809",
         "263", &clsBusiness::doTransferSyZyjsBusiness, "C0147='0103',C0180='222',C0172='11'"},
        {"A002", "2、正常晋升工资", "白凤仙", "update ZZ_03_SYDW_GR_XJGZ set gzbz=624 where xj='31'", "I5809",
         "624", &clsBusiness::doTransferSyPtgrBusiness, "C0149='0205',C0184='316',C0172='29'"},
    };
    // The names bind by position and differ from the fields: amount is the update statement from
    // load, and expected is the field amount. For 何俊 the statement sets 656, and each way of
    // computing must then give "656".
    for (const auto& [category, item, person, amount, wage, expected, transfer, reformed] : staff) {
        SCOPED_TRACE(person);
        unit.category = category;
        unit.item = item;
        load(amount);
        // Only this category goes through the yearly check. It runs before the order is computed,
        // and its record for 2026 must already hold the new amount.
        if (unit.category == "A001") {
            const auto standards = standards::Standards::open(unit.cn);
            duewatch::YearCheck(unit.cn, category, *standards)
                .run(QString("select B0110+A0100 from A001A001 where A0101='%1'").arg(person), 2026);
            EXPECT_EQ(unit.cn
                          .value("select C1103 from A011A001 where C1104=2026 and left(Status,1)='1' and "
                                 "A0100=(select A0100 from A001A001 where A0101=?)",
                                 {person})
                          .toInt(),
                      QString(expected).toInt());
        }
        // paid() computes the order that refused() then reports, so the two can't change places.
        EXPECT_EQ(paid(person, wage), expected);
        EXPECT_EQ(refused(), 0);
        EXPECT_EQ(transferred(transfer, reformed, wage), expected);
    }
}

// What the formulas give is what an approval expects, also where a person gets his first regular wage.
TEST_F(StandardsJourney, ApprovalsAgreeWithEveryBusiness) {
    const struct {
        int id;
        const char *category, *item, *person;
    } businesses[] = {
        {1, "A002", "9、运动员年度升档", "康健"}, {4, "A001", "04、转正定级", "冯小宁"},
        {4, "A002", "05、转正定级", "姚娜"},      {4, "A002", "05、转正定级", "崔小龙"},
        {4, "A021", "06、转正定级", "董小军"},
    };
    // One id serves several categories, so id, category and item are set together before anything
    // is computed.
    for (const auto& [id, category, item, person] : businesses) {
        SCOPED_TRACE(person);
        unit.id = id;
        unit.category = category;
        unit.item = item;
        EXPECT_EQ(unit.compute({person}), 1);
        EXPECT_EQ(refused(), 0);
    }
}

}  // namespace
