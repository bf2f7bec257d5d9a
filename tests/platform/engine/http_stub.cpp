/*
 * Serves HTTP on the loopback address from one thread, a connection at a time: read a request, let
 * the test's function answer it, send the text. The constructor has the port ready before it
 * starts the thread, so Url is valid at once. The destructor ends the accepting first and joins
 * before it closes the socket.
 */
#include "platform/engine/http_stub.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <vector>

namespace test {
namespace {

// The head and as much of the body as the head announces.
std::string ReadRequest(int connection) {
    std::string request;
    char buffer[4096];
    // Unknown until the blank line after the head has arrived, so reading goes on.
    size_t expected = std::string::npos;
    while (request.size() < expected) {
        ssize_t count = recv(connection, buffer, sizeof buffer, 0);
        if (count <= 0) break;
        request.append(buffer, static_cast<size_t>(count));
        size_t head = request.find("\r\n\r\n");
        if (head == std::string::npos) continue;
        size_t length = request.find("Content-Length: ");
        // A length found behind the head belongs to the body and is ignored. With the head ending
        // at 80 and a length of 5, 89 bytes are expected.
        expected = head + 4 + (length < head ? std::stoul(request.substr(length + 16)) : 0);
    }
    return request;
}

}  // namespace

HttpStub::HttpStub(Answer answer) : m_answer(std::move(answer)), m_listener(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(m_listener, reinterpret_cast<sockaddr*>(&address), size);
    listen(m_listener, 16);
    // Port 0 let the system choose a free one; this reads which.
    getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
    m_port = ntohs(address.sin_port);
    m_thread = std::thread([this] { Serve(); });
}

HttpStub::~HttpStub() {
    shutdown(m_listener, SHUT_RDWR);
    m_thread.join();
    close(m_listener);
}

std::string HttpStub::Url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(m_port) + path;
}

void HttpStub::Serve() {
    std::vector<int> waiting;
    for (int connection; (connection = accept(m_listener, nullptr, nullptr)) >= 0;) {
        std::string answer = m_answer(ReadRequest(connection));
        for (size_t sent = 0; sent < answer.size();) {
            // May send less than asked, hence the loop. The flag turns a signal for a vanished
            // client into an error.
            ssize_t count = send(connection, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL);
            if (count <= 0) break;
            sent += static_cast<size_t>(count);
        }
        if (answer.empty())
            waiting.push_back(connection);
        else
            close(connection);
    }
    for (int connection : waiting)
        close(connection);
}

std::string Ok(const std::string& body) {
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

}  // namespace test
