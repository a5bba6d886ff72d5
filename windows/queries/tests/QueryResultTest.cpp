/*
 * Tests how a query becomes the set of people shown: it is counted within the user's scope,
 * offered with a question, and taken over on a yes. Answers are queued in messages and used up in
 * order, and the asked texts are compared afterwards. cxstring(), cxhistory() and cxstep() tell
 * what shown has kept.
 */
#include "queries/QueryResult.h"

#include <gtest/gtest.h>

#include "desktop/Messages.h"
#include "testing/Installation.h"

using namespace queries;

namespace {

class QueryResultTest : public testing::Test {
  protected:
    QueryResultTest() { installation.open(cn); }
    bool offer(const QString& query, QueryResult::Kind kind = QueryResult::First) {
        return shown.offer(scope, query, nullptr, kind);
    }
    int count(const QString& where) {
        return cn.value("select count(*) from A001A001 where " + where).toInt();
    }
    // SQL Server demands a name for a query used as a table, hence "found".
    int countShown() { return cn.value("select count(*) from (" + shown.cxstring() + ") found").toInt(); }

    testing::Installation installation;
    ado::Connection cn;
    Scope scope{{&cn, "LI", common::Rights::everything(), "A001"}};
    // old differs from women on purpose: it begins with a blank, is in small letters and ends in
    // an unbracketed "or", so combining it with other conditions needs brackets.
    const QString women = keyQuery("A001", {"A001A001.A0107='2'"}),
                  old = " select b0110+a0100 from a001a001 where a0111<'1975-01-01' or 1=0";
    QueryResult shown;
    desktop::Messages messages;
};

TEST_F(QueryResultTest, OnlyAYesChangesWhatIsShown) {
    // The answers go to women, to old and to the notice that nobody fits. The empty query asks
    // nothing and the faulty one throws first.
    messages.answer({desktop::Answer::Ok, desktop::Answer::Cancel, desktop::Answer::Ok});
    EXPECT_TRUE(offer(women));
    EXPECT_EQ(shown.cxstring(), women);
    EXPECT_FALSE(offer(old));
    EXPECT_FALSE(offer(keyQuery("A001", {"1=0"})));
    EXPECT_FALSE(offer(""));  // the dialog was cancelled
    EXPECT_THROW(offer("select nothing from nowhere"), std::exception);
    EXPECT_EQ(shown.cxhistory(), QStringList(women));
    const QString question = "共查询出%1条记录,要显示查询结果吗？";
    EXPECT_EQ(messages.texts(),
              QStringList({question.arg(count("A0107='2'")), question.arg(count("A0111<'1975-01-01'")),
                           "没有符合这种条件的记录"}));
}

TEST_F(QueryResultTest, WhoLooksForAFormerRecordHearsHowToFindIt) {
    const QString former = "select B0110+A0100 from A025A001 where A2510='1900-12-01'";
    // No row has this date. Here the query itself is limited to current rows, so the message
    // points to the history; the next one has no such limit and gets the plain message.
    EXPECT_FALSE(offer(former + " and Left(A025A001.Status,1)='1'"));
    EXPECT_FALSE(offer(former));
    EXPECT_TRUE(messages.texts()[0].contains("包含历史数据"));
    EXPECT_EQ(messages.texts()[1], "没有符合这种条件的记录");
}

TEST_F(QueryResultTest, ASecondQueryAsksThoseShown) {
    EXPECT_FALSE(shown.mayNarrow());
    EXPECT_TRUE(offer(women));
    EXPECT_TRUE(shown.mayNarrow());
    // Second keeps only those of old who are among the women, moves cxstep() to 1 and leaves women
    // first in the history. A First query afterwards starts the history over.
    EXPECT_TRUE(offer(old, QueryResult::Second));
    EXPECT_EQ(shown.cxstep(), 1);
    EXPECT_EQ(shown.cxhistory()[0], women);
    EXPECT_EQ(countShown(), count("A0107='2' and A0111<'1975-01-01'"));
    EXPECT_TRUE(offer(old));
    EXPECT_EQ(shown.cxhistory(), QStringList(old));
    shown.showEverybody();
    EXPECT_TRUE(shown.isEverybody() && shown.cxstring().isEmpty() && !shown.mayNarrow());
}

// Units, condition and place hold together, and an "or" in one of them frees nobody from the others.
TEST_F(QueryResultTest, CountsOnlyWhomTheUserSeesAtThePlace) {
    // Both conditions contain an "or". Joined without brackets, the office 010102 would let in
    // people of other units.
    scope.rights.D_Priv = {{common::Granted(QStringList{"0101"}), "#$%&.A0107='1' or #$%&.A0107='2'"}};
    scope.treelocal = "A001A001.E0122='010101' or A001A001.E0122='010102'";
    const QString visible = "B0110='0101' and E0122 in ('010101','010102') and A0111<'1975-01-01'";
    ASSERT_GT(count(visible), 0);
    EXPECT_TRUE(offer(old));
    EXPECT_TRUE(messages.texts()[0].startsWith(QString("共查询出%1条").arg(count(visible))));
    // Empty rights show nobody, so the same query now finds no one.
    scope.rights = {};
    EXPECT_FALSE(offer(old));
}

TEST_F(QueryResultTest, PhotosAreFoundByTheMediaTable) {
    const int everybody = count("1=1");
    cn.Execute("delete from AmediaA001");
    EXPECT_FALSE(offer(photoQuery("A001", true)));
    // Gives one person a photo, so the two photo queries must split everybody into 1 and the rest.
    cn.Execute(
        "insert into AmediaA001(B0110,A0100,ole1) select top 1 B0110,A0100,0x01 from A001A001 order by A0100");
    EXPECT_TRUE(offer(photoQuery("A001", true), QueryResult::Photo));
    EXPECT_EQ(countShown(), 1);
    EXPECT_FALSE(shown.mayNarrow());
    EXPECT_TRUE(offer(photoQuery("A001", false)));
    EXPECT_EQ(countShown(), everybody - 1);
    scope = {{&cn, "LI", common::Rights::everything(), "C001"}};
    EXPECT_TRUE(offer(photoQuery("C001", false)));
}

}  // namespace
