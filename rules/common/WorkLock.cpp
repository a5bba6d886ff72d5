/*
 * Lets one user at a time hold a piece of work by making a one-row table that names him, and tells
 * others who he is.
 */
#include "common/WorkLock.h"

#include "common/Names.h"

namespace common {

namespace {

QString holderOf(ado::Connection& cn, const QString& table) {
    return userText(cn, cn.value("select holder from " + bracketed(table)).toString());
}

}  // namespace

QString userText(ado::Connection& cn, const QString& user) {
    const QString name =
        cn.value("select RealName from SM_UserId where UserName=?", {user}).toString().trimmed();
    return name.isEmpty() ? user : name + "（" + user + "）";
}

void takeWorkLock(ado::Connection& cn, const QString& table) {
    // "select into" fails when the table exists, so looking and taking are one step and two users
    // can't both succeed.
    cn.Execute("select " + quoted(cn.login().user.toUpper()) + " holder into " + bracketed(table));
}

QString takenBy(ado::Connection& cn, const QString& table) {
    return "有其他用户正在操作，请稍后再试。\n打开业务窗口的用户：" + holderOf(cn, table);
}

QStringList holdersOf(ado::Connection& cn, const QStringList& patterns) {
    QStringList conditions, out;
    // At least one pattern is needed, since the where clause consists of nothing else.
    for (const QString& pattern : patterns) conditions << "name like " + quoted(pattern);
    for (const ado::Row lock :
         cn.Execute("select name from tempdb.dbo.sysobjects where " + conditions.join(" or "))) {
        const QString text = holderOf(cn, lock.text(0));
        // A user who holds several locks is named once.
        if (!out.contains(text)) out << text;
    }
    return out;
}

}  // namespace common
