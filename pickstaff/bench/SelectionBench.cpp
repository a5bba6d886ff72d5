#include <QApplication>
#include <QTemporaryDir>

#include "database/Create.h"
#include "pickstaff/Selection.h"
#include "testing/Bench.h"

// A unit with 20,000 persons is added and confirmed; the reference is one statement that copies them.
int main(int argc, char** argv) {
    const QApplication application(argc, argv);
    const QTemporaryDir folder;
    database::create(folder.path(), "x", {.sample = true, .persons = 20'000});
    ado::Connection cn;
    cn.Open({folder.path(), database::standard, "SA", "x"});

    pickstaff::Settings settings;
    settings.cn = &cn;
    settings.TblTemp = "##sel";
    pickstaff::Selection selection(settings);
    selection.fill("");
    const double ours = testing::seconds([&] {
        pickstaff::Keys keys;
        for (const pickstaff::Person& person : selection.everywhereIn({"UN", "01"})) keys << person.key;
        selection.ClearCheckedState(keys, pickstaff::Selection::Replace);
    });
    const double plain = testing::seconds([&] {
        cn.Execute("delete from ##sel");
        cn.Execute(
            "insert into ##sel(B0110,A0100,E0122,A0101,A0107,ID) select B0110,A0100,E0122,A0101,A0107,ID "
            "from A001A001 where B0110 like '01%'");
    });
    testing::report("choose a unit of 20,000", ours, plain);
}
