#pragma once

#include <map>
#include <vector>

namespace standards {

// Wages by grade (1 is the highest) and step, and how a person moves from one grade to another.
class Grades {
  public:
    using Wages = std::map<int, std::vector<double>>;  // of each grade, from step 1
    explicit Grades(Wages wages) : wages_(std::move(wages)) {}
    const Wages& wages() const { return wages_; }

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
};

}  // namespace standards
