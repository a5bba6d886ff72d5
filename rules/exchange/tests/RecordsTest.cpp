#include <gtest/gtest.h>

#include <QFile>

#include "common/PersonKeys.h"
#include "common/Records.h"
#include "common/Tables.h"
#include "exchange/ReceivedRecords.h"
#include "exchange/RecordSender.h"
#include "exchange/tests/ReportingUnit.h"
#include "testing/Print.h"

using namespace exchange;

namespace {

const common::Rights everything = common::Rights::everything();

// A unit and its superior office with the same persons at first.
struct RecordsTest : testing::Test {
    RecordsTest() {
        common::registerProcedures();
        unit.open(from);
        office.open(to);
    }
    common::Viewer viewer(const QString& category = "A001", const common::Rights& rights = everything) {
        return {&from, "SA", rights, category};
    }
    SendChoice choice(const SetFields& fields, const QString& names = {}) {
        return {fields, names.isEmpty() ? QString() : "select B0110+A0100 from A001A001 where A0101 in ('" + names + "')",
                false, false};
    }
    SetFields whole(const QStringList& sets, const QString& category = "A001") {
        SetFields out;
        RecordSender sender(viewer(category));
        for (const RecordSender::Set& set : sender.sets())
            if (sets.contains(set.id) || sets.isEmpty())
                for (const common::Field& field : set.fields) out[set.id] << field.name;
        return out;
    }
    void send(const SendChoice& choice, const QString& category = "A001") {
        RecordSender(viewer(category)).pack(choice)->store(file);
    }
    ReceivedRecords::Taken take(ReceiveMode mode = ReceiveMode::Update, const common::Rights& rights = everything) {
        RecordPackage package(file);
        return ReceivedRecords(to, rights, package).take(mode);
    }
    QStringList rows(ado::Connection& cn, const QString& like = "%A[0-9][0-9][0-9][AC][0-9][0-9][0-9]") {
        QStringList tables{"sr_pno"};
        for (const ado::Row row : cn.Execute("select name from sysobjects where xtype='U' and (name like ? or name "
                                             "like '_media%')",
                                             {like}))
            tables << row.text(0);
        return testing::rowsOf(cn, tables);
    }
    QString complaint(const std::function<void(RecordPackage&)>& change = {}, const common::Rights& rights = everything) {
        const QStringList before = rows(to);
        try {
            RecordPackage package(file);
            if (change) change(package);
            ReceivedRecords(to, rights, package).take(ReceiveMode::Update);
        } catch (const std::exception& error) {
            EXPECT_EQ(rows(to), before);
            return QString::fromUtf8(error.what());
        }
        return {};
    }
    QVariant of(ado::Connection& cn, const QString& name, const QString& field, const QString& table = "A001A001") {
        return cn.value("select " + field + " from " + table + " where left(Status,1)='1' and A0100 in (select A0100 from "
                        "A001A001 where A0101=?)", {name});
    }
    int count(ado::Connection& cn, const QString& table) { return cn.value("select count(*) from " + table).toInt(); }

    testing::Installation unit, office;
    ado::Connection from, to;
    QTemporaryDir folder;
    QString file = folder.filePath("records");
};

TEST_F(RecordsTest, NewPersonsComeWhole) {
    for (const ado::Row row : to.Execute("select B0110,A0100 from A001A001 where A0101 in ('何俊','李梅')"))
        common::Records(to, {"A001", "A001"}).removePerson({row.text(0), row.text(1)});
    SendChoice all = choice(whole({}));
    all.withMedia = true;
    send(all);
    const auto taken = take();
    EXPECT_EQ(taken.newcomers, 2);
    EXPECT_EQ(taken.changed, 0);
    EXPECT_GT(taken.added, 4);
    for (const char* set : {"A004A001", "A055A001", "A058A001", "AmediaA001"})
        EXPECT_EQ(testing::rowsOf(to, {set}), testing::rowsOf(from, {set})) << set;
    const QStringList before = rows(to);
    const auto again = take(ReceiveMode::Overwrite);
    EXPECT_EQ(again.newcomers + again.changed + again.added, 0);
    EXPECT_EQ(rows(to), before);
}

}  // namespace
