/*
 * Checks what prepareBaseRecord() makes of a main record for different kinds of newcomers. For
 * each case a single row is put into the main table of the kind's category, the typed values are
 * set, and the function works on it through a MainRecord. Its messages and the chosen fields are
 * then compared as text. Cases share the connection but no row, so their order doesn't matter.
 */
#include "newcomers/BaseRecord.h"

#include <gtest/gtest.h>

#include "common/Procedures.h"
#include "testing/Installation.h"

namespace {

// typed goes into an update as it stands. fields is split at commas, and result holds their values
// in the same order, separated by blanks, with - for an empty one. In the case with 867, 17 is
// 2006-1990+1 and the total is 280+340+230+17.
struct Prepared {
    const char *kind, *typed, *fields, *result, *told;
};

// Former wages of the sample: post 10 step 4 is 280, grade 10 is 340; technical grade 0203 step 4.
const std::vector<Prepared> records{
    {"OptJggwy", "A0141='1990-08-01',C0163=8", "G0102,G0110,C0108", "16 16 16", ""},
    {"OptJggwy", "A0141='1990-08-01',G0132='2006-08-01',C0101=3", "C0101", "-", ""},
    {"OptJggwy", "A0141='1990-08-01',C0117='210',G0142='4',G0107='10'", "G0143,G0108,G0109,G0110,G0141",
     "280 340 230 17 867", ""},
    {"OptJggwy", "A0141='2005-08-01',G0102=2,C0117='213',G0144='04'", "G0102,C0116,G0141", "- 499 499", ""},
    {"OptJggwy", "C0117='208',C0118='210',C0191=9", "C0118,C0191", "- -",
     "原任低职务不能与现任职务相差两级或两级以上！"},
    {"OptJggwy", "C0117='209',C0118='209'", "C0118", "-", "原任低一职务不能高于或等于现任职务！"},
    {"OptJggwy", "C0117='209',C0118='210'", "C0118", "210",
     "没有填写“低职任职年限”，“低一职务”对套改结果不起作用。"},
    {"OptJGjzgb", "C0117='209',C0118='209'", "C0118", "209", ""},
    {"OptJgjsgr", "G0114='0207',C0123='1022',G0117='3'", "C0116,G0117,G0141", "439 - 439", ""},
    {"OptJgjsgr", "G0114='0204',C0122='0204'", "C0122", "-",
     "原任低一技术等级职务不能大于现任技术等级职务！"},
    {"OptSyjsgr", "C0170='0207',C0123='1022'", "C0128,C0116,C0168", "13 439 439", ""},
    {"OptSyZyjs", "C0170='0102',G0135=430,C0134='12'", "G0136,C0168", "287 717", ""},
    {"OptSyxzgl", "C0160='0307'", "C0160", "-", "请先输入管理人员现任职务！"},
};

TEST(BaseRecord, FollowsFromWhatWasTyped) {
    common::registerProcedures();
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn, "WageCalc");
    for (const Prepared& each : records) {
        // The name must match an entry of kinds exactly, case included: OptJGjzgb, but OptJgjsgr.
        const auto& kind =
            *std::ranges::find(newcomers::kinds, std::string_view(each.kind), &newcomers::Kind::name);
        const common::SetTable table("A001", kind.category);
        // Leaves the table to the one row inserted next, so the update after it can do without a
        // condition.
        cn.Execute("delete from " + table.name());
        cn.Execute("insert into " + table.name() +
                   "(B0110,A0100,ID,Status) values('01','P',100,'1000000000')");
        cn.Execute("update " + table.name() + " set " + each.typed);
        newcomers::MainRecord record(cn, table, {"01", "P"});
        EXPECT_EQ(prepareBaseRecord(cn, record, kind).join('\n').toStdString(), each.told) << each.typed;
        QStringList values;
        for (const QString& field : QString(each.fields).split(','))
            values << (record.text(field).isEmpty() ? "-" : record.text(field));
        EXPECT_EQ(values.join(' ').toStdString(), each.result) << each.typed;
    }
}

}  // namespace
