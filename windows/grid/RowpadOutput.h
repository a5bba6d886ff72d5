#pragma once

#include "grid/RowpadModel.h"
#include "start/PrintJob.h"

namespace grid {

// The shown rows and columns of a grid on paper and in files.
class RowpadOutput {
  public:
    RowpadOutput(const RowpadModel& model, const QVector<int>& columns, const QString& title)
        : model_(model), columns_(columns), title_(title) {}

    void writeText(const QString& file, const TellDone& progress) const;  // tabs between the cells
    void writeWorkbook(const QString& file, const TellDone& progress) const;
    // Headings repeat on each page; what is too wide goes on further pages.
    void print(start::PrintJob& job, const QFont& font, const TellDone& progress) const;

  private:
    QStringList texts(int row) const;
    QStringList captions() const;

    const RowpadModel& model_;
    QVector<int> columns_;
    QString title_;
};

}  // namespace grid
