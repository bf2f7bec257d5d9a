// Loading: from the question to the handler's call.
#include <memory>
#include <utility>

#include "core/logs/debuger.h"
#include "core/settings/config_asset.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene.h"
#include "resources/asset_places.h"
#include "resources/asset_update_manager.h"
#include "resources/download_waits.h"
#include "resources/load.h"
#include "resources/named_components.h"
#include "resources/res_mgr.h"
#include "resources/scene_copies.h"

namespace game {
namespace {

using engine::Object;
using engine::SceneObject;
using engine::Transform;
using engine::Value;
using ObjectHandler = ResMgr::ObjectHandler;
using InstanceHandler = ResMgr::InstanceHandler;
using PreLoadHandler = ResMgr::PreLoadHandler;

constexpr bool kAtOnce = true;
constexpr bool kInBackground = false;

// One load on its way to its handler. The strings are copies because a download can outlast the
// caller's views. The pool is kept by key, not by pointer, so that Resume finds the one that is
// current when the wait ends.
struct Request {
    std::string pool_key;
    std::string package;
    std::string bundle;
    std::string object;
    ObjectHandler handler;
    bool synchronous;
};
using SharedRequest = std::shared_ptr<const Request>;

// Fetch and Resume call each other until the object is in the pool. If the pool lacks the bundle,
// the first round adds it, Resume finds no object and calls Fetch again, the second round takes
// the object from the bundle, and Resume then calls the handler.
void Fetch(ObjectPoolPro& pool, const SharedRequest& request);

// Something has come that the request waited for: the object, or what it is to be loaded from.
void Resume(const SharedRequest& request) {
    // With the pool gone the request ends here, and its handler is not called.
    ObjectPoolPro* pool = ResMgr::Pool(request->pool_key);
    if (!pool) return;
    if (Object* object = pool->GetObject(request->object))
        request->handler(object);
    else
        Fetch(*pool, request);
}

// Takes the next step towards the object, and comes back to Resume after it.
void Fetch(ObjectPoolPro& pool, const SharedRequest& request) {
    pool.UpdateAbObjHash(request->bundle, request->object);
    // The callback's copy of the shared pointer keeps the request alive for as long as something
    // waits for it.
    ResMgr::UpdateObjPool(
        pool, request->package, request->bundle, request->object, [request] { Resume(request); },
        request->synchronous);
}

// Hands over the object at once if the pool has it, otherwise starts a request. The result is what
// the pool holds after that first attempt, so it can be null even for a synchronous load: a bundle
// that must be downloaded arrives later, and then only the handler gets the object.
Object* LoadFrom(ObjectPoolPro& pool, std::string_view package, std::string_view bundle,
                 const ObjectHandler& handler, bool synchronous, std::string_view asset) {
    // An asset name replaces the last part of the bundle path: "ui/shop/main" with "icon" asks for
    // "ui/shop/icon". Without a slash rfind gives npos, npos + 1 wraps to 0, and the asset stands
    // alone. joined is declared out here because object keeps a view into it.
    std::string joined;
    std::string_view object = bundle;
    if (!asset.empty()) {
        joined.reserve(bundle.size() + asset.size() + 1);
        joined.append(bundle.substr(0, bundle.rfind('/') + 1)).append(asset);
        object = joined;
    }
    if (Object* known = pool.GetObject(object)) {
        if (!handler) return known;
        // The handler may do anything, even destroy the object, so the result is read back through
        // held and not from the raw pointer.
        const engine::Ref<Object> held = known;
        handler(known);
        return held.Get();
    }
    const auto request =
        std::make_shared<const Request>(Request{pool.PoolKey(), std::string(package), std::string(bundle),
                                                std::string(object), handler, synchronous});
    Fetch(pool, request);
    // The handler may have started the client anew, with other pools.
    return ResMgr::Pool(request->pool_key)->GetObject(request->object);
}

// The common step of all loads that make copies.
void LoadObj(std::string_view pool_key, std::string_view path, const InstanceHandler& handler,
             const Value& parameter, SceneObject* parent, bool synchronous, std::string_view name) {
    // Path and name are both lowered below, so callers may pass them in any case. Copying is left
    // to the callback, which runs when the original is there, now or later. Without the pool
    // nothing runs, the handler included.
    ObjectPoolPro* pool = ResMgr::Pool(pool_key);
    if (!pool) return;
    const std::string bundle = LowerCase(path);
    LoadFrom(*pool, pool->PackageName(), bundle,
             AddChildCallBack(pool_key, bundle, parent, parameter, handler), synchronous, LowerCase(name));
}

// For the calls that also give the copy back.
SceneObject* GetObj(std::string_view pool_key, std::string_view path, std::string_view name,
                    const InstanceHandler& handler, const Value& parameter, Transform* parent = nullptr) {
    // The copy is made right here, so the original must be in the pool by the time LoadFrom
    // returns. Unlike LoadObj this leaves name in the case it came in.
    ObjectPoolPro* pool = ResMgr::Pool(pool_key);
    if (!pool) return nullptr;
    const std::string bundle = LowerCase(path);
    Object* object = LoadFrom(*pool, pool->PackageName(), bundle, {}, kAtOnce, name);
    const auto* original = dynamic_cast<SceneObject*>(object);
    // A null object and one that is not a SceneObject both end here, without a call to the
    // handler.
    if (!original) {
        Debuger::LogError("obj null" + bundle);
        return nullptr;
    }
    SceneObject* copy = engine::Scene::Instantiate(*original, parent);
    pool->AddTrans(bundle, copy);
    Transform& place = copy->GetTransform();
    // Resetting comes before the handler, so that a position the handler sets is kept.
    place.ResetLocal();
    const engine::Ref<SceneObject> held = copy;
    handler(parameter, &place);
    return held.Get();
}

// For the calls that only fill the pool.
void PreLoadObj(std::string_view pool_key, std::string_view path, const PreLoadHandler& handler,
                const Value& parameter, std::string_view name = {}) {
    ObjectPoolPro* pool = ResMgr::Pool(pool_key);
    if (!pool) return;
    // If the pool has the object already, the handler runs before this returns, in spite of
    // kInBackground. It gets its parameter alone, not the object.
    LoadFrom(
        *pool, pool->PackageName(), LowerCase(path), [handler, parameter](Object*) { handler(parameter); },
        kInBackground, name);
}

// Hands out the pool's own object and makes no copy, so a change to it is seen by whoever asks
// next. Path and name are used as given; callers lower them where they want that.
Object* LoadPlain(std::string_view pool_key, std::string_view path, const ObjectHandler& handler,
                  std::string_view name, bool synchronous = kAtOnce) {
    ObjectPoolPro* pool = ResMgr::Pool(pool_key);
    return pool ? LoadFrom(*pool, pool->PackageName(), path, handler, synchronous, name) : nullptr;
}

// A text in lower case. Most are already, and lists ask for hundreds of objects in a frame.
class Lower {
  public:
    // Subtracting 'A' and casting to unsigned char gives 0 to 25 for capitals alone: 'C' gives 2,
    // 'a' gives 32, and '/' wraps to 238. Without capitals the view stays on the caller's text and
    // no copy is made, so that text must outlive this object.
    explicit Lower(std::string_view text) : m_text(text) {
        unsigned capitals = 0;
        for (const char letter : text)
            capitals += static_cast<unsigned char>(letter - 'A') < 26;
        if (capitals > 0) m_text = m_copy = LowerCase(text);
    }
    // m_text may point into this object's own m_copy, and a copied view would still point into the
    // old one.
    Lower(const Lower&) = delete;
    Lower& operator=(const Lower&) = delete;
    operator std::string_view() const { return m_text; }

  private:
    std::string m_copy;
    std::string_view m_text;
};

// Swaps a handler that has no script for an empty one; its caller then gets the object through the
// return value alone.
ObjectHandler OfScriptsOnly(const ObjectHandler& handler) {
    return handler.GetScript() ? handler : ObjectHandler();
}

// Weak devices get scenes without costly effects.
InstanceHandler Stripped(const InstanceHandler& handler) {
    // The device is asked when the load starts, not when the copy comes. Stripping runs before the
    // handler, so whatever the handler switches on again stays on. A null instance ends without a
    // call to the handler.
    if (!ResMgr::IsLowProfileDevice()) return handler;
    return [handler](const Value& parameter, Transform* instance) {
        if (!instance) return;
        ResMgr::SetLowProfile(&instance->Owner());
        for (engine::Animator* animator : instance->Owner().GetAllBelow<engine::Animator>(true))
            animator->SetEnabled(false);
        handler(parameter, instance);
    };
}

// Switches off the first clock whose object is active and stops there: if the first of three sits
// on an inactive object, the second is disabled and the third is left as it is.
InstanceHandler WithoutShaderClock(const InstanceHandler& handler) {
    if (!ResMgr::IsLowProfileDevice()) return handler;
    return [handler](const Value& parameter, Transform* instance) {
        if (!instance) return;
        for (engine::Component* clock : NamedBelow(instance->Owner(), "ShaderSetGlobalVector")) {
            if (!clock->Owner().IsActive()) continue;
            clock->SetEnabled(false);
            break;
        }
        handler(parameter, instance);
    };
}

InstanceHandler LoadAdaptEffect(const InstanceHandler& handler) {
    return [handler](const Value& parameter, Transform* instance) {
        if (instance) AdaptParticles(*instance);
        handler(parameter, instance);
    };
}

}  // namespace

Object* ResMgr::Load(std::string_view pool_key, std::string_view package, std::string_view bundle,
                     const ObjectHandler& handler, bool synchronous, std::string_view asset) {
    ObjectPoolPro* pool = Pool(pool_key);
    return pool ? LoadFrom(*pool, package, bundle, handler, synchronous, asset) : nullptr;
}

// Takes one step and leaves the rest to the callback. A file the manager has no key for is loaded
// from the resources by object name. A readable one yields first its bundle and, once the pool has
// that, the object. Otherwise the callback waits for the download.
void ResMgr::UpdateObjPool(ObjectPoolPro& pool, const std::string& package, const std::string& bundle,
                           const std::string& object, const ObjectPoolPro::Callback& callback,
                           bool synchronous) {
    const std::string file = ExactBundleName(bundle);
    if (!AssetUpdateManager::HasAssetKey(package, file))
        return pool.UpdateObjPoolFromResource(object, synchronous, callback);
    if (IsReadableOrFetched(package, file)) {
        const bool is_good =
            pool.HasAssetBundle(bundle)
                ? pool.UpdateObjPoolFromAssetbundle(package, bundle, object, synchronous, callback)
                : pool.UpdateAssetBundle(package, bundle, synchronous, callback);
        if (is_good) return;
        // A false result above marks the copy as bad. If FetchAgain agrees, control falls through
        // to the wait below; if it refuses, the request ends with the log line and without the
        // callback.
        if (!BadCopies::FetchAgain(package, file))
            return Debuger::LogError("bad bundle: " + package + "/" + file);
    }
    DownloadWaits::Add(package, file, callback);
}

bool ResMgr::HasAssetKey(const std::string& package, const std::string& asset) {
    return AssetUpdateManager::HasAssetKey(package, asset);
}

std::string ResMgr::GetVideoLoadPath(const std::string& full_name) {
    return AssetUpdateManager::GetAssetFullName("video", full_name);
}

std::string ResMgr::LoadText(const std::string& path) {
    return LoadTextAsset(path);
}

// Gives what follows the last slash: "fire/burst" gives "burst". A name without a slash comes back
// whole, as npos + 1 is 0.
std::string ResMgr::GetEffectFileName(std::string_view effect) {
    return std::string(effect.substr(effect.rfind('/') + 1));
}

std::string ResMgr::GetRPGBattleSceneModelNameBySceneName(std::string_view name) {
    return std::string(ModelName(name));
}

// Objects

void ResMgr::LoadObject(std::string_view path, const ObjectHandler& handler, std::string_view asset) {
    LoadPlain(POOL_TYPE::Prefab, Lower(path), handler, Lower(asset));
}

// The handler runs only if the object is a SceneObject. Its copy gets no parent and is not entered
// in the pool with AddTrans, as the copies of GetObj are.
void ResMgr::LoadObjectInstantiate(std::string_view path, const ObjectHandler& handler,
                                   std::string_view asset) {
    const auto copy = [handler](Object* object) {
        if (const auto* original = dynamic_cast<SceneObject*>(object))
            handler(engine::Scene::Instantiate(*original));
    };
    LoadPlain(POOL_TYPE::Prefab, Lower(path), copy, Lower(asset));
}

void ResMgr::LoadMapData(std::string_view path, const ObjectHandler& handler, std::string_view asset) {
    LoadPlain(POOL_TYPE::MapData, Lower(path), handler, Lower(asset));
}

// Calls the handler itself, once and before returning, with null if the object is not there by
// then.
void ResMgr::LoadWalkPeople(std::string_view path, const ObjectHandler& handler) {
    handler(LoadPlain(POOL_TYPE::WalkPeople, Lower(path), {}, {}));
}

void ResMgr::LoadObjectAsyn(std::string_view path, const ObjectHandler& handler) {
    LoadPlain(POOL_TYPE::Prefab, Lower(path), handler, {}, kInBackground);
}

Object* ResMgr::GetAtlas(std::string_view name) {
    return LoadPlain(POOL_TYPE::Atlas, std::string(DIR_PATH_ATLAS).append(name), {}, {});
}

Object* ResMgr::GetMusic(std::string_view name) {
    return LoadPlain(POOL_TYPE::Music, DIR_PATH_MUSIC + LowerCase(name), {}, {});
}

Object* ResMgr::GetMaterial(std::string_view name) {
    return LoadPlain(POOL_TYPE::Materials, DIR_PATH_MATERIALS + LowerCase(name), {}, {});
}

// The handler is called once in any case, with null if nothing came or if the object is no video
// clip.
engine::VideoClip* ResMgr::LoadVideo(std::string_view path, const ObjectHandler& handler,
                                     std::string_view name) {
    const engine::Ref<engine::VideoClip> clip =
        dynamic_cast<engine::VideoClip*>(LoadPlain(POOL_TYPE::Video, Lower(path), {}, name));
    handler(clip.Get());
    return clip.Get();
}

Object* ResMgr::GetPrefab(std::string_view path, const ObjectHandler& handler, std::string_view asset) {
    return LoadPlain(POOL_TYPE::Prefab, Lower(path), OfScriptsOnly(handler), asset);
}

Object* ResMgr::GetController(std::string_view path, const ObjectHandler& handler, std::string_view asset) {
    const std::string bundle = TieredPath(POOL_TYPE::Effect, s_resource_path, "controller/", path);
    return LoadPlain(POOL_TYPE::Effect, LowerCase(bundle), OfScriptsOnly(handler), asset);
}

// Copies

SceneObject* ResMgr::AddChild(std::string_view pool_key, std::string_view path, SceneObject* parent,
                              Object* object) {
    ObjectPoolPro* pool = Pool(pool_key);
    SceneObject* copy = pool ? PlaceCopy(object, parent) : nullptr;
    // The copy is entered under the path as the caller spells it, whereas GetObj uses the
    // lower-case one.
    if (copy) pool->AddTrans(path, copy);
    return copy;
}

void ResMgr::LoadPrefab(std::string_view path, const InstanceHandler& handler, const Value& parameter,
                        SceneObject* parent, std::string_view name) {
    LoadObj(POOL_TYPE::Prefab, path, handler, parameter, parent, kAtOnce, name);
}

void ResMgr::LoadAsset(std::string_view pool_key, std::string_view path, const InstanceHandler& handler,
                       const Value& parameter, SceneObject* parent, std::string_view name) {
    LoadObj(pool_key, path, handler, parameter, parent, kAtOnce, name);
}

void ResMgr::LoadMapAsset(std::string_view path, const InstanceHandler& handler, const Value& parameter,
                          SceneObject* parent, std::string_view name) {
    LoadObj(POOL_TYPE::Map, path, handler, parameter, parent, kAtOnce, name);
}

void ResMgr::LoadWalkSoldier(std::string_view path, const InstanceHandler& handler, const Value& parameter,
                             SceneObject* parent) {
    LoadObj(POOL_TYPE::WalkPeople, path, handler, parameter, parent, kAtOnce, {});
}

void ResMgr::LoadPrefabAsyn(std::string_view path, const InstanceHandler& handler, const Value& parameter,
                            SceneObject* parent) {
    LoadObj(POOL_TYPE::Prefab, path, handler, parameter, parent, kInBackground, {});
}

void ResMgr::LoadDungeonBasePrefab(std::string_view path, const InstanceHandler& handler,
                                   const Value& parameter, SceneObject* parent) {
    LoadObj(POOL_TYPE::Prefab, path, Stripped(handler), parameter, parent, kAtOnce, {});
}

// The name serves twice: CharacterPath makes the bundle path from it, and LoadFrom then looks for
// an object of that name in the bundle's folder.
void ResMgr::LoadModel(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                       SceneObject* parent) {
    LoadObj(POOL_TYPE::Charactor, CharacterPath(name, s_resource_path), handler, parameter, parent, kAtOnce,
            name);
}

void ResMgr::LoadSLGBattleModel(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                                SceneObject* parent) {
    LoadObj(POOL_TYPE::SLGCharactor, BattleModelPath(name), handler, parameter, parent, kAtOnce, {});
}

// The bundle comes from ModelName but the object from the whole name, so names with the same model
// name share a bundle and still ask for objects of their own. LoadLordNpc uses the whole name for
// both.
void ResMgr::LoadDragon(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                        SceneObject* parent, bool low_level) {
    LoadObj(POOL_TYPE::Charactor, CharacterPath(ModelName(name), GetResPathByResLevel(low_level)), handler,
            parameter, parent, kAtOnce, name);
}

void ResMgr::LoadDragonAsyn(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                            SceneObject* parent) {
    LoadObj(POOL_TYPE::Charactor, CharacterPath(ModelName(name), s_resource_path), handler, parameter, parent,
            kInBackground, name);
}

void ResMgr::LoadLordNpc(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                         SceneObject* parent, bool low_level) {
    LoadObj(POOL_TYPE::Charactor, CharacterPath(name, GetResPathByResLevel(low_level)), handler, parameter,
            parent, kAtOnce, name);
}

void ResMgr::LoadLordNpcAsyn(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                             SceneObject* parent, bool low_level) {
    LoadObj(POOL_TYPE::Charactor, CharacterPath(name, GetResPathByResLevel(low_level)), handler, parameter,
            parent, kInBackground, name);
}

void ResMgr::LoadEffect(std::string_view effect, const InstanceHandler& handler, const Value& parameter,
                        SceneObject* parent) {
    LoadObj(POOL_TYPE::Effect, EffectPath(effect), LoadAdaptEffect(handler), parameter, parent, kAtOnce,
            GetEffectFileName(effect));
}

void ResMgr::LoadEffectAsyn(std::string_view effect, const InstanceHandler& handler, const Value& parameter,
                            SceneObject* parent) {
    LoadObj(POOL_TYPE::Effect, EffectPath(effect), LoadAdaptEffect(handler), parameter, parent, kInBackground,
            GetEffectFileName(effect));
}

void ResMgr::LoadView(std::string_view path, const InstanceHandler& handler, const Value& parameter,
                      SceneObject* parent) {
    // Atlases, fonts and the base component are dealt with before the handler runs, so it meets a
    // finished window. The component is added only if its class is found and the window lacks it,
    // which avoids a second one.
    const auto dress = [handler](const Value& view_parameter, Transform* view) {
        SceneObject& window = view->Owner();
        ProcessAssetAltas(&window);
        ProcessLabelFont(&window);
        const engine::ClassInfo* base = engine::ClassInfo::Find("ViewBaseLua");
        if (base && !window.Get(*base)) window.Add(base->Name());
        handler(view_parameter, view);
    };
    LoadObj(POOL_TYPE::View, path, dress, parameter, parent, kAtOnce, {});
}

SceneObject* ResMgr::LoadScene(std::string_view path, const InstanceHandler& handler,
                               const Value& parameter) {
    return GetObj(POOL_TYPE::Scene, path, {}, WithoutShaderClock(handler), parameter);
}

SceneObject* ResMgr::GetBattleScene(std::string_view name, const InstanceHandler& handler,
                                    const Value& parameter, bool low_level) {
    return GetObj(POOL_TYPE::BattleScene, BattleScenePath(name, low_level), {}, Stripped(handler), parameter);
}

// ModelName finds the bundle and the whole name, in its own case, the object.
// PreLoadRPGBattleSceneAsync builds the same pair, so with an equal low_level this call asks for
// what that one stored.
SceneObject* ResMgr::GetRPGBattleScene(std::string_view name, const InstanceHandler& handler,
                                       const Value& parameter, bool low_level) {
    return GetObj(POOL_TYPE::BattleScene, BattleScenePath(ModelName(name), low_level), name,
                  Stripped(handler), parameter);
}

SceneObject* ResMgr::GetDragon(std::string_view name, const InstanceHandler& handler, const Value& parameter,
                               bool low_level) {
    // GetObj does not lower the name, so it is done here to ask for the same object as LoadDragon.
    return GetObj(POOL_TYPE::Charactor, CharacterPath(ModelName(name), GetResPathByResLevel(low_level)),
                  LowerCase(name), handler, parameter);
}

// The handler goes in unwrapped: AdaptParticles is run by LoadEffect but not by this method.
SceneObject* ResMgr::GetEffect(std::string_view effect, const InstanceHandler& handler,
                               const Value& parameter, Transform* parent) {
    return GetObj(POOL_TYPE::Effect, EffectPath(effect), LowerCase(GetEffectFileName(effect)), handler,
                  parameter, parent);
}

// Ahead of time

void ResMgr::PreLoadAsset(std::string_view pool_key, std::string_view path, const PreLoadHandler& handler,
                          const Value& parameter) {
    PreLoadObj(pool_key, path, handler, parameter);
}

void ResMgr::PreLoadMapAsset(std::string_view path, const PreLoadHandler& handler, const Value& parameter) {
    PreLoadObj(POOL_TYPE::Map, path, handler, parameter);
}

void ResMgr::PreLoadViewAsyn(std::string_view path, const PreLoadHandler& handler, const Value& parameter) {
    PreLoadObj(POOL_TYPE::View, path, handler, parameter);
}

// low_level goes into the path, so it must match the one given to GetBattleScene later for that
// call to profit from this one.
void ResMgr::PreLoadBattleSceneAsync(std::string_view name, const PreLoadHandler& handler,
                                     const Value& parameter, bool low_level) {
    PreLoadObj(POOL_TYPE::BattleScene, BattleScenePath(name, low_level), handler, parameter);
}

void ResMgr::PreLoadRPGBattleSceneAsync(std::string_view name, const PreLoadHandler& handler,
                                        const Value& parameter, bool low_level) {
    PreLoadObj(POOL_TYPE::BattleScene, BattleScenePath(ModelName(name), low_level), handler, parameter, name);
}

void ResMgr::PreLoadEffectAsync(std::string_view effect, const PreLoadHandler& handler,
                                const Value& parameter) {
    // The name is lowered here because PreLoadObj leaves it alone. LoadEffect and GetEffect also
    // end up with the lower-case name and so ask for the same object.
    PreLoadObj(POOL_TYPE::Effect, EffectPath(effect), handler, parameter,
               LowerCase(GetEffectFileName(effect)));
}

void ResMgr::PreLoadTextureAsync(std::string_view texture, const PreLoadHandler& handler,
                                 const Value& parameter) {
    PreLoadObj(POOL_TYPE::Texture, IconPath(texture), handler, parameter);
}

void ResMgr::PreLoadSLGBattleModelAsyn(std::string_view name, const PreLoadHandler& handler,
                                       const Value& parameter) {
    PreLoadObj(POOL_TYPE::SLGCharactor, BattleModelPath(name), handler, parameter);
}

void ResMgr::PreLoadLordNpcAsyn(std::string_view name, const PreLoadHandler& handler, const Value& parameter,
                                bool low_level) {
    // This is the bundle path and lower-case name that LoadLordNpc arrives at, so with the same
    // low_level a later load asks the pool for this very object.
    PreLoadObj(POOL_TYPE::Charactor, CharacterPath(name, GetResPathByResLevel(low_level)), handler, parameter,
               LowerCase(name));
}

void ResMgr::PreLoadDragonAsyn(std::string_view name, const PreLoadHandler& handler, const Value& parameter,
                               bool low_level) {
    // The whole name: this is not the model that LoadDragon takes.
    PreLoadLordNpcAsyn(name, handler, parameter, low_level);
}

}  // namespace game
