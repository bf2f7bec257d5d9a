#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace game::Advertisement {

class IVideoAdvertisement;
using AdvertisementPtr = std::shared_ptr<IVideoAdvertisement>;

// What an advert tells of itself.
enum class AdvertisementEvent {
    LoadSuccessfully,
    LoadFailed,
    PerformCompleted,
    PerformFailed,
    Click,
    ServerVerifySuccessfully,
    ServerVerifyFailed,
    Invalid,
    Count
};

// One advert of one network: loaded, shown once, and of no use afterwards.
class IVideoAdvertisement : public std::enable_shared_from_this<IVideoAdvertisement> {
  public:
    static constexpr int64_t VALID_TIME_INFINITE = -1;
    static constexpr int64_t VALID_TIME = 3'600'000;  // ms from loading, for all networks

    virtual ~IVideoAdvertisement() = default;

    virtual void Load() = 0;
    virtual void Show() = 0;
    virtual bool IsLoaded() const = 0;
    virtual bool IsPerformed() const = 0;
    // Its network has only one for each placement: it stands for as many as are wanted.
    virtual bool IsSingleton() const { return false; }
    virtual std::string GetName() const = 0;
    virtual bool HaveServerCallback() const { return false; }
    virtual bool IsServerVerificationEnable() const { return false; }
    virtual int64_t GetInvalidTime() const = 0;  // Unix time in ms; 0 before it has loaded

    // From now on its listeners are not called.
    void ForceDestroy();
    bool IsDestroyed() const { return mIsDestroyed; }

    void SetIntTag(int32_t tag) { mIntTag = tag; }
    int32_t GetIntTag() const { return mIntTag; }

    // Listeners are called on the main thread; the message is empty where there is nothing to say.
    using Listener = std::function<void(const AdvertisementPtr& advertisement, const std::string& message)>;
    void SetListener(AdvertisementEvent event, Listener listener);

  protected:
    void Call(AdvertisementEvent event, const std::string& message = {});
    virtual void OnForceDestroy() {}

  private:
    std::array<Listener, static_cast<size_t>(AdvertisementEvent::Count)> mListeners;
    int32_t mIntTag = 0;
    std::atomic<bool> mIsDestroyed = false;
};

// In place of an advert that may not be loaded.
class InvalidAdvertisement : public IVideoAdvertisement {
  public:
    void Load() override { Call(AdvertisementEvent::LoadFailed, "invalid advertisement"); }
    void Show() override { Call(AdvertisementEvent::PerformFailed, "invalid advertisement"); }
    bool IsLoaded() const override { return false; }
    bool IsPerformed() const override { return true; }
    std::string GetName() const override { return "Invalid Advertisement"; }
    int64_t GetInvalidTime() const override { return VALID_TIME_INFINITE; }
};

}  // namespace game::Advertisement
