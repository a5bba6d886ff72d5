/*
 * Cuts the journals in a folder loose from a commit that a crash broke off. settleJournals() looks
 * for super-journals, has superJournalOf() read the record at the end of each journal it can open,
 * and cuts off the record if it names one of them. Only then are the super-journals removed.
 */
#include "ado/Journals.h"

#include <unistd.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QtEndian>

#include "ado/Error.h"

namespace ado {

namespace {

// So ends a journal that has a super-journal: a page number, the super-journal's path, the length of the
// path, a checksum and this sign.
constexpr char sign[] = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
constexpr int signLength = 8, lengths = 8, pageNumber = 4;

struct SuperJournal {
    QString name;       // without its folder
    qint64 length = 0;  // of the whole record
};

SuperJournal superJournalOf(QFile& journal) {
    constexpr int tail = lengths + signLength;
    if (journal.size() < tail || !journal.seek(journal.size() - tail)) return {};
    const QByteArray end = journal.read(tail);
    if (end.mid(lengths) != QByteArray(sign, signLength)) return {};
    const qint64 length = qFromBigEndian<quint32>(end.constData());
    if (!journal.seek(std::max<qint64>(0, journal.size() - tail - length))) return {};
    const QString path = QFile::decodeName(journal.read(length));
    // What has to be cut: a path of 30 bytes gives 4 + 30 + 16 = 50.
    return {path.section('/', -1), pageNumber + length + tail};
}

}  // namespace

void settleJournals(const QString& folder) {
    const QDir files(folder);
    const QStringList unfinished = files.entryList({"*-mj*"}, QDir::Files);
    if (unfinished.isEmpty()) return;
    for (const QString& name : files.entryList({"*-journal"}, QDir::Files)) {
        QFile journal(files.filePath(name));
        const bool opened = journal.open(QFile::ReadWrite);
        const SuperJournal super = opened ? superJournalOf(journal) : SuperJournal();
        // Names are compared without folders, since a moved journal still holds the old path. A
        // journal without a record gives an empty name and is left alone.
        if (opened && !unfinished.contains(super.name)) continue;
        if (!opened || !journal.resize(journal.size() - super.length) || fsync(journal.handle()) != 0)
            throw Error(tsql::NotReached,
                        "上次保存时中断，但无法写文件“" + journal.fileName() + "”，不能恢复数据。");
    }
    // Last, so that after another crash the search above still finds them and goes on with the
    // journals not yet cut.
    for (const QString& name : unfinished) QFile::remove(files.filePath(name));
}

}  // namespace ado
