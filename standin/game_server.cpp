/*
 * Plays a game server over framed sockets and over HTTP, with answers set by calls or by a script.
 * Serve cuts frames out of a connection's bytes and Take turns each message into a GameRequest;
 * ServeHttp does the same for a query. Both check the body, record the request and let Decide
 * choose the answer, from a rule or else from Builtin. Socket answers pass through Send into the
 * connection's Channel, whose own thread writes them when they are due. Send, AddMessages and
 * Message change shared counters and expect their caller to hold m_mutex.
 */
#include "standin/game_server.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iostream>
#include <limits>
#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>

#include "core/files/crypt_compress.h"
#include "standin/client_json.h"
#include "standin/log_store.h"
#include "standin_wire.pb.h"

namespace standin {
namespace {

using Json = nlohmann::ordered_json;
using Clock = std::chrono::steady_clock;

constexpr int kPush = 2008;
constexpr int kUnknownCommand = 10404;
constexpr int kTooLong = 10413;
// The client deciphers into a buffer of this size.
constexpr size_t kMaxEnciphered = 102'400;

// An answer has the next higher service type, with one exception.
int AnswerType(int service_type) {
    constexpr int kHighest = std::numeric_limits<int>::max();  // scripts send any number
    // 2001 gives 2002. The highest int is lowered by one before the addition, so it gives itself
    // instead of overflowing.
    return service_type == 2009 ? 2004 : std::min(service_type, kHighest - 1) + 1;
}

constexpr const char* kHeaderKeys[] = {
    "vs",           "sy",       "dt",    "did",        "sys_did", "pid",        "rpid",
    "idfa",         "platform", "store", "reqno",      "lg",      "sn",         "time",
    "lang",         "reqcost",  "sbox",  "meta_ver",   "reppqno", "syslang",    "command",
    "ad_version",   "in_check", "ip",    "ad_from_id", "uid",     "adjust_did", "firebase_id",
    "country_code", "net_name", "sid",   "rtype",      "rid",     "login_time", "npc",
};

// Text comes without quotes and anything else as JSON, so a 5 in a script and a "5" from a client
// compare as equal.
std::string AsText(const Json& value) {
    return value.is_string() ? value.get<std::string>() : value.dump();
}

// Walks down the path one object at a time. Text that is no JSON, a missing name or a step into
// something that is no object gives an empty text, just as an empty member does.
std::string Member(const std::string& text, std::initializer_list<std::string_view> path) {
    Json value = ClientJson(text);
    for (std::string_view name : path) {
        auto member = value.is_object() ? value.find(std::string(name)) : value.end();
        if (!value.is_object() || member == value.end()) return "";
        // Copied out first, as the member is a part of the value that the assignment replaces.
        Json next = *member;
        value = std::move(next);
    }
    return AsText(value);
}

Json FieldsOf(const wire::Request& message) {
    Json fields = Json::object();
    std::vector<const google::protobuf::FieldDescriptor*> present;
    const auto* reflection = message.GetReflection();
    reflection->ListFields(message, &present);
    for (const auto* field : present) {
        switch (field->cpp_type()) {
            case google::protobuf::FieldDescriptor::CPPTYPE_INT32:
                fields[field->name()] = reflection->GetInt32(message, field);
                break;
            case google::protobuf::FieldDescriptor::CPPTYPE_UINT32:
                fields[field->name()] = reflection->GetUInt32(message, field);
                break;
            case google::protobuf::FieldDescriptor::CPPTYPE_INT64:
                fields[field->name()] = reflection->GetInt64(message, field);
                break;
            // Reads a string, so a field of a type that is neither text nor named above needs a
            // case of its own.
            default:
                fields[field->name()] = reflection->GetString(message, field);
        }
    }
    return fields;
}

std::string ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("cannot read " + path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// A value {"$file": "a.json"} stands for the content of that file, looked up from the folder. An
// object with a second member is data like any other value and is passed on as JSON.
std::vector<Table> TablesOf(const Json& tables, const std::string& folder) {
    std::vector<Table> list;
    for (const auto& [name, value] : tables.items()) {
        if (value.is_object() && value.size() == 1 && value.contains("$file")) {
            list.push_back({name, ReadFile(folder + value["$file"].get<std::string>())});
        } else {
            list.push_back({name, AsText(value)});
        }
    }
    return list;
}

Fault FaultNamed(const std::string& name) {
    static const std::map<std::string, Fault> kNames = {
        {"", Fault::None},           {"drop", Fault::Drop},       {"single_bytes", Fault::SingleBytes},
        {"rubbish", Fault::Rubbish}, {"garbled", Fault::Garbled}, {"close_in_middle", Fault::CloseInMiddle},
        {"close", Fault::Close},
    };
    auto found = kNames.find(name);
    if (found == kNames.end()) throw std::runtime_error("no fault is called " + name);
    return found->second;
}

// An unknown key throws, so a misspelt one does not pass unnoticed. "times" and "when" are allowed
// but not read here: they belong to the rule that LoadAnswers makes around the answer.
Answer AnswerOf(const Json& json, const std::string& folder) {
    static const std::set<std::string> kKeys = {"ret_code", "err_msg",      "tables", "delay", "fault",
                                                "push",     "service_type", "times",  "when"};
    for (const auto& [key, value] : json.items()) {
        if (kKeys.count(key) == 0) throw std::runtime_error("an answer has no \"" + key + "\"");
    }
    Answer answer;
    answer.return_code = json.value("ret_code", 0);
    answer.error = json.value("err_msg", "");
    answer.tables = TablesOf(json.value("tables", Json::object()), folder);
    answer.delay = json.value("delay", 0.0);
    answer.fault = FaultNamed(json.value("fault", ""));
    answer.push = TablesOf(json.value("push", Json::object()), folder);
    answer.service_type = json.value("service_type", 0);
    return answer;
}

// One table of an HTTP reply: a head, nine bytes without meaning, the data. Enciphered data has one more such
// byte at either end.
std::string Record(const std::string& name, std::string data, bool enciphered = false) {
    // Done before the size is taken, so the head counts both extra bytes: "abc" becomes "<abc>"
    // and is announced as 5. The nine blanks are not counted.
    if (enciphered) data = "<" + data + ">";
    return "[" + name + ":-:" + std::to_string(std::time(nullptr)) + (enciphered ? ":1:" : ":0:") +
           std::to_string(data.size()) + "]" + std::string(9, ' ') + data;
}

}  // namespace

std::string GameRequest::Field(std::string_view name) const {
    return Member(message, {name});
}
std::string GameRequest::Header(std::string_view name) const {
    return Member(message, {"request", "header", name});
}
// An absent parameter reads as an empty text, so a rule that asks for "" fits it too.
std::string GameRequest::Param(std::string_view name) const {
    return Member(message, {"request", "request", "param", name});
}

// One socket connection. Frames leave on a thread of their own, so that a delayed one holds up no other.
struct GameServer::Channel {
    explicit Channel(Stream& connection) : stream(connection), writer([this] { Write(); }) {}

    // Only queues the frame, so it can be called with the server's m_mutex held. The outbox is
    // sorted by due time, so a frame without delay overtakes one that still waits.
    void Send(std::string frame, double delay, Fault fault) {
        auto due =
            Clock::now() + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(delay));
        {
            std::lock_guard lock(mutex);
            outbox.emplace(due, Parcel{std::move(frame), fault});
        }
        changed.notify_all();
    }

    // Must run before the channel is destroyed, since destroying a thread that was not joined ends
    // the program. Frames still in the outbox are dropped.
    void End() {
        {
            std::lock_guard lock(mutex);
            ended = true;
        }
        changed.notify_all();
        writer.join();
    }

    void Write() {
        std::unique_lock lock(mutex);
        while (!ended) {
            if (outbox.empty()) {
                changed.wait(lock);
            } else if (outbox.begin()->first > Clock::now()) {
                auto due = outbox.begin()->first;
                changed.wait_until(lock, due);
            } else {
                Parcel parcel = std::move(outbox.begin()->second);
                outbox.erase(outbox.begin());
                // The lock is given up during the write, so a slow client holds up neither Send
                // nor the setting of ended.
                lock.unlock();
                Deliver(parcel.frame, parcel.fault);
                lock.lock();
            }
        }
    }

    void Deliver(std::string_view frame, Fault fault) {
        switch (fault) {
            case Fault::Drop:
                return;
            case Fault::SingleBytes:
                for (size_t i = 0; i < frame.size(); ++i) {
                    if (!stream.Write(frame.substr(i, 1))) return;
                }
                return;
            case Fault::Rubbish:
                stream.Write(std::string(64, '\xFF'));
                return;
            case Fault::CloseInMiddle:
                stream.Write(frame.substr(0, frame.size() / 2));
                [[fallthrough]];
            case Fault::Close:
                stream.ShutDown();
                return;
            // A garbled answer is written like a sound one: Send has already put the bad bytes
            // into an otherwise correct frame.
            case Fault::None:
            case Fault::Garbled:
                stream.Write(frame);
        }
    }

    struct Parcel {
        std::string frame;
        Fault fault;
    };

    Stream& stream;
    // Both flags are guarded by the server's m_mutex, not by the channel's own.
    bool asked = false;  // has sent a request of a player
    bool push = false;   // has sent the push channel's heartbeat
    std::mutex mutex;
    std::condition_variable changed;
    std::multimap<Clock::time_point, Parcel> outbox;
    bool ended = false;
    // Declared last, because the thread starts at once and uses the members above.
    std::thread writer;
};

GameServer::GameServer(GameOptions options)
    : m_options(options),
      m_shop(options.store_books),
      m_http(std::make_unique<HttpServer>(HttpOptions{options.http_port},
                                          [this](const HttpRequest& request) { return ServeHttp(request); })),
      m_listener(std::make_unique<Listener>(options.port, [this](Stream& stream) { Serve(stream); })) {}

GameServer::~GameServer() {
    Stop();
}

void GameServer::Stop() {
    m_listener->Stop();
    m_http->Stop();
}

// Seconds since m_began on the steady clock. SetClockAhead does not move it, so delays and costs
// stay true when the game time is shifted.
double GameServer::Now() const {
    return std::chrono::duration<double>(Clock::now() - m_began).count();
}

void GameServer::SetAnswer(const std::string& command, Answer answer, int times) {
    SetAnswer(
        command, [answer = std::move(answer)](const GameRequest&) { return answer; }, times);
}

// The newest rule is tried first. A negative times means without limit; a rule that is used up
// lets older ones through again: after an unlimited answer, one set with times 2 serves the next
// two requests and the third gets the old one.
void GameServer::SetAnswer(const std::string& command, Respond respond, int times) {
    std::lock_guard lock(m_mutex);
    m_rules[command].push_front({std::move(respond), times, {}});
}

// Takes effect while it reads: if a later entry throws, the player, start tables and answers set
// before it stay.
void GameServer::LoadAnswers(const std::string& path) {
    // Keeps the slash. Without one, npos + 1 wraps to 0 and the folder is empty, so files are
    // looked up from the working directory.
    std::string folder = path.substr(0, path.rfind('/') + 1);
    Json script;
    try {
        script = Json::parse(ReadFile(path), nullptr, true, true);
    } catch (const Json::exception& error) {
        throw std::runtime_error(path + ": " + error.what());
    }
    if (script.contains("player"))
        SetPlayer(script["player"].value("uid", m_uid), script["player"].value("sid", m_sid));
    for (Table& table : TablesOf(script.value("start_tables", Json::object()), folder))
        SetStartTable(std::move(table));
    Json answers = script.value("answers", Json::object());
    for (const auto& [command, entry] : answers.items()) {
        Json list = entry.is_array() ? entry : Json::array({entry});
        // The first in the file is tried first.
        for (auto item = list.rbegin(); item != list.rend(); ++item) {
            Answer answer = AnswerOf(*item, folder);
            std::lock_guard lock(m_mutex);
            Rule& rule = m_rules[command].emplace_front();
            rule.respond = [answer](const GameRequest&) { return answer; };
            rule.times = item->value("times", -1);
            Json when = item->value("when", Json::object());
            for (const auto& [name, value] : when.items())
                rule.when.emplace_back(name, AsText(value));
        }
    }
}

void GameServer::SetStartTable(Table table) {
    std::lock_guard lock(m_mutex);
    for (Table& old : m_start_tables) {
        if (old.name == table.name) {
            old = std::move(table);
            return;
        }
    }
    m_start_tables.push_back(std::move(table));
}

void GameServer::SetStartTableFile(const std::string& name, const std::string& path) {
    SetStartTable({name, ReadFile(path)});
}

void GameServer::SetPlayer(uint32_t uid, int32_t sid) {
    std::lock_guard lock(m_mutex);
    m_uid = uid;
    m_sid = sid;
}

void GameServer::SetClockAhead(double seconds) {
    std::lock_guard lock(m_mutex);
    m_clock_ahead = seconds;
}

// Applies to frames on sockets, not to HTTP. A negative times lasts until the next call, and 0
// turns the fault off. Pushes use it up as answers do.
void GameServer::SetFault(Fault fault, int times) {
    std::lock_guard lock(m_mutex);
    m_fault = fault;
    m_fault_times = times;
}

std::optional<GameRequest> GameServer::Wait(std::string_view command, double seconds) const {
    return m_requests.Wait([command](const GameRequest& request) { return request.command == command; },
                           seconds);
}

int GameServer::Push(std::vector<Table> tables) {
    Answer answer;
    answer.tables = std::move(tables);
    return Push(std::move(answer));
}

// Returns how many connections were reached. Those that sent the push heartbeat come first; only
// if there are none does it go to all that have made a request other than the line probe, and 0
// means that nobody got it.
int GameServer::Push(Answer answer) {
    if (answer.service_type == 0) answer.service_type = kPush;
    std::lock_guard lock(m_mutex);
    auto reach = [&](auto chosen) {
        int reached = 0;
        for (auto& channel : m_channels) {
            if (!chosen(*channel)) continue;
            Send(*channel, answer, 0, Now());
            ++reached;
        }
        return reached;
    };
    int reached = reach([](const Channel& channel) { return channel.push; });
    return reached > 0 ? reached : reach([](const Channel& channel) { return channel.asked; });
}

void GameServer::Serve(Stream& stream) {
    auto channel = std::make_shared<Channel>(stream);
    {
        std::lock_guard lock(m_mutex);
        m_channels.push_back(channel);
    }
    std::string buffer;
    char chunk[65536];
    bool sound = true;
    for (size_t count; sound && (count = stream.Read(chunk, sizeof chunk)) > 0;) {
        buffer.append(chunk, count);
        // One read may bring part of a frame or several. With 60 bytes of a 100-byte frame the
        // loop stops and waits for more; with 150 it takes one frame and keeps 50 bytes for the
        // next.
        while (sound && buffer.size() >= kFrameHeader) {
            uint32_t length = FrameLength(buffer);
            // The length includes the header, so 17 or less leaves no content. Checking the upper
            // limit here keeps a wrong length from making the buffer grow without end.
            if (length <= kFrameHeader || length > kMaxFrame) {
                m_complaints.Add("frame of " + std::to_string(length) + " bytes");
                sound = false;
            } else if (buffer.size() < length) {
                break;
            } else {
                std::string_view message;
                std::string wrong;
                {
                    // All connections share m_key, and the first frame sets it.
                    std::lock_guard lock(m_mutex);
                    wrong = OpenFrame(std::string_view(buffer).substr(0, length), m_key, message);
                }
                if (!wrong.empty()) m_complaints.Add(wrong);
                sound = wrong.empty() && Take(*channel, message);
                // The message points into the buffer, so its bytes may go only after Take is done
                // with them.
                buffer.erase(0, length);
            }
        }
    }
    {
        // The channel leaves the list before its writer ends, so Push cannot queue a frame that
        // nobody would send. The stream is shut down before End waits for the writer, which may be
        // in the midst of a write.
        std::lock_guard lock(m_mutex);
        std::erase(m_channels, channel);
    }
    stream.ShutDown();
    channel->End();
}

// Returns false, which ends the connection, only if the message cannot be parsed. A bad body is
// just a complaint and still gets an answer.
bool GameServer::Take(Channel& channel, std::string_view bytes) {
    double began = Now();
    wire::Request message;
    if (!message.ParseFromArray(bytes.data(), static_cast<int>(bytes.size()))) {
        m_complaints.Add("message that cannot be read");
        return false;
    }
    Json fields = FieldsOf(message);
    if (message.has_request()) {
        const Json body = ClientJson(message.request());
        // A body that parses is nested as JSON, so Header and Param can walk into it. One that
        // does not stays text: they then give empty texts, and CheckBody reports it.
        fields["request"] = body.is_discarded() ? Json(message.request()) : body;
    }
    GameRequest request{channel.stream.Id(),
                        false,
                        began,
                        message.service_type(),
                        message.seq(),
                        message.cmd(),
                        fields.dump(-1, ' ', false, Json::error_handler_t::replace)};
    // The line probe asks without a body and without being a player.
    bool probe = request.command == "ping_network";
    if (!probe) CheckBody(request);
    // Recorded before the answer is chosen, so Wait sees the request even when its answer is
    // delayed or dropped.
    m_requests.Add(request);
    // Decide locks m_mutex itself, so the lock here may only come after it.
    Answer answer = Decide(request);
    std::lock_guard lock(m_mutex);
    channel.asked |= !probe;
    channel.push |= request.command == "heart_beat_push";
    if (answer.service_type == 0) answer.service_type = AnswerType(request.service_type);
    Send(channel, answer, request.seq, began);
    // The push follows the answer in a frame of its own after the same delay, with sequence number
    // 0 as it answers no request. It does not take over the answer's fault.
    if (!answer.push.empty()) {
        Answer push;
        push.service_type = kPush;
        push.tables = answer.push;
        push.delay = answer.delay;
        Send(channel, push, 0, began);
    }
    return true;
}

// Only collects complaints; the request is answered all the same. A body without both objects,
// header and request, ends the check at once, since everything further reads from them.
void GameServer::CheckBody(const GameRequest& request) {
    Json fields = Json::parse(request.message);
    const Json& body = fields.contains("request") ? fields["request"] : fields;
    auto complain = [&](const std::string& what) { m_complaints.Add(request.command + ": " + what); };
    Json header = body.is_object() ? body.value("header", Json()) : Json();
    Json command = body.is_object() ? body.value("request", Json()) : Json();
    if (!header.is_object() || !command.is_object()) return complain("no JSON body");
    for (const char* key : kHeaderKeys) {
        if (!header.contains(key)) complain(std::string("header without ") + key);
    }
    if (!header.value("vs", Json()).is_string()) complain("client version that is no text");
    // Compared as JSON, so an absent number or the text "7" for 7 counts as different too.
    if (header.value("sn", Json()) != request.seq)
        complain("sequence number differs between message and header");
    if (request.Header("command") != request.command ||
        AsText(command.value("cmd", Json())) != request.command)
        complain("command differs between message and body");
    if (!command.contains("param")) complain("no parameters");
    if (!request.http && request.Field("win_event") != "off") complain("window events not off");
}

Answer GameServer::Decide(const GameRequest& request) {
    Respond respond;
    {
        std::lock_guard lock(m_mutex);
        // Rules for the command itself come before those for "*", which are looked at only if none
        // of the first fits.
        for (std::string_view command : {std::string_view(request.command), std::string_view("*")}) {
            auto rules = m_rules.find(command);
            if (rules == m_rules.end() || respond) continue;
            for (Rule& rule : rules->second) {
                // A rule with times 0 is used up but stays in the list. One without conditions
                // fits each request for its command.
                bool fits = rule.times != 0 &&
                            std::all_of(rule.when.begin(), rule.when.end(), [&](const auto& member) {
                                return request.Param(member.first) == member.second;
                            });
                if (!fits) continue;
                if (rule.times > 0) --rule.times;
                respond = rule.respond;
                break;
            }
        }
    }
    // Called without the lock, on a copy of the function, so a function given to SetAnswer may
    // itself call methods that lock m_mutex, such as SetAnswer or Push.
    Answer answer = respond ? respond(request) : Builtin(request);
    // Added to a successful init whether a rule or Builtin answered it, behind the answer's own
    // tables. The login time is set by the first one and kept, and messages carry it from then on.
    if (request.command == "init" && answer.return_code == 0) {
        std::lock_guard lock(m_mutex);
        if (m_login_time == 0) m_login_time = std::time(nullptr);
        answer.tables.insert(answer.tables.end(), m_start_tables.begin(), m_start_tables.end());
    }
    if (request.command == "operate_log" && answer.return_code == 0 && m_options.logs != nullptr)
        m_options.logs->AddOperation(request.Param("content"));
    return answer;
}

// What every game server can do without being told.
Answer GameServer::Builtin(const GameRequest& request) {
    static const std::set<std::string, std::less<>> kPlain = {
        "init",      "heart_beat",   "heart_beat_push", "ping_network",
        "login_get", "guide_finish", "operate_log",     "forget_passwd"};
    Answer answer;
    if (request.command == "gem_recharge" || request.command == "operate_gem_recharge") {
        answer = m_shop.Recharge(request);
    } else if (request.command == "get_goods") {
        answer = m_shop.Goods();
    } else if (request.command == "login") {
        // The same key0 gives the same rid while the server runs, from R0 to R999999.
        std::string rid = "R" + std::to_string(std::hash<std::string>{}(request.Param("key0")) % 1'000'000);
        answer.tables.push_back({"account_user_node", Json{{"rid", rid}}.dump()});
    } else if (kPlain.count(request.command) == 0) {
        answer.return_code = kUnknownCommand;
        answer.error = "unknown command " + request.command;
    }
    return answer;
}

std::string GameServer::Message(const Answer& answer, uint32_t seq, double began) {
    auto now =
        std::chrono::system_clock::now().time_since_epoch() + std::chrono::duration<double>(m_clock_ahead);
    auto microseconds = std::chrono::duration_cast<std::chrono::microseconds>(now).count();
    // Grows for ever, over restarts of the server too.
    m_packet_seq = std::max(m_packet_seq + 1, microseconds / 1000);
    wire::Response message;
    message.set_service_type(answer.service_type);
    message.set_ret_code(answer.return_code);
    message.set_seq(seq);
    message.set_svr_seq(++m_answers_sent);
    message.set_game_time(static_cast<uint32_t>(microseconds / 1'000'000));
    message.set_cost_time(static_cast<uint32_t>((Now() - began) * 1000));
    message.set_uid(answer.uid.value_or(m_uid));
    message.set_sid(answer.sid.value_or(m_sid));
    for (const Table& table : answer.tables) {
        wire::Table* added = message.add_table_dom_data();
        added->set_table_name(table.name);
        added->set_dom_data(table.data);
        if (table.type != 0) added->set_data_type(table.type);
    }
    if (!answer.error.empty()) message.set_err_msg(answer.error);
    message.set_game_time_us(microseconds);
    message.set_packet_seq(answer.packet_seq.value_or(m_packet_seq));
    if (m_login_time != 0) message.set_login_time(m_login_time);
    message.set_service_node_type(1);
    return message.SerializeAsString();
}

// Splits a long answer into several messages, since only short ones can be compressed.
void GameServer::AddMessages(const Answer& answer, uint32_t seq, double began,
                             std::vector<std::string>& messages) {
    constexpr size_t kAround = 1000;  // room for the message's other fields
    Answer part = answer;
    part.tables.clear();
    size_t size = kAround;
    for (const Table& table : answer.tables) {
        // After a table "a" of 300'000 bytes the size is 301'021, so one of 250'000 would pass
        // 500'000 and starts a new message. A single table above the limit is not cut: it travels
        // alone and uncompressed.
        if (!part.tables.empty() && size + table.data.size() > kMaxUnpacked) {
            messages.push_back(Message(part, seq, began));
            part.tables.clear();
            size = kAround;
        }
        part.tables.push_back(table);
        size += table.data.size() + table.name.size() + 20;
    }
    // Sent even without tables, so each answer gives at least one message with its return code.
    messages.push_back(Message(part, seq, began));
}

void GameServer::Send(Channel& channel, const Answer& answer, uint32_t seq, double began) {
    Fault fault = answer.fault;
    // A fault of the answer's own goes first and does not use up one set by SetFault.
    if (fault == Fault::None && m_fault_times != 0) {
        fault = m_fault;
        if (m_fault_times > 0) --m_fault_times;
    }
    std::vector<std::string> messages;
    if (fault == Fault::Garbled) {
        messages.emplace_back(40, '\xFF');
    } else {
        AddMessages(answer, seq, began, messages);
        // Further answers share the frame, and so the delay and fault, of the first.
        for (const Answer& further : answer.further)
            AddMessages(further, seq, began, messages);
    }
    std::string frame = MakeFrame(messages, m_key.Value(), m_options.compress_above);
    if (frame.size() > kMaxFrame) {
        const std::string complaint = "an answer of " + std::to_string(frame.size()) +
                                      " bytes, and a frame holds " + std::to_string(kMaxFrame);
        m_complaints.Add(complaint);
        std::cerr << complaint << std::endl;
        // Nobody waits for a push, so it is dropped. A request gets a short refusal of the same
        // service type instead, as its client would otherwise wait for an answer that never comes.
        if (answer.service_type == kPush) return;
        Answer refusal;
        refusal.return_code = kTooLong;
        refusal.error = complaint;
        refusal.service_type = answer.service_type;
        frame = MakeFrame({Message(refusal, seq, began)}, m_key.Value(), m_options.compress_above);
    }
    channel.Send(std::move(frame), answer.delay, fault);
}

HttpReply GameServer::ServeHttp(const HttpRequest& http) {
    // Takes all behind the first "=", so "data=%7B%7D" gives "{}". Without one, npos + 1 wraps to
    // 0 and the whole query is used.
    std::string body = PercentDecode(http.query.substr(http.query.find('=') + 1));
    Json json = Json::parse(body, nullptr, false);
    if (http.method != "GET" || !json.is_object()) {
        m_complaints.Add("HTTP request without a JSON query");
        return {400};
    }
    // Wrapped in "request" as a socket message is, so Header, Param and CheckBody find the same
    // shape in both.
    GameRequest request{http.connection, true, Now(), 0, 0, "", Json{{"request", json}}.dump()};
    request.command = Member(body, {"request", "cmd"});
    // Header gives text for a number and for a string alike; an absent or unreadable one becomes
    // 0.
    request.seq = static_cast<uint32_t>(std::strtoul(request.Header("sn").c_str(), nullptr, 10));
    CheckBody(request);
    m_requests.Add(request);
    Answer answer = Decide(request);

    std::string inner;
    // The tables are records inside a record: joined, they form the data of one named after the
    // command.
    for (const Table& table : answer.tables)
        inner += Record(table.name, table.data);
    Json header = {{"ret_code", answer.return_code}, {"ret_time_s", std::time(nullptr)}};
    HttpReply reply;
    // The client looks for the header's brace behind the first byte only.
    reply.body = "\n" + header.dump();
    if (m_options.encipher_http && inner.size() < kMaxEnciphered) {
        reply.body += Record(request.command, game::crypt_compress::Encipher(inner), true);
    } else {
        reply.body += Record(request.command, inner);
    }
    reply.fault.delay = answer.delay;
    switch (answer.fault) {
        case Fault::None:
            break;
        case Fault::Drop:
            reply.fault.silent = true;
            break;
        case Fault::SingleBytes:
            reply.fault.bytes_per_second = 2000;
            break;
        case Fault::Rubbish:
            reply.fault.rubbish = true;
            break;
        // HTTP itself stays correct here; just the body is replaced by bytes that mean nothing.
        case Fault::Garbled:
            reply.body = std::string(64, '\xFF');
            break;
        case Fault::CloseInMiddle:
            // A body of 301 bytes is cut after 150.
            reply.fault.close_after = static_cast<long>(reply.body.size() / 2);
            break;
        case Fault::Close:
            reply.fault.close_after = 0;
            break;
    }
    return reply;
}

}  // namespace standin
