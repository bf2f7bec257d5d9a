/*
 * Carries out HTTP exchanges as steps spread over frames and turns each reply into named tables.
 * Packages wait in a session-wide queue until the helper's Update takes the next one and runs
 * SendRequest, which polls the exchange, has ParseData read the reply and passes the package to
 * the receive callback through Finish. Queue, callback and helper share one state object, so Init
 * has to attach the helper before queued packages can start. Independently of the queue, the
 * helper looks up the client's address and stores it once it has proved to be one.
 */
#include "net/net_http.h"

#include <arpa/inet.h>

#include <array>
#include <deque>
#include <optional>
#include <unordered_map>

#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/bus/session.h"
#include "core/files/external_lib.h"
#include "core/json/json.h"
#include "core/logs/debuger.h"
#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "core/settings/util_user_data.h"
#include "net/table_records.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "platform/system/url_text.h"
#include "platform/system/web_request.h"

namespace game {
namespace {

constexpr double kAddressInterval = 300;
constexpr double kAddressTimeOut = 5;
// 64 * 1,048,576 = 67,108,864, passed to the web request as its limit on the answer.
constexpr size_t kLongestReply = 64 << 20;  // all tables of a player

struct State {
    std::deque<NetHttp::PackagePtr> waiting;
    NetHttp::ReceiveCallback receive;
    engine::Ref<NetHttpHelper> helper;
};

SessionPart<State> s_state;

// The body travels as a query, since the server answers GET requests only.
std::string AddressOf(const NetReq& request) {
    const std::string& host = request.m_host;
    // Without one of these two lower-case prefixes the address is empty, which SendRequest turns
    // into a network error without starting an exchange.
    if (!host.starts_with("http://") && !host.starts_with("https://")) return {};
    const size_t question = host.find('?');
    // Chooses the joint before "request=": a host ending in "/a" gets "?", one ending in "/a?x=1"
    // gets "&", and one ending in "/a?" or "/a?x=1&" gets nothing, as its separator is already
    // there.
    const bool is_open = question != std::string::npos && (host.back() == '?' || host.back() == '&');
    std::string url = host + (is_open ? "" : question == std::string::npos ? "?" : "&") + "request=";
    for (const char c : engine::EscapeForm(request.ToJson())) {
        if (c == '+')
            url += "%20";  // read as a blank by every server
        else
            url += c;
    }
    return url;
}

void LogFailure(const std::string& what, const std::string& error, bool is_time_out) {
    Debuger::LogError(std::to_string(engine::Time::RealSinceStart()) + ":[Net error]: " + what +
                      " , err= " + error + " , time_out= " + (is_time_out ? "True" : "False"));
}

std::string NameOfDataError(int32_t error) {
    constexpr const char* kNames[] = {"PARAM_NULL",  "PARSE_NULL",  "HEADER_NULL",
                                      "NO_RET_CODE", "NO_RET_TIME", "NO_DATD"};
    // Maps -1 to 0, -2 to 1 and so on, so -3 gives HEADER_NULL. The unsigned cast turns numbers
    // from 0 upwards into huge indices, so one comparison rejects both sides: -7 becomes 6, lies
    // past the end and is written as "-7".
    const auto index = static_cast<uint32_t>(-1 - error);
    return index < std::size(kNames) ? kNames[index] : std::to_string(error);
}

// The first object without another inside, where its brace is not the very first byte. `end` is behind it.
std::string_view FindHeader(std::string_view reply, size_t& end) {
    // In x{"a":1}rest the first closing brace is at 7 and the last opening one before it at 1, so
    // the header is {"a":1} and `end` becomes 8. On failure `end` keeps the caller's value.
    const size_t close = reply.find('}');
    if (close == std::string_view::npos) return {};
    const size_t open = reply.rfind('{', close);
    if (open == std::string_view::npos || open == 0) return {};
    end = close + 1;
    return reply.substr(open, end - open);
}

// Keeps the order in which names first came and the content that came last.
template <class T>
class Latest {
  public:
    void Put(std::string_view name, T item) {
        // The size is the index a new name will get; for a known name try_emplace leaves the old
        // index alone. Putting A, B and then A again gives two items, the second A in first place.
        const auto [place, is_new] = m_places.try_emplace(std::string(name), m_items.size());
        if (is_new)
            m_items.push_back(std::move(item));
        else
            m_items[place->second] = std::move(item);
    }
    std::vector<T>& Items() { return m_items; }

  private:
    std::vector<T> m_items;
    std::unordered_map<std::string, size_t> m_places;
};

// The plain content, in a buffer that the next call reuses. None when it cannot be deciphered.
std::optional<std::string_view> Decipher(std::string_view data, int32_t& result) {
    // Shared by all calls, so a returned view holds only until the next one. ParseData copies the
    // tables out before it deciphers another record.
    static std::array<char, NetHttp::RESPONSE_LENGTH> s_data_bytes;
    const auto length = static_cast<int32_t>(std::min<size_t>(data.size(), INT32_MAX));
    result = ExternalLib::DecryptContent(data.data(), length, s_data_bytes.data(), NetHttp::RESPONSE_LENGTH,
                                         nullptr, 0, false);
    // A negative result is the failure code; it stays in `result` so that the caller can report
    // it.
    if (result < 0) return std::nullopt;
    // A build without ciphers copies and gives no length.
    return std::string_view(s_data_bytes.data(),
                            Const::WITH_ENCRYPT ? static_cast<size_t>(result) : data.size());
}

}  // namespace

HttpPackage::HttpPackage(const NetReq& request)
    : m_seq(request.m_seq_num),
      m_command(request.m_command),
      m_url(AddressOf(request)),
      m_time_out(request.m_time_out) {}

void NetHttp::Init() {
    // Without a manager object the helper stays unset, which is why ClearPackage checks it before
    // use.
    if (engine::SceneObject* helper = Manager::GetManagerObj())
        s_state->helper = helper->GetOrAdd<NetHttpHelper>();
}

void NetHttp::SetPackageReceiveCallback(ReceiveCallback callback) {
    s_state->receive = std::move(callback);
}

void NetHttp::AddPackage(PackagePtr package) {
    s_state->waiting.push_back(std::move(package));
}

void NetHttp::ClearPackage() {
    // Packages still waiting here are discarded without reaching Finish, so the receive callback
    // never hears of them.
    s_state->waiting.clear();
    if (NetHttpHelper* helper = s_state->helper.Get()) helper->StopAllSteps();
}

NetHttp::PackagePtr NetHttp::NextPackage() {
    if (s_state->waiting.empty()) return nullptr;
    PackagePtr package = std::move(s_state->waiting.front());
    s_state->waiting.pop_front();
    return package;
}

void NetHttp::Finish(HttpPackage& package) {
    // The cost is recorded for failed exchanges too, and even when no callback is set.
    NetReq::SetLastNetCost(package.m_time_cost);
    if (s_state->receive) s_state->receive(package.m_seq, package);
}

// Reads the reply in layers: a JSON header, then outer records, each of which holds the tables
// themselves. Tables reach the package only at the very end, so an early return leaves its list as
// it was.
int32_t NetHttp::ParseData(std::string_view reply, HttpPackage& package) {
    const auto error = [](DATA_ERROR kind) { return static_cast<int32_t>(kind); };
    if (reply.empty()) return error(DATA_ERROR::PARSE_NULL);
    size_t records = 0;
    const std::string_view head = FindHeader(reply, records);
    const JSONObject header = JSONObject(head, false);
    if (head.empty() || !JSONObject::IsValid(header)) return error(DATA_ERROR::HEADER_NULL);
    if (!header["ret_code"].IsNumber()) return error(DATA_ERROR::NO_RET_CODE);
    const auto ret_code = static_cast<int32_t>(header.GetLong("ret_code"));
    // An error code ends the parsing unless refresh_code is 1. With ret_code 5 and refresh_code 1
    // the tables are read and 5 is still returned; without it 5 is returned at once.
    if (ret_code != 0 && header.GetLong("refresh_code") != 1) return ret_code;
    if (!header.HasField("ret_time_s")) return error(DATA_ERROR::NO_RET_TIME);

    Latest<TableRecord> outer;
    // Only what follows the header is split; the last argument is the offset at which that part
    // begins in the reply.
    const SPLIT_ERROR split = StringSplit(
        reply.substr(records), [&](const TableRecord& record) { outer.Put(record.m_table_name, record); },
        records);
    // A broken outer layer rejects the whole reply, unlike a broken record further down, which is
    // logged and passed over.
    if (split != SPLIT_ERROR::NORMAL) {
        Debuger::LogError("string split failed: " + std::string(NameOf(split)));
        return error(DATA_ERROR::PARSE_NULL);
    }

    // Shared by all outer records, so a table name that appears in two of them ends up once, with
    // the later content.
    Latest<NetReq::TableDataNode> tables;
    for (const TableRecord& record : outer.Items()) {
        const std::string name(record.m_table_name);
        std::string_view data = record.m_byte_data;
        if (record.m_en_flag == 1) {
            int32_t result = 0;
            const std::optional<std::string_view> plain = Decipher(data, result);
            if (!plain) {
                Debuger::LogError("decrypt failed: [" + name + "]  " + std::to_string(result));
                // A nonzero ret_code gets this far only with refresh_code 1, so the entry can
                // derive that field from ret_code. The other records are still read.
                MsgManager::Broadcast(
                    "system:action_send_operate_log",
                    engine::Table{{"log_content",
                                   "[decrypt content error], code:" + std::to_string(ret_code) +
                                       ", refresh_code:" + (ret_code != 0 ? "1" : "0") +
                                       ", seq:" + std::to_string(package.m_seq) + ", data_len:" +
                                       std::to_string(data.size()) + ", ret:" + std::to_string(result)}});
                continue;
            }
            data = *plain;
        }
        const SPLIT_ERROR inner = StringSplit(data, [&](const TableRecord& table) {
            // The copies are necessary: `data` may lie in Decipher's buffer, which the next
            // enciphered record overwrites.
            tables.Put(table.m_table_name, {std::string(table.m_table_name), std::string(table.m_byte_data)});
        });
        if (inner != SPLIT_ERROR::NORMAL)
            Debuger::LogError("DataManager string split failed: [" + name + "]  " +
                              std::string(NameOf(inner)));
    }
    package.m_data_list = std::move(tables.Items());
    return ret_code;
}

void NetHttpHelper::Started() {
    CallLater(
        "StartGetIp", 0, [this] { Run(SendUrlReq()); }, kAddressInterval);
}

void NetHttpHelper::Update() {
    if (NetHttp::PackagePtr package = NetHttp::NextPackage()) Run(SendRequest(std::move(package)));
}

// Takes shared ownership, so the package outlives the queue and the protocol's maps while the step
// is suspended. Success, time-out and error alike run on to Finish at the end.
engine::Step NetHttpHelper::SendRequest(std::shared_ptr<HttpPackage> package) {
    const double start = engine::Time::OutsideSeconds();
    if (package->m_url.empty()) {
        Debuger::LogError("[Net error]: request_url null or empty");
        package->m_error = "request url empty.";
        package->m_ret_code = NetReq::kNetError;
    } else {
        package->m_exchange = std::make_shared<engine::WebRequest>(
            engine::HttpRequest{.url = package->m_url, .longest_answer = kLongestReply});
        // The exchange belongs to the package rather than to this step, so that
        // NetHttpProtocol::HasAnswerToTake can ask it whether the answer is there.
        const engine::WebRequest& request = *package->m_exchange;
        while (!request.IsDone() && !package->m_is_time_out) {
            const double cost = engine::Time::OutsideSeconds() - start;
            // Looked at once a frame, so the limit can be overrun by up to a frame. Once the flag
            // is set the exchange counts as failed, even if the answer arrives during the last
            // wait.
            if (cost > package->m_time_out) {
                Debuger::LogError("async request time out, cost: " + std::to_string(cost));
                package->m_is_time_out = true;
            }
            co_await engine::NextFrame{};
        }
        const std::optional<std::string> error = request.Error();
        // A pure time-out leaves m_error empty; NetReq::SetIsDone later supplies a text for a
        // network error without one.
        if (error || package->m_is_time_out) {
            package->m_error = error.value_or("");
            package->m_ret_code = NetReq::kNetError;
            LogFailure(package->m_command + ":" + std::to_string(package->m_seq), package->m_error,
                       package->m_is_time_out);
        } else {
            package->m_ret_code = NetHttp::ParseData(request.Bytes(), *package);
            // Negative results become one common network error and keep their name as text: -3
            // turns into kNetError with "HEADER_NULL". Zero and positive codes from the server
            // pass through unchanged.
            if (package->m_ret_code < 0) {
                package->m_error = NameOfDataError(package->m_ret_code);
                package->m_ret_code = NetReq::kNetError;
                Debuger::LogError("parse http data error:" + package->m_error);
            }
        }
    }
    package->m_time_cost = engine::Time::OutsideSeconds() - start;
    // The time cost has to be set before this, as Finish hands it on.
    NetHttp::Finish(*package);
}

// Any failure leaves the address found earlier in place.
engine::Step NetHttpHelper::SendUrlReq() {
    const std::string url = Const::Setting(setting::kGetIpUrl);
    const double start = engine::Time::OutsideSeconds();
    engine::WebRequest request(url);
    bool is_time_out = false;
    while (!request.IsDone() && !is_time_out) {
        const double cost = engine::Time::OutsideSeconds() - start;
        is_time_out = cost > kAddressTimeOut;
        if (is_time_out) Debuger::LogError(" request get url time out, cost: " + std::to_string(cost));
        co_await engine::NextFrame{};
    }
    if (is_time_out || request.Error()) {
        LogFailure(url, request.Error().value_or(""), is_time_out);
        co_return;
    }
    const std::string ip = JSONObject(request.Bytes(), false).GetString("ip");
    // Sized for the longer IPv6 form, 16 bytes, so that either attempt fits. The bytes themselves
    // go unused; only whether inet_pton accepts the text matters.
    std::array<unsigned char, sizeof(in6_addr)> address;
    // It goes into the header of every request: nothing but an address will do.
    if (inet_pton(AF_INET, ip.c_str(), address.data()) == 1 ||
        inet_pton(AF_INET6, ip.c_str(), address.data()) == 1)
        UtilUserData::ip = ip;
}

}  // namespace game
