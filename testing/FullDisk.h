#pragma once

#include <sys/resource.h>

#include <csignal>

namespace testing {

// No file can become larger than this meanwhile.
class FullDisk {
  public:
    explicit FullDisk(rlim_t size) {
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &former_);
        const rlimit limit{size, former_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &former_); }

  private:
    rlimit former_{};
};

}  // namespace testing
