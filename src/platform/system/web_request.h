#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <string>

#include "platform/system/download.h"

namespace engine {

// A request that runs in the background, however the main loop fares. Ask IsDone once a frame, or Wait on
// any thread. Destroying it drops the exchange. Besides http and https it reads "file://PATH" and
// "jar:file://ARCHIVE!/ENTRY", an entry of a zip archive; both paths are taken as they stand, and lie where
// scripts may read.
class WebRequest {
  public:
    explicit WebRequest(HttpRequest request);
    explicit WebRequest(std::string url) : WebRequest(HttpRequest{std::move(url)}) {}
    ~WebRequest();
    WebRequest(WebRequest&& other) noexcept;
    WebRequest& operator=(WebRequest&& other) noexcept;

    bool IsDone() const;
    void Wait() const;
    bool WaitFor(std::chrono::duration<double> time) const;  // whether it is done

    // How much of the answer's body has come, 0 to 1; 1 only once done.
    float Progress() const;

    // The rest is there once done; until then there is no error and no answer. A status of 400 or more is
    // an error that keeps the body, an answer that is too long one without.
    std::optional<std::string> Error() const;
    int Status() const;
    const std::string& Bytes() const;
    std::string Text() const;  // without a byte-order mark

  private:
    struct Exchange;
    std::unique_ptr<Exchange> m_exchange;
};

}  // namespace engine
