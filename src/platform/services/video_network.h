#pragma once

#include <functional>
#include <memory>
#include <string>

namespace engine {

// One video that players watch to its end for a reward. Its events may come on any thread, also from within a
// call, but none once it is gone.
class RewardedVideo {
  public:
    struct Events {
        std::function<void()> loaded;
        std::function<void(const std::string& why)> failed;
        std::function<void()> opened;
        std::function<void(const std::string& why)> show_failed;
        std::function<void()> clicked;
        std::function<void()> rewarded;  // watched to the end
        std::function<void(bool granted)> verified;
        std::function<void()> closed;
        std::function<void()> page_destroyed;  // ended without "closed"
    };

    virtual ~RewardedVideo() = default;

    virtual void Load(const std::string& test_device = {}) = 0;
    virtual void Show() = 0;
    virtual bool IsLoaded() const = 0;  // and still good
};

// An advert network with rewarded videos. The platform settings ("services": {"video_network_a": …} or
// "video_network_b") tell how the stand-in's adverts fare: {"fail": TEXT} for no advert, {"delay": SECONDS},
// {"lasts": SECONDS} until a loaded one expires, {"watched": false} for players who close it early,
// {"clicked": true}, {"show_fails": TEXT}, {"page_destroyed": true}, {"thread": true} for events from
// elsewhere.
class VideoNetwork {
  public:
    static VideoNetwork& A();  // tells of clicks, and has its own server verify rewards
    static VideoNetwork& B();

    virtual ~VideoNetwork() = default;

    virtual void Start(const std::string& application_id) = 0;
    virtual void SetPauseInBackground(bool on) = 0;

    struct Request {
        std::string placement;
        std::string user;  // for the verification of rewards; none without
        std::string reward;
    };
    virtual std::shared_ptr<RewardedVideo> Create(const Request& request, RewardedVideo::Events events) = 0;
};

}  // namespace engine
