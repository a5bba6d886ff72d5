/*
 * Checks that a file is replaced whole or stays as it was, on a full disk and when a finished file
 * can't be moved to its place.
 */
#include "files/NewFile.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include "files/Files.h"
#include "testing/FullDisk.h"

namespace {

// What is written in one piece and what comes in several meet the end of the disk at different steps.
TEST(NewFileTest, AFullDiskLeavesTheOlderFile) {
    const QTemporaryDir folder;
    const QString path = folder.filePath("suite.ini");
    files::writeText(path, "[Login]\nServer=");
    // The short text waits in a buffer and fails when that is flushed; the long one fails while it
    // is written.
    for (const int size : {100, 100'000}) {
        const testing::FullDisk disk(40);
        try {
            files::writeText(path, QString(size, 'x'));
            // Reached when nothing was thrown.
            ADD_FAILURE() << size;
        } catch (const std::runtime_error& error) {
            const QString text = error.what();
            EXPECT_TRUE(text.contains("suite.ini") && text.contains("磁盘")) << text.toStdString();
        }
        EXPECT_EQ(files::readText(path), "[Login]\nServer=");
        // The half-written file beside it must be gone too.
        EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files).size(), 1);
    }
    // The disk has room again, since FullDisk ended with each round of the loop.
    files::writeText(path, "short");
    EXPECT_EQ(files::readText(path), "short");
}

TEST(NewFileTest, WhatALibraryWroteTakesThePlaceOfTheOlderFile) {
    const QTemporaryDir folder;
    const QString path = folder.filePath("form.xlsx"), made = path + ".part";
    const auto shared = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadGroup | QFile::WriteGroup;
    files::writeText(path, "old");
    QFile(path).setPermissions(shared);
    files::writeText(made, "new");
    files::replaceFile(path, made);
    EXPECT_EQ(files::readText(path), "new");
    // The new file came with permissions of its own; those of the old one have to survive the
    // move.
    EXPECT_TRUE(QFile(path).permissions().testFlags(shared));

    files::writeText(made, "lost");
    // The folder doesn't exist, so the rename fails, and the made file must not stay behind.
    EXPECT_THROW(files::replaceFile(folder.filePath("missing/form.xlsx"), made), std::runtime_error);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList("form.xlsx"));
}

}  // namespace
