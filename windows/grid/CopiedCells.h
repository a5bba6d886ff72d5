#pragma once

#include <QStringList>
#include <QVector>
#include <optional>

#include "common/CodeBook.h"

namespace grid {

// Cells on their way to the clipboard. Every program reads their text; beside it the suite keeps the codes,
// since several may have the same name.
class CopiedCells {
  public:
    struct Cell {
        QString text;
        QString code = {};  // with its class; empty for a plain value
    };
    static Cell cell(const QString& text, const QString& codeClass, const QString& code);
    static Cell gap() { return {{}, ":"}; }  // between selected cells
    void addRow(const QVector<Cell>& cells);
    void toClipboard() const;

  private:
    QString text_, codes_;
    int rows_ = 0;
};

// What the clipboard holds, from whatever program. A code is worth as much as a typed one: it's still to be
// checked.
class PastedCells {
  public:
    static PastedCells fromClipboard();
    int rows() const { return int(texts_.size()); }
    int columns(int row) const { return int(texts_[row].size()); }
    QString text(int row, int column) const { return texts_[row][column].trimmed(); }
    bool isGap(int row, int column) const;  // nothing was copied there, not even an empty cell
    // Nothing where the cell wasn't copied from a field with the same codes, or the code has another name
    // here, as in another office or year: its text decides.
    std::optional<QString> code(int row, int column, const common::CodeBook& codes,
                                const QString& codeClass) const;

  private:
    QVector<QStringList> texts_, codes_;
};

// The same for a box with one value.
void copyCode(const QString& text, const QString& codeClass, const QString& code);
std::optional<QString> copiedCode(const QString& text, const common::CodeBook& codes,
                                  const QString& codeClass);

}  // namespace grid
