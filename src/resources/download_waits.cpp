/*
 * Keeps callbacks that wait for a file and runs them once it is readable. Add and Replace store
 * them by package and file, and Poll, meant to be called on every frame, takes out the finished
 * waits and runs them.
 */
#include "resources/download_waits.h"

#include <utility>
#include <vector>

#include "core/bus/bin_database.h"
#include "core/bus/session.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "resources/asset_update_manager.h"
#include "resources/named_queue.h"

namespace game {
namespace {

struct Wait {
    std::string package;
    std::string file;
    std::vector<DownloadWaits::Callback> callbacks;
    DownloadWaits::Callback latest;
};

SessionPart<NamedQueue<Wait>> s_waits;  // by package and file

Wait& WaitFor(const std::string& package, const std::string& file) {
    return s_waits->Add(package + "/" + file, {package, file, {}, {}});
}

}  // namespace

bool IsReadable(const std::string& package, const std::string& file) {
    return AssetUpdateManager::IsAssetDownloaded(package, file, false, NORMAL_DOWNLOAD) &&
           !AssetUpdateManager::IsBeingFetched(package, file);
}

// Differs from IsReadable only in the true passed to IsAssetDownloaded.
bool IsReadableOrFetched(const std::string& package, const std::string& file) {
    return AssetUpdateManager::IsAssetDownloaded(package, file, true, NORMAL_DOWNLOAD) &&
           !AssetUpdateManager::IsBeingFetched(package, file);
}

void DownloadWaits::Add(const std::string& package, const std::string& file, Callback callback) {
    WaitFor(package, file).callbacks.push_back(std::move(callback));
}

void DownloadWaits::Replace(const std::string& package, const std::string& file, Callback callback) {
    WaitFor(package, file).latest = std::move(callback);
}

void DownloadWaits::Poll() {
    constexpr int kFramesBetweenLooks = 5;
    // Looks on frames 0, 5, 10 and so on, and not before the login is over.
    if (s_waits->Empty() || engine::Time::FrameCount() % kFramesBetweenLooks != 0 ||
        !BinDatabase::LoginOver())
        return;
    // Names are collected first because Take changes the queue that the loop walks.
    std::vector<std::string> ready;
    for (const auto& [name, wait] : *s_waits)
        if (IsReadable(wait.package, wait.file)) ready.push_back(name);
    std::vector<Wait> waits;
    for (const std::string& name : ready)
        waits.push_back(s_waits->Take(name));
    // The waits have left the queue by now, so a callback may add a new wait for the same file.
    // The latest replacement runs before the added callbacks.
    for (const Wait& wait : waits) {
        if (wait.latest) engine::Guarded(wait.file, wait.latest);
        for (const Callback& callback : wait.callbacks)
            engine::Guarded(wait.file, callback);
    }
}

}  // namespace game
