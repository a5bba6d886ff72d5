/*
 * Imports folders of small generated pictures and checks which person each file reaches and in
 * which list the others end up. The fixture opens the sample, gives the importer full rights and
 * offers a temporary folder; put writes a file there and photo reads back what is stored for a
 * person. The tests empty AmediaA001 first, so that the photos they find come from the import.
 */
#include <gtest/gtest.h>

#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QImage>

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
    static QByteArray picture(int grey, const char* format = "JPG") {
        QImage image(4, 4, QImage::Format_RGB32);
        image.fill(qRgb(grey, grey, grey));
        QBuffer out;
        image.save(&out, format);
        return out.data();
    }
    void put(const QString& name, const QByteArray& content = picture(0)) {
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
    // Has to stand before importer, which is constructed with it: members are initialised in the
    // order of their declaration.
    ado::Connection cn;
    PhotoImporter importer{cn};
    QTemporaryDir folder;
};

TEST_F(PhotoTest, FilesFindTheirPersonsAndTheOthersAreNamed) {
    cn.Execute("delete from AmediaA001");
    const QString number = cn.value("select C0139 from A001A001 where A0101='周秀英'").toString();
    // The next three files are found in different ways: by name, by the person's code and by the
    // number in C0139.
    put("刘建华.JPG", picture(50));
    put(find("陈志明").person + ".png", picture(100, "PNG"));
    put(number + ".jpg", picture(150));
    put("吴国强.jpg", "\xFF\xD8\xFF");  // only begins like one
    // Begins like a whole picture but lacks its last two bytes, so checking the beginning alone
    // wouldn't find it.
    put("郑海燕.jpg", picture(50).chopped(2));
    put("李梅.jpg");  // of another department
    put("没有人.jpg");
    put("清单.txt");
    importer.PersonFilter = "select B0110+A0100 from A001A001 where E0122='010101'";
    EXPECT_EQ(importer.replaced("A001", folder.path()), QStringList());
    const PhotoImporter::Result result = importer.ImportFolder("A001", folder.path());
    EXPECT_EQ(result.stored, 3);
    // Two files now lead to the same person, yet replaced names him once. It only asks: the stored
    // photo is still the PNG below.
    put("陈志明.jpg");  // a second one of his
    QStringList replaced = importer.replaced("A001", folder.path());
    replaced.sort();
    EXPECT_EQ(replaced, (QStringList{"刘建华", "周秀英", "陈志明"}));
    EXPECT_EQ(photo("刘建华"), picture(50));
    EXPECT_EQ(photo("陈志明"), picture(100, "PNG"));
    EXPECT_EQ(photo("周秀英"), picture(150));
    EXPECT_EQ(result.unreadable, (QStringList{"吴国强.jpg", "郑海燕.jpg"}));
    EXPECT_EQ(result.unknown, (QStringList{"李梅.jpg", "没有人.jpg"}));
    // Persons of the filter without a photo, among them those whose file couldn't be read.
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

    // Names outside the user's rights aren't reported as ambiguous but as unknown, as if nobody
    // had them.
    importer.rights = common::Rights::read(cn, "WANG");  // sees another unit
    EXPECT_EQ(importer.ImportFolder("A001", folder.path()).unknown, QStringList("刘建华.jpg"));
}

}  // namespace
