#pragma once

#include <QString>
#include <QVariant>
#include <pugixml.hpp>
#include <vector>

#include "platform/workbook/Package.h"
#include "platform/workbook/References.h"

namespace workbook {

// A workbook made from a template: its first sheet is filled, everything else stays as it was. Rows and
// columns are counted from 1.
//
//   Workbook roster(folder + "/jggwy.xlsx");
//   roster.insertRow(9);
//   roster.setCell(9, 2, "张三");
//   roster.saveAs(path);
class Workbook {
  public:
    explicit Workbook(const QString& path);

    QVariant cell(int row, int column) const;  // text, number or Boolean; an empty cell is invalid
    QString formula(int row, int column) const;
    // Texts stay texts, numbers numbers; an invalid value leaves the cell as it is. The format stays.
    void setCell(int row, int column, const QVariant& value);

    // What lies below moves: heights, formats, merged cells, print area, formulas. The new row takes the
    // height and the formats of the row that stood there, or of another one.
    void insertRow(int row, int formatOf = 0);
    void deleteRow(int row);

    // Refused with Error::InUse while a spreadsheet program has the file open.
    void saveAs(const QString& path);

  private:
    pugi::xml_node data() const { return sheet_.document_element().child("sheetData"); }
    pugi::xml_node row(int number) const;
    pugi::xml_node cellNode(int row, int column) const;
    pugi::xml_node madeRow(int number);
    pugi::xml_node madeCell(int row, int column);
    void shift(const RowShift& shift);
    void shiftRanges(const RowShift& shift);
    void shiftNames(const RowShift& shift);
    void readTexts();
    void collectFormulas();
    void forgetCalculationOrder();

    Package package_;
    QString sheetPart_, sheetName_;
    pugi::xml_document workbook_, sheet_;
    std::vector<QString> texts_;            // shared by the cells
    std::vector<pugi::xml_node> formulas_;  // cells that hold one
};

}  // namespace workbook
