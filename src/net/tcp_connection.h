#pragma once

#include <climits>
#include <functional>
#include <memory>

#include "net/base_connection.h"

namespace game {

// Frames over TCP. Each accepted Connect runs a thread that resolves, connects, reads and writes; it
// works on a Link that is its own after Disconnect, so a thread still caught in a name look-up
// can touch nothing of its successor.
class TCPConnection : public BaseConnection {
  public:
    enum class StatusCode : int32_t { none, connecting, connectSuccess, connectFailed, disconnected };

    static constexpr int cMaxBufferSize = 65536;
    static constexpr int cMaxFreePacketNum = 100;
    static constexpr int kFramesPerUpdate = 5;

    explicit TCPConnection(int32_t id);
    ~TCPConnection() override;

    bool IsConnected() const override;
    bool IsConnecting() const;
    bool Connect(const std::string& host, int port) override;
    void Disconnect() override;
    bool Send(NetPacketPtr packet) override;
    void Update() override;

    // An empty packet from the pool, or a new one.
    NetPacketPtr NewPacket();
    // Hands out now what has arrived, at most `max` frames. True when none is left.
    bool DeliverReceived(int max = INT_MAX);

    std::function<void(TCPConnection&)> onConnected;
    std::function<void(TCPConnection&)> onDisconnected;
    // The packet is only lent for the call.
    std::function<void(TCPConnection&, NetPacket&)> onReceived;
    std::function<void(TCPConnection&, const std::string&)> onLog;

  private:
    struct Link;

    std::string Endpoint() const;
    void CopySettings();

    std::shared_ptr<Link> m_link;  // never none
    int m_netReachability = 0;     // an engine::Reachability
};

}  // namespace game
