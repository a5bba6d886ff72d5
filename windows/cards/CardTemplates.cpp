/*
 * Lists the card templates of a category and function that a user may choose. Names in the two
 * lists of a template's rights row decide, checked against the user and his groups; SA gets them
 * all.
 */
#include "cards/CardTemplates.h"

#include "common/Databases.h"
#include "common/Rights.h"

namespace cards {

QVector<CardTemplate> cardTemplates(ado::Connection& cn, const QString& category, const QString& function,
                                    const QString& user) {
    const bool isAdministrator = user.compare("SA", Qt::CaseInsensitive) == 0;
    const QString today = common::placeOfRights(cn);
    QStringList groups;
    for (const ado::Row row :
         cn.Execute("select distinct usergroup_name from " + today + "sm_usergroup where username=?", {user}))
        groups << row.text(0).trimmed();
    QVector<CardTemplate> out;
    // The left join keeps templates without a rights row.
    for (const ado::Row row : cn.Execute(
             "select c.mb_id,c.mb_hzname,r.mb_username,r.mb_usergroup_name from mb_basicinfo c left join " +
                 today +
                 "mb_basicinfo r on r.mb_id=c.mb_id where c.mb_applyflag=? and (c.mb_fun_id=? or "
                 "c.mb_fun_id is null) order by c.mb_id",
             {category, function})) {
        const QString users = row.text(2).trimmed(), allowed = row.text(3).trimmed();
        // Two empty lists open a template to everybody; otherwise the first must name the user or
        // the second one of his groups.
        if (isAdministrator || (users.isEmpty() && allowed.isEmpty()) || common::listHas(users, user) ||
            std::ranges::any_of(groups,
                                [&](const QString& group) { return common::listHas(allowed, group); }))
            out.append({int(row.integer(0)), row.text(1).trimmed()});
    }
    return out;
}

}  // namespace cards
