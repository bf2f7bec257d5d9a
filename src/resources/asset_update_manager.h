#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/bus/session.h"
#include "core/json/json.h"
#include "resources/asset_record.h"
#include "resources/asset_registry.h"
#include "resources/asset_update_client.h"
#include "resources/manifest.h"

namespace game {

// Keeps the content below the local root as the server lists it, and tells the loaders what is there.
//
// A file's way: wanted → queued → transferred to a temporary file → checked and put into place by the save
// thread → recorded. Whatever fails on the way is queued again. Main thread, except where it is said.
class AssetUpdateManager {
  public:
    static void Init();
    static void UnInit();
    static void ClearDownloadData();

    // For the loaders. Names in any case; an asset that the server does not list is never there.
    // True when the asset can be read now. Otherwise its download may be started.
    static bool IsAssetDownloaded(const std::string& pkg_name, const std::string& asset_name,
                                  bool start_download, int32_t priority);
    // For a copy that turned out bad: it is deleted and fetched again. IsAssetDownloaded keeps saying yes
    // meanwhile, IsBeingFetched says when the new copy is there.
    static void AssetReDownload(const std::string& pkg_name, std::string asset_name);
    static bool IsBeingFetched(const std::string& pkg_name, const std::string& asset_name);
    static AssetRecord GetAssetInfo(const std::string& pkg_name, const std::string& asset_name);
    static bool HasAssetKey(const std::string& pkg_name, const std::string& asset_name);  // exactly this name
    static void TryDownLoadAsset(const AssetRecord& asset_info, int32_t priority, bool need_check,
                                 bool add_load_size);

    // Paths. The roots end with "/". Any thread.
    static const std::string& GetAssetPath();
    static std::string ReleasePath();  // what was shipped with the application
    static std::string GetAssetFullName(std::string_view pkg_name, std::string_view asset_name);
    static std::string GetAssetFullName(const AssetInfo& asset);
    static std::string GetRealUrl(const AssetInfo& asset);
    // Whether an attempt that failed can be followed by one at another address.
    static bool HasOtherAddress(const AssetInfo& asset);
    // Where a loader reads the asset; empty when the server does not list it.
    static std::string GetAssetLoadFullPath(const std::string& pkg_name, const std::string& asset_name);
    // Kind and load path of an asset that is there. A name without extension gets the first one that fits.
    static AssetType GetAssetType(std::string& full_name, const std::string& pkg_name,
                                  std::string& asset_name);

    // The start-up update: first the packages of the server's table, then the files that must be there before
    // the game starts, with those whose keys begin with one of the prefixes given for their package.
    static void LoadMeta();
    static bool NeedUpdatePkgAsset(const JSONObject& server_asset, const std::string& pkg_name);
    static void UpdatePkgVersion();
    static void CheckBaseFile(const std::map<std::string, std::vector<std::string>>& asset_key_dic);
    static bool NeedLoadData(const std::vector<std::string>& asset_key_list, std::string_view asset_name);
    static void InitDownLoadSize();
    static void GetUpdateProgress(int64_t& cur_size, int64_t& total_size);
    static int64_t GetNewSize();  // rises while the update gets on; attempts in vain don't count
    static bool IsFinishedBaseUpdate();

    static inline int32_t UpdateInterval = 200;                 // frames between writings of the manifest
    static inline SessionVariable<bool> NeedReloadBase{false};  // the package "base" is being replaced
    // From now on nothing more is put into place, until the next Init.
    static void SetDiskFull() { MarkDiskFull(true); }
    static void MarkDiskFull(bool is_full);
    static bool IsDiskFull();  // any thread

    // The way of a transfer, a step each frame.
    static void DownloadedCallback(const std::vector<Transfer>& asset_info_list);
    static void HandleDownloadList();
    static void ProcessAssetsFileInfoUpdate();
    static void ProcessAssetsWaitReDownload();
    // Has the save thread write the manifests.
    static void SaveInBackground();
    // Writes the manifests before it returns. False when that failed.
    static bool SaveLocalAssetsInfo();

    // For the save thread.
    static bool MovePreAssetToDisk(const AssetInfo& asset);
    // By the file itself, whatever the manifests say. Any thread.
    static bool IsInPlace(const AssetInfo& asset);
    static int32_t InitAssetInfoStatus(const AssetInfo& asset);
    struct ServerFileList {
        std::string package;
        ContentAddress address;
        std::shared_ptr<const SvrFilePkg> files;
        AssetRegistry::Records records;
    };
    static void SaveServerFileList(ServerFileList list);
    // Takes back what the manifests say of the files that a package replaces.
    static void ForgetOutdated(const AssetRegistry::Records& records);
    static void AddDownloadedInfoList(const std::vector<DownloadedAssetInfo>& downloaded_list);
    static void AddReDownLoadedList(const std::vector<AssetRecord>& redownloaded_list);
    static void WriteManifests();

    static bool SaveAssetFromRaw(const std::optional<std::string>& bytes, const AssetInfo& server_item);
    static JSONObject AssetInfoToJson(const AssetInfo& asset);
    static LocalFileItem AssetInfoToLocalItem(const AssetInfo& asset) { return {asset.m_size, asset.m_md5}; }
    // What the server lists, in its order.
    static std::vector<std::string> GetPackages();
    static std::vector<AssetRecord> GetSvrFileList(const std::string& pkg_name);

  private:
    static bool UnZipForce(const AssetInfo& package);
};

// Takes the steps of every frame. It comes before the one that looks after the transfers, which are therefore
// handled a frame after they end.
class AssetUpdateHelper : public engine::Component {
  public:
    void Update() override;
    void Quitting() override;
};

}  // namespace game
