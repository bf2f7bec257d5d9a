/*
 * Declares a package queue over a TCP connection and, above it, a socket that watches the state of
 * that queue and can reconnect by itself. Callers hand over packages under a sequence number and
 * get answers and state changes through callbacks, which run inside calls to the socket such as
 * OnUpdate. Host and port are static, so a change made through one socket holds for the next
 * attempt of the others.
 */
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>

#include "net/net_socket_heartbeat.h"
#include "net/package_protocol.h"
#include "net/tcp_connection.h"

namespace game {

// NameOf uses the values as indexes, so a new enumerator needs its name at the same position.
enum class SocketStatus : int32_t { Closed, Connecting, Connected, Error };

// Packages over one connection, for NetSocket.
class AsynchronousClient {
  public:
    explicit AsynchronousClient(const std::string& tag);

    void Init(const std::string& host, int port);
    void Reconnect();
    void Disconnect();
    void Update();

    void AddSendPackage(Package package) { m_send_pack_list.push_back(std::move(package)); }
    std::optional<Package> PopReceivePackage();
    void ClearAllPackage();

    SocketStatus Status() const { return m_socket_status; }
    int64_t ConnectBeginTime() const { return m_connect_b_time; }  // Unix milliseconds

  private:
    void NetWorkChanged(SocketStatus status);

    std::string m_tag;
    std::string m_host;
    int m_port = 0;
    // Taken at the start of Reconnect and 0 before the first one; a failure report subtracts it
    // from the present time.
    int64_t m_connect_b_time = 0;
    SocketStatus m_socket_status = SocketStatus::Closed;
    std::deque<Package> m_send_pack_list;
    std::deque<Package> m_receive_pack_list;
    // Declared last and therefore destroyed first, while the lists its callbacks write to still
    // exist.
    TCPConnection m_connection{0};
};

// The former way to the game server, one connection that keeps itself alive. Nothing in the client makes one:
// requests go through NetSocketProtocol. Its owner calls OnUpdate once a frame, on the main thread.
class NetSocket {
  public:
    // In seconds, counted from one automatic attempt to the next.
    static constexpr double kReconnectInterval = 3;

    NetSocket(const std::string& tag, NetSocketHeartbeat& heartbeat);

    void Init();
    void UnInit();
    // An empty host with port 0 means the endpoint of the last time.
    void Connect(bool with_heartbeat, const std::string& host, int port);
    void Reconnect();
    void Disconnect();
    static void SetConnectHostAndPort(const std::string& host, int port);
    void OnUpdate();
    void NetworkChanged(SocketStatus status);

    void AddPackage(int32_t seq_num, Package package);
    // Works only until the next SendPackage empties m_send_dic; after that the package can no
    // longer be withdrawn by its number.
    void RemovePackage(int32_t seq_num) { m_send_dic.erase(seq_num); }
    void ClearPackage() { m_send_dic.clear(); }
    void SendPackage();
    void ReceivePackage();

    bool IsConnected() const { return m_socket_status == SocketStatus::Connected; }
    static const std::string& Host() { return m_host; }
    static int Port() { return m_port; }

    void SetNetStatusEventCallback(std::function<void(SocketStatus)> callback) {
        m_net_callback = std::move(callback);
    }
    // The callback runs at the beginning of Start, so also for automatic attempts.
    void SetNetConnectEventCallback(std::function<void()> callback) { m_connect_event = std::move(callback); }
    void SetPackageReceiveCallback(std::function<void(int32_t seq_num, const Package&)> callback) {
        m_receive_call_back = std::move(callback);
    }

  private:
    void Start(const char* what);
    void ChooseEndpoint(SocketStatus status);

    // Shared by all of them.
    static inline std::string m_host;
    static inline int m_port = 9090;

    std::string m_tag;
    SocketStatus m_socket_status = SocketStatus::Closed;
    AsynchronousClient m_async_client;
    // Not owned: it must outlive the socket.
    NetSocketHeartbeat& m_heartbeat;
    std::map<int32_t, Package> m_send_dic;
    bool m_need_reconnect = false;
    bool m_auto_reconnect = false;
    bool m_can_update = false;
    double m_last_reconnect_time = 0;
    std::function<void(int32_t, const Package&)> m_receive_call_back;
    std::function<void(SocketStatus)> m_net_callback;
    std::function<void()> m_connect_event;
};

}  // namespace game
