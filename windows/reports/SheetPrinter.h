#pragma once

#include <QPainter>
#include <QPrinter>

#include "reports/Pages.h"

namespace reports {

// Prints sheets one behind the other as one print job, on paper or into a PDF file. The job is sent when this
// goes, unless it was given up or something was thrown meanwhile. Throws a std::runtime_error when the
// printer can't be used.
class SheetPrinter {
  public:
    explicit SheetPrinter(QPrinter& printer) : printer_(printer) {}
    ~SheetPrinter();
    SheetPrinter(const SheetPrinter&) = delete;
    SheetPrinter& operator=(const SheetPrinter&) = delete;

    void add(const Sheet& sheet, Pages::Show show = Pages::All);
    void giveUp();  // nothing is printed, no file stays

  private:
    QPrinter& printer_;
    QPainter painter_;
};

}  // namespace reports
