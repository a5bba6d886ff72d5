#pragma once

#include <QByteArray>
#include <QTemporaryFile>
#include <QVariant>
#include <vector>

namespace workbook {

// The rows of a sheet as XML, one behind the other. They go into a temporary file, so that their number
// doesn't matter.
class RowWriter {
  public:
    RowWriter();
    void write(const QByteArray& xml);
    void beginRow(int row, const QByteArray& attributes = {});
    // An invalid value makes an empty cell. Formats are numbers of the workbook's styles.
    void addCell(int column, const QByteArray& format, const QVariant& value);
    void endRow() { write("</row>"); }
    QString file();  // with all that was written

  private:
    void flush();
    QTemporaryFile file_;
    QByteArray text_, row_;
    std::vector<QByteArray> letters_;  // of the columns
};

}  // namespace workbook
