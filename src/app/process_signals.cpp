#include "app/process_signals.h"

#include <unistd.h>

#include <array>
#include <atomic>
#include <csignal>

#include "app/terminal_view.h"
#include "platform/engine/loop.h"

namespace game {
namespace {

constexpr unsigned kSecondsToSave = 5;
constexpr int kEndedBySignal = 128;  // plus its number, as shells have it

std::atomic<int> s_ending{0};
std::atomic<bool> s_is_stopping{false};  // asked to, and not asked to go on since

void Handle(int number, void (*handler)(int), int flags) {
    struct sigaction action {};
    action.sa_handler = handler;
    action.sa_flags = flags;
    sigaction(number, &action, nullptr);
}

void EndAtOnce(int number) {
    TerminalView::Restore();
    std::signal(number, SIG_DFL);
    std::raise(number);
}

// The terminal belongs to the shell as soon as the processes around this one have stopped.
void AskToStop(int) {
    TerminalView::Restore();
    s_is_stopping = true;
}

// The player may have gone on already, and then nobody would wake the process up again. The kernel takes a
// stop that waits for its delivery back when the process is to continue, so it is asked for first and looked
// at then.
void StopUnlessContinued() {
    sigset_t stop, before;
    sigemptyset(&stop);
    sigaddset(&stop, SIGTSTP);
    pthread_sigmask(SIG_BLOCK, &stop, &before);
    std::signal(SIGTSTP, SIG_DFL);
    std::raise(SIGTSTP);
    if (!s_is_stopping) std::signal(SIGTSTP, SIG_IGN);  // also takes it back
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    s_is_stopping = false;
    Handle(SIGTSTP, AskToStop, SA_RESTART);
}

}  // namespace

void ProcessSignals::Install() {
    for (const int number : {SIGINT, SIGTERM, SIGHUP})
        Handle(
            number,
            [](int signal) {
                if (s_ending.exchange(signal) == 0) alarm(kSecondsToSave);
            },
            SA_RESTART);
    Handle(
        SIGALRM, [](int) { EndAtOnce(s_ending); }, 0);
    Handle(SIGTSTP, AskToStop, SA_RESTART);
    Handle(
        SIGCONT, [](int) { s_is_stopping = false; }, SA_RESTART);
    // A stack that has run over leaves no room for the handler.
    static std::array<char, 65536> s_stack;
    stack_t stack{};
    stack.ss_sp = s_stack.data();
    stack.ss_size = s_stack.size();
    sigaltstack(&stack, nullptr);
    for (const int number : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGQUIT})
        Handle(number, EndAtOnce, SA_ONSTACK);
    engine::Loop::At(engine::Loop::Stage::Input, Turn);
}

void ProcessSignals::Turn() {
    if (const int number = s_ending) engine::Loop::Quit(kEndedBySignal + number);
    if (!s_is_stopping) return;
    engine::Loop::Pause(true);
    StopUnlessContinued();
    engine::Loop::Pause(false);
}

}  // namespace game
