// The approval of 10,000 civil servants, against ten times the same for 1,000: the time grows with the
// persons.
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
    explicit Office(int persons) : installation_(persons) {
        installation_.open(cn_);
        for (const char* set : {"A055A001", "A058A001"})
            for (const char* buffer : {"GZ_", "GZ_CAL_"})
                cn_.Execute(
                    QString("insert into %1%2 select * from %2 where left(Status,1)='1'").arg(buffer, set));
        for (const char* table : {"GZ_A055A001", "GZ_CAL_A055A001", "GZ_A058A001", "GZ_CAL_A058A001"})
            cn_.Execute(QString("update %1 set Status2='1,1、正常晋升工资,##x'").arg(table));
        exchange::SentPackages(cn_, "SA").report("A001", "select B0110+A0100 from A001A001",
                                                 [this](const QByteArray& packed) {
                                                     exchange::Package::store(packed, file());
                                                     return true;
                                                 });
        for (const char* table :
             {"GZ_A055A001", "GZ_CAL_A055A001", "GZ_A058A001", "GZ_CAL_A058A001", "GZ_SentPackage"})
            cn_.Execute(QString("delete from ") + table);
    }
    void receive() {
        exchange::Package package(file());
        business_.receive(package, common::Rights::everything());
    }
    void audit() {
        const auto findings = business_.audit();
        std::printf("%zu audited, %zu of them passed\n", findings.size(),
                    size_t(std::ranges::count_if(findings, &signoff::Finding::passes)));
    }
    void settle() { business_.file(business::Filing::Append, {}); }

  private:
    QString file() const { return folder_.filePath("report"); }
    testing::Installation installation_;
    QTemporaryDir folder_;
    ado::Connection cn_;
    signoff::CBusiness business_{cn_, "SA"};
};

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    common::registerProcedures();
    Office large(10'000), small(1'000);
    const std::pair<const char*, void (Office::*)()> steps[]{{"receive 10,000 persons", &Office::receive},
                                                             {"audit 10,000 persons", &Office::audit},
                                                             {"file 10,000 persons", &Office::settle}};
    for (const auto& [name, step] : steps)
        testing::report(name, testing::seconds([&] { (large.*step)(); }, 1),
                        10 * testing::seconds([&] { (small.*step)(); }, 1));
}
