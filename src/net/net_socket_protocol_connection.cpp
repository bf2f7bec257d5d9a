// Connecting, heartbeats and reconnection of the request layer.
#include "core/bus/msg_manager.h"
#include "core/logs/log_manager.h"
#include "core/settings/const.h"
#include "core/settings/device_identity.h"
#include "net/monitor_entry.h"
#include "net/net_selection.h"
#include "net/net_socket_protocol.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"

namespace game {
namespace {

// The name ties three places together: Reconnect plans the main connection under it, Connect
// cancels that plan and IsConnecting asks for it.
constexpr const char* kPlannedMain = "main";

template <class Heartbeat>
std::unique_ptr<Heartbeat> NewHeartbeat(bool running) {
    auto heartbeat = std::make_unique<Heartbeat>();
    heartbeat->Init(NetSocketHeartbeat::kInterval);
    heartbeat->CanSend = running;
    return heartbeat;
}

void ReportStatus(NetSocketHeartbeat* heartbeat, NetSocketProtocol::NetStatus status, const char* key) {
    // A new connection sends its first heartbeat at once.
    if (heartbeat && status == NetSocketProtocol::NetStatus::Connected)
        heartbeat->UpdateLastSendTime(NetSocketHeartbeat::kNever);
    MsgManager::BroadcastToLua(key, std::to_string(static_cast<int>(status)));
}

}  // namespace

void NetSocketProtocol::ChooseFirstServer(std::string& host, int& port) {
    // With selection open, the count before its increment decides: 0 asks for the selected line, 1
    // takes the configured server, 2 asks for the line again. OnReceived sets it back to 0. With
    // selection closed the count is not touched.
    const bool is_configured = !Const::NET_SELECTION_OPEN || m_silent_starts++ % 2 == 1;
    if (!is_configured) NetSelectionMgr::GetServerEndPoint(host, port);
    if (!is_configured && !host.empty() && port != 0) return;
    host = Const::s_init_host;
    port = Const::s_init_port;
}

void NetSocketProtocol::ConnectChannel(NetChannel channel, const std::string& host, int port) {
    if (!m_netClient.Connect(channel, host, port)) return;
    // Requests to the previous server will never be answered.
    SetReqTimeOutWhere([channel](const NetReq& request) {
        // Requests that still wait in a queue do not match, as the old server never got them, and
        // neither do those of the other channel.
        return request.m_status == RequestStatus::SENT && ChannelOf(request) == channel;
    });
}

void NetSocketProtocol::Connect(const std::string& host, int port) {
    m_given_up = false;
    m_main_heartbeat.reset();
    // With an empty host or a port of 0 a planned reconnection stays in place.
    if (!host.empty() && port > 0) m_netClient.CancelWait(kPlannedMain);
    ConnectChannel(Main, host, port);
}

void NetSocketProtocol::Connect(bool with_heartbeat, const std::string& host, int port) {
    Connect(host, port);
    // Must follow the call above, which discards the main heartbeat.
    if (with_heartbeat) m_main_heartbeat = NewHeartbeat<NetSocketHeartbeat>(false);
}

void NetSocketProtocol::InitPush() {
    std::string host;
    int port;
    m_netClient.GetHostAndPort(Main, host, port);
    m_push_heartbeat.reset();
    ConnectChannel(Push, host, port);
}

void NetSocketProtocol::HeartBeatStart() {
    m_push_heartbeat = NewHeartbeat<NetSocketPushHeartbeat>(true);
    m_main_heartbeat = NewHeartbeat<NetSocketHeartbeat>(true);
}

bool NetSocketProtocol::IsConnected() {
    return m_netClient.IsConnected(Main);
}

bool NetSocketProtocol::IsConnecting() {
    return m_netClient.IsInUse(Main) || m_netClient.IsWaiting(kPlannedMain);
}

void NetSocketProtocol::Disconnect() {
    // Stops a Reconnect further up the stack when one of its callbacks calls this: it looks at the
    // flag before it plans new connections.
    m_given_up = true;
    m_netClient.DisconnectAll();
    TrackNetwork("all", "[NET_TRACK]: Call DisconnectAll() without reconnect");
}

void NetSocketProtocol::OnConnected(int channel) {
    if (channel == Push) NetStatusChangeCallbackPush(NetStatus::Connected);
    if (channel == Main) NetStatusChangeCallback(NetStatus::Connected);
}

// The status goes out first, so scripts hear of the loss before Reconnect times out requests.
// Losing the push channel alone takes the same path.
void NetSocketProtocol::OnDisconnected(int channel) {
    if (channel == Push) NetStatusChangeCallbackPush(NetStatus::Disconnected);
    if (channel == Main) NetStatusChangeCallback(NetStatus::Disconnected);
    TrackNetwork(std::to_string(channel),
                 "[NET_TRACK]: OnDisconnected(" + std::to_string(channel) + "), trigger reconnect");
    Reconnect();
}

void NetSocketProtocol::NetStatusChangeCallback(NetStatus status) {
    ReportStatus(m_main_heartbeat.get(), status, "net:action_net_status_update");
}

void NetSocketProtocol::NetStatusChangeCallbackPush(NetStatus status) {
    ReportStatus(m_push_heartbeat.get(), status, "net:action_net_push_status_update");
}

void NetSocketProtocol::Reconnect() {
    // Cleared even in a nested call, so a callback that disconnects and then asks to reconnect is
    // heard: the outer call finds the flag clear and goes on.
    m_given_up = false;
    if (m_reconnecting) return;  // asked for by a callback of what follows
    m_reconnecting = true;
    // What the server has answered is answered, also on the channel that still works.
    m_netClient.DeliverReceived();
    m_netClient.DisconnectAll();
    // The delivery above has marked answered requests as RECEIVED, which sets them apart from
    // those still without a reply.
    SetAllReqTimeOut(false);
    m_reconnecting = false;
    if (m_given_up) return;  // by a callback, when the player was logged out, say

    const double start = engine::Time::OutsideSeconds();
    // While no network is reported the main connection holds back, but only until 3 seconds after
    // start. A wrong report can delay the attempt, not prevent it.
    auto can_connect = [start] {
        return engine::Device::Facts()->reachability != engine::Reachability::None ||
               engine::Time::OutsideSeconds() >= start + cAutoReconnectInterval;
    };
    // The server is picked when the wait ends, so a plan that is cancelled uses up no turn in
    // TrySelectBetterHostAndPort. The client is called directly because Connect of this class
    // would discard the main heartbeat.
    auto connect_main = [] {
        std::string host;
        int port;
        if (!TrySelectBetterHostAndPort(host, port)) m_netClient.GetHostAndPort(Main, host, port);
        m_netClient.Connect(Main, host, port);
    };
    auto connect_push = [] {
        std::string host;
        int port;
        m_netClient.GetHostAndPort(Main, host, port);
        m_netClient.Connect(Push, host, port);
    };
    // A callback may have chosen another server, which the other channel then follows.
    if (!m_netClient.IsInUse(Main)) m_netClient.WaitUntil(0.2, can_connect, connect_main, kPlannedMain);
    m_netClient.WaitUntil(
        0.5, [] { return m_netClient.IsConnected(Main); }, connect_push, "push");
}

bool NetSocketProtocol::TrySelectBetterHostAndPort(std::string& host, int& port) {
    // The number of lines sets the length of a round. With 3 lines, counts 0, 1 and 2 take the
    // next line, 3 takes the configured server and 4 a line again.
    const size_t lines = NetSelectionMgr::GetNetSelectionResultList().size();
    if (!Const::NET_SELECTION_OPEN || lines == 0) return false;
    // What was saved may be all wrong: the lines of a server that is gone, or of somebody else's.
    if (m_silent_lines++ % (lines + 1) == lines) {
        host = Const::s_init_host;
        port = Const::s_init_port;
    } else {
        NetSelectionMgr::GetNextEndPoint(host, port);
    }
    // Host and port may be overwritten by now, so after false the caller has to fill in both
    // again, as Reconnect does.
    if (host.empty() || port <= 0) return false;
    LogManager::CBLog(CB_LOG_TYPE::OTHER,
                      "choose host: " + host + " port: " + std::to_string(port) +
                          " region name: " + ZRCountryCode::GetCountryCode().value_or(""),
                      {}, true, true);
    return true;
}

}  // namespace game
