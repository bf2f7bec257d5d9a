/*
 * Carries assets from a request to their place on the disk. A request enters the wanted table and
 * the download queue; ended transfers go to the save thread and return as results, which update
 * registry and manifests, or as retries, which queue again after a pause. The helper's Update
 * drives these steps, and the save thread hands its outcomes over through locked lists. Init has
 * to come first; LoadMeta resets the progress counters and so belongs before CheckBaseFile, which
 * adds to them.
 */
#include "resources/asset_update_manager.h"

#include <atomic>
#include <deque>
#include <filesystem>
#include <mutex>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "core/bus/bin_database.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/files/digest.h"
#include "core/files/file_util.h"
#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "core/settings/config_util.h"
#include "core/settings/url_replace_model.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "resources/asset_names.h"
#include "resources/manifest_keeper.h"
#include "resources/svr_meta_manager.h"

namespace game {
namespace {

// A package brings thousands of results at once; more than this are too many for one frame.
constexpr size_t kResultsPerFrame = 400;
// Compared with the transfers started: where there is a backup address, a count of 4 still uses
// the first address and 5 uses the backup.
constexpr int32_t kLastTryAtFirstAddress = 4;

// A failed asset and the moment, on the clock of Time::OutsideSeconds, from which it may be queued
// again.
struct Retry {
    double due;
    AssetRecord asset;
};

// A list filled by one thread and emptied by another. Take swaps the whole list out, so the items
// are worked on without holding the lock.
template <class T>
struct HandOver {
    std::mutex lock;
    std::vector<T> items;

    void Add(const std::vector<T>& added) {
        const std::lock_guard guard(lock);
        items.insert(items.end(), added.begin(), added.end());
    }
    void Add(T added) {
        const std::lock_guard guard(lock);
        items.push_back(std::move(added));
    }
    std::vector<T> Take() {
        const std::lock_guard guard(lock);
        return std::exchange(items, {});
    }
};

// The manager's whole state. The plain maps, sets, queues and counters have no lock and must be
// used from one thread; what other threads deliver goes through the HandOver lists, the atomic
// flag or the registry with its own lock.
struct Content {
    bool has_init = false;
    std::string root;
    AssetRegistry registry;
    ManifestKeeper manifests;
    std::string pkg_version;

    // What has been asked for and is not in place yet, by target.
    std::unordered_map<std::string, AssetRecord> wanted;
    // The wanted files that the current update waits for, and their bytes.
    std::unordered_set<std::string> counted;
    // Grows once per counted file, while loaded_size grows with each recorded download, counted or
    // not.
    int64_t total_size = 0;
    int64_t loaded_size = 0;

    // Stations of a transfer: ended until HandleDownloadList runs, then the save thread, then
    // new_results, then results, which also keeps what exceeds one frame's limit.
    std::vector<Transfer> ended;
    std::vector<Retry> retries;
    std::deque<DownloadedAssetInfo> results;
    HandOver<DownloadedAssetInfo> new_results;
    HandOver<AssetRecord> new_retries;
    HandOver<AssetUpdateManager::ServerFileList> new_lists;
    std::atomic<bool> is_disk_full{false};

    // The set admits a target once, so asking for the same file twice does not add its size twice.
    void Count(const AssetInfo& asset) {
        if (counted.insert(TargetOf(asset)).second) total_size += asset.m_size;
    }
    // A newer version takes over the entry of the older one, because both have the same target.
    // Record and the retries tell them apart by md5.
    void Want(const AssetRecord& asset) {
        wanted[TargetOf(*asset)] = asset;
        AssetDownloadManager::AddWaitList(asset);
    }
    void Record(const DownloadedAssetInfo& result);
    bool HasLocalTakeOver(const AssetRecord& asset);
};

// Never destroyed, so a save thread that is still running when main returns does not lose the
// state under its feet.
Content& TheContent() {
    static auto* s_content = new Content;
    return *s_content;
}

// The back ends "alpha_dev" and "beta_dev" share the content of "dev".
std::string ContentRoot() {
    std::string_view environment = UrlReplaceModel::SelectedName();
    // For "alpha_dev" the underscore is at 5 and six characters go, which leaves "dev". Without an
    // underscore npos + 1 wraps to 0 and the name stays whole.
    environment.remove_prefix(environment.find('_') + 1);
    return engine::Device::Facts()->persistent_folder + "/AssetBundles/Android/" + std::string(environment) +
           "/";
}

// What a killed client left half written. Complete transfers are kept for a while: the next one of the same
// file takes them up.
void DeleteLeftovers(const std::string& root) {
    // The limit applies to files with the persist extension; other temporary files go whatever
    // their age.
    const auto too_old = std::filesystem::file_time_type::clock::now() - std::chrono::days(3);
    // Collected first and deleted afterwards, so that the directories do not change under the
    // iterator.
    std::vector<std::string> leftovers;
    std::error_code error;
    // With the error code a missing or unreadable folder ends the scan instead of throwing.
    std::filesystem::recursive_directory_iterator at(root, error);
    for (; !error && at != std::filesystem::recursive_directory_iterator(); at.increment(error)) {
        const std::string& path = at->path().native();
        if (!IsTemporaryName(path) || !at->is_regular_file(error)) continue;
        if (!path.ends_with(kPersistExtension) || at->last_write_time(error) < too_old)
            leftovers.push_back(path);
    }
    for (const std::string& file : leftovers)
        CFileUtil::DeleteFile(file);
}

std::string ShippedName(const AssetInfo& asset, std::string name) {
    std::replace(name.begin(), name.end(), '%', '@');
    return AssetUpdateManager::ReleasePath() + asset.m_pkg_name + "/" + name;
}

// Doubles with each transfer started: 1 gives 0.2 seconds, 3 gives 0.8, 6 gives 6.4, and from 7 on
// the limit of 8 applies. The clamp keeps the shift defined for negative or large counts.
double PauseBefore(int32_t retry) {
    return std::min(0.1 * (1 << std::clamp(retry, 0, 10)), 8.0);
}

// Unpacks the copy that was shipped in an archive. One that cannot be unpacked counts as missing from then
// on.
bool Raw2Local(AssetInfo& asset) {
    const std::string name = asset.m_asset_name + ".zip";
    const std::string target = AssetUpdateManager::GetAssetFullName(asset);
    // The package's folder need not exist yet if nothing of it has been installed.
    CFileUtil::CreateDirectory(target.substr(0, target.rfind('/')));
    std::optional<std::string> bytes = CFileUtil::LoadObject(ShippedName(asset, name));
    // Loading and unpacking may each yield nothing; the optional carries that on to the single
    // test below.
    if (bytes) bytes = CFileUtil::UnCompressBytes(*bytes);
    // What is served as an archive is known by the archive's sum, which says nothing here.
    const bool is_right = bytes && (HasFeature(asset, kFeatureZip) || Md5Text(*bytes) == asset.m_md5);
    if (!is_right || !CFileUtil::SaveObject(bytes, target)) {
        Debuger::LogError("[Raw To Local] Fail:" + name);
        // HasLocalTakeOver tests this status, so the broken archive is not unpacked again and the
        // asset is downloaded instead.
        asset.m_is_local = kMustDownload;
        return false;
    }
    Debuger::LogError("[Raw To Local]" + asset.m_pkg_name + "," + asset.m_asset_name + "," + asset.m_md5);
    return true;
}

// Whether the server has another version by now.
bool IsOldPackage(const AssetInfo& asset) {
    if (asset.m_asset_type != ASSET_TYPE::PKG) return false;
    const std::string newest = SvrMetaManager::GetMetaData()["pkg"][asset.m_pkg_name].GetString("md5");
    return !newest.empty() && newest != asset.m_md5;
}

// Installs an asset from its shipped archive, on the calling thread. Success is recorded at once,
// which sets the listed record to kInstalled, so later calls are answered by the status and do not
// unpack again.
bool Content::HasLocalTakeOver(const AssetRecord& asset) {
    if (asset->m_is_local != kShippedZipped || !Raw2Local(*asset)) return false;
    Record({asset, true, 0});
    return true;
}

// Closes the books on an asset that is in place: it leaves the wanted and counted tables and the
// queue, then goes on record. Files enter registry and manifest, packages the manifest alone.
void Content::Record(const DownloadedAssetInfo& result) {
    const AssetInfo& asset = *result.m_asset_info;
    const std::string target = TargetOf(asset);
    // A newer version of it may have been asked for meanwhile.
    const auto place = wanted.find(target);
    // If version "b" is wanted and a late "a" arrives, the entry stays, so the update goes on
    // waiting for "b". The late file is still recorded below as what lies on the disk.
    if (place == wanted.end() || place->second->m_md5 == asset.m_md5) {
        wanted.erase(target);
        counted.erase(target);
        AssetDownloadManager::RemoveWaiting(asset);
    }
    // A local result had no transfer of its own, so there is none to finish and no loaded bytes to
    // add.
    if (!result.m_is_local) {
        AssetDownloadManager::FinishSaving(asset);
        LogManager::CBLog(CB_LOG_TYPE::OTHER, "[Download Success] asset name: " + asset.m_asset_name +
                                                  ", asset size: " + std::to_string(asset.m_size) +
                                                  ", cost time: " + std::to_string(result.m_cost_time));
        loaded_size += asset.m_size;
    }

    if (asset.m_asset_type == ASSET_TYPE::PKG) {
        // The table may have been replaced since the transfer began.
        const JSONObject entry = SvrMetaManager::GetMetaData()["pkg"][asset.m_pkg_name];
        // With a different md5 the entry describes another version than the one that arrived, and
        // recording it would make NeedUpdatePkgAsset take the new version for installed.
        if (entry.GetString("md5") == asset.m_md5) manifests.AddPackage(asset.m_pkg_name, entry);
        return;
    }
    const AssetRecord listed = registry.Find(asset.m_pkg_name, asset.m_asset_name);
    // AddList may have put another record into the registry since the request, so the status goes
    // to the listed one, and only if it means the same content.
    if (listed && listed->m_md5 == asset.m_md5) listed->m_is_local = kInstalled;
    // The registry answers StatusOf during this run; the manifest is what the next start loads.
    registry.AddInstalled(asset);
    manifests.AddFile(asset);
}

}  // namespace

// A second call does nothing until UnInit has run. The order matters: the root must be known
// before the clean-up and the manifests, and the save thread starts last, when the paths and
// tables it works with are ready.
void AssetUpdateManager::Init() {
    Content& content = TheContent();
    if (std::exchange(content.has_init, true)) return;
    ClearDownloadData();
    content.registry.Clear();
    content.pkg_version.clear();
    content.is_disk_full = false;

    content.root = ContentRoot();
    // On a first start there is no folder yet.
    if (!std::filesystem::exists(content.root)) {
        Debuger::Log("create asset path=" + content.root);
        CFileUtil::CreateDirectory(content.root);
    }
    DeleteLeftovers(content.root);
    // Both tables come from the manifests; without them StatusOf would find no local copy of
    // anything.
    ManifestKeeper::Files files = content.manifests.Load(content.root, ReleasePath());
    content.registry.SetFiles(std::move(files.installed), std::move(files.shipped));

    // The helper's Update is what moves transfers, results and retries along; GetOrAdd keeps a
    // repeated Init from adding a second one.
    if (engine::SceneObject* helper = Manager::GetManagerObj()) helper->GetOrAdd<AssetUpdateHelper>();
    AssetDownloadManager::Init();
    AssetDownloadManager::SetDownLoadedCallback(DownloadedCallback);
    AssetUpdateClient::Init();
}

void AssetUpdateManager::UnInit() {
    if (!TheContent().has_init) return;
    // Joined first: afterwards the save thread adds no more results, so the loop below can end and
    // may look at new_results without its lock.
    AssetUpdateClient::UnInit();
    // What the save thread has finished is in place: the next start need not fetch it again.
    while (!TheContent().new_results.items.empty() || !TheContent().results.empty())
        ProcessAssetsFileInfoUpdate();
    // Written on this thread, because the save thread that otherwise does it has ended.
    TheContent().manifests.Save();
    TheContent().manifests.WriteDue();
    ClearDownloadData();
    TheContent().has_init = false;
}

// Forgets all requests and whatever is under way. The last three calls take the handed-over items
// merely to discard them.
void AssetUpdateManager::ClearDownloadData() {
    Content& content = TheContent();
    AssetDownloadManager::UnInit();
    InitDownLoadSize();
    content.wanted.clear();
    content.ended.clear();
    content.retries.clear();
    content.results.clear();
    content.new_results.Take();
    content.new_retries.Take();
    content.new_lists.Take();
}

void AssetUpdateManager::MarkDiskFull(bool is_full) {
    // Set before the wake-up, so that a sleeping save thread finds the flag when it tests IsOver,
    // and ends.
    TheContent().is_disk_full = is_full;
    AssetUpdateClient::WakeUp();
}

bool AssetUpdateManager::IsDiskFull() {
    return TheContent().is_disk_full;
}

// Paths

const std::string& AssetUpdateManager::GetAssetPath() {
    return TheContent().root;
}

std::string AssetUpdateManager::ReleasePath() {
    return engine::Device::Facts()->streaming_assets_folder + "/AssetSvr/Android/";
}

// The root already ends in a slash, so the result contains two in a row. POSIX reads them as one,
// but a plain comparison with a path built otherwise would fail.
std::string AssetUpdateManager::GetAssetFullName(std::string_view pkg_name, std::string_view asset_name) {
    return GetAssetPath() + "/" + std::string(pkg_name) + "/" + std::string(asset_name);
}

std::string AssetUpdateManager::GetAssetFullName(const AssetInfo& asset) {
    return GetAssetFullName(asset.m_pkg_name, asset.m_asset_name);
}

// Empty for an asset that is not listed. A shipped asset gives its path in the application
// package; any other gives its place below the root, whether or not the file is there yet.
std::string AssetUpdateManager::GetAssetLoadFullPath(const std::string& pkg_name,
                                                     const std::string& asset_name) {
    const AssetRecord asset = GetAssetInfo(pkg_name, asset_name);
    if (!asset) return {};
    if (asset->m_is_local == kShipped) return ShippedName(*asset, LowerCase(asset_name));
    return GetAssetFullName(pkg_name, asset_name);
}

// True while attempts still go to the first address and a backup is left to turn to.
bool AssetUpdateManager::HasOtherAddress(const AssetInfo& asset) {
    return asset.m_retry_times <= kLastTryAtFirstAddress &&
           !TheContent().registry.Address(asset.m_asset_type).url_bak.empty();
}

// Before escaping, the key "a.txt---x" of package "ui" with timestamp 5 gives the first or backup
// address followed by "/ui/a.txt---x.5". The timestamp gives each version an address of its own.
std::string AssetUpdateManager::GetRealUrl(const AssetInfo& asset) {
    const ContentAddress address = TheContent().registry.Address(asset.m_asset_type);
    // Without a backup all attempts stay with the first address, however many there have been.
    const bool is_first = address.url_bak.empty() || HasOtherAddress(asset);
    // Packages have an empty key and are served under their name.
    const std::string& key = asset.m_asset_type == ASSET_TYPE::PKG ? asset.m_asset_name : asset.m_asset_key;
    const std::string url =
        EscapeAssetUrl((is_first ? address.url : address.url_bak) + "/" + asset.m_pkg_name + "/" + key + "." +
                       std::to_string(asset.m_timestamp));
    Debuger::Log("download url = " + url);
    return url;
}

// Finds a usable file and reports its kind. Both strings are also outputs: asset_name comes back
// in lower case and, if it had no extension, with the one that was found; full_name gets the path.
AssetType AssetUpdateManager::GetAssetType(std::string& full_name, const std::string& pkg_name,
                                           std::string& asset_name) {
    asset_name = LowerCase(asset_name);
    const auto is_there = [&](const std::string& name) {
        full_name = GetAssetLoadFullPath(pkg_name, name);
        // Asking also starts the download of a candidate that is listed but not in place, so a
        // later call may succeed.
        return IsAssetDownloaded(pkg_name, name, true, NORMAL_DOWNLOAD);
    };
    // A name with a dot is tried as it stands, and no extension is added even if that fails.
    const size_t dot = asset_name.rfind('.');
    if (dot != std::string::npos) {
        if (!pkg_name.empty() && is_there(asset_name)) return AssetTypeOf(asset_name.substr(dot));
    } else if (!pkg_name.empty() && !asset_name.empty()) {
        // The order decides: if both "a.lua" and "a.png" are in place, "a" means the script.
        for (const std::string_view extension : {".lua", ".png", ".txt", ".assetbundle"}) {
            const std::string candidate = asset_name + std::string(extension);
            if (!is_there(candidate)) continue;
            asset_name = candidate;
            return AssetTypeOf(extension);
        }
    }
    // The failed tries have left the path of the last candidate here.
    full_name.clear();
    return AssetType::NONE;
}

// Requests

AssetRecord AssetUpdateManager::GetAssetInfo(const std::string& pkg_name, const std::string& asset_name) {
    return TheContent().registry.Find(pkg_name, LowerCase(asset_name));
}

// Takes the name as given, whereas GetAssetInfo puts it into lower case first.
bool AssetUpdateManager::HasAssetKey(const std::string& pkg_name, const std::string& asset_name) {
    return TheContent().registry.Find(pkg_name, asset_name) != nullptr;
}

std::vector<std::string> AssetUpdateManager::GetPackages() {
    return TheContent().registry.Packages();
}

std::vector<AssetRecord> AssetUpdateManager::GetSvrFileList(const std::string& pkg_name) {
    return TheContent().registry.RecordsOf(pkg_name);
}

// Works the status out afresh and only returns it; the caller has to store it in m_is_local.
int32_t AssetUpdateManager::InitAssetInfoStatus(const AssetInfo& asset) {
    return TheContent().registry.StatusOf(asset, GetAssetFullName(asset));
}

// Queues an asset unless that is needless: with need_check a shipped archive is unpacked instead,
// and a request for a version already wanted at the same or a higher priority changes nothing.
// Such a request is not counted either, so a caller that must count it does so itself, as LoadMeta
// does.
void AssetUpdateManager::TryDownLoadAsset(const AssetRecord& asset_info, int32_t priority, bool need_check,
                                          bool add_load_size) {
    Content& content = TheContent();
    if (!asset_info || (need_check && content.HasLocalTakeOver(asset_info))) return;
    const auto place = content.wanted.find(TargetOf(*asset_info));
    // A wanted file at priority 10 ignores a request at 5, while one at 11 queues it again.
    // Another md5 passes whatever its priority, since it is another version.
    if (place != content.wanted.end() && place->second->m_md5 == asset_info->m_md5 &&
        place->second->m_priority >= priority) {
        return;
    }
    asset_info->m_priority = priority;
    if (add_load_size) content.Count(*asset_info);
    content.Want(asset_info);
}

// Answers whether the asset can be loaded now, which may include unpacking it on the spot. The
// call that starts a download still returns false; the caller has to ask again later. An unlisted
// asset gives false and starts nothing.
bool AssetUpdateManager::IsAssetDownloaded(const std::string& pkg_name, const std::string& asset_name,
                                           bool start_download, int32_t priority) {
    const AssetRecord asset = GetAssetInfo(pkg_name, asset_name);
    if (!asset) return false;
    if (asset->m_is_local == kInstalled || asset->m_is_local == kShipped ||
        TheContent().HasLocalTakeOver(asset))
        return true;
    if (start_download) {
        // One that is wanted already keeps its place in the queue.
        asset->m_priority = priority;
        TryDownLoadAsset(asset, priority, false, true);
    }
    return false;
}

// Stays true while the file is being saved or waits for a retry, because the entry leaves the
// table when the asset is recorded or everything is cleared, not when a transfer ends.
bool AssetUpdateManager::IsBeingFetched(const std::string& pkg_name, const std::string& asset_name) {
    const AssetRecord asset = GetAssetInfo(pkg_name, asset_name);
    return asset && TheContent().wanted.contains(TargetOf(*asset));
}

void AssetUpdateManager::AssetReDownload(const std::string& pkg_name, std::string asset_name) {
    // Asset names are flat, with '%' in place of folder separators: "ui/a.png" is listed as
    // "ui%a.png".
    std::replace(asset_name.begin(), asset_name.end(), '/', '%');
    const AssetRecord asset = GetAssetInfo(pkg_name, asset_name);
    if (!asset) return;
    CFileUtil::DeleteFile(GetAssetFullName(*asset));
    // Without need_check, so the file comes from the server even if an archive of it was shipped.
    TryDownLoadAsset(asset, asset->m_priority, false, true);
}

// The start-up update

void AssetUpdateManager::LoadMeta() {
    // The counters start from zero here; the packages below and later CheckBaseFile add to them.
    InitDownLoadSize();
    const JSONObject& meta = SvrMetaManager::TakeNewMeta();
    const JSONObject packages = meta["pkg"];
    // Without a package table the addresses and the version of the last one stay in force.
    if (!packages.IsTable()) return;
    Content& content = TheContent();
    content.registry.SetAddress(ASSET_TYPE::PKG, {meta.GetString("url"), meta.GetString("url_bak")});
    content.pkg_version = meta.GetString("version");
    const std::string base_version = meta.GetString("base_version");
    for (const std::string_view name : packages.keys()) {
        const std::string package(name);
        const JSONObject entry = packages[package];
        const AssetRecord asset = MakePackageRecord(package, base_version, entry);
        // A damaged entry costs that one package, not the whole update.
        if (!asset) {
            Debuger::LogError("[Download]damaged package entry:" + package);
            continue;
        }
        // Added before the test for need, so that packages that are up to date have a record too.
        content.registry.Add(asset);
        if (!NeedUpdatePkgAsset(entry, package)) continue;
        // Once the player is logged in, a table with this flag hands over to the scripts at the
        // first package that needs an update. The return leaves that package and those after it
        // unqueued.
        if (meta.GetLong("reload_flag") == 1 && BinDatabase::LoginOver()) {
            return MsgManager::BroadcastToLua("user:action_system_reload", "nothing");
        }
        if (package == "base") NeedReloadBase = true;
        content.Count(*asset);  // also one that is on its way already
        TryDownLoadAsset(asset, asset->m_priority, false, false);
    }
}

// Compares op_md5, not the md5 that identifies the archive. A package that was never installed has
// no such field and needs the update.
bool AssetUpdateManager::NeedUpdatePkgAsset(const JSONObject& server_asset, const std::string& pkg_name) {
    const JSONObject installed = TheContent().manifests.Packages()[pkg_name];
    return !installed.HasField("op_md5") || installed.GetString("op_md5") != server_asset.GetString("op_md5");
}

void AssetUpdateManager::UpdatePkgVersion() {
    const std::string& version = TheContent().pkg_version;
    if (version.empty()) return;  // no table has come this time
    ConfigUtil::SetMetaVersion(version);
    SvrMetaManager::MetaVersion = version;
}

// Sets the status of each file in the server's lists and queues those that are missing and either
// forced or matched by the package's prefixes. Missing files that are not asked for are left for a
// later request.
void AssetUpdateManager::CheckBaseFile(const std::map<std::string, std::vector<std::string>>& asset_key_dic) {
    Content& content = TheContent();
    // Results beyond one frame's limit are worked off now, so that the status below is not judged
    // by tables that lack them.
    while (!content.results.empty())
        ProcessAssetsFileInfoUpdate();
    const SvrFileDict& server = content.manifests.Server();
    std::vector<AssetRecord> outdated;
    // While no list has come, the address that is set already must not be overwritten with an
    // empty one.
    if (server.pkg.size() > 0) content.registry.SetAddress(ASSET_TYPE::FILE, {server.url, server.url_bak});
    for (const auto& [package, files] : server.pkg) {
        const auto prefixes = asset_key_dic.find(package);
        for (const auto& [key, item] : *files) {
            // A record that exists is used again, because its holders share the status and
            // priority written to it.
            AssetRecord asset = content.registry.Find(package, SplitAssetKey(key).name);
            if (!asset) {
                asset = MakeFileRecord(package, key, item);
                if (!asset) continue;
                content.registry.Add(asset);
            }
            // The registry or the disk may have changed since the record was made, so the stored
            // status is not relied on.
            asset->m_is_local = InitAssetInfoStatus(*asset);
            if (asset->m_is_local == kInstalled || asset->m_is_local == kShipped ||
                content.HasLocalTakeOver(asset))
                continue;
            // Noted before the test for demand, so an outdated copy leaves the manifest even if
            // its successor is not fetched now.
            if (content.registry.IsOutdated(*asset)) outdated.push_back(asset);
            // The prefix is compared with the whole key: "ui%" asks for "ui%a.png---x". A forced
            // file needs no prefix.
            const bool is_asked_for =
                key.find(kFeatureForce) != std::string::npos ||
                (prefixes != asset_key_dic.end() && NeedLoadData(prefixes->second, key));
            if (!is_asked_for) continue;
            // Counted even if it is on its way already, since the update has to wait for it all
            // the same.
            content.Count(*asset);
            // A file that has been asked for before is on its way, unless that was an older version.
            const auto place = content.wanted.find(TargetOf(*asset));
            if (place == content.wanted.end() || place->second->m_md5 != asset->m_md5) content.Want(asset);
        }
    }
    // Forgetting comes before saving, so that what the save thread is woken to write no longer
    // names the outdated copies.
    content.manifests.Forget(outdated);
    content.manifests.Save();
    AssetUpdateClient::WakeUp();
}

// An empty list asks for nothing, an empty prefix for everything. Case matters.
bool AssetUpdateManager::NeedLoadData(const std::vector<std::string>& asset_key_list,
                                      std::string_view asset_name) {
    return std::any_of(asset_key_list.begin(), asset_key_list.end(),
                       [&](const std::string& prefix) { return asset_name.starts_with(prefix); });
}

void AssetUpdateManager::InitDownLoadSize() {
    TheContent().total_size = TheContent().loaded_size = 0;
    TheContent().counted.clear();
}

// Bytes still in transfer are added to those already recorded, so progress moves during a large
// file and not just at its end.
void AssetUpdateManager::GetUpdateProgress(int64_t& cur_size, int64_t& total_size) {
    cur_size = TheContent().loaded_size + AssetDownloadManager::GetDownloadingSize();
    total_size = TheContent().total_size;
}

int64_t AssetUpdateManager::GetNewSize() {
    return TheContent().loaded_size + AssetDownloadManager::GetDownloadingSize(true);
}

// By files, not by bytes: what was asked for before the update began adds bytes of its own.
bool AssetUpdateManager::IsFinishedBaseUpdate() {
    return TheContent().counted.empty();
}

// The way of a transfer

void AssetUpdateManager::DownloadedCallback(const std::vector<Transfer>& asset_info_list) {
    TheContent().ended.insert(TheContent().ended.end(), asset_info_list.begin(), asset_info_list.end());
}

void AssetUpdateManager::HandleDownloadList() {
    // Taken out whole, so that transfers reported from now on wait for the next round.
    const std::vector<Transfer> ended = std::exchange(TheContent().ended, {});
    std::vector<Transfer> arrived;
    for (const Transfer& transfer : ended) {
        const AssetRecord& asset = transfer->m_asset_info;
        // Until it is in place, or its next attempt is due, a request for it changes nothing.
        if (TheContent().wanted.contains(TargetOf(*asset))) asset->m_priority = HAS_DOWNLOADED;
        if (transfer->m_result == DOWNLOAD_SUC)
            arrived.push_back(transfer);
        else
            AddReDownLoadedList({asset});
    }
    if (!arrived.empty()) AssetUpdateClient::AddDownloadedList(arrived);
}

// The address applies at once, while the list itself waits for ProcessAssetsFileInfoUpdate. A list
// must be handed over before the results of its files, or these would be recorded against the old
// records.
void AssetUpdateManager::SaveServerFileList(ServerFileList list) {
    // Copied before the next line moves the list away.
    TheContent().registry.SetAddress(ASSET_TYPE::FILE, list.address);
    TheContent().new_lists.Add(std::move(list));
}

void AssetUpdateManager::ForgetOutdated(const AssetRegistry::Records& records) {
    std::vector<AssetRecord> outdated;
    for (const auto& [name, asset] : records)
        if (TheContent().registry.IsOutdated(*asset)) outdated.push_back(asset);
    TheContent().manifests.Forget(outdated);
    // Written at once instead of waiting for the next regular save, so that a restart does not
    // read the outdated copies as installed.
    TheContent().manifests.WriteDue();
}

// The lock is all this needs, so the save thread can call it; the items are dealt with at the next
// Update.
void AssetUpdateManager::AddDownloadedInfoList(const std::vector<DownloadedAssetInfo>& downloaded_list) {
    TheContent().new_results.Add(downloaded_list);
}

void AssetUpdateManager::AddReDownLoadedList(const std::vector<AssetRecord>& redownloaded_list) {
    TheContent().new_retries.Add(redownloaded_list);
}

// Brings what other threads have delivered into the registry and the manifests. New lists go in
// before the results, so that Record finds the new records and marks those as installed.
void AssetUpdateManager::ProcessAssetsFileInfoUpdate() {
    Content& content = TheContent();
    // Taken first, because the list that a result belongs to was handed over before it.
    for (DownloadedAssetInfo& result : content.new_results.Take())
        if (result.m_asset_info) content.results.push_back(std::move(result));  // scripts may pass none
    for (ServerFileList& list : content.new_lists.Take()) {
        content.manifests.SetList(list.package, std::move(list.files), list.address.url,
                                  list.address.url_bak);
        content.registry.AddList(list.package, std::move(list.records));
    }
    // A thousand results take three calls, of 400, 400 and 200; the remainder keeps its order in
    // the queue.
    for (size_t count = 0; count < kResultsPerFrame && !content.results.empty(); ++count) {
        const DownloadedAssetInfo result = std::move(content.results.front());
        content.results.pop_front();
        content.Record(result);
        // A package is worth writing down at once: to fetch it again costs most.
        if (result.m_asset_info->m_asset_type == ASSET_TYPE::PKG) SaveInBackground();
    }
}

// Gives new failures a due time, then queues again those whose time has come and which are still
// needed.
void AssetUpdateManager::ProcessAssetsWaitReDownload() {
    Content& content = TheContent();
    const double now = engine::Time::OutsideSeconds();
    for (const AssetRecord& asset : content.new_retries.Take()) {
        if (!asset) continue;  // a script's list may hold none
        AssetDownloadManager::FinishSaving(*asset);
        // The pause depends on the transfers started so far: after the second it is 0.4 seconds.
        content.retries.push_back({now + PauseBefore(asset->m_retry_times), asset});
    }
    std::vector<AssetRecord> due;
    std::erase_if(content.retries, [&](const Retry& retry) {
        if (retry.due > now) return false;
        due.push_back(retry.asset);
        return true;
    });
    for (const AssetRecord& asset : due) {
        // Meanwhile it may have come with its package, or a newer version may be wanted.
        const auto place = content.wanted.find(TargetOf(*asset));
        // An asset nobody waits for is fetched unless it is installed. If version "b" is wanted, a
        // retry of "a" is dropped.
        const bool is_needed = place == content.wanted.end() ? asset->m_is_local != kInstalled
                                                             : place->second->m_md5 == asset->m_md5;
        if (!is_needed || IsOldPackage(*asset)) continue;
        // Whatever has been asked meanwhile: since its transfer ended it stands in no queue.
        asset->m_priority = std::max<int32_t>(asset->m_priority, RE_DOWNLOAD);
        // TryDownLoadAsset would return without doing anything here, as the asset is usually still
        // wanted at this very priority.
        content.Want(asset);
    }
}

// Writes on the calling thread and returns how that went, unlike SaveInBackground, which leaves
// the writing to the save thread.
bool AssetUpdateManager::SaveLocalAssetsInfo() {
    TheContent().manifests.Save();
    return TheContent().manifests.WriteDue();
}

void AssetUpdateManager::SaveInBackground() {
    TheContent().manifests.Save();
    AssetUpdateClient::WakeUp();
}

// The save thread calls this before each batch.
void AssetUpdateManager::WriteManifests() {
    TheContent().manifests.WriteDue();
}

// The order lets failures found in the first step get their due time in the last step of the same
// call.
void AssetUpdateHelper::Update() {
    AssetUpdateManager::HandleDownloadList();
    AssetUpdateManager::ProcessAssetsFileInfoUpdate();
    // An interval of 0 or less counts as 1, which saves on each frame and avoids a division by
    // zero.
    if (engine::Time::FrameCount() % std::max(AssetUpdateManager::UpdateInterval, 1) == 0) {
        AssetUpdateManager::SaveInBackground();
    }
    AssetUpdateManager::ProcessAssetsWaitReDownload();
}

// Ends the save thread and writes the manifests, so that what has been put into place is known at
// the next start.
void AssetUpdateHelper::Quitting() {
    AssetUpdateManager::UnInit();
}

// For scripts and tools

bool AssetUpdateManager::SaveAssetFromRaw(const std::optional<std::string>& bytes,
                                          const AssetInfo& server_item) {
    // False without bytes or when saving fails. Registry and manifests learn nothing of the file.
    return bytes && CFileUtil::SaveObject(bytes, GetAssetFullName(server_item));
}

JSONObject AssetUpdateManager::AssetInfoToJson(const AssetInfo& asset) {
    JSONObject json(JSONObject::Type::OBJECT);
    // Put together from name and features, because m_asset_key is empty for packages; a package
    // thus still gets a key with its name.
    const std::string key = asset.m_asset_name + std::string(kKeySplit) + asset.m_param;
    json.SetField("key", JSONObject::StringJson(key));
    json.SetField("md5", JSONObject::StringJson(asset.m_md5));
    json.SetField("size", asset.m_size);
    json.SetField("ts", asset.m_timestamp);
    return json;
}

}  // namespace game
