#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/asset.h"
#include "platform/engine/function.h"
#include "platform/engine/scene_object.h"
#include "resources/asset_names.h"
#include "resources/object_pool_pro.h"

namespace game {

// How much the device can do.
enum class RESOURCE_LEVEL : int32_t { low = 0, medium = 1, high = 2 };

// Gets the client everything it shows. Each kind of asset has a pool; what is not in it comes from a bundle
// of the kind's content package or, when the package does not list it, from the built-in assets. A bundle
// that is not on the device yet is fetched first.
//
// A handler runs once, when the object is there: inside the call when the pool has it or it can be read at
// once, in a later frame otherwise, and never when it cannot be had. "Asyn" loads read in the background.
// Copies are made under a parent; when that is gone by then, nothing is made.
class ResMgr {
  public:
    using SceneObject = engine::SceneObject;
    using Transform = engine::Transform;
    using Value = engine::Value;
    using ObjectHandler = engine::Function<void(engine::Object*)>;
    // With the caller's parameter and the new copy.
    using InstanceHandler = engine::Function<void(Value, Transform*)>;
    using PoolPtr = std::shared_ptr<ObjectPoolPro>;

    static void Init();
    static void StaticInit();  // the pools alone, for loads before Init
    static void UnInit();
    static inline bool m_has_init = false;

    // The device's tier, decided at each start.
    static void InitResourceLevel();
    static void SwitchQualitySetting();
    static RESOURCE_LEVEL GetResourceLevel() { return s_resource_level; }
    static std::string GetResourceLevelPath() { return s_resource_path; }
    static bool IsLowProfileDevice() { return s_resource_level == RESOURCE_LEVEL::low; }
    static bool IsMediumProfileDevice() { return s_resource_level == RESOURCE_LEVEL::medium; }
    static bool IsHighProfileDevice() { return s_resource_level == RESOURCE_LEVEL::high; }
    static std::string GetResPathByResLevel(bool low_level) { return low_level ? "low" : "high"; }
    static void SetLowProfile(SceneObject* instance);  // takes the costly effects away

    // Pools.
    static ObjectPoolPro* Pool(std::string_view pool_key);  // none, with a log line, for an unknown one
    static const std::vector<PoolPtr>& Pools();
    static std::map<std::string, PoolPtr> PoolDic();
    static std::vector<std::string> PoolKeys();
    static inline int32_t m_max_load_num = 5;  // background loads of a kind at once, in each pool

    static inline std::string TEXTURE_PATH = "texture/";  // of the built-in icons
    static constexpr const char* s_dyn_prefix = "dyn_";   // starts the names of other icons' textures
    static constexpr const char* DIR_PATH_EFFECTS = "effects/";
    static constexpr const char* DIR_PATH_CHARACTOR = "character/";
    static constexpr const char* DIR_PATH_DRAGON = "character/";
    static constexpr const char* DIR_PATH_SLG_CHARACTOR = "SLG_Character/";
    static constexpr const char* DIR_PATH_BATTLE_SCENE = "scene/";
    static constexpr const char* DIR_PATH_ATLAS = "atlas/";
    static constexpr const char* DIR_PATH_MUSIC = "music/";
    static constexpr const char* DIR_PATH_MATERIALS = "materials/";
    static constexpr const char* DIR_PATH_SPRITEATLAS = "spriteatlas/";
    static constexpr const char* ATLAS_HIGH_PATH = "spriteatlas/high_quality/";
    static constexpr const char* ATLAS_LOW_PATH = "spriteatlas/low_quality/";
    static inline const engine::Vector3 hide_pos{-2000, -2000, -2000};  // copies parked here are not in use

    static std::string StringToLower(std::string_view text);
    // Remembers the answer for each text, whatever is replaced in it the next time.
    static std::string ReplaceString(const std::string& text, std::string_view from, std::string_view to);

    // What the pools ask before a bundle goes, and do when it does.
    static bool CheckPoolTransCanRemove(const std::string& bundle, const Instances& instances);
    static bool CheckMapPoolTransCanRemove(const std::string& bundle, const Instances& instances);
    static bool CheckIconCanRemove(const std::string& icon, const Instances& instances);
    static bool CheckSpriteCanRemove(const std::string& name, const Instances& instances) { return true; }
    // The widgets aren't destroyed with an icon.
    static void RemoveIcon(const std::string& name, Instances& instances) {}
    static void RemoveCityCommander(const std::string& bundle, Instances& instances);
    static void RemoveCommander(const std::string& bundle, Instances& instances);
    static void RemoveHero(const std::string& bundle, Instances& instances);

    // The load that all others are made of. The asset is the name of an object in the bundle's folder;
    // without one the object is called as the bundle.
    static engine::Object* Load(std::string_view pool_key, std::string_view package, std::string_view bundle,
                                const ObjectHandler& handler, bool synchronous, std::string_view asset);

    // One step towards the object: reads it or its bundle, or has the bundle fetched. The callback runs when
    // there is something new to be found.
    static void UpdateObjPool(ObjectPoolPro& pool, const std::string& package, const std::string& bundle,
                              const std::string& object, const ObjectPoolPro::Callback& callback,
                              bool synchronous);

    static bool HasAssetKey(const std::string& package, const std::string& asset);
    static std::string GetVideoLoadPath(const std::string& full_name);
    static std::string LoadText(const std::string& path);
    static std::string GetEffectFileName(std::string_view effect);
    static std::string GetRPGBattleSceneModelNameBySceneName(std::string_view name);
    static std::string GetCardModelNameByCharacterName(const std::string& name) { return name; }

    // Objects as they are, for copying or for use in place.
    static void LoadObject(std::string_view path, const ObjectHandler& handler, std::string_view asset);
    static void LoadObjectInstantiate(std::string_view path, const ObjectHandler& handler,
                                      std::string_view asset);
    static void LoadMapData(std::string_view path, const ObjectHandler& handler, std::string_view asset);
    static void LoadWalkPeople(std::string_view path, const ObjectHandler& handler);  // also with none
    static void LoadObjectAsyn(std::string_view path, const ObjectHandler& handler);
    static engine::Object* GetAtlas(std::string_view name);
    static engine::Object* GetMusic(std::string_view name);
    static engine::Object* GetMaterial(std::string_view name);
    static engine::VideoClip* LoadVideo(std::string_view path, const ObjectHandler& handler,
                                        std::string_view name);
    // These two call handlers of scripts only.
    static engine::Object* GetPrefab(std::string_view path, const ObjectHandler& handler,
                                     std::string_view asset);
    static engine::Object* GetController(std::string_view path, const ObjectHandler& handler,
                                         std::string_view asset);

    // Copies under a parent.
    static SceneObject* AddChild(std::string_view pool_key, std::string_view path, SceneObject* parent,
                                 engine::Object* object);
    static void LoadPrefab(std::string_view path, const InstanceHandler& handler, const Value& parameter,
                           SceneObject* parent, std::string_view name = {});
    static void LoadAsset(std::string_view pool_key, std::string_view path, const InstanceHandler& handler,
                          const Value& parameter, SceneObject* parent, std::string_view name = {});
    static void LoadMapAsset(std::string_view path, const InstanceHandler& handler, const Value& parameter,
                             SceneObject* parent, std::string_view name);
    static void LoadWalkSoldier(std::string_view path, const InstanceHandler& handler, const Value& parameter,
                                SceneObject* parent);
    static void LoadPrefabAsyn(std::string_view path, const InstanceHandler& handler, const Value& parameter,
                               SceneObject* parent);
    static void LoadDungeonBasePrefab(std::string_view path, const InstanceHandler& handler,
                                      const Value& parameter, SceneObject* parent);
    static void LoadModel(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                          SceneObject* parent);
    static void LoadSLGBattleModel(std::string_view name, const InstanceHandler& handler,
                                   const Value& parameter, SceneObject* parent);
    static void LoadDragon(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                           SceneObject* parent, bool low_level);
    static void LoadDragonAsyn(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                               SceneObject* parent);
    static void LoadLordNpc(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                            SceneObject* parent, bool low_level);
    static void LoadLordNpcAsyn(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                                SceneObject* parent, bool low_level);
    static void LoadEffect(std::string_view effect, const InstanceHandler& handler, const Value& parameter,
                           SceneObject* parent);
    static void LoadEffectAsyn(std::string_view effect, const InstanceHandler& handler,
                               const Value& parameter, SceneObject* parent);
    static void LoadView(std::string_view path, const InstanceHandler& handler, const Value& parameter,
                         SceneObject* parent);

    // Copies that are also given back, when they can be had at once.
    static SceneObject* LoadScene(std::string_view path, const InstanceHandler& handler,
                                  const Value& parameter);
    static SceneObject* GetBattleScene(std::string_view name, const InstanceHandler& handler,
                                       const Value& parameter, bool low_level);
    static SceneObject* GetRPGBattleScene(std::string_view name, const InstanceHandler& handler,
                                          const Value& parameter, bool low_level);
    static SceneObject* GetDragon(std::string_view name, const InstanceHandler& handler,
                                  const Value& parameter, bool low_level);
    static SceneObject* GetEffect(std::string_view effect, const InstanceHandler& handler,
                                  const Value& parameter, Transform* parent);

    // Into the pool only, in the background. The handler gets the parameter.
    using PreLoadHandler = engine::Function<void(Value)>;
    static void PreLoadAsset(std::string_view pool_key, std::string_view path, const PreLoadHandler& handler,
                             const Value& parameter);
    static void PreLoadMapAsset(std::string_view path, const PreLoadHandler& handler, const Value& parameter);
    static void PreLoadViewAsyn(std::string_view path, const PreLoadHandler& handler, const Value& parameter);
    static void PreLoadBattleSceneAsync(std::string_view name, const PreLoadHandler& handler,
                                        const Value& parameter, bool low_level);
    static void PreLoadRPGBattleSceneAsync(std::string_view name, const PreLoadHandler& handler,
                                           const Value& parameter, bool low_level);
    static void PreLoadEffectAsync(std::string_view effect, const PreLoadHandler& handler,
                                   const Value& parameter);
    static void PreLoadTextureAsync(std::string_view texture, const PreLoadHandler& handler,
                                    const Value& parameter);
    static void PreLoadSLGBattleModelAsyn(std::string_view name, const PreLoadHandler& handler,
                                          const Value& parameter);
    static void PreLoadLordNpcAsyn(std::string_view name, const PreLoadHandler& handler,
                                   const Value& parameter, bool low_level);
    static void PreLoadDragonAsyn(std::string_view name, const PreLoadHandler& handler,
                                  const Value& parameter, bool low_level);

    // Loads that a newer one for the same place takes back: hand in the last ticket.
    class SafeLoadParam;
    using Ticket = std::shared_ptr<SafeLoadParam>;
    static Ticket SafeLoad(std::string_view pool_key, std::string_view package, std::string_view path,
                           const ObjectHandler& handler, bool synchronous, std::string_view asset,
                           const Ticket& last);
    static Ticket SafeLoadAsset(std::string_view pool_key, std::string_view path,
                                const InstanceHandler& handler, const Value& parameter, SceneObject* parent,
                                const Ticket& last, std::string_view name, bool synchronous);
    static Ticket SafeLoadMapAsset(std::string_view path, const InstanceHandler& handler,
                                   const Value& parameter, SceneObject* parent, const Ticket& last,
                                   std::string_view name);
    static Ticket SafeLoadPrefab(std::string_view path, const InstanceHandler& handler,
                                 const Value& parameter, SceneObject* parent, const Ticket& last,
                                 std::string_view name);
    static Ticket SafeLoadLordNpc(std::string_view name, const InstanceHandler& handler,
                                  const Value& parameter, SceneObject* parent, bool low_level,
                                  const Ticket& last);
    static void SafeUnload(std::string_view pool_key, std::string_view path);

    // Fetches what will be needed. A suffix of false means that the paths name whole files.
    static void PreDownLoadAsset(const std::string& package, const std::string& path, int32_t priority,
                                 bool need_suffix);
    static void PreDownLoadAssetList(const std::string& package, const std::vector<std::string>& paths,
                                     int32_t priority, bool need_suffix);
    static void PreDownLoadCharacterList(const std::vector<std::string>& names);
    // Fetches what is missing, as the PreDownLoad calls do, and shows it in the progress. A list replaces the
    // one of an earlier call.
    static void BeginDownLoadAsset(const std::string& package, const std::string& name);
    static void BeginDownLoadAssetBundle(const std::string& package, const std::string& path);
    static void BeginDownLoadAssetList(const std::string& package, const std::vector<std::string>& paths);
    static void BeginDownLoadMultiPkgAssetList(const std::vector<std::string>& packages,
                                               const std::vector<std::string>& paths);
    static void BeginDownLoadCharacterList(const std::vector<std::string>& names);
    static int64_t GetDownLoadSize();
    static float GetPreDownLoadProgress();
    static std::vector<std::string> GetPreDownloadDynIconList();

    // Lets bundles go that nothing on the screen needs.
    static void UnLoad(std::string_view pool_key, std::string_view path);
    static void UnLoadView(std::string_view path);
    static void UnLoadObject(std::string_view path);
    static void UnLoadMapAsset(std::string_view path);
    static void UnLoadMusic(std::string_view name);
    static void UnLoadMaterial(std::string_view path);  // the whole path
    static void UnLoadIcon(std::string_view icon);
    static void AsynUnloadIcon(const std::string& icon);  // soon, with others
    static void UnLoadEffect(std::string_view effect);
    static void UnLoadDragon(std::string_view name, bool low_level);
    static void UnLoadLordNpc(std::string_view name, bool low_level);
    static void UnLoadBattleScene(std::string_view name, bool low_level);
    static void UnLoadRPGBattleScene(std::string_view name, bool low_level);
    static void UnloadSLGCharator(std::string_view name);
    static void ClearObjList(std::string_view pool_key);
    static void ClearCharactorObjList() { ClearObjList(POOL_TYPE::Charactor); }
    static void ClearEffectObjList() { ClearObjList(POOL_TYPE::Effect); }
    static void ClearBattleSceneObjList() { ClearObjList(POOL_TYPE::BattleScene); }

    // White lists. The first takes the bundle path as it is, in lower case.
    static void SetWhiteList(std::string_view pool_key, const std::string& path, bool add);
    static void SetPrefabWhiteList(std::string_view path, bool add);
    static void SetWalkPeopleWhiteList(std::string_view path, bool add);
    static void SetEffectWhiteList(std::string_view effect, bool add);
    static void SetCharacterWhiteList(std::string_view model, bool add);

    // Whether a full pool lets others go by itself.
    static void SetObjCanRemove(std::string_view pool_key, bool can_remove);
    static void SetEffectCanRemove(bool flag) { SetObjCanRemove(POOL_TYPE::Effect, flag); }
    static void SetCharactorCanRemove(bool flag) { SetObjCanRemove(POOL_TYPE::Charactor, flag); }
    static void SetBattleSceneCanRemove(bool flag) { SetObjCanRemove(POOL_TYPE::BattleScene, flag); }
    static void SetSLGBattleCharactorCanRemove(bool flag) { SetObjCanRemove(POOL_TYPE::SLGCharactor, flag); }

    using DeleteHandler = engine::Function<void(std::string)>;
    static void AddDeleteCallback(std::string_view pool_key, const DeleteHandler& handler);
    static void RemoveDeleteCallback(std::string_view pool_key, const DeleteHandler& handler);

    // Windows are made with stand-ins for atlases and fonts. These put the real ones in.
    static void ProcessAssetAltas(SceneObject* object);
    static void ProcessLabelFont(SceneObject* object);
    static void ProcessWexiTextFont(SceneObject* object);
    static void ProcessTransFont(Transform* transform, std::string_view font);
    static void ProcessHudTextLabel(std::string_view font, Transform* transform);

    using AtlasHandler = engine::Function<void(engine::SpriteAtlas*)>;
    static void LoadSpriteAtlas(std::string_view path, const AtlasHandler& handler, std::string_view name);

    // Icons. The first shows one on the transform's texture widget, unless another was asked for since.
    using TextureHandler = engine::Function<void(engine::Texture*)>;
    static bool LoadIcon(Transform* transform, std::string_view icon, std::string_view default_icon,
                         bool is_default, const TextureHandler& handler, bool synchronous);
    static bool LoadIcon(std::string_view icon, SceneObject* parent, const TextureHandler& handler,
                         bool synchronous);
    static bool LoadWexiIcon(std::string_view icon, SceneObject* parent, const TextureHandler& handler,
                             bool synchronous);
    static void LoadCityBubbleIcon(std::string_view path, std::string_view icon, SceneObject* parent,
                                   const TextureHandler& handler, bool synchronous);

  private:
    static inline RESOURCE_LEVEL s_resource_level = RESOURCE_LEVEL::high;
    static inline std::string s_resource_path = "high";
};

}  // namespace game
