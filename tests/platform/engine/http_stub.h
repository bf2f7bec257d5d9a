#pragma once

#include <functional>
#include <string>
#include <thread>

namespace test {

// Answers each connection on this machine with the raw text that a function makes of the raw request.
// An empty answer leaves the client waiting until the stub goes.
class HttpStub {
  public:
    using Answer = std::function<std::string(const std::string& request)>;

    explicit HttpStub(Answer answer);
    ~HttpStub();
    HttpStub(const HttpStub&) = delete;
    HttpStub& operator=(const HttpStub&) = delete;

    std::string Url(const std::string& path = "/") const;

  private:
    void Serve();

    Answer m_answer;
    int m_listener;
    int m_port;
    std::thread m_thread;
};

std::string Ok(const std::string& body);

}  // namespace test
