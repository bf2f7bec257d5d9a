/*
 * Finds templates by path and either places copies of them under a parent or hands the templates
 * themselves to handlers. LoadPrefab and Deliver both go through Find, which tries the pool, then
 * the built-in assets or the bundle. While a bundle is on its way, LoadPrefab leaves a polling
 * component on the parent, whereas DownloadPrefab keeps its handlers in a list until Deliver runs
 * again. The copies that LoadPrefab notes decide, through CanRemovePrefab, whether a template may
 * leave the pool.
 */
#include "resources/prefab_ctrl.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "core/bus/msg_manager.h"
#include "core/bus/session.h"
#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "platform/engine/scene.h"
#include "platform/system/guard.h"
#include "resources/asset_names.h"
#include "resources/asset_update_manager.h"
#include "resources/download_waits.h"
#include "resources/load.h"
#include "resources/object_pool_pro.h"
#include "resources/resource_manager.h"

namespace game {
namespace {

using engine::Ref;
using engine::SceneObject;

constexpr const char* kPackage = "asset_bundle";
constexpr int32_t kPoolSize = 60;

struct Templates {
    Templates() {
        pool.HandleRemove = PrefabCtrl::RemovePrefab;
        pool.CanRemove = PrefabCtrl::CanRemovePrefab;
    }
    ObjectPool<std::string, Ref<SceneObject>> pool{kPoolSize};
    std::map<std::string, Instances> copies;
    std::map<std::string, std::vector<PrefabCtrl::Handler>> waiting;
    std::set<std::string> missing;
};

SessionPart<Templates> s_templates;

std::string NameOf(std::string path) {
    std::ranges::replace(path, '/', '%');
    return path;
}

// A listener on the message bus may have the bundle open already.
engine::Bundle* OpenBundle(const std::string& path) {
    const LuaReturn answer = MsgManager::BroadcastWithReturn(
        "ResourceManager:LoadAssetBundle", engine::Table{{"asset_bundle_path", NameOf(path)}});
    // Without a cut no listener has claimed the request, and the local file is read. After a cut
    // the listener's answer is final, even an empty one.
    if (!answer.m_is_cut) return ResourceManager::LoadAssetBundleFormLocal(kPackage, ExactBundleName(path));
    auto* bundle = answer.m_ret.Or<engine::Bundle*>(nullptr);
    if (!bundle) Debuger::LogError("[Dynamic Resources Load Empty]: " + path);
    return bundle;
}

struct Search {
    SceneObject* original = nullptr;
    bool is_coming = false;
    bool is_listed = false;
};

Search Find(const std::string& path) {
    Search result;
    const std::string file = ExactBundleName(path);
    result.original = s_templates->pool[path].Get();
    if (result.original) return result;
    result.is_listed = AssetUpdateManager::HasAssetKey(kPackage, file);
    if (!result.is_listed) {
        result.original = engine::Assets::Load<SceneObject>(path);
    } else if (!IsReadableOrFetched(kPackage, file)) {
        result.is_coming = true;
    } else if (const Ref<engine::Bundle> bundle = OpenBundle(path)) {
        engine::Guarded(path, [&] { result.original = dynamic_cast<SceneObject*>(LoadMainAsset(*bundle)); });
        // The template is used long after this, so only the bundle may go here, not what was
        // loaded from it.
        bundle->Unload(false);
    }
    return result;
}

}  // namespace

bool PrefabCtrl::LoadPrefab(engine::Transform* parent, const std::string& path, const Handler& handler) {
    if (!parent) return false;
    const Search found = Find(path);
    // Each call adds a component of its own, so several loads can wait on one parent without
    // cancelling one another.
    if (found.is_coming) parent->Owner().Add<DynamicLoadPrefab>()->SetPrefab(path, handler);
    if (!found.original) return false;

    SceneObject* copy = Util::AddChild(&parent->Owner(), found.original);
    // Noted before the template enters the pool, so that CanRemovePrefab already finds the new
    // copy if the pool asks.
    s_templates->copies[path].emplace_back(copy);
    if (!s_templates->pool.ContainsKey(path)) s_templates->pool.AddObject(path, found.original);
    // "prefab/ui/login" gives "login". Without a slash, npos + 1 wraps to 0 and the whole path
    // becomes the name.
    copy->name = path.substr(path.rfind('/') + 1);
    handler(copy);
    return true;
}

void PrefabCtrl::StopLoadPrefab(engine::Transform* parent) {
    if (!parent) return;
    // Several loads may be waiting here. The loop ends only because DestroyNow takes each
    // component away at once; after a delayed removal Get would find the same one again.
    while (auto* waiting = parent->Owner().Get<DynamicLoadPrefab>())
        engine::Scene::DestroyNow(waiting);
}

void PrefabCtrl::DownloadPrefab(const std::string& path, const Handler& handler) {
    if (s_templates->missing.contains(path)) return;
    // Has to be read before the next line, where operator[] makes the entry. Later callers join
    // the list; only the first starts a search.
    const bool is_first = !s_templates->waiting.contains(path);
    std::vector<Handler>& handlers = s_templates->waiting[path];
    if (std::ranges::find(handlers, handler) == handlers.end()) handlers.push_back(handler);
    if (is_first) Deliver(path);
}

void PrefabCtrl::Deliver(const std::string& path) {
    const Search found = Find(path);
    if (found.is_coming)
        return DownloadWaits::Replace(kPackage, ExactBundleName(path), [path] { Deliver(path); });
    // Taken out before any handler runs, so a handler that asks for the same path again starts a
    // new list and doesn't disturb the loop below.
    const std::vector<Handler> handlers = std::move(s_templates->waiting[path]);
    s_templates->waiting.erase(path);
    if (!found.original) {
        // Only a path that the package doesn't list is given up for good. A listed bundle that
        // couldn't be read is tried again at the next DownloadPrefab.
        if (!found.is_listed) s_templates->missing.insert(path);
        return;
    }
    for (const Handler& handler : handlers)
        engine::Guarded(path, [&] { handler(found.original); });
}

void PrefabCtrl::RemovePrefab(const std::string& path, const Ref<SceneObject>&) {
    const auto copies = s_templates->copies.find(path);
    if (copies == s_templates->copies.end())
        return Debuger::LogError("[RemovePrefab error. Not exist list.]: " + path);
    ObjectPoolPro::DefaultRemoveTrans(path, copies->second);
    s_templates->copies.erase(copies);
}

// Copies that are gone or switched off don't hold a template. Only a copy's own flag counts, so
// one under a hidden parent still holds it.
bool PrefabCtrl::CanRemovePrefab(const std::string& path, const Ref<SceneObject>&) {
    const auto copies = s_templates->copies.find(path);
    return copies == s_templates->copies.end() || std::ranges::none_of(copies->second, [](const auto& copy) {
               return copy && copy->IsActiveSelf();
           });
}

void DynamicLoadPrefab::WaitFor(const std::string& path, std::function<void()> then) {
    constexpr double kPause = 0.1;
    CancelCalls();
    const auto look = [this, file = ExactBundleName(path), then = std::move(then)] {
        if (!IsReadable(kPackage, file)) return;
        // CancelCalls may destroy the running closure and its captures, so what is needed
        // afterwards is copied to the stack first. The check of self below covers a callback that
        // has destroyed this component or its object.
        const Ref<DynamicLoadPrefab> self = this;
        const std::function<void()> next = then;
        CancelCalls();
        next();
        if (self) engine::Scene::DestroyNow(self.Get());
    };
    CallLater("CheckLoadPrefab", kPause, look, kPause);
}

void DynamicLoadPrefab::SetPrefab(const std::string& path, const PrefabCtrl::Handler& handler) {
    WaitFor(path, [this, path, handler] { PrefabCtrl::LoadPrefab(&GetTransform(), path, handler); });
}

void DynamicLoadPrefab::LoadResource(const std::string& path,
                                     const engine::Function<void(engine::Object*)>& handler) {
    WaitFor(path, [path, handler] { ResourceManager::Load(path, handler); });
}

}  // namespace game
