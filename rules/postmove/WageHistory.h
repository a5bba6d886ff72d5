#pragma once

#include <QDate>
#include <QString>
#include <vector>

#include "postmove/HistoryReader.h"
#include "postmove/HistoryWriter.h"
#include "standards/Standards.h"

namespace postmove {

// What pays a person. Civil servants: post, grade, step. Organ workers: technical grade and step. Institution
// staff: post, post grade and salary scale.
struct Position {
    QString post{}, grade{}, step{};
};

// A state of the history: from a date on, for a reason. Codes are those of the standards.
struct State {
    enum Phase { Regular, Probation, Apprenticeship } phase = Regular;
    QDate ChangeDate{};
    QString ChangeReason{};
    Position now{}, lower{};  // lower: before the last change
    QString reformGrade{}, reformStep{};
    QString Ldzw{};                       // "1" leading post, else "3"
    QString Tgnx{}, Rznx{}, LowerRznx{};  // reform years, years in the post and in the lower one
    QString XL{};                         // education
    QString SYQMONEY{};                   // wage on probation

    bool isConfirmation() const { return ChangeReason == "14" || ChangeReason == "1A"; }
};

// What happened to the person.
struct Event {
    enum Kind { Post, Education, PlacedHigher, PlacedLower } kind = Post;
    struct Situation {
        QString post{}, grade{}, leading{}, education{};
        bool operator==(const Situation&) const = default;
    };
    QDate date{};
    Situation from{}, to{};     // from: as the event of this kind before it left it
    int grades = 0, steps = 0;  // of a placement
};

// What is fixed for a staff category.
struct StaffCategory {
    const char* id;         // "A001"
    const char* probation;  // its type in the probation standards
    struct {
        const char *regular, *probation, *graduate,
            *apprentice;  // graduate: on probation with a master's degree
    } kinds;
    const PostSet& posts;
    StoredColumns stored;
    bool apprenticeship = false;       // workers: six months on probation, then an apprenticeship
    bool newcomersOnProbation = true;  // who started after the reform, whatever the post
    // a post after a new education gets a record, not only the one after probation
    bool educationGivesPosts = true;
    bool startBoundsPosts = false;        // posts from before the start of work don't count
    bool educationsHaveCodes = false;     // one without is an error, else it is passed over
    bool apprenticesAreAssessed = false;  // their years count among those that failed
};

// Works out year by year what a person would have earned in a staff category since the reform of July 2006,
// and writes it down. The categories say what years and events are worth to them.
class WageHistory {
  public:
    virtual ~WageHistory() = default;

    // Replaces the computed rows of a person, all or none. False: there is no reform result, so nothing to
    // do.
    bool transfer(const common::PersonKey& key);
    // Only computes, for a person who is given and not read.
    void run(const State& reformed, const QDate& start, int months, const std::vector<Event>& events);

    const std::vector<State>& states() const { return states_; }
    QString trace() const;  // a line for each state
    // What is missing, though the history could be written.
    const QStringList& gaps() const { return gaps_; }

  protected:
    WageHistory(ado::Connection& cn, standards::Standards& standards, int workingYear,
                const StaffCategory& category);

    // --- the rules of a category ---
    virtual bool load() = 0;                           // False: no reform result
    virtual void confirm(State& state, int year) = 0;  // the position by education; year 0: education changed
    virtual void addYear(int year) = 0;                // rises by assessments
    virtual void appoint(const Event& event) = 0;
    virtual void educate(const Event& event);
    virtual void place(const Event& event) = 0;
    // order, wage; kind where it isn't that of the category
    virtual StoredState stored(size_t place) const = 0;
    virtual QString postCode(const State& state) const = 0;  // as the post set writes it; empty: no post
    virtual void completePost(int id) = 0;                   // further columns of a new post record
    virtual void saveMore() {}
    virtual QString toString(const State& state) const = 0;

    State& base() { return states_.front(); }
    State& last() { return states_.back(); }
    const State& last() const { return states_.back(); }
    void add(State state, const QString& reason, const QDate& date);
    QDate confirmation() const { return start_.addMonths(months_); }
    // The highest one held on a day. Empty: it isn't on record.
    QString educationOn(const QDate& day) const;

    struct Probation {
        QString SYQMONEY, ZW, JB, DC, GWDJ, XJ, FIRSTMONEY, MONTHS;
    };
    // Empty texts: no standard.
    Probation probation(const QString& education) const { return probation(education, category_); }
    Probation probation(const QString& education, const StaffCategory& category) const;
    // A wage that has to stand in the standards.
    static double due(double wage, const QString& what);
    double dueToPost(double wage, const State& state) const;
    [[noreturn]] static void fail(const QString& why);

    // --- reading ---
    HistoryReader reader() const { return {cn_, category_.id, key_}; }
    QString code(const ado::Row& row, const char* column) const { return code(row, column, column); }
    QString code(const ado::Row& row, const char* column, const char* field) const;
    // What all categories have in common; the position of the base state is there already.
    void loadBase(const ado::Row& reformed, bool onProbation);
    void loadEducation(const QString& today);
    void loadPlacements(const char* steps, const char* grades = nullptr);
    // Until the confirmation: as given, or by the education held at the beginning.
    void setMonths(const StaffCategory& standard);

    ado::Connection& cn_;
    standards::Standards& standards_;
    const int workingYear_;
    const StaffCategory& category_;
    common::PersonKey key_;
    Assessments assessments_;
    QDate start_;     // of work
    int months_ = 0;  // from there to the confirmation
    std::vector<Event> events_;

  private:
    void build();
    void sortEvents();
    void startProbation(int year);
    void endProbation(int year);
    void takeEvents(int year);
    void take(const Event& event, int year);
    bool isGivenPost(const Event& event);
    State educated(const Event& event);
    bool givesPost(const Event& education);
    void save();
    QString kind(const State& state) const;
    int failedYears() const;
    QString lacking(const QString& wage, const QString& education) const;  // a reason

    std::vector<State> states_{1};  // the first one is the result of the reform
    QDate confirmed_;               // invalid: not in this history
    bool isPostGiven_ = false;      // nobody was appointed since the confirmation
    QStringList gaps_;
};

}  // namespace postmove
