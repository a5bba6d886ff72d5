// 200,000 persons: the first screen and the memory after scrolling to the end, against a plain table of all
// rows.
#include <unistd.h>

#include <QApplication>
#include <QFile>
#include <QStandardItemModel>
#include <QTableView>
#include <cstdio>

#include "common/Tables.h"
#include "grid/Rowpad.h"
#include "testing/Bench.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"

namespace {

constexpr int persons = 200'000;

// The persons of the sample again and again, each with a number of his own.
void multiplyPersons(ado::Connection& cn) {
    QStringList columns = common::columnsOf(cn, "A001A001");
    // Both keys are taken out of the copied columns, because the insert below computes them anew
    // for each copy.
    for (const char* key : {"A0100", "ID"}) columns.removeAll(key);
    const QString list = columns.join(',');
    ado::Transaction transaction(cn);
    // Each round copies at most as many rows as are there: 1,000 become 2,000, then 4,000, up to
    // 128,000, and the last round adds the missing 72,000.
    for (int count = cn.value("select count(*) from A001A001").toInt(), more; count < persons;
         count += more) {
        more = std::min(count, persons - count);
        // The highest ID is read before the insert and added to the old ones, so new numbers start
        // above it; the same sum makes the end of A0100 differ.
        cn.Execute("insert into A001A001(A0100,ID," + list + ") select top " + QString::number(more) +
                       " left(A0100,20)+cast(1000000000+ID+? as varchar(10)),ID+?," + list +
                       " from A001A001 order by ID",
                   {cn.value("select max(ID) from A001A001"), cn.value("select max(ID) from A001A001")});
    }
    transaction.commit();
}

double megabytes() {
    QFile file("/proc/self/statm");
    if (!file.open(QFile::ReadOnly)) return 0;
    // The second number is the resident memory in pages, hence the factor.
    return file.readAll().split(' ').value(1).toDouble() * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

void reportMemory(const char* name, double ours, double reference) {
    std::printf("%s\t%.0f MB\t%.0f MB\t%.2f\n", name, ours, reference, ours / reference);
}

void scrollThrough(QTableView& view) {
    for (int line = 0; line < view.model()->rowCount(); line += 500) {
        view.scrollTo(view.model()->index(line, 0));
        // Painting makes the view ask the model for the cells here; scrolling alone might leave
        // them unread.
        view.grab();
    }
    view.scrollToBottom();
    view.grab();
}

void fill(QStandardItemModel& model, ado::Connection& cn) {
    const ado::Recordset rows = cn.Execute("select * from A001A001 order by ID");
    model.clear();
    model.setColumnCount(int(rows.columns().size()));
    for (const ado::Row row : rows) {
        QList<QStandardItem*> items;
        for (int i = 0; i < model.columnCount(); ++i) items << new QStandardItem(row.text(i));
        model.appendRow(items);
    }
}

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    const testing::UserFolder home;
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    multiplyPersons(cn);

    grid::Rowpad grid;
    grid.Cn = &cn;
    grid.TypeID = "A001";
    grid.rights = common::Rights::everything();
    grid.SetID = "A001";
    grid.resize(1280, 800);
    grid.show();
    // Taken when the window already stands but holds no rows, so the difference later is the
    // data's.
    const double before = megabytes();
    const double first = testing::seconds([&] {
        grid.OpenData();
        grid.ShowData();
        grid.RefreshGrid();
        grid.grab();
    });
    scrollThrough(*grid.findChildren<QTableView*>().last());
    // The grid stays alive while the plain table fills, so this value is the end for one and the
    // start for the other.
    const double held = megabytes();

    QStandardItemModel model;
    QTableView plain;
    plain.setModel(&model);
    plain.resize(1280, 800);
    plain.show();
    const double reference = testing::seconds(
        [&] {
            // Reading the rows counts in the plain table's time, as loading does in the grid's.
            fill(model, cn);
            plain.grab();
        },
        1);
    scrollThrough(plain);
    testing::report("200,000 persons: first screen", first, reference);
    reportMemory("200,000 persons: memory held at the end", held - before, megabytes() - held);
}
