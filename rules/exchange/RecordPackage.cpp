/*
 * Makes, opens and reads the sealed file in which records of persons or units travel. One
 * constructor begins an empty package, the other unseals a received file into a working database
 * and refuses it if its heading, category or main table doesn't fit. store() seals that database
 * into a file and opens it again, so the object stays usable.
 */
#include "exchange/RecordPackage.h"

#include <QFile>

#include "common/Tables.h"

namespace exchange {

namespace {

constexpr auto kind = "RECORD PACKAGE ";
// The number after the kind is that of the format. requireHeading() takes the same kind with
// another number for a newer version.
const QByteArray heading = QByteArray(kind) + "1\n";

// Says why it's none, if that can be told.
void requireHeading(const QString& file) {
    QFile source(file);
    if (!source.open(QFile::ReadOnly)) refuse("不能读取文件：" + file);
    const QByteArray begin = source.read(heading.size());
    if (begin == heading) return;
    if (begin.startsWith(kind)) refuse("这个数据包来自更新的版本，请先升级本单位的程序：" + file);
    if (begin.startsWith("WAGE PACKAGE"))
        refuse("这是工资业务数据包，请在工资管理或工资审批程序中接收：" + file);
    refuse("这个文件不是人员或机构信息的数据包：" + file);
}

}  // namespace

RecordPackage::RecordPackage(const QString& category, const QString& sender)
    : category_(category), sender_(sender), made_(ado::serverTime()) {
    begin({{"Category", category}, {"Sender", sender}, {"Made", made_.toString(Qt::ISODate)}});
}

// Category, sender and time are the file's own statements. An unreadable time gives an invalid
// made_, which callers must expect.
RecordPackage::RecordPackage(const QString& file) {
    requireHeading(file);
    unseal(file, heading, path());
    open();
    category_ = said("Category");
    sender_ = said("Sender").left(200);
    made_ = QDateTime::fromString(said("Made"), Qt::ISODate);
    // The category becomes part of table names in statements, so mainSet() is used only after
    // isId() has accepted it. Otherwise main stays empty and the file is refused.
    const QString main = common::isId(category_) ? mainSet().name() : QString();
    if (main.isEmpty() || !common::hasTable(cn_, "sr_viewitem") || !common::hasTable(cn_, main))
        refuse("这个文件不是人员或机构信息的数据包：" + file);
    // Lists show whose record a row is.
    if (!isForUnits() && !common::hasColumn(cn_, main, "A0101"))
        cn_.Execute("alter table " + main + " add A0101 varchar(50)");
    // Photos are looked for one by one.
    if (const QString media = mainSet().media(); common::hasTable(cn_, media)) try {
            cn_.Execute("alter table " + media + " add constraint PhotosOf primary key(B0110" +
                        (isForUnits() ? ")" : ",A0100)"));
        } catch (const ado::Error& error) {
            // The key also finds a person or unit with two rows of media; only that error is
            // turned into a refusal.
            if (error.number() != tsql::DuplicateKey) throw;
            refuse("数据包中有重复的照片，没有接收。");
        }
}

// The connection has to be closed before the file at path() is sealed, and opened again for
// further calls.
void RecordPackage::store(const QString& file) {
    cn_.Close();
    seal(path(), heading, file);
    open();
}

// Names are trimmed and put in capitals, so " a001" and "A001" are one set. Entries that are no
// valid id are skipped.
SetFields RecordPackage::fields() {
    SetFields out;
    for (const ado::Row row : cn_.Execute(
             "select setid,fieldname from sr_viewitem where typeid=? order by setid,fieldname", {category_}))
        if (const QString set = row.text(0).trimmed().toUpper(); common::isId(set))
            out[set] << row.text(1).trimmed().toUpper();
    return out;
}

// The main set too: lists show whose record a row is.
bool RecordPackage::prepareList(const QString& set) {
    // Each table is tried once and the result kept in keyed_. Double keys aren't refused here: the
    // table stays without a primary key, and false is returned if it is that of the asked set.
    const QString rows = common::SetTable(set, category_).name();
    for (const QString& table : {mainSet().name(), rows}) {
        if (keyed_.contains(table)) continue;
        keyed_[table] = true;
        try {
            cn_.Execute("alter table " + table + " add primary key(B0110," + (isForUnits() ? "" : "A0100,") +
                        "ID)");
        } catch (const ado::Error& error) {
            if (error.number() != tsql::DuplicateKey) throw;
            keyed_[table] = false;
        }
    }
    return keyed_[rows];
}

int RecordPackage::count() {
    return cn_.value("select count(*) from " + mainSet().name()).toInt();
}

// A row whose five media columns are all null doesn't count, and a package without the table gives
// 0.
int RecordPackage::countWithMedia() {
    const QString table = mainSet().media();
    if (!common::hasTable(cn_, table)) return 0;
    return cn_
        .value("select count(*) from " + table +
               " where not(ole1 is null and ole2 is null and ole3 is null and ole4 is null and ole5 is null)")
        .toInt();
}

}  // namespace exchange
