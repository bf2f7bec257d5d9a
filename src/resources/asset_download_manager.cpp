/*
 * Requests wait in a sorted queue, one per target, until a frame finds a free slot and starts a
 * worker thread that fetches the file. The main thread then polls the worker's atomic status and
 * byte count, takes ended or stalled transfers out of the running list and hands them to the
 * callback. All this state sits in one Scheduler without a lock, so only the main thread may touch
 * it. A target that arrived stays reserved until FinishSaving is called for it, and a cancelled
 * one until its thread has noticed.
 */
#include "resources/asset_download_manager.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/files/file_util.h"
#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "platform/system/clock.h"
#include "platform/system/download.h"
#include "platform/system/error.h"
#include "platform/system/whole_file.h"
#include "resources/asset_names.h"
#include "resources/asset_update_client.h"
#include "resources/asset_update_manager.h"

namespace game {
namespace {

constexpr size_t kMostTransfers = 2;
// Requests at or below this priority run one at a time, which keeps the second slot free for more
// urgent ones.
constexpr int32_t kLimitedPriority = 0;
constexpr int32_t kLargeSize = 5 << 20;  // two files of this size do not run side by side
constexpr double kStallSeconds = 7;
constexpr size_t kLostNetwork = 3;  // files
constexpr double kPauseWithoutNetwork = 4;

struct Waiting {
    // Priority and size are copies, so a later change to the shared record cannot upset the order
    // of the set.
    int32_t priority;
    int32_t size;
    uint64_t number;
    AssetRecord asset;

    // The newest of equals comes first.
    bool operator<(const Waiting& other) const {
        // Smaller tuples come first, so priority and number are turned round: priority 1 with 900
        // bytes precedes priority 0 with 10, and number 5 precedes number 4 when the rest is
        // equal. The priority is widened because the lowest int32_t has no negative of its own
        // width. As numbers differ, the set never drops an insertion as a duplicate.
        return std::tuple(-int64_t(priority), size, ~number) <
               std::tuple(-int64_t(other.priority), other.size, ~other.number);
    }
};

struct Scheduler {
    std::set<Waiting> queue;
    // The iterators stay valid until their own element is erased, so an entry must leave both
    // containers together, as in Remove.
    std::unordered_map<std::string, std::set<Waiting>::iterator> places;  // by target
    uint64_t last_number = 0;

    std::vector<Transfer> running;
    std::vector<Transfer> ending;            // given up, but their threads have not noticed yet
    std::unordered_set<std::string> saving;  // targets whose file has arrived and is being put into place
    AssetDownloadManager::Callback callback;

    // Files that failed at their last address since anything arrived. Several of them mean that the network
    // is gone, and it is asked only now and then; a single one waits for its own next attempt and for nothing
    // else.
    std::unordered_set<std::string> lost;
    double next_start = 0;

    // Two transfers into one file would spoil both.
    bool IsTaken(const std::string& target) const {
        const auto is_target = [&](const Transfer& transfer) {
            return TargetOf(*transfer->m_asset_info) == target;
        };
        // Transfers that were given up count too: until their threads stop, they may still write
        // to the same temporary file.
        return saving.contains(target) || std::any_of(running.begin(), running.end(), is_target) ||
               std::any_of(ending.begin(), ending.end(), is_target);
    }
    // RemoveWaiting passes the very key stored in places, so target must not be read once the
    // entry is erased.
    void Remove(const std::string& target) {
        const auto place = places.find(target);
        if (place == places.end()) return;
        queue.erase(place->second);
        places.erase(place);
    }
    void Start(AssetRecord asset);
    void Take(const Transfer& transfer);
};

Scheduler& TheScheduler() {
    // Never deleted, so its destructor doesn't run at program exit; UnInit is what ends the
    // threads.
    static auto* s_scheduler = new Scheduler;
    return *s_scheduler;
}

void Scheduler::Start(AssetRecord asset) {
    const auto transfer = std::make_shared<DownloadAssetInfo>();
    // The count lives in the record and not in the transfer, so it goes on when the same record is
    // queued again.
    ++asset->m_retry_times;
    transfer->m_asset_info = std::move(asset);
    transfer->m_begin_time = transfer->m_last_begin_time = engine::Time::OutsideSeconds();
    transfer->m_acc_begin_time = std::chrono::steady_clock::now();
    transfer->m_download_helper = std::make_unique<DownloadHelper>();
    // With three files lost, each start delays the next: one at second 100 allows no other before
    // second 104.
    if (lost.size() >= kLostNetwork) next_start = transfer->m_begin_time + kPauseWithoutNetwork;
    running.push_back(transfer);
    // The worker keeps a plain reference to the transfer. That holds because the transfer owns the
    // helper, whose destructor joins the thread.
    transfer->m_download_helper->BeginDownLoad(*transfer);
}

// A transfer that has ended, well or not.
void Scheduler::Take(const Transfer& transfer) {
    const std::string& name = transfer->m_asset_info->m_asset_name;
    const double now = engine::Time::OutsideSeconds();
    // The worker may still change the status, so it is read once and all later decisions use this
    // copy.
    transfer->m_result = transfer->m_down_load_status;
    int64_t& most_loaded = transfer->m_asset_info->m_most_loaded;
    most_loaded = std::max<int64_t>(most_loaded, transfer->m_loaded_size);
    // Still downloading here means stalled, as the caller passes on an unfinished transfer for no
    // other reason.
    if (transfer->m_result == DOWNLOADING) {
        const std::string message = "[Download]Time Out Download:" + name + ", cost time:" +
                                    std::to_string(static_cast<int64_t>(now - transfer->m_begin_time));
        Debuger::LogError(message);
        if (LogManager::HandedIn().send_telemetry) LogManager::HandedIn().send_telemetry(message);
        transfer->m_download_helper->Cancel();
        // Keeps the transfer alive until its thread has ended; dropping it now could make the main
        // thread wait in the join.
        ending.push_back(transfer);
    } else {
        // The join in the destructor is short, since setting the status is nearly the last thing
        // the worker does.
        transfer->m_download_helper.reset();
    }
    if (transfer->m_result == DOWNLOAD_SUC) {
        lost.clear();
        next_start = 0;
        saving.insert(TargetOf(*transfer->m_asset_info));
        return;
    }
    if (transfer->m_result == DOWNLOAD_FAILED)
        Debuger::LogError("-------------[Download]Fail Download:" + name);
    if (transfer->m_result == DOWNLOAD_DISKFULL)
        Debuger::LogError("-------------[Download]Disk Full:" + name);
    // As lost is a set, one file that fails again and again counts once and cannot bring about the
    // pause alone.
    if (!AssetUpdateManager::HasOtherAddress(*transfer->m_asset_info))
        lost.insert(TargetOf(*transfer->m_asset_info));
}

// The temporary file appears only when a transfer is complete.
bool HasArrived(const AssetInfo& asset, const std::string& full_name) {
    // With an error code, file_size doesn't throw for a missing file but returns the largest
    // uintmax_t, which equals no size of zero or more.
    std::error_code missing;
    const auto size = static_cast<uintmax_t>(asset.m_size);
    return std::filesystem::file_size(full_name + std::string(kPersistExtension), missing) == size ||
           (std::filesystem::file_size(full_name, missing) == size && AssetUpdateManager::IsInPlace(asset));
}

}  // namespace

DownloadHelper::DownloadHelper() = default;

DownloadHelper::~DownloadHelper() {
    // Cancelling comes first, or the join would last as long as the rest of the transfer. The join
    // itself is needed because destroying a joinable std::thread terminates the program.
    Cancel();
    if (m_thread.joinable()) m_thread.join();
}

void DownloadHelper::BeginDownLoad(DownloadAssetInfo& transfer) {
    // Set before the thread exists; afterwards it could overwrite the final status of a quick
    // worker.
    transfer.m_down_load_status = DOWNLOADING;
    m_download = std::make_unique<engine::Download>(AssetUpdateManager::GetRealUrl(*transfer.m_asset_info));
    m_thread = std::thread(
        [this, &transfer, full_name = AssetUpdateManager::GetAssetFullName(*transfer.m_asset_info)] {
            AsyDownLoad(transfer, full_name);
        });
}

void DownloadHelper::Cancel() {
    if (m_download) m_download->Cancel();
}

void DownloadHelper::AsyDownLoad(DownloadAssetInfo& transfer, const std::string& full_name) {
    int32_t status = DOWNLOAD_FAILED;
    // An exception that left the thread's function would terminate the program, so failures are
    // turned into a status here.
    try {
        // A file left by an earlier attempt counts as a success without any traffic, and the
        // loaded size then stays 0.
        if (!HasArrived(*transfer.m_asset_info, full_name)) Fetch(transfer, full_name);
        status = DOWNLOAD_SUC;
    } catch (const engine::DownloadCancelled&) {
        Debuger::LogError("download cancel!");
    } catch (const engine::DiskFullError&) {
        status = DOWNLOAD_DISKFULL;
    } catch (const std::exception& error) {
        Debuger::LogError(std::string("download fail") + error.what());
    }
    transfer.m_down_load_status = status;
    // Comes last, because the main thread takes this flag as leave to destroy the helper and the
    // transfer.
    m_has_ended = true;
}

void DownloadHelper::Fetch(DownloadAssetInfo& transfer, const std::string& full_name) {
    // Opened before anything is created, so a failure here leaves neither a folder nor a file
    // behind.
    const int64_t length = m_download->Open();
    CFileUtil::CreateDirectory(full_name.substr(0, full_name.rfind('/')));
    engine::FileReplacement file(full_name + std::string(kPersistExtension));
    // Some room, as the listed size may be wrong while the sum is right; but no room for a whole disk.
    const int64_t most = int64_t{transfer.m_asset_info->m_size} * 2 + (1 << 20);
    if (length > 0) {
        // The limit is checked before each write, so the file can exceed it by one piece at most.
        // An asset listed with 1,000,000 bytes may reach 3,048,576 before the next piece is
        // refused.
        m_download->Read([&](std::string_view bytes) {
            if (transfer.m_loaded_size > most)
                throw engine::InputOutputError(transfer.m_asset_info->m_asset_name + " has no end");
            file.Write(bytes);
            transfer.m_loaded_size += static_cast<int64_t>(bytes.size());
        });
    }
    // Reached only if nothing threw. HasArrived relies on this when it takes a temporary file of
    // the right size as complete.
    file.Commit();
}

void AssetDownloadManager::Init() {
    if (engine::SceneObject* helper = Manager::GetManagerObj()) helper->GetOrAdd<AssetDownloadHelper>();
}

void AssetDownloadManager::UnInit() {
    Scheduler& scheduler = TheScheduler();
    // All are cancelled before any is destroyed, so the threads wind down side by side and not one
    // after another.
    for (const auto* transfers : {&scheduler.running, &scheduler.ending})
        for (const Transfer& transfer : *transfers)
            transfer->m_download_helper->Cancel();
    // The callback outlives the reset, so a later update needn't register it again.
    Callback callback = std::move(scheduler.callback);
    scheduler = Scheduler();
    scheduler.callback = std::move(callback);
}

void AssetDownloadManager::AddWaitList(const AssetRecord& asset) {
    Scheduler& scheduler = TheScheduler();
    const std::string target = TargetOf(*asset);
    // Without this the set would keep both requests, since their numbers differ, and emplace would
    // leave the old iterator in places.
    scheduler.Remove(target);
    const auto place =
        scheduler.queue.insert({asset->m_priority, asset->m_size, ++scheduler.last_number, asset}).first;
    scheduler.places.emplace(target, place);
}

void AssetDownloadManager::FinishSaving(const AssetInfo& asset) {
    // Must follow every successful transfer, also when the file was refused; until then IsTaken
    // holds back new requests for the target.
    TheScheduler().saving.erase(TargetOf(asset));
}

void AssetDownloadManager::RemoveWaiting(const AssetInfo& asset) {
    const auto place = TheScheduler().places.find(TargetOf(asset));
    // A request for the same target with other contents has a different sum and stays in the
    // queue.
    if (place != TheScheduler().places.end() && place->second->asset->m_md5 == asset.m_md5)
        TheScheduler().Remove(place->first);
}

bool AssetDownloadManager::HasReachLimit() {
    return TheScheduler().running.size() >= kMostTransfers;
}

bool AssetDownloadManager::HasReachLimitByPriority(int32_t priority) {
    return priority <= kLimitedPriority &&
           std::any_of(TheScheduler().running.begin(), TheScheduler().running.end(),
                       [](const Transfer& transfer) {
                           return transfer->m_asset_info->m_priority <= kLimitedPriority;
                       });
}

bool AssetDownloadManager::CanDownloadAsset(const AssetInfo& asset) {
    return asset.m_size < kLargeSize ||
           std::ranges::none_of(TheScheduler().running, [](const Transfer& transfer) {
               return transfer->m_asset_info->m_size >= kLargeSize;
           });
}

int64_t AssetDownloadManager::GetDownloadingSize(bool only_new) {
    int64_t size = 0;
    for (const Transfer& transfer : TheScheduler().running) {
        const AssetInfo& asset = *transfer->m_asset_info;
        const int64_t loaded = transfer->m_loaded_size;
        // If earlier attempts got to 3,000 bytes, a third one counts as 0 at 2,500 and with all
        // its 3,001 bytes at 3,001.
        if (!only_new || asset.m_retry_times <= 2 || loaded > asset.m_most_loaded) size += loaded;
    }
    return size;
}

void AssetDownloadManager::SetDownLoadedCallback(Callback callback) {
    TheScheduler().callback = std::move(callback);
}

void AssetDownloadManager::ProcessAssetsWait2Downloading() {
    Scheduler& scheduler = TheScheduler();
    if (HasReachLimit() || AssetUpdateClient::IsIOBusy()) return;
    if (engine::Time::OutsideSeconds() < scheduler.next_start) return;
    for (const Waiting& waiting : scheduler.queue) {
        // A copy of the pointer, because Remove destroys the queue entry that waiting refers to.
        // For the same reason the loop must not go on after it.
        const AssetRecord asset = waiting.asset;
        const std::string target = TargetOf(*asset);
        // Only this entry is held back; a smaller file or another target further down may still
        // start.
        if (!CanDownloadAsset(*asset) || scheduler.IsTaken(target)) continue;
        // Ends the search, as the queue is sorted by priority and everything further down falls
        // under the same limit.
        if (HasReachLimitByPriority(asset->m_priority)) return;
        scheduler.Remove(target);
        scheduler.Start(asset);
        return;  // one start per frame
    }
}

void AssetDownloadManager::ProcessAssetsDownloadingStatus() {
    Scheduler& scheduler = TheScheduler();
    std::erase_if(scheduler.ending,
                  [](const Transfer& transfer) { return transfer->m_download_helper->HasEnded(); });
    if (scheduler.running.empty()) return;
    const double now = engine::Time::OutsideSeconds();
    std::vector<Transfer> ended;
    // Runs backwards so that erasing an element doesn't shift those still to be visited.
    for (size_t i = scheduler.running.size(); i-- > 0;) {
        const Transfer transfer = scheduler.running[i];
        if (transfer->m_down_load_status == DOWNLOADING) {
            const int64_t loaded = transfer->m_loaded_size;
            // Progress is compared once per window. If 500 bytes have come 7 seconds after the
            // start, a new window begins; if there are still 500 when that one ends, the transfer
            // is given up.
            if (now - transfer->m_last_begin_time < kStallSeconds) continue;
            if (loaded != transfer->m_last_loaded_size) {
                transfer->m_last_begin_time = now;
                transfer->m_last_loaded_size = loaded;
                continue;
            }
        }
        scheduler.running.erase(scheduler.running.begin() + static_cast<ptrdiff_t>(i));
        scheduler.Take(transfer);
        ended.push_back(transfer);
    }
    if (scheduler.callback) scheduler.callback(ended);
    // Last, because a listener may fail or end the whole update.
    for (const Transfer& transfer : ended)
        if (transfer->m_result == DOWNLOAD_DISKFULL) MsgManager::Broadcast("system:action_disk_full");
}

void AssetDownloadHelper::Update() {
    // Starting comes before checking, so a slot that becomes free in this frame is filled in the
    // next one at the earliest.
    AssetDownloadManager::ProcessAssetsWait2Downloading();
    AssetDownloadManager::ProcessAssetsDownloadingStatus();
}

}  // namespace game
