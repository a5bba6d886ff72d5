#pragma once

#include <QPainter>
#include <QPrinter>

#include "reports/Pages.h"

namespace reports {

// Prints sheets one behind the other as one print job, on paper or into a PDF file. What isn't finished when
// this goes is given up: nothing is printed, and a file that was there stays. Throws a std::runtime_error
// when the printer can't be used.
class SheetPrinter {
  public:
    explicit SheetPrinter(QPrinter& printer) : printer_(printer) {}
    ~SheetPrinter();
    SheetPrinter(const SheetPrinter&) = delete;
    SheetPrinter& operator=(const SheetPrinter&) = delete;

    void add(const Sheet& sheet, Pages::Show show = Pages::All);
    void finish();

  private:
    [[noreturn]] void fail(const char* why = "") const;
    QString partial() const { return file_ + ".part"; }

    QPrinter& printer_;
    QPainter painter_;
    QString file_;  // the job is written beside it first
};

}  // namespace reports
