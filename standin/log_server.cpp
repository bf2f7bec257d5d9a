/*
 * Answers uploads over HTTP, and over HTTPS when there is an authority, with the same Serve behind
 * both. A posted body is first tried as a batch of behaviour records; one that is not such a batch
 * goes into the log store whole.
 */
#include "standin/log_server.h"

#include <nlohmann/json.hpp>

#include "core/files/crypt_compress.h"
#include "standin/client_json.h"

namespace standin {

using Json = nlohmann::ordered_json;

LogServer::LogServer(LogOptions options)
    : m_logs(options.file),
      m_http({options.port}, [this](const HttpRequest& request) { return Serve(request); }) {
    if (options.authority == nullptr) return;
    m_secure = std::make_unique<HttpServer>(HttpOptions{options.secure_port, -1, options.authority},
                                            [this](const HttpRequest& request) { return Serve(request); });
}

HttpReply LogServer::Serve(const HttpRequest& request) {
    HttpReply reply;
    reply.type = "application/json";
    // "/a/crash" gives "crash" and "/a/" gives nothing, which is logged as "upload". Without a
    // slash, rfind's npos plus one wraps to 0 and the whole path is taken.
    std::string kind = request.path.substr(request.path.rfind('/') + 1);
    if (kind == "get_ip") {
        reply.body = R"({"ip":"127.0.0.1"})";
    } else if (request.method != "POST") {
        reply.status = 404;
    } else {
        if (!TakeBehaviour(request.body)) m_logs.Add(kind.empty() ? "upload" : kind, request.body);
        reply.body = R"({"ret_code":0})";
    }
    return reply;
}

// Whether the body was a batch of behaviour records: [{"headers":"{}","body":enciphered JSON}, …].
bool LogServer::TakeBehaviour(const std::string& body) {
    const Json batch = ClientJson(body);
    if (!batch.is_array() || batch.empty()) return false;
    // The whole batch is checked before anything is stored, so a body turned down here can still
    // be logged in one piece.
    for (const Json& record : batch) {
        if (!record.is_object() || !record.contains("headers") || !record.value("body", Json()).is_string())
            return false;
    }
    for (const Json& record : batch) {
        auto text = game::crypt_compress::Decipher(record["body"].get<std::string>());
        // Deciphered text that is not JSON is both complained of and logged; an undecipherable
        // record leaves only the complaint.
        if (!text || !Json::accept(*text))
            m_complaints.Add(text.value_or("record that cannot be deciphered"));
        if (text) m_logs.Add("behaviour", *text);
    }
    return true;
}

}  // namespace standin
