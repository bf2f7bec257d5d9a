#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "platform/engine/bundle.h"
#include "platform/engine/function.h"
#include "platform/engine/scene_object.h"
#include "resources/load_queue.h"
#include "resources/object_pool.h"

namespace game {

// The kinds of assets that have a pool.
struct POOL_TYPE {
    static constexpr std::string_view View = "View";
    static constexpr std::string_view Prefab = "Prefab";
    static constexpr std::string_view Map = "Map";
    static constexpr std::string_view Effect = "Effect";
    static constexpr std::string_view Charactor = "Charactor";
    static constexpr std::string_view Scene = "Scene";
    static constexpr std::string_view BattleScene = "BattleScene";
    static constexpr std::string_view Texture = "Texture";
    static constexpr std::string_view WexiTexture = "WexiTexture";
    static constexpr std::string_view SLGCharactor = "SLGCharactor";
    static constexpr std::string_view Atlas = "Atlas";
    static constexpr std::string_view Music = "Music";
    static constexpr std::string_view Character_Sketch = "CharSketch";
    static constexpr std::string_view Materials = "Materials";
    static constexpr std::string_view WalkPeople = "WalkPeople";
    static constexpr std::string_view MapData = "MapData";
    static constexpr std::string_view CityBubble = "CityBubble";
    static constexpr std::string_view SpriteAtlas = "SpriteAtlas";
    static constexpr std::string_view CityBuilding = "CityBuilding";
    static constexpr std::string_view CityCommander = "CityCommander";
    static constexpr std::string_view Soldier = "Soldier";
    static constexpr std::string_view Hero = "Hero";
    static constexpr std::string_view Commander = "Commander";
    static constexpr std::string_view BattleSkill = "BattleSkill";
    static constexpr std::string_view CommonAsset = "CommonAsset";
    static constexpr std::string_view MarchCommonAsset = "MarchCommonAsset";
    static constexpr std::string_view Commander3D = "Commander3D";
    static constexpr std::string_view RTSBattleEffect = "RTSBattleEffect";
    static constexpr std::string_view Video = "Video";
    static constexpr std::string_view Walker = "Walker";
};

// Copies in the scene that were made from one bundle. Some may be gone.
using Instances = std::vector<engine::Ref<engine::SceneObject>>;

// All that the client holds of one kind of asset: the open bundles, the objects loaded from them or from the
// built-in assets, and the copies that are in the scene. A pool that grows too large lets bundles go, the
// least recently used first, but none that anything living uses, be it hidden at the moment.
//
// A bundle path names a bundle: "prefab/ui/login". An object path names an object in it: the bundle path
// itself, or the same folder with the object's own name. Letter case does not count in bundle paths.
class ObjectPoolPro {
  public:
    using Callback = LoadQueue::Callback;
    using HandFunc = std::function<void(const std::string& bundle, Instances& instances)>;
    using CheckFunc = std::function<bool(const std::string& bundle, const Instances& instances)>;

    // Additions may let others go when there are more than max_size objects, but only after update_rate of
    // them since the last time.
    ObjectPoolPro(std::string_view pool_key, std::string_view pkg_name, int32_t max_size, bool can_remove,
                  int32_t update_rate);
    ~ObjectPoolPro();
    ObjectPoolPro(const ObjectPoolPro&) = delete;
    ObjectPoolPro& operator=(const ObjectPoolPro&) = delete;
    void UnInit();

    const std::string& PoolKey() const { return m_pool_key; }
    const std::string& PackageName() const { return m_pkg_name; }
    int32_t MaxSize() const { return m_max_size; }
    bool IsTrimmed() const { return m_can_remove; }
    void SetCanRemove(bool can_remove) { m_can_remove = can_remove; }

    HandFunc remove_func;                        // ends the copies of a bundle that goes
    CheckFunc check_can_remove;                  // whether the copies let their bundle go
    engine::Event<std::string> OnObjectDeleted;  // with the object path

    static void DefaultRemoveTrans(const std::string& bundle, Instances& instances);
    static bool DefaultCheckRemove(const std::string& bundle, const Instances& instances);

    // To be called before an object is loaded.
    void UpdateAbObjHash(std::string_view bundle, std::string_view object);
    std::string GetAbNameByObjName(std::string_view object) const;

    void AddTrans(std::string_view bundle, engine::SceneObject* instance);
    void RemoveTrans(std::string_view bundle, const engine::SceneObject* instance);

    // White-listed bundles stay as long as they are in use at all. Entries are compared as they are written,
    // with bundle paths in lower case.
    void AddWhiteList(const std::string& bundle);
    void RemoveWhiteList(const std::string& bundle);

    // None when it is not loaded. A hit becomes the most recently used.
    engine::Object* GetObject(std::string_view object);
    bool ContainsObj(std::string_view object) const { return m_obj_pool.ContainsKey(object); }
    int32_t GetUsedSize() const { return m_obj_pool.GetUsedSize(); }
    const auto& GetObjectHash() const { return m_obj_pool.GetObjectHash(); }
    void AddObject(const std::string& object, engine::Object* loaded);

    bool HasAssetBundle(std::string_view bundle) const { return GetAssetBundle(bundle) != nullptr; }
    engine::Bundle* GetAssetBundle(std::string_view bundle) const;
    void AddAssetBundle(std::string_view bundle, engine::Bundle* opened);

    // Hidden users keep a bundle from being trimmed, but not from being unloaded by name.
    bool CanRemove(std::string_view bundle) const;
    bool ObjInRequest(std::string_view bundle) const;
    void DeleteObj(std::string_view bundle);  // when it can go
    void RemoveObj(std::string_view bundle);
    void UpdatePoolObjSize(std::string_view kept);
    void ClearObj();

    // Loads, at once or in the background. The callback runs when there is something new to be found. False
    // when the bundle's file turned out bad; the callback is dropped then.
    bool UpdateAssetBundle(const std::string& package, const std::string& bundle, bool synchronous,
                           const Callback& callback);
    bool UpdateObjPoolFromAssetbundle(const std::string& package, const std::string& bundle,
                                      const std::string& object, bool synchronous, const Callback& callback);
    void UpdateObjPoolFromResource(const std::string& object, bool synchronous, const Callback& callback);

    // Closes a bundle whose content turned out bad.
    void ForgetAssetBundle(std::string_view bundle);

    // Each frame: starts background loads, so many of a kind at once, and takes in those that are over.
    void UpdateLoads(int32_t max_load_num);

  private:
    struct Content {
        engine::Ref<engine::Bundle> bundle;
        std::vector<std::string> objects;
        std::optional<Instances> instances;  // none: the bundle has not been asked for since it was unloaded
    };
    struct AnyCase {
        using is_transparent = void;
        size_t operator()(std::string_view text) const;
        bool operator()(std::string_view left, std::string_view right) const;
    };
    struct AnyText : std::hash<std::string_view> {
        using is_transparent = void;
    };

    Content& ContentOf(std::string_view bundle);
    void NoteAsked(std::string_view object);
    bool IsUsed(const Content& content) const;
    void FinishOpen(const LoadQueue::Job& job);
    void FinishLoad(const LoadQueue::Job& job);
    void FinishBuiltin(const LoadQueue::Job& job);

    std::string m_pool_key;
    std::string m_pkg_name;
    const engine::ClassInfo* m_kind;
    int32_t m_max_size;
    bool m_can_remove;
    int32_t m_update_rate;
    int32_t m_cur_update_seq = 0;
    int32_t m_patience = 0;  // additions until a pool that couldn't shrink is scanned again
    bool m_is_trimming = false;
    // Objects handed out since the last scan of the scene, which may be in use without being known.
    std::set<std::string, std::less<>> m_asked;
    int64_t m_asked_since = 0;
    ObjectPoolNew<std::string, engine::Ref<engine::Object>> m_obj_pool;
    std::unordered_map<std::string, Content, AnyCase, AnyCase> m_contents;               // by bundle path
    std::unordered_map<std::string, std::string, AnyText, std::equal_to<>> m_bundle_of;  // by object path
    std::unordered_set<std::string> m_white_list;
    std::unordered_map<std::string, int32_t> m_failures;  // by object path, for good
    LoadQueue m_opens;
    LoadQueue m_loads;
    LoadQueue m_builtin_loads;
};

}  // namespace game
