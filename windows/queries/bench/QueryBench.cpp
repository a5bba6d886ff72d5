// 20,000 persons: a compound query over two sets, until the number is asked and the list shows the result.
// The references are the same count and one read of the rows, written by hand as joins.
#include <QApplication>

#include "desktop/Messages.h"
#include "grid/Rowpad.h"
#include "queries/QueryCondition.h"
#include "queries/QueryResult.h"
#include "queries/Statistics.h"
#include "testing/Bench.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"

// Each report gets two times: first that of the program's own path, then that of the handwritten
// SQL for the same data.
int main(int argc, char** argv) {
    const QApplication application(argc, argv);
    const testing::UserFolder home;
    const testing::Installation installation(20'000);
    ado::Connection cn;
    installation.open(cn);
    const desktop::Messages answered;

    const common::CodeBook codes(cn);
    // Reads as A0107 equal to 2 and E5805 greater than 400: the leading false joins a line by
    // "and" instead of "or", and the zeros stand for no opening and no closing brackets.
    const queries::QueryCondition condition{
        "A001",
        false,
        {{false, 0, *common::findField(cn, "A0107"), queries::Operator::Equal, "2", 0},
         {false, 0, *common::findField(cn, "E5805"), queries::Operator::Greater, "400", 0}}};
    // Starts at "from", so that a count or a column list can be put before it. A person is matched
    // by both B0110 and A0100, and of the sub-set just the rows count whose Status begins with 1.
    const QString joins =
        " from A001A001 m inner join A058A001 s on m.B0110=s.B0110 and m.A0100=s.A0100 and left(s.Status,1)='1' "
        "where m.A0107='2' and s.E5805>400";
    const queries::Scope scope{{&cn, "LI", common::Rights::everything(), "A001"}};

    queries::QueryResult result;
    testing::report("compound query over two sets: count",
                    testing::seconds([&] { result.offer(scope, condition.keyQuery(codes), nullptr); }),
                    testing::seconds([&] { cn.Execute("select count(*)" + joins); }));

    grid::Rowpad grid;
    grid.Cn = &cn;
    grid.rights = scope.rights;
    grid.TypeID = grid.SetID = "A001";
    grid.resize(1280, 800);
    // Shown before the clock starts, so that creating the window isn't part of the measured time.
    grid.show();
    testing::report("compound query over two sets: count and list", testing::seconds([&] {
                        // The condition is offered again inside the measured part, so this time
                        // covers the count as well as loading and drawing the list.
                        result.offer(scope, condition.keyQuery(codes), nullptr);
                        grid.Condition = result.cxstring();
                        grid.OpenData();
                        grid.ShowData();
                        grid.RefreshGrid();
                        // Renders the widget at once, so painting is measured without waiting for
                        // the event loop.
                        grid.grab();
                    }),
                    testing::seconds([&] { cn.Execute("select m.*" + joins); }));

    const common::Field degree = *common::findField(cn, "G0144"), sex = *common::findField(cn, "A0107");
    testing::report("count by two fields",
                    testing::seconds([&] { queries::Statistics(scope, codes).by(degree, sex); }),
                    testing::seconds([&] {
                        // The reference just reads the groups from the server and builds no table
                        // from them.
                        cn.Execute("select G0144,A0107,count(*) from A001A001 group by G0144,A0107");
                    }));
}
