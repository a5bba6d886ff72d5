// A wage business for all civil servants who are due.
#include <QCoreApplication>

#include "business/CBusiness.h"
#include "common/Databases.h"
#include "common/Procedures.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

// One office of a given size with a business open on it. The steps lean on each other: initialise
// needs the persons of choose, calculate the prepared rows, correct and save the computed ones, so
// main lists them in that order.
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
        // The version is read before the rule is evaluated, so it can't be newer than the list
        // that is handed over with it.
        const QString asked = business_->version();
        // A table with ## is visible to other connections of the server too, so the business can
        // read it until it is dropped below.
        standard_.Execute("select B0110,A0100 into ##due from A001A001 where B0110+A0100 in (" +
                          settings_.LimitExpr + ")");
        due_ = standard_.value("select count(*) from ##due").toInt();
        first_ = standard_.value("select min(B0110+A0100) from ##due").toString();
        business_->choose("##due", asked);
        standard_.Execute("drop table ##due");
    }
    void initialise() { business_->InitSelectedPersons(business_->PersonScopeSql()); }
    void calculate() { business_->Calculate(business_->PersonScopeSql()); }
    // What a window does after each typed cell.
    void correct() {
        // One current row alone is changed, and follow gets just that person's key, so the time is
        // that of one correction and not of the whole office.
        calculation_.Execute("update A058A001 set E5803=E5803+1 where left(Status,1)='1' and B0110+A0100=?",
                             {first_});
        business_->follow(common::quoted(first_));
    }
    void save() { business_->SaveToBuffers(business_->PersonScopeSql()); }

    int persons() const { return due_; }

  private:
    int due_ = 0;
    QString first_;
    // Members are destroyed from the last to the first: the business goes while its connections
    // still exist, and these go before the installation.
    testing::Installation installation_;
    ado::Connection standard_, calculation_;
    business::BusinessSettings settings_;
    std::unique_ptr<business::CBusiness> business_;
};

}  // namespace

// The procedures are registered before the first Office is built, since its constructor already
// opens both databases and a business.
int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    common::registerProcedures();
    testing::compareSizes<Office>({{"choose", &Office::choose},
                                   {"prepare", &Office::initialise},
                                   {"compute", &Office::calculate},
                                   {"correct one", &Office::correct},
                                   {"save", &Office::save}});
}
