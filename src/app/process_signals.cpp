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
std::atomic<bool> s_is_stopping{false};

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
    // The terminal belongs to the shell as soon as the processes around this one have stopped.
    Handle(
        SIGTSTP,
        [](int) {
            TerminalView::Restore();
            s_is_stopping = true;
        },
        SA_RESTART);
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
    if (!s_is_stopping.exchange(false)) return;
    engine::Loop::Pause(true);
    std::raise(SIGSTOP);
    engine::Loop::Pause(false);
}

}  // namespace game
