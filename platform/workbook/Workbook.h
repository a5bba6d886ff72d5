#pragma once

#include <QString>
#include <QVariant>
#include <functional>
#include <pugixml.hpp>
#include <vector>

#include "workbook/Package.h"
#include "workbook/References.h"

namespace workbook {

// The rows that take the place of one row of a template, with its formats and at least its height: cells that
// break long texts into lines make room for them. What lies below moves down. A total over the list names the
// row above it too: SUM(C8:C9) for a list in row 9.
struct List {
    int row = 1, count = 0;
    std::function<QVariantList(int)> values;  // of the first, second … column; invalid ones stay empty
};

// A workbook made from a template: its first sheet is filled, everything else stays as it was. Rows and
// columns are counted from 1.
//
//   Workbook roster(folder + "/jggwy.xlsx");
//   roster.setCell(5, 7, "2024.1.1");
//   roster.saveAs(path, {9, persons.size(), [&](int i) { return persons[i]; }});
class Workbook {
  public:
    explicit Workbook(const QString& path);

    QVariant cell(int row, int column) const;  // text, number or Boolean; an empty cell is invalid
    QString formula(int row, int column) const;
    // Texts stay texts, numbers numbers; an invalid value leaves the cell as it is. The format stays.
    void setCell(int row, int column, const QVariant& value);

    // Makes a row high enough for a long text in one of its cells: merged ones don't grow by themselves.
    void fitRow(int row, int column);

    // Refused with Error::InUse while a spreadsheet program has the file open.
    void saveAs(const QString& path);
    // With a list in place of one row, made while it's written. This is the last step with a workbook.
    void saveAs(const QString& path, const List& list);

  private:
    pugi::xml_node data() const { return sheet_.document_element().child("sheetData"); }
    pugi::xml_node row(int number) const;
    pugi::xml_node cellNode(int row, int column) const;
    pugi::xml_node madeRow(int number);
    pugi::xml_node madeCell(int row, int column);
    double widthAt(int row, int column) const;
    std::vector<double> widthsOfLines(int row) const;
    void shift(const RowShift& shift);
    void shiftRanges(const RowShift& shift);
    void shiftNames(const RowShift& shift);
    void readTexts();
    void collectFormulas();
    void forgetCalculationOrder();
    void prepareParts();

    Package package_;
    QString sheetPart_, sheetName_;
    pugi::xml_document workbook_, sheet_;
    std::vector<QString> texts_;            // shared by the cells
    std::vector<pugi::xml_node> formulas_;  // cells that hold one
};

}  // namespace workbook
