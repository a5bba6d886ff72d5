/*
 * Keeps the chosen persons in a SQL Server table named by TblTemp and reads them back as Person
 * values. fill copies persons from the main set into that table, and the writing methods then
 * change its rows or their Checked marks. Reads from either table end in read, which fixes the
 * column order that personOf relies on. Restrictions travel as pieces of SQL text that conjunction
 * joins, so an empty string means no restriction. Two members carry state between calls: filled_,
 * from which PersonLimit works out a share, and isProposal_, which tells whether the rows are
 * still just those of the last fill.
 */
#include "pickstaff/Selection.h"

#include <QRegularExpression>
#include <cmath>
#include <stdexcept>

#include "ado/Turn.h"
#include "common/PersonKeys.h"
#include "common/Tables.h"

namespace pickstaff {

namespace {

// An SQL expression, not a column: unit and person code joined into one text, which is the single
// column that a key query has to return.
const QString personKey = "B0110+A0100";
// fill copies these whatever the scheme says, and schemeFields leaves them out so that lists don't
// show them twice.
const QStringList fixedFields = {"A0100", "B0110", "E0122", "A0101", "A0107", "ID"};

// Empty conditions drop out: {"a=1", "", "b=2"} gives " where a=1 and b=2", and only empty ones
// give an empty text. A condition with an "or" at its top level must bring its own brackets, or
// the "and" would bind tighter.
QString conjunction(const QStringList& conditions) {
    QStringList parts;
    for (const QString& condition : conditions)
        if (!condition.isEmpty()) parts << condition;
    return parts.isEmpty() ? QString() : " where " + parts.join(" and ");
}

// Callers write a key query with or without brackets around it.
QString inQuery(const QString& keyQuery) {
    // Brackets go only in pairs: "((select k from t))" loses both, while a query that starts with
    // "select" and merely ends in a bracket keeps it.
    QString query = keyQuery.trimmed();
    while (query.startsWith('(') && query.endsWith(')')) query = query.mid(1, query.size() - 2).trimmed();
    return personKey + " in (" + query + ")";
}

// Most are where the one before is, and share his texts: with everybody of a large office it tells.
Person personOf(const ado::Row& row, const Persons& before) {
    // The positions are those of the columns in read: B0110, A0100, A0101, E0122, A0107. The true
    // is a placeholder that read overwrites from column 5.
    Person out{{row.text(0), row.text(1)}, row.text(2), row.text(3).trimmed(),
               row.text(4).trimmed(),      true,        {}};
    if (before.isEmpty()) return out;
    const Person& last = before.last();
    if (out.key.unit == last.key.unit) out.key.unit = last.key.unit;
    if (out.department == last.department) out.department = last.department;
    if (out.sex == last.sex) out.sex = last.sex;
    return out;
}

}  // namespace

Keys keysOf(const Persons& persons, bool checkedOnly) {
    Keys out;
    for (const Person& person : persons)
        if (person.checked || !checkedOnly) out << person.key;
    return out;
}

QString limitMessage(int limit) {
    return "已经达到限定的人数(" + QString::number(limit) + "人),请去掉部分人员后再进行选择！";
}

// The pointer is looked at on each call because settings_ is a reference to the host's settings,
// where Cn may be set after this object was made.
ado::Connection& Selection::cn() const {
    if (!settings_.Cn) throw std::runtime_error("没有连接数据库。");
    return *settings_.Cn;
}

// --- the table ---

void Selection::fill(const QString& keyQuery, const QString& filter) {
    // "0" moves the filter into the place of the key query, so the table then holds just those
    // persons and no second filter runs.
    if (keyQuery.trimmed() == "0") return fill(filter);
    bool isNumber = false;
    settings_.TblTemp.toDouble(&isNumber);
    if (settings_.TblTemp.trimmed().isEmpty() || isNumber)
        throw std::runtime_error("临时表的名称为空或不合法！");
    readCodes();
    // With a blank query "1=0" still creates the table with its columns, but without rows.
    const QString who = keyQuery.trimmed().isEmpty() ? "1=0" : inQuery(keyQuery);
    const QString unit = settings_.NotAutoCurrDpt ? QString() : workingUnit();
    // A prefix match takes in the units below: "01" gives B0110 like '01%'. The code itself is
    // escaped so that only the added % is a wildcard.
    const QString inUnit =
        unit.isEmpty() ? unit : "B0110 like " + common::quoted(common::escapedLike(unit) + "%");
    // Dropping the old table is part of the transaction, so a failure in a later step doesn't cost
    // the user the former selection.
    ado::Transaction transaction(cn(), writes());
    common::dropWorkTable(cn(), settings_.TblTemp);
    // The order matters: the first statement creates the table that the other two alter. The key
    // comes last and also checks the copied rows, since a pair of B0110 and A0100 that occurs
    // twice makes the fill fail.
    const QString steps[] = {"select " + columnsToCopy().join(',') + " into " + table() + " from " +
                                 mainTable() + conjunction({who, rangeWhere(), inUnit}),
                             "alter table " + table() + " add Checked varchar(10) default '1'",
                             "alter table " + table() + " add constraint " +
                                 common::bracketed("pk_" + settings_.TblTemp) +
                                 " primary key clustered (B0110,A0100)"};
    for (int step = 0; step < 3; ++step) {
        const auto part = ado::Turn::Part::step(step, 3, ado::Turn::Part::OneStatement);
        cn().Execute(steps[step]);
    }
    // Has to come before the filter, which may ask PersonLimit for a share of this number.
    filled_ = count();
    // "this->" is needed because the parameter of the same name hides the method.
    this->filter(filter);
    transaction.commit();
    isProposal_ = true;
}

// Without check marks or with a blank text nothing is written and the present count comes back.
// Otherwise the text is tried as a number, then as a condition that starts with "where", then as a
// condition on the joined key or a plain key query.
int Selection::filter(const QString& filter) {
    const QString text = filter.trimmed();
    if (!settings_.IsHaveCheck || text.isEmpty()) return chosenCount();
    bool isNumber = false;
    const double number = text.toDouble(&isNumber);
    QString who;
    if (isNumber) {
        // Up to 1 the number is a share of the rows, above it a count. With 5 rows, "0.5" gives
        // 2.5, which the default rounding takes to the even 2; "30" stays 30 unless the limit is
        // lower.
        int n = int(std::nearbyint(number <= 0 ? 0 : number <= 1 ? number * count() : number));
        if (PersonLimit() > 0) n = std::min(n, PersonLimit());
        // "top" takes the first rows only by virtue of the order by clause, the same one that read
        // uses for the lists, so "the first n" are those the user sees on top.
        who = personKey + " in (select top " + QString::number(n) + " " + personKey + " from " + table() +
              GetOrderByClause(common::columnsOf(cn(), settings_.TblTemp)) + ")";
        if (n == 0) who = "1=0";
    } else if (text.startsWith("where", Qt::CaseInsensitive)) {
        who = text.mid(5);
    } else {
        // Blanks and opening brackets are ignored for this test only: "(B0110 + A0100) in (…)" is
        // recognised as a finished condition, whereas "select B0110+A0100 …" is wrapped by
        // inQuery.
        const QString start = QString(text).remove(' ').remove('(');
        who = start.startsWith(personKey, Qt::CaseInsensitive) ? text : inQuery(text);
    }
    ado::Transaction transaction(cn(), writes());
    // The old marks must go first, as the update below only sets marks and never takes one away.
    setAllChecked(false);
    cn().Execute("update " + table() + " set Checked='1' where " + who);
    transaction.commit();
    return chosenCount();
}

// For hosts that bring their own table or none at all. A missing table is made empty by way of
// fill; an existing one keeps its rows.
void Selection::prepare() {
    readCodes();
    if (!common::hasTable(cn(), settings_.TblTemp))
        fill({});
    else if (settings_.IsHaveCheck && !common::hasColumn(cn(), settings_.TblTemp, "Checked"))
        cn().Execute("alter table " + table() + " add Checked varchar(10) default '1'");
    if (filled_ == 0) filled_ = count();  // the host's own table
}

void Selection::drop() {
    common::dropWorkTable(cn(), settings_.TblTemp);
}

// Ticking persons needn't wait for those who write the databases.
ado::Connection::Writes Selection::writes() const {
    return settings_.TblTemp.startsWith('#') ? ado::Connection::WorkTables : ado::Connection::Everything;
}

int Selection::count() const {
    return cn().value("select count(*) from " + table()).toInt();
}

// Without check marks chosenWhere is "1=1", so each row of the table counts as chosen.
int Selection::chosenCount() const {
    return cn().value("select count(*) from " + table() + " where " + chosenWhere()).toInt();
}

// A scope below 1 is a share of filled_, not of the present rows, so the limit doesn't move while
// persons are added or removed: 0.3 after a fill of 10 allows 3. From 1 on it is the number
// itself.
int Selection::PersonLimit() const {
    const double scope = settings_.CheckedScope.toDouble();
    return scope <= 0 ? 0 : int(std::nearbyint(scope < 1 ? scope * filled_ : scope));
}

// --- ranges, rights, order ---

QString Selection::rangeWhere() const {
    QStringList all;
    if (const QString clause = settings_.rights.clause({"A001", settings_.TypeID}); !clause.isEmpty())
        all << clause;
    // The brackets keep an "or" inside the host's condition from undoing the rights it is joined
    // to.
    if (!settings_.ConditionPower.isEmpty())
        all << "(" + common::withMainSet(settings_.ConditionPower, mainTable()) + ")";
    return all.join(" and ");
}

QString Selection::allowedWhere() const {
    const QString range = rangeWhere();
    return range.isEmpty() ? range
                           : inQuery("select " + personKey + " from " + mainTable() + " where " + range);
}

QString Selection::workingUnit() const {
    return cn()
        .value("select dptid from gz_initpd where users=?", {settings_.UserName.toUpper()})
        .toString()
        .trimmed();
}

// Three forms: "0101" means that department alone, "01%" those that match the pattern, and "01$"
// those that match '01%' and are also listed in sr_department under a codeid other than UN. The
// wildcard is wanted here, hence no escapedLike.
QString Selection::BuildDepRangeWhere() const {
    const QString range = settings_.DepRange.trimmed();
    if (range.isEmpty()) return {};
    if (range.contains('$'))
        return "E0122 in (select code from sr_department where code like " +
               common::quoted(QString(range).replace('$', '%')) + " and codeid<>'UN')";
    return (range.contains('%') ? "E0122 like " : "E0122=") + common::quoted(range);
}

// The column name is pasted into the statement, so pass only fixed names; "[Order]" needs its
// brackets because Order is a reserved word.
QString Selection::schemeText(const QString& column) const {
    if (settings_.FieldsScheme.isEmpty()) return {};
    return cn()
        .value("select " + column + " from Rs_Pickstaff where ModuleName=?", {settings_.FieldsScheme})
        .toString();
}

// "Order By A001A001.A0141 desc,ID" -> "A0141 desc", "ID". A stored text can't bring in anything else.
QStringList Selection::orderFields() const {
    static const QRegularExpression entry(R"(^(?:\w+\.)?(\w+(?: (?:asc|desc))?)$)",
                                          QRegularExpression::CaseInsensitiveOption);
    // The host's own order wins over the one stored with the scheme.
    QString text = settings_.OrderFields.isEmpty() ? schemeText("[Order]") : settings_.OrderFields;
    text.remove("order by", Qt::CaseInsensitive);
    QStringList out;
    for (const QString& part : common::listEntries(text)) {
        // simplified() reduces runs of blanks to one, which the pattern expects between field and
        // direction. An entry that doesn't match is left out without an error.
        const auto match = entry.match(part.simplified());
        if (match.hasMatch()) out << match.captured(1);
    }
    return out;
}

// By what the table has: a host's own one may lack a field.
QString Selection::GetOrderByClause(const QStringList& columns) const {
    // The default order steps in only when none of the wanted fields exists; if some do, the list
    // is sorted by those alone.
    for (const QStringList& wanted : {orderFields(), QStringList{"B0110", "E0122", "ID", "A0100"}}) {
        QStringList fields;
        for (const QString& field : wanted)
            if (columns.contains(field.section(' ', 0, 0), Qt::CaseInsensitive)) fields << field;
        if (!fields.isEmpty()) return " order by " + fields.join(',');
    }
    return {};
}

// The fixed fields, those of the scheme, and those that it sorts by.
QStringList Selection::columnsToCopy() const {
    const QStringList known = common::columnsOf(cn(), mainTable());
    QStringList wanted = common::listEntries(schemeText("FieldsScheme"));
    for (const QString& field : orderFields()) wanted << field.section(' ', 0, 0);
    QStringList out = fixedFields;
    // The comparison ignores case, as a field named by both scheme and order must be copied once:
    // "select into" can't create two columns of the same name.
    for (const QString& field : wanted)
        if (known.contains(field, Qt::CaseInsensitive) && !out.contains(field, Qt::CaseInsensitive))
            out << field;
    return out;
}

// The order of this result is the order of Person::more. Fields that the selection table lacks are
// skipped, so a scheme changed after the fill shows only what was copied.
QVector<common::Field> Selection::schemeFields() const {
    QVector<common::Field> out;
    const QStringList wanted = common::listEntries(schemeText("FieldsScheme"));
    if (wanted.isEmpty()) return out;
    const QStringList columns = common::columnsOf(cn(), settings_.TblTemp);
    for (const QString& field : wanted) {
        if (fixedFields.contains(field, Qt::CaseInsensitive) || !columns.contains(field, Qt::CaseInsensitive))
            continue;
        if (const auto known = common::findField(cn(), field)) out << *known;
    }
    return out;
}

// What lists show is read here: a failure can't be told while they paint.
void Selection::readCodes() const {
    auto codes = std::make_unique<common::CodeBook>(cn(), settings_.rights.DEP_TREE);
    for (const char* shown : {"UN", "UM", "AX"}) codes->items(shown);
    // Replaced only after all three classes are read, so a failure leaves the former codes in use.
    codes_ = std::move(codes);
}

const common::CodeBook& Selection::codes() const {
    if (!codes_) readCodes();
    return *codes_;
}

QString Selection::GetCodeName(const QString& codeClass, const QString& code) const {
    const QString description = codes().description(codeClass, code);
    return description.isEmpty() ? code : description;
}

// --- persons ---

Persons Selection::read(const QString& table, const QString& checked, const QString& where,
                        const QVariantList& parameters) const {
    const QStringList known = common::columnsOf(cn(), table);
    const QVector<common::Field> fields = schemeFields();
    const common::FieldValues values(codes());
    const bool areNoted = !settings_.Notes.isEmpty();
    QStringList columns{"B0110", "A0100", "A0101", "E0122", "A0107", checked};
    // "null" holds the place of a field that this table lacks; without it the later columns would
    // move up and the indexes below would be wrong.
    for (const common::Field& field : fields)
        columns << (known.contains(field.name, Qt::CaseInsensitive) ? field.name : "null");
    if (areNoted)
        columns << "(select n.Note from " + settings_.Notes + " n where n.B0110A0100=" + personKey + ")";
    const ado::Turn::Part reading(0, 1, ado::Turn::Part::OneStatement);
    Persons out;
    for (const ado::Row row : cn().Execute("select " + columns.join(',') + " from " +
                                               common::bracketed(table) + where + GetOrderByClause(known),
                                           parameters)) {
        Person person = personOf(row, out);
        person.checked = row.text(5) == "1";
        // Columns 0 to 5 are fixed, the scheme's fields follow from 6, and the note comes after
        // them: with 3 fields it is column 9.
        for (int i = 0; i < fields.size(); ++i) person.more << values.text(fields[i], row.value(6 + i));
        if (areNoted) person.more << row.text(int(6 + fields.size()));
        out << person;
    }
    return out;
}

Persons Selection::fromTable(const QString& where) const {
    // A table without check marks needs no column Checked; the constant '1' reports its persons as
    // chosen.
    return read(settings_.TblTemp, settings_.IsHaveCheck ? "Checked" : "'1'",
                conjunction({where, allowedWhere()}));
}

// Adds the range to whatever the caller asks for. The parameters fill the question marks of the
// conditions in their order.
Persons Selection::fromMainSet(const QStringList& conditions, const QVariantList& parameters) const {
    return read(mainTable(), "'1'", conjunction(conditions + QStringList(rangeWhere())), parameters);
}

Persons Selection::all() const {
    return fromTable({});
}
Persons Selection::chosen() const {
    return fromTable(chosenWhere());
}

// Persons who are in the table with their mark off are offered here as well, not just those
// missing from it.
Persons Selection::candidates() const {
    return fromMainSet(
        {personKey + " not in (select " + personKey + " from " + table() + " where " + chosenWhere() + ")"});
}

Persons Selection::inRange() const {
    return fromMainSet({BuildDepRangeWhere()});
}

Persons Selection::found(const QString& keyQuery) const {
    // Here only a pattern limits the departments.
    const bool pattern = settings_.DepRange.contains('%') || settings_.DepRange.contains('$');
    return fromMainSet({inQuery(keyQuery), pattern ? BuildDepRangeWhere() : QString()});
}

Persons Selection::named(const QString& name) const {
    // Blanks are removed on both sides, so "A B" finds "AB" and the other way round.
    return fromMainSet({"replace(A0101,' ','')=?", BuildDepRangeWhere()}, {QString(name).remove(' ')});
}

// Relies on codes that begin with the code of what they belong to: "01" also finds "0102". The
// department range is added only when rangeWhere restricts something. The brackets around the "or"
// are needed because further conditions follow with "and".
Persons Selection::everywhereIn(const QString& code) const {
    const QString below = " like " + common::quoted(common::escapedLike(code) + "%");
    const bool limited = !rangeWhere().isEmpty();
    return fromMainSet(
        {"(B0110" + below + " or E0122" + below + ")", limited ? BuildDepRangeWhere() : QString()});
}

// Ask this before passing initials to BuildMatchCondition, whose query then names the column
// Y0101.
bool Selection::hasInitials() const {
    return cn()
        .value("select FieldName from sr_builtitem where setid='A001' and typeid=? and FieldName='Y0101'",
               {settings_.TypeID})
        .isValid();
}

// One hit among the parts is enough, as they are joined with "or". The query carries no ranges or
// rights; found adds them when it runs it. Wildcards in the typed text are escaped and so match
// literally.
QString Selection::BuildMatchCondition(const QString& key, bool name, bool initials, bool unit) const {
    const QString pattern = " like " + common::quoted("%" + common::escapedLike(key) + "%");
    const QString codes = " in (select code from sr_department where description" + pattern + ")";
    QStringList parts;
    if (name) parts << "A0101" + pattern;
    if (initials) parts << "Y0101" + pattern;
    if (unit) parts << "B0110" + codes << "E0122" + codes;
    if (parts.isEmpty()) return {};
    return "select " + personKey + " from " + mainTable() + " where " + parts.join(" or ");
}

// --- writing ---

void Selection::ClearCheckedState(const Keys& keys, Write write) {
    ado::Transaction transaction(cn(), writes());
    if (write == Replace && settings_.IsHaveCheck)
        setAllChecked(false);
    else if (write != Append)
        cn().Execute("delete from " + table());
    SaveCheckedToTemp(common::PersonKeys(cn(), keys).condition(), write);
    // Counted after writing, because only the table knows how many of the keys were chosen
    // already. The exception leaves before the commit.
    if (PersonLimit() > 0 && chosenCount() > PersonLimit())
        throw std::runtime_error(limitMessage(PersonLimit()).toStdString());
    transaction.commit();
    isProposal_ = false;
}

void Selection::SaveCheckedToTemp(const QString& these, Write write) {
    const QStringList known = common::columnsOf(cn(), mainTable());
    QStringList fields;
    // Only columns that both tables have can be copied; a host's table may have some of its own.
    for (const QString& column : common::columnsOf(cn(), settings_.TblTemp))
        if (known.contains(column, Qt::CaseInsensitive)) fields << common::bracketed(column);
    const QString list = fields.join(','), mark = settings_.IsHaveCheck ? ",Checked" : "";

    // A person already in the table can't be inserted again because of the primary key. Append
    // therefore skips him and only sets his mark, while Replace with check marks deletes his row
    // and inserts it anew from the main set. In the other cases the caller has emptied the table.
    QString missing;
    if (write == Append)
        missing = " and " + personKey + " not in (select " + personKey + " from " + table() + ")";
    else if (write == Replace && settings_.IsHaveCheck)
        cn().Execute("delete from " + table() + " where " + these);
    if (write == Append && settings_.IsHaveCheck)
        cn().Execute("update " + table() + " set Checked='1' where " + these);
    cn().Execute("insert into " + table() + "(" + list + mark + ") select " + list +
                 (mark.isEmpty() ? "" : ",'1'") + " from " + mainTable() + " where " + these + missing);
}

// Changes only rows that exist; keys that aren't in the table have no effect. The limit isn't
// looked at here, as storeChecks does that after both of its calls.
void Selection::setChecked(const Keys& keys, bool checked) {
    ado::Transaction transaction(cn(), writes());
    cn().Execute("update " + table() + " set Checked=? where " + common::PersonKeys(cn(), keys).condition(),
                 {checked ? "1" : "0"});
    transaction.commit();
    isProposal_ = false;
}

// Matches the unit codes exactly, so units below must be listed too. The list must not be empty,
// since "in ()" isn't valid SQL.
void Selection::setUnitsChecked(const QStringList& units, bool checked) {
    QStringList codes;
    for (const QString& unit : units) codes << common::quoted(unit);
    cn().Execute("update " + table() + " set Checked=?" +
                     conjunction({"B0110 in (" + codes.join(',') + ")", allowedWhere()}),
                 {checked ? "1" : "0"});
    isProposal_ = false;
}

void Selection::storeChecks(const Keys& shown, const Keys& checked) {
    ado::Transaction transaction(cn(), writes());
    // Clearing comes first: the checked persons are among the shown ones, and the other way round
    // their marks would be lost. With A, B and C shown and B checked, A and C end at '0' and B at
    // '1', while a D that isn't shown keeps his mark and still counts towards the limit.
    setChecked(shown, false);
    setChecked(checked, true);
    if (PersonLimit() > 0 && chosenCount() > PersonLimit())
        throw std::runtime_error(limitMessage(PersonLimit()).toStdString());
    transaction.commit();
}

void Selection::setAllChecked(bool checked) {
    cn().Execute("update " + table() + " set Checked=?", {checked ? "1" : "0"});
}

// filled_ stays as it is, so a limit given as a share doesn't shrink with the table.
void Selection::remove(const common::PersonKey& key) {
    cn().Execute("delete from " + table() + " where B0110=? and A0100=?", {key.unit, key.person});
    isProposal_ = false;
}

}  // namespace pickstaff
