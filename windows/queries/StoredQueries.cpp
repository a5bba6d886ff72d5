/*
 * Keeps a user's named conditions in the table SR_Cx, where category, user and name together pick
 * out a query. Saving looks the name up and then updates or inserts within one transaction;
 * listing gives out the ids that removal takes.
 */
#include "queries/StoredQueries.h"

#include "tsql/Syntax.h"

namespace queries {

QVector<NamedQuery> StoredQueries::list() const {
    QVector<NamedQuery> out;
    // A row whose text isn't a key query is left out of the list, though it stays in the table and
    // has() still finds its name.
    for (const ado::Row row : cn_.Execute(
             "select cx_mainid,cx_name,cx_result from SR_Cx where typeid=? and username=? order by cx_mainid",
             {category_, user_}))
        if (tsql::isQuery(row.text(2).toStdString())) out.append({int(row.integer(0)), row.text(1), row.text(2)});
    return out;
}

bool StoredQueries::has(const QString& name) const {
    return cn_.value("select count(*) from SR_Cx where typeid=? and username=? and cx_name=?",
                     {category_, user_, name.trimmed()})
               .toInt() > 0;
}

void StoredQueries::save(const QString& name, const QString& query) {
    // Names are trimmed here as in has(), so " a " replaces "a" instead of standing beside it. A
    // new id is the highest of the whole table plus one, not of this user's rows, and 1 when the
    // table is empty.
    ado::Transaction transaction(cn_);
    if (has(name))
        cn_.Execute("update SR_Cx set cx_result=? where typeid=? and username=? and cx_name=?",
                    {query, category_, user_, name.trimmed()});
    else
        cn_.Execute(
            "insert into SR_Cx(cx_mainid,cx_name,typeid,username,cx_result) select isnull(max(cx_mainid),0)+1,?,?,?,? "
            "from SR_Cx",
            {name.trimmed(), category_, user_, query});
    transaction.commit();
}

// The user name must match as well, so the id of somebody else's query deletes nothing.
void StoredQueries::remove(int id) {
    cn_.Execute("delete from SR_Cx where cx_mainid=? and username=?", {id, user_});
}

}  // namespace queries
