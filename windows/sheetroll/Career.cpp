#include "sheetroll/Career.h"

#include <QStringList>
#include <algorithm>
#include <cstdlib>
#include <optional>

namespace sheetroll {

namespace {

const QDate reform(2006, 7, 1);

// Change reasons (class BY) by what they change.
const QStringList gradeReasons{"02", "07", "11", "12", "14", "16", "17", "18", "19"};
const QStringList stepReasons{"03", "05", "14", "26"};
// These changes are paid from the next month on.
const QStringList paidLater{"11", "14", "16", "17", "18", "19"};

std::optional<int> number(const QString& text) {
    bool ok = false;
    const int value = text.toInt(&ok);
    return ok ? std::optional(value) : std::nullopt;
}

bool isOfKind(const QString& reason, Career::OrderKind kind) {
    const bool ofGrade = gradeReasons.contains(reason), ofStep = stepReasons.contains(reason);
    switch (kind) {
        case Career::GradeOrder: return ofGrade;
        case Career::StepOrder: return ofStep;
        case Career::OtherOrder: return !ofGrade && !ofStep && !reason.isEmpty();
        case Career::FirstOrder: break;
    }
    return false;
}

bool hasOtherGradeOrStep(const Record& a, const Record& b) {
    return a.grade != b.grade || a.step != b.step;
}

}  // namespace

const std::vector<Line>& Career::lines(std::vector<Record> records, std::vector<Order> orders) {
    orders_ = std::move(orders);
    lines_.clear();
    unplaced_.clear();
    changes_ = 0;
    const int start = startingRow(records);
    ApplyChangeReasonRules(records);
    RemoveListedRows(records);
    for (size_t i = 0; i < records.size(); ++i) place(records[i], i == 0);
    if (!lines_.empty() && lines_[0].rows[Start] < 0) lines_[0].rows[Start] = start;
    return lines_;
}

// Of the wage that somebody had on the first day, though it began before.
int Career::startingRow(const std::vector<Record>& records) const {
    const Record* last = nullptr;
    for (const Record& record : records)
        if (start_.isValid() && record.paid <= start_ && (!last || record.paid >= last->paid)) last = &record;
    return last ? last->row : -1;
}

void Career::ApplyChangeReasonRules(std::vector<Record>& records) {
    std::vector<Month> months;
    for (const Record& record : records) months.emplace_back(record.paid);
    const Record* before = nullptr;
    for (size_t i = 0; i < records.size(); ++i) {
        Record& record = records[i];
        const bool isFurther = before && Month(before->paid) == months[i];
        if (const QString own = ownReason(months, i); !own.isEmpty()) {
            record.reason = own;
        } else if (isFurther) {
            record.reason = reasonOf(moveBetween(*before, record), record, *before);
        } else {
            ordinals_.fill(before ? 1 : 0);
            record.reason = GetChangeOrderOfMonth(record.paid, FirstOrder, 1);
        }
        const bool moves = paidLater.contains(record.reason) && isPaidLater(record, isFurther);
        record.changed = moves ? record.paid.addMonths(-1) : record.paid;
        before = &record;
    }
}

// Where a month has an order for each of its records, they belong together in their turn. Else one has to be
// found by what the record changes.
QString Career::ownReason(const std::vector<Month>& months, size_t record) const {
    const Month& month = months[record];
    QStringList reasons;
    for (const Order& order : orders_)
        if (order.month == month) reasons << order.reason;
    if (std::ranges::count(months, month) != reasons.size()) return {};
    return reasons[std::count(months.begin(), months.begin() + long(record), month)];
}

QString Career::GetChangeOrderOfMonth(const QDate& day, OrderKind kind, int ordinal) const {
    const Month month(day);
    const Order *first = nullptr, *found = nullptr;
    int count = 0;
    for (const Order& order : orders_) {
        if (order.month != month) continue;
        if (++count == 1) first = &order;
        if (ordinal > 0 && isOfKind(order.reason, kind)) found = &order, --ordinal;
    }
    // A single order is the reason of all changes of its month, whatever it's about.
    if (kind == FirstOrder || count == 1) found = first;
    if (found && !found->reason.isEmpty()) return found->reason;
    if (month.month == 1 && month.year > 2006)
        return kind == GradeOrder ? "07" : kind == StepOrder ? "05" : "";
    return day <= reform ? "21" : "";
}

Career::Move Career::moveBetween(const Record& before, const Record& record) {
    const auto grade = number(before.grade), step = number(before.step);
    if (!grade || !step) return Unknown;
    const auto newGrade = number(record.grade), newStep = number(record.step);
    if (!newGrade || !newStep) return Other;
    const int grades = std::abs(*newGrade - *grade), steps = std::abs(*newStep - *step);
    return grades == 1 ? OneGrade : grades > 1 ? Grades : steps == 1 ? OneStep : Other;
}

QString Career::reasonOf(Move move, const Record& record, const Record& before) {
    switch (move) {
        case Unknown: return {};
        case OneGrade: return nextOrder(record, GradeOrder);
        case Grades: return "11";
        case OneStep: return "05";
        case Other: break;
    }
    return before.paid > reform ? nextOrder(record, OtherOrder) : "21";
}

void Career::RemoveListedRows(std::vector<Record>& records) const {
    // An empty reason is that of a change without an order. It's listed, so that somebody asks for the order.
    const auto hasListedReason = [this](const Record& record) {
        return reasons_.isEmpty() ||
               (!record.reason.isNull() && (record.reason.isEmpty() || reasons_.contains(record.reason)));
    };
    const Record* before = nullptr;
    size_t listed = 0;
    for (Record& record : records) {
        record.isListed = hasListedReason(record) && (!before || isChange(record, *before));
        const bool stays = record.isListed || isStart(record);
        if (stays) std::swap(records[listed], record);
        before = stays ? &records[listed++] : &record;
    }
    records.resize(listed);
}

void Career::show(Group moment, const Record& record) {
    if (lines_.empty()) addLine();
    Line& line = lines_.back();
    line.rows[moment] = record.row;
    line.changed[moment] = record.changed;
    if (moment == Change) line.reason = record.reason;
}

void Career::addChange(const Record& record) {
    if (++changes_ > 1) addLine();
    show(Change, record);
}

void Career::restart(const Record& record) {
    for (const Line& line : lines_)
        for (const Group moment : {Change, YearStart, Now})
            if (line.rows[moment] >= 0) unplaced_.push_back(line.changed[moment]);
    lines_.clear();
    show(Start, record);
}

namespace {

// Changes of the two years before the roster's, beginning with the wage on 1 January.
class CivilServants : public Career {
  public:
    CivilServants(int year, const QStringList& reasons) : Career(year, reasons, QDate(year - 2, 1, 1)) {}

  protected:
    bool isPaidLater(const Record& record, bool) const override { return record.paid < yearStart_; }

    bool isChange(const Record& record, const Record& before) const override {
        return number(record.grade) && number(record.step) &&
               (hasOtherGradeOrStep(record, before) || record.changed >= yearStart_);
    }

    bool isStart(const Record& record) const override {
        return record.paid == start_ && number(record.grade) && number(record.step);
    }

    void place(const Record& record, bool first) override {
        static const QStringList yearly{"02", "05", "07", "21"};
        if (record.paid == start_) {
            restart(record);
            const bool isChange =
                !first && record.isListed && record.changed == start_ && !yearly.contains(record.reason);
            if (isChange) ++changes_, show(Change, record);
        } else if (record.changed >= yearStart_) {
            // New standards promote nobody, either.
            const bool promoted =
                record.changed == yearStart_ && record.reason != "05" && record.reason != "1F";
            if (promoted) show(YearStart, record);
            // A rise by assessment may lift grade and step in one order, and is the wage from then on.
            if (!promoted || record.reason == "02") show(Now, record);
        } else if (record.changed >= start_) {
            addChange(record);
        }
    }
};

// Their grade is the technical grade.
class OrganWorkers : public CivilServants {
  public:
    using CivilServants::CivilServants;

  protected:
    QString reasonOf(Move move, const Record& record, const Record& before) override {
        return move == OneGrade || move == Grades ? "16" : CivilServants::reasonOf(move, record, before);
    }
};

// All changes of grade or step since the reform, and what the roster's year brings.
class Promotions : public Career {
  public:
    Promotions(int year, const QStringList& reasons) : Career(year, reasons) {}

  protected:
    QString reasonOf(Move move, const Record& record, const Record& before) override {
        return move == OneStep ? nextOrder(record, StepOrder) : Career::reasonOf(move, record, before);
    }

    // The first grade after probation isn't a promotion.
    bool isChange(const Record& record, const Record& before) const override {
        return number(before.grade) && number(before.step) && hasOtherGradeOrStep(record, before);
    }

    void place(const Record& record, bool first) override {
        if (!first && record.paid < lastPaid_) {
            if (record.changed > reform) unplaced_.push_back(record.changed);
            return;
        }
        lastPaid_ = record.paid;
        if (record.changed >= yearStart_)
            show(Now, record);
        else if (record.changed > reform)
            addLine(), show(Change, record);
        else if (!first && lines_.empty())
            addLine();
    }

  private:
    QDate lastPaid_;
};

// Changes of the year before the roster's, beginning with the wage on 1 January.
class InstitutionStaff : public Career {
  public:
    InstitutionStaff(int year, const QStringList& reasons) : Career(year, reasons, QDate(year - 1, 1, 1)) {}

  protected:
    bool isPaidLater(const Record&, bool isFurther) const override { return !isFurther; }
    // Further changes of a month without an order of their own have no reason.
    QString reasonOf(Move, const Record&, const Record&) override { return {}; }
    bool isChange(const Record&, const Record&) const override { return true; }

    void place(const Record& record, bool) override {
        if (record.paid == start_)
            restart(record);  // of several changes of that day the last one holds
        else if (record.changed >= yearStart_)
            show(Now, record);
        else if (record.changed >= start_)
            addChange(record);
    }
};

}  // namespace

std::unique_ptr<Career> Career::of(RosterType type, int year, const QStringList& reasons) {
    switch (type) {
        case CivilServantRoster: return std::make_unique<CivilServants>(year, reasons);
        case PromotionRoster: return std::make_unique<Promotions>(year, reasons);
        case WorkerRoster: return std::make_unique<OrganWorkers>(year, reasons);
        case InstitutionRoster: break;
    }
    return std::make_unique<InstitutionStaff>(year, reasons);
}

}  // namespace sheetroll
