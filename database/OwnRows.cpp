/*
 * Keeps an office's own numbered rows and captions apart from the suite's while a fresh
 * installation is merged into its database. The table in all() says where each kind keeps its
 * numbers and what refers to them, and the other functions work from it. The constructor of
 * OwnRows first renumbers colliding rows, then remembers businesses and forms, then puts the
 * suite's captions in place of the office's. After the merge settle() turns the captions back and
 * extends user lists to rows that were not there before. One FreeNumbers serves several databases,
 * so that they agree on new numbers.
 */
#include "database/OwnRows.h"

#include "ado/Connection.h"
#include "common/Names.h"
#include "common/Tables.h"
#include "database/Create.h"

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
    const char* group;               // the same in ST_Set, without a letter
    const char* text;                // "table.column" of a text that begins with "[number "
};

// Positions count here: forms() takes the third entry and businesses() the last, so a new kind
// belongs before the last and after the third.
const std::vector<Numbered>& all() {
    static const std::vector<Numbered> kinds{
        {"公式",
         {"ST_Formula", "FormulaID"},
         "FormulaName",
         {},
         {"SF_List", "TaxSF_List"},
         "F",
         "FormulaIDGroup",
         nullptr},
        {"标准表",
         {"ST_Main", "stmID"},
         "stmName",
         {},
         {"SF_List", "TaxSF_List"},
         "S",
         "StmIDGroup",
         nullptr},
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
         nullptr,
         "rpt_gridfile.GridFile"},
        {"卡片",
         {"mb_basicinfo", "mb_id"},
         "mb_hzname",
         {},
         {"CardpadList"},
         "",
         nullptr,
         "mb_basicinfo.mb_text"},
        {"业务",
         {"GZ_BusinessItem", "AccountID"},
         "BIName",
         {{"GZ_SendScheme", "accountid"}},
         {},
         "",
         nullptr,
         nullptr},
    };
    return kinds;
}

// Captions by number, in ascending order, which FreeNumbers relies on to find the highest. A
// database without the table gives an empty map.
QMap<int, QString> rowsOf(ado::Connection& cn, const Numbered& kind) {
    QMap<int, QString> out;
    if (!common::hasTable(cn, kind.table.name)) return out;
    for (const ado::Row row :
         cn.Execute(QString("select %1,%2 from %3").arg(kind.table.number, kind.caption, kind.table.name)))
        out[int(row.integer(0))] = row.text(1);
    return out;
}

// In a list such as "F1,S12,".
void replaceEntry(ado::Connection& cn, const QString& table, const QString& column, const QString& before,
                  const QString& after) {
    if (!common::hasTable(cn, table)) return;
    // Commas around both the list and the entry keep F1 from matching within F12. For "F1,S12,"
    // and F9000 the replaced text is ",F9000,S12,,"; taking 7 + 3 = 10 characters from the second
    // on drops the added commas and leaves "F9000,S12,".
    cn.Execute(
        QString("update %1 set %2=substring(replace(','+%2+',',?,?),2,len(%2)+%3) where ','+%2+',' like ?")
            .arg(table, column)
            .arg(after.size() - before.size()),
        {"," + before + ",", "," + after + ",", "%," + before + ",%"});
}

// Moves a row together with what refers to it: tables with the same number, lists of business
// items, groups in ST_Set and the number within its text. The new number must be free in these
// tables, otherwise two rows become one.
void renumber(ado::Connection& cn, const Numbered& kind, int from, int to) {
    std::vector<Table> tables = kind.others;
    tables.push_back(kind.table);
    for (const Table& table : tables)
        if (common::hasTable(cn, table.name))
            cn.Execute(QString("update %1 set %2=? where %2=?").arg(table.name, table.number), {to, from});
    const QString before = QString::number(from), after = QString::number(to);
    for (const char* list : kind.lists)
        replaceEntry(cn, "GZ_BusinessItem", list, kind.letter + before, kind.letter + after);
    if (kind.group) replaceEntry(cn, "ST_Set", kind.group, before, after);
    if (!kind.text) return;
    const QString table = QString(kind.text).section('.', 0, 0), column = QString(kind.text).section('.', 1),
                  number = table == kind.table.name ? kind.table.number : "tabid";
    const QString where = " where " + number + "=?";
    // The tables have been renumbered above, so the row is already found under its new number.
    const QVariant stored = cn.value("select " + column + " from " + table + where, {to});
    const QString head = QString("[%1 ");
    QByteArray text = stored.toByteArray();
    // Only the number at the very beginning is exchanged, "[57 " becoming "[9001 ". The space
    // after it keeps 57 from matching 571. A text that begins otherwise stays as it is.
    if (!text.startsWith(head.arg(from).toUtf8())) return;
    text.replace(0, head.arg(from).toUtf8().size(), head.arg(to).toUtf8());
    // The text goes back in the type it was read in, bytes as bytes and characters as characters.
    const bool isBinary = stored.userType() == QMetaType::QByteArray;
    cn.Execute("update " + table + " set " + column + "=?" + where,
               {isBinary ? QVariant(text) : QVariant(QString::fromUtf8(text)), to});
}

const Numbered& businesses() {
    return all().back();
}

const Numbered& forms() {
    return all()[2];
}

// The caption stands in both tables, so they are changed together.
void setCaption(ado::Connection& cn, int number, const QString& caption) {
    cn.Execute("update GZ_BusinessItem set BIName=? where AccountID=?", {caption, number});
    cn.Execute("update GZ_SendScheme set BIName=? where accountid=?", {caption, number});
}

// Whoever may use all that there were in a group gets the new ones. What the office made is left out: it may
// be there for some only.
void passOn(ado::Connection& cn, const Numbered& kind, const QString& group, const QString& list,
            const QMap<int, QString>& former) {
    // Users by group who are in the list of every former row of it. With "A,B," and "B,C," only B
    // remains, and a new row of that group gets B.
    QMap<QString, QSet<QString>> users;
    const ado::Recordset rows = cn.Execute(QString("select ") + kind.table.number + "," + group + "," + list +
                                           " from " + kind.table.name);
    for (const ado::Row row : rows) {
        // New rows must not narrow the set, since their lists are yet to be filled.
        if (!former.contains(int(row.integer(0))) || row.integer(0) >= firstOwnNumber) continue;
        const QStringList names = common::listEntries(row.text(2).toUpper());
        const QSet<QString> allowed(names.begin(), names.end());
        if (const auto known = users.find(row.text(1)); known != users.end())
            known->intersect(allowed);
        else
            users[row.text(1)] = allowed;
    }
    for (const ado::Row row : rows) {
        if (former.contains(int(row.integer(0)))) continue;
        QString names = row.text(2);
        // A group without former rows yields an empty set here, so nobody is added to it.
        for (const QString& user : std::as_const(users[row.text(1)]))
            if (!common::listHas(names, user)) names += user + ",";
        cn.Execute(
            QString("update ") + kind.table.name + " set " + list + "=? where " + kind.table.number + "=?",
            {names, row.value(0)});
    }
}

QStringList moveOwnNumbers(ado::Connection& cn, ado::Connection& fresh, ado::Connection& former,
                           FreeNumbers& numbers) {
    QStringList out;
    for (const Numbered& kind : all()) {
        const QMap<int, QString> now = rowsOf(fresh, kind), before = rowsOf(former, kind);
        for (const auto& [number, caption] : rowsOf(cn, kind).asKeyValueRange()) {
            // A collision needs all three: the fresh installation uses the number, for another
            // caption, and the former one didn't have it. If the former one had it, the row is the
            // suite's own with a changed caption and keeps its number.
            if (!now.contains(number) || now[number] == caption || before.contains(number)) continue;
            const int own = numbers.of(kind.word, number, caption);
            renumber(cn, kind, number, own);
            out << QString("%1“%2”：%3 → %4").arg(kind.word, caption).arg(number).arg(own);
        }
    }
    return out;
}

}  // namespace

// Goes through all databases before any number is given, so that a number is free in each of them.
// A highest number of 120 leaves 9000 as the next, one of 9004 makes it 9005. A database whose
// rows are to be moved has to be among the files.
FreeNumbers::FreeNumbers(const QStringList& databases) {
    for (const QString& path : databases) {
        ado::Connection cn;
        cn.OpenFile(path);
        for (const Numbered& kind : all())
            if (const QMap<int, QString> rows = rowsOf(cn, kind); !rows.isEmpty())
                next_[kind.word] = std::max(next_.value(kind.word, firstOwnNumber), rows.lastKey() + 1);
    }
}

int FreeNumbers::of(const QString& kind, int number, const QString& caption) {
    // Zero means that nothing was given yet. The same kind, number and caption in a second
    // database finds the entry of the first and gets its number again. The reference stays good
    // because the next line changes another map.
    int& given = given_[QString("%1 %2 %3").arg(kind).arg(number).arg(caption)];
    if (given == 0) given = next_[kind]++;
    return given;
}

OwnRows::OwnRows(const QString& path, const QString& fresh, const QString& former, FreeNumbers& numbers)
    : path_(path), former_(former) {
    ado::Connection cn, freshCn, formerCn;
    open(cn, formerCn);
    freshCn.OpenFile(fresh);
    ado::Transaction all(cn);
    // Moving comes first, so that the two maps below hold the final numbers. They also have to be
    // read before the merge, because settle() takes whatever is missing in them for new.
    moved = moveOwnNumbers(cn, freshCn, formerCn, numbers);
    businesses_ = rowsOf(cn, businesses());
    forms_ = rowsOf(cn, forms());
    takeCaptions(cn, freshCn, formerCn);
    all.commit();
}

void OwnRows::settle() const {
    ado::Connection cn, former;
    open(cn, former);
    // The former database gets back the captions that takeCaptions() replaced in it.
    for (const auto& [number, caption] : delivered_.asKeyValueRange()) setCaption(former, number, caption);
    ado::Transaction all(cn);
    for (const auto& [number, caption] : captions_.asKeyValueRange()) setCaption(cn, number, caption);
    // This map was read before the captions were exchanged, so the schemes return to what the
    // office had then.
    for (const auto& [number, caption] : businesses_.asKeyValueRange())
        cn.Execute("update GZ_SendScheme set BIName=? where accountid=?", {caption, number});
    followCaptions(cn);
    passOn(cn, businesses(), "Typeid", "UserNameList", businesses_);
    // An empty text as the group puts all forms into a single one.
    passOn(cn, forms(), "''", "username", forms_);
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
        // Former A, fresh B and the office's C: the former database gets B and A is remembered for
        // it, the office gets B and C is remembered. Had the office kept A, it would get B for
        // good.
        if (before[number] != caption) {
            delivered_[number] = before[number];
            setCaption(former, number, caption);
        }
        if (!businesses_.contains(number) || businesses_[number] == caption) continue;
        if (businesses_[number] != before[number]) captions_[number] = businesses_[number];
        setCaption(cn, number, caption);
    }
}

}  // namespace database
