// The reminder's check of all civil servants.
#include <QApplication>

#include "duewatch/YearCheck.h"
#include "standards/Standards.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

// Used in the query and again in the run, so both speak of the same year.
constexpr int thisYear = 2026;

class Office {
  public:
    explicit Office(int persons) : installation_(persons), persons_(persons) { installation_.open(cn_); }
    // Opens the standards anew on each call, so a call covers their opening as well as the run.
    void check() {
        const auto standards = standards::Standards::open(installation_.folder());
        duewatch::YearCheck(cn_, "A001", *standards)
            .run(duewatch::personQuery("A001", "", thisYear, common::Rights::everything()), thisYear);
    }
    int persons() const { return persons_; }

  private:
    // Declared before cn_, so the connection is destroyed before the installation it was opened
    // on.
    testing::Installation installation_;
    const int persons_;
    ado::Connection cn_;
};

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    testing::compareSizes<Office>({{"check", &Office::check}});
}
