/*
 * Serves assets by path: first from the tables in s_loaded, then from a bundle of the package,
 * then from the built-in assets. Load is the centre; LoadInstantiate and LoadAnimation call it and
 * put copies into the scene. If a bundle has to be fetched first, Load leaves a repeat of itself
 * with DownloadWaits, which the component added by Init polls on each update. UnLoad gives back
 * one path, UnInit all bundles and objects.
 */
#include "resources/resource_manager.h"

#include <algorithm>
#include <exception>
#include <map>
#include <utility>

#include "core/bus/manager.h"
#include "core/bus/session.h"
#include "core/logs/debuger.h"
#include "core/scene/scene_effects.h"
#include "platform/engine/animation.h"
#include "platform/engine/asset.h"
#include "platform/engine/scene.h"
#include "resources/asset_names.h"
#include "resources/asset_update_manager.h"
#include "resources/atlas_stand_ins.h"
#include "resources/download_waits.h"
#include "resources/load.h"
#include "resources/scene_copies.h"

namespace game {
namespace {

using engine::Object;
using engine::Ref;
using engine::SceneObject;

constexpr const char* kPackage = "ui";
constexpr const char* kAtlasPath = "Atlas/";

// Bundles and objects share the path as key. An object without a bundle entry is a built-in one,
// and UnLoad relies on that to choose how to let go.
struct Loaded {
    std::map<std::string, Ref<engine::Bundle>> bundles;
    std::map<std::string, Ref<Object>> objects;  // none where a bundle holds nothing of its name
    std::map<std::string, Ref<engine::UIAtlas>> atlases;
};
SessionPart<Loaded> s_loaded;

// An object that was destroyed elsewhere must be loaded again. Where there never was one, there is none.
bool IsSettled(const Ref<Object>& object) {
    // A Ref to a destroyed object tests false but keeps its handle, which sets it apart from one
    // that was stored empty.
    return object || object.GetHandle() == engine::Handle();
}

// None also when the bundle is bad; a new copy is fetched then.
Object* LoadFromBundle(const std::string& path, const std::string& file) {
    // A bundle that is still open is used again when only its object was destroyed.
    Ref<engine::Bundle>& bundle = s_loaded->bundles[path];
    if (!bundle) bundle = ResourceManager::LoadAssetBundleFormLocal(kPackage, file);
    if (!bundle) {
        // The lookup above made an empty entry. Left there, it would make UnLoad take a built-in
        // object under this path for one from a bundle.
        s_loaded->bundles.erase(path);
        return nullptr;
    }
    try {
        Object* object = LoadMainAsset(*bundle);
        // Stored even when it is none, so that the next Load answers at once and doesn't search
        // the bundle again.
        s_loaded->objects[path] = object;
        return object;
    } catch (const std::exception& error) {
        Debuger::LogError(error.what());
        // Unloading comes before the erase because the reference points into the entry that is
        // erased. No object is recorded, so a later Load starts afresh.
        bundle->Unload(true);
        s_loaded->bundles.erase(path);
        BadCopies::FetchAgain(kPackage, file);
        return nullptr;
    }
}

}  // namespace

ResourceManager::FromAbove& ResourceManager::HandedIn() {
    // Made on first use and never destroyed, so functions can be handed in before Init.
    static auto* s_handed_in = new FromAbove;
    return *s_handed_in;
}

void ResourceManager::Init() {
    // A second Init finds the component and adds no second one.
    Manager::Helper().GetOrAdd<DynamicLoadPrefabHelp>();
}

void ResourceManager::UnInit() {
    // The table is emptied before anything is released, so code that runs meanwhile finds no dying
    // entries. Objects go before the bundles, whose unloading may destroy them.
    for (const auto& [path, object] : std::exchange(s_loaded->objects, {}))
        if (CheckCanUnload(object.Get())) engine::Assets::Release(object.Get());
    for (const auto& [path, bundle] : std::exchange(s_loaded->bundles, {}))
        if (bundle) bundle->Unload(true);
}

Object* ResourceManager::Load(const std::string& path, const ObjectHandler& handler) {
    Object* object = nullptr;
    const std::string file = ExactBundleName(path);
    const auto known = s_loaded->objects.find(path);
    if (known != s_loaded->objects.end() && IsSettled(known->second)) {
        object = known->second.Get();
    } else if (AssetUpdateManager::HasAssetKey(kPackage, file)) {
        if (!IsReadableOrFetched(kPackage, file)) {
            // None is returned for now, and the handler has not run yet. The whole Load is
            // repeated after the fetch and calls it then.
            DownloadWaits::Replace(kPackage, file, [path, handler] { Load(path, handler); });
            return nullptr;
        }
        object = LoadFromBundle(path, file);
    } else {
        object = engine::Assets::Load(path, engine::ClassOf<Object>());
        // A built-in asset that isn't found is not recorded, unlike an empty bundle, so each call
        // looks for it again.
        if (object) s_loaded->objects[path] = object;
    }
    // The handler may destroy or unload the object; the Ref then yields none instead of a dangling
    // pointer.
    const Ref<Object> held = object;
    handler(object);
    return held.Get();
}

SceneObject* ResourceManager::LoadInstantiate(const std::string& path) {
    const auto* original = dynamic_cast<SceneObject*>(Load(path));
    return original ? engine::Scene::Instantiate(*original) : nullptr;
}

engine::Bundle* ResourceManager::LoadAssetBundleFormLocal(const std::string& package,
                                                          const std::string& file) {
    return game::Load(package, file).AssetBundle();
}

// With a bundle, everything from it goes at once. A built-in object goes only if CheckCanUnload
// allows it; otherwise it stays in the table.
void ResourceManager::UnLoad(const std::string& path) {
    const auto bundle = s_loaded->bundles.find(path);
    const auto object = s_loaded->objects.find(path);
    if (bundle != s_loaded->bundles.end()) {
        if (bundle->second) bundle->second->Unload(true);
        s_loaded->bundles.erase(bundle);
        if (object != s_loaded->objects.end()) s_loaded->objects.erase(object);
    } else if (object != s_loaded->objects.end() && CheckCanUnload(object->second.Get())) {
        // Copied, since the erase ends the entry. If "Pic/A" and "pic/a" hold one texture,
        // unloading the first only drops its entry, and unloading the second releases the texture.
        const Ref<Object> unneeded = object->second;
        s_loaded->objects.erase(object);
        // The same object may be cached under a path in another letter case.
        if (std::ranges::none_of(s_loaded->objects, [&](const auto& one) { return one.second == unneeded; }))
            engine::Assets::Release(unneeded.Get());
    }
}

// None fails every cast and gives false, so UnInit skips empty entries.
bool ResourceManager::CheckCanUnload(const Object* object) {
    return dynamic_cast<const engine::Texture*>(object) || dynamic_cast<const engine::AudioClip*>(object) ||
           dynamic_cast<const engine::TextAsset*>(object) || dynamic_cast<const engine::Sprite*>(object) ||
           dynamic_cast<const engine::AnimationClip*>(object);
}

void ResourceManager::ProcessAssetAltas(SceneObject* object) {
    if (!object) return;
    ReplaceAtlases(*object, [](const std::string& name) {
        // The letter case of the name is kept, unlike in ResMgr::ProcessAssetAltas.
        const std::string path = kAtlasPath + name;
        Ref<engine::UIAtlas>& atlas = s_loaded->atlases[path];
        if (!atlas)
            if (const auto* holder = engine::Assets::Load<SceneObject>(path))
                atlas = holder->GetBelow<engine::UIAtlas>(true);
        return atlas.Get();
    });
}

bool ResourceManager::LoadIcon(engine::Transform* transform, const std::string& icon,
                               const std::string& default_icon, bool is_default) {
    // The default is tried only if the first call returns false, and is then marked as a default.
    return HandedIn().load_icon(transform, icon, is_default) ||
           (!default_icon.empty() && HandedIn().load_icon(transform, default_icon, true));
}

// The result is true even if nothing gets placed; only the callback tells that a copy is there.
bool ResourceManager::LoadAnimation(engine::Transform* parent, const std::string& path,
                                    const engine::Function<void()>& callback) {
    constexpr int kRenderQueue = 4000;
    Load(path, [parent = Ref<engine::Transform>(parent), path, callback](Object* effect) {
        if (!parent || !effect) return;
        // "effect/glow" gives "glow". Without a slash, rfind returns npos, and adding 1 wraps to
        // 0, so the whole path is the name.
        const std::string name = path.substr(path.rfind('/') + 1);
        // The last copy under this name goes first, so repeated calls don't pile up effects. This
        // works because each copy is given that name below.
        if (engine::Transform* last = parent->Find(name)) engine::Scene::DestroyNow(&last->Owner());
        SceneObject* copy = PlaceCopy(effect, &parent->Owner());
        if (!copy) return;
        copy->name = name;
        Util::AdaptParticles(&copy->GetTransform());
        Util::AdjustRenderQueue(&copy->GetTransform(), kRenderQueue, -1);
        callback();
    });
    return true;
}

void DynamicLoadPrefabHelp::Update() {
    DownloadWaits::Poll();
}

}  // namespace game
