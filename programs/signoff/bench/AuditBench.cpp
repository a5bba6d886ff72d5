// Everybody's wage is reported, received, audited and filed.
#include <QCoreApplication>

#include "common/Procedures.h"
#include "exchange/SentPackages.h"
#include "signoff/CBusiness.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

// Everybody is reported with the wage that he has.
class Office {
  public:
    // Reported and computed buffers are filled from the same current rows, so both sides agree
    // from the start and the audit has no made-up differences to find. Only rows whose Status
    // begins with 1 are taken.
    explicit Office(int persons) : installation_(persons), persons_(persons) {
        installation_.open(cn_);
        for (const char* set : {"A055A001", "A058A001"})
            for (const char* buffer : {"GZ_", "GZ_CAL_"})
                cn_.Execute(
                    QString("insert into %1%2 select * from %2 where left(Status,1)='1'").arg(buffer, set));
        // All four buffers get the same business, so every row belongs to one.
        for (const char* table : {"GZ_A055A001", "GZ_CAL_A055A001", "GZ_A058A001", "GZ_CAL_A058A001"})
            cn_.Execute(QString("update %1 set Status2='1,1、正常晋升工资,##x'").arg(table));
    }
    // Packs everybody into the file that receive() reads, then empties the buffers and the list of
    // sent packages, since sender and receiver share one database here.
    void report() {
        exchange::SentPackages(cn_, "SA").report("A001", "select B0110+A0100 from A001A001",
                                                 [this](const QByteArray& packed) {
                                                     // Storing the package stands for its delivery, and
                                                     // true reports that as done.
                                                     exchange::Package::store(packed, file());
                                                     return true;
                                                 });
        // The unit is its own superior office, where nothing may wait yet.
        for (const char* table :
             {"GZ_A055A001", "GZ_CAL_A055A001", "GZ_A058A001", "GZ_CAL_A058A001", "GZ_SentPackage"})
            cn_.Execute(QString("delete from ") + table);
    }
    // Needs the file from report(). The business stays open in business_, where audit() and
    // settle() go on with it.
    void receive() {
        exchange::Package package(file());
        business_.receive(package, common::Rights::everything());
    }
    // The counts are printed so that a run in which few or none pass is noticed: its filing time
    // would say little, as only those who pass are filed.
    void audit() {
        const auto findings = business_.audit();
        std::printf("%zu audited, %zu of them passed\n", findings.size(),
                    size_t(std::ranges::count_if(findings, &signoff::Finding::passes)));
    }
    int persons() const { return persons_; }
    // No way to deliver is given, so the answer is only kept and the time covers the filing alone.
    void settle() { business_.file(business::Filing::Append, {}); }

  private:
    // One fixed name in a temporary folder that lives as long as the Office, so writer and reader
    // meet at the same path.
    QString file() const { return folder_.filePath("report"); }
    testing::Installation installation_;
    const int persons_;
    QTemporaryDir folder_;
    ado::Connection cn_;
    signoff::CBusiness business_{cn_, "SA"};
};

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    common::registerProcedures();
    // The order matters: each step works on what the one before it left behind.
    testing::compareSizes<Office>({{"report", &Office::report},
                                   {"receive", &Office::receive},
                                   {"audit", &Office::audit},
                                   {"file", &Office::settle}});
}
