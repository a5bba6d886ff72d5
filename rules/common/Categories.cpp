/*
 * Reads which categories and sets the office has built, what they are called, and which of them a
 * user may see. The queries narrow the rows by what the database stores, and the rights are then
 * tested row by row here, for categories as well as for the sets of a viewer. The functions after
 * shownSets take no rights and answer with everything stored. Texts are trimmed on their way out.
 */
#include "common/Categories.h"

#include <algorithm>

namespace common {

namespace {

// A null typeidtype goes through isnull, since "null not in (...)" would drop the row.
std::vector<Category> categories(ado::Connection& cn, const QString& mainSet, const Rights& rights) {
    std::vector<Category> out;
    for (
        const ado::Row row : cn.Execute(
            "select typeid,description,typecodeid,typeidtype from sr_unittype where isnull(typeidtype,'') "
            "not in ('2','4') and typeid in (select typeid from sr_builtcollect where setid=?) order by typeid",
            {mainSet}))
        if (rights.TYPE_PRIV.has(row.text(0)))
            out.push_back({row.text(0).trimmed(), row.text(1).trimmed(), row.text(2).trimmed(),
                           row.text(3).trimmed() == "3"});
    return out;
}

}  // namespace

std::vector<Category> personCategories(ado::Connection& cn, const Rights& rights) {
    return categories(cn, "A001", rights);
}

std::vector<Category> unitCategories(ado::Connection& cn, const Rights& rights) {
    return categories(cn, "B001", rights);
}

QString categoryName(ado::Connection& cn, const QString& category) {
    return cn.value("select description from sr_unittype where typeid=?", {category}).toString().trimmed();
}

std::vector<NamedSet> shownSets(const Viewer& viewer, SetUse use) {
    // Position in the string systemused whose '1' admits a set. The query of wages comes first, so
    // it looks at position 5 for units too.
    const int mark = use == SetUse::WageQuery ? 5 : viewer.isForUnits() ? 4 : 3;
    std::vector<NamedSet> out;
    for (const ado::Row row : viewer.Cn->Execute(
             "select setid,description from sr_builtcollect where typeid=? and left(setid,1)=? and "
             "substring(systemused,?,1)='1' and isnull(description,'')<>'' order by ordersame,setid",
             {viewer.TypeID, viewer.isForUnits() ? "B" : "A", mark}))
        if (viewer.rights.T_Priv.has(row.text(0)))
            out.push_back({row.text(0).trimmed(), row.text(1).trimmed()});
    // Stable, so that the other sets keep the order of ordersame and setid.
    std::ranges::stable_partition(out, &NamedSet::isMain);
    return out;
}

namespace {

QStringList texts(const ado::Recordset& rows) {
    QStringList out;
    for (const ado::Row row : rows) out << row.text(0).trimmed();
    return out;
}

}  // namespace

QStringList categoriesWith(ado::Connection& cn, const QString& set) {
    return texts(cn.Execute("select typeid from sr_builtcollect where setid=? order by typeid", {set}));
}

QStringList allSets(ado::Connection& cn, const QString& category) {
    // Categories whose id begins with C or c have sets in B, the others in A.
    return texts(
        cn.Execute("select setid from sr_builtcollect where typeid=? and left(setid,1)=? order by setid",
                   {category, category.startsWith('C', Qt::CaseInsensitive) ? "B" : "A"}));
}

QString setName(ado::Connection& cn, const QString& set) {
    return cn.value("select description from sr_sourcecollect where setid=?", {set}).toString().trimmed();
}

}  // namespace common
