#include "database/Create.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "ado/Connection.h"

// A killed try leaves files but no installation; the next one goes on. What lies there besides is nobody's to
// overwrite.
TEST(Create, StartsAnewAfterAnInterruption) {
    const QTemporaryDir folder;
    const auto leave = [&](const char* name) {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QFile::WriteOnly));
        file.write("x");
    };
    leave("wage.db");
    EXPECT_THROW(database::create(folder.path(), "x"), ado::Error);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
              QStringList("wage.db"));
    QDir(folder.path()).mkdir(".new");
    database::create(folder.path(), "x");
    ado::Connection cn;
    cn.Open({folder.path(), database::standard, "SA", "x"});
    EXPECT_EQ(cn.value("select count(*) from sr_department").toInt(), 1);
    EXPECT_THROW(database::create(folder.path(), "y"), ado::Error);
}
