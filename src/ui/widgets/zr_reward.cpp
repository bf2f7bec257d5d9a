/*
 * Shows reward objects in places and recycles them through one pool shared by all places.
 * UpdateView makes sure that the pool exists, gives back what the place held, takes an object of
 * the wanted type, resets it to its template and fits it to the place. The callback then fills the
 * object, and the touch area is set after that. The type last shown is kept because it decides
 * where the object goes when it leaves.
 */
#include "ui/widgets/zr_reward.h"

#include <algorithm>
#include <memory>

#include "core/bus/name_params.h"
#include "core/bus/session.h"
#include "core/logs/debuger.h"
#include "core/scripts/script_mistake.h"
#include "platform/engine/assets.h"
#include "platform/engine/collider.h"
#include "platform/engine/scene.h"
#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_draggable_camera.h"
#include "platform/toolkit/ui_picture.h"
#include "resources/res_mgr.h"
#include "ui/icons/zr_icon.h"
#include "ui/layout/render_container.h"
#include "ui/lists/zr_item_pool.h"
#include "ui/lists/zr_scroll_view.h"

namespace game {
namespace {

using engine::Transform;
using engine::Vector2;

constexpr const char* kAssetPath = "UI/Reward/";

// Shared by all ZRReward components.
struct Shared {
    std::unique_ptr<ZRItemPool> pool;
    engine::Ref<Transform> root;
    // Names of the templates. Clear looks here to tell whether an object may go back to the pool.
    std::vector<std::string> types;
};
SessionPart<Shared> s_shared;

// Resets a pooled part to its template: its last screen may have faded or moved it.
void MakeLikeNew(const Transform& part, const Transform& original) {
    auto* widget = part.Owner().Get<engine::UIWidget>();
    const auto* designed = original.Owner().Get<engine::UIWidget>();
    if (widget && designed) widget->color = designed->color;
    // Children are paired by position and must also agree in name. A child that differs is left as
    // it is, with all that is below it.
    for (int i = 0; i < std::min(part.ChildCount(), original.ChildCount()); ++i) {
        Transform* child = part.GetChild(i);
        const Transform* model = original.GetChild(i);
        if (child->Name() != model->Name()) continue;
        child->SetLocalPosition(model->LocalPosition());
        child->SetLocalRotation(model->LocalRotation());
        child->SetLocalScale(model->LocalScale());
        MakeLikeNew(*child, *model);
    }
}

}  // namespace

void ZRReward::Init() {
    Shared& shared = *s_shared;
    // The root is an object of the scene and can vanish before the pool does. Then everything is
    // built anew, as the old pool was set up on the lost root.
    if (shared.pool && shared.root) return;
    shared = {std::make_unique<ZRItemPool>(), {}, {}};
    const auto* original = engine::Assets::Load<engine::SceneObject>(std::string(kAssetPath) + "reward_root");
    if (!original)
        return Debuger::LogError(std::string("Can not find reward_root,please check path:") + kAssetPath);
    engine::SceneObject* root = engine::Scene::Instantiate(*original);
    root->name = "reward_root";
    shared.root = &root->GetTransform();
    ResMgr::ProcessAssetAltas(root);
    shared.pool->Init(shared.root.Get());
    for (Transform* child : shared.root->Children()) {
        shared.types.push_back(child->Name());
        // The templates stay under the root as models for size and looks, but must not be seen
        // themselves.
        child->Owner().SetActive(false);
    }
}

// Measures the "bg" sprite of the template, not the object on show, so scaling or changes by a
// callback have no influence.
Vector2 ZRReward::GetRewardSizeByType(const std::string& type) {
    const Transform* original = s_shared->root ? s_shared->root->Find(type) : nullptr;
    const Transform* background = original ? original->Find("bg") : nullptr;
    const auto* sprite = background ? background->Owner().Get<engine::UISprite>() : nullptr;
    if (!sprite) return {100, 100};
    return {static_cast<float>(sprite->Width()), static_cast<float>(sprite->Height())};
}

void ZRReward::Clear() {
    Shared& shared = *s_shared;
    const bool is_pooled = std::ranges::count(shared.types, last_reward_type) > 0;
    const std::vector<Transform*> now = GetTransform().Children();
    // Held as references in a list of its own, because moving or destroying a child changes the
    // children of this place, and one removal may take others with it.
    for (const auto& child : std::vector<engine::Ref<Transform>>(now.begin(), now.end())) {
        if (!child) continue;
        if (!is_pooled || !shared.root) {
            engine::Scene::Destroy(&child->Owner());
            continue;
        }
        // The type has to be named here: UpdateView has given the object the name of its place, so
        // its own name no longer tells it.
        shared.pool->AddItemOf(last_reward_type, child.Get(), false, ZRItemPool::NO_INDEX);
        child->SetParent(shared.root.Get());
        child->Owner().SetLayer(shared.root->Owner().layer);
        child->Owner().SetActive(false);
    }
    target = nullptr;
    last_reward_type.clear();
}

void ZRReward::UpdateView(const std::string& reward_type, Callback trans_callback, Callback clk_callback) {
    // The order matters. The pool must exist before Clear and GetItem use it, and Clear comes
    // before GetItem so that the object shown until now can serve again.
    Init();
    m_trans_callback = std::move(trans_callback);
    m_clk_callback = std::move(clk_callback);
    Clear();
    Transform* object = s_shared->pool->GetItem(reward_type, 0, true);
    // An empty type is a plain way to empty the place, so it is not reported.
    if (!object && !reward_type.empty())
        LogScriptMistake("there is no reward of the type \"" + reward_type + "\"");
    if (!object) return;
    object->SetParent(&GetTransform());
    object->ResetLocal();
    if (const Transform* original = s_shared->root ? s_shared->root->Find(reward_type) : nullptr)
        MakeLikeNew(*object, *original);
    object->Owner().name = Name();
    object->Owner().SetLayer(Owner().layer);
    target = object;
    last_reward_type = reward_type;
    Fit(*object, reward_type);
}

// Scales the place, not the object, until the natural size of the type fills the container. A type
// of 100 by 100 in a container of 50 by 80 gives the scales 0.5 and 0.8. Without a container the
// natural size is used and the scale is 1.
void ZRReward::Fit(Transform& object, const std::string& reward_type) {
    const auto* node = Owner().Get<RenderContainer>();
    if (auto* sprite = Owner().Get<engine::UISprite>()) sprite->SetEnabled(false);
    const Vector2 natural = GetRewardSizeByType(reward_type);
    const Vector2 size = node ? node->m_size : natural;
    if (natural.x > 0 && natural.y > 0)
        GetTransform().SetLocalScale({size.x / natural.x, size.y / natural.y, 0});
    // A touch meets the object, not its place. The callback may set another listener.
    if (object.Owner().Get<engine::BoxCollider>())
        object.Owner().GetOrAdd<engine::UIButton>()->onClick.Set({this, &ZRReward::OnHandleClick});
    // The callback may destroy the object or call UpdateView on this place again. In both cases
    // the touch area is not set here, since the object is gone or another has taken its place.
    const engine::Ref<Transform> shown(&object);
    m_trans_callback(&object);
    if (shown && shown == target) MakeTouchable(*shown, size);
}

void ZRReward::MakeTouchable(Transform& object, Vector2 size) const {
    auto* collider = object.Owner().Get<engine::BoxCollider>();
    if (!collider) return;
    // A scale of 0 counts as 1, which avoids a division by zero. With a size of 80 and a scale of
    // 2 the area is 40 wide.
    const float part = scale != 0 ? scale : 1;
    collider->size = {size.x / part, size.y / part, 0};
    auto* relay = object.Owner().GetOrAdd<engine::UIDragRelay>();
    // The object may come from a place in another scroll view.
    const auto* view = object.Owner().GetAbove<ZRScrollView>();
    // Also set when there is no view, or a pooled object would go on dragging the camera of its
    // former one.
    relay->draggableCamera = view ? view->GetDraggableCamera() : nullptr;
}

void ZRReward::UpdateView(const std::string& icon_name) {
    if (target) target->Owner().GetOrAdd<ZRIcon>()->SetIconName(icon_name, false, false);
}

void ZRReward::OnHandleClick() {
    m_clk_callback(target.Get());
}

}  // namespace game
