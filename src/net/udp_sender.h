#pragma once

#include <memory>
#include <string>

#include "net/descriptor.h"
#include "net/socket_address.h"
#include "platform/engine/component.h"

namespace game {

// Short reports to the telemetry server, one datagram each. There are no answers, and nothing is repeated.
// The two send calls work on any thread.
class UDPSender {
  public:
    // Beyond so many waiting texts the oldest go: the server's name may never resolve.
    static constexpr size_t kMostWaiting = 1000;

    static void Init();

    // With the player, the time and the version behind the text.
    static void sendMessage(const std::string& text);
    static void sendMessageOnlyDeviceid(const std::string& text);
};

// Sends one waiting text a frame, once the server's name is resolved.
class UDPSenderHelper : public engine::Component {
  public:
    void Started() override;
    void Update() override;

  private:
    static constexpr double kRetryInterval = 30;

    struct Lookup;

    void StartLookup();
    void TakeAddress();

    std::shared_ptr<Lookup> m_lookup;
    double m_retry_time = 0;
    SocketAddress m_remoteEndPoint;
    Descriptor m_client;
};

}  // namespace game
