/*
 * Runs createInitials over the A001 persons of the sample and checks the initials it stores, then
 * takes away one condition after another and expects it to throw.
 */
#include "persons/NameInitials.h"

#include <gtest/gtest.h>

#include "testing/Installation.h"
#include "testing/Print.h"

using namespace persons;

TEST(NameInitials, FollowTheNamesAsFarAsTheUserMayWrite) {
    testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    const auto initials = [&](const QString& name) {
        return cn.value("select A0191 from A001A001 where A0101=?", {name});
    };
    cn.Execute("update A001A001 set A0191='?'");
    // The mixed name shows that Latin letters stay as written, Chinese characters give one capital
    // each and the full-width digit falls away: LiXM.
    cn.Execute("update A001A001 set A0101='Li 小明３' where A0101='李梅'");
    EXPECT_EQ(createInitials(cn, "A001", common::Rights::everything()),
              cn.value("select count(*) from A001A001").toInt());
    EXPECT_EQ(initials("刘建华").toString(), "LJH");
    EXPECT_EQ(initials("Li 小明３").toString(), "LiXM");

    common::Rights rights = common::Rights::everything();
    rights.F_Priv2 = common::Granted::of("('A001.A0101')");
    EXPECT_THROW(createInitials(cn, "A001", rights), std::runtime_error);
    // Rights are whole again before the next restriction, so that each throw has a single cause.
    rights = common::Rights::everything();
    rights.T_Priv2 = common::Granted::of("('A058')");
    EXPECT_THROW(createInitials(cn, "A001", rights), std::runtime_error);
    cn.Execute("delete from sr_builtitem where fieldname='A0191'");
    EXPECT_THROW(createInitials(cn, "A001", common::Rights::everything()), std::runtime_error);
}
