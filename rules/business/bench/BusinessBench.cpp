// A wage business for 2,000, 20,000 and 200,000 civil servants. The reference is what the office before would
// take for as many: a person costs the same everywhere. The last line is the memory that it held at most.
#include <sys/resource.h>

#include <QCoreApplication>
#include <map>

#include "business/CBusiness.h"
#include "common/Databases.h"
#include "common/Procedures.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

class Office {
  public:
    explicit Office(int persons) : installation_(persons) {
        installation_.open(standard_);
        installation_.open(calculation_, common::calculationDatabase);
        settings_ = business::BusinessSettings::read(standard_, 1, "1、正常晋升工资", "C001", "A001");
        business_ = std::make_unique<business::CBusiness>(
            business::CBusiness::Place{calculation_, standard_, "SA"}, settings_);
    }
    void choose() {
        standard_.Execute("select B0110,A0100 into ##due from A001A001 where B0110+A0100 in (" +
                          settings_.LimitExpr + ")");
        due_ = standard_.value("select count(*) from ##due").toInt();
        business_->choose("##due");
        standard_.Execute("drop table ##due");
    }
    void initialise() { business_->InitSelectedPersons(business_->PersonScopeSql()); }
    void calculate() { business_->Calculate(business_->PersonScopeSql()); }
    // What a window does after each typed cell.
    void correct() {
        calculation_.Execute(
            "update A058A001 set E5803=E5803+1 where left(Status,1)='1' and A0100=(select min(A0100) from A001A001)");
        business_->follow(
            "select min(B0110+A0100) from A001A001 where A0100=(select min(A0100) from A001A001)");
    }
    void save() { business_->SaveToBuffers(business_->PersonScopeSql()); }

    int due() const { return due_; }

  private:
    int due_ = 0;
    testing::Installation installation_;
    ado::Connection standard_, calculation_;
    business::BusinessSettings settings_;
    std::unique_ptr<business::CBusiness> business_;
};

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    common::registerProcedures();
    const std::pair<const char*, void (Office::*)()> steps[]{{"choose", &Office::choose},
                                                             {"prepare", &Office::initialise},
                                                             {"compute", &Office::calculate},
                                                             {"correct one", &Office::correct},
                                                             {"save", &Office::save}};
    std::map<std::string, double> before;  // seconds for a person
    for (const int persons : testing::sizes()) {
        Office office(persons);
        for (const auto& [name, step] : steps) {
            const double taken = testing::seconds([&] { (office.*step)(); }, 1);
            double& former = before.try_emplace(name, taken / office.due()).first->second;
            testing::report((std::string(name) + " for " + std::to_string(office.due())).c_str(), taken,
                            former * office.due());
            former = taken / office.due();
        }
    }
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    std::printf("%ld MB\n", usage.ru_maxrss / 1024);
}
