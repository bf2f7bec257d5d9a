/*
 * Accepts TCP connections on the loopback address and serves them on threads of their own, in
 * plain text or over TLS. Two sockets share the port: a holder that is bound but does not listen,
 * which keeps the number reserved, and a listening one that can be closed and opened again. Stop
 * and Refuse set a flag under the mutex and shut the listening socket down; the accept thread
 * wakes from that, closes the socket and reports back through the condition variable. A served
 * connection is marked by its null stream, and its thread is joined later, by the accept loop or
 * by Stop.
 */
#include "standin/listener.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <openssl/ssl.h>
#include <poll.h>
#include <sys/sendfile.h>
#include <sys/socket.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cmath>
#include <csignal>
#include <cstring>
#include <stdexcept>
#include <string>

#include "standin/authority.h"

namespace standin {
namespace {

int Bind(int port, bool shared) {
    int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int on = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    // The kernel lets sockets share a port when each of them set this before its bind. Without it
    // the bind fails while another socket listens there.
    if (shared) setsockopt(socket, SOL_SOCKET, SO_REUSEPORT, &on, sizeof on);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<uint16_t>(port));
    if (socket < 0 || bind(socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) {
        // Taken before close, which may overwrite errno.
        std::string reason = std::strerror(errno);
        if (socket >= 0) close(socket);
        throw std::runtime_error("cannot use port " + std::to_string(port) + ": " + reason);
    }
    return socket;
}

int Listen(int port) {
    int socket = Bind(port, true);
    if (listen(socket, 128) != 0) {
        close(socket);
        throw std::runtime_error("cannot listen on port " + std::to_string(port));
    }
    return socket;
}

// Writing to a peer that is gone must fail, not end the process.
void BlockBrokenPipeSignal() {
    // The mask belongs to the calling thread, so it is set in each connection's thread. Plain send
    // has MSG_NOSIGNAL for this, but SSL_write and sendfile take no such flag.
    sigset_t set;
    sigemptyset(&set);
    sigaddset(&set, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &set, nullptr);
}

}  // namespace

Stream::~Stream() {
    if (m_tls != nullptr) {
        SSL_shutdown(m_tls);
        SSL_free(m_tls);
    }
    // Needed with TLS too: SSL_set_fd leaves the ownership of the descriptor with the stream, so
    // SSL_free does not close it.
    close(m_socket);
}

bool Stream::StartTls(const Authority& authority) {
    m_tls = SSL_new(authority.Context());
    SSL_set_fd(m_tls, m_socket);
    return SSL_accept(m_tls) == 1;
}

size_t Stream::Read(char* buffer, size_t size) {
    for (;;) {
        ssize_t count = m_tls != nullptr ? SSL_read(m_tls, buffer, static_cast<int>(size))
                                         : recv(m_socket, buffer, size, 0);
        if (count > 0) return static_cast<size_t>(count);
        // Only an interrupted plain read is repeated. An orderly end, an error and a failed TLS
        // read look the same to the caller.
        if (m_tls != nullptr || count == 0 || errno != EINTR) return 0;
    }
}

bool Stream::Write(std::string_view bytes) {
    while (!bytes.empty()) {
        // SSL_write takes an int, so long data goes in pieces of at most 1 MiB: 3,000,000 bytes as
        // 1,048,576 twice and then 902,848, if each call takes its whole piece.
        size_t part = std::min<size_t>(bytes.size(), 1 << 20);
        ssize_t count = m_tls != nullptr ? SSL_write(m_tls, bytes.data(), static_cast<int>(part))
                                         : send(m_socket, bytes.data(), part, MSG_NOSIGNAL);
        if (count <= 0) {
            if (m_tls == nullptr && errno == EINTR) continue;
            return false;
        }
        bytes.remove_prefix(static_cast<size_t>(count));
    }
    return true;
}

bool Stream::WriteFile(int file, uint64_t offset, uint64_t size) {
    auto position = static_cast<off_t>(offset);
    // Without TLS the kernel copies straight from the file and sendfile advances the position. TLS
    // has to encrypt in the process, so there the file is read in pieces of 64 KiB that go through
    // Write.
    if (m_tls == nullptr) {
        while (size > 0) {
            ssize_t count = sendfile(m_socket, file, &position, size);
            if (count < 0 && errno == EINTR) continue;
            // Zero means that the file ended before the promised size; going on would loop for
            // ever.
            if (count <= 0) return false;
            size -= static_cast<uint64_t>(count);
        }
        return true;
    }
    std::string buffer(1 << 16, '\0');
    while (size > 0) {
        ssize_t count = pread(file, buffer.data(), std::min<uint64_t>(size, buffer.size()), position);
        if (count <= 0 || !Write({buffer.data(), static_cast<size_t>(count)})) return false;
        position += count;
        size -= static_cast<uint64_t>(count);
    }
    return true;
}

bool Stream::Sleep(double seconds) const {
    auto deadline = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    for (;;) {
        std::chrono::duration<double> left = deadline - std::chrono::steady_clock::now();
        if (left.count() <= 0) return true;
        // Data that arrives does not end the sleep, only a peer that closes its side, or an error
        // or hang-up, which poll reports unasked.
        pollfd ended{m_socket, POLLRDHUP, 0};
        // 2.25 seconds left become 2 s and 250,000,000 ns. An interrupted wait comes round again
        // with what is then left.
        timespec time{static_cast<time_t>(left.count()),
                      static_cast<long>(std::fmod(left.count(), 1.0) * 1e9)};
        if (ppoll(&ended, 1, &time, nullptr) > 0) return false;
    }
}

void Stream::ShutDown() {
    shutdown(m_socket, SHUT_RDWR);
}

void Stream::Reset() {
    // Lingering for zero seconds makes the later close discard unsent data and send a reset.
    linger hard{1, 0};
    setsockopt(m_socket, SOL_SOCKET, SO_LINGER, &hard, sizeof hard);
}

Listener::Listener(int port, Serve serve, const Authority* authority)
    : m_serve(std::move(serve)), m_authority(authority) {
    // Two servers on one fixed port would silently share the callers: ask for it alone first.
    if (port != 0) close(Bind(port, false));
    m_holder = Bind(port, true);
    sockaddr_in address{};
    socklen_t size = sizeof address;
    // For port 0 the kernel has chosen the number; the listening socket must be bound to that same
    // one.
    getsockname(m_holder, reinterpret_cast<sockaddr*>(&address), &size);
    m_port = ntohs(address.sin_port);
    m_socket = Listen(m_port);
    m_thread = std::thread([this] { Accept(); });
}

Listener::~Listener() {
    Stop();
}

void Listener::Stop() {
    {
        std::lock_guard lock(m_mutex);
        m_stopping = true;
        if (m_socket >= 0) shutdown(m_socket, SHUT_RDWR);
    }
    // The accept thread checks the flag under the mutex before it adds a connection, so none can
    // appear after this.
    DropConnections();
    m_changed.notify_all();
    if (m_thread.joinable()) m_thread.join();
    // Walked without the mutex: the accept thread is gone, and the connection threads need the
    // mutex to end, so holding it while joining would deadlock.
    for (Connection& connection : m_connections)
        connection.thread.join();
    m_connections.clear();
    if (m_holder >= 0) close(m_holder);
    m_holder = -1;
}

void Listener::Refuse(bool refuse) {
    std::unique_lock lock(m_mutex);
    if (refuse == m_refusing || m_stopping) return;
    m_refusing = refuse;
    if (refuse) {
        shutdown(m_socket, SHUT_RDWR);
        // Accept closes the socket; waiting for that means that connecting already fails when this
        // returns.
        m_changed.wait(lock, [this] { return m_socket < 0; });
    } else {
        m_socket = Listen(m_port);
        m_changed.notify_all();
    }
}

void Listener::DropConnections() {
    std::lock_guard lock(m_mutex);
    for (Connection& connection : m_connections) {
        if (connection.stream) connection.stream->ShutDown();
    }
}

size_t Listener::Connections() const {
    std::lock_guard lock(m_mutex);
    return static_cast<size_t>(std::count_if(m_connections.begin(), m_connections.end(),
                                             [](const Connection& c) { return c.stream != nullptr; }));
}

void Listener::Reap() {
    std::lock_guard lock(m_mutex);
    for (auto connection = m_connections.begin(); connection != m_connections.end();) {
        if (!connection->stream) {
            // Joining under the mutex can't deadlock, as a thread clears its stream while holding
            // the mutex and does not take it again.
            connection->thread.join();
            connection = m_connections.erase(connection);
        } else {
            ++connection;
        }
    }
}

void Listener::Accept() {
    for (;;) {
        int listening;
        {
            std::unique_lock lock(m_mutex);
            m_changed.wait(lock, [this] { return m_stopping || m_socket >= 0; });
            listening = m_socket;
        }
        // Runs without the mutex, or nobody could stop or refuse while it waits for a caller.
        int socket = listening < 0 ? -1 : accept4(listening, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0 && errno == EINTR) continue;
        Reap();
        std::unique_lock lock(m_mutex);
        if (m_stopping || m_refusing || socket < 0) {
            // A caller that was accepted just as the flag was set is closed unserved.
            if (socket >= 0) close(socket);
            if (!m_stopping && !m_refusing) continue;
            if (m_socket >= 0) close(m_socket);
            m_socket = -1;
            m_changed.notify_all();
            if (m_stopping) return;
            continue;
        }
        int on = 1;
        setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        // A list keeps this reference valid for the thread while other connections come and go.
        Connection& connection = m_connections.emplace_back();
        connection.stream = std::make_unique<Stream>(socket, m_next_id++);
        // The mutex is still held here, so even a connection that is over at once can't clear its
        // stream before its thread is stored for Reap to join.
        connection.thread = std::thread([this, &connection] {
            BlockBrokenPipeSignal();
            if (m_authority == nullptr || connection.stream->StartTls(*m_authority))
                m_serve(*connection.stream);
            std::lock_guard ending(m_mutex);
            connection.stream.reset();
        });
    }
}

}  // namespace standin
