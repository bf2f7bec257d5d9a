/*
 * Registers the object pools, the resource manager, the loader and a few scene components with the
 * engine, so that scripts and templates reach them by name. DescribePools passes the list of types
 * to engine::DescribeAll, and the Describe overload of each type fills a builder with names and
 * member pointers. Most names are bound straight to a C++ member; a wrapper or a cast stands in
 * where a signature does not suit scripts or a name is overloaded.
 */
#include "resources/describe_pools.h"

#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"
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

// The key, package and size limit are bound through getters with no setter, so scripts can read
// them but not assign them.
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
    engine::Enumeration<RESOURCE_LEVEL>("RESOURCE_LEVEL")
        .Name("low", RESOURCE_LEVEL::low)
        .Name("medium", RESOURCE_LEVEL::medium)
        .Name("high", RESOURCE_LEVEL::high);
// The identifier serves as both script name and member, so renaming the C++ method renames it for
// scripts too, without a compile error in them. STATIC(UnLoadDragon, false) becomes
// c.Static("UnLoadDragon", &ResMgr::UnLoadDragon, Defaults(false)). A function pointer carries no
// default arguments, so whatever scripts may omit must be listed here, even if the declaration has
// a default.
#define STATIC(name, ...) c.Static(#name, &ResMgr::name, Defaults(__VA_ARGS__))
    // The first three are bound by address, so scripts work on the manager's own variables; the
    // two pool tables come from getters and have no setter.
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

    // Three trailing parameters may be left out; they then arrive as nullptr, true and an empty
    // string. The values stand in parameter order, so a parameter added to the method needs its
    // place here.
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
    // LoadDragon ends in a flag and LoadDragonAsyn does not, whereas both LordNpc loaders do. The
    // lists follow the signatures and cannot be copied from one of a pair to the other.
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

    STATIC(SafeLoad, nullptr, true, "", nullptr);
    STATIC(SafeLoadAsset, nullptr, nullptr, nullptr, nullptr, "", false);
    STATIC(SafeLoadMapAsset, nullptr, nullptr, nullptr, nullptr, "");
    STATIC(SafeLoadPrefab, nullptr, nullptr, nullptr, nullptr, "");
    STATIC(SafeLoadLordNpc, nullptr, nullptr, nullptr, false, nullptr);
    STATIC(SafeUnload);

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
    // ResMgr::UpdateObjPool is handed the pool itself, while scripts hold a pool pointer, so this
    // wrapper bridges the two. It also gives the pool its new bundle and object names before the
    // update starts with the same names.
    const auto update_pool = [](const ResMgr::PoolPtr& pool, const std::string& package,
                                const std::string& bundle, const std::string& object,
                                const engine::Function<void()>& callback, bool synchronous) {
        // A null pool ends the call quietly, and the callback is not run.
        if (!pool) return;
        pool->UpdateAbObjHash(bundle, object);
        ResMgr::UpdateObjPool(*pool, package, bundle, object, callback, synchronous);
    };
    c.Static("UpdateObjPool", update_pool);
    // LoadIcon has two overloads, so each cast picks one and the macro cannot be used. In the
    // first form four of six parameters have defaults, so a transform and one name are enough; in
    // the second only the last flag has one, so the name, the scene object and the handler must be
    // given.
    c.Static("LoadIcon", static_cast<Icon>(&ResMgr::LoadIcon), Defaults("", false, nullptr, true))
        .Static("LoadIcon", static_cast<PlainIcon>(&ResMgr::LoadIcon), Defaults(true))
        .ForScripts();
}

// Two strings are enough to construct a Load from a script, since the flag defaults to true. Of
// the properties only bytes has a setter.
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

void Describe(Class<LeveledAsset>& c) {
    c.Base<engine::Component>();
}
// materialName is the only field registered among the components here; the others give just their
// base.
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

// A new type needs both a Describe overload and an entry in this list; the overload alone
// registers nothing.
void DescribePools() {
    engine::DescribeAll<ObjectPoolPro, ResMgr::SafeLoadParam, ResMgr, Load, LeveledAsset, LoadMaterial,
                        DynamicLoadHelp, DynamicLoadPrefabHelp, DynamicLoadPrefab, DynamicLoadIcon>();
}

}  // namespace game
