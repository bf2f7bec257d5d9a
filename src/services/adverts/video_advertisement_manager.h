#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "services/adverts/advertisement_generator.h"
#include "services/adverts/video_advertisement.h"

namespace game::Advertisement {

// Keeps a few rewarded videos ready, from whichever network has one, and shows them. Networks are asked in
// the order given; a priority is a place in that order. Callbacks come half a second after their events,
// never from within a call, and none after Stop. Adverts that will soon expire are replaced.
class VideoAdvertisementManager : public std::enable_shared_from_this<VideoAdvertisementManager> {
  public:
    using GeneratorPtr = std::shared_ptr<IVideoAdvertisementGenerator>;

    // One more advert is kept ready than the count says.
    explicit VideoAdvertisementManager(std::vector<GeneratorPtr> generators,
                                       engine::SceneObject* host = nullptr, int32_t cache_count = 0);
    ~VideoAdvertisementManager();

    // When no network had an advert: first retries after growing waits, then after fixed ones. In ms.
    void EnableRetry(int32_t fixed_count, int32_t fixed_interval, int32_t increase_count,
                     int32_t increase_interval);
    void Load(bool reset = true);
    bool IsLoaded();
    int32_t GetCurrentLoadedAdvertisementPriority();
    bool Show();
    void Stop();
    bool IsStopped() const { return mIsStopped; }
    bool IsShowing() const { return mIsShowing; }

    void DisableGeneratorByPriority(int32_t priority);  // for good, its adverts too
    void EnableGeneratorByPriority(int32_t priority);
    bool IsGeneratorEnable(int32_t priority) const;

    engine::Function<void(int32_t left, bool finish, int32_t priority, std::string error)>
        mOnLoadAdvertisementFailedListener;
    engine::Function<void()> mOnNoAdvertisementAvailableListener;
    engine::Function<void(int32_t count, int32_t priority)> mOnLoadAdvertisementSuccessfullyListener;
    engine::Function<void(int32_t priority)> mOnAdvertisementPerformCompleteListener;
    engine::Function<void(int32_t priority)> mOnAdvertisementPerformFailedListener;
    engine::Function<void(int32_t priority)> mOnAdvertisementClickListener;

    // Carries all that happens later.
    class HelpBehavior : public engine::Component {
      public:
        void Destroyed() override { mIsInDestroy = true; }
        bool mIsInDestroy = false;
        engine::StepHandle mLastRetryLoadAdvertisementLaterStep;
    };

  private:
    using AdvertisementList = std::vector<AdvertisementPtr>;

    size_t GetTargetAdvertisementCount() const { return static_cast<size_t>(mCacheCount) + 1; }
    size_t GetUnperformedAdvertisementCount() const {
        return mInLoadingAdvertisementList.size() + mLoadedAdvertisementList.size();
    }
    bool IsPriorityLegal(int32_t priority) const;
    IVideoAdvertisementGenerator* GetCurrentGeneratorSafely() const;
    HelpBehavior* GetHelpBehavior();
    template <class... P>
    void Deliver(const engine::Function<void(P...)>& callback, std::type_identity_t<P>... values);

    void LoadNewAdvertisement(bool force);
    bool LoadNewAdvertisementIfNecessary();
    void StartPass();
    void LoadNextPriorityAdvertisement();
    void InitializeListener(const AdvertisementPtr& advertisement);

    void OnLoadSuccessfully(const AdvertisementPtr& advertisement, const std::string&);
    void ReportLoadSuccess();
    void OnLoadFailed(const AdvertisementPtr& advertisement, const std::string& message);
    void OnLoadAdvertisementFailed(const std::string& message);
    void OnAdvertisementPerformComplete(const AdvertisementPtr& advertisement, const std::string&);
    void OnAdvertisementPerformFailed(const AdvertisementPtr& advertisement, const std::string&);
    void EndShow(const AdvertisementPtr& advertisement);
    void OnServerVerifySuccessfully(const AdvertisementPtr& advertisement, const std::string&);
    void OnServerVerifyFailed(const AdvertisementPtr& advertisement, const std::string&);
    void EndVerification(const AdvertisementPtr& advertisement, const char* what);
    void OnAdvertisementClick(const AdvertisementPtr& advertisement, const std::string&);
    void OnAdvertisementInvalid(const AdvertisementPtr& advertisement, const std::string&);

    void RetryLoadAdvertisementLater();
    void RetryLoadAdvertisement();
    void ReplaceInvalidAdvertisementLater(const AdvertisementPtr& advertisement);
    void RemoveOneWillInvalidAdvertisement();
    void Unlist(const AdvertisementPtr& advertisement);
    void RestoreRetries();

    std::vector<GeneratorPtr> mPriorityGeneratorList;
    engine::Ref<engine::SceneObject> mHostObject;
    int32_t mCacheCount;
    int32_t mCurrentPriority = 0;  // one cursor for all loads in flight
    AdvertisementList mInLoadingAdvertisementList;
    AdvertisementList mLoadedAdvertisementList;     // the first is shown next
    AdvertisementList mPerformedAdvertisementList;  // until their outcome is known
    bool mIsRetryEnable = false;
    int32_t mFixedRetryInterval = 0;
    int32_t mRetryCount = 0;
    int32_t mLeftRetryCount = 0;
    int32_t mIncreaseInterval = 0;
    int32_t mIncreaseCount = 0;
    int32_t mIncreaseLeftRetryCount = 0;
    engine::Ref<HelpBehavior> mHelpBehaviorReference;  // destroyed with its host, which ends all callbacks
    engine::Ref<HelpBehavior> mWorker;  // on another object: rewards must also come while the host is hidden
    bool mHadHelpBehavior = false;
    bool mIsShowing = false;
    bool mIsStopped = false;
    bool mHasAdvertisementInLoadingAfterStopped = false;
};

}  // namespace game::Advertisement
