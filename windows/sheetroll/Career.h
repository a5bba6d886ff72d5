#pragma once

#include <QDate>
#include <QStringList>
#include <array>
#include <memory>
#include <vector>

namespace sheetroll {

enum RosterType { CivilServantRoster, PromotionRoster, WorkerRoster, InstitutionRoster };

// One wage record of a person.
struct Record {
    int row = 0;  // in the recordset that it comes from
    QDate paid;   // from this day on
    QString grade, step;
    // What the rules find out:
    QDate changed;   // day of the change; some are paid from the next month on
    QString reason;  // null: nobody knows
    bool isListed = false;
};

struct Month {
    int year, month;
    explicit Month(const QDate& day) : year(day.year()), month(day.month()) {}
    bool operator==(const Month&) const = default;
};

struct Order {
    Month month;
    QString reason;
};

// Groups of columns. The first four show a wage, each at a moment of its own.
enum Group { Start, Change, YearStart, Now, Person, LastYear, YearBefore };

// For each moment the record whose wage it shows; -1: none.
struct Line {
    std::array<int, 4> rows{-1, -1, -1, -1};
    std::array<QDate, 4> changed;  // the days of their changes
    QString reason;                // of the record in Change
};

// Turns a person's wage records into the lines of a roster: the wage on the day from which changes count, one
// line a change, and the wage since 1 January of the roster's year. Each roster has its own rules for what is
// a change and where it stands.
//
// Records and orders come as they were entered, which needn't be the order of their days.
class Career {
  public:
    // With the reasons (class BY) of the changes that the roster lists; none: of all.
    static std::unique_ptr<Career> of(RosterType type, int year, const QStringList& reasons);
    virtual ~Career() = default;

    const std::vector<Line>& lines(std::vector<Record> records, std::vector<Order> orders);
    // Days of changes that were entered too late to have a place in the roster.
    const std::vector<QDate>& unplaced() const { return unplaced_; }

    enum OrderKind { GradeOrder, StepOrder, OtherOrder, FirstOrder };

  protected:
    // Start: the day of the starting wage; none: the roster doesn't show it.
    Career(int year, const QStringList& reasons, const QDate& start = {})
        : start_(start), yearStart_(year, 1, 1), reasons_(reasons) {}

    // Reason of the n-th order of this kind in the month, or the last one when there are fewer.
    QString GetChangeOrderOfMonth(const QDate& day, OrderKind kind, int ordinal) const;
    QString nextOrder(const Record& record, OrderKind kind) {
        return GetChangeOrderOfMonth(record.paid, kind, ++ordinals_[kind]);
    }

    // What moved between two records of one month.
    enum Move { Unknown, OneGrade, Grades, OneStep, Other };
    static Move moveBetween(const Record& before, const Record& record);
    virtual QString reasonOf(Move move, const Record& record, const Record& before);

    // Does a change whose reason is paid later count for the month before? Further: it isn't the first one of
    // its month.
    virtual bool isPaidLater(const Record&, bool /*isFurther*/) const { return true; }
    // Is a record of a listed reason a change? Before: the one entered before it, listed or not.
    virtual bool isChange(const Record& record, const Record& before) const = 0;
    // Is it the starting wage, also when its change isn't listed?
    virtual bool isStart(const Record&) const { return false; }
    virtual void place(const Record& record, bool first) = 0;

    void addLine() { lines_.emplace_back(); }
    void show(Group moment, const Record& record);  // in the last line
    void addChange(const Record& record);           // the first one stands beside the starting wage
    void restart(const Record& record);             // with its wage as the starting wage

    const QDate start_, yearStart_;
    std::vector<Line> lines_;
    int changes_ = 0;
    std::vector<QDate> unplaced_;

  private:
    void ApplyChangeReasonRules(std::vector<Record>& records);
    void RemoveListedRows(std::vector<Record>& records) const;
    QString ownReason(const std::vector<Month>& months, size_t record) const;
    int startingRow(const std::vector<Record>& records) const;

    const QStringList reasons_;
    std::vector<Order> orders_;
    std::array<int, 4> ordinals_{};  // of the month's orders, by kind
};

}  // namespace sheetroll
