/*
 * Runs statements that the database refuses through desktop::attempt and compares what the officer
 * is shown with the expected Chinese words.
 */
#include "start/Failures.h"

#include <gtest/gtest.h>

#include "desktop/Messages.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"

namespace {

// Officers know captions, and neither tables nor columns.
TEST(Failures, WhatADatabaseSaysIsToldInPlainWords) {
    const testing::Installation installation;
    const testing::UserFolder home;
    ado::Connection cn;
    installation.open(cn);
    // The function refers to the local cn, so an empty one has to replace it before the test ends.
    desktop::setWords([&](const std::exception& failure) { return start::plainWords(failure, cn); });
    desktop::Messages messages;
    for (const auto& [statement, words] :
         {std::pair("select E5805 from A001A001", "数据库不能使用指标“级别工资”，数据没有改变。"),
          {"update A001A001 set", "数据库不能完成这一步，数据没有改变。"},
          {"insert into sr_codeitem select * from sr_codeitem", "已有同样的记录，数据没有保存。"},
          {"insert into A001A001(A0100,ID) values('1',1)", "“单位编码”没有填写，数据没有保存。"}}) {
        EXPECT_FALSE(desktop::attempt(nullptr, {}, [&, sql = statement] { cn.Execute(sql); })) << statement;
        // Only the beginning is compared, as long as the expected words are; the message may go on
        // after them.
        EXPECT_EQ(messages.texts().last().left(int(QString(words).size())), words);
    }
    desktop::attempt(nullptr, {}, [] { throw ado::Error(tsql::Refused, "没有用户“LI”。"); });
    EXPECT_EQ(messages.texts().last(), "没有用户“LI”。");
    desktop::setWords({});
}

}  // namespace
