#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "platform/engine/component.h"
#include "resources/asset_record.h"

namespace engine {
class Download;
}

namespace game {

enum ASSET_DOWNLOAD_STATUS : int32_t {
    TO_DOWNLOAD,
    DOWNLOADING,
    DOWNLOAD_SUC,
    DOWNLOAD_FAILED,
    DOWNLOAD_DISKFULL
};

class DownloadHelper;

// One transfer. Its worker writes the byte count and the status, everything else belongs to the main thread.
struct DownloadAssetInfo {
    AssetRecord m_asset_info;
    std::atomic<int64_t> m_loaded_size{0};
    std::atomic<int32_t> m_down_load_status{TO_DOWNLOAD};
    int32_t m_result = TO_DOWNLOAD;  // the status in which it was taken as ended; a stalled one still runs
    int64_t m_last_loaded_size = 0;  // at the last look for a stall
    double m_begin_time = 0;         // real seconds
    double m_last_begin_time = 0;
    std::chrono::steady_clock::time_point m_acc_begin_time;
    std::unique_ptr<DownloadHelper> m_download_helper;  // last, so that its thread ends first
};
using Transfer = std::shared_ptr<DownloadAssetInfo>;

// Fetches one file on a thread of its own, into the temporary file beside the asset's place. The whole body
// is always fetched; whether it is the right one is for the save thread to say.
class DownloadHelper {
  public:
    DownloadHelper();
    ~DownloadHelper();
    void BeginDownLoad(DownloadAssetInfo& transfer);
    // The transfer ends soon, with a failure unless it was over already.
    void Cancel();
    // The thread has nothing left to do, so that destroying the helper doesn't wait.
    bool HasEnded() const { return m_has_ended; }

  private:
    void AsyDownLoad(DownloadAssetInfo& transfer, const std::string& full_name);
    void Fetch(DownloadAssetInfo& transfer, const std::string& full_name);

    std::unique_ptr<engine::Download> m_download;
    std::atomic<bool> m_has_ended{false};
    std::thread m_thread;
};

// The queue of what is to be fetched and the transfers that run, looked after once a frame. Main thread.
class AssetDownloadManager {
  public:
    using Callback = std::function<void(const std::vector<Transfer>&)>;

    static void Init();
    // Ends every transfer and waits until their threads are gone.
    static void UnInit();

    // Higher priorities first, then smaller files. An asset stands in the queue once: the new request takes
    // the place of an earlier one.
    static void AddWaitList(const AssetRecord& asset);
    // The file that arrived has been put into place (or refused): its place may be written to again.
    static void FinishSaving(const AssetInfo& asset);
    // Takes a request back.
    static void RemoveWaiting(const AssetInfo& asset);

    static bool HasReachLimit();  // two transfers run
    static bool HasReachLimitByPriority(int32_t priority);
    static bool CanDownloadAsset(const AssetInfo& asset);
    // Bytes that the running transfers have received. Those of a third or later attempt are new only once it
    // gets further than the ones before.
    static int64_t GetDownloadingSize(bool only_new = false);

    // Called in every frame in which transfers run, with those that have ended.
    static void SetDownLoadedCallback(Callback callback);

    static void ProcessAssetsWait2Downloading();
    static void ProcessAssetsDownloadingStatus();
};

class AssetDownloadHelper : public engine::Component {
  public:
    void Update() override;
    void Quitting() override { AssetDownloadManager::UnInit(); }
};

}  // namespace game
