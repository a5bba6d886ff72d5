#pragma once

#include "postmove/GradedStaff.h"

namespace postmove {

// Posts 01 (highest) to 12, grades 01 (highest) to 27 within the range of the post, steps within the grade.
class CivilServant : public GradedStaff {
  public:
    CivilServant(ado::Connection& cn, standards::Standards& standards, int workingYear);

  protected:
    bool load() override;
    void confirm(State& state, int year) override;
    void addYear(int year) override;
    bool isConfirmedBelow(const Event& event) const;
    void appoint(const Event& event) override;
    void educate(const Event& event) override;
    void place(const Event& event) override;
    StoredState stored(size_t place) const override;
    QString postCode(const State& state) const override;
    void completePost(int id) override;
    void saveMore() override;
    QString toString(const State& state) const override;

  private:
    // Grade by grade. True: it gained more than a step, so the years for the next one begin anew.
    bool doChangeLevel(Position& position, int grade) const;
    // The same for a state, which notes what it had.
    void move(State& state, int grade, int year);
    State changePost(const State& from, const QString& post, const QString& leading, int year);

    double wage(const QString& grade, const QString& step) const;
    double wage(const Position& position) const { return wage(position.grade, position.step); }

    void riseGrade(const QString& reason, int year);
    // The rise after four years comes once, when years and post would by now give a better grade than the
    // reform did.
    bool rollDue(int year);
    bool betterByReformTable(int year) const;
    // The grade that the reform gives a post so many years later. inPost: years in the post at the reform.
    QString reformGrade(const QString& post, const QString& inPost, int later) const;

    bool postChanged_ = false;  // since the reform
    int postChanges_ = 0;
    bool rolled_ = false;
    int withheld_ = 0;  // year in which that rise was due and the assessment refused it
};

}  // namespace postmove
