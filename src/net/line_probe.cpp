#include "net/line_probe.h"

#include <poll.h>
#include <sys/eventfd.h>

#include <array>
#include <cerrno>
#include <chrono>
#include <thread>

#include "net/descriptor.h"
#include "net/socket_address.h"
#include "platform/system/dispatcher.h"
#include "platform/system/error.h"

namespace game {
namespace {

using Clock = std::chrono::steady_clock;

float MillisecondsSince(Clock::time_point start) {
    return std::chrono::duration<float, std::milli>(Clock::now() - start).count();
}

void Require(bool holds, const char* what, int error = errno) {
    if (!holds) engine::ThrowSystemError(error, what);
}

}  // namespace

// Shared with the thread, which may be caught in a name look-up when the probe is given up.
struct LineProbe::Run {
    Task task;
    std::function<void(const std::vector<Outcome>&)> done;  // none once given up; for the main thread only
    Descriptor stop{eventfd(0, EFD_CLOEXEC)};               // readable from then on

    // Whether the socket got ready. False at the limit and when the probe is given up.
    bool Wait(int socket, short events, int milliseconds) const {
        const auto end = Clock::now() + std::chrono::milliseconds(milliseconds);
        std::array<pollfd, 2> watched{{{socket, events, 0}, {stop.Get(), POLLIN, 0}}};
        for (;;) {
            const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
            const int ready = poll(watched.data(), watched.size(), left > 0 ? static_cast<int>(left) : 0);
            if (ready < 0 && errno == EINTR) continue;
            return ready > 0 && !watched[1].revents;
        }
    }
    bool IsGivenUp() const {
        pollfd watched{stop.Get(), POLLIN, 0};
        return poll(&watched, 1, 0) == 1;
    }

    void Probe(const SocketAddress& address, Times& times) const {
        const Descriptor socket(::socket(address.Family(), SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
        Require(bool(socket), "socket");
        Clock::time_point start = Clock::now();
        if (connect(socket.Get(), address.Get(), address.length) != 0) {
            Require(errno == EINPROGRESS, "connect");
            Require(Wait(socket.Get(), POLLOUT, task.limit), "connect", ETIMEDOUT);
            int error = 0;
            socklen_t size = sizeof error;
            getsockopt(socket.Get(), SOL_SOCKET, SO_ERROR, &error, &size);
            Require(error == 0, "connect", error);
        }
        times.connect += MillisecondsSince(start);

        start = Clock::now();
        // A new connection has room for far more than this small frame.
        const ssize_t sent = send(socket.Get(), task.frame.data(), task.frame.size(), MSG_NOSIGNAL);
        Require(sent == static_cast<ssize_t>(task.frame.size()), "send");
        Require(Wait(socket.Get(), POLLIN, task.limit), "receive", ETIMEDOUT);
        std::array<char, 8192> answer;
        const ssize_t got = recv(socket.Get(), answer.data(), answer.size(), 0);
        // A server that only hangs up would look like the fastest.
        Require(got > 0, "receive", got == 0 ? ECONNRESET : errno);
        times.send += MillisecondsSince(start);
        shutdown(socket.Get(), SHUT_RDWR);
    }

    Outcome Measure(const Task::Line& line) const {
        Outcome outcome;
        try {
            const SocketAddress address = FindAddress(line.host, line.port);
            outcome.has_address = true;
            Times times;
            for (int i = 0; i < task.count && !IsGivenUp(); ++i) {
                Probe(address, times);
                Wait(-1, 0, task.pause);
            }
            outcome.times = times;
        } catch (const engine::Error&) {
            // The line then keeps what was known of it.
        }
        return outcome;
    }
};

LineProbe::LineProbe(Task task, std::function<void(const std::vector<Outcome>&)> done)
    : m_run(std::make_shared<Run>()) {
    m_run->task = std::move(task);
    m_run->done = std::move(done);
    std::thread([run = m_run]() mutable {
        std::vector<Outcome> outcomes;
        for (const Task::Line& line : run->task.lines) {
            if (run->IsGivenUp()) return;
            outcomes.push_back(run->Measure(line));
        }
        engine::Dispatcher::Post([run = std::move(run), outcomes = std::move(outcomes)] {
            const auto report = run->done;  // it may destroy the probe
            if (report) report(outcomes);
        });
    }).detach();
}

LineProbe::~LineProbe() {
    m_run->done = nullptr;
    eventfd_write(m_run->stop.Get(), 1);
}

}  // namespace game
