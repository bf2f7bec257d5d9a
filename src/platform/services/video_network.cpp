/*
 * Acts out rewarded videos from settings. A load or show is written to the network's journal and
 * queued on the dispatcher until its delay has passed; the settings read at that moment then
 * decide which events follow. A video uses the journal of the network that created it and
 * remembers when its load expires. Queued work holds the video weakly, so it is dropped once the
 * video is gone.
 */
#include "platform/services/video_network.h"

#include <thread>

#include "platform/services/service_journal.h"
#include "platform/system/clock.h"
#include "platform/system/dispatcher.h"

namespace engine {
namespace {

class LocalVideo : public RewardedVideo, public std::enable_shared_from_this<LocalVideo> {
  public:
    LocalVideo(const ServiceJournal& journal, VideoNetwork::Request request, Events events)
        : m_journal(journal), m_request(std::move(request)), m_events(std::move(events)) {}

    void Load(const std::string& test_device) override {
        m_journal.Write("load", {{"placement", m_request.placement}, {"test_device", test_device}});
        After(m_journal.Setting("delay").Or(0.0), [this] {
            const auto failure = m_journal.Setting("fail").Or(std::string());
            if (!failure.empty()) return Tell(m_events.failed, failure);
            // Set before the event is told, so a listener that calls Show from within finds the
            // video ready. Loaded at 100 real seconds with the default of 3600, it counts as
            // loaded until 3700.
            m_expires = Time::RealSinceStart() + m_journal.Setting("lasts").Or(3600.0);
            Tell(m_events.loaded);
        });
    }

    void Show() override {
        // Asked before the next line clears the time. One load serves one show: a second Show
        // without a new load fails as "expired", unless the settings give show_fails.
        const bool can_show = IsLoaded();
        m_expires = 0;
        m_journal.Write("show", {{"placement", m_request.placement}});
        After(m_journal.Setting("delay").Or(0.0), [this, can_show] {
            const auto failure = m_journal.Setting("show_fails").Or(std::string(can_show ? "" : "expired"));
            if (failure.empty())
                Play();
            else
                Tell(m_events.show_failed, failure);
            // One of the two ending events follows a failed show as well as a played one.
            Tell(m_journal.Setting("page_destroyed").Or(false) ? m_events.page_destroyed : m_events.closed);
        });
    }

    bool IsLoaded() const override { return Time::RealSinceStart() < m_expires; }

  private:
    void Play() {
        Tell(m_events.opened);
        if (m_journal.Setting("clicked").Or(false)) Tell(m_events.clicked);
        if (!m_journal.Setting("watched").Or(true)) return;
        Tell(m_events.rewarded);
        if (!m_request.user.empty()) Tell(m_events.verified, true);
    }
    // Nothing where this event isn't listened to.
    template <class... Details>
    void Tell(const std::function<void(Details...)>& event, std::type_identity_t<Details>... details) const {
        if (!event) return;
        // Joined at once, so the events keep their order although the listener runs on another
        // thread. That listener must not wait for the thread that tells it, which is blocked here.
        if (m_journal.Setting("thread").Or(false))
            std::thread(event, details...).join();
        else
            event(details...);
    }
    void After(double delay, std::function<void()> work) {
        At(weak_from_this(), Time::RealSinceStart() + delay, std::move(work));
    }
    static void At(std::weak_ptr<LocalVideo> video, double due, std::function<void()> work) {
        Dispatcher::Post([video, due, work = std::move(work)] {
            const auto alive = video.lock();
            if (!alive) return;
            // Too early: the same work is posted again with the same due time, so no thread sleeps
            // through the delay.
            if (Time::RealSinceStart() < due) return At(video, due, work);
            work();
        });
    }

    // Owned by the network, which must outlive its videos.
    const ServiceJournal& m_journal;
    VideoNetwork::Request m_request;
    Events m_events;
    double m_expires = 0;
};

class LocalVideoNetwork : public VideoNetwork {
  public:
    explicit LocalVideoNetwork(const char* name) : m_journal(name) {}

    void Start(const std::string& application_id) override {
        m_journal.Write("start", {{"application", application_id}});
    }
    void SetPauseInBackground(bool on) override { m_journal.Write("pause", {{"on", on}}); }
    std::shared_ptr<RewardedVideo> Create(const Request& request, RewardedVideo::Events events) override {
        return std::make_shared<LocalVideo>(m_journal, request, std::move(events));
    }

  private:
    ServiceJournal m_journal;
};

}  // namespace

VideoNetwork& VideoNetwork::A() {
    static LocalVideoNetwork network("video_network_a");
    return network;
}

VideoNetwork& VideoNetwork::B() {
    static LocalVideoNetwork network("video_network_b");
    return network;
}

}  // namespace engine
