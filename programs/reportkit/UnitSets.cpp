/*
 * Builds the SQL conditions that select the persons of one unit for one year, and runs the queries
 * that need them. Conditions are plain strings that callers join with "and", so one that holds an
 * "or" comes in brackets. read() first lets require() check the rights, then adds ownPersons(),
 * which limits the rows to the unit and to what the user may see. The conditions on staff and on
 * the retired share retiredLater() and ofTheYear(), so that the same boundary of the year decides
 * on both sides.
 */
#include "reportkit/UnitSets.h"

#include <stdexcept>

#include "common/Categories.h"
#include "common/Tables.h"
#include "common/WageAmounts.h"
#include "files/Files.h"
#include "persons/RetiredPersons.h"

namespace reportkit {

// An empty path from the search becomes an error that names the file, before a workbook is opened.
workbook::Workbook openTemplate(const Order& order, const QString& name) {
    const QString file = "REPORT/" + name + ".xlsx", path = files::findFile(order.AppPath, file);
    if (path.isEmpty()) throw workbook::Error(workbook::Error::Unreadable, "程序目录中没有模板：" + file);
    return workbook::Workbook(path);
}

// Units below are found by the beginning of their code: 01 takes 0101 and 010203 along.
QString UnitSets::inTheUnit() const {
    return "B0110 like " + common::quoted(common::escapedLike(order_.UnitCode) + "%");
}

// The rights are a condition on the main set A001, while the result is used on other sets of the
// category too. That's why it goes through a subquery on the joined key. An empty clause means no
// limit, and the subquery is dropped.
QString UnitSets::ownPersons(const QString& category) const {
    const common::SetTable main("A001", category);
    const QString seen = rights_.clause(main);
    if (seen.isEmpty()) return inTheUnit();
    return inTheUnit() + " and B0110+A0100 in (select B0110+A0100 from " + main.name() + " where " + seen +
           ")";
}

int UnitSets::hidden(const QString& category) const {
    const common::SetTable main("A001", category);
    const QString seen = rights_.clause(main);
    if (seen.isEmpty()) return 0;
    const auto count = [&](const QString& condition) {
        return cn().value("select count(*) from " + main.name() + " where " + condition).toInt();
    };
    // 120 persons of whom 113 are seen give 7. The difference also counts rows for which the
    // clause is unknown because of a null; "not" in front of the clause would miss them.
    return count(inTheUnit()) - count(inTheUnit() + " and " + seen);
}

// With below, sorting by B0110 puts the unit in front of those under it, since its code is the
// beginning of theirs. Set and field become part of the statement, so they have to be names of a
// table and a column.
QVariant UnitSets::ofUnit(const QString& set, const QString& field, bool below) const {
    if (!rights_.T_Priv.has(set) || !rights_.seesField(set, field)) return {};
    const QString seen = rights_.clause({"B001", "C001"});
    return cn().value(
        "select top 1 " + field + " from " + set + "C001 where " +
        (below ? inTheUnit() : "B0110=" + common::quoted(order_.UnitCode)) +
        (seen.isEmpty() ? QString() : " and B0110 in (select B0110 from B001C001 where " + seen + ")") +
        " and " + isCurrent + " order by B0110");
}

// Checks the category, then the set, then each field, and throws at the first refusal. The
// readable names are queried only for that message.
void UnitSets::require(const common::SetTable& table, const QString& fields) const {
    const QString& set = table.set();
    const auto refuse = [&](const QString& what) {
        throw std::runtime_error(("您没有查看" + what + "的权限，不能生成这张报表。").toStdString());
    };
    const auto quotedName = [&](const char* statement, const QVariantList& keys, const QString& code) {
        const QString name = cn().value(statement, keys).toString().trimmed();
        return "“" + (name.isEmpty() ? code : name) + "”";
    };
    const auto setName = [&] {
        return quotedName("select description from sr_sourcecollect where setid=?", {set}, set);
    };
    if (!sees(table.category())) refuse("人员类别“" + common::categoryName(cn(), table.category()) + "”");
    if (!rights_.T_Priv.has(set)) refuse("指标集" + setName());
    static const QStringList keys{"A0100", "ID", "Status2"};  // whoever sees a set sees its keys
    // The list is split without trimming: a blank after a comma would count as part of the field's
    // name.
    for (const QString& field : fields.split(','))
        if (!keys.contains(field) && !rights_.seesField(set, field))
            refuse(setName() + "中" +
                   quotedName("select description from sr_sourceitem where setid=? and fieldname=?",
                              {set, field}, field));
}

// Column 0 is the joined key, so the first of the fields is column 1. The condition gets no
// brackets here: with a bare "or" in it, "and" would bind tighter and rows of other units would
// come through. Fields that stand in the condition alone aren't checked.
ado::Recordset UnitSets::read(const common::SetTable& table, const QString& fields, const QString& condition,
                              const QString& order) const {
    require(table, fields);
    return cn().Execute("select B0110+A0100," + fields + " from " + table.name() + " where " + condition +
                        " and " + ownPersons(table.category()) + " order by " + order);
}

// The upper bound is the first day of the next year and excluded, so a time of day on 31 December
// still counts.
QString UnitSets::ofTheYear() const {
    return QString("A2510>='%1-01-01' and A2510<'%2-01-01'").arg(order_.year).arg(order_.year + 1);
}

// Collects who has a current wage that began after the year, with the highest ID among his records
// from before. For 2025, with record 3 from July 2025 and the current record 4 from January 2026,
// record 3 is taken. Whose first wage began later has no such row and keeps the current one.
UnitSets::Paid UnitSets::paid(const QString& category, const QString& current) const {
    const QString wages = common::SetTable("A058", category).name(),
                  next = QString("'%1-01-01'").arg(order_.year + 1);
    Paid out{common::WorkTable(cn(), "Paid"), {}};
    cn().Execute("select w.B0110,w.A0100,max(w.ID) ID into " + out.before + " from " + wages +
                 " w inner join " + wages +
                 " c on c.B0110=w.B0110 and c.A0100=w.A0100 and left(c.Status,1)='1' and c.E5845>=" + next +
                 " where w.E5845<" + next + " group by w.B0110,w.A0100");
    // The condition names both the work table and the wage table, so it fits queries that read the
    // wage table without an alias, while the work table exists.
    out.condition = "(" + current + " and B0110+A0100 not in (select B0110+A0100 from " + out.before +
                    ") or exists(select * from " + out.before + " b where b.B0110=" + wages +
                    ".B0110 and b.A0100=" + wages + ".A0100 and b.ID=" + wages + ".ID))";
    return out;
}

QString UnitSets::retiredLater() const {
    return QString("G0124>='%1-01-01'").arg(order_.year + 1);
}

// Without the table of kept assessments nobody can match. "1=0" says so and leaves the statement
// valid.
QString UnitSets::formerStaff(const QString& category) const {
    const QString kept = common::SetTable("A025", category).kept();
    return common::hasTable(cn(), kept)
               ? retiredLater() + " and A0100 in (select A0100 from " + kept + " where " + ofTheYear() + ")"
               : "1=0";
}

// This doesn't go through read(), so the rights to the set are checked here and neither the unit
// nor ownPersons() is added: the condition has to bring them. A0100 stands in both tables and
// needs the prefix p or k there. The key comes from A001A003, where the person is now.
common::PersonRows UnitSets::formerAssessments(const QString& category, const QString& condition) const {
    const common::SetTable assessments("A025", category);
    if (!common::hasTable(cn(), assessments.kept())) return common::PersonRows({});
    require(assessments, "A2510,A2520");
    return common::PersonRows(cn().Execute("select p.B0110+p.A0100,A2510,A2520 from " + assessments.kept() +
                                           " k inner join A001A003 p on p.A0100=k.A0100 where " +
                                           retiredLater() + " and " + condition +
                                           " order by p.B0110,p.A0100,k.ID"));
}

// Until his former records go over to the retired, somebody may stand among the staff as well.
// Their last order tells the kind of staff.
QString UnitSets::retiredSince(int month, const QStringList& categories) const {
    // Month 7 of 2025 gives '2025-07-01'. The subquery finds those whose current order belongs to
    // a category outside the list; an order of a kind that StaffKinds lacks excludes nobody.
    QString out = QString(
                      "G0124>='%1-%2-01' and B0110+A0100 not in (select o.B0110+o.A0100 from A055A003 o "
                      "inner join StaffKinds k on k.Kind=o.A5510 where left(o.Status,1)='1' and "
                      "k.Category not in ('%3'))")
                      .arg(order_.year)
                      .arg(month, 2, 10, QChar('0'))
                      .arg(categories.join("','"));
    // Takes out whoever still counts as staff, by a kept assessment of the year or by one that
    // still stands in the set of the category. The outer table is called by its name, so the
    // result fits queries on A001A003 without an alias.
    for (const QString& category : persons::formerCategories())
        out += " and not (" + formerStaff(category) + ") and not (" + retiredLater() +
               " and exists(select * from A025" + category +
               " a where a.B0110=A001A003.B0110 and a.A0100=A001A003.A0100 and " + ofTheYear() + "))";
    return out;
}

QStringList UnitSets::retiredWithoutDate() const {
    QStringList out;
    // read() would throw for a category that the user may not see; here it just has nobody.
    if (!sees("A003")) return out;
    for (const ado::Row row :
         read({"A001", "A003"}, "A0101", QString("G0124 is null and ") + isCurrent, "B0110,ID"))
        out << row.text(1) + "（没有填写离退休时间）";
    return out;
}

// The assessments go along where the new category has that set. Then their codes tell a civil servant's, and
// the wages that stayed behind that he was here.
QStringList UnitSets::gone(const QString& category) const {
    // A set without a table of kept records matches nobody instead of failing the whole query.
    const auto kept = [&](const char* set, const QString& condition) {
        const QString table = common::SetTable(set, category).kept();
        return common::hasTable(cn(), table)
                   ? "A0100 in (select A0100 from " + table + " where " + condition + ")"
                   : QString("1=0");
    };
    const auto isServant = [](const QString& id) { return id == "A001"; };
    const bool hasRetired = persons::formerCategories().contains(category);  // its reports have them
    QStringList out;
    for (const common::Category& other : common::personCategories(cn(), rights_)) {
        if (other.id == category || (hasRetired && other.id == "A003")) continue;
        QString was = kept("A025", ofTheYear());
        // This second way counts only for a change between A001 and another category. For A001,
        // somebody now in A002 is found by kept wages and an assessment of the year whose code
        // begins with 1.
        if (isServant(category) != isServant(other.id) && common::hasTable(cn(), "A025" + other.id))
            was += " or " + kept("A058", "1=1") + " and B0110+A0100 in (select B0110+A0100 from A025" +
                   other.id + " where " + ofTheYear() + " and left(A2520,1)='" +
                   (isServant(category) ? "1" : "2") + "')";
        // The brackets hold the "or" together, since more conditions follow here and in read().
        // Who still has a row in the category isn't gone.
        for (const ado::Row row :
             read({"A001", other.id}, "A0101",
                  "(" + was + ") and A0100 not in (select A0100 from A001" + category + ") and " + isCurrent))
            out << row.text(1).trimmed() + "（现为" + other.name + "）";
    }
    return out;
}

// Who began later has no assessment of the year, and started to work or earned his first wage after it. A
// wage that took the place of the one before tells an increase.
QString UnitSets::staff(const QString& category) const {
    // Missing dates count as 1900, that is as early enough. For 2025, a first wage from March 2026
    // without an amount in E5881 leaves a person out; with one in all his records he stays. Who
    // has no wage record at all stays too, so that unpaid() can name him. An assessment of the
    // year is enough by itself.
    const QString next = QString("'%1-01-01'").arg(order_.year + 1), key = "B0110+A0100",
                  since = "isnull(%1,'1900-01-01')";
    return "(" + since.arg("A0141") + "<" + next + " and " + key + " not in (select " + key + " from A058" +
           category + " group by B0110,A0100 having min(" + since.arg("E5845") + ")>=" + next +
           " and min(isnull(E5881,0))=0) or " + key + " in (select " + key + " from A025" + category +
           " where " + ofTheYear() + "))";
}

QStringList UnitSets::unpaid(const QString& category, const QString& persons) const {
    const common::SetTable wages("A058", category);
    // Two names X and Y give "X is not null or Y is not null", so a zero is a known amount.
    const QString known = common::WageAmounts(cn(), wages).names().join(" is not null or ") + " is not null";
    QStringList out;
    // One record with an amount is enough, even if it isn't the current one.
    for (const ado::Row row :
         read({"A001", category}, "A0101",
              isCurrent + (" and " + persons) + " and B0110+A0100 not in (select B0110+A0100 from " +
                  wages.name() + " where " + known + ")"))
        out << row.text(1).trimmed() + "（没有工资记录）";
    return out;
}

}  // namespace reportkit
