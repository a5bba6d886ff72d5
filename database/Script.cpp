#include "database/Script.h"

#include <QTextStream>

#include "ado/Connection.h"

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

bool runBatch(ado::Connection& cn, const QString& batch, QTextStream& out) {
    try {
        const qint64 before = cn.rowsWritten();
        ado::Transaction all(cn);
        const std::vector<ado::Recordset> results = cn.ExecuteAll(batch);
        all.commit();
        for (const ado::Recordset& rows : results)
            if (rows.State() == 1) write(rows, out);
        if (const qint64 written = cn.rowsWritten() - before; written > 0)
            out << written << " rows written\n\n";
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
