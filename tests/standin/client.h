#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>
#include <string>
#include <string_view>

// A bare connection to a server on this machine. Reading gives up after ten seconds.
class Client {
  public:
    explicit Client(int port) : m_socket(socket(AF_INET, SOCK_STREAM, 0)) {
        timeval limit{10, 0};
        setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<uint16_t>(port));
        m_connected = connect(m_socket, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
    }
    ~Client() { close(m_socket); }
    Client(const Client&) = delete;
    Client& operator=(const Client&) = delete;

    bool Connected() const { return m_connected; }
    void Send(std::string_view bytes) const { send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

    // As many bytes as asked for, fewer when the server ended the connection first.
    std::string Read(size_t size) const {
        std::string bytes(size, '\0');
        size_t got = 0;
        for (ssize_t count; got < size && (count = recv(m_socket, &bytes[got], size - got, 0)) > 0;)
            got += static_cast<size_t>(count);
        bytes.resize(got);
        return bytes;
    }
    std::string ReadAll() const { return Read(1 << 22); }

  private:
    int m_socket;
    bool m_connected = false;
};
