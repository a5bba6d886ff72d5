/*
 * Follows wage packages from the office that reports them to the answer that comes back. The
 * fixture computes the wages of three persons; a test then calls report(), lets answer() play the
 * superior office and gives the result to takeAnswer() or takes the report back. Steps that must
 * fail run through complaint(), which also checks that they changed nothing in the tables
 * concerned. The tests share the package file of the fixture, and a new report overwrites it.
 */
#include <gtest/gtest.h>

#include <QCryptographicHash>
#include <QFile>

#include "common/Tables.h"
#include "exchange/tests/ReportingUnit.h"

using namespace exchange;
using testing::wageOf;

namespace {

// Three civil servants got their next step.
struct SentPackagesTest : testing::Test, testing::ReportingUnit {
    // Without the three saved businesses no test here has anything to report, so a failure ends
    // the test at once.
    void SetUp() override { ASSERT_EQ(compute({"何俊", "李梅", "陈志明"}), 3); }

    // The superior office passes everybody but one.
    QString answer(const QString& refused) {
        // The same path serves every call, so a second answer replaces the file of the first.
        const QString out = folder.filePath("answer");
        // An unknown name makes the inner query null, and then the comparison fails for all and
        // everybody is passed.
        cn.Execute(
            "update GZ_A055A001 set M5524=case when A0100=(select A0100 from A001A001 where A0101=?) then '2' "
            "else '1' end",
            {refused});
        // The answer carries the number of the report that lies in file at this moment. A test
        // must therefore call report() first, and ask for an answer before the next report if it
        // wants one to the earlier package.
        const SendPackage package(cn, "A001", "select B0110+A0100 from GZ_A055A001",
                                  Package(file).letter().id);
        Package::store(package.Packed(), out);
        // The decisions were written into the office's own table just to be packed. They are
        // cleared again, so that the office learns of them through takeAnswer() alone.
        cn.Execute("update GZ_A055A001 set M5524=null");
        return out;
    }
    // Runs the step and answers the message of its exception, or an empty text when nothing was
    // thrown. Callers look for words in it, so a step that succeeds against expectation fails
    // their check too.
    QString complaint(const std::function<void()>& step) {
        const auto rows = [&] {
            return testing::rowsOf(cn,
                                   {"A055A001", "A058A001", "GZ_A055A001", "GZ_A058A001", "GZ_SentPackage"});
        };
        const QStringList before = rows();
        try {
            step();
        } catch (const std::exception& error) {
            // A refused step must leave all five tables as they were, down to the last cell.
            EXPECT_EQ(rows(), before);
            return QString::fromUtf8(error.what());
        }
        return {};
    }
};

TEST_F(SentPackagesTest, OnlyADeliveredPackageCounts) {
    // The callback answers false, as when the file could not be written: nothing counts as
    // reported and no row is marked.
    EXPECT_EQ(sent.report("A001", "select B0110+A0100 from A001A001", [](const QByteArray&) { return false; })
                  .count,
              0);
    EXPECT_EQ(count("GZ_A055A001 where M5504='2'"), 0);
    EXPECT_EQ(report(), 3);
    EXPECT_EQ(count("GZ_A055A001 where M5504='2'"), 3);
    // All three are marked '2' by now, so a second report has nobody left to send.
    EXPECT_TRUE(complaint([&] { report(); }).contains("没有可以上报的业务"));

    Package package(file);
    // An entry is the number of the business and its item, joined by a comma: 1 and "1、正常晋升工资".
    EXPECT_EQ(package.letter().businesses, QStringList("1,1、正常晋升工资"));
    EXPECT_EQ(package.letter().sets, QStringList({"A055", "A058"}));
    for (const char* table : {"Persons", "GZ_A058A001", "GZ_CAL_A058A001", "A001A001"})
        EXPECT_EQ(package.cn().value(QString("select count(*) from ") + table).toInt(), 3) << table;
}

TEST_F(SentPackagesTest, TheAnswerMakesApprovedWagesCurrent) {
    const std::string before = wageOf(cn, "李梅");
    const int records = count("A058A001");
    report();
    Package decided(answer("李梅"));
    const SentPackages::Decided out = sent.takeAnswer(decided);
    EXPECT_EQ(out.passed, 2);
    EXPECT_EQ(out.refused, QStringList("李梅"));
    EXPECT_EQ(out.changed, QStringList());
    EXPECT_EQ(wageOf(cn, "何俊"), "22 06 646");
    EXPECT_EQ(wageOf(cn, "李梅"), before);
    // Two were approved, so two wage records are added.
    EXPECT_EQ(count("A058A001"), records + 2);
    // The orders of the approved leave the buffer. The one that stays belongs to 李梅 and is marked
    // '3' instead of '2'.
    EXPECT_EQ(count("GZ_A055A001"), 1);
    EXPECT_EQ(count("GZ_A055A001 where M5504='3'"), 1);
    EXPECT_TRUE(complaint([&] { sent.takeAnswer(decided); }).contains("已经接收过"));
    // A refusal is not the end: done again, her business can be reported once more.
    compute({"李梅"});
    EXPECT_EQ(report(), 1);
}

// The post had been entered among the personnel records before; the kind of staff follows the order.
TEST_F(SentPackagesTest, RecordsBesideTheWageSayItOnce) {
    const QString own = " where A0100=(select A0100 from A001A001 where A0101='郭敏')";
    // Set to something other than the '11' expected at the end, so that the last check proves a
    // change.
    cn.Execute("update A001A001 set C0125='15' where A0101='郭敏'");
    // The former posts lose the leading '1' of Status, which leaves the row inserted next as the
    // current one.
    cn.Execute("update A007A001 set Status='0000000000'" + own);
    cn.Execute(
        "insert into A007A001(B0110,A0100,ID,Status,A0707,A0724,E0705) select "
        "B0110,A0100,900,'1000000000','2026-02-01','09','3' from A001A001" +
        own);
    // Whose post stays keeps all that was entered of it.
    cn.Execute(
        "insert into A007A001(B0110,A0100,ID,Status,A0724) select B0110,A0100,ID-1,'0000000000',A0724 from "
        "A007A001 where left(Status,1)='1' and A0100 in (select A0100 from A001A001 where A0101='何俊')");
    // Counted after the rows above were added: the answer may neither add a post nor remove one.
    const int posts = count("A007A001" + own), all = count("A007A001");
    id = 2;
    item = "01、职务变动";
    ASSERT_EQ(compute({"郭敏"}), 1);
    // The three of SetUp and 郭敏. With 李梅 refused, three pass.
    EXPECT_EQ(report(), 4);
    Package decided(answer("李梅"));
    EXPECT_EQ(sent.takeAnswer(decided).passed, 3);
    EXPECT_EQ(count("A007A001" + own), posts);
    EXPECT_EQ(count("A007A001"), all);
    // E0727 was left out of the inserted row. Finding it as '10' in a current row, with the count
    // unchanged, shows that the order ended up in one record and not in a second one beside it.
    EXPECT_EQ(count("A007A001" + own + " and left(Status,1)='1' and A0724='09' and E0727='10'"), 1);
    EXPECT_EQ(count("A001A001 where A0101='郭敏' and C0125='11'"), 1);
}

// While the package was away one went to another unit, and one left.
TEST_F(SentPackagesTest, TheAnswerFindsPersonsWhereTheyAreNow) {
    report();
    Package decided(answer("李梅"));
    const QString moved = cn.value("select A0100 from A001A001 where A0101='何俊'").toString(),
                  gone = cn.value("select A0100 from A001A001 where A0101='陈志明'").toString();
    for (const char* table : {"A001A001", "A055A001", "A058A001", "GZ_A055A001", "GZ_A058A001"}) {
        // The package still names the former unit, so he can't be found by B0110 and A0100
        // together.
        cn.Execute(QString("update %1 set B0110='0103' where A0100=?").arg(table), {moved});
        cn.Execute(QString("delete from %1 where A0100=?").arg(table), {gone});
    }
    const SentPackages::Decided out = sent.takeAnswer(decided);
    // Of the two approved, one has left; he is listed as gone and doesn't stop the other.
    EXPECT_EQ(out.passed, 1);
    EXPECT_EQ(out.gone, QStringList("陈志明"));
    EXPECT_EQ(wageOf(cn, "何俊"), "22 06 646");
    // Only 李梅's refused order remains: one was carried out, the other deleted with its person.
    EXPECT_EQ(count("GZ_A055A001"), 1);
}

// Who went to another category took the reported order along.
TEST_F(SentPackagesTest, NobodyStaysLockedInAnotherCategory) {
    report();
    Package decided(answer("李梅"));
    const QVariant moved = cn.value("select A0100 from A001A001 where A0101='何俊'");
    for (const char* set : {"A001", "A055", "A058", "GZ_A055", "GZ_A058"}) {
        // The reported order moves along with its mark '2', which would keep him from being
        // reported in the new category.
        common::copyRows(cn, QString(set) + "A001", QString(set) + "A002", "A0100=?", {moved});
        cn.Execute(QString("delete from %1A001 where A0100=?").arg(set), {moved});
    }
    EXPECT_EQ(count("GZ_A055A002 where M5504='2'"), 1);
    EXPECT_EQ(sent.takeAnswer(decided).gone, QStringList("何俊"));
    // He counts as gone from A001, yet his mark must be lifted where he is now.
    EXPECT_EQ(count("GZ_A055A002 where M5504='2'"), 0);
}

TEST_F(SentPackagesTest, AReportThatIsTakenBackFreesItsPersons) {
    report();
    // Both packages are opened now, because the second report further down overwrites file.
    Package decided(answer("李梅")), own(file);
    // The file may be lost: the report is kept.
    const auto waiting = sent.underWay("A001");
    ASSERT_EQ(waiting.size(), 1);
    EXPECT_EQ(waiting[0].persons, 3);
    QFile source(file);
    ASSERT_TRUE(source.open(QFile::ReadOnly));
    // The kept copy equals the delivered file byte for byte.
    EXPECT_EQ(sent.packed(waiting[0].letter.id), source.readAll());
    common::Rights school = common::Rights::everything();
    // With all rights this must pass without an exception; the narrower rights below are what
    // makes it throw.
    sent.requireSeen(waiting[0].letter, school);
    school.D_Priv = {{common::Granted({"0102"}), {}}};
    cn.Execute("update A001A001 set E0122=null");  // neither is who has no department
    EXPECT_THROW(sent.requireSeen(waiting[0].letter, school), std::runtime_error);
    EXPECT_EQ(sent.takeBack(waiting[0].letter), 3);
    EXPECT_TRUE(sent.underWay("A001").isEmpty());
    EXPECT_EQ(count("GZ_A055A001 where M5504='2'"), 0);
    {
        // One did the business anew since, one another business besides.
        const ado::Transaction trial(cn);
        const QString who = " where A0100=(select A0100 from A001A001 where A0101=?)";
        // The saved step no longer equals the reported one, which counts as business done anew.
        cn.Execute("update GZ_A058A001 set E5804='09'" + who, {"何俊"});
        // Copies his order under a number higher by 100, so that he has two.
        cn.Execute(
            "insert into GZ_A055A001(B0110,A0100,ID,Status) select B0110,A0100,ID+100,'0000000000' from "
            "GZ_A055A001" +
                who,
            {"陈志明"});
        EXPECT_EQ(sent.takeAnswer(decided).dropped, QStringList({"陈志明", "何俊"}));
    }
    EXPECT_EQ(report(), 3);
    // The superior office had approved it, and its answer counts; those who are reported again still wait.
    EXPECT_TRUE(complaint([&] { sent.takeBack(own.letter()); }).contains("已经撤回"));
    const SentPackages::Decided out = sent.takeAnswer(decided);
    EXPECT_TRUE(out.wasTakenBack);
    EXPECT_EQ(out.dropped, QStringList());
    EXPECT_EQ(out.passed, 2);
    // 李梅 was refused, but her report had been withdrawn, so there is nothing left to refuse.
    EXPECT_EQ(out.refused, QStringList());
    EXPECT_EQ(wageOf(cn, "何俊"), "22 06 646");
    // All three marks belong to the second report, and the late answer to the first must leave
    // them alone.
    EXPECT_EQ(count("GZ_A055A001 where M5504='2'"), 3);
}

// 何俊's step is corrected after the wages were saved: what was saved rests on the old one.
TEST_F(SentPackagesTest, WhoseRecordsChangedSinceIsNotReported) {
    const auto correct = [&](const QString& step) {
        cn.Execute(
            "update A058A001 set E5804=? where left(Status,1)='1' and A0100=(select A0100 from A001A001 "
            "where A0101='何俊')",
            {step});
    };
    const auto send = [&] {
        return sent.report("A001", "select B0110+A0100 from A001A001", [&](const QByteArray& packed) {
            Package::store(packed, file);
            return true;
        });
    };
    const QVariant step = cn.value(
        "select E5804 from A058A001 where left(Status,1)='1' and A0100=(select A0100 from A001A001 where "
        "A0101='何俊')");
    // A step that differs from the one his saved wage started from.
    correct("06");
    const SentPackages::Reported out = send();
    EXPECT_EQ(out.count, 2);
    EXPECT_EQ(out.changed, QStringList("何俊"));
    // The other two are on their way, so he is the only one left. Then the report fails as a whole
    // and names him, where before he was merely listed.
    EXPECT_TRUE(complaint([&] { send(); }).contains("重做业务：何俊"));
    // Done again he goes along.
    compute({"何俊"});
    EXPECT_EQ(send().count, 1);
    // Computed anew from the corrected record: one step up from '06'.
    EXPECT_EQ(cn.value("select E5804 from GZ_A058A001 where left(Status,1)='1' and A0100=(select A0100 from "
                       "A001A001 where A0101='何俊')")
                  .toString(),
              "07");
    correct(step.toString());
}

// The first report was taken back, but had been approved. Its answer comes while the second one is away.
TEST_F(SentPackagesTest, ARiseThatIsInForceIsNeitherKeptNorReportedAgain) {
    report();
    // Refuses 陈志明 and so passes 何俊 and 李梅. It must be made before the second report replaces file.
    Package approved(answer("陈志明"));
    sent.takeBack(approved.letter());
    report();
    // By now file holds the second package, so this answers that one.
    Package refusal(answer("何俊"));
    const Letter second = Package(file).letter();
    // The approval takes effect although both persons are on their way again in the second report.
    EXPECT_EQ(sent.takeAnswer(approved).passed, 2);
    {
        const ado::Transaction trial(cn);
        EXPECT_EQ(sent.takeAnswer(refusal).refused.size(), 1);
        // A refused order normally stays to be done again. His rise is already in force through
        // the first answer, so his is removed.
        EXPECT_EQ(count("GZ_A055A001 o inner join A001A001 a on a.A0100=o.A0100 where A0101='何俊'"), 0);
    }
    sent.takeBack(second);
    const auto again =
        sent.report("A001", "select B0110+A0100 from A001A001", [](const QByteArray&) { return true; });
    // Only 陈志明 can go. The records of the other two were changed by the approval, so their saved
    // wages rest on old ones.
    EXPECT_EQ(again.count, 1);
    EXPECT_EQ(again.changed.size(), 2);
}

TEST_F(SentPackagesTest, OnlyWhoDoesTheWagesReportsAndTakesBack) {
    report();
    SentPackages other(cn, "WANG");  // does those of the school
    Package decided(answer("李梅"));
    // The last step passes an empty callback and a query for nobody: the right must be checked
    // before either matters.
    for (const std::function<void()>& step : std::vector<std::function<void()>>{
             [&] { other.takeBack(decided.letter()); }, [&] { other.takeAnswer(decided); },
             [&] { other.report("A001", "select ''", {}); }})
        EXPECT_TRUE(complaint(step).contains("没有办理这个人员类别工资业务的权限"));
}

TEST_F(SentPackagesTest, WhatIsNoWholePackageOfThisOfficeIsRefused) {
    report();
    QFile source(file);
    ASSERT_TRUE(source.open(QFile::ReadOnly));
    const QByteArray whole = source.readAll();
    QByteArray changed = whole;
    // A single byte in the middle differs, while the length stays the same.
    changed[changed.size() / 2] = char(changed[changed.size() / 2] + 1);
    // A few kilobytes that would fill the memory.
    const auto sealed = [&](const QByteArray& contents) {
        return whole.left(15) + QCryptographicHash::hash(contents, QCryptographicHash::Sha256) + contents;
    };
    // qCompress writes the unpacked size into the first four bytes, highest first: 100 << 20 is
    // 0x06400000. With the first byte set to 0 it announces 0x00400000, 4 MiB, for contents that
    // unpack to 100.
    const QByteArray zeros = qCompress(QByteArray(100 << 20, '\0'));
    QByteArray small = zeros;
    small[0] = 0;
    // Each pair holds the bytes and words from the message they must lead to.
    for (const auto& [bytes, reason] : {std::pair(whole.left(whole.size() - 100), "不完整"),
                                        {sealed(zeros), "大小不合理"},
                                        {sealed(small), "不完整"},
                                        {changed, "不完整"},
                                        {QByteArray("anything"), "不是工资业务数据包"}}) {
        const QString other = folder.filePath("other");
        Package::store(bytes, other);
        EXPECT_TRUE(complaint([&] { Package package(other); }).contains(reason)) << reason;
    }
    // The package itself is whole, but the office has no entry for it any more.
    cn.Execute("delete from GZ_SentPackage");
    Package own(file);
    EXPECT_TRUE(complaint([&] { sent.takeBack(own.letter()); }).contains("不是从本单位上报的"));
}

// A program that ends between the two leaves no file that its office knows nothing of.
TEST_F(SentPackagesTest, AFileIsFoundOnceAllIsStored) {
    const QString path = folder.filePath("published");
    {
        // Written but not published: when the object ends, nothing may lie under the path.
        PackageFile broken(path);
        EXPECT_TRUE(broken.write("contents"));
    }
    EXPECT_FALSE(QFile::exists(path));
    PackageFile package(path);
    package.write("contents");
    EXPECT_FALSE(QFile::exists(path));
    package.publish();
    EXPECT_TRUE(QFile::exists(path));
    EXPECT_THROW(PackageFile(folder.filePath("nowhere/file")).write("contents"), std::runtime_error);
}

// Persons are those of the report, no more and no fewer.
TEST_F(SentPackagesTest, AnAnswerAboutOthersChangesNothing) {
    report();
    Package decided(answer("李梅"));
    // The package now names somebody who was not reported and lacks one who was; below, that row
    // is missing altogether.
    decided.cn().Execute("update Persons set A0100='1' where A0101='李梅'");
    EXPECT_TRUE(complaint([&] { sent.takeAnswer(decided); }).contains("不一致"));
    decided.cn().Execute("delete from Persons where A0101='李梅'");
    EXPECT_TRUE(complaint([&] { sent.takeAnswer(decided); }).contains("不一致"));
    // A fresh answer, since the rows of the first were altered. An empty Result is neither yes nor
    // no, and the message must name the person.
    Package undecided(answer("李梅"));
    undecided.cn().Execute("update Persons set Result='' where A0101='何俊'");
    EXPECT_TRUE(complaint([&] { sent.takeAnswer(undecided); }).contains("没有接收：何俊"));
}

}  // namespace
