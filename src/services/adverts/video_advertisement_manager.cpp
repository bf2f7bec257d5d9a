/*
 * Keeps a stock of loaded adverts, filled from a list of networks in order of priority. A pass
 * starts at the first generator and moves to the next when a load fails; when the last one fails,
 * a retry may start a new pass after a pause. An advert goes from the loading list to the loaded
 * list and, once shown, to the performed list. Script callbacks are sent after a short delay and
 * dropped if the manager has been stopped. The manager must be owned by a shared_ptr, as its
 * listeners and timers hold it weakly.
 */
#include "services/adverts/video_advertisement_manager.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "platform/engine/scene.h"
#include "platform/system/log.h"
#include "services/adverts/advertisement_utils.h"

namespace game::Advertisement {
namespace {

using engine::Log;
using engine::LogLevel;
using ManagerRef = std::weak_ptr<VideoAdvertisementManager>;

const std::string TAG = "Advertisement.VideoAdvertisementManager";
constexpr int64_t CHECK_OFFSET = 600'000;  // ms before its end at which an advert is replaced
constexpr double kCallbackDelay = 0.5;

void Say(const std::string& text, LogLevel level = LogLevel::Info) {
    Log::Write(level, TAG + " : " + text);
}
void Warn(const std::string& text) {
    Say(text, LogLevel::Warning);
}
void Complain(const std::string& text) {
    Say(text, LogLevel::Error);
}

template <class T>
std::string TypeName(const T& object) {
    return "Advertisement." + engine::ClassInfo::OfType(typeid(object)).Name();
}

// Every entry of it; whether there was one.
bool Remove(std::vector<AdvertisementPtr>& list, const AdvertisementPtr& advertisement) {
    return std::erase(list, advertisement) > 0;
}

void DestroyAll(std::vector<AdvertisementPtr>& list) {
    // The list is emptied before the adverts are destroyed, so whatever ForceDestroy sets off
    // cannot change the list being walked.
    for (const AdvertisementPtr& advertisement : std::exchange(list, {}))
        advertisement->ForceDestroy();
}

// Both parameters are taken by value so that they live in the coroutine and outlast the call that
// started it.
engine::Step After(double seconds, std::function<void()> work) {
    co_await engine::RealSeconds{seconds};
    work();
}

}  // namespace

VideoAdvertisementManager::VideoAdvertisementManager(std::vector<GeneratorPtr> generators,
                                                     engine::SceneObject* host, int32_t cache_count)
    : mPriorityGeneratorList(std::move(generators)),
      mHostObject(host ? host : &AdvertisementUtils::GetHostObject()),
      mCacheCount(std::max(cache_count, 0)) {
    // A priority is an index into this list after nulls are dropped: with {A, null, B}, B has
    // priority 1.
    std::erase(mPriorityGeneratorList, nullptr);
    AdvertisementUtils::GetHelper();
}

VideoAdvertisementManager::~VideoAdvertisementManager() {
    for (const auto& reference : {mWorker, mHelpBehaviorReference}) {
        HelpBehavior* helper = reference.Get();
        if (!helper || helper->mIsInDestroy) continue;
        helper->StopAllSteps();
        engine::Scene::Destroy(helper);
    }
    DestroyAll(mLoadedAdvertisementList);
    DestroyAll(mInLoadingAdvertisementList);
}

void VideoAdvertisementManager::EnableRetry(int32_t fixed_count, int32_t fixed_interval,
                                            int32_t increase_count, int32_t increase_interval) {
    mIsRetryEnable = true;
    constexpr int64_t kMost = std::numeric_limits<int32_t>::max();
    // Added in 64 bits and clamped, so large arguments cannot overflow. Growing and fixed retries
    // form one total: 3 fixed and 2 growing ones make 5.
    mRetryCount = static_cast<int32_t>(std::clamp<int64_t>(int64_t{fixed_count} + increase_count, 0, kMost));
    mFixedRetryInterval = fixed_interval;
    mIncreaseCount = increase_count;
    mIncreaseInterval = increase_interval;
    RestoreRetries();
}

void VideoAdvertisementManager::RestoreRetries() {
    if (!mIsRetryEnable) return;
    mLeftRetryCount = mRetryCount;
    mIncreaseLeftRetryCount = mIncreaseCount;
}

// --- callbacks of scripts --------------------------------------------------------------------------------

VideoAdvertisementManager::HelpBehavior* VideoAdvertisementManager::GetHelpBehavior() {
    if (mIsStopped) {
        Warn("manager is stopped , get help behavior failed");
        return nullptr;
    }
    // The helper on mHostObject is added once and serves as a sign of life: when it is gone, this
    // returns null from then on. The one that runs the steps sits on the shared host object and is
    // replaced if it has vanished.
    if (!std::exchange(mHadHelpBehavior, true) && mHostObject)
        mHelpBehaviorReference = mHostObject->Add<HelpBehavior>();
    if (!mHelpBehaviorReference) return nullptr;
    if (!mWorker) mWorker = AdvertisementUtils::GetHostObject().Add<HelpBehavior>();
    return mWorker.Get();
}

// type_identity_t leaves the values out of deduction, so P comes from the callback alone and the
// arguments convert to its types.
template <class... P>
void VideoAdvertisementManager::Deliver(const engine::Function<void(P...)>& callback,
                                        std::type_identity_t<P>... values) {
    if (!callback) return;
    HelpBehavior* helper = GetHelpBehavior();
    if (!helper) return Complain("call function failed , help behavior is null");
    // The callback and values are copied, as they are used after this call has returned. Stop may
    // come during the wait, so the state is checked again, and the lock keeps the manager alive
    // while the script runs.
    helper->Run(After(kCallbackDelay, [manager = ManagerRef(weak_from_this()), callback, values...] {
        const auto alive = manager.lock();
        if (!alive || alive->IsStopped()) return Warn("manager is stopped , skip the callback");
        AdvertisementUtils::AvoidLuaException<P...>(callback, values...);
    }));
}

// --- loading ---------------------------------------------------------------------------------------------

void VideoAdvertisementManager::Load(bool reset) {
    // RetryLoadAdvertisement passes false, or each retry would refill the count it has just
    // lowered.
    if (reset) RestoreRetries();
    // Cleared before loading, because GetHelpBehavior returns null while the manager is stopped
    // and no callback, retry or timer could be set up.
    mIsStopped = false;
    mHasAdvertisementInLoadingAfterStopped = false;
    LoadNewAdvertisement(false);
}

void VideoAdvertisementManager::LoadNewAdvertisement(bool force) {
    if (force || GetUnperformedAdvertisementCount() < GetTargetAdvertisementCount()) return StartPass();
    if (mLoadedAdvertisementList.empty())
        return Say("advertisements are in loading , unnecessary to load a new one");
    // Nothing is loaded here, but the success callback is still sent, so a script that asks again
    // gets an answer.
    Say("advertisements are enough , unnecessary to load a new one");
    ReportLoadSuccess();
}

bool VideoAdvertisementManager::LoadNewAdvertisementIfNecessary() {
    const bool is_necessary = GetUnperformedAdvertisementCount() < GetTargetAdvertisementCount();
    if (is_necessary) StartPass();
    return is_necessary;
}

void VideoAdvertisementManager::StartPass() {
    // One below the first index, since LoadNextPriorityAdvertisement adds one before it looks.
    mCurrentPriority = -1;
    LoadNextPriorityAdvertisement();
}

IVideoAdvertisementGenerator* VideoAdvertisementManager::GetCurrentGeneratorSafely() const {
    // A priority of -1 turns into the largest size_t and fails the bound test, so values below and
    // past the list both give null.
    const auto priority = static_cast<size_t>(mCurrentPriority);
    return priority < mPriorityGeneratorList.size() ? mPriorityGeneratorList[priority].get() : nullptr;
}

void VideoAdvertisementManager::LoadNextPriorityAdvertisement() {
    IVideoAdvertisementGenerator* generator;
    // The comma adds one before each test, so the loop stops at the first enabled generator or
    // past the end. From -1 with generator 0 disabled and 1 enabled, it stops at 1; with three
    // generators, all disabled, it ends at 3 with null.
    while (++mCurrentPriority, (generator = GetCurrentGeneratorSafely()) && !generator->IsEnable())
        Say("generator is disabled , skip it , generator : " + TypeName(*generator));
    if (!generator) {
        const std::string message =
            "can not load next priority advertisement , because has no available generator";
        Complain(message);
        return OnLoadAdvertisementFailed(message);
    }
    const AdvertisementPtr advertisement = generator->Generate();
    advertisement->SetIntTag(mCurrentPriority);
    // Listeners and list entry come before Load: an answer given inside the call needs the
    // handler, and the handler expects to find the advert in the list.
    InitializeListener(advertisement);
    mInLoadingAdvertisementList.push_back(advertisement);
    advertisement->Load();  // may fail within the call, which then tries the next ones
    Say("current priority : " + std::to_string(mCurrentPriority) +
        " , advertisement provider : " + TypeName(*advertisement));
}

void VideoAdvertisementManager::InitializeListener(const AdvertisementPtr& advertisement) {
    using Manager = VideoAdvertisementManager;
    using enum AdvertisementEvent;
    constexpr std::pair<AdvertisementEvent, void (Manager::*)(const AdvertisementPtr&, const std::string&)>
        kHandlers[] = {{LoadSuccessfully, &Manager::OnLoadSuccessfully},
                       {LoadFailed, &Manager::OnLoadFailed},
                       {PerformCompleted, &Manager::OnAdvertisementPerformComplete},
                       {PerformFailed, &Manager::OnAdvertisementPerformFailed},
                       {ServerVerifySuccessfully, &Manager::OnServerVerifySuccessfully},
                       {ServerVerifyFailed, &Manager::OnServerVerifyFailed},
                       {Click, &Manager::OnAdvertisementClick},
                       {Invalid, &Manager::OnAdvertisementInvalid}};
    // The manager holds the advert, so the listeners hold the manager weakly; a shared pointer
    // here would form a cycle. The lock keeps the manager alive for the length of the handler.
    for (const auto& [event, handler] : kHandlers)
        advertisement->SetListener(event, [manager = weak_from_this(), handler = handler](
                                              const AdvertisementPtr& told, const std::string& message) {
            if (const auto alive = manager.lock()) (alive.get()->*handler)(told, message);
        });
}

void VideoAdvertisementManager::OnLoadSuccessfully(const AdvertisementPtr& advertisement,
                                                   const std::string&) {
    if (advertisement->IsDestroyed())
        return Warn("advertisement is mark as destroyed , skip it in load successfully callback");
    if (mIsStopped && mHasAdvertisementInLoadingAfterStopped) {
        Warn("state is stopped , discard the new advertisement");
        return advertisement->ForceDestroy();
    }
    if (!Remove(mInLoadingAdvertisementList, advertisement))
        Log::Error(TAG +
                   " ; remove loading failed advertisement failed , the advertisement may not add to "
                   "mInLoadingAdvertisementList");
    mLoadedAdvertisementList.push_back(advertisement);
    // One singleton advert stands for as many as are wanted, so its pointer is listed again until
    // the target is met. The loop relies on the count rising with each entry; Remove later takes
    // out all of them at once.
    while (advertisement->IsSingleton() && GetUnperformedAdvertisementCount() < GetTargetAdvertisementCount())
        mLoadedAdvertisementList.push_back(advertisement);
    if (advertisement->GetInvalidTime() != IVideoAdvertisement::VALID_TIME_INFINITE)
        ReplaceInvalidAdvertisementLater(advertisement);
    // A replacement loaded ahead of time can push the count above the target; this then drops an
    // advert that is running out.
    if (GetUnperformedAdvertisementCount() > GetTargetAdvertisementCount())
        RemoveOneWillInvalidAdvertisement();
    if (!LoadNewAdvertisementIfNecessary()) Say("load finished");
    ReportLoadSuccess();
}

void VideoAdvertisementManager::ReportLoadSuccess() {
    RestoreRetries();
    Deliver(mOnLoadAdvertisementSuccessfullyListener, static_cast<int32_t>(mLoadedAdvertisementList.size()),
            mCurrentPriority);
}

void VideoAdvertisementManager::OnLoadFailed(const AdvertisementPtr& advertisement,
                                             const std::string& message) {
    Complain("advertisement load failed , error message : " + message +
             " , advertisement provider : " + TypeName(*advertisement));
    if (advertisement->IsDestroyed())
        return Warn("advertisement is mark as destroyed , skip it in load failed callback");
    advertisement->ForceDestroy();
    if (mIsStopped && mHasAdvertisementInLoadingAfterStopped)
        return Warn(
            "state is stopped , discard the failed advertisement and do not load a new advertisement again");
    if (!Remove(mInLoadingAdvertisementList, advertisement))
        Log::Error(TAG +
                   " ; remote loading failed advertisement failed , the advertisement may not add to "
                   "mInLoadingAdvertisementList");
    IVideoAdvertisementGenerator* generator = GetCurrentGeneratorSafely();
    if (!generator)
        Complain("current generator is a null value , priority : " + std::to_string(mCurrentPriority));
    else if (AdvertisementAdvancedSettings::Instance().IsDisableGeneratorIfLoadFailed)
        generator->Disable(false);
    // The last priority ends the pass: with 3 generators, a failure at 2 goes to the final report,
    // while one at 0 or 1 is reported with false and the next is tried.
    if (mCurrentPriority >= static_cast<int32_t>(mPriorityGeneratorList.size()) - 1)
        return OnLoadAdvertisementFailed(message);
    Deliver(mOnLoadAdvertisementFailedListener, mLeftRetryCount, false, mCurrentPriority, message);
    LoadNextPriorityAdvertisement();
}

// No network had one.
void VideoAdvertisementManager::OnLoadAdvertisementFailed(const std::string& message) {
    RemoveOneWillInvalidAdvertisement();
    Deliver(mOnLoadAdvertisementFailedListener, mLeftRetryCount, true, mCurrentPriority, message);
    // The count drops when the retry runs, not here. With 5 retries and every pass failing, the
    // final reports carry 5, 4, 3, 2, 1 and 0, and the last one schedules nothing.
    if (mIsRetryEnable && mLeftRetryCount >= 1) RetryLoadAdvertisementLater();
}

void VideoAdvertisementManager::RetryLoadAdvertisementLater() {
    HelpBehavior* helper = GetHelpBehavior();
    if (!helper) return Complain("the help behavior is a null value , retry failed");
    int64_t interval = mFixedRetryInterval;
    // Growing retries come first. With an increase count of 2 and an interval of 5000 ms, the
    // first waits 5000 * (2 - 1) = 5000 ms, the second 5000 * (2 - 0) = 10000 ms, and later ones
    // the fixed interval.
    if (mIncreaseLeftRetryCount > 0)
        interval = int64_t{mIncreaseInterval} * (mIncreaseCount - --mIncreaseLeftRetryCount);
    // Keeps one pending retry per helper; a second would lower the count twice and start two
    // passes.
    helper->mLastRetryLoadAdvertisementLaterStep.Stop();
    helper->mLastRetryLoadAdvertisementLaterStep =
        helper->Run(After(static_cast<double>(interval) / 1000, [manager = weak_from_this()] {
            if (const auto alive = manager.lock()) alive->RetryLoadAdvertisement();
        }));
}

void VideoAdvertisementManager::RetryLoadAdvertisement() {
    if (mLeftRetryCount > 0) {
        --mLeftRetryCount;
        return Load(false);
    }
    Deliver(
        mOnLoadAdvertisementFailedListener, mLeftRetryCount, true, mCurrentPriority,
        "try to get advertisement failed for " + std::to_string(mRetryCount) + " times , do not retry again");
}

// --- adverts that expire ---------------------------------------------------------------------------------

void VideoAdvertisementManager::ReplaceInvalidAdvertisementLater(const AdvertisementPtr& advertisement) {
    HelpBehavior* helper = GetHelpBehavior();
    if (!helper)
        return Log::Error(TAG + " help behavior is a null value , ReplaceInvalidAdvertisementLater failed");
    // In ms: an advert that ends 3,600,000 ms from now is replaced after 3,000,000 ms. A negative
    // result means that it ends within CHECK_OFFSET or that its end is 0, and no timer is set.
    const int64_t delay =
        advertisement->GetInvalidTime() - AdvertisementUtils::GetCurrentTimestamp() - CHECK_OFFSET;
    if (delay < 0)
        return Complain(
            "CheckAdvertisementIsValid failed , invalid time may is zero , interval time value : " +
            std::to_string(delay));
    helper->Run(After(static_cast<double>(delay) / 1000,
                      [manager = weak_from_this(), advert = std::weak_ptr(advertisement)] {
                          const auto alive = manager.lock();
                          const AdvertisementPtr old = advert.lock();
                          if (!alive || !old) return;
                          const auto& loaded = alive->mLoadedAdvertisementList;
                          // Forced, because the old advert is still listed and fills its place. It
                          // stays available while the new one loads, and OnLoadSuccessfully then
                          // removes the surplus.
                          if (std::find(loaded.begin(), loaded.end(), old) != loaded.end())
                              alive->LoadNewAdvertisement(true);
                      }));
}

void VideoAdvertisementManager::RemoveOneWillInvalidAdvertisement() {
    // Walks backwards and checks the index again, because Unlist erases each repeat of an advert.
    // With [A, S, S] and S no longer loaded, index 2 removes both S, index 1 is now past the end,
    // and index 0 tests A.
    for (size_t i = mLoadedAdvertisementList.size(); i-- > 0;) {
        if (i >= mLoadedAdvertisementList.size() || mLoadedAdvertisementList[i]->IsLoaded()) continue;
        Warn("advertisement is invalid , remove it from loaded list , index : " + std::to_string(i));
        // The temporary copy matters: a reference to the element would point into the vector while
        // it is being erased from.
        Unlist(AdvertisementPtr(mLoadedAdvertisementList[i]));
    }
    const int64_t now = AdvertisementUtils::GetCurrentTimestamp();
    const auto old = std::find_if(
        mLoadedAdvertisementList.begin(), mLoadedAdvertisementList.end(), [&](const AdvertisementPtr& one) {
            // True inside the last 600,000 ms: an advert ending in 300,000 ms matches, one ending
            // in 900,000 ms does not. The search stops at the first match, so one call drops at
            // most one expiring advert.
            return one->GetInvalidTime() != IVideoAdvertisement::VALID_TIME_INFINITE &&
                   one->GetInvalidTime() - CHECK_OFFSET < now;
        });
    if (old == mLoadedAdvertisementList.end()) return;
    const AdvertisementPtr advertisement = *old;
    Unlist(advertisement);
    advertisement->ForceDestroy();
}

void VideoAdvertisementManager::Unlist(const AdvertisementPtr& advertisement) {
    // Scripts are told just when this call took out the last advert; a call for an unlisted one
    // stays silent.
    if (Remove(mLoadedAdvertisementList, advertisement) && mLoadedAdvertisementList.empty())
        Deliver(mOnNoAdvertisementAvailableListener);
}

// --- showing ---------------------------------------------------------------------------------------------

bool VideoAdvertisementManager::IsLoaded() {
    if (mLoadedAdvertisementList.empty()) return false;
    // This changes state: a head that has gone stale is dropped and a pass may start. The answer
    // is then false, and the following call tests the next advert in the list.
    const AdvertisementPtr head = mLoadedAdvertisementList.front();
    if (head->IsLoaded()) return true;
    Complain("has an advertisement is not loaded in loaded advertisement list , advertisement name : " +
             head->GetName());
    Unlist(head);
    if (LoadNewAdvertisementIfNecessary())
        Say("try to load a new one");
    else
        Warn("after remove a invalid advertisement , it still don't need load a new advertisement");
    return false;
}

int32_t VideoAdvertisementManager::GetCurrentLoadedAdvertisementPriority() {
    return IsLoaded() ? mLoadedAdvertisementList.front()->GetIntTag() : -1;
}

bool VideoAdvertisementManager::Show() {
    if (mIsShowing) {
        Warn("has an advertisement is in showing");
        return false;
    }
    if (mLoadedAdvertisementList.empty()) {
        Complain("show failed caused by the count of loaded advertisement is zero");
        return false;
    }
    const AdvertisementPtr head = mLoadedAdvertisementList.front();
    Unlist(head);
    mPerformedAdvertisementList.push_back(head);
    if (!head->IsLoaded()) {
        Complain("the advertisement is unloaded or invalid, but has been add to the loaded list");
        LoadNewAdvertisement(false);
        return false;
    }
    // Set before Show, as a failure reported inside the call clears it in EndShow; set afterwards,
    // it would stay true and block later shows.
    mIsShowing = true;
    head->Show();
    return true;
}

void VideoAdvertisementManager::EndShow(const AdvertisementPtr& advertisement) {
    mIsShowing = false;
    // An advert verified by a server stays in the performed list, which keeps it alive until its
    // verdict arrives and EndVerification removes it.
    const bool is_verified_later =
        advertisement->HaveServerCallback() && advertisement->IsServerVerificationEnable();
    if (!is_verified_later && !Remove(mPerformedAdvertisementList, advertisement))
        Warn(
            "remove performed advertisement failed , the advertisement may not add to "
            "mPerformedAdvertisementList");
    // The player's reward doesn't depend on the next advert.
    engine::Guarded(TAG, [this] { LoadNewAdvertisement(false); });
}

void VideoAdvertisementManager::OnAdvertisementPerformComplete(const AdvertisementPtr& advertisement,
                                                               const std::string&) {
    EndShow(advertisement);
    Deliver(mOnAdvertisementPerformCompleteListener, advertisement->GetIntTag());
}

void VideoAdvertisementManager::OnAdvertisementPerformFailed(const AdvertisementPtr& advertisement,
                                                             const std::string&) {
    EndShow(advertisement);
    Deliver(mOnAdvertisementPerformFailedListener, advertisement->GetIntTag());
}

void VideoAdvertisementManager::EndVerification(const AdvertisementPtr& advertisement, const char* what) {
    // The same test as in EndShow: an advert without verification was removed there, and looking
    // for it again would log a false warning.
    if (!advertisement->HaveServerCallback() || !advertisement->IsServerVerificationEnable()) return;
    if (!Remove(mPerformedAdvertisementList, advertisement))
        Warn(std::string("remove verify ") + what + " advertisement failed");
}

void VideoAdvertisementManager::OnServerVerifySuccessfully(const AdvertisementPtr& advertisement,
                                                           const std::string&) {
    Say("OnServerVerifySuccessfully");
    EndVerification(advertisement, "successfully");
}

void VideoAdvertisementManager::OnServerVerifyFailed(const AdvertisementPtr& advertisement,
                                                     const std::string&) {
    Say("OnServerVerifyFailed");
    EndVerification(advertisement, "failed");
}

void VideoAdvertisementManager::OnAdvertisementClick(const AdvertisementPtr& advertisement,
                                                     const std::string&) {
    Say("OnAdvertisementClick");
    Deliver(mOnAdvertisementClickListener, advertisement->GetIntTag());
}

void VideoAdvertisementManager::OnAdvertisementInvalid(const AdvertisementPtr& advertisement,
                                                       const std::string&) {
    Unlist(advertisement);
    if (!LoadNewAdvertisementIfNecessary())
        Warn("after remove invalid advertisement , there are still do not need load new advertisement");
}

void VideoAdvertisementManager::Stop() {
    mIsStopped = true;
    // Read before DestroyAll empties the list. It makes OnLoadSuccessfully and OnLoadFailed
    // discard results that arrive after the stop.
    if (!mInLoadingAdvertisementList.empty()) mHasAdvertisementInLoadingAfterStopped = true;
    DestroyAll(mLoadedAdvertisementList);
    DestroyAll(mInLoadingAdvertisementList);
    mPerformedAdvertisementList.clear();
    // Ends pending callbacks, retries and expiry timers, which all run on the worker; otherwise a
    // quick Load after Stop would let old ones through.
    if (mWorker) mWorker->StopAllSteps();
}

// --- networks by priority --------------------------------------------------------------------------------

bool VideoAdvertisementManager::IsPriorityLegal(int32_t priority) const {
    const auto count = static_cast<int32_t>(mPriorityGeneratorList.size());
    if (priority >= 0 && priority < count) return true;
    Complain("priority is illegal , priority : " + std::to_string(priority) +
             " , generator size : " + std::to_string(count));
    return false;
}

void VideoAdvertisementManager::DisableGeneratorByPriority(int32_t priority) {
    if (!IsPriorityLegal(priority)) return;
    mPriorityGeneratorList[static_cast<size_t>(priority)]->Disable();
    for (AdvertisementList* list : {&mLoadedAdvertisementList, &mInLoadingAdvertisementList}) {
        // The matches are copied out first because Remove changes the list being searched. Remove
        // is used rather than Unlist, so emptying the list here does not tell scripts that no
        // advert is available.
        AdvertisementList dropped;
        std::copy_if(list->rbegin(), list->rend(), std::back_inserter(dropped),
                     [&](const AdvertisementPtr& one) { return one->GetIntTag() == priority; });
        for (const AdvertisementPtr& advertisement : dropped)
            Remove(*list, advertisement);
        DestroyAll(dropped);
    }
    LoadNewAdvertisementIfNecessary();
}

void VideoAdvertisementManager::EnableGeneratorByPriority(int32_t priority) {
    // Starts no load; the generator is considered when a pass next reaches its index.
    if (IsPriorityLegal(priority)) mPriorityGeneratorList[static_cast<size_t>(priority)]->Enable();
}

bool VideoAdvertisementManager::IsGeneratorEnable(int32_t priority) const {
    return IsPriorityLegal(priority) && mPriorityGeneratorList[static_cast<size_t>(priority)]->IsEnable();
}

}  // namespace game::Advertisement
