#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/engine/step.h"
#include "services/adverts/video_advertisement.h"

namespace game::Advertisement {

class SingletonAdvertisementAdapter;

// An advert of a network that keeps a single one for each placement and reports by placement. Any number of
// these share it. A network of that kind derives this class and its adapter; so far the
// client has none.
class SingletonAdvertisement : public IVideoAdvertisement {
  public:
    explicit SingletonAdvertisement(std::string placement_id) : mPlacementId(std::move(placement_id)) {}
    const std::string& PlacementId() const { return mPlacementId; }

    void Load() override;
    void Show() override;
    bool IsLoaded() const override;
    bool IsPerformed() const override { return mPerformed; }
    bool IsSingleton() const override { return true; }
    int64_t GetInvalidTime() const override { return VALID_TIME_INFINITE; }

  protected:
    // Asked once for each class: its adverts share the adapter for the life of the process.
    virtual std::unique_ptr<SingletonAdvertisementAdapter> GetAdapter() const = 0;
    void OnForceDestroy() override;

  private:
    friend class SingletonAdvertisementAdapter;
    SingletonAdvertisementAdapter& GetGlobalAdapter() const;

    std::string mPlacementId;
    bool mPerformed = false;
};

// Knows which adverts wait for, hold or show each placement's advert, and passes the network's reports on to
// them. Main thread.
class SingletonAdvertisementAdapter {
  public:
    virtual ~SingletonAdvertisementAdapter() = default;

    void Load(SingletonAdvertisement& advertisement);
    void Show(SingletonAdvertisement& advertisement);
    void Remove(const SingletonAdvertisement& advertisement);

    // The network's reports.
    void OnLoadSuccessfully(const std::string& placement_id);
    void OnLoadFailed(const std::string& placement_id, const std::string& message);
    void OnAdvertisementPerformCompleted(const std::string& placement_id);
    void OnAdvertisementPerformFailed(const std::string& placement_id, const std::string& message);
    void OnAdvertisementInvalid(const std::string& placement_id);
    void OnAdvertisementClicked(const std::string& placement_id);

    virtual bool IsPlacementLoaded(const std::string& placement_id) const = 0;

  protected:
    virtual void LoadPlacement(const std::string& placement_id) = 0;
    virtual void ShowPlacement(const std::string& placement_id) = 0;

  private:
    using Reference = std::weak_ptr<SingletonAdvertisement>;
    using Lists = std::map<std::string, std::vector<Reference>>;
    using Adverts = std::vector<std::shared_ptr<SingletonAdvertisement>>;

    static Reference ReferenceTo(const SingletonAdvertisement& advertisement);
    // All that still exist, the latest first. The list is empty afterwards.
    static Adverts Take(Lists& lists, const std::string& placement_id);
    std::shared_ptr<SingletonAdvertisement> Performing(const std::string& placement_id) const;
    void EndShow(const std::string& placement_id, AdvertisementEvent event, const std::string& message);
    void LoadNewAdvertisementAfterShowIfNecessary();
    engine::Step LoadAfterShow();

    std::map<std::string, Reference> mPerformingDictionary;
    Lists mLoadingDictionary;
    Lists mLoadedDictionary;
    bool mIsInShowing = false;
    Adverts mShouldLoadAfterShowAdvertisementQueue;
    engine::StepHandle m_next_load;
};

}  // namespace game::Advertisement
