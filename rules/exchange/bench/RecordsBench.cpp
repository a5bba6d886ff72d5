/*
 * Measures how long a whole category of persons with their photos takes from one database to
 * another, and holds that against plain table copies. First addPhotos() gives the persons of the
 * sending unit a photo of random bytes. Then a round of ours() packs everything into a file and
 * takes it into the emptied office, while plain() copies the same tables into a new database and
 * back. At last the file is taken in once more, which relies on the rows that the last round of
 * ours() left in the office.
 */
#include <sys/resource.h>

#include <QRandomGenerator>

#include "common/Procedures.h"
#include "common/Tables.h"
#include "exchange/ReceivedRecords.h"
#include "exchange/RecordSender.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

// 20,000 persons with photos go to another office, against the same rows copied into a file and back.

namespace {

// The photo is filled with whole 32-bit numbers, so its size must be a multiple of four: 30,000
// bytes are 7,500 numbers.
constexpr int persons = 20'000, photoSize = 30'000;

void addPhotos(ado::Connection& cn) {
    std::vector<QVariantList> photos;
    const auto write = [&] {
        cn.WriteRows("insert into AmediaA001(B0110,A0100,caption1,ole1) values(?,?,'照片',?)", photos);
        photos.clear();
    };
    cn.Execute("delete from AmediaA001");
    for (const ado::Row row : cn.Execute("select B0110,A0100 from A001A001")) {
        QByteArray photo(photoSize, Qt::Uninitialized);  // no picture can be made smaller
        QRandomGenerator::global()->fillRange(reinterpret_cast<quint32*>(photo.data()), photoSize / 4);
        photos.push_back({row.value(0), row.value(1), QByteArray("jpg") + '\0' + photo});
        // Photos go out by the thousand, so that no more than about 30 MB of them wait in memory.
        if (photos.size() == 1000) write();
    }
    // Takes the rest that didn't fill a thousand.
    write();
}

long memory() {
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    // Linux counts this in kilobytes. It is the peak since the process began and never falls,
    // which is why ours() notes it only once.
    return used.ru_maxrss / 1024;
}

}  // namespace

using exchange::RecordSender;

int main() {
    common::registerProcedures();
    const testing::Installation unit(persons), office(persons);
    ado::Connection from, to;
    unit.open(from);
    office.open(to);
    addPhotos(from);
    const common::Rights everything = common::Rights::everything();
    const QStringList tables = common::tablesOfCategory(from, "A001");
    const auto empty = [&] {
        ado::Transaction all(to);
        for (const QString& table : tables) to.Execute("delete from " + table);
        all.commit();
    };

    QTemporaryDir folder;
    const QString file = folder.filePath("records");
    long most = 0;  // of the first time; emptying the office takes more
    const auto ours = [&] {
        {
            // The block ends the sender and its package before the file is read again.
            RecordSender sender({&from, "SA", everything, "A001"});
            exchange::SendChoice choice{{}, {}, false, true};
            for (const auto& set : sender.sets())
                for (const common::Field& field : set.fields) choice.fields[set.id] << field.name;
            sender.pack(choice)->store(file);
        }
        exchange::RecordPackage package(file);
        exchange::ReceivedRecords(to, everything, package).take(exchange::ReceiveMode::Update);
        if (most == 0) most = memory();
    };
    int copies = 0;
    const auto plain = [&] {
        // "select into" makes its tables itself, so each round needs a database without them:
        // Copy1, then Copy2.
        const QString copy = "Copy" + QString::number(++copies);
        ado::createDatabase(from, copy);
        ado::Transaction all(from);
        for (const QString& table : tables)
            from.Execute("select * into " + copy + ".." + table + " from " + table);
        for (const QString& table : tables) from.Execute("delete from " + table);
        for (const QString& table : tables)
            from.Execute("insert into " + table + " select * from " + copy + ".." + table);
        all.commit();
    };
    const double sent = testing::seconds(ours, 2, empty), copied = testing::seconds(plain, 2);
    testing::report("20,000 persons with photos to another office / plain copies", sent, copied);
    // Now everybody is there, with a photo.
    const double again = testing::seconds(
        [&] {
            exchange::RecordPackage package(file);
            exchange::ReceivedRecords(to, everything, package).take(exchange::ReceiveMode::Update);
        },
        1);
    testing::report("the same file taken in again / plain copies", again, copied);
    // 20,000 / 1000 * 30,000 / 1000 = 600 MB.
    std::printf("# at most %ld MB of memory, of %d MB of photos\n", most, persons / 1000 * photoSize / 1000);
}
