#pragma once

#include <QString>
#include <set>

namespace ado {

// Who is at work in an installation. Everybody keeps a byte of its own locked in one file; the system frees
// it when the program ends, however it ends. So a lock proves life across users and containers, where lists
// of processes and their numbers don't.
class Presence {
  public:
    // Waits at the door, through which one program at a time comes in, and closes it behind itself. Throws
    // when another machine works in the folder, or when this one does under another path: SQLite finds the
    // journals of an unfinished commit by their path.
    explicit Presence(const QString& folder);
    ~Presence();
    Presence(const Presence&) = delete;
    Presence& operator=(const Presence&) = delete;

    // Nobody else is in, and this one may write.
    bool isFirst() const { return isFirst_; }
    void openDoor();

    // Somebody's number, never given twice, and whether he is still there.
    qint64 enter();
    void leave(qint64 number);
    bool isHere(qint64 number) const;
    bool isAlone() const;  // now

  private:
    int file_ = -1;
    bool isFirst_ = false;
    std::set<qint64> own_;
};

}  // namespace ado
