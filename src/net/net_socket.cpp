/*
 * Moves packages between callers and one TCP connection in two layers. The lower layer encodes,
 * decodes and queues packages and records the state of the connection; the upper one polls that
 * state in OnUpdate, reports changes and decides when and where to connect again. A package goes
 * from AddPackage through m_send_dic to the lower send list and is written by a later Update once
 * connected. OnUpdate does nothing until Connect or Reconnect has run, since Start sets
 * m_can_update.
 */
#include "net/net_socket.h"

#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "core/settings/device_identity.h"
#include "core/settings/util_user_data.h"
#include "net/monitor_entry.h"
#include "net/net_selection.h"
#include "net/udp_sender.h"
#include "platform/system/clock.h"

namespace game {
namespace {

const char* NameOf(SocketStatus status) {
    constexpr const char* kNames[] = {"Closed", "Connecting", "Connected", "Error"};
    return kNames[static_cast<size_t>(status)];
}

}  // namespace

AsynchronousClient::AsynchronousClient(const std::string& tag) : m_tag(tag + "[AsynchronousClient]") {
    // The callbacks capture this, so the object must keep its address while the connection lives.
    // A lost connection counts as Error rather than Closed, which with automatic reconnection
    // makes NetSocket go on to the next line.
    m_connection.onConnected = [this](TCPConnection&) { NetWorkChanged(SocketStatus::Connected); };
    m_connection.onDisconnected = [this](TCPConnection&) { NetWorkChanged(SocketStatus::Error); };
    m_connection.onReceived = [this](TCPConnection&, NetPacket& packet) {
        if (std::optional<Package> package = PackageProtocol::decode(packet.Data()))
            m_receive_pack_list.push_back(std::move(*package));
        else
            Debuger::Log(m_tag + "m_is_invalid_pkg!!!");
    };
}

void AsynchronousClient::Init(const std::string& host, int port) {
    m_host = host;
    m_port = port;
    m_connection.Disconnect();
    // Set after Disconnect, so that a state reported by onDisconnected during that call doesn't
    // remain.
    m_socket_status = SocketStatus::Closed;
}

void AsynchronousClient::Reconnect() {
    Debuger::Log(m_tag + "Reconnect!!!");
    Disconnect();
    m_connect_b_time = engine::Time::UnixMilliseconds();
    NetWorkChanged(m_connection.Connect(m_host, m_port) ? SocketStatus::Connecting : SocketStatus::Error);
}

void AsynchronousClient::Disconnect() {
    ClearAllPackage();
    m_connection.Disconnect();
    m_socket_status = SocketStatus::Closed;
}

void AsynchronousClient::NetWorkChanged(SocketStatus status) {
    Debuger::Log(m_tag + "NetWorkChanged status!" + NameOf(status));
    m_socket_status = status;
}

void AsynchronousClient::Update() {
    m_connection.Update();
    // Packages wait here until the connection stands. The pop sits in the loop header, so continue
    // also removes a package that cannot be encoded, instead of trying it again for ever.
    for (; m_connection.IsConnected() && !m_send_pack_list.empty(); m_send_pack_list.pop_front()) {
        const auto frame = PackageProtocol::encode(m_send_pack_list.front());
        if (!frame) continue;
        NetPacketPtr packet = m_connection.NewPacket();
        packet->WriteBytes(*frame);
        m_connection.Send(std::move(packet));
    }
}

std::optional<Package> AsynchronousClient::PopReceivePackage() {
    if (m_receive_pack_list.empty()) return std::nullopt;
    std::optional<Package> package = std::move(m_receive_pack_list.front());
    m_receive_pack_list.pop_front();
    return package;
}

void AsynchronousClient::ClearAllPackage() {
    m_send_pack_list.clear();
    m_receive_pack_list.clear();
}

NetSocket::NetSocket(const std::string& tag, NetSocketHeartbeat& heartbeat)
    : m_tag(tag + "[NetSocket]"), m_async_client(tag), m_heartbeat(heartbeat) {}

void NetSocket::Init() {
    m_auto_reconnect = true;
    m_heartbeat.Init(NetSocketHeartbeat::kInterval);
    m_last_reconnect_time = 0;
    m_async_client.Disconnect();
    m_async_client.Init(m_host, m_port);
    m_socket_status = SocketStatus::Closed;
    m_can_update = false;
}

void NetSocket::UnInit() {
    m_async_client.Disconnect();
    m_socket_status = SocketStatus::Closed;
    m_need_reconnect = false;
    m_can_update = false;
}

void NetSocket::Connect(bool with_heartbeat, const std::string& host, int port) {
    // Only a call for the same endpoint while still Connecting is refused. When already Connected,
    // the same call drops the connection and opens it anew.
    if (host == m_host && port == m_port && m_socket_status == SocketStatus::Connecting) {
        Debuger::LogError(m_tag + "No need connect, cur state is: " + NameOf(m_socket_status));
        return;
    }
    if (port != 0 || !host.empty()) {
        m_host = host;
        m_port = port;
    }
    m_heartbeat.CanSend = with_heartbeat;
    m_auto_reconnect = true;
    Start("start connect: ");
}

void NetSocket::Reconnect() {
    Start("start reconnect: ");
}

void NetSocket::Start(const char* what) {
    // Comes before the endpoint is read, so the handler can still change it through
    // SetConnectHostAndPort.
    if (m_connect_event) m_connect_event();
    m_can_update = true;
    m_async_client.Init(m_host, m_port);
    const std::string text = m_tag + what + m_host + ":" + std::to_string(m_port);
    Debuger::Log(text);
    LogManager::CBLog(CB_LOG_TYPE::OTHER, text);
    UDPSender::sendMessage(text);
    ClearPackage();
    // Reconnect leaves the lower layer at Connecting or Error. Both differ from Closed, so the
    // next OnUpdate notices a change and reports it, even when connecting fails at once.
    m_socket_status = SocketStatus::Closed;
    m_async_client.Reconnect();
}

void NetSocket::Disconnect() {
    m_auto_reconnect = false;
    m_async_client.Disconnect();
    NetworkChanged(SocketStatus::Closed);
}

void NetSocket::SetConnectHostAndPort(const std::string& host, int port) {
    if (port == 0 || host.empty()) return;
    m_host = host;
    m_port = port;
}

void NetSocket::OnUpdate() {
    if (!m_can_update) return;
    m_async_client.Update();
    if (m_async_client.Status() != m_socket_status) NetworkChanged(m_async_client.Status());
    SendPackage();
    ReceivePackage();
    const double now = engine::Time::OutsideSeconds();
    m_heartbeat.CheckSendHeartBeat(now);
    // After an attempt at 100.0 the next one comes in the first frame past 103.0. With
    // m_auto_reconnect on, reporting Connecting clears m_need_reconnect, so a pending attempt is
    // left alone.
    if (!m_need_reconnect || now - m_last_reconnect_time <= kReconnectInterval) return;
    Debuger::Log(m_tag + "reconnect!!");
    m_last_reconnect_time = now;
    Reconnect();
}

// Closed starts from the best line; Error moves on to the next one, so repeated failures walk
// through the lines. When no line is known, the present endpoint stays.
void NetSocket::ChooseEndpoint(SocketStatus status) {
    std::string host;
    int port = 0;
    if (status == SocketStatus::Closed)
        NetSelectionMgr::GetServerEndPoint(host, port);
    else
        NetSelectionMgr::GetNextEndPoint(host, port);
    if (host.empty() || port == 0) return;
    LogManager::CBLog(CB_LOG_TYPE::OTHER,
                      "choose host: " + host + " port: " + std::to_string(port) +
                          " region name: " + ZRCountryCode::GetCountryCode().value_or(""));
    SetConnectHostAndPort(host, port);
}

void NetSocket::NetworkChanged(SocketStatus status) {
    Debuger::LogError(m_tag + "State change:" + NameOf(status) + ", " +
                      (m_auto_reconnect ? "True" : "False"));
    m_socket_status = status;
    if (m_auto_reconnect) {
        m_need_reconnect = status == SocketStatus::Closed || status == SocketStatus::Error;
        if (m_need_reconnect) ChooseEndpoint(status);
    }
    if (status == SocketStatus::Error)
        SendMonitorEntry(
            MonitorLogType::ConnectErr,
            {std::to_string(engine::Time::UnixSeconds()),
             std::to_string(engine::Time::UnixMilliseconds() - m_async_client.ConnectBeginTime()),
             UtilUserData::SoctetIp.value_or("") + ":" + std::to_string(m_port)});
    // If CanSend allows it, a heartbeat is now due at the next check, not a full interval after
    // the former one.
    if (status == SocketStatus::Connected) m_heartbeat.UpdateLastSendTime(NetSocketHeartbeat::kNever);
    if (m_net_callback) m_net_callback(status);
}

void NetSocket::AddPackage(int32_t seq_num, Package package) {
    m_send_dic.insert_or_assign(seq_num, std::move(package));
}

// Packages pass on in ascending order of seq_num, connected or not. They then wait in the lower
// list, where a new attempt to connect discards them.
void NetSocket::SendPackage() {
    for (auto& [seq_num, package] : m_send_dic)
        m_async_client.AddSendPackage(std::move(package));
    m_send_dic.clear();
}

void NetSocket::ReceivePackage() {
    while (const std::optional<Package> package = m_async_client.PopReceivePackage()) {
        if (package->m_response_list.empty())
            Debuger::LogError(m_tag + "Receive Empty Package");
        else if (m_receive_call_back)
            m_receive_call_back(static_cast<int32_t>(package->m_response_list.front().seq()), *package);
    }
}

}  // namespace game
