/*
 * Turns the rows of SM_User_Privileges into what a user may see and change. Rights::read fetches
 * the rows of the user and of the user's groups and merges them column by column into Granted
 * sets, while units and condition stay paired in a PersonGrant. Rights::clause then joins these
 * pairs with "or" into an SQL condition. No row at all means no rights, but rows that all leave a
 * column NULL mean no limit there, so the two cases have to be told apart before merging.
 */
#include "common/Rights.h"

#include <algorithm>

#include "common/Databases.h"
#include "common/Refuse.h"
#include "common/Tables.h"

namespace common {

namespace {

bool isFree(const QString& text) {
    return text.trimmed().isEmpty() || text.trimmed().compare("TRUE", Qt::CaseInsensitive) == 0;
}

// The rows add to each other. NULL says nothing; when no row says anything, nobody meant to limit.
Granted together(const ado::Recordset& rows, const char* kind) {
    Granted out;
    bool isSaid = false;
    for (const ado::Row row : rows) {
        if (row.isNull(kind)) continue;
        isSaid = true;
        // An empty text or "TRUE" in a single row opens the whole column, whatever the other rows
        // list.
        out.add(Granted::of(row.text(kind)));
    }
    return isSaid ? out : Granted::everything();
}

// A row that names no units has its condition hold in those that the others name.
QVector<PersonGrant> personGrants(const ado::Recordset& rows) {
    // The rows (D_Priv "01", no condition) and (NULL, condition c) give the grants {01} and {01,
    // c}. Were the first row missing, c would hold in all units.
    const Granted named = together(rows, "D_Priv");
    QVector<PersonGrant> out;
    for (const ado::Row row : rows) {
        const QString condition = row.text("CONDITION_PRIV").trimmed();
        if (row.isNull("D_Priv") && condition.isEmpty()) continue;
        out.append({row.isNull("D_Priv") ? named : Granted::of(row.text("D_Priv")),
                    isFree(condition) ? QString() : condition});
    }
    return out.isEmpty() ? QVector<PersonGrant>{{Granted::everything(), {}}} : out;
}

// His own and those of his groups.
QString rowsOfUser(ado::Connection& cn) {
    const QString place = placeOfRights(cn);
    return "from " + place +
           "SM_User_Privileges where UserName=? or UserName in (select UserGroup_Name from " + place +
           "SM_UserGroup where UserName=?)";
}

bool isAdministrator(const QString& user) {
    return user.trimmed().compare("SA", Qt::CaseInsensitive) == 0;
}

QString clauseOf(const PersonGrant& grant, const SetTable& main) {
    const bool isOfPersons = main.set().startsWith('A');
    QStringList parts;
    if (!grant.units.isEverything()) {
        QStringList codes;
        for (const QString& code : grant.units.names()) codes << quoted(code);
        // A grant that names no unit matches nobody; an empty "in ()" would be invalid SQL.
        if (codes.isEmpty()) return "1=0";
        const QString list = " in (" + codes.join(',') + ")", unit = main.name() + ".B0110" + list;
        parts << (isOfPersons ? "(" + unit + " or " + main.name() + ".E0122" + list + ")" : unit);
    }
    // For unit sets the condition is left out, since it speaks of persons.
    if (isOfPersons && !grant.condition.isEmpty())
        parts << "(" + withMainSet(grant.condition, main.name()) + ")";
    return parts.join(" and ");
}

}  // namespace

Granted::Granted(const QStringList& names) {
    // Kept trimmed and in capitals, the form in which has() looks a name up.
    for (const QString& name : names)
        if (!name.trimmed().isEmpty()) names_ << name.trimmed().toUpper();
}

Granted Granted::everything() {
    Granted out;
    out.everything_ = true;
    return out;
}

Granted Granted::of(const QString& text) {
    if (isFree(text)) return everything();
    return listEntries(QString(text).remove('(').remove(')').remove('\''));
}

bool Granted::hasAny(const QString& prefix) const {
    return everything_ || std::ranges::any_of(names_, [start = prefix.toUpper()](const QString& name) {
               return name.startsWith(start);
           });
}

QStringList Granted::names() const {
    // A QSet has no fixed order; sorted, equal rights give equal SQL.
    QStringList out = names_.values();
    out.sort();
    return out;
}

void Granted::add(const Granted& other) {
    everything_ = everything_ || other.everything_;
    names_ += other.names_;
}

Rights Rights::everything() {
    const Granted all = Granted::everything();
    // By position: one value for each Granted in the order of the struct, then D_Priv; DEP_TREE
    // keeps its default.
    return {all, all, all, all, all, all, all, all, {{all, {}}}};
}

Rights Rights::read(ado::Connection& cn, const QString& user) {
    if (isAdministrator(user)) return everything();
    Rights out;
    if (const QString tree = "dep_" + user.trimmed(); hasTable(cn, tree)) out.DEP_TREE = tree;
    const ado::Recordset rows = cn.Execute("select * " + rowsOfUser(cn), {user, user});
    // Has to come before together(), which takes an absence of rows for no limit.
    if (rows.RecordCount() == 0) return out;
    // OperPriv doesn't go through Granted::of: an empty text opens no function here.
    for (const ado::Row row : rows) out.OperPriv.add(listEntries(row.text("OperPriv")));
    out.TYPE_PRIV = together(rows, "TYPE_PRIV");
    out.T_Priv = together(rows, "T_Priv");
    out.T_Priv2 = together(rows, "T_Priv2");
    out.T_Priv3 = together(rows, "T_Priv3");
    out.T_Priv4 = together(rows, "T_Priv4");
    out.F_Priv = together(rows, "F_Priv");
    out.F_Priv2 = together(rows, "F_Priv2");
    out.D_Priv = personGrants(rows);
    return out;
}

// The unit stands in every set without being one of its fields: whoever sees a person sees it.
bool Rights::seesField(const QString& set, const QString& field) const {
    return field.compare("B0110", Qt::CaseInsensitive) == 0 || F_Priv.has(set + "." + field) ||
           F_Priv.has(field);
}

bool Rights::changesField(const QString& set, const QString& field) const {
    // No exception for B0110 here: to see the unit isn't to change it.
    return F_Priv2.has(set + "." + field) || F_Priv2.has(field);
}

void Rights::requireWages() const {
    for (const char* set : {"A055", "A058"})
        if (!T_Priv.has(set)) refuse("您没有查看工资变动的权限。");
}

Granted Rights::units() const {
    Granted out;
    // The conditions are lost here, so the result can't replace clause() for choosing persons.
    for (const PersonGrant& grant : D_Priv) out.add(grant.units);
    return out;
}

std::vector<Granted> unitsOf(ado::Connection& cn, const QStringList& users) {
    std::vector<QVariantList> asked;
    for (const QString& user : users) asked.push_back({user, user});
    // CONDITION_PRIV isn't needed: a row with only a condition borrows the units of the others.
    const std::vector<ado::Recordset> found = cn.ExecuteEach("select D_Priv " + rowsOfUser(cn), asked);
    QHash<QStringList, Granted> known;  // long lists, and many users have the same
    std::vector<Granted> out;
    for (size_t i = 0; i < found.size(); ++i) {
        QStringList texts;
        // The "=" keeps an empty text, which covers everything, apart from NULL, which says
        // nothing.
        for (const ado::Row row : found[i]) texts << (row.isNull(0) ? QString() : "=" + row.text(0));
        if (!known.contains(texts)) known[texts] = texts.isEmpty() ? Granted() : together(found[i], "D_Priv");
        out.push_back(isAdministrator(users[qsizetype(i)]) ? Granted::everything() : known[texts]);
    }
    return out;
}

QString Rights::clause(const SetTable& main) const {
    QStringList grants;
    for (const PersonGrant& grant : D_Priv) {
        const QString clause = clauseOf(grant, main);
        // One grant without a restriction frees the whole, as they are joined by "or".
        if (clause.isEmpty()) return {};
        grants << "(" + clause + ")";
    }
    return grants.isEmpty() ? QString("(1=0)") : "(" + grants.join(" or ") + ")";
}

}  // namespace common
