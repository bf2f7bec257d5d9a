/*
 * Makes the records and functions of the content update known to scripts under fixed names.
 * DescribeContent starts it for four types, and each has a Describe overload that lists its
 * members. Most entries lead straight to AssetUpdateManager; the small functions at the top stand
 * in where scripts need another signature or a tool of the content build. The names in quotes are
 * what scripts look up, so renaming a C++ member must leave its text alone.
 */
#include "resources/describe_content.h"

#include "core/files/file_util.h"
#include "platform/engine/class_builder.h"
#include "resources/asset_names.h"
#include "resources/asset_update_manager.h"

namespace game {
namespace {

using engine::Class;

// The folders that the content build works in. Only its scripts use them.
std::string s_package_gen_path = "./Assets/AssetSvr/Android/";
// Not constant, since scripts get the variable itself, by its address, and not a copy of the text.
std::string s_package_publish_path = "./Assets/StreamingAssets/AssetSvr/Android/";

// Scripts get this as GetSvrFileList, without a parameter: package, then asset name, then record.
// The maps sort by name, so the server's order is lost. A package without files doesn't appear,
// because its entry is made with its first record; of two records with one name the later stays.
std::map<std::string, std::map<std::string, AssetRecord>> AllRecords() {
    std::map<std::string, std::map<std::string, AssetRecord>> all;
    for (const std::string& package : AssetUpdateManager::GetPackages())
        for (const AssetRecord& asset : AssetUpdateManager::GetSvrFileList(package))
            all[package][asset->m_asset_name] = asset;
    return all;
}

// Scripts have no table to begin with: they give a nil where the result goes.
JSONObject ReadRawAssetsInfo(const engine::Value&, const std::string& path) {
    // A file that gives no text yields an empty table, so scripts can index the result without a
    // test for nil.
    const std::string text = CFileUtil::LoadDecryptString(path);
    return text.empty() ? JSONObject(JSONObject::Type::OBJECT) : JSONObject(text);
}

// Part of the content build on a developer's computer: lists the keys of all files that need not be there
// when the game starts.
void UpdateStreamJson() {
    const auto files = ReadLocalPkgDict(CFileUtil::LoadDecryptString("D:\\asset_info_file_utility.json"));
    // Nothing is written when the input can't be read; an output file from an earlier run stays as
    // it is.
    if (!files) return;
    JSONObject packages(JSONObject::Type::OBJECT);
    for (const auto& [package, listed] : *files) {
        JSONObject keys(JSONObject::Type::ARRAY);
        // The ending marks a file that must be there at the start: "a---.force.de" is left out,
        // while "a" is listed. A package with nothing but such files still appears, with an empty
        // list.
        for (const auto& [key, item] : listed)
            if (!key.ends_with("---.force.de")) keys.Add(JSONObject::StringJson(key));
        packages.SetField(package, keys);
    }
    JSONObject json(JSONObject::Type::OBJECT);
    // For a package "p" with the one key "a" the file reads {"add": {"p": ["a"]}}.
    json.SetField("add", packages);
    CFileUtil::SaveDecryptString(json.print(), "D:\\asset_streaming_config.json");
}

// GetAssetFullName is overloaded, so its bare name doesn't tell a template which function is
// meant. This and FullNameOf give each overload a name of its own; this one also takes whole
// strings in place of views.
std::string FullName(const std::string& package, const std::string& name) {
    return AssetUpdateManager::GetAssetFullName(package, name);
}
std::string FullNameOf(const AssetInfo& asset) {
    return AssetUpdateManager::GetAssetFullName(asset);
}

}  // namespace

// ReadOnly is for what identifies an asset and its content, as the list gives it. State is for
// what changes while the asset is handled, such as m_is_local, which the installer sets on a fresh
// record.
void Describe(Class<AssetInfo>& c) {
    c.ReadOnly("m_asset_key", &AssetInfo::m_asset_key)
        .ReadOnly("m_asset_name", &AssetInfo::m_asset_name)
        .ReadOnly("m_asset_type", &AssetInfo::m_asset_type)
        .State("m_is_local", &AssetInfo::m_is_local)
        .ReadOnly("m_md5", &AssetInfo::m_md5)
        .ReadOnly("m_param", &AssetInfo::m_param)
        .ReadOnly("m_pkg_name", &AssetInfo::m_pkg_name)
        .State("m_priority", &AssetInfo::m_priority)
        .State("m_retry_times", &AssetInfo::m_retry_times)
        .ReadOnly("m_size", &AssetInfo::m_size)
        .ReadOnly("m_timestamp", &AssetInfo::m_timestamp)
        .ForScripts();
}

// The size and checksum that AssetInfoToLocalItem takes from a record.
void Describe(Class<LocalFileItem>& c) {
    c.State("size", &LocalFileItem::size).State("md5", &LocalFileItem::md5).ForScripts();
}

// The element type of the list that AddDownloadedInfoList takes. The installer fills it by
// position as {asset, true, 0}, so the order of the struct's fields matters there, whereas scripts
// go by name.
void Describe(Class<DownloadedAssetInfo>& c) {
    c.State("m_asset_info", &DownloadedAssetInfo::m_asset_info)
        .State("m_is_local", &DownloadedAssetInfo::m_is_local)
        .State("m_cost_time", &DownloadedAssetInfo::m_cost_time)
        .ForScripts();
}

// All members are static, so scripts call them on the class, without an object. A changed
// signature in the manager changes what scripts must pass, even though the entry here still
// compiles.
void Describe(Class<AssetUpdateManager>& c) {
    using Manager = AssetUpdateManager;
    // Some entries differ from the rest. GetAssetFullName is there twice, once for a package with
    // a name and once for a record. GetSvrFileList leads to AllRecords, not to the member of that
    // name. Writing m_disk_full calls MarkDiskFull, and reading it calls IsDiskFull, so it is no
    // plain field. ASSETS_RELEASE_PATH looks like a constant but comes from calling ReleasePath.
    c.Static("Init", &Manager::Init)
        .Static("UnInit", &Manager::UnInit)
        .Static("SetDiskFull", &Manager::SetDiskFull)
        .Static("LoadMeta", &Manager::LoadMeta)
        .Static("NeedUpdatePkgAsset", &Manager::NeedUpdatePkgAsset)
        .Static("UpdatePkgVersion", &Manager::UpdatePkgVersion)
        .Static("CheckBaseFile", &Manager::CheckBaseFile)
        .Static("NeedLoadData", &Manager::NeedLoadData)
        .Static("InitDownLoadSize", &Manager::InitDownLoadSize)
        .Static("GetUpdateProgress", &Manager::GetUpdateProgress)
        .Static("IsFinishedBaseUpdate", &Manager::IsFinishedBaseUpdate)
        .Static("IsAssetDownloaded", &Manager::IsAssetDownloaded)
        .Static("AssetReDownload", &Manager::AssetReDownload)
        .Static("TryDownLoadAsset", &Manager::TryDownLoadAsset)
        .Static("HasAssetKey", &Manager::HasAssetKey)
        .Static("GetAssetInfo", &Manager::GetAssetInfo)
        .Static("GetAssetType", &Manager::GetAssetType)
        .Static("GetAssetPath", &Manager::GetAssetPath)
        .Static("GetAssetFullName", FullName)
        .Static("GetAssetFullName", FullNameOf)
        .Static("GetAssetLoadFullPath", &Manager::GetAssetLoadFullPath)
        .Static("GetRealUrl", &Manager::GetRealUrl)
        .Static("GetSvrFileList", AllRecords)
        .Static("SaveAssetFromRaw", &Manager::SaveAssetFromRaw)
        .Static("MovePreAssetToDisk", &Manager::MovePreAssetToDisk)
        .Static("DownloadedCallback", &Manager::DownloadedCallback)
        .Static("HandleDownloadList", &Manager::HandleDownloadList)
        .Static("ProcessAssetsFileInfoUpdate", &Manager::ProcessAssetsFileInfoUpdate)
        .Static("ProcessAssetsWaitReDownload", &Manager::ProcessAssetsWaitReDownload)
        .Static("SaveLocalAssetsInfo", &Manager::SaveLocalAssetsInfo)
        .Static("AddDownloadedInfoList", &Manager::AddDownloadedInfoList)
        .Static("AddReDownLoadedList", &Manager::AddReDownLoadedList)
        .Static("AssetInfoToJson", &Manager::AssetInfoToJson)
        .Static("AssetInfoToLocalItem", &Manager::AssetInfoToLocalItem)
        .Static("ReadRawAssetsInfo", ReadRawAssetsInfo)
        .Static("UpdateStreamJson", UpdateStreamJson)
        .StaticReadOnly("ASSETS_RELEASE_PATH", &Manager::ReleasePath)
        .StaticField("UpdateInterval", &Manager::UpdateInterval)
        .StaticField("NeedReloadBase", &Manager::NeedReloadBase)
        .StaticAccessor("m_disk_full", &Manager::IsDiskFull, &Manager::MarkDiskFull)
        .StaticField("PACKAGE_GEN_PATH", &s_package_gen_path)
        .StaticField("PACKAGE_PLATFORM_PUBLISH_PATH", &s_package_publish_path)
        .Constant("FEATURE_FORCE", std::string(kFeatureForce))
        .Constant("FEATURE_OPTION", std::string(kFeatureOption))
        .Constant("SPLIT", std::string(kKeySplit))
        .Constant("PERSIST_EXP", std::string(kPersistExtension))
        .Constant("FORCE_ZIP_NAME", std::string(kFeatureZip))
        .Constant("ASSET_PKG_NAME", std::string("asset_info_pkg.json"))
        .Constant("ASSET_FILE_NAME", std::string("asset_info_file_utility.json"))
        .Constant("UPDATE_FILE_NAME", std::string("update_info_file_utility.json"))
        .Constant("SVR_FILE_LIST_UTILITY_NAME", std::string("svr_file_list_utility.json"))
        .Constant("SVR_FILE_LIST_NAME", std::string("svr_file_list.json"))
        .Constant("FILE_LIST_NAME", std::string("file_list.json"))
        .ForScripts();
}

void DescribeContent() {
    // An overload of Describe has no effect by itself: a further type has to be added to this list
    // as well.
    engine::DescribeAll<AssetInfo, LocalFileItem, DownloadedAssetInfo, AssetUpdateManager>();
}

}  // namespace game
