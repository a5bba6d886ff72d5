/*
 * Fills the tables of standards and formulas from formulas.txt. Lines are gathered under their
 * head until the next head or the end of the text, then written as one formula. The numbers met on
 * the way are noted for each set and stored last.
 */
#include <map>

#include "ado/Connection.h"
#include "database/Create.h"
#include "standards/Entry.h"

namespace database {

namespace {

// "[S1 A001 级别工资 tjGwy_zwgz_new jb,dc*]" with the text below it
void createFormula(ado::Connection& cn, const QStringList& head, const QString& text) {
    // A first line with "#" becomes the description, yet stays part of the text that is stored.
    const QString about = text.startsWith('#') ? text.section('\n', 0, 0).mid(1).trimmed() : QString();
    // "S1" is number 1 among the standard tables; other letters go to ST_Formula.
    const QString number = head[0].mid(1);
    if (head[0].startsWith('S'))
        cn.Execute(
            "insert into "
            "ST_Main(stmID,stmName,Description,UserAllRight,UserReadRight,TypeId,SourceTable,KeyColumns,"
            "AmountColumn) "
            "values(?,?,?,'SA,','',?,?,?,?)",
            {number, head[2], about, head[1], head[3], head[4], head.value(5)});
    else
        cn.Execute(
            "insert into ST_Formula(FormulaID,FormulaName,Description,UserAllRight,UserReadRight,TypeId) "
            "values(?,?,?,'SA,','',?)",
            {number, head[2], about, head[1]});
    if (!text.isEmpty()) standards::store(cn, {head[0], head[2], head[1], text});
}

}  // namespace

void createFormulas(ado::Connection& cn) {
    QStringList head, text;
    QString set;
    std::map<QString, std::map<QChar, QStringList>> sets;  // what the catalogue shows in each, by letter
    // Does nothing but clear the text before the first head.
    const auto finish = [&] {
        if (!head.isEmpty()) createFormula(cn, head, text.join('\n').trimmed());
        text.clear();
    };
    for (const QString& line : resource("formulas.txt").split('\n')) {
        if (line.startsWith("--- ")) {
            set = line.mid(4);
        } else if (line.startsWith('[')) {
            // Writes the former formula while head still belongs to it.
            finish();
            head = line.mid(1).chopped(1).split(' ', Qt::SkipEmptyParts);
            sets[set][head[0][0]] << head[0].mid(1);
        } else {
            text << line;
        }
    }
    // No head follows the last formula, so it is written here.
    finish();
    for (auto& [name, numbers] : sets)
        cn.Execute(
            "update ST_Set set StmIDGroup=?,FormulaIDGroup=? where StID=(select DirID from ST_Dir where DirName=?)",
            {numbers['S'].join(','), numbers['F'].join(','), name});
}

}  // namespace database
