/*
 * Gives nodes of the organisation new codes wherever the database names them. move, merge and
 * revoke only plan, filling places_; prepare checks the plan, writes it to #Places and works out
 * in #Moved which persons change their unit. apply, applyToTrees and changeConditions then carry
 * it to records, trees and stored conditions. They need prepare first, on the same connection,
 * because the temporary tables belong to it. before_ is the structure before the change and
 * answers questions about old codes throughout.
 */
#include "dept/CodeChange.h"

#include "ado/Turn.h"
#include "common/Names.h"
#include "common/Refuse.h"
#include "common/Tables.h"
#include "dept/Grants.h"
#include "persons/FormerUnits.h"

namespace dept {

namespace {

constexpr auto nowhere = "-";  // no node has such a code

// Columns of codes, wherever they stand.
const QString codeFields =
    "(select 'B0110' name union select 'E0122' union select 'M9021' union select FieldName from "
    "sr_sourceitem where CodeId in('UN','UM','U1','U2'))";

// Of the current database's tables, without views: their columns that meet a condition, table by table. With
// "distinct" the names of the tables are computed once and not for each column.
QMap<QString, QStringList> columnsWhere(ado::Connection& cn, const QString& condition) {
    // The condition is put in brackets, so it may hold an "or" without losing the tie between
    // table and column.
    QMap<QString, QStringList> out;
    for (const ado::Row row :
         cn.Execute("select o.name,c.name from (select distinct id,name from sysobjects where xtype='U') o,"
                    "syscolumns c where c.id=o.id and (" +
                    condition + ") order by o.name,c.name"))
        out[row.text(0)] << row.text(1);
    return out;
}

// Most tables have an index by unit: only the rows between the first and the last of the codes are read.
void setPlaces(ado::Connection& cn, const QString& table, const QString& column, const QString& values,
               const QVariantList& ends) {
    // The bounds serve speed alone: the join on #Places picks the rows, so ends must span all
    // codes in it.
    cn.Execute("update " + table + " set " + values + " from " + table + ",#Places p where " + table + "." +
                   column + "=p.code and " + table + "." + column + " between ? and ?",
               ends);
}

// Where a text that names codes stands, as it's told: it may have several owners. Others go by their table
// and column.
QStringList placesOf(ado::Connection& cn, const QString& table, const QString& column, const QVariant& text) {
    const struct {
        const char *table, *name, *caption;
    } known[] = {{"SM_User_Privileges", "UserName", "用户“%1”的人员范围"},
                 {"GZ_BusinessItem", "BIName", "业务“%1”的人员范围"},
                 {"sr_send_precept", "sendname", "发送方案“%1”"},
                 {"SR_Cx", "isnull(cx_name,cast(cx_mainid as varchar(10)))", "保存的查询“%1”"},
                 {"ST_Formula", "FormulaName", "公式“%1”"},
                 {"ST_Main", "stmName", "标准“%1”"},
                 {"mb_basicinfo", "mb_hzname", "模板“%1”"},
                 {"rpt_gridfile", "(select description from rpt_class where rptcode=tabid)", "报表“%1”"}};
    QStringList out;
    // For the known tables the text is looked up again, since every owner of an identical text is
    // to be named.
    for (const auto& each : known)
        if (table.compare(each.table, Qt::CaseInsensitive) == 0)
            for (const ado::Row row :
                 cn.Execute(QString("select %1 from %2 where %3=? order by 1").arg(each.name, table, column),
                            {text}))
                out << QString(each.caption).arg(row.text(0).trimmed());
    return out.isEmpty() ? QStringList(table + "." + column) : out;
}

// As trees store it; nothing: as before.
QVariant orderOf(const CodeChange::Place& place) {
    // Null lets isnull in recodeTree keep the old flag.
    return place.order > 0 ? QVariant(QString::number(place.order)) : QVariant();
}

}  // namespace

QStringList treeTables(ado::Connection& cn) {
    QStringList out{"sr_department"};
    // The brackets take the underscore literally; in like it would stand for any character.
    for (const ado::Row row :
         cn.Execute("select name from sysobjects where xtype='U' and name like 'dep[_]%' order by name"))
        out << common::bracketed(row.text(0));
    return out;
}

void listCodes(ado::Connection& cn, const QStringList& codes) {
    cn.Execute(
        "if object_id('tempdb..#Codes') is null create table #Codes(code varchar(20),place int,primary key(code))");
    cn.Execute("delete from #Codes");
    QSet<QString> listed;
    std::vector<QVariantList> rows;
    // code is the primary key, so repeats are left out, and place counts only what is listed: A,
    // B, A, C give 0, 1 and 2. Each call replaces the list before.
    for (const QString& code : codes) {
        if (listed.contains(code)) continue;
        rows.push_back({code, int(listed.size())});
        listed << code;
    }
    cn.WriteRows("insert into #Codes values(?,?)", rows);
}

QVector<CodeColumn> codeColumns(ado::Connection& cn) {
    QVector<CodeColumn> out{{"GZ_InitPD", "DptID", false}};
    // A0100 is asked for only to tell tables with persons; the loop drops it again.
    const auto tables = columnsWhere(cn, "c.name='A0100' or c.name in" + codeFields);
    for (const auto& [table, columns] : tables.asKeyValueRange()) {
        const bool ofPersons = columns.contains("A0100", Qt::CaseInsensitive);
        for (const QString& column : columns)
            if (column.compare("A0100", Qt::CaseInsensitive) != 0)
                out << CodeColumn{common::bracketed(table), common::bracketed(column.toUpper()), ofPersons};
    }
    return out;
}

void requireUnknown(const Structure& structure, const QString& code, const QString& self) {
    if (structure.isOfAnother(code, self))
        common::refuse(
            "编码“" + code +
            "”刚才还是另一个机构的，其他打开的程序会把它们弄混。请使用别的编码，或者等其他程序（也包括其他用户的）都关闭后再做。");
}

void CodeChange::add(const Place& place) {
    // An index and not a pointer, because places_ may move its elements when it grows. For the
    // same reason, what find returns holds only until the next add.
    byCode_.insert(place.code, places_.size());
    places_ << place;
}

const CodeChange::Place* CodeChange::find(const QString& code) const {
    const auto found = byCode_.constFind(code);
    return found == byCode_.constEnd() ? nullptr : &places_[*found];
}

void CodeChange::move(const QString& code, const QString& newCode, const QString& newParent, int order) {
    // All nodes below shift by the same number of levels: a node of level 3 put under one of level
    // 1 gives 1 + 1 - 3, so -1.
    const int rise = before_.node(newParent).level + 1 - before_.node(code).level;
    const QString above = before_.unitOf(before_.node(code).parent);
    comesElsewhere_ |= newParent != before_.node(code).parent;
    ++tops_;
    // Parents have to come before their children here, since a department further down looks up
    // the new unit of its parent with find.
    for (const QString& each : before_.subtree(code)) {
        const Node& node = before_.node(each);
        // Codes below begin with the code of the node, so their rest is kept: with 0102 becoming
        // 0305, 010203 becomes 030503.
        Place place{each, newCode + each.mid(code.size()), newParent, node.level + rise, before_.unitOf(each),
                    {},   node.kind == Kind::Unit,         Moved};
        if (above != before_.unitOf(newParent)) place.left = above;
        if (each == code)
            place.order = order;
        else
            place.parent = newCode + node.parent.mid(code.size());
        if (place.isUnit)
            place.newUnit = place.newCode;
        else
            place.newUnit = each == code ? before_.unitOf(newParent) : find(node.parent)->newUnit;
        if (place.newCode.size() > 20) throw std::runtime_error("机构编码不能超过20位，不能移到这里。");
        add(place);
    }
}

void CodeChange::merge(const QString& code, const QString& into) {
    // Only the node itself gets a place; what lies below it isn't touched by this call.
    ++tops_;
    add({code, into, "", 0, before_.unitOf(code), before_.unitOf(into), before_.node(into).kind == Kind::Unit,
         Merged});
}

void CodeChange::revoke(const QString& code) {
    // tops_ stays as it is, so isOneRange_ is false for a mere revocation. Code and unit both
    // become one that no node has.
    for (const QString& each : before_.subtree(code))
        add({each, nowhere, "", 0, before_.unitOf(each), nowhere, false, Revoked});
}

void CodeChange::prepare(ado::Connection& cn) {
    cn.Execute(
        "if object_id('tempdb..#Places') is null create table #Places(code varchar(20),newCode varchar(20),"
        "parent varchar(20),level int,unit varchar(20),newUnit varchar(20),department varchar(20),"
        "flag varchar(10),primary key(code))");
    cn.Execute("delete from #Places");
    std::vector<QVariantList> rows;
    for (const Place& place : places_) {
        // A code in use passes here if its holder is in the plan too, as when 01 becomes 02 and 02
        // becomes 03.
        if (place.fate == Moved && before_.has(place.newCode) && !find(place.newCode))
            throw std::runtime_error(("新编码“" + place.newCode + "”与现有编码冲突。").toStdString());
        if (place.fate == Moved) requireUnknown(before_, place.newCode, place.code);
        // department is null where the new place is a unit, so persons of a department merged into
        // a unit end up without a department.
        rows.push_back({place.code, place.newCode, place.parent, place.level, place.unit, place.newUnit,
                        place.isUnit ? QVariant() : QVariant(place.newCode), orderOf(place)});
    }
    cn.WriteRows("insert into #Places values(?,?,?,?,?,?,?,?)", rows);
    noteFormerCodes(cn);
    // Taken from the table, so that the bounds follow the database's own sort order, as between
    // does.
    const ado::Recordset ends = cn.Execute("select min(code),max(code) from #Places");
    ends_ = {ends.row().value(0), ends.row().value(1)};
    // Not free means that a new code is still the old one of another place, as with 01 to 02 and
    // 02 to 03. Then one statement after another could change a row twice.
    areFree_ = std::ranges::none_of(
        places_, [this](const Place& place) { return place.newCode != place.code && find(place.newCode); });
    const QVariant between = cn.value("select count(*) from sr_department where code between ? and ?", ends_);
    // Holds if the plan has one top and no other node lies between the bounds; recodeTree can then
    // compute the codes instead of looking them up.
    isOneRange_ = tops_ == 1 && areFree_ && between.toInt() == places_.size();
    // Persons go with their unit; departments and posts that change theirs take them along.
    cn.Execute(
        "if object_id('tempdb..#Moved') is null create table #Moved(category varchar(4),person varchar(50),"
        "newUnit varchar(20),primary key(category,person))");
    cn.Execute("delete from #Moved");
    for (const ado::Row row :
         cn.Execute("select typeid from sr_builtitem where setid='A001' and fieldname='E0122'")) {
        const common::SetTable main("A001", row.text(0));
        // Units that aren't free are left to the last part of apply, which changes all of them at
        // once.
        if (areFree_)
            cn.Execute("insert into #Moved select ?,a.B0110+a.A0100,p.newUnit from " + main.name() +
                           " a,#Places p where a.B0110=p.code",
                       {main.category()});
        const bool posts = common::hasColumn(cn, main.name(), "M9021");
        // Persons whose unit is itself in #Places are left out here: the insert above or the last
        // part of apply deals with them, and the key allows a person once per category. Without a
        // department the post tells where a person belongs.
        cn.Execute("insert into #Moved select ?,a.B0110+a.A0100,p.newUnit from " + main.name() +
                       " a,#Places p where " +
                       (posts ? "case when isnull(a.E0122,'')='' then a.M9021 else a.E0122 end" : "a.E0122") +
                       "=p.code and a.B0110=p.unit and p.unit<>p.newUnit and a.B0110 in(select unit from "
                       "#Places where unit<>newUnit and unit not in(select code from #Places))",
                   {main.category()});
        persons::noteFormerUnits(cn, "select A0100,B0110 from " + main.name() +
                                         " where B0110 in(select code from #Places) or B0110+A0100 in(select "
                                         "person from #Moved where category='" +
                                         main.category() + "')");
    }
}

// A merged node has no holder: what is typed for it mustn't be written into the other one.
void CodeChange::noteFormerCodes(ado::Connection& cn) const {
    const QDateTime now = ado::serverTime();
    // Level 0 marks merged and revoked places, as merge and revoke set it.
    const QString holder = QString("case when p.level=0 then '%1' else p.newCode end").arg(nowhere);
    cn.Execute(
        "delete from GZ_FormerCode where Since<? or Code in(select code from #Places) or Code in(select newCode "
        "from #Places)",
        {now.addDays(-1)});
    // Earlier entries follow along, so one look-up is enough: A held by B becomes A held by C when
    // B turns into C. This runs before the insert, or with 01 to 02 and 02 to 03 the new entry for
    // 01 would be carried on to 03.
    cn.Execute("update GZ_FormerCode set Holder=" + holder +
               " from GZ_FormerCode,#Places p where Holder=p.code");
    cn.Execute("insert into GZ_FormerCode(Code,Holder,Since) select p.code," + holder +
                   ",? from #Places p where p.code not in(select newCode from #Places)",
               {now});
}

// Where codes are keys, new ones that others still have pass through a marked form.
void CodeChange::recode(ado::Connection& cn, const QString& table, const QString& column,
                        const QString& more) const {
    // more goes into the first statement, the only one that knows p. The second one just takes the
    // mark off.
    setPlaces(cn, table, column, column + "=" + (areFree_ ? "" : "'~'+") + "p.newCode" + more, ends_);
    if (!areFree_)
        cn.Execute("update " + table + " set " + column + "=substring(" + column + ",2,20) where left(" +
                   column + ",1)='~'");
}

// Everybody has a tree. Where one node moves with all below it, new values follow from the old ones, which is
// quicker than a look-up for each code. Several nodes would need several statements, which is slower.
void CodeChange::recodeTree(ado::Connection& cn, const QString& tree, bool isAllowed) const {
    // Rights are written only if a node gets another parent; else each tree keeps its own.
    const QString coloured = comesElsewhere_ ? QString(",privilege='%1'").arg(int(isAllowed)) : QString();
    if (!isOneRange_)
        return recode(cn, tree, "code",
                      ",pptr=p.parent,codelevel=p.level,flag=isnull(p.flag," + tree + ".flag)" + coloured);
    const Place& top = places_.first();
    const int rest = int(top.code.size()) + 1;
    // All expressions read the row as it was, so code=? still means the old code. With 0102
    // becoming 0305 rest is 5: 010203 keeps 03 and becomes 030503, and its parent 0102 becomes
    // 0305.
    cn.Execute(
        "update " + tree +
            " set code=?+substring(code,?,20),pptr=case when code=? then ? else ?+substring(pptr,?,20) "
            "end,codelevel=codelevel+?,flag=case when code=? then isnull(?,flag) else flag end" +
            coloured + " where code between ? and ?",
        {top.newCode, rest, top.code, top.parent, top.newCode, rest, top.level - before_.node(top.code).level,
         top.code, orderOf(top), ends_[0], ends_[1]});
}

void CodeChange::apply(ado::Connection& cn) const {
    recodeTree(cn, "sr_department", true);
    const QVector<CodeColumn> columns = codeColumns(cn);
    QVector<CodeColumn> units, others;  // nearly all of the work are the units of persons' records
    for (const CodeColumn& each : columns)
        (each.ofPersons && each.column == "[B0110]" ? units : others) << each;
    ado::asPart(0, 0.1, [&] {
        // #Moved was filled in prepare, so changing departments before units doesn't lose who
        // moves.
        for (const CodeColumn& each : std::as_const(others)) {
            const auto part = ado::Turn::Part::of(others, each, ado::Turn::Part::OneStatement);
            if (each.ofPersons)
                setPlaces(cn, each.table, each.column,
                          each.column + "=p." + (each.column == "[E0122]" ? "department" : "newCode"), ends_);
            else
                recode(cn, each.table, each.column);
        }
    });
    movePersons(cn, units);
    // What is left are records without a person. But where a new code is the old one of another place, a
    // record could change twice: there all units change here, at once.
    const ado::Turn::Part rest(0.95, 1);
    for (const CodeColumn& each : std::as_const(units)) {
        const auto part = ado::Turn::Part::of(units, each);
        setPlaces(cn, each.table, each.column, "[B0110]=p.newCode", ends_);
    }
}

// Some at a time: their records lie together, and the bar moves evenly also where most belong to one unit.
void CodeChange::movePersons(ado::Connection& cn, const QVector<CodeColumn>& units) const {
    constexpr int most = 2000;
    const ado::Turn::Part all(0.1, 0.95);
    const ado::Recordset persons = cn.Execute("select distinct person from #Moved order by person");
    const int count = persons.RecordCount();
    for (int first = 0; first < count; first += most) {
        // With 4500 persons the portions are 0 to 1999, 2000 to 3999 and 4000 to 4499. As the list
        // is sorted by person, the first and the last key bound each portion.
        const int last = std::min(first + most, count) - 1;
        const ado::Turn::Part portion(double(first) / count, double(last + 1) / count);
        for (const CodeColumn& each : units) {
            const auto part = ado::Turn::Part::of(units, each);
            // The category is read from the end of the bracketed table name: [A007A001] gives
            // A001.
            cn.Execute(
                "update " + each.table + " set B0110=m.newUnit from " + each.table + ",#Moved m where " +
                    each.table + ".B0110+" + each.table +
                    ".A0100=m.person and m.category=? and m.person between ? and ?",
                {each.table.chopped(1).right(4), persons.at(first).value(0), persons.at(last).value(0)});
        }
    }
}

void CodeChange::applyToTrees(ado::Connection& cn) const {
    // The first place speaks for all, so a plan must not mix revocations with moves or merges.
    if (places_.isEmpty() || places_.first().fate == Revoked) return;
    for (auto&& [allowed, trees] : treesByUnits(cn)) {
        trees.removeOne("sr_department");
        QStringList closed;
        for (const Place& place : places_)
            if (!allowed.has(place.newCode)) closed << place.newCode;
        // When nodes come elsewhere and only some are closed, recodeTree first allows all of them
        // and the statement below takes the closed ones back: of five with two closed, five get 1
        // and two of these then 0. If all are closed, recodeTree writes 0 at once.
        const bool isAllowed = closed.size() < places_.size();
        for (const QString& tree : std::as_const(trees)) recodeTree(cn, tree, isAllowed);
        if (!comesElsewhere_ || !isAllowed || closed.isEmpty()) continue;
        listCodes(cn, closed);
        for (const QString& tree : std::as_const(trees))
            cn.Execute("update " + tree + " set privilege='0' where code in(select code from #Codes)");
    }
}

// No value means that no single code can stand in for the old one; a code outside the plan comes
// back unchanged.
std::optional<QString> CodeChange::replacement(const NamedCode& named, bool isRight) const {
    const Place* place = find(named.code);
    if (!place) {
        // Less than a code may be the beginning of some that change.
        if (named.withBelow && !named.code.isEmpty() && !before_.has(named.code)) return std::nullopt;
        return named.code;
    }
    if (place->fate == Merged) {
        if (isRight && !named.excludes) return nowhere;  // nobody shall see more than before
        // Persons of a department that is gone can't be told from the others of the unit.
        if (place->isUnit && before_.node(place->code).kind != Kind::Unit) return std::nullopt;
    }
    return place->newCode;
}

// Does the comparison hold for the new codes where it held for the old ones?
bool CodeChange::isSettled(ado::Connection& cn, const OtherComparison& comparison) const {
    if (places_.isEmpty() || places_.first().fate == Revoked) return true;
    const auto with = [&](const char* unit, const char* code) {
        return "case when " + QString(comparison.form).replace("{unit}", unit).replace("{code}", code) +
               " then 1 else 0 end";
    };
    if (!comparison.form.isEmpty()) try {
            // The database itself evaluates the comparison for each place, once with the old and
            // once with the new values; a single difference leaves it unsettled.
            return cn.Execute("select top 1 code from #Places where " + with("unit", "code") + "<>" +
                              with("newUnit", "newCode"))
                       .RecordCount() == 0;
        } catch (const ado::Error&) {  // it names other columns too
        }
    // Without a form that can be evaluated the values decide: when 0102 moves, 010203 begins with
    // it and leaves the comparison unsettled.
    return std::none_of(places_.begin(), places_.end(), [&](const Place& place) {
        return std::any_of(comparison.values.begin(), comparison.values.end(), [&](const QString& value) {
            return value.startsWith(place.code) ||
                   (place.unit != place.newUnit && value.startsWith(place.unit));
        });
    });
}

QStringList CodeChange::changeConditions(ado::Connection& cn) const {
    QStringList fields, left;
    for (const ado::Row row : cn.Execute("select * from " + codeFields + " f"))
        fields << row.text(0).trimmed();
    // SuiteInfo holds packed files, and no condition.
    const auto tables =
        columnsWhere(cn,
                     "o.name<>'SuiteInfo' and o.id not in(select id from syscolumns where name='B0110') and "
                     "col_length(o.name,c.name)>=200");
    QVector<std::pair<QString, QString>> texts;
    for (const auto& [table, columns] : tables.asKeyValueRange())
        for (const QString& column : columns) texts << std::pair(table, column);
    for (const auto& [tableName, columnName] : std::as_const(texts)) {
        const QString table = common::bracketed(tableName), column = common::bracketed(columnName);
        const bool isRight = tableName.compare("SM_User_Privileges", Qt::CaseInsensitive) == 0;
        // Only texts that name a code column are read, and equal ones once, since the update
        // reaches all rows with that text.
        const ado::Recordset found =
            cn.Execute("select distinct " + column + " from " + table + " where " + column + " like '%" +
                       fields.join("%' or " + column + " like '%") + "%' order by 1");
        // Forms lie in the database as files.
        const auto stored = [isText = found.columns()[0].type.isText()](const QString& text) {
            return isText ? QVariant(text) : QVariant(text.toUtf8());
        };
        const QString update = "update " + table + " set " + column + "=? where " + column + "=?";
        std::vector<QVariantList> marked, done;  // one text's new form may be another's old one
        for (const ado::Row row : found) {
            const QString text = row.text(0);
            const CodeReader reader{
                [&](const NamedCode& named) { return replacement(named, isRight); },
                [&](const OtherComparison& comparison) {
                    if (isSettled(cn, comparison)) return;
                    const QString told = "：" + QString(comparison.text).remove("#$%&.");
                    // The rows still hold the old text here, as the updates come after the loop,
                    // so placesOf can find the owners.
                    for (const QString& place : placesOf(cn, tableName, columnName, stored(text)))
                        left << place + told;
                }};
            const QString changed = withNewCodes(text, {fields.begin(), fields.end()}, reader);
            if (changed == text) continue;
            marked.push_back({stored("~" + changed), stored(text)});
            done.push_back({stored(changed), stored("~" + changed)});
        }
        // All texts are marked before the second pass: with A to B and B to C, direct updates
        // could turn A into C.
        cn.WriteRows(update, marked);
        cn.WriteRows(update, done);
    }
    return left;
}

}  // namespace dept
