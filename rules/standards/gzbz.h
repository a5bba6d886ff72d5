#pragma once

#include <QHash>
#include <QSet>

#include "ado/Connection.h"

namespace standards {

// The wage standards as an approval looks them up: whole yuan, 0 where a table has no such entry. Each amount
// is read once. A table that can't be read throws, so that nobody passes for that.
//
// "raise" is a text with thousandths by which the standards of institutions are raised; what is no number
// raises nothing. "marked" chooses the amounts of geological field staff, which aren't raised.
class gzbz {
  public:
    explicit gzbz(ado::Connection& cn) : cn_(cn) {}

    int GetJgGwyZwgzStandard(const QString& post, const QString& leading);
    int GetJgGwyJbgzStandard(const QString& grade, const QString& step);
    int GetJgJsgrGwgzStandard(const QString& technicalGrade, const QString& step);
    int GetJgJsgrJsdjgzStandard(const QString& technicalGrade);
    int GetJgPtgrGwgzStandard(const QString& step);
    int GetSyGlryGwgzStandard(const QString& post, bool marked, const QString& raise);
    int GetSyZyjsryGwgzStandard(const QString& post, bool marked, const QString& raise);
    int GetSyGrGwgzStandard(const QString& post, bool marked, const QString& raise);
    int GetSyGlZyjsXjgzStandard(const QString& scale, const QString& raise);
    int GetSyGrXjgzStandard(const QString& scale, const QString& raise);
    // By kind of staff: 21 management, 22 professional staff, 23 technical and 24 ordinary workers; post
    // grades as persons have them: 107, 212.
    int GetSyGwgzStandard(const QString& kind, const QString& postGrade, bool marked, const QString& raise);
    int GetSyXjgzStandard(const QString& kind, const QString& scale, const QString& raise);
    // The code of an organ worker's technical grade (5 is the highest) in the standards.
    static QString technicalGrade(const QString& grade);
    int GetProbationWage(const QString& kind, const QString& education, const QString& degree,
                         bool fixedScale, double raise);

  private:
    int amount(const QString& table, const QString& column, const QString& condition = "1=1",
               const QVariantList& keys = {});
    int scaleWage(const QString& table, const QString& scale, const QString& raise);
    ado::Connection& cn_;
    QHash<QString, int> known_;
    QHash<QString, bool> columns_;
};

}  // namespace standards
