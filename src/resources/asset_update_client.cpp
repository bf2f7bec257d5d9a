/*
 * Runs one background thread that takes ended transfers from an inbox, has AssetUpdateManager put
 * each into place and reports it back as a result or a retry. The thread sleeps until there are
 * transfers or manifests, and writes the manifests before it starts on the batch. A stop request
 * or a full disk ends its loop; Init starts it anew.
 */
#include "resources/asset_update_client.h"

#include <atomic>
#include <condition_variable>
#include <iterator>
#include <mutex>
#include <thread>
#include <utility>

#include "core/logs/bugly_report_manager.h"
#include "core/logs/debuger.h"
#include "platform/system/guard.h"
#include "resources/asset_update_manager.h"

namespace game {
namespace {

constexpr size_t kBusyBatch = 4;

struct Saver {
    std::thread thread;
    std::atomic<bool> is_stopping{false};
    // The batch being saved, without what still waits in the inbox. Atomic, because IsIOBusy reads
    // it without the lock.
    std::atomic<size_t> batch_size{0};
    int32_t save_max_count = 5;

    std::mutex lock;
    std::condition_variable changed;
    std::vector<Transfer> inbox;
    bool has_manifests = false;

    bool IsOver() const { return is_stopping || AssetUpdateManager::IsDiskFull(); }
    void Run();
    void SaveBatch(const std::vector<Transfer>& batch);
};

// Never destroyed: a client that just returns from main leaves its thread behind.
Saver& TheSaver() {
    static auto* s_saver = new Saver;
    return *s_saver;
}

// The lock is held except during the writing and saving, so callers can add transfers while a
// batch is at work.
void Saver::Run() {
    std::unique_lock guard(lock);
    while (!IsOver()) {
        if (inbox.empty() && !has_manifests) {
            // A wake-up proves nothing by itself; the loop tests the stop conditions and the inbox
            // again.
            changed.wait(guard);
            continue;
        }
        const std::vector<Transfer> batch = std::exchange(inbox, {});
        has_manifests = false;
        guard.unlock();
        engine::Guarded("manifests", AssetUpdateManager::WriteManifests);
        batch_size = batch.size();
        SaveBatch(batch);
        batch_size = 0;
        guard.lock();
    }
    Debuger::Log("[Download] Thread Stop");
}

void Saver::SaveBatch(const std::vector<Transfer>& batch) {
    // Taken once for the whole batch, so the reported cost leaves out the time a transfer waits
    // behind others of its batch.
    const auto now = std::chrono::steady_clock::now();
    for (const Transfer& transfer : batch) {
        const AssetRecord& asset = transfer->m_asset_info;
        bool is_saved = false;
        try {
            is_saved = AssetUpdateManager::MovePreAssetToDisk(*asset);
        } catch (const SaveStopped&) {
            // The rest of the batch is dropped without a result or a retry, since the thread is
            // ending.
            return;
        } catch (const std::exception& error) {
            // Any other error leaves is_saved false, so the asset goes on to the retry below and
            // the batch continues.
            BuglyReportManager::AddException(error);
            Debuger::LogError(std::string("ProcessAssetsLoading2SaveFile Error!") + error.what());
        }
        if (is_saved) {
            const auto cost =
                std::chrono::duration_cast<std::chrono::milliseconds>(now - transfer->m_acc_begin_time);
            AssetUpdateManager::AddDownloadedInfoList({{asset, false, cost.count()}});
            continue;
        }
        Debuger::LogError("-------------[Download]Save Download Fail:" + asset->m_asset_name);
        // With a full disk another attempt would fail too, so nothing more is queued and Run ends.
        if (AssetUpdateManager::IsDiskFull()) return;
        AssetUpdateManager::AddReDownLoadedList({asset});
    }
}

}  // namespace

// An earlier thread is joined first: assigning to a std::thread that is still joinable terminates
// the program.
void AssetUpdateClient::Init() {
    UnInit();
    Saver& saver = TheSaver();
    saver.is_stopping = false;
    saver.save_max_count = 5;
    saver.thread = std::thread([&saver] { saver.Run(); });
}

void AssetUpdateClient::UnInit() {
    Saver& saver = TheSaver();
    if (!saver.thread.joinable()) return;
    {
        const std::lock_guard guard(saver.lock);
        // Set under the lock, so that the thread cannot miss the notification between its test and
        // its wait.
        saver.is_stopping = true;
        saver.inbox.clear();
    }
    saver.changed.notify_one();
    saver.thread.join();
}

void AssetUpdateClient::AddDownloadedList(const std::vector<Transfer>& transfers) {
    Saver& saver = TheSaver();
    {
        const std::lock_guard guard(saver.lock);
        saver.inbox.insert(saver.inbox.end(), transfers.begin(), transfers.end());
    }
    saver.changed.notify_one();
}

void AssetUpdateClient::WakeUp() {
    {
        const std::lock_guard guard(TheSaver().lock);
        TheSaver().has_manifests = true;
    }
    TheSaver().changed.notify_one();
}

void AssetUpdateClient::SetSaveDiskCout(int32_t count) {
    TheSaver().save_max_count = count;
}

bool AssetUpdateClient::IsIOBusy() {
    return TheSaver().batch_size > kBusyBatch;
}

void AssetUpdateClient::CheckStop() {
    if (TheSaver().is_stopping) throw SaveStopped();
}

}  // namespace game
