/*
 * Keeps named choices of what to send in sr_send_precept, one row for each name and category, and
 * translates between its text columns and a SendChoice. schemeOf() reads what save() writes, so
 * the two must change together. The functions at the end deal with persons who were picked one by
 * one: handPicked() writes them as a query of a fixed form, isHandPicked() knows it by that form,
 * and pickedNow() takes the persons out again and writes the query anew with their present units.
 */
#include "exchange/SendSchemes.h"

#include <QRegularExpression>
#include <QSet>

#include "common/Names.h"
#include "common/Refuse.h"
#include "common/WorkTable.h"
#include "tsql/Syntax.h"

namespace exchange {

namespace {

// schemeOf() reads these columns by position, so their order is part of it. The open end takes a
// further condition or an order.
constexpr auto columns =
    "select sendname,Description,UserName,RecordType,Query,tablelist,Field,Media from sr_send_precept where "
    "typeId=?";
// Stored queries are recognized by this exact text. With another one, those already kept would no
// longer count as hand-picked.
constexpr auto pickedForm = " WHERE 'p' + B0110 + '.' + A0100 IN (";

// Undoes quoted(): 'A001','A004' becomes A001 and A004. Empty entries are skipped.
QStringList unquoted(const QString& list) {
    QStringList out;
    for (const QString& entry : QString(list).remove('\'').split(',', Qt::SkipEmptyParts))
        out << entry.trimmed();
    return out;
}

QString quoted(const QStringList& entries) {
    return entries.isEmpty() ? QString() : "'" + entries.join("','") + "'";
}

// A scheme is public when any user name stands in its row; save() writes one only for public
// schemes.
SendScheme schemeOf(const ado::Row& row) {
    SendScheme out{
        row.text(0).trimmed(), row.text(1), !row.text(2).trimmed().isEmpty(), {}, unquoted(row.text(5))};
    // Only "-1" means current rows alone; save() writes "0" otherwise.
    out.choice.currentOnly = row.text(3).trimmed() == "-1";
    out.choice.persons = row.text(4).trimmed();
    out.choice.withMedia = row.text(7) == "1";
    // An entry such as A001.A0101 puts the field A0101 under the set A001.
    for (const QString& field : unquoted(row.text(6)))
        out.choice.fields[field.section('.', 0, 0)] << field.section('.', 1);
    return out;
}

}  // namespace

QVector<SendScheme> SendSchemes::list() const {
    QVector<SendScheme> out;
    for (const ado::Row row : cn_.Execute(QString(columns) + " order by sendname", {category_}))
        out << schemeOf(row);
    return out;
}

std::optional<SendScheme> SendSchemes::find(const QString& name) const {
    const ado::Recordset found = cn_.Execute(QString(columns) + " and sendname=?", {category_, name});
    if (found.RecordCount() == 0) return std::nullopt;
    SendScheme out = schemeOf(found.row());
    // The text will be put into other statements as the range of persons, so anything but a query
    // is refused here, before a caller gets it.
    if (!out.choice.persons.isEmpty() && !tsql::isQuery(out.choice.persons.toStdString()))
        common::refuse("发送方案“" + name + "”的人员范围不是查询。");
    return out;
}

void SendSchemes::save(const SendScheme& scheme) {
    QStringList fields;
    // Only fields of the chosen sets are written. A set without fields still stands in tablelist,
    // where it means all of them.
    for (const QString& set : scheme.sets)
        for (const QString& field : scheme.choice.fields[set]) fields << set + "." + field;
    ado::Transaction transaction(cn_);
    // In the same transaction as the insert, so the former scheme of that name stays if the new
    // one can't be written.
    remove(scheme.name);
    cn_.Execute(
        "insert into sr_send_precept(sendname,Description,typeId,UserName,RecordType,Query,tablelist,Field,"
        "Media) values(?,?,?,?,?,?,?,?,?)",
        {scheme.name, scheme.description, category_, scheme.isPublic ? user_ : QString(),
         scheme.choice.currentOnly ? "-1" : "0", scheme.choice.persons, quoted(scheme.sets), quoted(fields),
         scheme.choice.withMedia ? "1" : "0"});
    transaction.commit();
}

void SendSchemes::remove(const QString& name) {
    cn_.Execute("delete from sr_send_precept where sendname=? and typeId=?", {name, category_});
}

QString handPicked(const common::SetTable& main, const QVector<common::PersonKey>& persons) {
    QStringList keys;
    for (const common::PersonKey& person : persons)
        keys << common::quoted("p" + person.unit + "." + person.person);
    // Each key that is compared begins with "p", so the empty text matches none, and the list in
    // brackets doesn't become empty, which SQL wouldn't take.
    if (keys.isEmpty()) keys << "''";  // nobody
    const QString table = main.name();
    return "SELECT " + table + ".B0110+" + table + ".A0100 FROM " + table + pickedForm + keys.join(',') + ")";
}

bool isHandPicked(const QString& query) {
    return query.contains(pickedForm);
}

std::optional<Picked> pickedNow(ado::Connection& cn, const common::SetTable& main, const QString& query) {
    if (!isHandPicked(query)) return std::nullopt;
    // From 'p0101.00012' this takes 00012. The unit is dropped, because it is the part that may
    // have changed since.
    static const QRegularExpression key(R"('p[^'.]*\.([^']+)')");
    QSet<QString> numbers;
    for (const auto& found : key.globalMatch(query, query.indexOf(pickedForm) + qstrlen(pickedForm)))
        numbers << found.captured(1);
    std::vector<QVariantList> rows;
    for (const QString& number : numbers) rows.push_back({number});
    // A work table takes the numbers, however many there are, instead of one long statement.
    const common::WorkTable picked(cn, "Picked");
    cn.Execute("create table " + picked + "(A0100 varchar(30),primary key(A0100))");
    cn.WriteRows("insert into " + picked + " values(?)", rows);
    QVector<common::PersonKey> here;
    for (const ado::Row row : cn.Execute("select B0110,A0100 from " + main.name() +
                                         " where A0100 in (select A0100 from " + picked + ") order by ID"))
        here << common::PersonKey{row.text(0), row.text(1)};
    // Numbers that the main set no longer has are those who left: 12 picked and 10 found give 2.
    return Picked{handPicked(main, here), int(numbers.size() - here.size())};
}

}  // namespace exchange
