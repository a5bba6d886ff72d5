/*
 * Declares the wage history for both kinds of workers in government bodies, building on the step
 * logic of graded staff: yearly rises go straight to it, while confirmation, grades and placements
 * have rules of their own.
 */
#pragma once

#include "postmove/GradedStaff.h"

namespace postmove {

// Technical and ordinary workers of government bodies.
class OrganWorker : public GradedStaff {
  public:
    enum Kind { Technical, Ordinary };
    OrganWorker(ado::Connection& cn, standards::Standards& standards, int workingYear, Kind kind);

  protected:
    bool load() override;
    void confirm(State& state, int year) override;
    void addYear(int year) override { riseStep(year); }
    void appoint(const Event& event) override;
    void place(const Event& event) override;
    StoredState stored(size_t place) const override;
    QString postCode(const State& state) const override;
    void completePost(int) override {}
    QString toString(const State& state) const override;

  private:
    bool isJsgr(const QString& grade) const;  // ordinary workers have no technical-grade wage
    double postWage(const QString& grade, const QString& step) const;

    // Kept beside the category because confirming and loading treat a technical worker on
    // probation differently.
    const Kind kind_;
};

}  // namespace postmove
