#include <QCoreApplication>

#include "common/Procedures.h"
#include "newcomers/Intake.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    common::registerProcedures();
    const testing::Installation installation(25'000);
    ado::Connection cn, calculation;
    installation.open(cn);
    installation.open(calculation, "WageCalc");
    const auto settings =
        business::BusinessSettings::read(cn, 9, "12、工作调动人员工资确定", "C001", "A001");
    newcomers::Intake intake({calculation, cn, "SA", "李梅"}, settings, {"F9,", ",A055,A058,"});
    const ado::Recordset one = cn.Execute("select top 1 B0110,A0100 from A001A001 where C0117='210' order by ID desc");
    const common::PersonKey person{one.text("B0110"), one.text("A0100")};
    const auto t = [&](const char* n, const std::function<void()>& f) { std::printf("%s %.4f\n", n, testing::seconds(f)); };
    t("take", [&] { intake.take(person); });
    intake.enter(person, {});
    t("reform", [&] { intake.reform(); });
    store(calculation, intake.kind(), person, assessments(calculation, intake.kind(), person));
    t("compute", [&] { intake.compute(); });
    t("save", [&] { intake.save(); });
    t("hasEntries", [&] { intake.hasEntries(); });
}
