#pragma once

#include <QApplication>
#include <QStringList>
#include <memory>
#include <optional>

#include "platform/ado/Connection.h"
#include "platform/desktop/Programs.h"

namespace start {

// What the main function of every program of the suite begins with: texts, fonts and icon of the application,
// the program folder, the stored procedures, the command line and the password that came along with it.
//
//   int main(int argc, char** argv) {
//       start::Program program(argc, argv, "Signoff");
//       return program.isFirst() ? signoff::run(program) : 0;
//   }
class Program : public QApplication {
    Q_OBJECT
  public:
    Program(int& argc, char** argv, const QString& name);

    // Fields of the command line behind the program's name.
    const QStringList& fields() const { return fields_; }
    QString field(int index) const { return fields_.value(index).trimmed(); }
    // Three fields from this one on: server, database, user. The password comes from the program that started
    // this one.
    ado::Login login(int first) const {
        return {field(first), field(first + 1), field(first + 2), password_.value_or("")};
    }
    bool hasPassword() const { return password_.has_value(); }  // False: started by hand

    // A second start brings the first one's window to the front.
    bool isFirst() const { return instance_->isFirst(); }

    // An error that a window didn't catch is shown, and the program lives on.
    bool notify(QObject* receiver, QEvent* event) override;

  private:
    QStringList fields_;
    std::optional<QString> password_;
    std::unique_ptr<desktop::Instance> instance_;
};

// Chinese texts of Qt's own dialogs, a Chinese font where the desktop's has none. Program calls it.
void prepareApplication(QApplication& application);

}  // namespace start
