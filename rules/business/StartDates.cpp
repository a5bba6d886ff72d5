/*
 * Builds and runs the SQL that tells whom a wage item concerns and whose wage has a start that
 * needs a remark. Rules and conditions travel as text: isUnassessed and newStandardsRule hand out
 * such text, and findDue takes a rule and points it at small copies of the sets. findLate lets the
 * standards foresee a start for each person and keeps those of former years, while findOvertaken
 * compares each new wage row with the one before it. Nothing is kept between calls, so each answer
 * rests on the tables as they are at that moment.
 */
#include "business/StartDates.h"

#include <QRegularExpression>

#include "standards/Entry.h"
#include "standards/StaffKinds.h"

namespace business {

// Each set that the rule names, such as A055A001, is copied for the given persons, and the rule
// then reads the copy. Names like VIEW_A004A001 stay as they are, since the underscore leaves no
// word boundary before the A.
common::PersonKeys findDue(ado::Connection& cn, QString rule, const common::PersonKeys& persons,
                           const std::function<void(const QString& rows)>& change) {
    static const QRegularExpression name("\\bA\\d{3}A\\d{3}\\b", QRegularExpression::CaseInsensitiveOption);
    // The result is constructed before these go out of scope, so its rule can still read the
    // copies.
    std::vector<common::WorkTable> own;
    // The search begins at the front again after each replacement. It comes to an end because a
    // replacement takes out every mention of that set, in either case of letters.
    for (auto each = name.match(rule); each.hasMatch(); each = name.match(rule)) {
        const QString set = each.captured();
        const common::WorkTable& rows = own.emplace_back(cn, "Own");
        cn.Execute("select * into " + rows + " from " + set + " where " + persons.condition());
        if (change) change(rows);
        rule.replace(QRegularExpression("\\b" + set + "\\b", QRegularExpression::CaseInsensitiveOption),
                     rows.name());
    }
    return {cn, persons.query() + " where B0110A0100 in (" + rule + ")"};
}

// With the server in 2026, a Value of 2025-01-01 gives the note "2025年1月起", and one of 2026 gives
// none. The answer is the number of persons less the rows in starts, so it holds as long as
// foresee writes one row at most for a person.
int findLate(ado::Connection& cn, const BusinessSettings& item, const common::PersonKeys& persons,
             const QString& into) {
    const common::WorkTable starts(cn, "Starts");
    cn.Execute("create table " + starts + "(B0110A0100 varchar(50),Value datetime)");
    persons.inPortions([&](const common::PersonKeys& some) {
        standards::foresee(cn, item.SF_List, item.PersonType, some.table(), "A055.A5545", "A058.C5804",
                           starts);
    });
    // A null Value fails the comparison and gives no note, though its row still counts as a wage
    // in the answer below.
    cn.Execute(
        "insert into " + into +
            "(B0110A0100,Note) select B0110A0100,cast(year(Value) as varchar(4))+'年'+cast(month(Value) "
            "as varchar(2))+'月起' from " +
            starts + " where year(Value)<? order by Value,B0110A0100",
        {ado::serverTime().date().year()});
    return persons.count() - cn.value("select count(*) from " + starts).toInt();
}

// A current order whose A5510 is null fails the "not in", so that person isn't found.
QString isUnassessed(const QString& category, int year) {
    const auto of = [&](const char* set) { return common::SetTable(set, category).name(); };
    return "B0110+A0100 in (select B0110+A0100 from " + of("A055") +
           " where left(Status,1)='1' and A5510 not in (select Kind from StaffKinds where Probation<>'')) and "
           "B0110+A0100 not in (select B0110+A0100 from " +
           of("A025") + " where year(A2510)=" + QString::number(year) + " and isnull(A2520,'')<>'')";
}

// Of several items the one with the lowest AccountID counts, and a rule of blanks alone is trimmed
// to an empty one.
QString newStandardsRule(ado::Connection& cn, const QString& category) {
    return cn
        .value(
            "select top 1 LimitExpr from GZ_BusinessItem where BusinessID=? and Typeid=? order by AccountID",
            {standardsBusiness, category})
        .toString()
        .trimmed();
}

// For a new row n, f is the same person's row with the highest ID below it; who has no earlier row
// drops out through the inner join. Outside A003 an equal start counts too, if the order of n
// isn't among paysNoPost and a yearly rise began on that very day.
std::vector<Remark> findOvertaken(ado::Connection& cn, const QString& category, const QString& which) {
    const QString wages = common::SetTable("A058", category).name(),
                  main = common::SetTable("A001", category).name(),
                  order = "exists(select o.ID from " + common::SetTable("A055", category).name() +
                          " o where o.B0110=n.B0110 and o.A0100=n.A0100 and o.A5515 %1 and ",
                  // January's rise follows what happened in December.
        isAfterRise = "f.E5845=n.E5845 and " +
                      order.arg(QString("not in (%1)").arg(standards::paysNoPost())) +
                      "o.Status2=n.Status2) and " +
                      order.arg(QString("in (%1)").arg(standards::yearlyRises)) + "o.A5545=f.E5845)";
    // A pension follows the last rise at work.
    const QString isTooLate =
        "(f.E5845>n.E5845" + (category == "A003" ? QString() : " or " + isAfterRise) + ")";
    std::vector<Remark> out;
    for (const ado::Row row :
         cn.Execute("select m.B0110+m.A0100,m.A0101,f.E5845,n.E5845 from " + wages + " n inner join " +
                    wages + " f on f.B0110=n.B0110 and f.A0100=n.A0100 and f.ID=(select max(p.ID) from " +
                    wages + " p where p.B0110=n.B0110 and p.A0100=n.A0100 and p.ID<n.ID) inner join " + main +
                    " m on m.B0110=n.B0110 and m.A0100=n.A0100 where " + isTooLate + " and " + which +
                    " order by m.B0110,m.ID,m.A0100,n.ID")) {
        const auto month = [&](int column) { return row.date(column).date().toString("yyyy年M月"); };
        // The day is dropped before the comparison, so two starts within one month get the first
        // text, and January after March gets the second with both months.
        out.push_back({row.text(0), row.text(1).trimmed(),
                       month(2) == month(3) ? month(2) + "的正常晋升已经先办"
                                            : "现工资从" + month(2) + "起，本次从" + month(3) + "起"});
    }
    return out;
}

}  // namespace business
