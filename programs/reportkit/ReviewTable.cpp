/*
 * Counts the staff, their assessment results and the wages behind them for one year, and fills a
 * review form with the figures. Review does all its reading in the constructor, mostly through
 * grouped SQL statements, and collects counts and wage sums by result code; write() then derives
 * shares and payments from them. A ReviewKind supplies the form, the conditions and the result
 * codes, so two different forms share the same steps.
 */
#include "reportkit/ReviewTable.h"

#include <cmath>

#include "common/CodeBook.h"
#include "common/WageAmounts.h"

namespace reportkit {

namespace {

constexpr int longestNames = 32'000;  // a cell holds 32,767 letters

// Cells of row 8 for the number and the share of a result.
struct ResultCells {
    const char* result;
    int count, share;
};
constexpr ResultCells resultCells[] = {{"21", 2, 3},   {"22", 5, 8},   {"23", 11, 14}, {"24", 15, 17},
                                       {"25", 20, 22}, {"28", 25, 26}, {"27", 29, 31}, {"29", 35, 37}};

// Codes 21 and 22 become ('21','22'), ready to follow "in".
QString codeList(const QStringList& codes) {
    return "('" + codes.join("','") + "')";
}

class Review {
  public:
    Review(const Order& order, const ReviewKind& kind)
        : order_(order), kind_(kind), sets_(order), codes_(*order.viewer.Cn) {
        // The order matters: readCounts() and readWages() assign their figures, while
        // addFormerStaff() adds to them and would be overwritten if it ran earlier. Its names also
        // follow those of the present staff.
        readCounts();
        readWages();
        readNames();
        addFormerStaff();
    }

    void write(workbook::Workbook& sheet) const;
    int compulsoryPosts() const { return compulsoryPosts_; }

  private:
    QString taking(const QString& category) const;
    QString compulsory(const QString& category) const;
    QString retired(int month) const;
    QString assessments(const QStringList& results) const;
    ado::Recordset read(const QString& statement);
    int count(const QString& table, const QString& condition);
    void readCounts();
    void readWages();
    void readNames();
    void addFormerStaff();
    void addName(const ado::Row& person, const QString& result);
    QString share(int count) const;

    const Order& order_;
    const ReviewKind& kind_;
    const UnitSets sets_;
    const common::CodeBook codes_;
    int staff_ = 0, retired_ = 0, assessed_ = 0, compulsoryPosts_ = 0;
    QMap<QString, int> results_;
    QMap<QString, double> wages_;  // of all who have the result
    double retiredWages_ = 0;
    QString names_;    // of those whose result is told
    int unnamed_ = 0;  // for whom the cell has no room
    int done_ = 0;     // statements, of six before the names
};

// Used twice, to count these posts and to leave their holders out in taking(), so both always mean
// the same persons.
QString Review::compulsory(const QString& category) const {
    return "left(C3010,2)='01' and " + QString(kind_.isCurrent) + " and " + sets_.ownPersons(category);
}

// Condition on the rows of a set: their persons take part in the review.
QString Review::taking(const QString& category) const {
    const QString own = sets_.ownPersons(category);
    if (!kind_.leavesOutCompulsory) return own;
    return own + " and B0110+A0100 not in (select B0110+A0100 from A030" + category + " where " +
           compulsory(category) + ")";
}

QString Review::retired(int month) const {
    return QString(kind_.isCurrent) + " and " + sets_.retiredSince(month, {"A002"}) + " and " +
           taking("A003");
}

QString Review::assessments(const QStringList& results) const {
    return sets_.ofTheYear() + " and A2520 in " + codeList(results) + " and " + taking("A002");
}

ado::Recordset Review::read(const QString& statement) {
    // Each statement moves the progress on by an eighth. After the six possible ones it stands at
    // 6/8, the 0.75 from which readNames() goes on.
    const auto part = ado::Turn::Part::step(done_++, 8, ado::Turn::Part::OneStatement);
    return sets_.cn().Execute(statement);
}

int Review::count(const QString& table, const QString& condition) {
    return int(read("select count(*) from " + table + " where " + condition).row().integer(0));
}

void Review::readCounts() {
    sets_.require({"A001", "A002"}, "A0101");
    sets_.require({"A025", "A002"}, "A2510,A2520");
    if (kind_.leavesOutCompulsory) {
        sets_.require({"A030", "A002"}, "C3010");
        compulsoryPosts_ = count("A030A002", compulsory("A002"));
    }
    staff_ = count("A001A002",
                   QString(kind_.isCurrent) + " and " + sets_.staff("A002") + " and " + taking("A002"));
    // If the user may not see the retired, retired_ stays 0 and later adds nothing to counts or
    // shares.
    if (sets_.sees("A003")) {
        sets_.require({"A001", "A003"}, "G0124");
        retired_ = count("A001A003", retired(kind_.firstRetirementMonth));
    }
    for (const ado::Row row : read("select A2520,count(*) from A025A002 where " + assessments(kind_.results) +
                                   " group by A2520")) {
        // Trimmed, because the figures are later looked up by the bare code, such as "22".
        results_[row.text(0).trimmed()] = int(row.integer(1));
        assessed_ += int(row.integer(1));
    }
}

void Review::readWages() {
    const common::WageAmounts wage(sets_.cn(), {"A058", "A002"}), pension(sets_.cn(), {"A058", "A003"});
    sets_.require({"A058", "A002"}, wage.names().join(','));
    const UnitSets::Paid paid = sets_.paid("A002", kind_.isCurrent);
    // A person's wage counts once for a result, however often he has it.
    for (const ado::Row row :
         read("select A2520,sum(" + wage.sum() + ") from (select * from A058A002 where " + paid.condition +
              " and " + sets_.ownPersons("A002") +
              ") w inner join (select distinct B0110 unit,A0100 person,A2520 from A025A002 where " +
              assessments(kind_.results) + ") r on w.B0110=r.unit and w.A0100=r.person group by A2520"))
        wages_[row.text(0).trimmed()] = row.number(1);
    if (!sets_.sees("A003")) return;
    const UnitSets::Paid pensions = sets_.paid("A003", kind_.isCurrent);
    // A sum over no rows is null in SQL; isnull turns it into 0.
    retiredWages_ = read("select isnull(sum(" + pension.sum() + "),0) from A058A003 where " +
                         pensions.condition + " and " + sets_.ownPersons("A003") +
                         " and B0110+A0100 in (select B0110+A0100 from A001A003 where " + retired(2) + ")")
                        .row()
                        .number(0);
}

void Review::readNames() {
    const common::PersonRows results = ado::asPart(0.75, 0.9, [&] {
        return sets_.records({"A025", "A002"}, "A2520", assessments(kind_.listed));
    });
    const ado::Recordset staff = ado::asPart(0.9, 1, [&] {
        return sets_.read({"A001", "A002"}, "A0101", kind_.isCurrent, "ID,B0110,A0100");
    });
    // Goes through the staff rather than the results, so names appear in the order of the staff
    // list. Whoever has no listed result is passed over; of several, the last one is told.
    for (const ado::Row person : staff)
        if (const auto result = results.last(person.text(0))) addName(person, result->text(1));
}

void Review::addName(const ado::Row& person, const QString& result) {
    const QString text = codes_.description("CC", result).trimmed();
    if (text.isEmpty()) return;
    // The length is tested before the entry is added, so the text may pass the limit by one entry.
    // The room up to the cell's own limit takes that entry and the closing note on how many are
    // unnamed.
    if (names_.size() < longestNames)
        names_ += person.text(1).trimmed() + "　" + text + "  ";
    else
        ++unnamed_;
}

// They have retired since the year.
void Review::addFormerStaff() {
    if (!sets_.sees("A003")) return;
    const ado::Recordset persons =
        sets_.read({"A001", "A003"}, "A0101",
                   QString(kind_.isCurrent) + " and " + sets_.formerStaff("A002") + " and " + taking("A003"));
    if (persons.RecordCount() == 0) return;
    const UnitSets::Paid paid = sets_.paid("A003", kind_.isCurrent);
    const QString amounts = common::WageAmounts(sets_.cn(), {"A058", "A003"}).sum();
    // Column 0 holds the person's key and column 1 the finished wage sum, which number(1) takes
    // below.
    const common::PersonRows results = sets_.formerAssessments("A002", sets_.ofTheYear()),
                             wages(sets_.cn().Execute("select B0110+A0100," + amounts +
                                                      " from A058A003 where " + paid.condition + " and " +
                                                      sets_.ownPersons("A003") + " order by B0110,A0100,ID"));
    for (const ado::Row person : persons) {
        // Counted as staff even without any assessment; write() then shows such persons in the
        // difference between staff and assessed.
        ++staff_;
        const auto wage = wages.last(person.text(0));
        QSet<QString> counted;
        QString told;
        const auto [begin, end] = results.of(person.text(0));
        for (int i = begin; i < end; ++i) {
            const QString result = results.rows.at(i).text(2).trimmed();
            // Codes to be named and codes to be counted are separate lists, so this comes before
            // the test that skips uncounted results. The last listed result wins.
            if (kind_.listed.contains(result)) told = result;
            if (!kind_.results.contains(result)) continue;
            ++results_[result];
            ++assessed_;
            // The same rule as in the statement of readWages(): with two rows of result 22 the
            // count rises by two, but the wage is added once.
            if (wage && !counted.contains(result)) wages_[result] += wage->number(1);
            counted << result;
        }
        addName(person, told);
    }
}

QString Review::share(int count) const {
    // The retired belong to the whole in both kinds of review, since they are also counted under
    // result 22. 45 of 60 give "75.00%", and an empty unit gives "0.00%" instead of a division by
    // zero.
    const int all = assessed_ + retired_;
    return QString::number(all > 0 ? count * 100.0 / all : 0, 'f', 2) + "%";
}

void Review::write(workbook::Workbook& sheet) const {
    sheet.setCell(1, 1, QString("%1年度事业单位岗位考核审核表").arg(order_.year));
    sheet.setCell(4, 6, order_.UnitName);
    // What the user may not see of the unit is left for his pen.
    sheet.setCell(4, 19, shown(codes_.description("BD", sets_.ofUnit("B001", "B0160", false).toString())));
    sheet.setCell(4, 32, sets_.ofUnit("B004", "D0411", true));
    sheet.setCell(5, 6, staff_);
    sheet.setCell(5, 16, assessed_ + (kind_.assessedWithRetired ? retired_ : 0));
    sheet.setCell(5, 24, staff_ - assessed_);
    sheet.setCell(5, 32, retired_);

    // Who retired this year counts as competent.
    const auto countOf = [&](const char* result) {
        return results_.value(result) + (qstrcmp(result, "22") == 0 ? retired_ : 0);
    };
    for (const ResultCells& cells : resultCells) {
        // Cells of results that this kind doesn't count are left as the template has them.
        if (!kind_.results.contains(cells.result)) continue;
        sheet.setCell(8, cells.count, countOf(cells.result));
        sheet.setCell(8, cells.share, share(countOf(cells.result)));
    }
    sheet.setCell(9, 9, names_ + (unnamed_ > 0 ? QString("另有%1人").arg(unnamed_) : QString()));
    sheet.fitRow(9, 9);

    double total = 0;
    // Writes a row's count and payment and adds the payment to the total: with part 0.6, wages of
    // 50000 give 30000. "more" is added in full, after the share is taken.
    const auto writePay = [&](int row, const char* result, double part, double more = 0) {
        const double wages = part * wages_.value(result) + more;
        sheet.setCell(row, 7, countOf(result));
        sheet.setCell(row, 22, wages);
        total += wages;
    };
    writePay(10, "21", 1);
    writePay(11, "22", 1, retiredWages_);
    if (kind_.paysBasic) writePay(12, "23", 0.6);
    // Result 25 moves up to row 12 when the row for 23 isn't written.
    writePay(kind_.paysBasic ? 13 : 12, "25", 0.5);
    // Must come after the last writePay(), which is what builds up the total.
    sheet.setCell(11, 30, total);
}

}  // namespace

// A static object, since Review keeps only a reference to its kind. Code 26 is in "listed" but not
// in "results": such persons are named without being counted.
const ReviewKind& institutionReview() {
    static const ReviewKind kind{.form = "年度岗位考核审核表",
                                 .isCurrent = reportkit::isCurrent,
                                 .leavesOutCompulsory = true,
                                 .firstRetirementMonth = 1,
                                 .assessedWithRetired = true,
                                 .paysBasic = false,
                                 .results = {"21", "22", "23", "24", "25", "27", "28", "29"},
                                 .listed = {"23", "24", "26", "27", "28", "29"}};
    return kind;
}

// Differs from the other kind in more than the form: it has its own condition for current records,
// leaves nobody out for compulsory posts, counts the retired from month 2, shows them apart from
// the assessed and pays 0.6 for result 23.
const ReviewKind& cityReview() {
    static const ReviewKind kind{.form = "KV年度岗位考核审核表",
                                 .isCurrent = "Status='1000000000'",
                                 .leavesOutCompulsory = false,
                                 .firstRetirementMonth = 2,
                                 .assessedWithRetired = false,
                                 .paysBasic = true,
                                 .results = {"21", "22", "23", "24", "25", "27"},
                                 .listed = {"23", "24", "26", "27"}};
    return kind;
}

void writeReviewTable(const Order& order, const ReviewKind& kind, const QString& path) {
    const Review review(order, kind);
    // The number of compulsory posts is handed on in place of a number of persons; it is 0 for a
    // kind that doesn't leave them out. All reading is done by now, so the template is opened only
    // when the figures are complete.
    order.progress(0, 0, review.compulsoryPosts());
    workbook::Workbook sheet = openTemplate(order, kind.form);
    review.write(sheet);
    sheet.saveAs(path);
}

}  // namespace reportkit
