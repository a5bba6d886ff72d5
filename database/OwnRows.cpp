#include "database/OwnRows.h"

#include "ado/Connection.h"
#include "common/Names.h"
#include "common/Tables.h"

namespace database {

namespace {

struct Table {
    const char *name, *number;
};

struct Numbered {
    const char* word;
    Table table;
    const char* caption;             // column
    std::vector<Table> others;       // that have the same number
    std::vector<const char*> lists;  // columns of business items that name it
    const char* letter;              // before the number there
    const char* text;                // "table.column" of a text that begins with "[number "
};

const std::vector<Numbered>& all() {
    static const std::vector<Numbered> kinds{
        {"公式", {"ST_Formula", "FormulaID"}, "FormulaName", {}, {"SF_List", "TaxSF_List"}, "F", nullptr},
        {"标准表", {"ST_Main", "stmID"}, "stmName", {}, {"SF_List", "TaxSF_List"}, "S", nullptr},
        {"表格",
         {"rpt_class", "rptcode"},
         "description",
         {{"rpt_table", "rptcode"},
          {"rpt_page", "rptcode"},
          {"rpt_condition", "rptcode"},
          {"rpt_RosterConfig", "rptcode"},
          {"rpt_gridfile", "tabid"},
          {"rpt_gridline", "tabid"},
          {"rpt_desgrid", "tabid"}},
         {"HMCList", "DJb_List", "TJBList"},
         "",
         "rpt_gridfile.GridFile"},
        {"卡片", {"mb_basicinfo", "mb_id"}, "mb_hzname", {}, {"CardpadList"}, "", "mb_basicinfo.mb_text"},
        {"业务",
         {"GZ_BusinessItem", "AccountID"},
         "BIName",
         {{"GZ_SendScheme", "accountid"}},
         {},
         "",
         nullptr},
    };
    return kinds;
}

QMap<int, QString> rowsOf(ado::Connection& cn, const Numbered& kind) {
    QMap<int, QString> out;
    if (!common::hasTable(cn, kind.table.name)) return out;
    for (const ado::Row row :
         cn.Execute(QString("select %1,%2 from %3").arg(kind.table.number, kind.caption, kind.table.name)))
        out[int(row.integer(0))] = row.text(1);
    return out;
}

void renumber(ado::Connection& cn, const Numbered& kind, int from, int to) {
    std::vector<Table> tables = kind.others;
    tables.push_back(kind.table);
    for (const Table& table : tables)
        if (common::hasTable(cn, table.name))
            cn.Execute(QString("update %1 set %2=? where %2=?").arg(table.name, table.number), {to, from});
    const QString before = kind.letter + QString::number(from), after = kind.letter + QString::number(to);
    for (const char* list : kind.lists)
        cn.Execute(
            QString("update GZ_BusinessItem set %1=substring(replace(','+%1+',',?,?),2,len(%1)+%2) where "
                    "','+%1+',' like ?")
                .arg(list)
                .arg(after.size() - before.size()),
            {"," + before + ",", "," + after + ",", "%," + before + ",%"});
    if (!kind.text) return;
    const QString table = QString(kind.text).section('.', 0, 0), column = QString(kind.text).section('.', 1),
                  number = table == kind.table.name ? kind.table.number : "tabid";
    const QString where = " where " + number + "=?";
    const QVariant stored = cn.value("select " + column + " from " + table + where, {to});
    const QString head = QString("[%1 ");
    QByteArray text = stored.toByteArray();
    if (!text.startsWith(head.arg(from).toUtf8())) return;
    text.replace(0, head.arg(from).toUtf8().size(), head.arg(to).toUtf8());
    const bool isBinary = stored.userType() == QMetaType::QByteArray;
    cn.Execute("update " + table + " set " + column + "=?" + where,
               {isBinary ? QVariant(text) : QVariant(QString::fromUtf8(text)), to});
}

const Numbered& businesses() {
    return all().back();
}

void setCaption(ado::Connection& cn, int number, const QString& caption) {
    cn.Execute("update GZ_BusinessItem set BIName=? where AccountID=?", {caption, number});
    cn.Execute("update GZ_SendScheme set BIName=? where accountid=?", {caption, number});
}

QStringList moveOwnNumbers(ado::Connection& cn, ado::Connection& fresh, ado::Connection& former) {
    QStringList out;
    for (const Numbered& kind : all()) {
        const QMap<int, QString> rows = rowsOf(cn, kind), now = rowsOf(fresh, kind),
                                 before = rowsOf(former, kind);
        int next = std::max(firstOwnNumber, rows.isEmpty() ? 0 : rows.lastKey() + 1);
        for (const auto& [number, caption] : rows.asKeyValueRange()) {
            if (!now.contains(number) || now[number] == caption || before.contains(number)) continue;
            renumber(cn, kind, number, next);
            out << QString("%1“%2”：%3 → %4").arg(kind.word, caption).arg(number).arg(next++);
        }
    }
    return out;
}

}  // namespace

OwnRows::OwnRows(const QString& path, const QString& fresh, const QString& former)
    : path_(path), former_(former) {
    ado::Connection cn, freshCn, formerCn;
    open(cn, formerCn);
    freshCn.OpenFile(fresh);
    ado::Transaction all(cn);
    moved = moveOwnNumbers(cn, freshCn, formerCn);
    businesses_ = rowsOf(cn, businesses());
    takeCaptions(cn, freshCn, formerCn);
    all.commit();
}

void OwnRows::settle() const {
    ado::Connection cn, former;
    open(cn, former);
    for (const auto& [number, caption] : delivered_.asKeyValueRange()) setCaption(former, number, caption);
    ado::Transaction all(cn);
    for (const auto& [number, caption] : captions_.asKeyValueRange()) setCaption(cn, number, caption);
    passOnBusinesses(cn);
    all.commit();
}

void OwnRows::open(ado::Connection& cn, ado::Connection& former) const {
    cn.OpenFile(path_, ado::Connection::ReadWrite);
    former.OpenFile(former_, ado::Connection::ReadWrite);
}

void OwnRows::takeCaptions(ado::Connection& cn, ado::Connection& fresh, ado::Connection& former) {
    const QMap<int, QString> before = rowsOf(former, businesses());
    for (const auto& [number, caption] : rowsOf(fresh, businesses()).asKeyValueRange()) {
        if (!before.contains(number)) continue;
        if (before[number] != caption) {
            delivered_[number] = before[number];
            setCaption(former, number, caption);
        }
        if (!businesses_.contains(number) || businesses_[number] == caption) continue;
        if (businesses_[number] != before[number]) captions_[number] = businesses_[number];
        setCaption(cn, number, caption);
    }
}

void OwnRows::passOnBusinesses(ado::Connection& cn) const {
    QMap<QString, QSet<QString>> users;  // who may use all that there were, by category
    const ado::Recordset items = cn.Execute("select AccountID,Typeid,UserNameList from GZ_BusinessItem");
    for (const ado::Row row : items) {
        if (!businesses_.contains(int(row.integer(0)))) continue;
        const QStringList names = common::listEntries(row.text(2).toUpper());
        const QSet<QString> allowed(names.begin(), names.end());
        if (const auto known = users.find(row.text(1)); known != users.end())
            known->intersect(allowed);
        else
            users[row.text(1)] = allowed;
    }
    for (const ado::Row row : items) {
        if (businesses_.contains(int(row.integer(0)))) continue;
        QStringList names = common::listEntries(row.text(2));
        for (const QString& user : std::as_const(users[row.text(1)]))
            if (!names.contains(user, Qt::CaseInsensitive)) names << user;
        cn.Execute("update GZ_BusinessItem set UserNameList=? where AccountID=?",
                   {names.join(',') + ",", row.value(0)});
    }
}

}  // namespace database
