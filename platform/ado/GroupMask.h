#pragma once

#include <sys/stat.h>

namespace ado {

// While this lives, colleagues may use the files that come into being, whatever mask the user has: after a
// crash their programs must be able to settle what is left.
class GroupMask {
  public:
    GroupMask() : before_(umask(0007)) {}
    ~GroupMask() { umask(before_); }
    GroupMask(const GroupMask&) = delete;
    GroupMask& operator=(const GroupMask&) = delete;

  private:
    mode_t before_;
};

}  // namespace ado
