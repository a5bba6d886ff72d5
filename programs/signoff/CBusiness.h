#pragma once

#include <optional>

#include "persons/RetiredPersons.h"
#include "signoff/Audit.h"
#include "standards/Entry.h"

namespace signoff {

// A business that a unit reported, in the hands of an approver: received, audited, decided, filed and
// answered, or given up. Its rows stand among the settled ones of the standard database, where everything
// that shows persons shows them; when this ends, they are filed or gone.
//
// Nobody passes without an audit that ended well, and what is filed is audited once more. Other officers may
// move persons and renumber units at any time, so each step begins with where everybody is now.
class CBusiness {
  public:
    CBusiness(ado::Connection& cn, const QString& user) : cn_(cn), user_(user), received_(cn, user) {}
    ~CBusiness();

    // May this user approve a category?
    static bool mayApprove(const common::Rights& rights, const QString& category);
    void receive(exchange::Package& report, const common::Rights& rights);
    bool isOpen() const { return package_.has_value(); }
    const exchange::ReceivedPackage& package() const { return *package_; }
    QString PersonKeySql() const;  // nobody while none is open
    QString scope() const;  // the same as a condition on the main set, which finds the first ones at once
    // Where that fails the business is closed all the same, and the next one who receives a package does it.
    void giveUp();
    void follow();  // before a list shows its persons

    // Replaces what the unit computed by what the formulas of this office give for the same rows. The
    // reported values stay as they are, and have to be audited again. Answers who couldn't be computed: those
    // keep what the unit computed, and pass only by the approver's own decision.
    struct Uncomputed {
        QStringList names, reasons;
    };
    Uncomputed calculate();
    // Checks everybody, marks those who fail and lets the others pass. Where the approver corrected an order
    // that others were built on, or a post, the person's orders are calculated first.
    std::vector<Finding> audit();
    // What the approver decides about single persons, and what the unit shall read about it. It stands
    // through later audits; who fails one is refused whatever is decided, and whom this office can't judge
    // passes only so.
    void SetCheckResult(bool passes, const QVector<common::PersonKey>& persons, const QString& reason = {});
    // Out of the business; its answer names him as refused.
    void takeOut(const common::PersonKey& person);
    bool isDecided() const { return isDecided_; }
    // The field of a set that tells who passed; empty: it has none.
    static QString resultField(const QString& set);
    QStringList names(bool passed);  // who passed, who was refused
    // Whom of these a decision can be about: who failed the audit can't pass.
    struct Choice {
        QVector<common::PersonKey> persons;
        QStringList names, refused, unclear;  // the last are among the first
    };
    Choice choice(bool passes, const QVector<common::PersonKey>& persons);

    // Of a package of the retired: who still stands where he worked. When he has passed, his former records
    // go over to the retired with the filing, or he would be paid twice.
    QVector<persons::RetiredPerson> retired() const { return retired(package_->present()); }

    // Files what passed and answers the unit. False: the answer wasn't delivered, and nothing was filed.
    // Without "deliver" the answer is kept, to be sent later.
    bool file(business::Filing filing, const exchange::Deliver& deliver);

  private:
    common::PersonKeys find(const QVector<common::PersonKey>& persons);
    Uncomputed computeAll(const common::PersonKeys& whose);
    QVector<standards::Lack> computeOrders(const common::PersonKeys& whose);
    QVector<standards::Lack> computeCurrent(const common::PersonKeys& whose);
    QStringList typedColumns(const QString& set) const;
    QString corrected() const;
    QVector<standards::Lack> compute(const common::PersonKeys& persons, const QString& entries);
    QVector<standards::Lack> computeHistories(const common::PersonKeys& persons, const QString& entries);
    Uncomputed note(const QVector<standards::Lack>& lacking, const common::PersonKeys& whose);
    QString signature() const;  // notes who approves, and when
    void mark(const std::vector<Finding>& findings);
    void noteReasons(const std::vector<Finding>& findings);
    QString failed() const;  // key query
    void writeResults(const common::PersonKeys& persons);
    void tellReasons();
    QVector<persons::RetiredPerson> retired(const QString& keys) const;
    common::SetTable table(const QString& set) const { return {set, package_->category}; }

    ado::Connection& cn_;
    QString user_;
    exchange::ReceivedPackages received_;
    std::optional<exchange::ReceivedPackage> package_;
    bool isDecided_ = false;
};

}  // namespace signoff
