#pragma once

#include <QApplication>
#include <functional>
#include <memory>

#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "start/Session.h"

namespace start {

// What every program of the suite begins with: texts, fonts and icon of the application, the program folder,
// the stored procedures, the command line and the password that came along with it.
class Program : public QApplication {
    Q_OBJECT
  public:
    Program(int& argc, char** argv, const QString& name);

    // Its row in the table of the suite, and what the command line hands over.
    const SuiteProgram& row() const { return *row_; }
    const Work& work() const { return work_; }
    // What a later start of the same program hands over. It waits for somebody who takes it and for the end
    // of an open dialog.
    void onRequest(std::function<void(const Work&)> take) { take_ = std::move(take); }

    // A second start brings the first one's window to the front.
    bool isFirst() const { return instance_->isFirst(); }

    // An error that a window didn't catch is shown, and the program lives on.
    bool notify(QObject* receiver, QEvent* event) override;

  private:
    void passOn(const Work& asked);
    void end();
    void returnKeyboard(const QObject* closed);

    Work work_;
    std::function<void(const Work&)> take_;
    const SuiteProgram* row_;
    std::unique_ptr<desktop::Instance> instance_;
};

// The whole life of a program that another one starts: logs in as the command line says and shows its window,
// or tells why not. What comes behind the name goes to the session.
//
//   int main(int argc, char** argv) {
//       return start::runProgram<signoff::Session, signoff::frmMain>(argc, argv, "Signoff");
//   }
template <class Session, class Window, class... Setup>
int runProgram(int& argc, char** argv, const char* name, Setup&&... setup) {
    Program program(argc, argv, name);
    if (!program.isFirst()) return 0;
    Session session(std::forward<Setup>(setup)...);
    std::unique_ptr<Window> window;
    const bool isOpen = desktop::attempt(
        nullptr, program.row().caption,
        [&] {
            if (program.work().login.server.isEmpty())
                throw std::runtime_error("请登录“人事工资管理系统”，在那里打开本程序。");
            const int message = session.open(program.row(), program.work());
            if (message == SysCommon::loginFailed)  // with a password that the user hasn't typed here
                throw std::runtime_error(
                    "您的密码已更改，或者您的用户已被删除。请在“人事工资管理系统”中重新登录。");
            if (message) return session.SysCommon.ShowMessage(message);
            window = std::make_unique<Window>(session);
            window->load();
        },
        desktop::Icon::Critical);
    if (!isOpen || !window) return 1;
    window->show();
    return program.exec();
}

// Chinese texts of Qt's own dialogs, a Chinese font where the desktop's has none. Program calls it.
void prepareApplication(QApplication& application);

}  // namespace start
