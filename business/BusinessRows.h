#pragma once

#include "business/BusinessSettings.h"
#include "common/PersonKeys.h"

namespace business {

// The statements that a business runs on the copies of its persons' sets and buffers. The caller holds the
// transaction.
class BusinessRows {
  public:
    // sets: those of all businesses of the category.
    BusinessRows(ado::Connection& cn, const BusinessSettings& settings, const QStringList& sets)
        : cn_(cn), settings_(settings), sets_(sets) {}

    // Some current rows carry the mark of a business that is open.
    bool areInUse() const;
    // Wage records of the buffers stand among the settled ones.
    bool areBuffersShown() const;
    // Names of the persons whose changes wait for an approval, and of those who did other businesses after
    // this one.
    QStringList reported(const QString& persons) const;
    QStringList builtUpon(const QString& persons) const;

    void dropReported(const common::PersonKeys& persons) { leaveOut(persons, reportedKeys()); }
    // Changes that the approval refused leave the buffers.
    void dropRejected(const common::PersonKeys& persons);
    // So does an earlier run of this item, with everything that was built on it.
    void takeBack(const common::PersonKeys& persons);
    // Buffered changes that nobody reported yet follow the settled rows again, so that the business can build
    // on them.
    void showUnreported(const common::PersonKeys& persons);
    // Some may have got there what this item is for: a rise of grade brings the step that was due. They are
    // left out; the answer names them.
    QStringList dropSettled(const common::PersonKeys& persons);
    // The new rows start without what approval and calculation write.
    void clearResults(const common::PersonKeys& persons);

    // The item's current rows go to the buffers, where they replace those of an earlier run and become
    // current.
    void copyTo(QString (common::SetTable::*buffer)() const, const QString& persons, const QString& mark);
    void sign(const QString& user, const QString& mark);  // who calculated, and when
    void SetApprovalMark(const QString& approval, const QString& mark);

  private:
    common::SetTable orders() const { return settings_.table("A055"); }
    QString reportedKeys() const;
    QString ownMark() const;  // without the serial
    QString ownAndLater() const;
    QStringList names(const QString& condition) const;
    QStringList leaveOut(const common::PersonKeys& persons, const QString& keys);

    ado::Connection& cn_;
    const BusinessSettings& settings_;
    const QStringList& sets_;
};

}  // namespace business
