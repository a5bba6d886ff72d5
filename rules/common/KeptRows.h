#pragma once

#include <QVector>

#include "common/Names.h"
#include "common/PersonKeys.h"

namespace common {

// What somebody has in sets and fields that his new category lacks. It stays beside the sets where it was, in
// tables like them (KEPT_A058A001), and is his whatever becomes of his unit: A0100 alone tells whose it is.
// No list, total or package knows these tables. His sets get everything back when he returns; when he is
// deleted it goes too.
class KeptRows {
  public:
    // For persons who go from one category to another.
    KeptRows(ado::Connection& cn, const QString& from, const QString& to);

    // What would be kept for them: set by set, in how many rows.
    struct Set {
        QString description;
        int rows;
    };
    QVector<Set> of(const PersonKeys& persons) const;

    // Before their rows are taken out of the category that they leave.
    void keep(const PersonKeys& persons);
    // After their rows came into the one where they go.
    void giveBack(const PersonKeys& persons);

    // For persons who were deleted: a list or query of A0100. Who still stands in some category keeps what he
    // has.
    static void remove(ado::Connection& cn, const QString& persons);

  private:
    // A set of one category, and what the other lacks of it.
    struct Gap {
        SetTable set;
        QStringList fields, shared;
        bool isWhole;
        QString filled() const;  // condition: a row has something there
    };
    static QVector<Gap> gaps(ado::Connection& cn, const QString& from, const QString& to);
    void fill(const Gap& gap, const PersonKey& person);

    ado::Connection& cn_;
    const QVector<Gap> leaving_;
    QVector<Gap> returning_;  // only those for which something is kept
};

}  // namespace common
