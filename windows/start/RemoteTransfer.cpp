#include "start/RemoteTransfer.h"

#include <QFileDialog>
#include <QRegularExpression>
#include <QStandardPaths>

#include "start/SuiteConfig.h"

namespace start {

namespace {

// A second package of the same day doesn't take the place of the first.
QString freeName(const QDir& folder, const QString& name) {
    const QFileInfo asked(name);
    QString out = name;
    for (int i = 2; folder.exists(out); ++i)
        out = QString("%1 (%2).%3").arg(asked.completeBaseName()).arg(i).arg(asked.suffix());
    return out;
}

QString ask(QFileDialog& dialog, const QString& name = {}) {
    const start::SuiteConfig config;
    const QString kept = config.ReadIni("Transfer", "Folder");
    dialog.setObjectName("RemoteTransfer");
    dialog.setDirectory(QDir(kept).exists() && !kept.isEmpty()
                            ? kept
                            : QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    if (!name.isEmpty()) dialog.selectFile(freeName(dialog.directory(), name));
    if (dialog.exec() != QDialog::Accepted) return {};
    const QString path = dialog.selectedFiles().value(0);
    config.WriteIni("Transfer", "Folder", QFileInfo(path).path());
    return path;
}

}  // namespace

QString RemoteTransfer::ShowSend(const QString& suggestedName, QWidget* parent) const {
    static const QRegularExpression unsafe(R"([\\/:*?"<>|\s]+)");
    QFileDialog dialog(parent, Subject, {}, FileFilter);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setDefaultSuffix(FileFilter.section("*.", 1).section(')', 0, 0));
    return ask(dialog, QString(suggestedName).replace(unsafe, " "));
}

QString RemoteTransfer::ShowReceive(QWidget* parent) const {
    QFileDialog dialog(parent, Subject, {}, FileFilter);
    dialog.setFileMode(QFileDialog::ExistingFile);
    return ask(dialog);
}

}  // namespace start
