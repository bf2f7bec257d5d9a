#include "standin/http_server.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <algorithm>

namespace standin {
namespace {

constexpr size_t kMaxHead = 256 << 10;
constexpr size_t kMaxBody = 256 << 20;

std::string Lower(std::string_view text) {
    std::string lower(text);
    std::transform(lower.begin(), lower.end(), lower.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; });
    return lower;
}

std::string_view Trim(std::string_view text) {
    size_t first = text.find_first_not_of(" \t");
    return first == std::string_view::npos ? ""
                                           : text.substr(first, text.find_last_not_of(" \t") - first + 1);
}

const char* Reason(int status) {
    switch (status) {
        case 200:
            return "OK";
        case 301:
            return "Moved Permanently";
        case 302:
            return "Found";
        case 400:
            return "Bad Request";
        case 403:
            return "Forbidden";
        case 404:
            return "Not Found";
        case 405:
            return "Method Not Allowed";
        case 411:
            return "Length Required";
        case 413:
            return "Content Too Large";
        case 500:
            return "Internal Server Error";
        case 503:
            return "Service Unavailable";
        default:
            return "Status";
    }
}

// Bytes of one connection, read ahead.
struct Reader {
    Stream& stream;
    std::string buffer = {};

    bool More() {
        char chunk[16384];
        size_t count = stream.Read(chunk, sizeof chunk);
        buffer.append(chunk, count);
        return count > 0;
    }
};

// 0: read a whole request; otherwise the status to refuse it with, or -1 when the connection ended.
int ReadRequest(Reader& reader, HttpRequest& request) {
    size_t end;
    while ((end = reader.buffer.find("\r\n\r\n")) == std::string::npos) {
        if (reader.buffer.size() > kMaxHead) return 413;
        if (!reader.More()) return -1;
    }
    std::string head = reader.buffer.substr(0, end);
    reader.buffer.erase(0, end + 4);

    size_t line_end = std::min(head.find("\r\n"), head.size());
    std::string_view line(head.data(), line_end);
    size_t first = line.find(' ');
    size_t last = line.rfind(' ');
    if (first == last || line.substr(last + 1, 7) != "HTTP/1.") return 400;
    request.method = line.substr(0, first);
    std::string_view target = line.substr(first + 1, last - first - 1);
    size_t question = std::min(target.find('?'), target.size());
    request.path = PercentDecode(target.substr(0, question));
    if (question < target.size()) request.query = target.substr(question + 1);

    for (size_t start = line_end + 2; start < head.size();) {
        line_end = std::min(head.find("\r\n", start), head.size());
        line = std::string_view(head).substr(start, line_end - start);
        size_t colon = line.find(':');
        if (colon == std::string_view::npos) return 400;
        request.headers[Lower(line.substr(0, colon))] = Trim(line.substr(colon + 1));
        start = line_end + 2;
    }

    if (request.headers.count("transfer-encoding") != 0) return 411;
    size_t size = 0;
    if (auto length = request.headers.find("content-length"); length != request.headers.end()) {
        if (length->second.empty() || length->second.find_first_not_of("0123456789") != std::string::npos)
            return 400;
        if (length->second.size() > 9 || (size = std::stoul(length->second)) > kMaxBody) return 413;
    }
    if (reader.buffer.size() < size && Lower(request.headers["expect"]) == "100-continue")
        reader.stream.Write("HTTP/1.1 100 Continue\r\n\r\n");
    while (reader.buffer.size() < size) {
        if (!reader.More()) return -1;
    }
    request.body = reader.buffer.substr(0, size);
    reader.buffer.erase(0, size);
    return 0;
}

// The body of a reply, wherever it lies.
class Body {
  public:
    explicit Body(const HttpReply& reply) : m_text(reply.body) {
        if (reply.file.empty()) {
            m_size = m_text.size();
            return;
        }
        m_file = open(reply.file.c_str(), O_RDONLY | O_CLOEXEC);
        struct stat facts {};
        m_found = m_file >= 0 && fstat(m_file, &facts) == 0 && S_ISREG(facts.st_mode);
        m_size = m_found ? static_cast<uint64_t>(facts.st_size) : 0;
    }
    ~Body() {
        if (m_file >= 0) close(m_file);
    }
    Body(const Body&) = delete;
    Body& operator=(const Body&) = delete;

    bool Found() const { return m_found; }
    uint64_t Size() const { return m_size; }

    bool Send(Stream& stream, uint64_t offset, uint64_t size) const {
        return m_file >= 0 ? stream.WriteFile(m_file, offset, size)
                           : stream.Write(std::string_view(m_text).substr(offset, size));
    }
    char At(uint64_t offset) const {
        char byte = 0;
        if (m_file < 0) return m_text[offset];
        return pread(m_file, &byte, 1, static_cast<off_t>(offset)) == 1 ? byte : '\0';
    }

  private:
    const std::string& m_text;
    int m_file = -1;
    bool m_found = true;
    uint64_t m_size = 0;
};

bool SendBody(Stream& stream, const Body& body, const HttpFault& fault) {
    uint64_t end = body.Size();
    if (fault.close_after >= 0) end = std::min<uint64_t>(end, static_cast<uint64_t>(fault.close_after));
    auto step = fault.bytes_per_second > 0
                    ? std::max<uint64_t>(1, static_cast<uint64_t>(fault.bytes_per_second / 20))
                    : std::max<uint64_t>(1, end);
    for (uint64_t sent = 0; sent < end;) {
        uint64_t part = std::min(step, end - sent);
        auto wrong = static_cast<uint64_t>(fault.corrupt_at);
        if (fault.corrupt_at >= 0 && wrong >= sent && wrong < sent + part) {
            char byte = static_cast<char>(body.At(wrong) ^ 0x55);
            if (!body.Send(stream, sent, wrong - sent) || !stream.Write({&byte, 1}) ||
                !body.Send(stream, wrong + 1, sent + part - wrong - 1))
                return false;
        } else if (!body.Send(stream, sent, part)) {
            return false;
        }
        sent += part;
        if (fault.bytes_per_second > 0 && !stream.Sleep(static_cast<double>(part) / fault.bytes_per_second))
            return false;
    }
    return true;
}

}  // namespace

std::string PercentDecode(std::string_view text) {
    auto digit = [](char c) {
        return c >= '0' && c <= '9' ? c - '0' : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10 : -1;
    };
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '%' && i + 2 < text.size() && digit(text[i + 1]) >= 0 && digit(text[i + 2]) >= 0) {
            plain += static_cast<char>(digit(text[i + 1]) * 16 + digit(text[i + 2]));
            i += 2;
        } else {
            plain += text[i];
        }
    }
    return plain;
}

HttpServer::HttpServer(HttpOptions options, Handler handler)
    : m_secure(options.authority != nullptr), m_handler(std::move(handler)) {
    for (int port : {options.port, options.second_port}) {
        if (port < 0) continue;
        int address = static_cast<int>(m_listeners.size());
        m_listeners.push_back(std::make_unique<Listener>(
            port, [this, address](Stream& stream) { Serve(stream, address); }, options.authority));
    }
}

HttpServer::~HttpServer() {
    Stop();
}

void HttpServer::Stop() {
    for (auto& listener : m_listeners)
        listener->Stop();
}

std::string HttpServer::Url(int address) const {
    return (m_secure ? "https://localhost:" : "http://127.0.0.1:") + std::to_string(Port(address));
}

void HttpServer::AddFault(HttpFault fault) {
    std::lock_guard lock(m_mutex);
    m_faults.push_back(std::move(fault));
}

void HttpServer::ClearFaults() {
    std::lock_guard lock(m_mutex);
    m_faults.clear();
}

void HttpServer::SetGone(bool gone, int address) {
    Listener& listener = *m_listeners.at(static_cast<size_t>(address));
    listener.Refuse(gone);
    if (gone) listener.DropConnections();
}

std::optional<HttpFault> HttpServer::TakeFault(const HttpRequest& request) {
    std::lock_guard lock(m_mutex);
    for (auto fault = m_faults.rbegin(); fault != m_faults.rend(); ++fault) {
        if (fault->times == 0 || (fault->address >= 0 && fault->address != request.address) ||
            request.path.find(fault->path) == std::string::npos)
            continue;
        if (fault->times > 0) --fault->times;
        return *fault;
    }
    return std::nullopt;
}

void HttpServer::Serve(Stream& stream, int address) {
    Reader reader{stream};
    for (;;) {
        HttpRequest request;
        request.address = address;
        request.connection = stream.Id();
        int refusal = ReadRequest(reader, request);
        if (refusal > 0) {
            stream.Write("HTTP/1.1 " + std::to_string(refusal) + " " + Reason(refusal) +
                         "\r\nContent-Length: 0\r\nConnection: close\r\n\r\n");
        }
        if (refusal != 0) return;
        m_requests.Add(request);
        if (!Answer(stream, request)) return;
    }
}

// Whether the connection can go on.
bool HttpServer::Answer(Stream& stream, const HttpRequest& request) {
    HttpReply reply = m_handler(request);
    HttpFault fault = TakeFault(request).value_or(reply.fault);
    if (fault.delay > 0 && !stream.Sleep(fault.delay)) return false;
    if (fault.silent) {
        while (stream.Sleep(60)) {
        }
        return false;
    }
    if (fault.rubbish) {
        stream.Write(std::string(64, '\x81'));
        return false;
    }
    if (fault.status != 0) {
        reply = {};
        reply.status = fault.status;
    }
    Body body(reply);
    if (!body.Found()) reply.status = 404;

    bool keep = !fault.no_length && fault.declared_length < 0 && fault.close_after < 0;
    if (auto wish = request.headers.find("connection");
        wish != request.headers.end() && Lower(wish->second) == "close")
        keep = false;
    std::string head = "HTTP/1.1 " + std::to_string(reply.status) + " " + Reason(reply.status) +
                       "\r\nContent-Type: " + reply.type + "\r\n";
    if (!fault.no_length) {
        head += "Content-Length: " +
                std::to_string(fault.declared_length >= 0 ? static_cast<uint64_t>(fault.declared_length)
                                                          : body.Size()) +
                "\r\n";
    }
    head += keep ? "\r\n" : "Connection: close\r\n\r\n";
    return stream.Write(head) && (request.method == "HEAD" || SendBody(stream, body, fault)) && keep;
}

}  // namespace standin
