#include "common/WorkLock.h"

#include "common/Names.h"

namespace common {

void takeWorkLock(ado::Connection& cn, const QString& table) {
    cn.Execute("select " + quoted(cn.login().user.toUpper()) + " holder into " + bracketed(table));
}

QStringList holdersOf(ado::Connection& cn, const QStringList& patterns) {
    QStringList conditions, out;
    for (const QString& pattern : patterns) conditions << "name like " + quoted(pattern);
    for (const ado::Row lock :
         cn.Execute("select name from tempdb.dbo.sysobjects where " + conditions.join(" or "))) {
        const ado::Recordset holder =
            cn.Execute("select L.holder,U.RealName from " + bracketed(lock.text(0)) +
                       " L left join SM_UserId U on U.UserName=L.holder");
        const QString user = holder.row().text(0), name = holder.row().text(1).trimmed();
        const QString text = name.isEmpty() ? user : name + "（" + user + "）";
        if (!out.contains(text)) out << text;
    }
    return out;
}

}  // namespace common
