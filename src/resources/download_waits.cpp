#include "resources/download_waits.h"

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

std::vector<DownloadWaits::Callback>& DownloadWaits::CallbacksFor(const std::string& package,
                                                                  const std::string& file) {
    return m_waits.Add(package + "/" + file, {package, file, {}}).callbacks;
}

void DownloadWaits::Add(const std::string& package, const std::string& file, Callback callback) {
    CallbacksFor(package, file).push_back(std::move(callback));
}

void DownloadWaits::Replace(const std::string& package, const std::string& file, Callback callback) {
    CallbacksFor(package, file) = {std::move(callback)};
}

void DownloadWaits::Poll() {
    constexpr int kFramesBetweenLooks = 5;
    if (m_waits.Empty() || engine::Time::FrameCount() % kFramesBetweenLooks != 0 || !BinDatabase::LoginOver())
        return;
    std::vector<std::string> ready;
    for (const auto& [name, wait] : m_waits)
        if (IsReadable(wait.package, wait.file)) ready.push_back(name);
    std::vector<Wait> waits;
    for (const std::string& name : ready)
        waits.push_back(m_waits.Take(name));
    for (const Wait& wait : waits)
        for (const Callback& callback : wait.callbacks)
            engine::Guarded(wait.file, callback);
}

}  // namespace game
