#include "cards/CardTemplates.h"

#include "common/Rights.h"

namespace cards {

QVector<CardTemplate> cardTemplates(ado::Connection& cn, const QString& category, const QString& function,
                                    const QString& user) {
    const bool isAdministrator = user.compare("SA", Qt::CaseInsensitive) == 0;
    QStringList groups;
    for (const ado::Row row :
         cn.Execute("select distinct usergroup_name from sm_usergroup where username=?", {user}))
        groups << row.text(0).trimmed();
    QVector<CardTemplate> out;
    for (const ado::Row row : cn.Execute(
             "select mb_id,mb_hzname,mb_username,mb_usergroup_name from mb_basicinfo where mb_applyflag=? "
             "and (mb_fun_id=? or mb_fun_id is null) order by mb_id",
             {category, function})) {
        const QString users = row.text(2).trimmed(), allowed = row.text(3).trimmed();
        if (isAdministrator || (users.isEmpty() && allowed.isEmpty()) || common::listHas(users, user) ||
            std::ranges::any_of(groups,
                                [&](const QString& group) { return common::listHas(allowed, group); }))
            out.append({int(row.integer(0)), row.text(1).trimmed()});
    }
    return out;
}

}  // namespace cards
