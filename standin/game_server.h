#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "standin/frames.h"
#include "standin/http_server.h"
#include "standin/journal.h"
#include "standin/listener.h"
#include "standin/shop.h"

namespace standin {

class LogStore;

struct Table {
    std::string name;
    std::string data;
    int type = 0;  // 0 and 1: JSON of two kinds, 2: any bytes
};

// What becomes of a frame on its way to the client.
enum class Fault {
    None,
    Drop,           // never sent
    SingleBytes,    // every byte on its own
    Rubbish,        // bytes that are no frame
    Garbled,        // a good frame around a message that cannot be read
    CloseInMiddle,  // half of it, then the connection ends
    Close,          // the connection ends
};

// A reply, or a push. What is not set is what a sane server would say.
struct Answer {
    int return_code = 0;
    std::string error = {};
    std::vector<Table> tables = {};
    double delay = 0;  // seconds
    Fault fault = Fault::None;
    std::vector<Table> push = {};  // pushed right behind the answer

    int service_type = 0;
    std::optional<uint32_t> uid = {};
    std::optional<int32_t> sid = {};
    std::optional<int64_t> packet_seq = {};
    std::vector<Answer> further = {};  // more messages in the same frame
};

struct GameRequest {
    int connection = 0;
    bool http = false;
    double time = 0;  // seconds since the server began
    int32_t service_type = 0;
    uint32_t seq = 0;
    std::string command;
    std::string message;  // the message's fields as a JSON object; "request" is the JSON body

    // Members as text, empty when missing: of the message, of the body's header, of the command's parameters.
    std::string Field(std::string_view name) const;
    std::string Header(std::string_view name) const;
    std::string Param(std::string_view name) const;
};

struct GameOptions {
    int port = 0;
    int http_port = 0;
    LogStore* logs = nullptr;      // takes the operation logs; must outlive the server
    size_t compress_above = 1024;  // bytes of a message
    bool encipher_http = true;     // the tables of HTTP replies
    std::string store_books = {};  // of the store that players pay in
};

// Plays the game server for one player: takes requests over the framed socket protocol and over HTTP, answers
// them from a table of answers, and pushes data. Every method may be called from any thread at any time.
class GameServer {
  public:
    using Respond = std::function<Answer(const GameRequest&)>;

    explicit GameServer(GameOptions options = {});
    ~GameServer();

    int Port() const { return m_listener->Port(); }
    std::string HttpUrl() const { return m_http->Url(); }

    // For "*" the answer to every command that has none of its own. The answer given last wins until it was
    // used so many times.
    void SetAnswer(const std::string& command, Answer answer, int times = -1);
    void SetAnswer(const std::string& command, Respond respond, int times = -1);
    // Answers, start tables and the player from a JSON file; standin/gameserver/answers.json shows all of it.
    void LoadAnswers(const std::string& path);
    // A table that comes with every successful "init".
    void SetStartTable(Table table);
    void SetStartTableFile(const std::string& name, const std::string& path);
    void SetPlayer(uint32_t uid, int32_t sid);
    // The server's clock runs so many seconds before this machine's.
    void SetClockAhead(double seconds);

    // Sends tables unasked, over the push channels where there are any. The number of connections reached.
    int Push(std::vector<Table> tables);
    int Push(Answer answer);

    // A fault for the next frames whose own answers name none.
    void SetFault(Fault fault, int times = -1);
    void RefuseConnections(bool refuse) { m_listener->Refuse(refuse); }
    void DropConnections() { m_listener->DropConnections(); }
    size_t Connections() const { return m_listener->Connections(); }

    const Journal<GameRequest>& Requests() const { return m_requests; }
    std::optional<GameRequest> Wait(std::string_view command, double seconds = 10) const;
    // What the client did against the protocol. A test of a sound client ends with none.
    const Journal<std::string>& Complaints() const { return m_complaints; }
    // What players have bought. The commands for it can be answered otherwise, and still ask the shop.
    Shop& GetShop() { return m_shop; }
    void Stop();

  private:
    struct Channel;
    struct Rule {
        Respond respond;
        int times;
        std::vector<std::pair<std::string, std::string>> when;  // parameters it asks for
    };

    void Serve(Stream& stream);
    bool Take(Channel& channel, std::string_view message);
    HttpReply ServeHttp(const HttpRequest& request);
    void CheckBody(const GameRequest& request);
    Answer Decide(const GameRequest& request);
    Answer Builtin(const GameRequest& request);
    std::string Message(const Answer& answer, uint32_t seq, double began);
    void AddMessages(const Answer& answer, uint32_t seq, double began, std::vector<std::string>& messages);
    void Send(Channel& channel, const Answer& answer, uint32_t seq, double began);
    double Now() const;

    GameOptions m_options;
    std::chrono::steady_clock::time_point m_began = std::chrono::steady_clock::now();
    std::mutex m_mutex;
    ChecksumKey m_key;
    std::map<std::string, std::deque<Rule>, std::less<>> m_rules;
    std::vector<Table> m_start_tables;
    std::vector<std::shared_ptr<Channel>> m_channels;
    uint32_t m_uid = 10001;
    int32_t m_sid = 1;
    double m_clock_ahead = 0;
    int64_t m_login_time = 0;
    int64_t m_packet_seq = 0;
    uint32_t m_answers_sent = 0;
    Fault m_fault = Fault::None;
    int m_fault_times = 0;
    Journal<GameRequest> m_requests;
    Journal<std::string> m_complaints;
    Shop m_shop;
    std::unique_ptr<HttpServer> m_http;
    std::unique_ptr<Listener> m_listener;
};

}  // namespace standin
