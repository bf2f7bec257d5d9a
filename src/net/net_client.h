#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "net/tcp_connection.h"

namespace game {

// Numbered channels to the game server, and waits for a time or a condition. Main thread only; events and
// waits run inside Update.
class NetClient {
  public:
    using BoolDelegate = std::function<bool()>;
    using Action = std::function<void()>;

    // False for an id in use and for kinds without a working connection.
    bool CreateConnection(EConnType type, int id);
    // For an id without a connection all these give false, none or 0.
    bool Connect(int id, const std::string& host, int port);
    bool IsConnected(int id) const;
    // Connected, or about to be.
    bool IsInUse(int id) const;
    bool Send(int id, NetPacketPtr packet);
    NetPacketPtr NewPacket(int id);
    bool GetHostAndPort(int id, std::string& host, int& port) const;
    int GetPort(int id) const;

    // Closes all channels and forgets the waits. The channels can connect again.
    void DisconnectAll();
    void Cleanup();

    // A wait with a tag replaces the pending one of that tag.
    void WaitTime(double seconds, Action callback, const std::string& tag = {});
    // Tests the condition every `interval` seconds of real time, and runs the callback once when it holds.
    void WaitUntil(double interval, BoolDelegate condition, Action callback, const std::string& tag = {});

    bool IsWaiting(const std::string& tag) const;
    void CancelWait(const std::string& tag);

    void Update();
    // Hands out now all that has arrived, instead of a few frames an update.
    void DeliverReceived();

    std::function<void(int id)> onConnected;
    std::function<void(int id)> onDisconnected;
    // The packet is only lent for the call.
    std::function<void(int id, NetPacket&)> onReceived;

  private:
    struct WaitEnent {
        double interval;
        double duration;
        double ticker;
        BoolDelegate condition;
        Action callback;
        std::string tag;
    };

    TCPConnection* Find(int id) const;
    void AddWait(WaitEnent wait);
    void UpdateWaits();

    std::vector<std::shared_ptr<TCPConnection>> m_connections;
    std::vector<WaitEnent> m_waitEvents;
};

}  // namespace game
