/*
 * Gathers from the database what decides about a person's rises, and counts the assessments in it.
 * readPersons() fills a hash by joined key, table by table: the first query sets key and category,
 * the later ones add to the same entries. Some loops let a later row overwrite an earlier one, so
 * their order by clauses are part of the result.
 */
#include "duewatch/Person.h"

#include <algorithm>

#include "business/OrderMarks.h"
#include "standards/StaffKinds.h"

namespace duewatch {

// The check year itself is left out: passesSince(2007, 2009) looks at 2007 and 2008.
int Person::passesSince(int first, int year) const {
    return int(std::ranges::count_if(assessments, [&](const Assessment& each) {
        return each.year >= first && each.year < year && standards::hasPassed(each.result);
    }));
}

// A year without an assessment counts like a failed one. For 2009 and a start in 2007, a pass in
// 2008 alone gives 1; without a valid start 2006 counts too and makes it 2.
int Person::yearsWithoutPass(int year, const QDate& start) const {
    int count = 0;
    for (int each = std::max(2006, start.isValid() ? start.year() : 0); each < year; ++each)
        count += passesSince(each, each + 1) == 0;
    return count;
}

Persons readPersons(ado::Connection& cn, const QString& category, const QString& keyQuery, int year) {
    const common::SetTable main("A001", category), assessments("A025", category), orders("A055", category);
    const QString whose = " where B0110+A0100 in (" + keyQuery + ")",
                  decided = whose + " and not " + business::awaitsApproval();
    Persons persons;
    const auto of = [&](const ado::Row& row) -> Person& { return persons[row.text(0) + row.text(1)]; };

    for (const ado::Row row : cn.Execute("select B0110,A0100 from " + main.name() + whose)) {
        Person& person = of(row);
        person.key = {row.text(0), row.text(1)};
        person.isCivilServant = category == "A001";
    }
    for (const ado::Row row : cn.Execute("select B0110,A0100,year(A2510),A2520 from " + assessments.name() +
                                         whose + " and A2510 is not null order by A2510,ID")) {
        // Rows come by date, so those of one year are neighbours and a look at the last entry is
        // enough.
        std::vector<Person::Assessment>& known = of(row).assessments;
        const Person::Assessment each{int(row.integer(2)), row.text(3).trimmed()};
        // Of several in a year the last one holds.
        if (!known.empty() && known.back().year == each.year)
            known.back() = each;
        else
            known.push_back(each);
    }

    // While a business is open, its order is the current one. The view joins two tables: only a plain query,
    // with what it sorts by among its columns, finds the persons' rows there without reading all.
    for (const ado::Row row :
         cn.Execute("select B0110,A0100,A5510,E5504,E5507,left(Status,1) isCurrent,ID from " +
                    orders.viewAll() + decided + " order by isCurrent,ID")) {
        // The current row sorts last and so overwrites the others. An empty year reads as 0 and
        // leaves what an earlier row gave; 2003 is raised to 2006.
        Person& person = of(row);
        person.kind = row.text(2).trimmed();
        if (const int year = row.text(3).toInt(); year > 0) person.gradeChange = std::max(2006, year);
        if (const int year = row.text(4).toInt(); year > 0) person.stepChange = std::max(2006, year);
    }
    for (const ado::Row row :
         cn.Execute("select B0110,A0100,A5510,A5515,E5511,A5545,ID from " + orders.viewAll() + decided +
                        " and year(A5545)>=? order by A5545,ID",
                    {year - 1}))
        of(row).orders.push_back(
            {row.text(2).trimmed(), row.text(3).trimmed(), row.text(4).trimmed(), row.date(5).date()});
    // Who has no such order keeps an invalid date, which yearsWithoutPass() takes as a start in
    // 2006.
    for (const ado::Row row :
         cn.Execute("select B0110,A0100,min(A5545) from " + orders.view() + whose + " and A5515 in (" +
                    standards::confirmationReasons + ") and A5545>'2006-06-30' group by B0110,A0100"))
        of(row).placed = row.date(2).date();
    return persons;
}

}  // namespace duewatch
