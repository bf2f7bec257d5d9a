/*
 * Registers the content update with its records, and the pools, resource manager, loader and
 * components, for use by name from scripts and templates. DescribeResources lists the types for
 * engine::DescribeAll, which works through the Describe overload of each. Helpers in the unnamed
 * namespace adapt what does not fit a script directly: they regroup the file records, read a
 * listing into JSON, build the streaming configuration and separate the overloads of one name. Two
 * path strings also live here, and scripts share them through the registered class.
 */
#include "resources/describe_resources.h"

#include "core/files/file_util.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"
#include "resources/asset_names.h"
#include "resources/asset_update_manager.h"
#include "resources/dynamic_load_help.h"
#include "resources/dynamic_load_icon.h"
#include "resources/load.h"
#include "resources/prefab_ctrl.h"
#include "resources/res_mgr.h"
#include "resources/resource_manager.h"
#include "resources/safe_load.h"
#include "resources/tier_components.h"

namespace game {

using engine::Class;
using engine::Defaults;

namespace {

// The folders that the content build works in. Only its scripts use them.
std::string s_package_gen_path = "./Assets/AssetSvr/Android/";
// Neither path is const, because both are bound by address below: an assignment from a script
// changes these very strings, so they need static storage.
std::string s_package_publish_path = "./Assets/StreamingAssets/AssetSvr/Android/";

// Regroups the flat record list of each package by package and then by asset name, so a record "a"
// of package "base" ends up at all["base"]["a"]. If two records of a package share a name, the
// later one wins. A package without records gets no entry, because the outer key is made only when
// a record is stored. The list must hold no null records, since each is dereferenced for its name.
std::map<std::string, std::map<std::string, AssetRecord>> AllRecords() {
    std::map<std::string, std::map<std::string, AssetRecord>> all;
    for (const std::string& package : AssetUpdateManager::GetPackages())
        for (const AssetRecord& asset : AssetUpdateManager::GetSvrFileList(package))
            all[package][asset->m_asset_name] = asset;
    return all;
}

// Scripts have no table to begin with: they give a nil where the result goes.
JSONObject ReadRawAssetsInfo(const engine::Value& result, const std::string& path) {
    // The result argument is not read; it only keeps the position that scripts fill, so removing
    // it would shift path.
    const std::string text = CFileUtil::LoadDecryptString(path);
    // Empty text is not parsed but turned into an empty object, so the caller gets an object to
    // query in that case too.
    return text.empty() ? JSONObject(JSONObject::Type::OBJECT) : JSONObject(text);
}

// Part of the content build on a developer's computer: lists the keys of all files that need not be there
// when the game starts.
void UpdateStreamJson() {
    // This path and the output path are both fixed on drive D, so the step needs a Windows
    // computer laid out that way. The file has the name that scripts know as ASSET_FILE_NAME.
    const auto files = ReadLocalPkgDict(CFileUtil::LoadDecryptString("D:\\asset_info_file_utility.json"));
    // Without a listing nothing is written, so an earlier configuration stays as it was.
    if (!files) return;
    JSONObject packages(JSONObject::Type::OBJECT);
    for (const auto& [package, listed] : *files) {
        JSONObject keys(JSONObject::Type::ARRAY);
        // The suffix marks the files that are needed at the start, which are left out. Of the keys
        // "a---.force.de" and "b" only "b" is listed. The test looks at the end of the key, so the
        // same text in the middle does not count.
        for (const auto& [key, item] : listed)
            if (!key.ends_with("---.force.de")) keys.Add(JSONObject::StringJson(key));
        // Stored even when every key was skipped, so each package in the listing appears, with an
        // empty array if need be.
        packages.SetField(package, keys);
    }
    // The packages go one level down, under "add": a package "base" that keeps the single key "b"
    // gives {"add":{"base":["b"]}}.
    JSONObject json(JSONObject::Type::OBJECT);
    json.SetField("add", packages);
    CFileUtil::SaveDecryptString(json.print(), "D:\\asset_streaming_config.json");
}

// GetAssetFullName is overloaded, so its plain address would be ambiguous. This wrapper and
// FullNameOf each fix one signature and let both be registered under the same script name.
std::string FullName(const std::string& package, const std::string& name) {
    return AssetUpdateManager::GetAssetFullName(package, name);
}
std::string FullNameOf(const AssetInfo& asset) {
    return AssetUpdateManager::GetAssetFullName(asset);
}

}  // namespace

// What identifies an asset and its content, such as key, name, hash and size, is ReadOnly, so a
// script cannot make a record disagree with its file. Only the local flag, the priority and the
// retry count go in as State.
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

// Unlike the size and hash of an AssetInfo, which are ReadOnly, these two are State.
void Describe(Class<LocalFileItem>& c) {
    c.State("size", &LocalFileItem::size).State("md5", &LocalFileItem::md5).ForScripts();
}

void Describe(Class<DownloadedAssetInfo>& c) {
    c.State("m_asset_info", &DownloadedAssetInfo::m_asset_info)
        .State("m_is_local", &DownloadedAssetInfo::m_is_local)
        .State("m_cost_time", &DownloadedAssetInfo::m_cost_time)
        .ForScripts();
}

// Everything is registered as static, so scripts need no manager object. No method has Defaults,
// so scripts pass every argument, unlike with ResMgr.
void Describe(Class<AssetUpdateManager>& c) {
    using Manager = AssetUpdateManager;
    // Some entries do not lead straight to the manager method of that name. GetSvrFileList calls
    // AllRecords, which takes no package and returns the records of all of them. GetAssetFullName
    // is entered twice, for two strings or for an AssetInfo. Assigning m_disk_full calls
    // MarkDiskFull, and reading it calls IsDiskFull. The file names at the end are literals, and
    // asset_info_file_utility.json also appears in the path in UpdateStreamJson, so change both
    // together.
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

void Describe(Class<ObjectPoolPro>& c) {
    c.ReadOnly("m_pool_key", &ObjectPoolPro::PoolKey)
        .ReadOnly("m_pkg_name", &ObjectPoolPro::PackageName)
        .ReadOnly("m_max_size", &ObjectPoolPro::MaxSize)
        .Method("GetUsedSize", &ObjectPoolPro::GetUsedSize)
        .Method("ContainsObj", &ObjectPoolPro::ContainsObj)
        .Method("HasAssetBundle", &ObjectPoolPro::HasAssetBundle)
        .ForScripts();
}

void Describe(Class<ResMgr::SafeLoadParam>& c) {
    c.Method("Cancel", &ResMgr::SafeLoadParam::Cancel)
        .ReadOnly("isDone", &ResMgr::SafeLoadParam::IsDone)
        .ForScripts();
}

// Scripts may leave out what comes after the names.
void Describe(Class<ResMgr>& c) {
    // Scripts name the quality levels by these strings, which are written by hand and do not
    // follow a rename of the enumerators.
    engine::Enumeration<RESOURCE_LEVEL>("RESOURCE_LEVEL")
        .Name("low", RESOURCE_LEVEL::low)
        .Name("medium", RESOURCE_LEVEL::medium)
        .Name("high", RESOURCE_LEVEL::high);
// The list of values may be empty: STATIC(Init) expands to c.Static("Init", &ResMgr::Init,
// Defaults()), whereas STATIC(GetPrefab, nullptr, "") supplies the last two parameters. Defaults
// in a C++ declaration are lost through a pointer, so they must be repeated here. The macro needs
// one unambiguous member per name, which is why LoadIcon is registered by hand below.
#define STATIC(name, ...) c.Static(#name, &ResMgr::name, Defaults(__VA_ARGS__))
    c.StaticField("m_has_init", &ResMgr::m_has_init)
        .StaticField("m_max_load_num", &ResMgr::m_max_load_num)
        .StaticField("TEXTURE_PATH", &ResMgr::TEXTURE_PATH)
        .StaticReadOnly("pool_dic", &ResMgr::PoolDic)
        .StaticReadOnly("pool_keys", &ResMgr::PoolKeys);
    STATIC(Init);
    STATIC(StaticInit);
    STATIC(UnInit);
    STATIC(InitResourceLevel);
    STATIC(SwitchQualitySetting);
    STATIC(GetResourceLevel);
    STATIC(GetResourceLevelPath);
    STATIC(IsLowProfileDevice);
    STATIC(IsMediumProfileDevice);
    STATIC(IsHighProfileDevice);
    STATIC(StringToLower);
    STATIC(ReplaceString);
    STATIC(CheckPoolTransCanRemove);
    STATIC(CheckMapPoolTransCanRemove);
    STATIC(CheckIconCanRemove);
    STATIC(CheckSpriteCanRemove);
    STATIC(RemoveIcon);
    STATIC(RemoveCityCommander);
    STATIC(RemoveCommander);
    STATIC(RemoveHero);

    STATIC(Load, nullptr, true, "");
    STATIC(HasAssetKey);
    STATIC(GetVideoLoadPath);
    STATIC(LoadText);
    STATIC(GetRPGBattleSceneModelNameBySceneName);
    STATIC(GetCardModelNameByCharacterName);
    STATIC(LoadObject, nullptr, "");
    STATIC(LoadObjectInstantiate, nullptr, "");
    STATIC(LoadMapData, nullptr, "");
    STATIC(LoadWalkPeople, nullptr);
    STATIC(LoadObjectAsyn, nullptr);
    STATIC(GetMusic);
    STATIC(GetMaterial);
    STATIC(LoadVideo, nullptr, "");
    STATIC(GetPrefab, nullptr, "");
    STATIC(GetController, nullptr, "");

    STATIC(AddChild);
    STATIC(LoadPrefab, nullptr, nullptr, nullptr, "");
    STATIC(LoadAsset, nullptr, nullptr, nullptr, "");
    STATIC(LoadMapAsset, nullptr, nullptr, nullptr, "");
    STATIC(LoadWalkSoldier, nullptr, nullptr, nullptr);
    STATIC(LoadPrefabAsyn, nullptr, nullptr, nullptr);
    STATIC(LoadDungeonBasePrefab, nullptr, nullptr, nullptr);
    STATIC(LoadModel, nullptr, nullptr, nullptr);
    STATIC(LoadSLGBattleModel, nullptr, nullptr, nullptr);
    STATIC(LoadDragon, nullptr, nullptr, nullptr, false);
    STATIC(LoadDragonAsyn, nullptr, nullptr, nullptr);
    STATIC(LoadLordNpc, nullptr, nullptr, nullptr, false);
    STATIC(LoadLordNpcAsyn, nullptr, nullptr, nullptr, false);
    STATIC(LoadEffect, nullptr, nullptr, nullptr);
    STATIC(LoadEffectAsyn, nullptr, nullptr, nullptr);
    STATIC(LoadView, nullptr, nullptr, nullptr);
    STATIC(LoadScene, nullptr, nullptr);
    STATIC(GetBattleScene, nullptr, nullptr, false);
    STATIC(GetRPGBattleScene, nullptr, nullptr, false);
    STATIC(GetDragon, nullptr, nullptr, false);
    STATIC(GetEffect, nullptr, nullptr, nullptr);

    STATIC(PreLoadAsset, nullptr, nullptr);
    STATIC(PreLoadMapAsset, nullptr, nullptr);
    STATIC(PreLoadViewAsyn, nullptr, nullptr);
    STATIC(PreLoadBattleSceneAsync, nullptr, nullptr, false);
    STATIC(PreLoadRPGBattleSceneAsync, nullptr, nullptr, false);
    STATIC(PreLoadEffectAsync, nullptr, nullptr);
    STATIC(PreLoadTextureAsync, nullptr, nullptr);
    STATIC(PreLoadSLGBattleModelAsyn, nullptr, nullptr);
    STATIC(PreLoadLordNpcAsyn, nullptr, nullptr, false);
    STATIC(PreLoadDragonAsyn, nullptr, nullptr, false);

    // SafeLoad repeats the three defaults of Load and adds a nullptr for one more parameter at the
    // end. SafeLoadAsset closes with a false that SafeLoadMapAsset and SafeLoadPrefab lack, so
    // their lists are not interchangeable.
    STATIC(SafeLoad, nullptr, true, "", nullptr);
    STATIC(SafeLoadAsset, nullptr, nullptr, nullptr, nullptr, "", false);
    STATIC(SafeLoadMapAsset, nullptr, nullptr, nullptr, nullptr, "");
    STATIC(SafeLoadPrefab, nullptr, nullptr, nullptr, nullptr, "");
    STATIC(SafeLoadLordNpc, nullptr, nullptr, nullptr, false, nullptr);
    STATIC(SafeUnload);

    // The only download method in this group with optional arguments: left out, they are 0 and
    // true.
    STATIC(PreDownLoadAsset, 0, true);
    STATIC(PreDownLoadAssetList);
    STATIC(PreDownLoadCharacterList);
    STATIC(BeginDownLoadAsset);
    STATIC(BeginDownLoadAssetBundle);
    STATIC(BeginDownLoadAssetList);
    STATIC(BeginDownLoadMultiPkgAssetList);
    STATIC(BeginDownLoadCharacterList);
    STATIC(GetDownLoadSize);
    STATIC(GetPreDownLoadProgress);
    STATIC(GetPreDownloadDynIconList);

    STATIC(UnLoad);
    STATIC(UnLoadView);
    STATIC(UnLoadObject);
    STATIC(UnLoadMapAsset);
    STATIC(UnLoadMusic);
    STATIC(UnLoadMaterial);
    STATIC(UnLoadIcon);
    STATIC(AsynUnloadIcon);
    STATIC(UnLoadEffect);
    // This and the next three end in a flag that is false when omitted; the other calls in this
    // group need every argument.
    STATIC(UnLoadDragon, false);
    STATIC(UnLoadLordNpc, false);
    STATIC(UnLoadBattleScene, false);
    STATIC(UnLoadRPGBattleScene, false);
    STATIC(UnloadSLGCharator);
    STATIC(ClearObjList);
    STATIC(ClearCharactorObjList);
    STATIC(ClearEffectObjList);
    STATIC(ClearBattleSceneObjList);
    STATIC(SetWhiteList);
    STATIC(SetPrefabWhiteList);
    STATIC(SetWalkPeopleWhiteList);
    STATIC(SetEffectWhiteList);
    STATIC(SetCharacterWhiteList);
    STATIC(SetObjCanRemove);
    STATIC(SetEffectCanRemove);
    STATIC(SetCharactorCanRemove);
    STATIC(SetBattleSceneCanRemove);
    STATIC(SetSLGBattleCharactorCanRemove);
    STATIC(AddDeleteCallback);
    STATIC(RemoveDeleteCallback);

    STATIC(ProcessAssetAltas);
    STATIC(ProcessLabelFont);
    STATIC(ProcessWexiTextFont);
    STATIC(ProcessTransFont);
    STATIC(ProcessHudTextLabel);
    STATIC(LoadSpriteAtlas, nullptr, "");
    STATIC(LoadWexiIcon, nullptr, true);
    STATIC(LoadCityBubbleIcon, nullptr, true);
#undef STATIC
    using Icon = bool (*)(engine::Transform*, std::string_view, std::string_view, bool,
                          const ResMgr::TextureHandler&, bool);
    using PlainIcon = bool (*)(std::string_view, engine::SceneObject*, const ResMgr::TextureHandler&, bool);
    // Scripts hold a pool pointer, but ResMgr::UpdateObjPool is handed the pool itself, hence the
    // wrapper. The pool gets the new names first, so it already has them when the update begins,
    // synchronous or not.
    const auto update_pool = [](const ResMgr::PoolPtr& pool, const std::string& package,
                                const std::string& bundle, const std::string& object,
                                const engine::Function<void()>& callback, bool synchronous) {
        // Checked before the pointer is dereferenced; with a null pool neither the update nor the
        // callback happens.
        if (!pool) return;
        pool->UpdateAbObjHash(bundle, object);
        ResMgr::UpdateObjPool(*pool, package, bundle, object, callback, synchronous);
    };
    c.Static("UpdateObjPool", update_pool);
    // The casts select between the overloads, and the defaults fill the end of the call.
    // LoadIcon(transform, name) becomes LoadIcon(transform, name, "", false, nullptr, true), while
    // LoadIcon(name, object, handler) becomes LoadIcon(name, object, handler, true).
    c.Static("LoadIcon", static_cast<Icon>(&ResMgr::LoadIcon), Defaults("", false, nullptr, true))
        .Static("LoadIcon", static_cast<PlainIcon>(&ResMgr::LoadIcon), Defaults(true))
        .ForScripts();
}

// Scripts can create a Load themselves and may leave out the flag, which is then true. They can
// replace bytes, while the state, the error and the other results can only be read.
void Describe(Class<Load>& c) {
    c.Constructor<std::string, std::string, bool>(Defaults(true))
        .ReadOnly("isDone", &Load::IsDone)
        .ReadOnly("error", &Load::Error)
        .Method("IsOption", &Load::IsOption)
        .Accessor("bytes", &Load::Bytes, &Load::SetBytes)
        .ReadOnly("text", &Load::Text)
        .ReadOnly("assetBundle", &Load::AssetBundle)
        .ReadOnly("assetbundleRequest", &Load::AssetbundleRequest)
        .Static("ForceLoadLua", &Load::ForceLoadLua)
        .Static("ForceLoadBytes", &Load::ForceLoadBytes)
        .Static("ForceLoadFile", &Load::ForceLoadFile)
        .Static("LoadAssetPrefab", &Load::LoadAssetPrefab)
        .ForScripts();
}

// The components stop at their base class and, unlike the types above, do not call ForScripts;
// only LoadMaterial adds a field of its own.
void Describe(Class<LeveledAsset>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<LoadMaterial>& c) {
    c.Base<engine::Component>().Field("materialName", &LoadMaterial::materialName);
}
void Describe(Class<DynamicLoadHelp>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<DynamicLoadPrefabHelp>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<DynamicLoadPrefab>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<DynamicLoadIcon>& c) {
    c.Base<engine::Component>();
}

// The content update types go in first, then the pools and loaders. A type is registered here only
// if it is listed, so a new Describe overload needs an entry as well.
void DescribeResources() {
    engine::DescribeAll<AssetInfo, LocalFileItem, DownloadedAssetInfo, AssetUpdateManager>();
    engine::DescribeAll<ObjectPoolPro, ResMgr::SafeLoadParam, ResMgr, Load, LeveledAsset, LoadMaterial,
                        DynamicLoadHelp, DynamicLoadPrefabHelp, DynamicLoadPrefab, DynamicLoadIcon>();
}

}  // namespace game
