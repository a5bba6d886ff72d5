#pragma once

#include <QString>
#include <QVariant>
#include <QVector>

#include "workbook/NewWorkbook.h"

namespace workbook {

// Writes a new workbook with one table, row by row, so that its size doesn't matter.
//
//   TableWriter table("工资", {{"姓名", TableWriter::Text, 12}, {"职务工资", TableWriter::Amount, 10}});
//   table.addRow({"张三", 499});
//   table.save(path);
class TableWriter {
  public:
    enum Kind { Text, Whole, Amount, Date, Month };
    struct Column {
        QString heading;
        Kind kind = Text;
        double width = 10;  // in digits
    };
    TableWriter(const QString& sheet, const QVector<Column>& columns);
    void addRow(const QVariantList& values);  // an invalid value leaves the cell empty
    void save(const QString& path);

  private:
    NewWorkbook workbook_;
    QVector<Column> columns_;
    int count_ = 1;
};

}  // namespace workbook
