#pragma once

#include <sys/types.h>

#include <functional>

namespace testing {

// Another program: the work runs in a process of its own and never returns into the test.
class Program {
  public:
    explicit Program(const std::function<void()>& work);
    ~Program() { kill(); }
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;
    int ended();  // waits for it; 0, 1 after an error, or the code with which the work ended it
    void kill();  // as a power cut does

  private:
    pid_t process_;
};

}  // namespace testing
