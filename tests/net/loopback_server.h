#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <span>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

namespace game::test {

// Polls until the condition holds; false after ten seconds.
inline bool Eventually(const std::function<bool()>& condition) {
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
}

inline int CountEntries(const char* folder) {
    auto entries = std::filesystem::directory_iterator(folder);
    return static_cast<int>(std::distance(begin(entries), end(entries)));
}
inline int ThreadCount() {
    // A sanitizer starts a thread of its own beside the first one of the program.
    static const bool s_started = (std::thread([] {}).join(), true);
    (void)s_started;
    return CountEntries("/proc/self/task");
}
inline int DescriptorCount() {
    return CountEntries("/proc/self/fd");
}

// The other end of a connection.
class Peer {
  public:
    explicit Peer(int fd = -1) : m_fd(fd) {}
    Peer(Peer&& other) noexcept : m_fd(std::exchange(other.m_fd, -1)) {}
    Peer& operator=(Peer&& other) noexcept {
        std::swap(m_fd, other.m_fd);
        return *this;
    }
    ~Peer() { Close(); }

    void Close() {
        if (m_fd >= 0) close(std::exchange(m_fd, -1));
    }
    // Closes so that the other side gets an error instead of an end.
    void Reset() {
        linger now{1, 0};
        setsockopt(m_fd, SOL_SOCKET, SO_LINGER, &now, sizeof now);
        Close();
    }
    void Send(std::span<const uint8_t> bytes) {
        while (!bytes.empty()) {
            ssize_t sent = send(m_fd, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            if (sent <= 0) throw std::runtime_error("peer cannot send");
            bytes = bytes.subspan(sent);
        }
    }
    // Exactly `length` bytes, fewer only when the other side has closed.
    std::vector<uint8_t> Receive(size_t length) {
        std::vector<uint8_t> bytes(length);
        size_t have = 0;
        while (have < length) {
            ssize_t got = recv(m_fd, bytes.data() + have, length - have, 0);
            if (got <= 0) break;
            have += got;
        }
        bytes.resize(have);
        return bytes;
    }
    int Descriptor() const { return m_fd; }

  private:
    int m_fd;
};

// Listens on a free port of 127.0.0.1.
class LoopbackServer {
  public:
    LoopbackServer() : m_listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        m_address.sin_family = AF_INET;
        m_address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof m_address;
        if (bind(m_listener.Descriptor(), Address(), size) != 0 || listen(m_listener.Descriptor(), 64) != 0 ||
            getsockname(m_listener.Descriptor(), Address(), &size) != 0)
            throw std::runtime_error("cannot listen");
    }
    int Port() const { return ntohs(m_address.sin_port); }
    // A plain client's end of a connection to this server. Without waiting it may never come about.
    Peer Call(bool waits = true) {
        Peer caller(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | (waits ? 0 : SOCK_NONBLOCK), 0));
        if (connect(caller.Descriptor(), Address(), sizeof m_address) != 0 && waits)
            throw std::runtime_error("cannot connect");
        return caller;
    }
    int Descriptor() const { return m_listener.Descriptor(); }
    bool HasCaller() const {
        pollfd watched{m_listener.Descriptor(), POLLIN, 0};
        return poll(&watched, 1, 0) == 1;
    }
    Peer Accept() {
        pollfd watched{m_listener.Descriptor(), POLLIN, 0};
        if (poll(&watched, 1, 10000) != 1) throw std::runtime_error("nobody connects");
        return Peer(accept4(m_listener.Descriptor(), nullptr, nullptr, SOCK_CLOEXEC));
    }

  private:
    sockaddr* Address() { return reinterpret_cast<sockaddr*>(&m_address); }

    Peer m_listener;
    sockaddr_in m_address{};
};

}  // namespace game::test
