#pragma once

#include <sqlite3.h>

#include <QtGlobal>
#include <vector>

namespace ado {

// How far a commit is, which SQLite doesn't tell. While this lives, it stands between SQLite and the methods
// of the files, and counts what is written.
class CommitProgress : sqlite3_io_methods {
  public:
    CommitProgress(const std::vector<sqlite3_file*>& files, qint64 expected);  // bytes
    ~CommitProgress();
    CommitProgress(const CommitProgress&) = delete;
    CommitProgress& operator=(const CommitProgress&) = delete;

  private:
    static int write(sqlite3_file* file, const void* bytes, int count, sqlite3_int64 at);
    const std::vector<sqlite3_file*> files_;
    const sqlite3_io_methods* const own_;
    const qint64 expected_;
    mutable qint64 written_ = 0, synced_ = 0;
};

}  // namespace ado
