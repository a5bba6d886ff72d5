#include "common/WorkLock.h"

#include "common/Names.h"

namespace common {

namespace {

QString holderOf(ado::Connection& cn, const QString& table) {
    const ado::Recordset holder = cn.Execute("select L.holder,U.RealName from " + bracketed(table) +
                                             " L left join SM_UserId U on U.UserName=L.holder");
    const QString user = holder.row().text(0), name = holder.row().text(1).trimmed();
    return name.isEmpty() ? user : name + "（" + user + "）";
}

}  // namespace

void takeWorkLock(ado::Connection& cn, const QString& table) {
    cn.Execute("select " + quoted(cn.login().user.toUpper()) + " holder into " + bracketed(table));
}

QString takenBy(ado::Connection& cn, const QString& table) {
    return "有其他用户正在操作，请稍后再试。\n打开业务窗口的用户：" + holderOf(cn, table);
}

QStringList holdersOf(ado::Connection& cn, const QStringList& patterns) {
    QStringList conditions, out;
    for (const QString& pattern : patterns) conditions << "name like " + quoted(pattern);
    for (const ado::Row lock :
         cn.Execute("select name from tempdb.dbo.sysobjects where " + conditions.join(" or "))) {
        const QString text = holderOf(cn, lock.text(0));
        if (!out.contains(text)) out << text;
    }
    return out;
}

}  // namespace common
