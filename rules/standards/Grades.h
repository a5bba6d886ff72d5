#pragma once

#include <map>
#include <vector>

namespace standards {

// Wages by grade (1 is the highest) and step, and how a person moves from one grade to another.
class Grades {
  public:
    using Wages = std::map<int, std::vector<double>>;  // of each grade, from step 1
    // What counts as one step when a grade up gained more: the first one of the grade, or the one by which
    // the person got to the step held.
    enum OneStep { First, Held };
    explicit Grades(Wages wages, OneStep oneStep = First) : wages_(std::move(wages)), oneStep_(oneStep) {}
    const Wages& wages() const { return wages_; }
    int lastStep(int grade) const;  // 0: no such grade

    struct Move {
        int step = 0;  // 0: there is no such place
        // A grade up gained more than a step, so the years for the next step begin anew.
        bool recounts = false;
    };
    // Grade by grade: up to the first step that pays more, down to the last one that pays no more.
    Move move(int grade, int step, int to) const;

  private:
    double wage(int grade, int step) const;
    Wages wages_;
    OneStep oneStep_;
};

}  // namespace standards
