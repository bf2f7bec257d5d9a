/*
 * Hands a push token, from the settings or else made from the device id, to the caller through the
 * dispatcher once the journal allows the start.
 */
#include "platform/services/push_service.h"

#include "platform/services/service_journal.h"
#include "platform/system/dispatcher.h"

namespace engine {
namespace {

class LocalPushService : public PushService {
  public:
    void Start(std::function<void(std::string)> token_received) override {
        const auto token = m_journal.Setting("token").Or(m_journal.DeviceId());
        // The token serves as the key here. When the start is refused the callback is never
        // called, so callers can't wait for it.
        if (!m_journal.MayStart(token)) return;
        m_journal.Write("start");
        Dispatcher::Post([token_received = std::move(token_received), token] { token_received(token); });
    }

  private:
    ServiceJournal m_journal{"push"};
};

}  // namespace

PushService& PushService::Get() {
    static LocalPushService service;
    return service;
}

}  // namespace engine
