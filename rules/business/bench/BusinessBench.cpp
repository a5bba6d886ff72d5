// A wage business for 10,000 civil servants, against ten times the same for 1,000: the time grows with the
// persons.
#include <QCoreApplication>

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
        std::printf("%d due\n", standard_.value("select count(*) from ##due").toInt());
        business_->choose("##due");
        standard_.Execute("drop table ##due");
    }
    void initialise() { business_->InitSelectedPersons(business_->PersonScopeSql()); }
    void calculate() { business_->Calculate(business_->PersonScopeSql()); }
    // What a window does after each typed cell.
    void correct() {
        calculation_.Execute(
            "update A058A001 set E5803=E5803+1 where left(Status,1)='1' and A0100=(select min(A0100) from A001A001)");
        business_->follow();
    }
    void save() { business_->SaveToBuffers(business_->PersonScopeSql()); }

  private:
    testing::Installation installation_;
    ado::Connection standard_, calculation_;
    business::BusinessSettings settings_;
    std::unique_ptr<business::CBusiness> business_;
};

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    common::registerProcedures();
    Office large(10'000), small(1'000);
    const std::pair<const char*, void (Office::*)()> steps[]{
        {"choose 10,000 persons", &Office::choose},
        {"initialise 10,000 persons", &Office::initialise},
        {"calculate 10,000 persons", &Office::calculate},
        {"correct one of 10,000 persons", &Office::correct},
        {"save 10,000 persons", &Office::save}};
    for (const auto& [name, step] : steps)
        testing::report(name, testing::seconds([&] { (large.*step)(); }, 1),
                        10 * testing::seconds([&] { (small.*step)(); }, 1));
}
