/*
 * Lends pooled cameras, layers and bands of depths to windows, and slots in those bands to scroll
 * views. GetCamera gives the caller a shared record and keeps a plain pointer to it in
 * m_used_cameras; the record's destructor calls Return, which removes that pointer before it can
 * dangle. Layers are only watched here, so one becomes free when its last UILayer is gone. A
 * scroll view is matched to its window by walking up the parents, so the window must have its
 * camera first. Init has to fill the pool before cameras are asked for.
 */
#include "ui/windows/ui_camera_maneger.h"

#include <algorithm>
#include <limits>

#include "core/bus/session.h"
#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "core/settings/const.h"
#include "platform/toolkit/ui_camera.h"
#include "resources/resource_manager.h"
#include "ui/api/ui_util.h"
#include "ui/windows/window_names.h"

namespace game {

using engine::Camera;
using engine::SceneObject;
using engine::Transform;
using engine::UICamera;

namespace {

constexpr const char* m_camera_prefab_name = "prefab/ui/UICamera";
constexpr size_t kMostBloomLayers = 3;
constexpr int kHighest = std::numeric_limits<int>::max();
SessionPart<UICameraManeger> s_instance;

}  // namespace

// Records of scroll views come here too, but they were never in m_used_cameras, so Return leaves
// their slots alone.
CameraQueueObj::~CameraQueueObj() {
    UICameraManeger::GetInstance().Return(*this, true);
}

UICameraManeger& UICameraManeger::GetInstance() {
    return *s_instance;
}

UICameraManeger::FromAbove& UICameraManeger::HandedIn() {
    // Not part of the session's instance, so Init doesn't reset it, and it isn't destroyed at
    // exit.
    static auto* s_handed_in = new FromAbove;
    return *s_handed_in;
}

// The assignment empties the lists as well. Records from before that are still held then do
// nothing when they are dropped, as Return doesn't find them.
void UICameraManeger::Init(Transform* root) {
    *this = {};

    auto* original = dynamic_cast<SceneObject*>(ResourceManager::Load(m_camera_prefab_name));
    if (!original || !original->Get<Camera>()) {
        Debuger::LogError(std::string("no camera in ") + m_camera_prefab_name + ": windows get none");
        return;
    }
    m_ui_camera_pool.Init(root, original, 0, 0, 1);
    SceneObject& first = m_ui_camera_pool.AddItem()->Owner();
    first.name = "UICamera_Real";
    m_first_uicamera = first.Get<Camera>();
    m_first_uicamera->depth = UI_CAMERA_DEPTH;
    m_first_uicamera->orthographicSize = 1;
    // With its masks at 0, this camera takes no part in drawing or in events.
    m_first_uicamera->cullingMask = 0;
    m_first_uicamera->eventMask = 0;
    if (auto* events = first.Get<UICamera>()) events->eventReceiverMask = 0;
}

CameraQueueObj* UICameraManeger::RecordOf(const Transform* window) const {
    if (!window) return nullptr;
    for (CameraQueueObj* record : m_used_cameras)
        if (record->m_use_tran == window) return record;
    return nullptr;
}

UICameraManeger::Record UICameraManeger::GetCamera(Transform* trans, bool is_window_camera, int depth) {
    if (!is_window_camera) return GetScrollCamera(trans);
    if (RecordOf(trans)) ReturnWindowCamera(trans, true);

    auto record = std::make_shared<CameraQueueObj>();
    record->m_use_tran = record->m_uiwindow = trans;
    // Starts one band too low, so that the first window gets 6 + 14 = 20 and the next one 34.
    // Depths that windows asked for don't count, or one high request would lift all windows after
    // it.
    int highest = CAMERA_BEGIN_DEPTH - CameraQueueObj::WINDOW_DEPTH;
    for (const CameraQueueObj* other : m_used_cameras)
        if (!other->m_is_static_depth) highest = std::max(highest, other->m_camera_depth);
    const int next = highest + CameraQueueObj::WINDOW_DEPTH;
    record->m_is_static_depth = depth != 0;
    record->m_camera_depth = depth != 0 ? depth : next;
    // After many changes between windows, others may lie as high as those that always stand above them.
    const int64_t above = int64_t{depth} - Const::LAYER_BASIC;
    // A request of LAYER_BASIC + 5 becomes next + 5 once next has passed LAYER_BASIC. The sum is
    // made in 64 bits and capped, so it can't overflow.
    if (above > 0 && next > Const::LAYER_BASIC)
        record->m_camera_depth = static_cast<int>(std::min<int64_t>(next + above, kHighest));
    // Listed only after the search for the highest depth, and before GetLayer, whose log then
    // names this window too.
    m_used_cameras.push_back(record.get());
    record->m_layer = GetLayer();

    Transform* item = m_ui_camera_pool.AddItem();
    // Without a camera the record still has its layer and depth, so callers must test m_camera.
    if (!item) return record;
    record->m_camera = item;
    item->Owner().name = "UICamera_" + std::to_string(record->m_layer);
    if (auto* camera = item->Owner().Get<Camera>()) {
        camera->SetEnabled(true);
        camera->depth = static_cast<float>(record->m_camera_depth);
        camera->orthographicSize = 1;
    }
    UiUtil::SetUICameraLayer(&item->Owner(), record->m_layer);
    UICamera::ReSortCamera();
    return record;
}

UILayer UICameraManeger::GetLayer() {
    // The highest free one is used again first.
    for (auto entry = m_layer_status_dic.rbegin(); entry != m_layer_status_dic.rend(); ++entry) {
        if (!entry->second.expired()) continue;
        const UILayer layer(entry->first);
        entry->second = layer.Watch();
        return layer;
    }
    const int count = static_cast<int>(m_layer_status_dic.size());
    // Layers 13 to 31 make 19. With 18 known, layer 31 is still handed out; with 19 the shared
    // temporary layer is given, which isn't watched.
    if (count > CAMERA_END_LAYER - CAMERA_BEGIN_LAYER) {
        Debuger::LogError("no free layer.");
        return UILayer(UI_TEMP_LAYER);
    }
    // Entries stay in the map when their layer becomes free, so the numbers have no gaps and the
    // count gives the next one.
    const UILayer layer(CAMERA_BEGIN_LAYER + count);
    m_layer_status_dic[layer] = layer.Watch();
    // count is from before the insertion, so the log begins with the sixteenth layer, number 28.
    // Layers that are used again return above and aren't logged.
    if (count >= 15) {
        std::string text = "[Layer Alloc] " + std::to_string(count) + " ";
        for (const CameraQueueObj* record : m_used_cameras)
            if (record->m_use_tran) text += record->m_use_tran->Name() + ",";
        HandedIn().operate_log(text);
    }
    return layer;
}

UILayer UICameraManeger::GetBloomLayer() {
    // Layers that were given up are removed first, or they would still count towards the limit.
    std::erase_if(m_bloom_layers, [](const WatchedLayer& layer) { return layer.expired(); });
    if (m_bloom_layers.size() >= kMostBloomLayers) return {};
    const UILayer layer = GetLayer();
    if (layer == UI_TEMP_LAYER) return {};
    m_bloom_layers.push_back(layer.Watch());
    return layer;
}

// Gives true if no window is listed at all, otherwise whether this window had a camera.
bool UICameraManeger::ReturnWindowCamera(Transform* window, bool consider_active) {
    if (m_used_cameras.empty()) return true;
    CameraQueueObj* record = RecordOf(window);
    const bool has_camera = record && record->m_camera;
    if (record) Return(*record, consider_active);
    return has_camera;
}

void UICameraManeger::ReturnWindowCamera(const Record& record, bool consider_active) {
    if (record) Return(*record, consider_active);
}

// What another session's windows or no window held is not in the list.
void UICameraManeger::Return(CameraQueueObj& record, bool consider_active) {
    // A record that was returned by hand comes here again from its destructor. It has to stop at
    // this line, or it would take back a camera that another window may have by then.
    if (std::erase(m_used_cameras, &record) == 0) return;
    record.m_layer = {};
    if (Transform* camera = record.m_camera.Get()) {
        if (auto* component = camera->Owner().Get<Camera>()) component->SetEnabled(false);
        // The old layer may go to the next window at once, so the idle camera must not stay on it.
        UiUtil::SetUICameraLayer(&camera->Owner(), UI_TEMP_LAYER);
        camera->Owner().SetActive(false);  // ends a fade of the screen, or the next window would be dark
        m_ui_camera_pool.ReturnItem(camera, true);
    }
    std::erase_if(m_scroll_cameras, [&](const ScrollInfo& info) {
        Transform* scroll = info.m_trans.Get();
        // For a window at depth 34, a scroll view at 36 has slot 2 and is its own; one at 48 has
        // slot 14 and lies in the next band. Entries whose scroll view is gone are dropped
        // whatever their window.
        const int slot = info.m_depth - record.m_camera_depth;
        if (!scroll) return true;
        if (slot < 1 || slot >= CameraQueueObj::WINDOW_DEPTH) return false;
        if (consider_active && scroll->Owner().IsActiveSelf()) return false;
        scroll->SetLocalX(info.m_parent_x_offset);
        return true;
    });
}

// Asking again for the same scroll view gives the depth and layer it already has. On failure the
// record comes back with depth 0 and no layer, not as null.
UICameraManeger::Record UICameraManeger::GetScrollCamera(Transform* trans) {
    auto result = std::make_shared<CameraQueueObj>();
    result->m_use_tran = trans;
    Transform* window = GetWindowsTrans(trans);
    if (!window) {
        Debuger::LogError("ERROR: find window not exist!");
        return result;
    }
    CameraQueueObj* record = RecordOf(window);
    if (!record) {
        Debuger::LogError("ERROR: not window camera queue!");
        return result;
    }
    auto known = std::find_if(m_scroll_cameras.begin(), m_scroll_cameras.end(),
                              [&](const ScrollInfo& info) { return info.m_trans == trans; });
    if (known == m_scroll_cameras.end()) {
        auto& slots = record->m_depth_use_list;
        // The first slot is the window camera's own, which leaves 13 for scroll views.
        const auto free = std::find(slots.begin() + 1, slots.end(), false);
        if (free == slots.end()) {
            Debuger::LogError("ERROR: Scroll view camera use over!");
            return result;
        }
        *free = true;
        // Each camera looks at an empty strip to the right of all others.
        float right = 0;
        for (const ScrollInfo& info : m_scroll_cameras)
            if (info.m_trans) right = std::max(right, info.m_trans->LocalPosition().x);
        // Has to be filled before the move below, as it keeps the x to which Return puts the
        // scroll view back. Slot 1 of a window at depth 34 gives depth 35.
        ScrollInfo info{trans, record->m_camera_depth + static_cast<int>(free - slots.begin()),
                        record->m_layer, trans->LocalPosition().x};
        trans->MoveLocal({right + X_OFFSET, 0});
        known = m_scroll_cameras.insert(m_scroll_cameras.end(), info);
    }
    result->m_camera_depth = known->m_depth;
    // A separate hold on the same number: it doesn't keep the window's layer from becoming free.
    result->m_layer = UILayer(known->m_layer);
    return result;
}

// Begins with trans itself, so a window finds itself, and the nearest window wins if they are
// nested.
Transform* UICameraManeger::GetWindowsTrans(Transform* trans) {
    for (Transform* at = trans; at; at = at->Parent())
        if (at->Name().find(WINDOW_END) != std::string::npos) return at;
    return nullptr;
}

// If several windows share the name, the one that came first decides, even if it has no camera.
Camera* UICameraManeger::GetUICameraByWindow(std::string_view name) const {
    for (const CameraQueueObj* record : m_used_cameras)
        if (record->m_use_tran && record->m_use_tran->Name() == name)
            return record->m_camera ? record->m_camera->Owner().Get<Camera>() : nullptr;
    return nullptr;
}

Camera* UICameraManeger::GetUICameraByTrans(Transform* trans) const {
    Transform* window = GetWindowsTrans(trans);
    return window ? GetUICameraByWindow(window->Name()) : nullptr;
}

// None of the three arguments may be null.
void UICameraManeger::SetUILayerDepth(Transform* root, SceneObject* camera, const Record& record) {
    root->Owner().SetLayer(record->m_layer);
    UiUtil::SetUICameraLayer(camera, record->m_layer);
    if (auto* component = camera->Get<Camera>())
        component->depth = static_cast<float>(record->m_camera_depth);
    UICamera::ReSortCamera();
}

UICameraManeger::Record UICameraManeger::HandleSpeicialCamera(Transform* camera_trans,
                                                              const std::vector<ScrollInfo>& list) {
    // This takes the path for scroll views, so m_use_tran is camera_trans itself, which
    // SetSpeicalCamera then sets up.
    Record record = GetCamera(camera_trans, false);
    SetSpeicalCamera(record, list);
    return record;
}

void UICameraManeger::SetSpeicalCamera(const Record& record, const std::vector<ScrollInfo>& list) {
    Transform* own = record->m_use_tran.Get();
    if (!own) {
        Debuger::LogError("No such speical scroll camera");
        return;
    }
    UiUtil::SetUICameraLayer(&own->Owner(), record->m_layer);
    if (auto* camera = own->Owner().Get<Camera>()) camera->depth = static_cast<float>(record->m_camera_depth);
    for (const ScrollInfo& info : list) {
        if (!info.m_trans) continue;
        // Here the offset counts from the camera, which GetCamera has already moved: with the
        // camera at 3000, an offset of 20 gives 3020.
        info.m_trans->SetLocalX(own->LocalPosition().x + info.m_parent_x_offset);
        info.m_trans->Owner().SetLayer(record->m_layer);
    }
}

// Moves only the listed views back. The camera's own place and slot stay until its window's camera
// is returned.
void UICameraManeger::ReturnSpecialCamera(const Record& record, const std::vector<ScrollInfo>& list) {
    if (!record->m_use_tran) {
        Debuger::LogError("No such speical scroll camera");
        return;
    }
    for (const ScrollInfo& info : list)
        if (info.m_trans) info.m_trans->SetLocalX(info.m_parent_x_offset);
}

}  // namespace game
