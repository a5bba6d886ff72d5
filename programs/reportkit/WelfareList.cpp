/*
 * Lists the assessment and the wage of the persons of two categories in one workbook. The
 * constructor does all the reading: add() runs for one part after the other and appends to the
 * same lines and total. save() then puts them into the template without another query. Reading
 * takes the progress up to Order::read, writing the rest.
 */
#include "reportkit/WelfareList.h"

#include "ado/Steps.h"

namespace reportkit {

namespace {

// The wage is the last of the nine values that add() puts in a line, so the total stands under it.
constexpr int firstPerson = 4, wageColumn = 9;

}  // namespace

WelfareList::WelfareList(const Order& order) : order_(order), sets_(order), codes_(*order.viewer.Cn) {
    const ado::Turn::Part reading(0, Order::read);
    for (int part = 0; part < int(categories.size()); ++part) add(part);
}

void WelfareList::add(int part) {
    const QString& category = categories[part];
    // C9587 is read for the first part alone; in the second, column 5 doesn't exist and mustn't be
    // asked for.
    const bool hasKind = part == 0;
    // The page still gets its number, a zero.
    if (!sets_.sees(category)) return order_.progress(part, 0, 0);
    const ado::Turn::Part all(part / 2.0, (part + 1) / 2.0);
    const ado::Recordset persons = ado::asPart(0, 0.2, [&] {
        return sets_.read({"A001", category}, QString("A0101,A0107,A0111,C0139") + (hasKind ? ",C9587" : ""),
                          isCurrent + (" and " + sets_.staff(category)), "ID,B0110,A0100");
    });
    const int count = persons.RecordCount();
    order_.progress(part, 0, count);
    const auto records = [&](double from, double to, const char* set, const char* field,
                             const QString& condition) {
        return ado::asPart(from, to, [&] { return sets_.records({set, category}, field, condition); });
    };
    const UnitSets::Paid paid = sets_.paid(category);
    // Both are read for the whole category at once and looked up by the joined key. Rows come
    // sorted by ID within a person, so the last is his latest.
    const common::PersonRows assessments = records(0.2, 0.5, "A025", "A2520", sets_.ofTheYear()),
                             wages = records(0.5, 0.7, "A058", "C5877", paid.condition);
    const ado::Turn::Part lines(0.7, 1);
    ado::Steps steps(count);
    for (int i = 0; i < count; ++i) {
        const ado::Row person = persons.at(i);
        const auto result = assessments.last(person.text(0)), wage = wages.last(person.text(0));
        // Without a wage the cell stays empty and the total gets 0.
        const QVariant amount = wage ? wage->value(1) : QVariant();
        total_ += amount.toDouble();
        // Numbers run on: after 12 persons in the first part the second begins with 13. The sixth
        // column is left empty.
        lines_.push_back({int(lines_.size()) + 1,
                          shown(person.text(1)),
                          shown(codes_.description("AX", person.text(2))),
                          shownDay(person, 3),
                          shown(person.text(4)),
                          {},
                          hasKind ? shown(codes_.description("PQ", person.text(5))) : QVariant(),
                          result ? shown(codes_.description("CC", result->text(1))) : QVariant(),
                          amount});
        order_.progress(part, i + 1, count);
        steps.next();
    }
}

void WelfareList::save(const QString& path) const {
    const ado::Turn::Part writing(Order::read, 1);
    workbook::Workbook sheet = openTemplate(order_, "公益性岗位人员考核结果");
    sheet.setCell(2, 3, order_.UnitName);
    // The total is set in row 5 of the template, however many lines there are; saveAs() gets the
    // lines afterwards.
    sheet.setCell(firstPerson + 1, wageColumn, total_);
    sheet.saveAs(path, {firstPerson, int(lines_.size()), [&](int line) { return lines_[size_t(line)]; }});
}

}  // namespace reportkit
