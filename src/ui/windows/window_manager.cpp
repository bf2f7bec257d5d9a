/*
 * Keeps the windows of the plugins, made from templates, in a pool below one root. Init has to run
 * first, as GetPluginTrans and RemoveWindow do nothing without the pool. GetPluginTrans looks a
 * window up by its key, or with force makes it, pools it switched off and announces "action_init".
 * GetController goes through it to find the component that receives a plugin's actions, and is
 * handed to the plugin manager for that purpose. The pool calls back into this class before it
 * adds a window and when it removes one, so that open windows and the chat window are kept.
 */
#include "ui/windows/window_manager.h"

#include <algorithm>
#include <set>

#include "core/bus/msg_manager.h"
#include "core/bus/plugin.h"
#include "core/bus/session.h"
#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "platform/engine/content_fault.h"
#include "platform/engine/scene.h"
#include "platform/engine/screen.h"
#include "platform/system/log.h"
#include "resources/object_pool.h"
#include "resources/resource_manager.h"
#include "ui/windows/base_controller.h"
#include "ui/windows/ui_camera_maneger.h"
#include "ui/windows/view_base.h"
#include "ui/windows/window_base_view.h"

namespace game {
namespace {

using engine::Ref;
using engine::Transform;

constexpr const char* s_root_name = "prefab/ui/UI_root";
constexpr const char* s_window_path = "prefab/ui/ui_window/";
constexpr const char* s_window_ipad_path = "prefab/ui/ui_window_ipad/";    // squat screens
constexpr const char* s_window_other_path = "prefab/ui/ui_window_other/";  // tall screens

using WindowPool = ObjectPool<std::string, Ref<Transform>>;

struct State {
    Ref<Transform> root;
    std::unique_ptr<WindowPool> pool;
    // Also holds the names of windows that were made but have nothing to receive actions. An entry
    // stays for good, so each name is reported at most once.
    std::set<std::string> missing;  // windows that couldn't be made
};
SessionPart<State> s_state;

}  // namespace

Transform* WindowManager::Root() {
    return s_state->root.Get();
}

void WindowManager::Init() {
    // Both are needed to skip the work: if only the root has been destroyed, a new pool and a new
    // root are made together.
    if (s_state->pool && s_state->root) return;  // a second root would leave the windows below the first
    auto pool = std::make_unique<WindowPool>(MAX_WINDOW_NUM);
    pool->HandlePreAddCallback = [] { WindowPreAddCallback(); };
    pool->CanRemove = WindowCanRemove;
    pool->HandleRemove = WindowRemove;
    s_state->pool = std::move(pool);
    PluginManager::HandedIn().find_window = GetController;

    engine::SceneObject* root = ResourceManager::LoadInstantiate(s_root_name);
    if (!root) {
        Debuger::LogError(std::string("no template ") + s_root_name);
        // An empty root still lets windows be parented and opened when the template is missing.
        root = engine::SceneObject::Create("UI_root");
    }
    s_state->root = &root->GetTransform();
    s_state->root->MoveLocal(engine::Vector3(0, 100, 0));  // out of the game's own scene
    UICameraManeger::GetInstance().Init(s_state->root.Get());
}

void WindowManager::UnInit() {
    if (!s_state->pool) return;
    // The names are copied first, because a handler of "action_uninit" may change the pool while
    // it is being walked.
    std::vector<std::string> names;
    for (const auto& [name, window] : s_state->pool->GetObjectHash())
        names.push_back(name);
    for (const std::string& name : names)
        MsgManager::Announce(MsgHelper::Action(WithoutWindowEnd(name), "action_uninit"));
    s_state->pool.reset();  // from now on there are no windows
    // The windows are children of the root and go with it.
    if (s_state->root) engine::Scene::DestroyNow(&s_state->root->Owner());
}

Transform* WindowManager::Make(const std::string& key) {
    // Height over width. 1024 by 768 gives 1.33 and takes the squat folder, 1920 by 1080 gives
    // 1.777 and stays with the usual one, 2340 by 1080 gives 2.17 and takes the tall one.
    const double ratio = static_cast<double>(engine::Screen::Height()) / engine::Screen::Width();
    engine::SceneObject* window = nullptr;
    if (ratio < 1.45) {
        Debuger::LogWarning("Load ipad window:" + key);
        window = ResourceManager::LoadInstantiate(s_window_ipad_path + key);
    } else if (ratio > 1.78) {
        Debuger::LogWarning("Load other window" + key);
        window = ResourceManager::LoadInstantiate(s_window_other_path + key);
    }
    // Also reached when a squat or tall screen has no variant of this window, so a variant is
    // optional and the usual template is the one that must exist.
    if (!window) window = ResourceManager::LoadInstantiate(s_window_path + key);
    return window ? &window->GetTransform() : nullptr;
}

Transform* WindowManager::GetPluginTrans(const std::string& plugin_name, bool force,
                                         const std::string& obj_name) {
    if (!s_state->pool) return nullptr;
    // "Chat" gives the key "Chat_uiwindow". A given obj_name is the whole key, while the actions
    // still go to plugin_name.
    const std::string key = obj_name.empty() ? plugin_name + std::string(WINDOW_END) : obj_name;
    Ref<Transform> window;
    // The pool may still list a window whose object has been destroyed; such an entry counts as
    // absent and the window is made again.
    if (s_state->pool->GetObject(key, window) && window) return window.Get();
    if (!force) return nullptr;
    // Taken before Make, so that a higher count afterwards means the loading itself has reported a
    // fault.
    const int faults = engine::ContentFault::Count();
    window = Make(key);
    if (!window) {
        Debuger::LogError("[GetPluginTrans]: window not exist! : " + plugin_name);
        // Reported once, at a level that always reaches the terminal, unless a fault in the template was
        // reported already.
        if (!s_state->missing.insert(key).second || engine::ContentFault::Count() != faults) return nullptr;
        engine::Log::Write(
            engine::LogLevel::Exception,
            "the window " + plugin_name + " can't open: there is no template " + s_window_path + key);
        return nullptr;
    }
    window->SetParent(s_state->root.Get());
    window->SetLocalScale(engine::Vector3::One());
    window->SetLocalPosition({});
    // Pooled before the announcement, so that a handler of "action_init" that asks for this window
    // finds it instead of making a second one.
    s_state->pool->AddObject(key, window);
    Util::SetActive(window.Get(), false);
    MsgManager::Announce(MsgHelper::Action(plugin_name, "action_init"), engine::Table{{"trans", window}});
    return window.Get();
}

engine::Component* WindowManager::GetController(const std::string& plugin_name, bool force) {
    Transform* window = GetPluginTrans(plugin_name, force);
    if (!window) return nullptr;
    // The order matters when an object has several of these: a controller is preferred to either
    // kind of view.
    if (auto* controller = window->Owner().Get<BaseController>()) return controller;
    if (auto* view = window->Owner().Get<ViewBase>()) return view;
    if (auto* view = window->Owner().Get<BaseView>()) return view;
    if (s_state->missing.insert(window->Name()).second)
        engine::ContentFault::Report(window->Name() +
                                     ".template.json: nothing at its top opens it, such as WindowBaseCtl");
    return nullptr;
}

// Takes the pool's key, such as "Shop_uiwindow", and not the plugin's name.
void WindowManager::RemoveWindow(const std::string& name) {
    Ref<Transform> window;
    if (!s_state->pool || !s_state->pool->GetObject(name, window) || !window) return;
    // Has to come before the deletion, since WindowRemove puts a window that is still active back
    // into the pool.
    Util::SetActive(window.Get(), false);
    s_state->pool->DeleteObject(name);
}

std::string WindowManager::GetWindowName(const Transform* trans) {
    // Starts with the transform itself and climbs, so the nearest window wins. Null or a transform
    // outside the windows gives an empty name.
    for (const Transform* at = trans; at; at = at->Parent())
        if (at->Name().ends_with(WINDOW_END)) return WithoutWindowEnd(at->Name());
    return {};
}

void WindowManager::WindowPreAddCallback() {
    struct NodeStat {
        int node;
        std::string name;
    };
    // At the limit every idle window goes, not just one. With seven pooled, two of them open and
    // the chat window closed, the other four are deleted. If all are open, none is.
    if (s_state->pool->GetUsedSize() < MAX_WINDOW_NUM) return;
    // Collected first and deleted afterwards, because a deletion changes the table that the loop
    // walks.
    std::vector<NodeStat> idle;
    for (const auto& [name, window] : s_state->pool->GetObjectHash()) {
        if (!window || !WindowCanRemove(name, window)) continue;
        if (auto* view = window->Owner().Get<WindowBaseView>())
            idle.push_back({view->TotalNodeCount(), name});
        else
            Debuger::LogError("PREFAB_ERROR_NO_WindowBaseView:" + name);
    }
    std::stable_sort(idle.begin(), idle.end(),
                     [](const NodeStat& a, const NodeStat& b) { return a.node > b.node; });
    for (const NodeStat& window : idle)
        s_state->pool->DeleteObject(window.name);
}

bool WindowManager::WindowCanRemove(const std::string& name, const Ref<Transform>& trans) {
    // Looks at the window's own switch only, not at its parents'. An entry whose object is gone
    // may be removed, unless it has the chat window's name.
    return !IsWhiteListWindow(name) && (!trans || !trans->Owner().IsActiveSelf());
}

void WindowManager::WindowRemove(const std::string& name, const Ref<Transform>& trans) {
    if (!trans) return;
    if (trans->Owner().IsActiveSelf())
        s_state->pool->AddObject(name, trans);
    else
        engine::Scene::DestroyNow(&trans->Owner());
}

}  // namespace game
