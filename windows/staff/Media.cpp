/*
 * Moves files between the media store and the disk: a stored file is written where the user says,
 * or into a temporary folder from which the desktop opens it, and a chosen picture goes into the
 * store. A cancelled dialog ends saving or choosing without a change. Refused pictures and a lack
 * of programs are reported by exception, so the caller has to catch them.
 */
#include "staff/Media.h"

#include <QCoreApplication>
#include <QFileDialog>
#include <QTemporaryDir>

#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "desktop/SaveFile.h"
#include "files/NewFile.h"
#include "persons/PhotoImporter.h"

namespace staff {

namespace {

// Extensions are looked up with a space on both sides, so this text has to begin and end with one.
// The spaces keep “oc” from passing for doc.
constexpr auto documents =
    " bmp gif jfif jpeg jpg png tif tiff webp heic pdf ofd xps txt csv rtf doc docx dot dotx wps wpt odt xls "
    "xlsx et ett ods ppt pptx pps dps odp mp3 wav m4a mp4 avi mov wmv zip rar 7z ";

}  // namespace

void saveMedia(QWidget* parent, const QString& title, const common::MediaStore::File& file) {
    const QString path = desktop::askWhereToSave(
        parent, {.name = title,
                 .kinds = file.extension.isEmpty() ? "所有文件 (*)" : QString("(*.%1)").arg(file.extension)});
    if (!path.isEmpty()) files::writeFile(path, file.bytes);
}

void openMedia(QWidget* parent, const common::MediaStore::File& file) {
    if (!QString(documents).contains(" " + file.extension.toLower() + " ") || file.extension.isEmpty())
        return void(desktop::MsgBox(parent,
                                    "“." + file.extension +
                                        "”不是文档、图片或录音录像，不能在这里打开。需要时请另存为文件，"
                                        "确认安全后再使用。",
                                    "打开", desktop::Icon::Warning));
    // The other program may read it as long as this one runs.
    const auto folder = std::make_shared<QTemporaryDir>();
    const QString path = folder->filePath("Media." + file.extension);
    files::writeFile(path, file.bytes);
    // The handler does nothing itself; by holding the shared pointer it keeps QTemporaryDir from
    // removing the folder when this method returns.
    QObject::connect(qApp, &QCoreApplication::aboutToQuit, qApp, [folder] {});
    if (!desktop::openDocument(path)) throw std::runtime_error("没有能打开这种文件的程序。");
}

bool choosePhoto(QWidget* parent, common::MediaStore& media) {
    const QString path =
        QFileDialog::getOpenFileName(parent, "选择照片文件", desktop::documents(),
                                     "所有照片文件 (*.bmp *.jpg *.jpeg *.gif *.png);;所有文件 (*)");
    if (path.isEmpty()) return false;
    // Checked before the write, so a broken file leaves the stored photo alone.
    if (!persons::isPicture(path))
        throw std::runtime_error("“" + path.toStdString() + "”不是完整的图片，没有保存。");
    media.write(1, path, {});
    return true;
}

}  // namespace staff
