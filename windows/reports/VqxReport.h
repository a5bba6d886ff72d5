#pragma once

#include <QPlainTextEdit>

#include "ado/Connection.h"
#include "reports/PageView.h"

namespace reports {

// The report control: opens a form as a sheet of cells and lets the user see, edit, print and export it. Data
// come from a FormPrinter. Rows and columns count from 1; a merged area is one cell under each of its
// addresses. Failures are told in a message box and answered with False.
class VqxReport : public PageView {
    Q_OBJECT
  public:
    explicit VqxReport(QWidget* parent = nullptr);

    void SetConnection(ado::Connection& cn) { cn_ = &cn; }  // definitions are read through it
    bool OpenReport(int code);                              // the form without data
    void setSheet(Sheet sheet);                             // what is being typed belongs to the former one
    QString GetCellText(int row, int column) const { return sheet().text(row, column); }
    int RowCount() const { return sheet().rowCount(); }
    // The sheet as it stands, with or without data.
    bool SaveToFile(const QString& path);
    bool LoadFromFile(const QString& path);
    void RefreshReport() { setSheet(sheet()); }  // after changes of cells

    void PrintReport(bool dialog);  // False: at once, where there is a printer
    void PrintPreview();
    bool ExportReport();                 // asks for the file
    bool exportTo(const QString& path);  // .xlsx, .pdf, .htm, else text with tabs
    void OverlayPrint();                 // only the data, onto a preprinted form

    void SetInteractive(bool on);  // the user may edit cells
    // What he types stands on this sheet only. Another sheet or a closed window would lose it, so whoever
    // brings that about asks here first. True: nothing was typed since the last export, or he gives it up.
    // The name is that of the form; the text of one cell may be kept in another way. What he typed counts
    // until the sheet goes: somebody else who is asked may still say no.
    bool mayDiscard(const QString& name, Sheet::Place kept = {});
    qsizetype typedCells(Sheet::Place kept = {});  // which that would lose
    void discard() { typed_.clear(); }             // the sheet stays, but nobody will look at it again

  protected:
    void paintOver(QPainter& painter) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    void scrollContentsBy(int x, int y) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    void choose(Sheet::Place cell);
    void move(int rows, int columns);
    void edit();
    bool open(const QString& text);  // the editor on the current cell; False: nobody can type there
    void finishEdit(bool keep);
    void type(const QString& text);  // into the current cell
    void print(start::PrintJob::Ask ask, Pages::Show show);
    void writeTo(const QString& path) const;

    ado::Connection* cn_ = nullptr;
    bool interactive_ = false;
    Sheet::Place current_;
    QMap<Sheet::Place, QString> typed_;  // what stood there before
    QPlainTextEdit editor_;
    bool isPassedOn_ = false;
};

}  // namespace reports
