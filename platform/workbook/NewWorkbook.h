#pragma once

#include <QString>
#include <QStringList>
#include <QVector>

#include "workbook/RowWriter.h"

namespace workbook {

// The one sheet of a new workbook, written piece by piece into a file, so that its size doesn't matter, and
// the parts around it.
class NewWorkbook {
  public:
    explicit NewWorkbook(const QString& sheet);
    // XML of the sheet, from <worksheet> to </worksheet>. Long lists go quicker into the rows.
    void write(const QString& xml) { rows.write(xml.toUtf8()); }
    RowWriter rows;

    static QString beginning();  // <worksheet …>
    static QString textCell(const QString& at, int format, const QString& text);

    struct Picture {
        int row = 0, column = 0;                     // of the corner, from 1
        double x = 0, y = 0, width = 0, height = 0;  // from there, in points
        QByteArray image;
        QString type;  // "png", "jpeg"
    };
    QVector<Picture> pictures;  // the sheet names their drawing "rId1"
    QString printTitles;        // "$1:$3", rows that are repeated on each page

    // Styles: the content of <styleSheet>.
    void save(const QString& path, const QString& styles);

  private:
    QString sheet_;
};

}  // namespace workbook
