#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "standin/journal.h"
#include "standin/listener.h"

namespace standin {

struct HttpRequest {
    int address = 0;  // which of the server's addresses was asked
    int connection = 0;
    std::string method;
    std::string path;                            // percent-decoded
    std::string query;                           // as it came
    std::map<std::string, std::string> headers;  // names in lower case
    std::string body;
};

// What goes wrong with an answer. Several may go wrong at once.
struct HttpFault {
    std::string path;  // only requests whose path holds this text
    int address = -1;  // only this address; -1 is any
    int times = -1;    // only so many requests; -1 is all

    double delay = 0;             // seconds before the answer
    bool silent = false;          // the request is taken and never answered
    bool rubbish = false;         // the answer is no HTTP
    int status = 0;               // in place of the answer
    double bytes_per_second = 0;  // the body trickles
    long corrupt_at = -1;         // this body byte is wrong
    long close_after = -1;        // the connection ends after so many body bytes
    long declared_length = -1;    // a false Content-Length
    bool no_length = false;       // no Content-Length: the body ends with the connection
};

struct HttpReply {
    int status = 200;
    std::string type = "application/octet-stream";
    std::string body;
    std::string file;      // sent in place of the body when not empty
    HttpFault fault = {};  // where no fault was ordered for the request
};

struct HttpOptions {
    int port = 0;
    int second_port = -1;                  // -1: no second address; 0: any free port
    const Authority* authority = nullptr;  // answers over TLS; must outlive the server
};

// A small HTTP/1.1 server that can be told to misbehave. The handler runs on the connections' threads.
class HttpServer {
  public:
    using Handler = std::function<HttpReply(const HttpRequest&)>;

    HttpServer(HttpOptions options, Handler handler);
    ~HttpServer();

    int Port(int address = 0) const { return m_listeners.at(static_cast<size_t>(address))->Port(); }
    std::string Url(int address = 0) const;

    // The fault added last wins where several fit.
    void AddFault(HttpFault fault);
    void ClearFaults();
    // Connecting fails, and what was connected is cut off.
    void SetGone(bool gone, int address = 0);

    const Journal<HttpRequest>& Requests() const { return m_requests; }
    void Stop();

  private:
    void Serve(Stream& stream, int address);
    bool Answer(Stream& stream, const HttpRequest& request);
    std::optional<HttpFault> TakeFault(const HttpRequest& request);

    bool m_secure;
    Handler m_handler;
    std::mutex m_mutex;
    std::vector<HttpFault> m_faults;
    Journal<HttpRequest> m_requests;
    std::vector<std::unique_ptr<Listener>> m_listeners;
};

std::string PercentDecode(std::string_view text);

}  // namespace standin
