/*
 * Prints five small pages into a PDF file or to a printer and checks which pages are drawn, what
 * is left on disk and which failures reach the caller.
 */
#include <gtest/gtest.h>

#include <QFile>
#include <QPageRanges>
#include <QTemporaryDir>

#include "start/PrintJob.h"

namespace {

// Draws five pages and answers which.
QVector<int> draw(start::PrintJob& job) {
    QVector<int> drawn;
    for (int page = 1; page <= 5; ++page)
        job.page([&](QPainter& painter) {
            painter.drawText(1000, 1000, QString::number(page));
            drawn << page;
        });
    return drawn;
}

TEST(PrintJob, AFileHasTheChosenPagesAndAStoppedJobHasNone) {
    const QTemporaryDir folder;
    const QString path = folder.filePath("list.pdf");
    const auto print = [&](int from, int to) {
        start::PrintJob job("list", {210, 297});
        job.writeTo(path);
        job.printer().setFromTo(from, to);
        QVector<int> drawn;
        job.print([&] {
            drawn = draw(job);
            // The end page 4 serves as the sign to fail after drawing, when pages have already
            // been painted; still no file may remain.
            if (to == 4) throw std::runtime_error("stopped");
        });
        return drawn;
    };
    EXPECT_THROW(print(1, 4), std::runtime_error);
    EXPECT_TRUE(QDir(folder.path()).isEmpty());
    // The job has pages 1 to 5, so nothing falls into 6 to 9, and that is a failure too.
    EXPECT_THROW(print(6, 9), std::runtime_error);
    EXPECT_EQ(print(2, 3), QVector<int>({2, 3}));
    QFile pdf(path);
    ASSERT_TRUE(pdf.open(QFile::ReadOnly));
    // The page tree of a PDF names its number of pages as Count.
    EXPECT_TRUE(pdf.readAll().contains("/Count 2\n"));
}

// Nobody takes it here.
TEST(PrintJob, WhatThePrinterRefusesIsToldNotPrinted) {
    // Without writeTo the job goes to a printer. The five pages are drawn all the same, and the
    // refusal comes out of print.
    start::PrintJob job("list", {210, 297});
    EXPECT_THROW(job.print([&] { EXPECT_EQ(draw(job).size(), 5); }), std::runtime_error);
}

}  // namespace
