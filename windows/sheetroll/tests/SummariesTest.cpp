/*
 * Fills the two summary templates from rows inserted for unit 0199 and compares single cells by
 * name. The fixture opens an installation with full rights and keeps the settings and the unit.
 * cells() loads a template, lets one of the writers fill it and returns the cells asked for as one
 * text. Within a test the inserted rows and settings add up, so the later expectations build on
 * the earlier ones and the order of the blocks matters.
 */
#include "sheetroll/Summaries.h"

#include <gtest/gtest.h>

#include <QCoreApplication>

#include "testing/Installation.h"
#include "testing/Print.h"

using namespace sheetroll;

namespace {

class SummariesTest : public testing::Test {
  protected:
    SummariesTest() {
        installation.open(cn);
        settings.Cn = &cn;
        settings.rights = common::Rights::everything();
    }
    // "E4 3, F4 -, …": what these cells hold.
    QString cells(const char* form, decltype(WriteOrganSummary) write, const QString& names) {
        // Each call starts from the template as it lies on disk and saves nothing, so no cell
        // keeps a value from the call before.
        workbook::Workbook sheet(QCoreApplication::applicationDirPath() + "/bin/" + form + ".xlsx");
        write(sheet, settings, unit, 2026);
        QStringList out;
        for (const QString& name : names.split(' ')) {
            const workbook::Place place = workbook::placeOf(name);
            // The dash tells an empty cell from one that holds 0; the institution's sheet has
            // both, D8 and C9.
            const QString text = sheet.cell(place.row, place.column).toString();
            out << name + " " + (text.isEmpty() ? "-" : text);
        }
        return out.join(", ");
    }

    testing::Installation installation;
    ado::Connection cn;
    Settings settings;
    // Used by each call of cells(); a test that needs another unit replaces it first.
    Unit unit{"0199", "市档案局"};
};

// Two officials and a worker rose, one official of them with an assessment that isn't enough; a third
// official didn't rise.
TEST_F(SummariesTest, GovernmentBody) {
    // Status 1000000000 marks the reported rows and 0000000000 the ones before. Person 1 therefore
    // rises from 609, the last wage before the reported 646, and not from 572. The worker belongs
    // to 019901, a unit below 0199.
    cn.Execute(R"(
insert into B002C001(B0110,ID,Status,D0299) values('0199',100,'0000000000',3)
insert into B002C001(B0110,ID,Status,D0299) values('0199',200,'1000000000',5)
insert into A001A001(B0110,A0100,ID) values('0199','1',100)
insert into A001A001(B0110,A0100,ID) values('0199','2',200)
insert into A001A001(B0110,A0100,ID) values('0199','3',300)
insert into A001A021(B0110,A0100,ID) values('019901','4',400)
insert into A025A001(B0110,A0100,ID,A2510,A2520) values('0199','1',100,'2025-12-01','12')
insert into A025A001(B0110,A0100,ID,A2510,A2520) values('0199','2',100,'2025-12-01','14')
insert into A025A021(B0110,A0100,ID,A2510,A2520) values('019901','4',100,'2025-12-01','21')
insert into A055A001(B0110,A0100,ID,Status,A5510,A5515) values('0199','1',100,'1000000000','11','05')
insert into A055A001(B0110,A0100,ID,Status,A5510,A5515) values('0199','2',100,'1000000000','11','05')
insert into A055A021(B0110,A0100,ID,Status,A5510,A5515) values('019901','4',100,'1000000000','13','05')
insert into A058A001(B0110,A0100,ID,Status,E5805) values('0199','1',100,'0000000000',572)
insert into A058A001(B0110,A0100,ID,Status,E5805) values('0199','1',200,'0000000000',609)
insert into A058A001(B0110,A0100,ID,Status,E5805) values('0199','1',300,'1000000000',646)
insert into A058A001(B0110,A0100,ID,Status,E5805) values('0199','2',100,'0000000000',500)
insert into A058A001(B0110,A0100,ID,Status,E5805) values('0199','2',200,'1000000000',550)
insert into A058A021(B0110,A0100,ID,Status,I5807) values('019901','4',100,'0000000000',700)
insert into A058A021(B0110,A0100,ID,Status,I5807) values('019901','4',200,'1000000000',730))");
    settings.TypeID = "A001";
    settings.Condition = "select B0110+A0100 from A001A001 where B0110='0199'";
    // Row 11 adds up both officials: 609 + 500 = 1109 before, 646 + 550 = 1196 after, 87 more. D4
    // counts four persons, the worker among them, though the condition lists only officials; the
    // money of row 14 stays empty, as it follows the condition.
    EXPECT_EQ(
        cells("JGHZB", WriteOrganSummary, "C3 B4 D4 F4 I4 I5 D11 E11 F11 H11 D14 D15 H15 D7"),
        "C3 市档案局, B4 5, D4 4, F4 3, I4 2, I5 1, D11 2, E11 1109, F11 1196, H11 87, D14 -, D15 2, H15 87, D7 -");
    // With the worker listed, the money changes places: row 11 is empty and row 14 shows 700, 730
    // and the 30 between them. The total in row 15 again covers just the listed persons.
    settings.TypeID = "A021";
    settings.Condition = "select B0110+A0100 from A001A021 where B0110='019901'";
    EXPECT_EQ(cells("JGHZB", WriteOrganSummary, "D11 D14 E14 F14 H14 D15 H15"),
              "D11 -, D14 1, E14 700, F14 730, H14 30, D15 1, H15 30");
    // Another reason takes the same 87 from row 11 to row 7. Row 10 repeats it, and row 15 is left
    // empty.
    cn.Execute("update A055A001 set A5515='07' where B0110='0199'");
    settings.TypeID = "A001";
    settings.Condition = "select B0110+A0100 from A001A001 where B0110='0199'";
    EXPECT_EQ(cells("JGHZB", WriteOrganSummary, "D7 H7 D10 H10 D15"), "D7 2, H7 87, D10 2, H10 87, D15 -");
    // What a transferred person had before waits beside his reported order.
    cn.Execute(R"(
insert into A001A001(B0110,A0100,ID) values('0199','5',500)
insert into A055A001(B0110,A0100,ID,Status,Status2,A5515) values('0199','5',200,'1000000000','9,12,##SPP1','07')
insert into GZ_A055A001(B0110,A0100,ID,Status2) values('0199','5',200,'9,12,##SPP1')
insert into A058A001(B0110,A0100,ID,Status,Status2,E5805) values('0199','5',200,'1000000000','9,12,##SPP1',800)
insert into GZ_A058A001(B0110,A0100,ID,Status,Status2,E5805) values('0199','5',100,'0000000000','INTAKE_ADD_RECORD',760))");
    // Person 5 adds 760 before and 800 after: 1109 + 760 = 1869, 1196 + 800 = 1996, 87 + 40 = 127.
    // The 760 stands only in the buffer GZ_A058A001, so without it E7 would stay at 1109.
    const QString changes = "D7 3, E7 1869, F7 1996, H7 127";
    EXPECT_EQ(cells("JGHZB", WriteOrganSummary, "D7 E7 F7 H7"), changes);
    // What was reported stands in the buffers too.
    for (const char* set : {"A055A001", "A058A001"}) {
        // Clears the buffered copy first, so the reported row stands there once. The 760 has
        // another Status2 and remains.
        cn.Execute(QString("delete from GZ_%1 where Status2='9,12,##SPP1'").arg(set));
        cn.Execute(QString("insert into GZ_%1 select * from %1 where Status2='9,12,##SPP1'").arg(set));
    }
    // An approval reads the buffers too, where the reported rows now stand a second time. The same
    // figures as before show that person 5 is counted once; twice would make D7 4.
    settings.IsApprove = true;
    EXPECT_EQ(cells("JGHZB", WriteOrganSummary, "D7 E7 F7 H7"), changes);
}

// A professional whose scale rose in January, and a manager whose scale didn't.
TEST_F(SummariesTest, Institution) {
    // No Status is given for the wages here, so the days must tell them apart: 341 of 2025 is the
    // wage before and 365 of 2026 the one after, while 317 of 2024 plays no part. The manager has
    // a wage of 2026 only.
    cn.Execute(R"(
insert into B004C001(B0110,ID,Status,D0411) values('0199',100,'1000000000',6)
insert into A001A002(B0110,A0100,ID) values('0199','1',100)
insert into A001A002(B0110,A0100,ID) values('0199','2',200)
insert into A025A002(B0110,A0100,ID,A2510,A2520) values('0199','1',100,'2025-12-01','21')
insert into A025A002(B0110,A0100,ID,A2510,A2520) values('0199','2',100,'2025-12-01','24')
insert into A058A002(B0110,A0100,ID,E5845,C5806,I5808,I5809) values('0199','1',100,'2024-01-01','210','16',317)
insert into A058A002(B0110,A0100,ID,E5845,C5806,I5808,I5809) values('0199','1',200,'2025-01-01','210','17',341)
insert into A058A002(B0110,A0100,ID,E5845,C5806,I5808,I5809) values('0199','1',300,'2026-01-01','210','18',365)
insert into A058A002(B0110,A0100,ID,E5845,C5806,I5808,I5809) values('0199','2',100,'2026-01-01','109','20',417))");
    settings.Condition = "select B0110+A0100 from A001A002 where B0110='0199'";
    // The manager has nothing before, so D8 is empty and F8 shows 417. The total is the difference
    // of its own columns: 365 + 417 = 782, less 341 makes 441, the manager's whole wage included.
    EXPECT_EQ(
        cells("SYHZB", WriteInstitutionSummary, "B3 B4 D4 F4 H4 I5 C7 D7 F7 H7 C8 D8 F8 C9 C11 D11 F11 H11"),
        "B3 市档案局, B4 6, D4 2, F4 2, H4 1人优秀,1人不合格, I5 0, C7 1, D7 341, F7 365, H7 24, C8 1, D8 -, F8 417, "
        "C9 0, C11 2, D11 341, F11 782, H11 441");
    // With orders they are counted in place of the assessments.
    cn.Execute(R"(
insert into A055A002(B0110,A0100,ID,Status,A5510,A5515,A5545) values('0199','1',100,'1000000000','22','02','2026-01-01')
insert into A055A002(B0110,A0100,ID,Status,A5510,A5515,A5545) values('0199','2',100,'1000000000','21','19','2026-01-01'))");
    // H4 turns from the text about assessments into the number 2, and F4 falls from 2 to 1.
    EXPECT_EQ(cells("SYHZB", WriteInstitutionSummary, "F4 H4 I5"), "F4 1, H4 2, I5 1");
}

// Persons of several units are those of the unit above them.
TEST_F(SummariesTest, AllUnits) {
    // Must come before cells(), which passes on the fixture's unit. The staff belong to several
    // units, so the result is the one above them, 示例市 in B3.
    unit = reportingUnit(settings, "A002");
    settings.Condition = "select B0110+A0100 from A001A002";
    // Counted in the database, so the expected numbers follow the installation's own data.
    const QString all = cn.value("select count(*) from A001A002").toString(),
                  school = cn.value("select count(*) from A001A002 where B0110='0102'").toString();
    EXPECT_EQ(cells("SYHZB", WriteInstitutionSummary, "B3 B4 D4"), "B3 示例市, B4 40, D4 " + all);
    // The condition still lists everyone, yet D4 falls to the staff of 0102, so the rights over
    // units narrow the count by themselves.
    settings.rights.D_Priv = {{common::Granted({"0102"}), {}}};
    EXPECT_EQ(cells("SYHZB", WriteInstitutionSummary, "D4"), "D4 " + school);
}

}  // namespace
