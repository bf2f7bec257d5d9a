#pragma once

#include <cstdint>
#include <string>

#include "net/net_packet.h"

namespace game {

enum class EConnType : int32_t { TCP = 100, UDP = 200, KCP = 300 };

const char* NameOf(EConnType type);

// A channel to the game server. All of it belongs to the main thread; what a kind does in the
// background is its own affair.
class BaseConnection {
  public:
    BaseConnection(EConnType type, int32_t id) : Type(type), Id(id) {}
    virtual ~BaseConnection() = default;
    BaseConnection(const BaseConnection&) = delete;
    BaseConnection& operator=(const BaseConnection&) = delete;

    virtual bool IsConnected() const = 0;
    // Starts connecting; how it went arrives later as an event.
    virtual bool Connect(const std::string& host, int port) = 0;
    // Closes and drops what is queued. Raises no event.
    virtual void Disconnect() = 0;
    virtual bool Send(NetPacketPtr packet) = 0;
    // The work of one frame; raises the events.
    virtual void Update() = 0;

    template <typename T>
    T* As() {
        return dynamic_cast<T*>(this);
    }

    EConnType Type;
    int32_t Id;
    std::string Host;
    int32_t Port = 0;
    std::string IPAddr;
    int32_t ConnectTimeOut = 5000;  // milliseconds for each address of the host
    // Below 1: keep what the socket has, and show it here once connected.
    int32_t ReceiveBufferSize = 1048576;
    int32_t ReceiveTimeout = 0;
    int32_t SendBufferSize = 1048576;
    int32_t SendTimeout = 0;
};

// Kinds that have a name and nothing behind it.
class IdleConnection : public BaseConnection {
  public:
    using BaseConnection::BaseConnection;
    bool IsConnected() const override { return false; }
    bool Connect(const std::string&, int) override { return false; }
    void Disconnect() override {}
    bool Send(NetPacketPtr) override { return false; }
    void Update() override {}
    NetPacketPtr NewPacket() { return nullptr; }
};

class UDPConnection : public IdleConnection {
  public:
    explicit UDPConnection(int32_t id) : IdleConnection(EConnType::UDP, id) {}
};

class KCPConnection : public IdleConnection {
  public:
    explicit KCPConnection(int32_t id) : IdleConnection(EConnType::KCP, id) {}
};

}  // namespace game
