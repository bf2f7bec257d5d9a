// What arrives: replies, pushes and the tables they carry.
#include <cmath>

#include "core/bus/bin_database.h"
#include "core/bus/msg_manager.h"
#include "core/json/json.h"
#include "core/logs/debuger.h"
#include "core/settings/util_user_data.h"
#include "net/net_socket_protocol.h"
#include "net/package_protocol.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"

namespace game {
namespace {

using client_netio_protocol::ClientResponse;

// Keeps the last 14 decimal digits of a packet sequence: 500'000'000'000'042 becomes 42.
constexpr int64_t kSequenceModulus = 100'000'000'000'000;
constexpr int kBinaryJson = 0;  // the kind of table that the packet sequence orders

bool Is(const ClientResponse& response, PackageType type) {
    return response.service_type() == static_cast<int>(type);
}

void StoreTables(const ResponseList& responses, std::vector<std::string>& names) {
    for (const ClientResponse& response : responses) {
        for (const auto& table : response.table_dom_data()) {
            int64_t sequence =
                table.data_type() == kBinaryJson ? response.packet_seq() % kSequenceModulus : 0;
            BinDatabase::AddTable(table.table_name(), 0, table.dom_data(), sequence,
                                  response.service_node_type());
            names.push_back(table.table_name());
        }
    }
}

// The first command or login response supplies both ids and ends the search, so later ones in the
// same packet have no say.
void TakeIds(const ResponseList& responses) {
    for (const ClientResponse& response : responses) {
        if (!Is(response, PackageType::CLIENT__COMMAND_RSP) && !Is(response, PackageType::CLIENT__LOGIN_RSP))
            continue;
        BinDatabase::SetUserId(static_cast<int>(response.uid()));
        BinDatabase::SetServerId(response.sid());
        return;
    }
}

}  // namespace

void NetSocketProtocol::OnReceived(NetPacket& packet) {
    std::optional<Package> package = PackageProtocol::decode(packet.Data());
    // A frame that holds only a header decodes to a package without responses. Turning it away
    // here is what lets ReceivePkgCallback and TakeReply call front().
    if (!package || package->m_response_list.empty()) return Debuger::LogError("解密数据包失败！！！");
    // A connection alone does not count as an answer, only a packet that decodes and holds a
    // response. Server selection then starts from its first turn again.
    m_silent_starts = m_silent_lines = 0;
    ReceivePkgCallback(std::move(*package));
}

// The first response decides for the whole packet. A push is stored and announced at once, a
// refresh notice leads to a new request, and anything else counts as a reply, which waits in its
// request for HandleReceivePkg.
void NetSocketProtocol::ReceivePkgCallback(Package package) {
    ResponseList& responses = package.m_response_list;
    const ClientResponse& first = responses.front();
    if (Is(first, PackageType::CLIENT__DATA_PUSH_RSP)) {
        std::vector<std::string> names;
        StoreTables(responses, names);
        // Comes after the last table is added and before listeners are told, an order that
        // HandleReceivePkg keeps too.
        BinDatabase::FinishOneNetProtocol();
        std::string text;
        for (const std::string& name : names)
            text += name + ";";
        onReceivePushData.Guarded("NetSocketProtocol.onReceivePushData", text);
    } else if (Is(first, PackageType::CLIENT__ALL_REFRESH_RSP)) {
        RequestRefresh(true);
    } else if (Is(first, PackageType::CLIENT__INC_REFRESH_RSP)) {
        RequestRefresh(false);
    } else {
        TakeReply(std::move(responses));
    }
}

void NetSocketProtocol::RequestRefresh(bool all) {
    JSONObject parameters(JSONObject::Type::OBJECT);
    parameters.AddField("all", all ? 1 : 0);
    parameters.AddField("list", JSONObject(JSONObject::Type::ARRAY));
    parameters.AddField("login_get_type", all ? "svr_push_2015" : "svr_push_2014");
    auto request =
        std::make_shared<NetReq>("login_get", static_cast<int>(PackageType::CLIENT__COMMAND_REQ), 0);
    request->AddJsonParam(parameters.ToString());
    request->m_refresh_type = all ? 1 : 0;
    request->m_can_abandon = !all;
    AddRequest(std::move(request));
}

void NetSocketProtocol::TakeReply(ResponseList responses) {
    const ClientResponse& first = responses.front();
    auto found = m_session_hash.find(static_cast<int>(first.seq()));
    // Too late, or a second answer, or one to an earlier life of a request that waits to be sent again.
    if (found == m_session_hash.end() || found->second->m_status != RequestStatus::SENT) return;
    // A pointer of its own keeps the request, and the command text passed to SyncGameTime, alive
    // when a script ends the request during that call.
    const NetReqPtr request = found->second;
    request->m_err_code = first.ret_code();
    request->m_err_msg = first.err_msg();
    request->m_status = RequestStatus::RECEIVED;
    request->m_time_cost = engine::Time::OutsideSeconds() - request->m_begin_time;
    NetReq::SetLastNetCost(request->m_time_cost);
    if (UtilUserData::LoginTime == 0) UtilUserData::LoginTime = first.login_time();
    const int64_t server_time = first.game_time_us();
    request->m_socket_response_list = std::move(responses);
    // Zero is taken as no time given. Otherwise the server time is paired with the local time of
    // sending, which is now less the round trip: 1,000,000 ms with 0.25 s on the way gives
    // 999,750.
    if (server_time == 0) return;
    // The round trip is measured on the monotonic clock: the wall clock may have been set meanwhile.
    const double on_the_way = engine::Time::OutsideSeconds() - request->m_sent_at;
    // Last, as it tells scripts, which may end the request.
    BinDatabase::SyncGameTime(request->m_command, server_time,
                              engine::Time::UnixMilliseconds() - std::llround(on_the_way * 1000));
}

// Holds back replies that come too early. With a begin time of 100 and a wait time of 0.5, a reply
// that arrives at 100.2 is processed in the first frame at 100.5 or later.
void NetSocketProtocol::HandleCanProcessReq() {
    const double now = engine::Time::OutsideSeconds();
    for (auto& [seq_num, request] : m_session_hash)
        if (now >= request->m_begin_time + request->m_wait_time) request->m_can_process_pkg = true;
}

void NetSocketProtocol::HandleReceivePkg() {
    // Collected first, because callbacks may add or end requests, which would change the map
    // during a loop over it.
    std::vector<NetReqPtr> answered;
    for (const auto& [seq_num, request] : m_session_hash)
        if (request->m_status == RequestStatus::RECEIVED && request->m_can_process_pkg)
            answered.push_back(request);

    // Not so when a callback or listener has ended it meanwhile, perhaps even sent it again.
    auto is_answered = [](const NetReqPtr& request) {
        return IsWaitingForEnd(request) && request->m_status == RequestStatus::RECEIVED;
    };
    std::vector<std::string> names;
    for (const NetReqPtr& request : answered) {
        if (!is_answered(request)) continue;
        // Copied, since it is needed after End, whose listeners may use the request again.
        const int error = request->m_err_code;
        if (error == 0) {
            // Taken out first: the listeners of the tables may use the request again.
            std::optional<ResponseList> responses = std::exchange(request->m_socket_response_list, {});
            if (responses) {
                TakeIds(*responses);
                StoreTables(*responses, names);
            }
            // When a listener has ended the request meanwhile, End must not run a second time. The
            // tables are stored all the same, and their names stay in the list for the events
            // below.
            if (!is_answered(request)) continue;
            request->m_socket_response_list = std::move(responses);
        }
        // A reply with an error code stores no tables but ends here like any other. On success the
        // responses are back in the request by now, where the listeners can read them.
        End(request);
        if (error != 0)
            Debuger::LogWarning("[NetSocketProtocol]error, command:" + request->m_command +
                                ", ret code:" + std::to_string(error) +
                                ", refresh code:0, seq:" + std::to_string(request->m_seq_num));
    }
    if (names.empty()) return;
    BinDatabase::FinishOneNetProtocol();
    onDataTableUpdates.Guarded("NetSocketProtocol.onDataTableUpdates", names);
    // A table called user is broadcast as action_user_update, and twice if two replies brought it,
    // as the names are not made unique.
    for (const std::string& name : names)
        engine::Guarded("data update", [&] {
            MsgManager::Broadcast(MsgHelper::Action("data", "action_" + name + "_update"), engine::Table());
        });
}

}  // namespace game
