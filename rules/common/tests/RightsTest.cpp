/*
 * Tests how rights are read from the privileges of a user and his groups, how they become the SQL
 * condition for the persons or units he sees, and how a Viewer asks for them again before a
 * change. The tests write rows of SM_User_Privileges and read the rights anew, so each change in
 * the table shows at once. An empty condition means everybody, "(1=0)" nobody.
 */
#include "common/Viewer.h"

#include <gtest/gtest.h>

#include "common/Records.h"
#include "testing/Installation.h"

using common::Granted;
using common::Rights;

namespace {

class RightsTest : public testing::Test {
  protected:
    RightsTest() { installation.open(cn); }
    // The values are SQL for the three columns, with their own quotes or null. Columns that aren't
    // named, such as T_Priv2, stay null, which doesn't restrict.
    void give(const QString& user, const QString& values) {
        cn.Execute("insert into SM_User_Privileges(UserName,D_Priv,CONDITION_PRIV,OperPriv) values('" + user +
                   "'," + values + ")");
    }
    QString clause(const QString& user, const QString& set = "A001") {
        return Rights::read(cn, user).clause({set, "A001"});
    }
    testing::Installation installation;
    ado::Connection cn;
};

TEST_F(RightsTest, ClosedUnlessSomebodyOpensThem) {
    // Rights that were never read and those of an unknown user must come out alike, both closed.
    for (const Rights& rights : {Rights(), Rights::read(cn, "nobody")}) {
        EXPECT_FALSE(rights.OperPriv.has("FUNC_WORK"));
        EXPECT_FALSE(rights.T_Priv.has("A001"));
        EXPECT_EQ(rights.clause({"A001", "A001"}), "(1=0)");
    }
    const Rights all = Rights::read(cn, "sa");
    EXPECT_TRUE(all.OperPriv.has("FUNC_WHATEVER") && all.F_Priv2.has("A0101"));
    EXPECT_EQ(all.clause({"A001", "A001"}), "");
    EXPECT_EQ(all.DEP_TREE, "sr_department");
}

TEST_F(RightsTest, OfAUser) {
    const Rights rights = Rights::read(cn, "WANG");
    EXPECT_TRUE(rights.OperPriv.has("func_Work"));
    // has() compares whole names without regard to case; hasAny() is content with the beginning of
    // one.
    EXPECT_FALSE(rights.OperPriv.has("FUNC_WOR"));
    EXPECT_TRUE(rights.OperPriv.hasAny("func_wor"));
    EXPECT_EQ(rights.units().names(), QStringList({"0102", "010201", "010202", "010203", "010204"}));
    EXPECT_EQ(rights.DEP_TREE.toUpper(), "DEP_WANG");
    EXPECT_TRUE(rights.T_Priv.has("A055"));
    EXPECT_FALSE(rights.T_Priv2.has("A055"));
    EXPECT_TRUE(rights.seesField("A001", "A0101"));  // nothing said: no restriction
}

TEST_F(RightsTest, EachGrantHoldsWhole) {
    cn.Execute("insert into SM_UserGroup(UserName,UserGroup_Name) values('ZHAO','women')");
    // The user's own grant and that of his group differ in units and in condition. Joined by "or"
    // as wholes, they show him persons with A0107 2 in 0101 but not those with 1; units and
    // conditions collected separately would show both.
    give("ZHAO", "',0102,','#$%&.A0107=''1'' or #$%&.A0107=''9''',null");
    give("women", "',0101,','#$%&.A0107=''2''',',FUNC_SALY,'");
    const QString unit = "(A001A001.B0110 in ('%1') or A001A001.E0122 in ('%1'))";
    EXPECT_EQ(clause("zhao"), "((" + unit.arg("0102") +
                                  " and (A001A001.A0107='1' or A001A001.A0107='9')) or (" + unit.arg("0101") +
                                  " and (A001A001.A0107='2')))");
    // Conditions on persons have no place in a clause for units, so only the unit codes remain.
    EXPECT_EQ(clause("zhao", "B001"), "((B001A001.B0110 in ('0102')) or (B001A001.B0110 in ('0101')))");
    EXPECT_TRUE(Rights::read(cn, "ZHAO").OperPriv.has("FUNC_SALY"));

    // A group that names no units limits persons, but opens no further unit.
    cn.Execute("update SM_User_Privileges set D_Priv=null where UserName='women'");
    // The group's grant now falls back on the user's unit: two grants, each with 0102 for B0110
    // and for E0122, make four.
    EXPECT_EQ(clause("zhao").count("'0102'"), 4);
    EXPECT_FALSE(clause("zhao").contains("'0101'"));
}

// Those of a department, after the rights to another one were taken.
TEST_F(RightsTest, AreAskedAgainBeforeAChange) {
    give("ZHAO", "',010102,',null,'FUNC_WORK_EDIT'");
    // The rights inside this viewer are empty and grant nothing. A change passes all the same,
    // because requireStill() goes by what it reads from the database.
    const common::Viewer viewer{&cn, "ZHAO", {}, "A001", false, "FUNC_WORK_EDIT"};
    const auto mayChange = [&](const char* places, int most) {
        QVector<common::PersonKey> whose;
        for (const ado::Row row :
             cn.Execute(QString("select top %1 B0110,A0100 from A001A001 where E0122 in (%2)")
                            .arg(most)
                            .arg(places)))
            whose << common::PersonKey{row.text(0), row.text(1)};
        try {
            viewer.requireStill({"A058", "A001"}, whose);
            return true;
        } catch (const common::PlaceGone&) {
            return false;
        }
    };
    // One person is looked up by his key, several through a list of keys, so both ways are tried.
    for (const int most : {1, 100}) {
        EXPECT_TRUE(mayChange("'010102'", most));
        EXPECT_FALSE(mayChange("'010101'", most));
    }
    // A single person from outside is enough to refuse the whole change.
    EXPECT_FALSE(mayChange("'010101','010102'", 100));
    // Now the sets that he may change are named and A058 isn't among them, so even a person of his
    // own department is refused.
    cn.Execute("update SM_User_Privileges set T_Priv2='A001' where UserName='ZHAO'");
    EXPECT_FALSE(mayChange("'010102'", 1));
}

}  // namespace
