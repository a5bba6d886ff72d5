#pragma once

#include <QString>

namespace files {

// A file that one program holds at a time, until this ends or the program does, however it ends.
class Lock {
  public:
    explicit Lock(const QString& path, int milliseconds = 0);  // to wait for another one
    ~Lock();
    Lock(const Lock&) = delete;
    Lock& operator=(const Lock&) = delete;
    // Somebody else holds it. Where no file can be made nobody does.
    bool isTaken() const { return isTaken_; }
    static bool isTaken(const QString& path);

  private:
    int file_;
    bool isTaken_ = false;
};

}  // namespace files
