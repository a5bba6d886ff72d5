/*
 * Forks a child that runs the given work and always leaves by _exit, while the parent keeps its
 * process id to wait for it or kill it.
 */
#include "testing/Program.h"

#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <exception>
#include <utility>

namespace testing {

Program::Program(const std::function<void()>& work) : process_(fork()) {
    if (process_ != 0) return;
    prctl(PR_SET_PDEATHSIG, SIGKILL);  // a test that is ended takes it along
    try {
        work();
        _exit(0);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        _exit(1);
    }
}

int Program::ended() {
    int status = 0;
    // The id is given up with the first wait, so a later kill() can't hit a stranger.
    if (const pid_t process = std::exchange(process_, 0)) waitpid(process, &status, 0);
    // A child ended by a signal gives -1.
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

void Program::kill() {
    if (process_) ::kill(process_, SIGKILL);
    ended();
}

}  // namespace testing
