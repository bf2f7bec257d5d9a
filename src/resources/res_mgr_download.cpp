// Fetching assets before they are needed.
#include <algorithm>
#include <map>

#include "core/bus/session.h"
#include "resources/asset_places.h"
#include "resources/asset_update_manager.h"
#include "resources/res_mgr.h"

namespace game {
namespace {

// What the current list found missing, by asset name.
SessionPart<std::map<std::string, AssetRecord>> s_missing;

// Flattens a path into the name the update manager is asked for: "ui/main" becomes "ui%main", plus
// the bundle extension if wanted. A flat name passes through unchanged when need_suffix is false,
// which lets BeginDownLoadAssetBundle hand its result on to BeginDownLoadAsset.
std::string FileName(std::string path, bool need_suffix) {
    std::ranges::replace(path, '/', '%');
    return need_suffix ? path.append(kBundleExtension) : path;
}

std::string CharacterPackage() {
    const ObjectPoolPro* pool = ResMgr::Pool(POOL_TYPE::Charactor);
    return pool ? pool->PackageName() : std::string();
}

std::vector<std::string> CharacterPaths(const std::vector<std::string>& names) {
    std::vector<std::string> paths;
    for (const std::string& name : names)
        paths.push_back(CharacterPath(name, ResMgr::GetResourceLevelPath()));
    return paths;
}

}  // namespace

void ResMgr::PreDownLoadAsset(const std::string& package, const std::string& path, int32_t priority,
                              bool need_suffix) {
    // The answer is dropped: the call matters for asking with true in third place, where
    // GetPreDownLoadProgress passes false.
    AssetUpdateManager::IsAssetDownloaded(package, FileName(path, need_suffix), true, priority);
}

void ResMgr::PreDownLoadAssetList(const std::string& package, const std::vector<std::string>& paths,
                                  int32_t priority, bool need_suffix) {
    for (const std::string& path : paths)
        PreDownLoadAsset(package, path, priority, need_suffix);
}

void ResMgr::PreDownLoadCharacterList(const std::vector<std::string>& names) {
    PreDownLoadAssetList(CharacterPackage(), CharacterPaths(names), 0, true);
}

void ResMgr::BeginDownLoadAsset(const std::string& package, const std::string& name) {
    const std::string file = FileName(name, false);
    const AssetRecord asset = AssetUpdateManager::GetAssetInfo(package, file);
    // An asset without a record is passed over. emplace leaves an existing entry alone, so a file
    // listed twice counts once in the sums.
    if (asset && !AssetUpdateManager::IsAssetDownloaded(package, file, true, NORMAL_DOWNLOAD))
        s_missing->emplace(file, asset);
}

void ResMgr::BeginDownLoadAssetBundle(const std::string& package, const std::string& path) {
    BeginDownLoadAsset(package, FileName(path, true));
}

void ResMgr::BeginDownLoadAssetList(const std::string& package, const std::vector<std::string>& paths) {
    BeginDownLoadMultiPkgAssetList(std::vector<std::string>(paths.size(), package), paths);
}

// Pairs packages and paths by index and stops at the end of the shorter list. Clearing first makes
// the sums below speak of this list alone; a direct call to BeginDownLoadAsset adds to what is
// there.
void ResMgr::BeginDownLoadMultiPkgAssetList(const std::vector<std::string>& packages,
                                            const std::vector<std::string>& paths) {
    s_missing->clear();
    for (size_t i = 0; i < std::min(packages.size(), paths.size()); ++i)
        BeginDownLoadAssetBundle(packages[i], paths[i]);
}

void ResMgr::BeginDownLoadCharacterList(const std::vector<std::string>& names) {
    BeginDownLoadAssetList(CharacterPackage(), CharacterPaths(names));
}

// Sums what was missing when the list was begun. Entries stay after their download ends, so the
// figure does not shrink.
int64_t ResMgr::GetDownLoadSize() {
    int64_t size = 0;
    for (const auto& [name, asset] : *s_missing)
        size += asset->m_size;
    return size;
}

// Weighs files by size and counts one only when it is reported as downloaded: with sizes 300 and
// 100 and just the first one here, 300 / 400 gives 0.75. An empty list gives 1, which also avoids
// dividing by zero.
float ResMgr::GetPreDownLoadProgress() {
    double total = 0;
    double done = 0;
    for (const auto& [name, asset] : *s_missing) {
        total += asset->m_size;
        if (AssetUpdateManager::IsAssetDownloaded(asset->m_pkg_name, name, false, NORMAL_DOWNLOAD))
            done += asset->m_size;
    }
    return total > 0 ? static_cast<float>(done / total) : 1;
}

std::vector<std::string> ResMgr::GetPreDownloadDynIconList() {
    // The first list that says anything holds for the rest of the run.
    static auto* s_icons = new std::vector<std::string>;
    if (!s_icons->empty()) return *s_icons;
    for (const AssetRecord& asset : AssetUpdateManager::GetSvrFileList(kIconPackage)) {
        const std::string& name = asset->m_asset_name;
        // For a name without the extension find gives npos, and substr then keeps the whole name.
        if (name.starts_with("bg_") || name.starts_with("icon_"))
            s_icons->push_back(name.substr(0, name.find(kBundleExtension)));
    }
    return *s_icons;
}

}  // namespace game
