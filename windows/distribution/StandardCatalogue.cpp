/*
 * Reads the tree of wage standards from ST_Dir and ST_Set and turns its rows into nodes for a tree
 * and entries for a list. An id's first letter decides the path: S leads to the standard tables
 * and formulas of a set, anything else to the subfolders and sets of a folder. Nothing is cached,
 * so each call shows the present state of the database.
 */
#include "distribution/StandardCatalogue.h"

#include <QHash>
#include <QSet>

#include "common/Names.h"

namespace distribution {

namespace {

// Sorts by the number behind the six-character prefix, so that 10 comes after 9 and not after 1.
// The cast needs ids that have nothing but digits there.
constexpr auto inOrder = " order by cast(substring(DirID,7,len(DirID)-6) as int)";

// Which wage businesses run an item.
QHash<QString, QStringList> businessesByItem(ado::Connection& cn) {
    QHash<QString, QStringList> out;
    for (const ado::Row row : cn.Execute(
             "select T.businessname,I.biname,I.SF_List,I.TaxSF_List from gz_businessitem I"
             " left join gz_businesstype T on T.businessid=I.businessid order by I.businessid,I.biname")) {
        const QString name = row.text(0).trimmed() + " - " + row.text(1).trimmed();
        // An item that stands in both lists of a business must name that business only once.
        QSet<QString> items;
        for (const QString& item : common::listEntries(row.text(2) + "," + row.text(3))) items << item;
        for (const QString& item : std::as_const(items)) out[item] << name;
    }
    return out;
}

}  // namespace

QVector<StandardCatalogue::Node> StandardCatalogue::nodes() const {
    QVector<Node> out;
    QSet<QString> placed;
    // A row is taken only when its parent was placed before it, so a caller can build the tree in
    // one pass. Rows without such a parent are left out, along with all that hangs below them.
    // Folders are read first because sets hang in them; only a folder may hang directly at the
    // root.
    const auto read = [&](const QString& condition, bool mayHangAtRoot) {
        for (const ado::Row row :
             cn_.Execute("select DirID,PDirID,DirName from ST_Dir where substring(DirID,5,1)='0' and " +
                         condition + inOrder)) {
            const Node node{row.text(0).trimmed(), row.text(1).trimmed(), row.text(2).trimmed()};
            if (!placed.contains(node.parent) && !(mayHangAtRoot && node.parent == root)) continue;
            placed << node.id;
            out << node;
        }
    };
    read("DirID like 'DDIR0A%' and rtrim(DirID)<>'DDIR0A'", true);
    read("DirID like 'S%'", false);
    return out;
}

QVector<StandardCatalogue::Entry> StandardCatalogue::contents(const QString& id) const {
    return isSet(id) ? set(id) : folder(id);
}

StandardCatalogue::Node StandardCatalogue::setOf(const QString& item) const {
    // The group columns hold bare numbers, one column for each kind: "F12" is sought as 12 in
    // FormulaIDGroup. When several sets list the item, the one with the lowest id wins.
    const QString column = item.startsWith('S') ? "StmIDGroup" : "FormulaIDGroup";
    for (const ado::Row row : cn_.Execute("select DirID,PDirID,DirName," + column +
                                          " from ST_Dir inner join ST_Set on StID=DirID order by DirID"))
        if (common::listHas(row.text(3), item.mid(1)))
            return {row.text(0).trimmed(), row.text(1).trimmed(), row.text(2).trimmed()};
    return {};
}

QVector<StandardCatalogue::Entry> StandardCatalogue::folder(const QString& id) const {
    QVector<Entry> out;
    for (const ado::Row row :
         cn_.Execute(QString("select DirID,DirName,DirLevel from ST_Dir where DirID like 'D%' and PDirID=?") +
                         inOrder,
                     {id}))
        out << Entry{row.text(0).trimmed(),
                     row.text(1).trimmed(),
                     "",
                     "文件夹",
                     row.integer(2) != 0 ? "用户自建" : "系统构建",
                     ""};
    // Sets come after the subfolders, each part in its own numeric order.
    for (const ado::Row row :
         cn_.Execute(QString("select DirID,DirName,StMemo,StType from ST_Dir inner join ST_Set on StID=DirID"
                             " where DirID like 'S%' and PDirID=?") +
                         inOrder,
                     {id}))
        out << Entry{row.text(0).trimmed(),
                     row.text(1).trimmed(),
                     row.text(2).trimmed(),
                     "工资标准",
                     row.text(3).startsWith('0') ? "用户自建" : "导入",
                     ""};
    return out;
}

QVector<StandardCatalogue::Entry> StandardCatalogue::set(const QString& id) const {
    QVector<Entry> out;
    const ado::Recordset found =
        cn_.Execute("select StmIDGroup,FormulaIDGroup,StType from ST_Set where StID=?", {id});
    if (found.RecordCount() == 0) return out;
    const QString origin = found.text("StType").trimmed().startsWith('0') ? "用户自建" : "导入";
    const QHash<QString, QStringList> businesses = businessesByItem(cn_);
    const auto add = [&](QChar letter, const QString& kind, const QString& group, const QString& query) {
        // The leading 0 keeps "in (...)" valid when the group is empty. Entries pass through toInt
        // because they become part of the query text: whatever is not a number turns into 0.
        QStringList ids{"0"};
        for (const QString& each : common::listEntries(group)) ids << QString::number(each.toInt());
        // A comma is put before the stored list so that its first name matches too: "SA,LI,"
        // becomes ",SA,LI,", which holds ",SA,", while a name such as "SAM" does not match.
        for (const ado::Row row : cn_.Execute(query + " in (" + ids.join(',') +
                                              ") and (','+UserAllRight like '%,SA,%'"
                                              " or ','+UserReadRight like '%,SA,%') order by 1")) {
            const QString number = row.text(0).trimmed();
            // Letter and number together form the key, as table 3 and formula 3 are different
            // items: "S3" and "F3". The businesses are looked up by the same key.
            out << Entry{
                letter + number, number + " - " + row.text(1).trimmed(),     row.text(2).trimmed(), kind,
                origin,          businesses.value(letter + number).join(',')};
        }
    };
    add('S', "标准表", found.text("StmIDGroup"), "select stmID,stmName,Description from ST_Main where stmID");
    add('F', "公式", found.text("FormulaIDGroup"),
        "select FormulaID,FormulaName,Description from ST_Formula where FormulaID");
    return out;
}

}  // namespace distribution
