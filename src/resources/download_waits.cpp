#include "resources/download_waits.h"

#include <algorithm>
#include <utility>

#include "core/bus/bin_database.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "resources/asset_update_manager.h"

namespace game {

bool IsReadable(const std::string& package, const std::string& file) {
    return AssetUpdateManager::IsAssetDownloaded(package, file, false, NORMAL_DOWNLOAD) &&
           !AssetUpdateManager::IsBeingFetched(package, file);
}

DownloadWaits::Wait& DownloadWaits::Find(const std::string& package, const std::string& file) {
    const auto place = std::ranges::find_if(
        m_waits, [&](const Wait& wait) { return wait.package == package && wait.file == file; });
    return place != m_waits.end() ? *place : m_waits.emplace_back(Wait{package, file, {}});
}

void DownloadWaits::Add(const std::string& package, const std::string& file, Callback callback) {
    Find(package, file).callbacks.push_back(std::move(callback));
}

void DownloadWaits::Replace(const std::string& package, const std::string& file, Callback callback) {
    std::vector<Callback>& callbacks = Find(package, file).callbacks;
    callbacks.clear();
    callbacks.push_back(std::move(callback));
}

void DownloadWaits::Poll() {
    constexpr int kFramesBetweenLooks = 5;
    if (m_waits.empty() || engine::Time::FrameCount() % kFramesBetweenLooks != 0 || !BinDatabase::LoginOver())
        return;
    std::vector<Wait> ready;
    std::erase_if(m_waits, [&](Wait& wait) {
        if (!IsReadable(wait.package, wait.file)) return false;
        ready.push_back(std::move(wait));
        return true;
    });
    for (const Wait& wait : ready)
        for (const Callback& callback : wait.callbacks)
            engine::Guarded(wait.file, callback);
}

}  // namespace game
