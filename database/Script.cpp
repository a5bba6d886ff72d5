/*
 * Runs a script batch by batch, each in a transaction of its own, and prints what each one
 * returned or why it failed. runScript gathers lines up to a "go" and hands them to runBatch,
 * which reads the formulas before the batch and again after it. A changed formula that fails its
 * check throws before the commit, so the batch that brought it is given up as a whole.
 */
#include "database/Script.h"

#include <QTextStream>

#include "ado/Connection.h"
#include "common/Refuse.h"
#include "database/Create.h"
#include "standards/Entry.h"
#include "standards/Formula.h"

namespace database {

namespace {

void write(const ado::Recordset& rows, QTextStream& out) {
    const int columns = int(rows.columns().size());
    for (int i = 0; i < columns; ++i) out << (i ? "\t" : "") << rows.columnName(i);
    out << '\n';
    for (const ado::Row row : rows) {
        for (int i = 0; i < columns; ++i) out << (i ? "\t" : "") << (row.isNull(i) ? "NULL" : row.text(i));
        out << '\n';
    }
    out << '\n';
}

// Texts of standard tables and formulas by their ids.
QMap<QString, QString> formulasOf(ado::Connection& cn) {
    // The letter keeps the two kinds of id apart, so formula 12 is F12 and table 12 is S12.
    // standards::entryOf gets the id in the same form.
    QMap<QString, QString> out;
    for (const ado::Row row :
         cn.Execute("select 'F'+cast(FormulaID as varchar(10)),Formula from ST_Formula union all "
                    "select 'S'+cast(stmID as varchar(10)),Formula from ST_Main"))
        out[row.text(0)] = row.text(1);
    return out;
}

// A fault would stop the businesses that use it.
void checkFormulas(ado::Connection& cn, const QMap<QString, QString>& former) {
    for (const auto& [id, text] : formulasOf(cn).asKeyValueRange()) {
        // A new id has no former text and compares with an empty one, so it is checked like a
        // changed formula.
        if (text.isEmpty() || former.value(id) == text) continue;
        const standards::Entry entry = standards::entryOf(cn, id);
        try {
            standards::check(cn, entry.category, text);
        } catch (const standards::Fault& fault) {
            common::refuse(entry.title() + fault.what());
        }
    }
}

bool runBatch(ado::Connection& cn, const QString& batch, QTextStream& out) {
    try {
        const qint64 before = cn.rowsWritten();
        ado::Transaction all(cn);
        const QMap<QString, QString> formulas = formulasOf(cn);
        const std::vector<ado::Recordset> results = cn.ExecuteAll(batch);
        checkFormulas(cn, formulas);
        followCaptions(cn);
        all.commit();
        // Rows are written after the commit, so a batch that fails in its last step shows its
        // error and no results. Statements that left no open recordset are passed over.
        for (const ado::Recordset& rows : results)
            if (rows.State() == 1) write(rows, out);
        if (const qint64 written = cn.rowsWritten() - before; written > 0)
            out << "已写入 " << written << " 行\n\n";
        return true;
    } catch (const ado::Error& error) {
        out << "error 0x" << QString::number(error.number(), 16).toUpper() << ": " << error.what() << "\n\n";
        return false;
    } catch (const std::exception& error) {
        out << "error: " << error.what() << "\n\n";
        return false;
    }
}

}  // namespace

bool runScript(ado::Connection& cn, const QString& script, QTextStream& out) {
    bool succeeded = true;
    QString batch;
    const auto finish = [&] {
        // runBatch stands before the && so that it still runs when an earlier batch has failed.
        if (!batch.trimmed().isEmpty()) succeeded = runBatch(cn, batch, out) && succeeded;
        out.flush();
        batch.clear();
    };
    for (const QString& line : script.split('\n')) {
        if (line.trimmed().compare("go", Qt::CaseInsensitive) == 0)
            finish();
        else
            batch += line + '\n';
    }
    finish();
    return succeeded;
}

}  // namespace database
