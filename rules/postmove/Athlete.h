#pragma once

#include <QDate>
#include <vector>

#include "postmove/HistoryReader.h"
#include "postmove/HistoryWriter.h"
#include "postmove/clsAthlete.h"
#include "standards/Standards.h"

namespace postmove {

// Athletes have two allowances instead of a wage: the basic one rises by a step in each competent year, the
// one for results with the best result so far.
class Athlete {
  public:
    Athlete(ado::Connection& cn, standards::Standards& standards, int workingYear)
        : cn_(cn), standards_(standards), workingYear_(workingYear), assessments_(workingYear) {}

    // Replaces the computed rows of a person, all or none.
    bool transfer(const common::PersonKey& key);

  private:
    struct State {
        QDate ChangeDate;
        QString ChangeReason;
        QString DC, JCJT, CJJT;  // step, basic allowance, allowance for results
    };
    struct Award {
        QDate HJSJ;
        QString BSCC, BSMC;  // level and rank of a competition
        QString HJXMXZ, DYXZ, SFSCHDGJ, SFCJL;
        int steps = 0;  // of an award without a result: 1 and 2 up, more down
        bool isResult() const { return !BSCC.isEmpty() && !BSMC.isEmpty(); }
        bool countsLower() const { return DYXZ != "01"; }
        QDate nextYear() const { return QDate(HJSJ.year() + 1, 1, 1); }
    };

    void load(const common::PersonKey& key);
    void build();
    void add(const QString& reason, const QDate& date, int step);
    void addResults(const QDate& date);
    bool isOnFirstScale() const { return HYRY_ == "18" || HYRY_ == "1A" || HYRY_ == "1B"; }
    bool hasFixedAllowance() const { return HYRY_ == "1B"; }  // instead of steps
    void evaluate(const std::vector<Award>& results);
    void firstScale(const std::vector<Award>& results);
    void secondScale(const std::vector<Award>& results);
    int repeatedChampionship(const Award& award) const;

    ado::Connection& cn_;
    standards::Standards& standards_;
    const int workingYear_;
    const clsAthlete scales_;
    Assessments assessments_;
    QDate start_;
    QString HYRY_;  // kind of athlete
    std::vector<Award> awards_;
    std::vector<State> states_;
    int best_ = 0;         // highest allowance for results so far
    bool raised_ = false;  // since the reform, other than by a first championship
};

}  // namespace postmove
