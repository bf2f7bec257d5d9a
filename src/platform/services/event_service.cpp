/*
 * Writes the events of four counting services to the journal, with one class serving them all.
 * Each accessor keeps its own static instance, so they start independently, and the name it passes
 * picks both the settings and the "service" value in the lines. Start decides whether tracking is
 * on; until then Track drops events and the device id is empty.
 */
#include "platform/services/event_service.h"

#include "platform/services/service_journal.h"
#include "platform/system/dispatcher.h"

namespace engine {
namespace {

class LocalEventService : public EventService {
  public:
    explicit LocalEventService(const char* name) : m_journal(name) {}

    void Start(const std::string& key, const Table& setup, Started started) override {
        m_started = m_journal.MayStart(key);
        if (m_started) m_journal.Write("start", setup);
        // The answer is posted after a refusal too, with false, and carries the outcome of this
        // very call even if Start is called again before it arrives.
        if (started) Dispatcher::Post([started, available = m_started] { started(available); });
    }
    bool IsStarted() const override { return m_started; }
    std::string DeviceId() const override { return m_started ? m_journal.DeviceId() : std::string(); }
    void Track(std::string_view event, const Table& fields) override {
        // The caller's fields are nested under "fields", so they can't clash with the names of the
        // line itself.
        if (m_started) m_journal.Write("track", {{"name", event}, {"fields", fields}});
    }

  private:
    ServiceJournal m_journal;
    bool m_started = false;
};

}  // namespace

EventService& EventService::Attribution() {
    static LocalEventService service("attribution");
    return service;
}

EventService& EventService::SecondAttribution() {
    static LocalEventService service("second_attribution");
    return service;
}

EventService& EventService::Social() {
    static LocalEventService service("social_events");
    return service;
}

EventService& EventService::Analytics() {
    static LocalEventService service("analytics");
    return service;
}

}  // namespace engine
