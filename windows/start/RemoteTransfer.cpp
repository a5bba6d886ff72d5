#include "start/RemoteTransfer.h"

#include <QFileDialog>
#include <QRegularExpression>
#include <QStandardPaths>

#include "start/SuiteConfig.h"

namespace start {

namespace {

QString ask(QFileDialog& dialog) {
    const start::SuiteConfig config;
    const QString kept = config.ReadIni("Transfer", "Folder");
    dialog.setObjectName("RemoteTransfer");
    dialog.setDirectory(QDir(kept).exists() && !kept.isEmpty()
                            ? kept
                            : QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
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
    dialog.selectFile(QString(suggestedName).replace(unsafe, " "));
    return ask(dialog);
}

QString RemoteTransfer::ShowReceive(QWidget* parent) const {
    QFileDialog dialog(parent, Subject, {}, FileFilter);
    dialog.setFileMode(QFileDialog::ExistingFile);
    return ask(dialog);
}

}  // namespace start
