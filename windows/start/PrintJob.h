#pragma once

#include <QPainter>
#include <QPrinter>
#include <functional>

namespace start {

// One job for a printer, or into a PDF file. Its pages are drawn into a file first, and only all of them
// together are handed over: what was stopped or failed prints nothing, and a file that was there stays.
//
//   PrintJob job("公务员工资变动花名册", {297, 210});
//   if (!job.ask(this)) return;
//   job.print([&] {
//       job.page([&](QPainter& painter) { … });
//   });
class PrintJob {
  public:
    // The printer's queue shows the name. Pages for a certain paper, in millimetres, are drawn in twips from
    // its corner; without one in the printer's dots, on whatever paper it has.
    explicit PrintJob(const QString& name, const QSizeF& paper = {});
    PrintJob(const PrintJob&) = delete;
    PrintJob& operator=(const PrintJob&) = delete;

    // Which printer, how often and which pages. WithoutPrinter: the usual printer takes all of them at once,
    // and only where there is none the user chooses a file. False: he doesn't print.
    enum Ask { Always, WithoutPrinter };
    bool ask(QWidget* parent, Ask when = Always);
    void writeTo(const QString& pdf);
    QPrinter& printer() { return printer_; }

    // Beside the window, too. Throws what the drawing throws, and a std::runtime_error when the printer
    // refuses the job or the file can't be written.
    void print(const std::function<void()>& drawPages);
    void page(const std::function<void(QPainter&)>& draw);  // not called for one that the user left out

  private:
    void lay();
    bool fits(QWidget* parent);
    void begin();
    void place();
    void finish();
    void handOver() const;

    QPrinter printer_;
    const QSizeF paper_;
    QSizeF onto_;  // the paper that the printer has for it
    QPainter painter_;
    int count_ = 0;
    QString file_, drawn_;  // where the user wants it, empty for paper; and where it stands until then
    QStringList options_;   // for the printer's queue, names and values in turn
};

}  // namespace start
