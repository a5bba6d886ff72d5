#pragma once

#include <QString>
#include <QStringList>
#include <functional>
#include <optional>

namespace desktop {

// Starts a program of the suite. The password travels through a pipe, so no list of processes shows it.
// False when there is no such file.
bool startProgram(const QString& path, const QStringList& arguments, const QString& password = {});
// The password that startProgram handed over; once, at the start of a program. Nothing when started by hand.
std::optional<QString> takePassword();

// One running instance of a program for each login.
class Instance {
  public:
    struct Key {
        QString program;     // with its mode: "Staffbook 0"
        QString login = {};  // with which it works; empty when that may change
    };
    // A later one brings the first one's window to the front, hands over its command line and isn't first.
    explicit Instance(const Key& key, const QStringList& arguments = {});
    ~Instance();
    Instance(const Instance&) = delete;
    Instance& operator=(const Instance&) = delete;
    bool isFirst() const;
    // Called in the first instance when somebody asks for its window.
    void onSecond(std::function<void(const QStringList& arguments)> raise);

    static bool isRunning(const QString& program);                                // with whatever login
    static bool bringToFront(const Key& key, const QStringList& arguments = {});  // False: none runs
    static void tellAll(const QString& login, const QStringList& arguments);      // that work with it

  private:
    struct Private;
    Private* p_;
};

// Paths of the desktop's own calculator and text editor; empty when it has none.
QString calculator();
QString notepad();

// Opens a document with the desktop's program for it.
bool openDocument(const QString& path);

}  // namespace desktop
