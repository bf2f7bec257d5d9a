#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/system/error.h"

namespace engine {

struct FormPart {
    std::string name;
    std::string content;
    std::string file_name;  // set for a file, sent as application/octet-stream
};

// A GET, or a POST once it has a body or a form.
struct HttpRequest {
    std::string url;
    std::vector<std::string> headers = {};  // "Name: value"
    std::optional<std::string> body = {};
    std::vector<FormPart> form = {};
    // What a WebRequest takes in: a server that answers without end must not fill the memory.
    size_t longest_answer = 1 << 20;
};

class DownloadCancelled : public Error {
  public:
    DownloadCancelled() : Error(ErrorKind::General, "cancelled") {}
};

// One HTTP exchange on the thread that calls Open and Read, which block. Certificate and host name are
// always checked. Failures are raised as errors with a message.
class Download {
  public:
    explicit Download(HttpRequest request);
    explicit Download(std::string url) : Download(HttpRequest{std::move(url)}) {}
    ~Download();
    Download(const Download&) = delete;
    Download& operator=(const Download&) = delete;

    // Waits for the answer's head and gives the declared length of the body, or -1.
    // A status of 400 or more is an error; its body can still be read.
    int64_t Open();

    // Hands over the body as it comes in and returns at its end. Errors of the sink pass through.
    // A connection that closes before the body is whole is no error, but told by EndedEarly.
    void Read(const std::function<void(std::string_view)>& sink);
    bool EndedEarly() const;
    int Status() const;

    // Callable from any thread: a blocked call ends at once with DownloadCancelled, as does a later one.
    void Cancel();

  private:
    struct Exchange;
    std::unique_ptr<Exchange> m_exchange;
};

}  // namespace engine
