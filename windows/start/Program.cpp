/*
 * Brings a program of the suite to where it can open its window, and looks after it while it runs.
 * The constructor reads the command line, takes the password, prepares texts and fonts and
 * registers the running instance. The arguments of a later start raise the windows and then either
 * end the program or go to take_ as work; both wait in steps of half a second while a modal dialog
 * is open. Events pass through notify, which shows exceptions as messages and gives the keyboard
 * back after a dialog.
 */
#include "start/Program.h"

#include <QFontDatabase>
#include <QLibraryInfo>
#include <QTimer>
#include <QTranslator>

#include "common/Procedures.h"
#include "desktop/Messages.h"
#include "files/Log.h"
#include "start/Icons.h"
#include "start/Launcher.h"
#include "start/Look.h"
#include "start/SuiteConfig.h"
#include "start/dlgProgress.h"

namespace start {

namespace {

constexpr const char* chineseFonts[] = {"Noto Sans CJK SC", "Source Han Sans SC", "Noto Sans SC",
                                        "WenQuanYi Micro Hei"};

void raiseWindow() {
    for (QWidget* window : QApplication::topLevelWidgets()) {
        // Hidden windows stay hidden, and those with a parent are left to it.
        if (!window->isVisible() || window->parentWidget()) continue;
        if (window->isMinimized()) window->showNormal();
        window->raise();
        window->activateWindow();
    }
}

// Qt asks for some words of its file dialogs under a name that its Chinese texts don't know.
class Texts : public QTranslator {
  public:
    using QTranslator::QTranslator;
    QString translate(const char* context, const char* text, const char* remark, int number) const override {
        const bool isOfFiles = qstrcmp(context, "QAbstractFileIconProvider") == 0;
        return QTranslator::translate(isOfFiles ? "QFileDialog" : context, text, remark, number);
    }
};

}  // namespace

void prepareApplication(QApplication& application) {
    QLocale::setDefault(QLocale(QLocale::Chinese, QLocale::China));
    // Qt uses an installed translator without owning it, so the application is its parent and
    // keeps it alive.
    auto* texts = new Texts(&application);
    if (texts->load("qtbase_zh_CN", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        application.installTranslator(texts);
    QFont font = QApplication::font();
    // The desktop's own families stay in front. Installed Chinese ones follow and serve for
    // characters that those lack.
    QStringList families = font.families();
    for (const char* family : chineseFonts)
        if (QFontDatabase::hasFamily(family)) families << family;
    font.setFamilies(families);
    QApplication::setFont(font);
    QApplication::setStyle(new Look);
    QApplication::setWindowIcon(icon("wage"));
}

Program::Program(int& argc, char** argv, const QString& name) : QApplication(argc, argv) {
    setApplicationName(name);
    const QStringList fields = arguments().mid(1);
    row_ = &suiteProgram(name, fields, work_);
    // Must follow suiteProgram, which fills work_ as a whole and leaves the password empty.
    work_.login.password = desktop::takePassword().value_or("");
    prepareApplication(*this);
    SuiteConfig::setAppPath(applicationDirPath());
    common::registerProcedures();
    showWaits();
    instance_ = std::make_unique<desktop::Instance>(Launcher::instanceKey(*row_, work_), fields);
    instance_->onSecond([this](const QStringList& arguments) {
        raiseWindow();
        if (Launcher::isEnd(arguments)) return end();
        Work asked;
        // Without anything behind the fields of its row, a later start only wanted the window in
        // front.
        if (row_->reads(arguments, asked) && !asked.more.isEmpty()) passOn(asked);
    });
}

void Program::passOn(const Work& asked) {
    if (take_ && !activeModalWidget()) return take_(asked);
    // The lambda holds its own copy of the work, as the caller's is gone by then.
    QTimer::singleShot(500, this, [this, asked] { passOn(asked); });
}

// The user of this desk has logged in anew.
void Program::end() {
    if (!activeModalWidget()) return closeAllWindows();
    QTimer::singleShot(500, this, &Program::end);
}

// Where a dialog ends with a message, two windows go at once, and the desktop may give the keyboard to
// another program.
void Program::returnKeyboard(const QObject* closed) {
    // Only a modal dialog with a parent counts, and only while this application is active;
    // otherwise its window would take the keyboard from another program.
    const auto* dialog = qobject_cast<const QWidget*>(closed);
    if (!dialog || !dialog->isModal() || !dialog->parentWidget() ||
        applicationState() != Qt::ApplicationActive)
        return;
    QWidget* owner = dialog->parentWidget()->window();
    if (owner->isVisible()) owner->activateWindow();
}

bool Program::notify(QObject* receiver, QEvent* event) {
    try {
        // A spontaneous Hide comes from the window system, as when a window is minimised, and
        // closes nothing.
        const bool isClosing = event->type() == QEvent::Hide && !event->spontaneous();
        const bool isDone = QApplication::notify(receiver, event);
        if (isClosing) returnKeyboard(receiver);
        return isDone;
    } catch (const std::exception& error) {
        // Exceptions mustn't travel on through Qt's event loop, so they end here and the event
        // counts as not handled.
        const QString text = desktop::wordsOf(error);
        files::log(applicationName() + ": " + text);
        desktop::MsgBox(activeWindow(), text, {}, desktop::Icon::Critical);
        return false;
    }
}

}  // namespace start
