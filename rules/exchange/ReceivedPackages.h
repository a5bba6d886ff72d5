#pragma once

#include "business/Filing.h"
#include "common/PersonKeys.h"
#include "common/Rights.h"
#include "exchange/Arrivals.h"
#include "exchange/SendPackage.h"

namespace exchange {

// A unit's report that is being approved. Its rows stand in the buffers and, with a mark, among the settled
// ones.
struct ReceivedPackage {
    QString id, category, sender;
    QStringList businesses;  // "1,正常晋升工资"
    QStringList sets;
    // Table that lives as long as somebody works on it; its name ends the marks. Beside B0110, A0100 and
    // Status (the mark):
    //   Outdated   how the wage that the report starts from differs from the current one here, and Advice,
    //              what the unit can do about it
    //   IsUnknown  the wage that the report starts from isn't known here at all
    //   Lacking    why this office couldn't compute the wage
    //   Reason     why the last audit didn't let him pass; IsUnclear: the approver may
    //   Decision   what an approver decided by hand
    //   IsOut      the approver took him out: the answer refuses him
    //   IsCorrected  his orders were computed after the approver had corrected one that others build on
    QString persons;
    QString keys() const { return "select B0110+A0100 person from " + persons; }
    QString present() const { return keys() + " where IsOut is null"; }
    QString marked() const { return "Status2 like " + common::quoted("%," + common::escapedLike(persons)); }
    // The same for the rows of one business, "1,1、正常晋升工资"; "ERR" stands before those who failed.
    static QString isOf(const QString& business, const QString& mark = "Status2") {
        const QString begin = common::escapedLike(business) + ",%";
        return "(" + mark + " like " + common::quoted(begin) + " or " + mark + " like " +
               common::quoted("ERR" + begin) + ")";
    }
};

// The reports that this office receives, from their arrival until they are filed or given up. Each call is
// one transaction: a package that can't be taken in throws and changes nothing.
struct PackageBuilder;

class ReceivedPackages {
  public:
    ReceivedPackages(ado::Connection& cn, const QString& user) : cn_(cn), user_(user) {}

    // Takes in the rows of the businesses, sets and persons that the package names. Persons whom this office
    // doesn't have come along with their records. Only such whom the user may see.
    ReceivedPackage receive(Package& report, const common::Rights& rights);
    // Units of newcomers that this office calls otherwise: see unitsCalledOtherwise.
    QStringList otherUnits(Package& report, const common::Rights& rights) const;
    QStringList samePersons(Package& report, const common::Rights& rights) const;  // see ReceivedRecords
    // Names the persons as this office does now: somebody may have moved them during the approval.
    void follow(const ReceivedPackage& package);
    // Everything is again as it was before.
    void giveUp(const QString& id);
    // The same for those whose program ended without it.
    void giveUpOrphans();

    // Who passed (M5524) keeps the approved rows. All others go back to the rows before, and who came with
    // the package leaves again. The answer is delivered in the same step, or kept: see answer(). False: not
    // delivered, so nothing was filed.
    bool file(const ReceivedPackage& package, business::Filing filing, const Deliver& deliver);
    // Of a package that was filed; empty for others. A lost answer can be sent again, by who may see its
    // persons.
    QByteArray answer(const QString& id) const;
    QByteArray answer(Package& report, const common::Rights& rights) const;

  private:
    enum State { Open = 1, Settled };
    void require(const Letter& letter) const;
    void requireKnown(const Letter& letter) const;
    common::SetTable table(const Letter& letter, const QString& set) const { return {set, letter.category}; }
    void takePersons(Package& report, const Arrivals& arrived);
    void compareStarts(Package& report, const ReceivedPackage& package, const Arrivals& arrived);
    void unpackMarked(const PackageBuilder& builder, const ReceivedPackage& package, const QString& buffer,
                      const QString& rows);
    void addPosts(PackageBuilder records, const ReceivedPackage& package, const common::SetTable& set,
                  const QString& rows);
    void takeRows(Package& report, const ReceivedPackage& package);
    void clearBuffers(const QString& category, const common::PersonKeys& persons);
    void clearOthers(const ReceivedPackage& package);
    void renew(const common::SetTable& table, const common::PersonKeys& passed);
    void fileRowsOf(const common::PersonKeys& persons, const ReceivedPackage& package,
                    business::Filing filing);

    ado::Connection& cn_;
    QString user_;
};

}  // namespace exchange
