/*
 * Shares one network advert per placement among many advert objects. Each object passes its calls
 * to an adapter held for its class, and the adapter files weak references to it by placement id:
 * under loading, then loaded, then performing. A report from the network names just a placement,
 * so the adapter looks up the adverts filed there and calls their listeners. Loads asked for
 * during a show wait in a queue that is worked off shortly after the show ends.
 */
#include "services/adverts/singleton_advertisement.h"

#include <mutex>
#include <typeindex>
#include <utility>

#include "platform/system/log.h"
#include "services/adverts/advertisement_utils.h"

namespace game::Advertisement {
namespace {

using engine::Log;

const std::string kTag = "Advertisement.SingletonAdvertisementAdapter : ";
constexpr double kPauseAfterShow = 0.1;

}  // namespace

SingletonAdvertisementAdapter& SingletonAdvertisement::GetGlobalAdapter() const {
    static std::mutex s_lock;
    // Keyed by the dynamic type, so two derived classes get separate adapters. The map is never
    // freed and no entry is erased, which keeps the returned reference valid after the lock is
    // released.
    static auto* s_adapters = new std::map<std::type_index, std::unique_ptr<SingletonAdvertisementAdapter>>;
    const std::lock_guard guard(s_lock);
    std::unique_ptr<SingletonAdvertisementAdapter>& adapter = (*s_adapters)[typeid(*this)];
    // GetAdapter runs with s_lock held, so an override that reaches GetGlobalAdapter again would
    // lock the same mutex twice.
    if (!adapter) adapter = GetAdapter();
    return *adapter;
}

void SingletonAdvertisement::Load() {
    GetGlobalAdapter().Load(*this);
}

void SingletonAdvertisement::Show() {
    mPerformed = true;
    GetGlobalAdapter().Show(*this);
}

bool SingletonAdvertisement::IsLoaded() const {
    return GetGlobalAdapter().IsPlacementLoaded(mPlacementId);
}

void SingletonAdvertisement::OnForceDestroy() {
    GetGlobalAdapter().Remove(*this);
}

SingletonAdvertisementAdapter::Reference SingletonAdvertisementAdapter::ReferenceTo(
    const SingletonAdvertisement& advertisement) {
    // shared_from_this on a const object gives a pointer to const, hence the cast. The advert must
    // already be owned by a shared_ptr, or shared_from_this throws std::bad_weak_ptr.
    auto& changeable = const_cast<SingletonAdvertisement&>(advertisement);
    return std::static_pointer_cast<SingletonAdvertisement>(changeable.shared_from_this());
}

SingletonAdvertisementAdapter::Adverts SingletonAdvertisementAdapter::Take(Lists& lists,
                                                                           const std::string& placement_id) {
    const auto list = lists.find(placement_id);
    if (list == lists.end()) {
        Log::Error(kTag + "the placementId which value is (" + placement_id + ") is not exit in map");
        return {};
    }
    Adverts adverts;
    // The list is emptied but its key stays, so a second Take for the placement returns nothing
    // without logging the error above.
    const std::vector<Reference> references = std::exchange(list->second, {});
    for (auto reference = references.rbegin(); reference != references.rend(); ++reference) {
        if (auto advertisement = reference->lock())
            adverts.push_back(std::move(advertisement));
        else
            Log::Warning(kTag + "found a null item in list , the item maybe has been destroyed already");
    }
    return adverts;
}

void SingletonAdvertisementAdapter::Load(SingletonAdvertisement& advertisement) {
    if (mIsInShowing) {
        mShouldLoadAfterShowAdvertisementQueue.push_back(ReferenceTo(advertisement).lock());
        return;
    }
    const std::string placement_id = advertisement.PlacementId();
    // Filed before LoadPlacement, because a report given inside that call looks here for its
    // adverts. An already loaded placement skips the network, and OnLoadSuccessfully then serves
    // every advert waiting on it.
    mLoadingDictionary[placement_id].push_back(ReferenceTo(advertisement));
    if (IsPlacementLoaded(placement_id))
        OnLoadSuccessfully(placement_id);
    else
        LoadPlacement(placement_id);
}

void SingletonAdvertisementAdapter::Show(SingletonAdvertisement& advertisement) {
    const std::string placement_id = advertisement.PlacementId();
    const Reference shown = ReferenceTo(advertisement);
    Remove(advertisement);
    const auto performing = mPerformingDictionary.find(placement_id);
    // An earlier advert still performing here is ended as failed first. That call erases the entry
    // and clears mIsInShowing, so the new entry and the flag are set after it, and the iterator
    // must not be used again.
    if (performing != mPerformingDictionary.end() && !performing->second.expired()) {
        const std::string message =
            "it is previous advertisement , and it not be removed before showing next advertisement , force "
            "remove it";
        Log::Error(kTag + message);
        OnAdvertisementPerformFailed(placement_id, message);
    }
    mPerformingDictionary[placement_id] = shown;
    mIsInShowing = true;
    ShowPlacement(placement_id);
}

void SingletonAdvertisementAdapter::Remove(const SingletonAdvertisement& advertisement) {
    const std::string& placement_id = advertisement.PlacementId();
    // Just the loading and loaded lists are cleaned; a performing entry stays until EndShow erases
    // it or Show replaces it.
    for (Lists* lists : {&mLoadingDictionary, &mLoadedDictionary}) {
        const auto list = lists->find(placement_id);
        if (list == lists->end()) continue;
        std::erase_if(list->second, [&](const Reference& reference) {
            const auto held = reference.lock();
            if (!held)
                Log::Warning(kTag + "the reference is null , remove it from list which placement id is (" +
                             placement_id + ")");
            return !held || held.get() == &advertisement;
        });
    }
}

void SingletonAdvertisementAdapter::OnLoadSuccessfully(const std::string& placement_id) {
    if (!mLoadingDictionary.contains(placement_id))
        return Log::Info(kTag + "has no advertisement which placement id is (" + placement_id +
                         ") in loading map");
    const Adverts adverts = Take(mLoadingDictionary, placement_id);
    // All are filed as loaded before any listener runs, so one that shows or destroys its advert
    // finds it there to remove. Take reverses the order: loading [A, B] becomes loaded [B, A], and
    // OnAdvertisementInvalid then calls A before B.
    for (const auto& advertisement : adverts)
        mLoadedDictionary[placement_id].push_back(advertisement);
    for (const auto& advertisement : adverts)
        advertisement->Call(AdvertisementEvent::LoadSuccessfully);
}

void SingletonAdvertisementAdapter::OnLoadFailed(const std::string& placement_id,
                                                 const std::string& message) {
    for (const auto& advertisement : Take(mLoadingDictionary, placement_id))
        advertisement->Call(AdvertisementEvent::LoadFailed, message);
}

void SingletonAdvertisementAdapter::OnAdvertisementInvalid(const std::string& placement_id) {
    for (const auto& advertisement : Take(mLoadedDictionary, placement_id))
        advertisement->Call(AdvertisementEvent::Invalid);
}

std::shared_ptr<SingletonAdvertisement> SingletonAdvertisementAdapter::Performing(
    const std::string& placement_id) const {
    const auto entry = mPerformingDictionary.find(placement_id);
    auto advertisement = entry == mPerformingDictionary.end() ? nullptr : entry->second.lock();
    if (!advertisement)
        Log::Error(kTag + "the advertisement which placement id is (" + placement_id +
                   (entry == mPerformingDictionary.end()
                        ? ") is not exist in performing dictionary"
                        : ") has been destroyed already in performing dictionary"));
    return advertisement;
}

void SingletonAdvertisementAdapter::EndShow(const std::string& placement_id, AdvertisementEvent event,
                                            const std::string& message) {
    // The flag and the entry are cleared before the listener is called, so a Load or Show made
    // from it starts as if no show were running.
    mIsInShowing = false;
    const auto advertisement = Performing(placement_id);
    mPerformingDictionary.erase(placement_id);
    if (advertisement) advertisement->Call(event, message);
    LoadNewAdvertisementAfterShowIfNecessary();
}

void SingletonAdvertisementAdapter::OnAdvertisementPerformCompleted(const std::string& placement_id) {
    EndShow(placement_id, AdvertisementEvent::PerformCompleted, {});
}

void SingletonAdvertisementAdapter::OnAdvertisementPerformFailed(const std::string& placement_id,
                                                                 const std::string& message) {
    EndShow(placement_id, AdvertisementEvent::PerformFailed, message);
}

void SingletonAdvertisementAdapter::OnAdvertisementClicked(const std::string& placement_id) {
    if (const auto advertisement = Performing(placement_id)) advertisement->Call(AdvertisementEvent::Click);
}

// Adapters live as long as the process.
void SingletonAdvertisementAdapter::LoadNewAdvertisementAfterShowIfNecessary() {
    // Stopping the pending run loses nothing, since the adverts wait in the member queue and the
    // new run takes them all.
    m_next_load.Stop();
    m_next_load = AdvertisementUtils::GetHelper().Run(LoadAfterShow());
}

engine::Step SingletonAdvertisementAdapter::LoadAfterShow() {
    co_await engine::RealSeconds{kPauseAfterShow};  // real time: the game may be paused
    // The queue is swapped out first: if another show began during the pause, Load puts each
    // advert into the fresh queue instead of the one being walked.
    for (const auto& advertisement : std::exchange(mShouldLoadAfterShowAdvertisementQueue, {}))
        Load(*advertisement);
}

}  // namespace game::Advertisement
