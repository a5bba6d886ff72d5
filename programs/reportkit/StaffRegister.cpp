/*
 * Gathers staff, assessments and posts first and opens the template only then. Each person whose
 * result counts goes into one of two lists, code 21 on the left and 22 to 25 on the right. Current
 * staff come first, then former staff with assessments of their own, if the user sees A003. The
 * rows are put together from both lists as saveAs asks for them.
 */
#include "reportkit/StaffRegister.h"

#include <algorithm>

#include "common/CodeBook.h"

namespace reportkit {

void writeStaffRegister(const Order& order, const QString& path) {
    constexpr int firstRow = 7, fewestRows = 11, inARow = 3;
    const UnitSets sets(order);
    const common::CodeBook codes(*order.viewer.Cn);
    const auto read = [&](const char* category, const QString& condition) {
        return sets.read({"A001", category}, "A0101,A0107", isCurrent + condition, "ID,B0110,A0100");
    };
    const auto records = [&](double from, double to, const char* set, const char* field,
                             const QString& condition) {
        return ado::asPart(from, to, [&] { return sets.records({set, "A002"}, field, condition); });
    };
    const ado::Recordset staff = ado::asPart(0, 0.15, [&] { return read("A002", {}); });
    const common::PersonRows assessments = records(0.15, 0.35, "A025", "A2510,A2520", sets.ofTheYear()),
                             posts = records(0.35, 0.5, "A030", "C3001", isCurrent);

    std::vector<QVariantList> excellent, others;
    const auto add = [&](const ado::Recordset& persons, const common::PersonRows& assessed) {
        for (const ado::Row person : persons) {
            const auto assessment = assessed.last(person.text(0)), post = posts.last(person.text(0));
            const QString result = assessment ? assessment->text(2).trimmed() : QString();
            // Whoever has no assessment has an empty result and, as with other codes, enters
            // neither list.
            if (result == "21")
                excellent.push_back({shown(person.text(1)), shown(codes.description("AX", person.text(2))),
                                     post ? shown(codes.description("QN", post->text(1))) : QVariant()});
            else if (QStringList{"22", "23", "24", "25"}.contains(result))
                others.push_back({shown(person.text(1)), shown(codes.description("CC", result))});
        }
    };
    add(staff, assessments);
    if (sets.sees("A003"))
        add(read("A003", " and " + sets.formerStaff("A002")),
            sets.formerAssessments("A002", sets.ofTheYear()));
    // Groups the right side by the wording of the result; being stable, it keeps the order of
    // reading within a group.
    std::ranges::stable_sort(others, {}, [](const QVariantList& person) { return person[1].toString(); });
    order.progress(0, int(excellent.size()), int(excellent.size()));
    order.progress(1, int(others.size()), int(others.size()));

    const ado::Turn::Part writing(0.5, 1);
    workbook::Workbook sheet = openTemplate(order, "KV事业单位工作人员2010年度考核结果审核名册");
    sheet.setCell(1, 1, QString("事业单位工作人员%1年度考核结果审核名册").arg(order.year));
    sheet.setCell(4, 4, order.UnitName);
    // The longer side sets the height, with 11 rows at least. 40 others need (40 + 2) / 3 = 14.
    const int rows =
        std::max({fewestRows, int(excellent.size()), (int(others.size()) + inARow - 1) / inARow});
    sheet.saveAs(
        path, {firstRow, rows, [&](int row) {
                   // The first column gets no value. Past the last excellent person three empty
                   // cells keep the others in their columns; row 1 takes others 3 to 5, counted
                   // from 0.
                   QVariantList line{{}};
                   line << (row < int(excellent.size()) ? excellent[size_t(row)] : QVariantList{{}, {}, {}});
                   for (int i = row * inARow; i < std::min(int(others.size()), (row + 1) * inARow); ++i)
                       line << others[size_t(i)] << QVariant();
                   return line;
               }});
}

}  // namespace reportkit
