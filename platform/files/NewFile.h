#pragma once

#include <QSaveFile>

namespace files {

// A file that is found whole or not at all: before finish() nobody sees it, and an older one stays in its
// place. What can't be written throws and says why, such as a full disk.
class NewFile {
  public:
    explicit NewFile(const QString& path);
    void write(const QByteArray& bytes);
    void store();  // all that was written has its room on the disk
    void finish();

  private:
    [[noreturn]] void fail();

    QSaveFile file_;
};

void writeFile(const QString& path, const QByteArray& bytes);
// The same for what others write, such as a workbook or a page: they make it beside, and it takes its place
// here.
void replaceFile(const QString& path, const QString& made);

}  // namespace files
