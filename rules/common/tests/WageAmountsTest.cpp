/*
 * Checks that the totals C5804 and C5877 and the increase E5881 follow the amounts of a wage row,
 * whether these are typed or come with a new row. use() picks a current row, empties its amounts
 * and stores the wage of the case. type() then turns text into changes and sends them through
 * writeChanges, and stored() reads the row back as text. use() has to come first, since the other
 * helpers rely on the category and row that it leaves in the fixture.
 */
#include "common/WageAmounts.h"

#include <gtest/gtest.h>

#include "common/Changes.h"
#include "common/Tables.h"
#include "testing/Installation.h"

using namespace common;

namespace {

class WageAmountsTest : public testing::Test {
  protected:
    void SetUp() override {
        installation.open(cn);
        // An allowance of the office's own.
        addSetColumn(cn, {"A058", "A002"}, "C5801", "numeric(10,2)");
        // Enters the new column as an item of the set for this category, in addition to the column
        // itself.
        cn.Execute("insert into sr_builtitem(setid,typeid,fieldname) values('A058','A002','C5801')");
    }
    void use(const QString& ofCategory, const QString& wage) {
        category = ofCategory;
        // Ordered, so that each case of a category gets the same row.
        const ado::Recordset found = cn.Execute("select top 1 B0110,A0100,ID from A058" + category +
                                                " where left(Status,1)='1' order by ID,A0100");
        row = {{found.text("B0110"), found.text("A0100")}, int(found.row().integer("ID"))};
        const QStringList amounts = WageAmounts(cn, {"A058", category}).names();
        // The join puts "=null," between the names and the last one gets its own: a and b become
        // "a=null,b=null". Amounts of the sample or of an earlier case can't slip into a total
        // this way.
        cn.Execute("update A058" + category + " set " + amounts.join("=null,") + "=null" + where());
        // The text is SQL, so a case may set Status2 too, or pass "ID=ID" to leave the row
        // emptied.
        cn.Execute("update A058" + category + " set " + wage + where());
    }
    // Built anew at each call: once row.id is changed, stored() and type() work on the other row.
    QString where() const {
        return " where A0100='" + row.person.person + "' and ID=" + QString::number(row.id);
    }
    QString stored(const QString& fields) {
        const ado::Recordset found = cn.Execute("select " + fields + " from A058" + category + where());
        QStringList out;
        for (int i = 0; i < int(found.columns().size()); ++i) out << found.row().text(i);
        return out.join(' ');
    }
    // "I5807=680 C5865=50"
    QVector<Change> type(const QString& typed) {
        QVector<Change> changes;
        // Each value before the change is read from the row now. All pairs go into one call, so an
        // amount and a total typed together are judged together.
        for (const QString& each : typed.split(' ')) {
            const QString name = each.section('=', 0, 0);
            changes << Change{row, findField(cn, name).value(),
                              cn.value("select " + name + " from A058" + category + where()),
                              each.section('=', 1).toDouble()};
        }
        return writeChanges(cn, category, changes);
    }

    testing::Installation installation;
    ado::Connection cn;
    QString category;
    RowKey row;
};

TEST_F(WageAmountsTest, TotalsFollowWhatIsTyped) {
    // In the first case 680 + 197 gives 877 for both totals. C5801 and C5865 count only in C5877:
    // 817 + 300 + 50.5 = 1167.5, while C5804 stays 817. With a business mark in Status2 the total
    // isn't touched.
    const struct {
        const char *category, *wage, *typed, *fields, *result;
    } cases[] = {
        {"A002", "I5807=620,I5809=197,C5804=817,C5877=817", "I5807=680", "C5804,C5877", "877 877"},
        // They come right though nobody kept them before.
        {"A002", "I5807=620,I5809=197,C5804=null,C5877=500", "I5809=207", "C5804,C5877", "827 827"},
        {"A002", "I5807=620,I5809=197,C5804=817,C5877=817", "C5801=300 C5865=50.5", "C5804,C5877",
         "817 1167.5"},
        {"A002", "C5804=null,C5877=null", "E5831=685", "C5804,C5877", "685 685"},
        // What is typed as a total stays.
        {"A002", "I5807=620,I5809=197,C5804=817,C5877=817", "I5807=680 C5877=900", "C5804,C5877", "877 900"},
        {"A001", "E5803=410,E5805=587,C5804=997", "E5803=510", "C5804", "1097"},
        {"A021", "I5807=500,E5811=125,C5804=625", "E5811=195", "C5804", "695"},
        {"A023", "C5877=1500", "E5831=100", "C5877", "1500"},
        // The formulas of its business add up.
        {"A001", "E5803=410,E5805=587,C5804=997,Status2='1,1、正常晋升工资,##x'", "E5803=510", "C5804",
         "997"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.category) + " " + each.wage + " " + each.typed);
        use(each.category, each.wage);
        const QString before = stored("*");
        const QVector<Change> written = type(each.typed);
        EXPECT_EQ(stored(each.fields), each.result);
        // Undoing must restore the whole row, including totals that were null or wrong before.
        writeChanges(cn, category, reversed(written));
        EXPECT_EQ(stored("*"), before);
    }
}

TEST_F(WageAmountsTest, AnIncreaseThatToldTheDifferenceGoesOnDoingSo) {
    use("A001", "E5803=410,E5805=627,C5804=1037,E5881=37");
    // The former row with a total of 1000 is what the 37 is measured from: 1037 - 1000.
    cn.Execute("insert into A058A001(B0110,A0100,ID,Status,C5804) values(?,?,1,'0000000000',1000)",
               {row.person.unit, row.person.person});
    // 410 + 618 = 1028, and the increase goes along to 28.
    type("E5805=618");
    EXPECT_EQ(stored("C5804,E5881"), "1028 28");
    cn.Execute("update A058A001 set E5881=50" + where());  // whoever typed this knows why
    // The total is 1037 again, but 50 wasn't the difference, so it is left alone.
    type("E5805=627");
    EXPECT_EQ(stored("C5804,E5881"), "1037 50");
}

TEST_F(WageAmountsTest, ATotalIsNothingElseThanItsAmounts) {
    // A typed total is refused if it contradicts the amounts, as 999 does for 620 + 197. It is
    // taken if it equals their sum, if there are no amounts to add, or if the row belongs to a
    // business.
    const struct {
        const char *category, *wage, *typed;
        bool isTaken;
    } cases[] = {
        {"A002", "I5807=620,I5809=197,C5804=817,C5877=817", "C5804=999", false},
        {"A002", "I5807=620,I5809=197,C5804=817,C5877=817", "C5877=999", false},
        {"A001", "E5803=410,E5805=587,C5804=999", "C5804=997", true},
        {"A001", "C5804=null", "C5804=999", true},  // somebody knows the total alone
        {"A023", "C5877=1500", "C5877=1600", true},
        {"A001", "E5803=410,E5805=587,C5804=997,Status2='1,1、正常晋升工资,##x'", "C5804=999", true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.category) + " " + each.wage + " " + each.typed);
        use(each.category, each.wage);
        if (each.isTaken)
            EXPECT_NO_THROW(type(each.typed));
        else
            EXPECT_THROW(type(each.typed), std::runtime_error);
    }
}

TEST_F(WageAmountsTest, NewWagesHaveTheirTotals) {
    use("A002", "ID=ID");
    Records wages(cn, {"A058", "A002"});
    // The new row's number goes into the fixture so that stored() reads this row: 620 + 197 = 817,
    // and 100 more make 917.
    row.id = wages.add(row.person, {{"I5807", 620}, {"I5809", 197}, {"C5868", 100}});
    EXPECT_EQ(stored("C5804,C5877"), "817 917");
    // The given 7 stays as C5804, while C5877 is added up from the amounts: 620 + 300 = 920. Every
    // person of the category must have such a row.
    wages.addForAll("select B0110+A0100 from A001A002", {{"I5807", 620}, {"C5801", 300}, {"C5804", 7}});
    EXPECT_EQ(cn.value("select count(*) from A058A002 where C5804=7 and C5877=920").toInt(),
              cn.value("select count(*) from A001A002").toInt());
}

}  // namespace
