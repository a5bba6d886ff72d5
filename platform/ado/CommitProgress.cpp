#include "ado/CommitProgress.h"

#include <algorithm>

#include "ado/Turn.h"

namespace ado {

namespace {

constexpr qint64 bytesBetweenSyncs = 32'000'000;

}  // namespace

CommitProgress::CommitProgress(const std::vector<sqlite3_file*>& files, qint64 expected)
    : sqlite3_io_methods(*files.front()->pMethods),
      files_(files),
      own_(files.front()->pMethods),
      expected_(expected) {
    xWrite = write;
    for (sqlite3_file* file : files_)
        if (file->pMethods == own_) file->pMethods = this;
}

CommitProgress::~CommitProgress() {
    for (sqlite3_file* file : files_)
        if (file->pMethods == this) file->pMethods = own_;
}

// The system takes all at once and writes it when it must, at the end. So the disk gets it in portions, else
// nothing would move while it works.
int CommitProgress::write(sqlite3_file* file, const void* bytes, int count, sqlite3_int64 at) {
    const auto& self = static_cast<const CommitProgress&>(*file->pMethods);
    if (const int code = self.own_->xWrite(file, bytes, count, at); code != SQLITE_OK) return code;
    self.written_ += count;
    Turn::Part::advance(std::min(1.0, double(self.written_) / double(self.expected_)));
    if (self.written_ - self.synced_ < bytesBetweenSyncs) return SQLITE_OK;
    self.synced_ = self.written_;
    return self.own_->xSync(file, SQLITE_SYNC_NORMAL);
}

}  // namespace ado
