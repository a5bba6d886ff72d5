#pragma once

#include <QString>

class QWidget;

namespace desktop {

QString documents();  // the folder where the user's files are offered

struct FileToSave {
    QString title = "另存为";
    QString name;         // proposed; signs that no file name can have are left out
    QString kinds;        // "工作簿 (*.xlsx);;PDF (*.pdf)"
    QString folder = {};  // empty: the documents
    QString dialog = "SaveFile";
    bool isWrittenLater = false;  // and whoever writes it asks before he replaces a file
};

// Asks where a file goes, and proposes a name that is free there. A name without an ending gets that of the
// chosen kind, and a file that exists is replaced only after a question. Empty: the user cancelled.
QString askWhereToSave(QWidget* parent, const FileToSave& file);

}  // namespace desktop
