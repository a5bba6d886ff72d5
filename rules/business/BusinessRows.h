#pragma once

#include "business/BusinessSettings.h"
#include "common/PersonKeys.h"

namespace business {

// The statements that a business runs on the copies of its persons' sets and buffers. The caller holds the
// transaction.
class BusinessRows {
  public:
    // sets: those of all businesses of the category. mark: of the rows of this one.
    BusinessRows(ado::Connection& cn, const BusinessSettings& settings, const QStringList& sets,
                 const common::BusinessMark& mark)
        : cn_(cn), settings_(settings), sets_(sets), mark_(mark) {}

    // Some current rows carry the mark of a business that is open.
    bool areInUse() const;
    // Wage records of the buffers stand among the settled ones.
    bool areBuffersShown() const;

    // Buffered orders decide what can be done with a person. These answer SELECTs of joined keys from a table
    // of them: the copies, or the standard database's own.
    QString orders() const { return settings_.table("A055").buffer(); }
    QString reported(const QString& orders) const;   // waits for an approval
    QString saved(const QString& orders) const;      // has a result of this item, and nothing was built on it
    QString done(const QString& orders) const;       // has an order of this item
    QString isOwn(const QString& mark) const;        // condition: a column holds the mark of this item
    QString builtUpon(const QString& orders) const;  // did others since this item, or since a rejected one
    // Condition on such orders: they go when the persons (a condition, too) begin anew.
    QString isTakenBack(const QString& orders, const QString& persons) const;
    QStringList names(const QString& keyQuery) const;

    // The persons of the second query leave the copies and the first one; the answer names them.
    QStringList leaveOut(const common::PersonKeys& persons, const QString& out);
    // Rejected changes leave the buffers, and those of this item, with everything that was built on them.
    void takeBack(const common::PersonKeys& persons);
    QStringList buffered() const;  // SELECTs of joined keys: who has rows in the buffers
    // Buffered changes follow the settled rows, so that the business can build on them.
    void showBuffered(const common::PersonKeys& persons);
    // Saved rows of this item become rows of the open business.
    void takeOver(const common::PersonKeys& persons);
    // What approval and calculation write: new rows start without it.
    QMap<QString, QStringList> results() const;  // fields by set

    // The business's rows go to the buffers, where they replace those of an earlier run and become current.
    void copyTo(QString (common::SetTable::*buffer)() const, const common::PersonKeys& persons);
    void sign(const QString& user, const common::PersonKeys& persons);  // who calculated, and when
    void SetApprovalMark(const QVariant& approval, const common::PersonKeys& persons);

  private:
    QString ownItem() const { return common::BusinessMark{mark_.businessId, mark_.itemName, ""}.text(); }
    QString takenBack(const QString& orders, const QString& persons = {}) const;
    QString own(const common::PersonKeys& persons) const;

    ado::Connection& cn_;
    const BusinessSettings& settings_;
    const QStringList& sets_;
    const common::BusinessMark mark_;
};

}  // namespace business
