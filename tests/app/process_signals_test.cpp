#include "app/process_signals.h"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "client_test.h"

namespace game {
namespace {

using ProcessSignalsTest = ClientTest;

// The shell stops a job with one signal and has it go on with another, and a long frame may see both at once.
TEST_F(ProcessSignalsTest, AStopThatWasTakenBackStopsNothing) {
    const pid_t child = fork();
    if (child == 0) {
        setpgid(0, 0);  // a job of this process, which can have it go on
        ProcessSignals::Install();
        std::raise(SIGTSTP);
        std::raise(SIGCONT);
        Frames(1);
        Write("went_on", "");
        std::raise(SIGTSTP);
        Frames(1);
        _exit(7);
    }
    int status = 0;
    waitpid(child, &status, WUNTRACED);
    EXPECT_TRUE(WIFSTOPPED(status));
    EXPECT_TRUE(Exists("went_on"));
    kill(child, SIGCONT);
    waitpid(child, &status, 0);
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 7) << status;
}

}  // namespace
}  // namespace game
