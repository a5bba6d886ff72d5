#include <gtest/gtest.h>

#include "sheetroll/RosterRows.h"
#include "testing/Installation.h"
#include "testing/Print.h"

using namespace sheetroll;

namespace {

class RosterTest : public testing::Test {
  protected:
    RosterTest() { installation.open(cn); }

    // A name, and below it a line for each wage: from when it's paid, why (class BY), then the fields.
    void addCareers(const QString& category, const QString& fields, const QString& text) {
        const QString marks = QString(",?").repeated(fields.count(',') + 1);
        QString person;
        int id = 0;
        for (const QString& line : text.split('\n', Qt::SkipEmptyParts)) {
            const QStringList words = line.split(' ', Qt::SkipEmptyParts);
            id += 100;
            if (words.size() < 2) {
                if (words.isEmpty()) continue;
                person = QString("%1").arg(id, 6, 10, QChar('0'));
                cn.Execute("insert into A001" + category + "(B0110,A0100,ID,A0101) values('0199',?,?,?)",
                           {person, id, words[0]});
                for (const char* day : {"2024-12-01", "2025-12-01"})
                    cn.Execute(
                        "insert into A025" + category + "(B0110,A0100,ID,A2510,A2520) values('0199',?,?,?,?)",
                        {person, id, day, category == "A001" ? "12" : "22"});
                continue;
            }
            cn.Execute("insert into A055" + category + "(B0110,A0100,ID,A5545,A5515) values('0199',?,?,?,?)",
                       {person, id, words[0], words[1]});
            QVariantList values{person, id, words[0]};
            for (const QString& word : words.mid(2)) values << word;
            cn.Execute("insert into A058" + category + "(B0110,A0100,ID,E5845," + fields +
                           ") values('0199',?,?,?" + marks + ")",
                       values);
        }
    }

    // The roster of 2026 without the columns of the person: wage at the start, change, wage in January (if
    // the roster has one), assessments, present wage.
    QString roster(RosterType type) {
        const Roster roster = rosterOf(type, 2026);
        settings.Cn = &cn;
        settings.rights = common::Rights::everything();
        settings.Condition =
            QString("select B0110+A0100 from A001%1 where B0110='0199'").arg(roster.category);
        const RosterRows rows(settings, roster, 2026);
        QString out;
        for (int line = 0; line < rows.count(); ++line) {
            const QVariantList values = rows.values(line);
            out += "\n" + values[1].toString();
            for (const Columns& columns : roster.columns) {
                if (columns.group == Person) continue;
                out += " |";
                for (int i = 0; i <= QString(columns.fields).count(' '); ++i) {
                    const QString text = values[columns.first - 1 + i].toString();
                    if (!text.isEmpty()) out += " " + text;
                }
            }
        }
        unplaced = rows.unplaced();
        return out + "\n";
    }

    testing::Installation installation;
    ado::Connection cn;
    Settings settings;
    QStringList unplaced;
};

// Each of the four shows three careers: a rise by assessment and a change of post or technical grade in one
// year, two changes in one month, and somebody without any change.
//
// The money is that of the standards. A change of post in May is paid from June on: the record says June, the
// roster May. Reasons: 02 rise of five years or of a scale, 05 step, 11 post, 16 technical grade, 18
// education, 19 post of an institution.

// Paid from, reason, post wage, grade, step, grade wage, increase.
const char* const officials = R"(
张三
2024-01-01 05 380 22 05 609 37
2025-01-01 02 380 21 04 627 18
2025-06-01 11 410 20 03 641 44
2026-01-01 05 410 20 04 686 45
李四
2024-01-01 05 380 21 03 586 41
2025-01-01 05 380 21 04 627 41
2025-01-01 11 410 20 03 641 44
王五
2006-07-01 01 380 22 04 572 0
)";

// Grade, step and wage on 1 January 2024 | change: reason, day, post wage, grade, step, wage | promotion of
// January 2026 | assessments of 2024 and 2025 | wage since January 2026, increase.
TEST_F(RosterTest, WageChangesOfCivilServants) {
    addCareers("A001", "E5803,E5806,E5804,E5805,E5881", officials);
    // The post is that of the day, as businesses write it.
    for (const auto& [id, since, post] : {std::tuple(1, "2010-05-01", "10"), {2, "2025-05-01", "09"}})
        cn.Execute(
            "insert into A007A001(B0110,A0100,ID,A0707,A0724) select B0110,A0100,?,?,? from A001A001 where "
            "A0101='张三'",
            {id, since, post});
    EXPECT_EQ(roster(CivilServantRoster), R"(
张三 | 乡科级副职 22级 5档 609 | 考核晋升级别或薪级 2025-01-01 380 21级 4档 627 | | 称职 | 称职 |
 | | 职务变动 2025-05-01 410 20级 3档 641 | | 称职 | 称职 | 20级 4档 686 45
李四 | 21级 3档 586 | 考核晋升档次 2025-01-01 380 21级 4档 627 | | 称职 | 称职 |
 | | 职务变动 2024-12-01 410 20级 3档 641 | | 称职 | 称职 |
)");
}

// Change: reason, day, grade, step, wage | assessment of 2025 | since January 2026: years for the reform,
// years in the post, grade, step, wage, increase. 张三 counts 9 years for the reform of 2006, so 29 in 2026,
// and has his post since 2012, which is the first of its years.
TEST_F(RosterTest, PromotionsOfCivilServants) {
    addCareers("A001", "E5803,E5806,E5804,E5805,E5881", officials);
    cn.Execute("update A001A001 set C0108=9,C0101=3 where A0101='张三'");
    cn.Execute(
        "insert into A007A001(B0110,A0100,ID,A0707,A0724) select B0110,A0100,1,'2012-05-01','09' from A001A001 "
        "where A0101='张三'");
    EXPECT_EQ(roster(PromotionRoster), R"(
张三 | 考核晋升档次 2024-01-01 22级 5档 609 | 称职 |
 | 考核晋升级别或薪级 2025-01-01 21级 4档 627 | 称职 |
 | 职务变动 2025-05-01 20级 3档 641 | 称职 | 29 15 20级 4档 686 45
李四 | 考核晋升档次 2024-01-01 21级 3档 586 | 称职 |
 | 考核晋升档次 2025-01-01 21级 4档 627 | 称职 |
 | 职务变动 2024-12-01 20级 3档 641 | 称职 |
)");
}

// Paid from, reason, wage of the technical grade (155 is 中级工, 195 高级工), step, post wage, increase. The
// roster has the columns of the civil servants.
TEST_F(RosterTest, WageChangesOfWorkers) {
    addCareers("A021", "E5811,E5808,I5807,E5881", R"(
赵六
2024-01-01 05 155 05 662 28
2025-01-01 05 155 06 690 28
2025-08-01 16 195 04 700 50
2026-01-01 05 195 05 730 30
钱七
2024-01-01 05 155 05 662 28
2025-01-01 05 155 06 690 28
2025-01-01 16 195 04 700 50
孙八
2024-01-01 05 0 10 706 24
)");
    int id = 0;
    for (const auto& [name, since, grade] : {std::tuple("赵六", "2000-05-01", "2"),
                                             {"赵六", "2025-07-10", "3"},
                                             {"钱七", "2000-05-01", "2"},
                                             {"钱七", "2024-12-10", "3"},
                                             {"孙八", "2000-05-01", "6"}})
        cn.Execute(
            "insert into A013A021(B0110,A0100,ID,C1301,A1305) select B0110,A0100,?,?,? from A001A021 where "
            "A0101=?",
            {++id, since, grade, name});
    EXPECT_EQ(roster(WorkerRoster), R"(
赵六 | 中级工 5档 662 | 考核晋升档次 2025-01-01 中级工 6档 690 | | 合格 | 合格 |
 | | 技术等级变动 2025-07-01 高级工 4档 700 | | 合格 | 合格 | 5档 730 30
钱七 | 中级工 5档 662 | 考核晋升档次 2025-01-01 中级工 6档 690 | | 合格 | 合格 |
 | | 技术等级变动 2024-12-01 高级工 4档 700 | | 合格 | 合格 |
孙八 | 普通工人 10档 706 | | | 合格 | 合格 |
)");
}

// Paid from, reason, post, scale, wage of the scale, increase. Post, scale and wage on 1 January 2025 |
// change: reason, post, scale, wage | assessment | wage since January 2026, increase.
TEST_F(RosterTest, WageChangesOfInstitutionStaff) {
    addCareers("A002", "C5806,I5808,I5809,E5881", R"(
周敏
2025-01-01 02 210 17 341 24
2025-09-01 19 209 17 341 50
2026-01-01 02 209 18 365 24
吴刚
2025-01-01 02 210 17 341 24
2025-07-01 19 209 17 341 50
2025-07-01 18 209 18 365 24
郑静
2025-01-01 02 210 17 341 24
)");
    EXPECT_EQ(roster(InstitutionRoster), R"(
周敏 | 专业技术十级 17 341 | 岗位变动 专业技术九级 17 341 | 合格 | 专业技术九级 18 365 24
吴刚 | 专业技术十级 17 341 | 岗位变动 专业技术九级 17 341 | 合格 |
 | | 学历变动 专业技术九级 18 365 | 合格 |
郑静 | 专业技术十级 17 341 | | 合格 |
)");
}

TEST_F(RosterTest, WhoCannotBeListedIsNamed) {
    addCareers("A001", "E5803,E5806,E5804,E5805,E5881", R"(
张三
2024-01-01 05 380 22 05 609 37
2022-01-01 05 380 22 04 572 37
2025-01-01 05 380 22 06 646 37
李四
2010-01-01 05 380 24 05 497 34
)");
    cn.Execute("update A058A001 set E5845=null where B0110='0199' and E5805=646");
    roster(PromotionRoster);
    EXPECT_EQ(unplaced, QStringList{"张三：没有起薪时间、2022-01-01"});
    // A business may have caught up with a rise of long ago.
    settings.isBusiness = true;
    roster(CivilServantRoster);
    EXPECT_EQ(unplaced.value(1), "李四：2010-01-01");
}

TEST_F(RosterTest, AnApprovalSeesRowsThatAreNotFiledYet) {
    addCareers("A001", "E5803,E5806,E5804,E5805,E5881", R"(
张三
2024-01-01 05 380 22 05 609 37
)");
    cn.Execute("insert into GZ_A058A001 select * from A058A001 where B0110='0199'");
    cn.Execute("update GZ_A058A001 set ID=ID+100,E5845='2025-01-01',E5804='06',E5805=646 where B0110='0199'");
    cn.Execute("insert into GZ_A055A001 select * from A055A001 where B0110='0199'");
    cn.Execute("update GZ_A055A001 set ID=ID+100,A5545='2025-01-01' where B0110='0199'");
    EXPECT_EQ(roster(CivilServantRoster), "\n张三 | 22级 5档 609 | | | 称职 | 称职 |\n");
    settings.IsApprove = true;
    EXPECT_EQ(roster(CivilServantRoster),
              "\n张三 | 22级 5档 609 | 考核晋升档次 2025-01-01 380 22级 6档 646 | | 称职 | 称职 |\n");
}

}  // namespace
