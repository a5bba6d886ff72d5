// Everybody's records go to the superior office, which has all but the last rise. Against statements that are
// written for these rows alone. Then the same file again, which says nothing new.
#include <QFile>

#include "common/CurrentRows.h"
#include "common/Procedures.h"
#include "common/Records.h"
#include "common/Tables.h"
#include "exchange/ReceivedRecords.h"
#include "exchange/RecordSender.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

// receive() writes the same date into the unit's current wage rows. If the two differed, the
// delete between the rounds would miss the received rows, and the next round would find nothing
// new.
constexpr auto rise = "E5845='2027-01-01'";
// These columns are left out of the comparison in receiveByHand(): the first three are joined on
// already, and the two marks may differ in a row that is otherwise the same.
const QStringList keys{"B0110", "A0100", "ID", "Status", "Status2"};

void write(const char* path, const QByteArray& text) {
    QFile file(path);
    if (file.open(QFile::WriteOnly)) file.write(text);
}

// Megabytes that the process had at most since it forgot them.
void forgetMemory() {
    // On Linux a 5 sets the peak of the resident memory back to what is in use now.
    write("/proc/self/clear_refs", "5");
}
int memory() {
    QFile file("/proc/self/status");
    if (!file.open(QFile::ReadOnly)) return 0;
    // The label has six signs, so the number begins right behind it: "VmHWM: 204800 kB" gives
    // 204800 / 1024 = 200.
    const QByteArray status = file.readAll(), peak = status.mid(status.indexOf("VmHWM:") + 6);
    return peak.left(peak.indexOf("kB")).trimmed().toInt() / 1024;
}

void receiveByHand(ado::Connection& to, ado::Connection& package, const QStringList& tables) {
    ado::Transaction all(to);
    for (const QString& table : tables) {
        const common::WorkTable rows(to, "Rows");
        const QStringList columns = common::columnsOf(package, table);
        QStringList values = columns;
        values.removeIf([](const QString& column) { return keys.contains(column); });
        // The condition holds for no row, so this only makes an empty table with the target's
        // column types.
        to.Execute("select " + columns.join(',') + " into " + rows + " from " + table + " where 1=0");
        common::copyRows(package, table, to, rows);
        // What the target has already falls out here, so a second round with the same file appends
        // nothing.
        to.Execute("delete s from " + rows + " s inner join " + table +
                   " t on t.B0110=s.B0110 and t.A0100=s.A0100 and t.ID=s.ID and " +
                   common::agree("s", "t", values));
        // Only persons with a row left in the work table lose their current mark. This has to come
        // before the copying, or the new rows would lose theirs too.
        to.Execute("update t set Status='0000000000' from " + table + " t inner join " + rows +
                   " s on t.B0110=s.B0110 and t.A0100=s.A0100 where left(t.Status,1)='1'");
        common::copyRows(to, rows, table);
    }
    all.commit();
}

void receive(int persons) {
    const testing::Installation unit(persons), office(persons);
    ado::Connection from, to;
    unit.open(from);
    office.open(to);
    common::Records(from, {"A058", "A001"}).copyForAll("select B0110+A0100 from A001A001");
    from.Execute("update A058A001 set E5845='2027-01-01',E5803=E5803+50 where left(Status,1)='1'");

    const common::Rights everything = common::Rights::everything();
    const QTemporaryDir folder;
    const QString file = folder.filePath("records");
    QStringList tables;
    exchange::RecordSender sender({&from, "SA", everything, "A001"});
    exchange::SendChoice choice{{}, {}, false, false};
    for (const auto& set : sender.sets()) {
        for (const common::Field& field : set.fields) choice.fields[set.id] << field.name;
        tables << common::SetTable(set.id, "A001").name();
    }
    forgetMemory();
    const double sent = testing::seconds([&] { sender.pack(choice)->store(file); }, 1);
    std::printf("# sent in %.1f s, with %d MB\n", sent, memory());

    std::unique_ptr<exchange::RecordPackage> package;
    // Puts the office back to where it was. The received rows go, and because they bore the
    // current mark, the rows before them have to get it again.
    const auto before = [&] {
        to.Execute(QString("delete from A058A001 where ") + rise);
        common::repairCurrentRows(to, "A058A001");
        package = std::make_unique<exchange::RecordPackage>(file);
    };
    int most = 0;
    // The peak is reset before each round, so that it belongs to the receiving and not to the
    // packing or to receiveByHand().
    const auto take = [&] {
        forgetMemory();
        exchange::ReceivedRecords(to, everything, *package).take(exchange::ReceiveMode::Update);
        most = std::max(most, memory());
    };
    const QByteArray name = "records of " + QByteArray::number(persons) + " persons received";
    testing::compare(name, {take, before}, {[&] { receiveByHand(to, package->cn(), tables); }, before},
                     persons > 50'000 ? 1 : 3);
    // Unlike before(), this leaves the received rows in the office, so the file meets its own rows
    // there.
    const auto open = [&] { package = std::make_unique<exchange::RecordPackage>(file); };
    testing::compare(name + " again", {take, open}, {[&] { receiveByHand(to, package->cn(), tables); }, open},
                     persons > 50'000 ? 1 : 3);
    std::printf("# with at most %d MB\n", most);
}

}  // namespace

int main() {
    common::registerProcedures();
    const bool isChosen = qEnvironmentVariableIsSet("SUITE_PERSONS");
    for (const int persons : isChosen ? testing::sizes() : std::vector{20'000}) receive(persons);
}
