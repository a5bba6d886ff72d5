/*
 * Asks for the path of a file to send or to receive. Both dialogs begin in the folder from
 * keptFolder and pass their answer through keeping, which stores the folder of the chosen file in
 * the suite's settings. A cancelled dialog leaves the stored folder as it was.
 */
#include "start/RemoteTransfer.h"

#include <QFileDialog>
#include <QStandardPaths>

#include "desktop/SaveFile.h"
#include "start/SuiteConfig.h"

namespace start {

namespace {

// The stored folder comes first, then the user's documents, then his home; the first two must
// exist, as a medium may have been taken out.
QString keptFolder() {
    // A dialog that begins in a missing folder takes its name for that of a file.
    for (const QString& folder : {SuiteConfig().ReadIni("Transfer", "Folder"),
                                  QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation)})
        if (!folder.isEmpty() && QDir(folder).exists()) return folder;
    return QDir::homePath();
}

QString keeping(const QString& path) {
    if (!path.isEmpty()) SuiteConfig().WriteIni("Transfer", "Folder", QFileInfo(path).path());
    return path;
}

}  // namespace

QString RemoteTransfer::ShowSend(const QString& suggestedName, QWidget* parent) const {
    return keeping(desktop::askWhereToSave(parent, {.title = Subject,
                                                    .name = suggestedName,
                                                    .kinds = FileFilter,
                                                    .folder = keptFolder(),
                                                    .dialog = "RemoteTransfer"}));
}

QString RemoteTransfer::ShowReceive(QWidget* parent) const {
    QFileDialog dialog(parent, Subject, keptFolder(), FileFilter);
    dialog.setObjectName("RemoteTransfer");
    dialog.setFileMode(QFileDialog::ExistingFile);
    return dialog.exec() == QDialog::Accepted ? keeping(dialog.selectedFiles().value(0)) : QString();
}

}  // namespace start
