/*
 * Holds a list of joined person keys in a temporary table, so that statements can refer to many
 * persons at once. Table takes a spare one from the connection or creates it, and its destructor
 * hands it back or drops it. The connection's count of rollbacks tells whether a spare can still
 * be relied on. inPortions splits a long list into smaller ones of the same kind.
 */
#include "common/PersonKeys.h"

#include <algorithm>

#include "ado/Turn.h"

namespace common {

PersonKeys::Table::Table(ado::Connection& cn) : cn_(cn) {
    while (const auto spare = cn.takeSpare()) {
        own_ = *spare;
        // A rollback since then may have undone the table's creation, so such a spare is dropped
        // and the next one tried.
        if (own_.since == cn.rollbacks()) {
            cn.Execute("delete from " + own_.table);
            return;
        }
        drop();
    }
    own_ = {workTable("Keys"), 0, cn.rollbacks()};
    cn.Execute("create table " + own_.table + "(B0110A0100 varchar(50))");
}

PersonKeys::Table::~Table() {
    constexpr qint64 most = 2000;  // a server reads past the rows of former lists for a while
    if (own_.table.isEmpty() || cn_.State() == 0) return;
    // Rows add up over the fills: 1500 and then 600 make 2100, and the table is dropped instead of
    // handed on.
    if (own_.rows > most || own_.since != cn_.rollbacks())
        drop();
    else
        cn_.giveSpare(own_);
}

void PersonKeys::Table::drop() {
    // The destructor calls this too, and an exception must not leave it.
    try {
        cn_.Execute("drop table " + own_.table);
    } catch (const ado::Error&) {
        // A failed transaction took it along; else it goes with the connection.
    }
}

void PersonKeys::Table::fill(const std::function<void()>& write) {
    const qint64 before = cn_.rowsWritten();
    write();
    own_.rows += cn_.rowsWritten() - before;
}

PersonKeys::PersonKeys(ado::Connection& cn, const QString& keyQuery) : cn_(cn), table_(cn) {
    table_.fill([&] { cn.Execute("insert into " + table() + " " + keyQuery); });
}

PersonKeys::PersonKeys(ado::Connection& cn, const QVector<PersonKey>& persons) : cn_(cn), table_(cn) {
    std::vector<QVariantList> rows;
    for (const PersonKey& person : persons) rows.push_back({person.joined()});
    table_.fill([&] { cn.WriteRows("insert into " + table() + " values(?)", rows); });
}

void PersonKeys::inPortions(const Portion& work, int most) const {
    const int all = count();
    if (all <= most) return work(*this);
    const WorkTable sorted(cn_, "Sorted");
    cn_.Execute("create table " + sorted + "(B0110A0100 varchar(50),primary key(B0110A0100))");
    // Duplicates would break the primary key, which also gives the order for the steps below.
    cn_.Execute("insert into " + sorted + " select distinct B0110A0100 from " + table());
    QString last;
    // 2500 keys in portions of 1000 make 1000, 1000 and 500, with the progress at 0.4, 0.8 and 1.
    // Each portion starts behind the greatest key of the one before.
    for (int begun = 0; begun < all; begun += most) {
        const PersonKeys some(
            cn_, QString("select top %1 B0110A0100 from %2 where B0110A0100>%3 order by B0110A0100")
                     .arg(QString::number(most), sorted.name(), quoted(last)));
        last = cn_.value("select max(B0110A0100) from " + some.table()).toString();
        // Duplicates count in the total but not among the sorted keys, so these may run out early.
        if (last.isEmpty()) return;
        const ado::Turn::Part part(double(begun) / all, std::min(1.0, double(begun + most) / all));
        work(some);
    }
}

}  // namespace common
