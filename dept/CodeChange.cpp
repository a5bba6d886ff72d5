/*
 * Turns a planned recoding or merging of organisation nodes into SQL updates of the tables and
 * texts that hold their codes. move and merge touch no database: they collect places_, old code
 * beside new one, with byCode_ as the index into it. prepare checks the new codes against the old
 * structure, then writes the places to #Places and the persons who change their unit to #Moved.
 * apply joins these tables in whichever database is the connection's default, and finish drops
 * them. So the order is move or merge, prepare, apply once per database, finish, on one
 * connection, since # tables belong to it.
 */
#include "dept/CodeChange.h"

#include <QRegularExpression>

#include "common/Names.h"
#include "common/Tables.h"

namespace dept {

namespace {

// Texts that name codes. In a right, a merged unit isn't replaced: nobody shall see more than before.
struct TextColumn {
    const char *table, *column;
    bool isList;  // ",01,0101,", else a condition in SQL
    // Matters for conditions, where it keeps a merged code as it is. list drops merged codes
    // whatever stands here.
    bool isRight;
};
constexpr TextColumn textColumns[] = {
    {"SM_User_Privileges", "D_Priv", true, true},
    {"SM_User_Privileges", "D_Priv4", true, true},
    {"SM_User_Privileges", "CONDITION_PRIV", false, true},
    {"GZ_BusinessItem", "LimitExpr", false, false},
    {"sr_send_precept", "Query", false, false},
    {"SR_Cx", "cx_result", false, false},
};

// One node's new code may be another's old one. Where codes are keys, they pass through a marked form.
void recode(ado::Connection& cn, const QString& table, const QString& column, const QString& more = {}) {
    // With 01 to 02 and 02 to 03, the first statement writes ~02 and ~03, and the second cuts the
    // mark off. The columns in more are set in the first, the one that joins p.
    cn.Execute("update " + table + " set " + column + "='~'+p.newCode" + more + " from " + table +
               ",#Places p where " + table + "." + column + "=p.code");
    cn.Execute("update " + table + " set " + column + "=substring(" + column + ",2,20) where left(" + column +
               ",1)='~'");
}

}  // namespace

QStringList treeTables(ado::Connection& cn) {
    // The organisation's own tree stands first and without brackets, the copies look like
    // [dep_NAME]. Callers compare with these forms and cut the name out of them.
    QStringList out{"sr_department"};
    // dep[_] asks for a real underscore, which would otherwise stand for any character.
    for (const ado::Row row :
         cn.Execute("select name from sysobjects where xtype='U' and name like 'dep[_]%' order by name"))
        out << common::bracketed(row.text(0));
    return out;
}

QVector<CodeColumn> codeColumns(ado::Connection& cn) {
    // DptID isn't among the column names spelled out in the query, so it's put in by hand.
    QVector<CodeColumn> out{{"GZ_InitPD", "DptID", false}};
    // A table counts as one of persons when it has a column A0100. Names come back in brackets and
    // columns in upper case; comparisons with [B0110] and [E0122] rely on that.
    for (const ado::Row row : cn.Execute("select o.name tableName,c.name columnName,case when o.id in(select "
                                         "id from syscolumns where name='A0100') then 1 else 0 end ofPersons "
                                         "from sysobjects o,syscolumns c where c.id=o.id and o.xtype='U' and "
                                         "(c.name in('B0110','E0122','M9021') or "
                                         "c.name in(select FieldName from sr_sourceitem where CodeId "
                                         "in('UN','UM','U1','U2'))) order by o.name,c.name"))
        out << CodeColumn{common::bracketed(row.text("tableName")),
                          common::bracketed(row.text("columnName").toUpper()), row.integer("ofPersons") == 1};
    return out;
}

// ",01,0101," without 0101 gives ",01,", and without both codes ",". A blank text is returned
// untouched, so a right to everything isn't narrowed here.
QString withoutCodes(const QString& list, const QStringList& codes) {
    if (list.trimmed().isEmpty()) return list;
    QStringList kept;
    for (const QString& code : common::listEntries(list))
        if (!codes.contains(code)) kept << code;
    return kept.isEmpty() ? "," : "," + kept.join(',') + ",";
}

// Codes in the subtree begin with the code of its top, so the front part is swapped and the rest
// kept: moving 0101 to 0203 turns 010105 into 020305. The levels shift by the same rise
// throughout.
void CodeChange::move(const QString& code, const QString& newCode, const QString& newParent) {
    const int rise = before_.node(newParent).level + 1 - before_.node(code).level;
    for (const QString& each : before_.subtree(code)) {
        const Node& node = before_.node(each);
        Place place{each, newCode + each.mid(code.size()), newParent, node.level + rise, before_.unitOf(each),
                    {},   node.kind == Kind::Unit,         false};
        // Below the top, the parent's code is changed in the same way as the node's own.
        if (each != code) place.parent = newCode + node.parent.mid(code.size());
        // A unit is its own unit. The top of the subtree takes the unit of its new parent, and a
        // deeper node that of its parent's place, which must already be in places_; hence subtree
        // has to give parents first.
        if (place.isUnit)
            place.newUnit = place.newCode;
        else
            place.newUnit = each == code ? before_.unitOf(newParent) : places_[byCode_[node.parent]].newUnit;
        if (place.newCode.size() > 20)
            throw ado::Error(tsql::Refused, "机构编码不能超过20位，不能移到这里。");
        byCode_.insert(each, places_.size());
        places_ << place;
    }
}

void CodeChange::merge(const QString& code, const QString& into) {
    // Parent and level stay empty: once its row is gone from the trees, the node meets no join
    // there. isUnit is that of the target, so persons of a department merged into a unit end up
    // without a department.
    byCode_.insert(code, places_.size());
    places_ << Place{
        code, into, "", 0, before_.unitOf(code), before_.unitOf(into), before_.node(into).kind == Kind::Unit,
        true};
}

void CodeChange::prepare(ado::Connection& cn) const {
    cn.Execute(
        "create table #Places(code varchar(20),newCode varchar(20),parent varchar(20),level int,"
        "unit varchar(20),newUnit varchar(20),department varchar(20),merged int,primary key(code))");
    for (const Place& place : places_) {
        // A new code may already be in use if its holder gives it up in this same change, as when
        // 01 becomes 02 and 02 becomes 03. A merged node takes over an existing code on purpose.
        if (!place.merged && before_.has(place.newCode) && !byCode_.contains(place.newCode))
            throw ado::Error(tsql::Refused, "新编码“" + place.newCode + "”与现有编码冲突。");
        // department is null when the new node is a unit; apply writes it to E0122.
        cn.Execute("insert into #Places values(?,?,?,?,?,?,?,?)",
                   {place.code, place.newCode, place.parent, place.level, place.unit, place.newUnit,
                    place.isUnit ? QVariant() : QVariant(place.newCode), place.merged ? 1 : 0});
    }
    // Departments that change their unit take their persons along.
    cn.Execute(
        "create table #Moved(category varchar(4),person varchar(50),newUnit varchar(20),"
        "primary key(category,person))");
    for (const ado::Row row :
         cn.Execute("select typeid from sr_builtitem where setid='A001' and fieldname='E0122'")) {
        const QString main = common::SetTable("A001", row.text(0)).name();
        // A person is keyed by the old unit code followed by A0100. Units that stand in #Places
        // themselves are left out, because apply changes B0110 for their persons through #Places.
        cn.Execute("insert into #Moved select ?,a.B0110+a.A0100,p.newUnit from " + main +
                       " a,#Places p where a.E0122=p.code and a.B0110=p.unit and p.unit<>p.newUnit and "
                       "p.unit not in(select code from #Places)",
                   {row.text(0).trimmed()});
    }
}

void CodeChange::apply(ado::Connection& cn) const {
    // Children need no separate pass for pptr: the nodes below a moved one have places of their
    // own.
    for (const QString& tree : treeTables(cn)) recode(cn, tree, "code", ",pptr=p.parent,codelevel=p.level");
    QStringList moving;
    // The bracket makes these match the last five characters of a bracketed table name, such as
    // ABCD] from [A001ABCD].
    for (const ado::Row row : cn.Execute("select distinct category from #Moved")) moving << row.text(0) + "]";
    for (const CodeColumn& each : codeColumns(cn)) {
        const QString column = each.table + "." + each.column, category = each.table.right(5).toUpper();
        // The key in #Moved contains the old unit, so this must run while B0110 still holds it.
        if (each.ofPersons && each.column == "[B0110]" && moving.contains(category))
            cn.Execute("update " + each.table + " set B0110=m.newUnit from " + each.table +
                           ",#Moved m where " + each.table + ".B0110+" + each.table +
                           ".A0100=m.person and m.category=?",
                       {category.left(4)});
        // Tables without persons get the marked form. For the others one statement does: code is
        // unique in #Places, so a row is changed at most once by it.
        if (!each.ofPersons) {
            recode(cn, each.table, each.column);
            continue;
        }
        const QString value = each.column == "[E0122]" ? "department" : "newCode";
        cn.Execute("update " + each.table + " set " + each.column + "=p." + value + " from " + each.table +
                   ",#Places p where " + column + "=p.code");
    }
    changeTexts(cn);
}

void CodeChange::finish(ado::Connection& cn) const {
    // Temporary tables stay as long as the connection; left there, they would make the next
    // prepare fail at create table.
    cn.Execute("drop table #Moved");
    cn.Execute("drop table #Places");
}

// Codes outside the change come back as they are, and so do merged ones unless withMerged is set.
QString CodeChange::renamed(const QString& code, bool withMerged) const {
    const auto found = byCode_.constFind(code);
    if (found == byCode_.constEnd() || (places_[*found].merged && !withMerged)) return code;
    return places_[*found].newCode;
}

QString CodeChange::list(const QString& codes) const {
    QStringList out, gone;
    for (const QString& code : common::listEntries(codes)) {
        // Merged codes pass unchanged here so that withoutCodes can find them: with 0101 merged
        // into 0102 and its child 010101 now 010201, ",0101,010101," becomes ",010201,".
        out << renamed(code, false);
        if (byCode_.contains(code) && places_[byCode_[code]].merged) gone << code;
    }
    return codes.trimmed().isEmpty() ? codes : withoutCodes("," + out.join(',') + ",", gone);
}

// Codes that a condition compares with a unit, department or post: B0110 like '0101%', E0122
// in('010101','010102').
QString CodeChange::condition(const QString& sql, bool withMerged) const {
    // Matches a column, perhaps with its closing bracket, an operator and the literals after it,
    // so that equal digits elsewhere in the text stay untouched.
    static const QRegularExpression comparison(
        R"(\b(?:B0110|E0122|M9021)\]?\s*(?:=|<>|(?:not\s+)?(?:like|in)\b)\s*\(?\s*(?:'[^']*'[\s,]*)+)",
        QRegularExpression::CaseInsensitiveOption);
    // The code is captured without a % at its end, so '0101%' is looked up as 0101.
    static const QRegularExpression literal("'([^'%]*)(%?)'");
    QString out;
    qsizetype done = 0;
    for (auto found = comparison.globalMatch(sql); found.hasNext();) {
        const QRegularExpressionMatch part = found.next();
        for (auto codes = literal.globalMatch(part.captured()); codes.hasNext();) {
            const QRegularExpressionMatch code = codes.next();
            const qsizetype at = part.capturedStart() + code.capturedStart(1);
            // Copies the text since the last replacement, then the new code; the closing quote and
            // % come with the next piece. Positions refer to the old sql, so a longer code doesn't
            // shift them.
            out += sql.mid(done, at - done) + renamed(code.captured(1), withMerged);
            done = at + code.capturedLength(1);
        }
    }
    return out + sql.mid(done);
}

void CodeChange::changeTexts(ado::Connection& cn) const {
    for (const TextColumn& each : textColumns) {
        const QString table = each.table, column = each.column;
        // A database without the column is passed over instead of failing at the select.
        if (!common::hasColumn(cn, table, column)) continue;
        for (const ado::Row row : cn.Execute("select distinct " + column + " from " + table +
                                             " where isnull(" + column + ",'')<>''")) {
            const QString text = row.text(0),
                          changed = each.isList ? list(text) : condition(text, !each.isRight);
            // The mark keeps a new text from being taken for the old text of a later row and
            // changed twice. It's cut off once the column is done.
            if (changed != text)
                cn.Execute("update " + table + " set " + column + "=? where " + column + "=?",
                           {"~" + changed, text});
        }
        cn.Execute("update " + table + " set " + column + "=substring(" + column + ",2,len(" + column +
                   ")) where left(" + column + ",1)='~'");
    }
}

}  // namespace dept
