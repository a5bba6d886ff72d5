#include <QApplication>

#include "duewatch/YearCheck.h"
#include "standards/Standards.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

// Checks 10,000 civil servants with ten years of records. It should take less than 5 seconds.

namespace {

constexpr int persons = 10000, thisYear = 2026;

void addPersons(ado::Connection& cn) {
    std::vector<QVariantList> base, posts, assessments, orders, wages;
    for (int i = 0; i < persons; ++i) {
        const QString key = QString("P%1").arg(i, 5, 10, QChar('0'));
        base.push_back({key, 100 * i});
        posts.push_back({key});
        for (int year = thisYear - 10; year < thisYear; ++year) {
            const int id = 100 * (year - thisYear + 11);
            const QString status = year == thisYear - 1 ? "1000000000" : "0000000000";
            assessments.push_back({key, id, status, QDate(year, 12, 1), i % 10 == year % 10 ? "13" : "12"});
            orders.push_back({key, id, status, QDate(year, 1, 1), QString::number(year - i % 5),
                              QString::number(year - i % 2)});
            wages.push_back({key, id, status});
        }
    }
    ado::Transaction all(cn);
    cn.WriteRows("insert into A001A001(B0110,A0100,ID) values('0199',?,?)", base);
    cn.WriteRows("insert into A007A001(B0110,A0100,ID,Status,A0724) values('0199',?,100,'1000000000','10')",
                 posts);
    cn.WriteRows("insert into A025A001(B0110,A0100,ID,Status,A2510,A2520) values('0199',?,?,?,?,?)",
                 assessments);
    cn.WriteRows("insert into A055A001(B0110,A0100,ID,Status,A5545,E5504,E5507) values('0199',?,?,?,?,?,?)",
                 orders);
    cn.WriteRows("insert into A058A001(B0110,A0100,ID,Status,E5806,E5804) values('0199',?,?,?,'20','05')",
                 wages);
    all.commit();
}

}  // namespace

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    addPersons(cn);
    const auto standards = standards::Standards::open(installation.folder());
    const QString query = duewatch::personQuery("A001", "0199", thisYear, common::Rights::everything());
    duewatch::YearCheck check(cn, "A001", *standards);
    testing::report("check of 10,000 persons", testing::seconds([&] { check.run(query, thisYear); }, 3), 5);
}
