#include "desktop/SaveFile.h"

#include <QFileDialog>
#include <QRegularExpression>
#include <QStandardPaths>

#include "desktop/Messages.h"

namespace desktop {

namespace {

// ".xlsx" of "工作簿 (*.xlsx)"; all of several kinds.
QStringList endings(const QString& kinds) {
    static const QRegularExpression ending(R"(\*(\.\w+))");
    QStringList out;
    for (const auto& found : ending.globalMatch(kinds)) out << found.captured(1);
    return out;
}

// "2026.12花名册" has no ending that tells a kind.
QString withEnding(const QString& path, const QString& kinds, const QString& chosen) {
    const QStringList known = endings(kinds), wanted = endings(chosen);
    const bool hasOne = std::ranges::any_of(
        known, [&](const QString& ending) { return path.endsWith(ending, Qt::CaseInsensitive); });
    return hasOne || wanted.isEmpty() ? path : path + wanted.last();
}

// File systems take 255 bytes, and a unit may have a name of 100 characters. What stands at the end, such as
// the day, tells files apart.
QString fitting(const QString& name) {
    constexpr qsizetype most = 200, begin = 36, end = 28;
    return name.toUtf8().size() <= most ? name : name.first(begin) + "…" + name.last(end);
}

// A second file of the same day doesn't take the place of the first.
QString freeName(const QDir& folder, const QString& name) {
    const QFileInfo asked(name);
    QString out = name;
    for (int i = 2; folder.exists(out); ++i)
        out = QString("%1 (%2).%3").arg(asked.completeBaseName()).arg(i).arg(asked.suffix());
    return out;
}

}  // namespace

QString documents() {
    return QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
}

QString askWhereToSave(QWidget* parent, const FileToSave& file) {
    static const QRegularExpression unsafe(R"([\\/:*?"<>|\s]+)");
    const QString folder = file.folder.isEmpty() ? documents() : file.folder;
    QFileDialog dialog(parent, file.title, folder, file.kinds);
    dialog.setObjectName(file.dialog);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setOption(QFileDialog::DontConfirmOverwrite);
    const QString name = withEnding(fitting(QString(file.name).replace(unsafe, " ").trimmed()), file.kinds,
                                    file.kinds.section(";;", 0, 0));
    dialog.selectFile(file.isWrittenLater ? name : freeName(folder, name));
    while (dialog.exec() == QDialog::Accepted) {
        const QString path =
            withEnding(dialog.selectedFiles().value(0), file.kinds, dialog.selectedNameFilter());
        if (file.isWrittenLater || !QFileInfo::exists(path) ||
            MsgBox(parent, {.text = "“" + QFileInfo(path).fileName() + "”已经存在，要替换它吗？",
                            .title = file.title,
                            .icon = Icon::Question,
                            .buttons = Buttons::YesNo,
                            .loses = true}) == Answer::Yes)
            return path;
    }
    return {};
}

}  // namespace desktop
