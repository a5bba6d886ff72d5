#pragma once

#include <QWidget>

#include "start/SuitePrograms.h"

namespace start {

// The help of a program lies beside it, as a page, a book or a document; empty when there is none.
QString helpFile(const SuiteProgram& program);
// Pages open in a window of the suite, which needs no browser.
void showHelp(const SuiteProgram& program, QWidget* parent);

}  // namespace start
