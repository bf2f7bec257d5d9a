#pragma once

#include <string>

#include "standin/http_server.h"
#include "standin/log_store.h"

namespace standin {

struct LogOptions {
    int port = 0;
    int secure_port = 0;                   // used where there is an authority
    const Authority* authority = nullptr;  // must outlive the server
    std::string file = {};                 // the lines go here too
};

// Collects what clients upload. Behaviour records are deciphered; anything else is kept under the last part
// of its path ("/crash" → kind "crash"). "/get_ip" tells the caller its address.
class LogServer {
  public:
    explicit LogServer(LogOptions options = {});

    HttpServer& Http() { return m_http; }
    // The same server over TLS; only with an authority.
    HttpServer& Secure() { return *m_secure; }
    LogStore& Logs() { return m_logs; }
    // Records that could not be read.
    const Journal<std::string>& Complaints() const { return m_complaints; }

  private:
    HttpReply Serve(const HttpRequest& request);
    bool TakeBehaviour(const std::string& body);

    LogStore m_logs;
    Journal<std::string> m_complaints;
    HttpServer m_http;
    std::unique_ptr<HttpServer> m_secure;
};

}  // namespace standin
