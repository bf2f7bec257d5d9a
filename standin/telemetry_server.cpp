/*
 * Receives datagrams on the loopback address in a thread of its own and keeps them as texts, with
 * a copy to the log store if there is one. The destructor closes the socket only after Stop has
 * joined the thread that reads from it.
 */
#include "standin/telemetry_server.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>
#include <cerrno>
#include <cstring>
#include <stdexcept>

#include "standin/log_store.h"

namespace standin {

TelemetryServer::TelemetryServer(int port, LogStore* logs)
    : m_socket(socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0)), m_logs(logs) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<uint16_t>(port));
    socklen_t size = sizeof address;
    if (bind(m_socket, reinterpret_cast<sockaddr*>(&address), size) != 0) {
        std::string reason = std::strerror(errno);
        close(m_socket);
        throw std::runtime_error("cannot use datagram port " + std::to_string(port) + ": " + reason);
    }
    getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size);
    m_port = ntohs(address.sin_port);
    m_thread = std::thread([this] { Receive(); });
}

TelemetryServer::~TelemetryServer() {
    Stop();
    close(m_socket);
}

void TelemetryServer::Stop() {
    // Set before the wake-up, because a receive ended by shutdown returns 0, just as an empty
    // datagram does. The flag tells the two apart.
    m_stopping = true;
    // Wakes the receiver although an unconnected socket reports an error here.
    shutdown(m_socket, SHUT_RDWR);
    if (m_thread.joinable()) m_thread.join();
}

void TelemetryServer::Receive() {
    // No UDP payload over IPv4 is longer than this, so none is cut off.
    std::string buffer(65536, '\0');
    for (;;) {
        ssize_t size = recv(m_socket, buffer.data(), buffer.size(), 0);
        if (size < 0 && errno == EINTR) continue;
        if (m_stopping || size < 0) return;
        std::string text = buffer.substr(0, static_cast<size_t>(size));
        if (m_logs != nullptr) m_logs->Add("telemetry", text);
        m_texts.Add(std::move(text));
    }
}

}  // namespace standin
