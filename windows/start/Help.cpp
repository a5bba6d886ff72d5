/*
 * Finds the help file of a program and shows it: an .html page in a dialog made here, other kinds
 * through the program that the desktop has for them.
 */
#include "start/Help.h"

#include <QDialog>
#include <QTextBrowser>
#include <QVBoxLayout>

#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "files/Files.h"
#include "start/SuiteConfig.h"

namespace start {

QString helpFile(const SuiteProgram& program) {
    if (!program.help) return {};
    // The order is the preference, as the first file found ends the search: a .pdf is used only
    // without .html and .chm.
    for (const char* ending : {".html", ".chm", ".pdf"})
        if (const QString file = files::findFile(SuiteConfig::AppPath(), QString(program.help) + ending);
            !file.isEmpty())
            return file;
    return {};
}

void showHelp(const SuiteProgram& program, QWidget* parent) {
    const QString file = helpFile(program), title = QString(program.caption) + " - 帮助";
    if (file.isEmpty()) return void(desktop::MsgBox(parent, "没有找到帮助文件。", title));
    if (!file.endsWith(".html", Qt::CaseInsensitive)) {
        if (!desktop::openDocument(file)) desktop::MsgBox(parent, "没有能打开此文件的程序：" + file, title);
        return;
    }
    // Beside the window that it explains, not over it.
    auto* window = new QDialog(parent);
    // show() doesn't wait, so no caller is left to delete the dialog; without this, closed ones
    // would pile up until the parent goes.
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->setWindowTitle(title);
    auto* page = new QTextBrowser;
    page->setOpenExternalLinks(true);
    page->setHtml(files::readText(file));
    auto* layout = new QVBoxLayout(window);
    layout->setContentsMargins({});
    layout->addWidget(page);
    window->resize(760, 640);
    window->show();
}

}  // namespace start
