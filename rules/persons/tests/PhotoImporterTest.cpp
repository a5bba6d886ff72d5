#include <gtest/gtest.h>

#include <QDir>
#include <QFile>

#include "common/MediaStore.h"
#include "persons/PhotoImporter.h"
#include "testing/Installation.h"
#include "testing/Print.h"

using namespace persons;

namespace {

class PhotoTest : public testing::Test {
  protected:
    PhotoTest() {
        installation.open(cn);
        importer.rights = common::Rights::everything();
    }
    void put(const QString& name, const QByteArray& content = "\xFF\xD8\xFF picture") {
        QFile file(folder.filePath(name));
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(content);
    }
    common::PersonKey find(const QString& name) {
        const ado::Recordset found = cn.Execute("select B0110,A0100 from A001A001 where A0101=?", {name});
        return {found.text("B0110"), found.text("A0100")};
    }
    QByteArray photo(const QString& name) { return common::MediaStore(cn, "A001", find(name)).content(1); }
    testing::Installation installation;
    ado::Connection cn;
    PhotoImporter importer{cn};
    QTemporaryDir folder;
};

TEST_F(PhotoTest, FilesFindTheirPersonsAndTheOthersAreNamed) {
    cn.Execute("delete from AmediaA001");
    const QString number = cn.value("select C0139 from A001A001 where A0101='周秀英'").toString();
    put("刘建华.JPG", "\xFF\xD8\xFF by name");
    put(find("陈志明").person + ".png", "\x89PNG by code");
    put(number + ".jpg", "\xFF\xD8\xFF by number");
    put("吴国强.jpg", "no picture");
    put("李梅.jpg");  // of another department
    put("没有人.jpg");
    put("清单.txt");
    importer.PersonFilter = "select B0110+A0100 from A001A001 where E0122='010101'";
    const PhotoImporter::Result result = importer.ImportFolder("A001", folder.path());
    EXPECT_EQ(result.stored, 3);
    EXPECT_EQ(photo("刘建华"), "\xFF\xD8\xFF by name");
    EXPECT_EQ(photo("陈志明"), "\x89PNG by code");
    EXPECT_EQ(photo("周秀英"), "\xFF\xD8\xFF by number");
    EXPECT_EQ(result.unreadable, QStringList("吴国强.jpg"));
    EXPECT_EQ(result.unknown, (QStringList{"李梅.jpg", "没有人.jpg"}));
    EXPECT_EQ(result.without, (QStringList{"吴国强", "郑海燕", "孙立平", "钱晓东", "冯小宁"}));
    EXPECT_TRUE(photo("李梅").isEmpty());
}

TEST_F(PhotoTest, ANameOfTwoPersonsIsStoredForNeither) {
    cn.Execute("delete from AmediaA001");
    cn.Execute("update A001A001 set A0101='刘建华' where A0101='陈志明'");
    put("刘建华.jpg");
    const PhotoImporter::Result result = importer.ImportFolder("a001", folder.path());
    EXPECT_EQ(result.ambiguous, QStringList("刘建华.jpg"));
    EXPECT_EQ(cn.value("select count(*) from AmediaA001").toInt(), 0);

    importer.rights = common::Rights::read(cn, "WANG");  // sees another unit
    EXPECT_EQ(importer.ImportFolder("A001", folder.path()).unknown, QStringList("刘建华.jpg"));
}

}  // namespace
