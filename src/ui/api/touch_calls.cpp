// What can be touched, and how it looks.
#include "core/logs/debuger.h"
#include "core/scene/scene_effects.h"
#include "core/scene/scene_graph.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/collider.h"
#include "platform/engine/rigid_body.h"
#include "platform/engine/scene.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_play_tween.h"
#include "platform/toolkit/ui_slider.h"
#include "resources/resource_manager.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/api/ui_transform.h"
#include "ui/api/ui_util.h"
#include "ui/input/on_click_handle.h"
#include "ui/input/on_press_handle.h"

namespace game {
namespace {

using engine::BoxCollider;
using engine::SceneObject;
using engine::Transform;
using engine::UIWidget;
using engine::Vector2;
using engine::Vector3;

// Lets scripts decide which widgets react to touch, colour them, and place a hint beside one. A
// widget reacts through a box collider together with a handler component, so SetClickable and
// SetTransPressed add or destroy the two as a pair. SetClickableNew and SetListClickableNew apply
// SetClickable to children and to lists, and SetDisplayStyle applies SetStyle to a whole tree.
// Components go at once through DestroyNow, so a call that follows directly finds the object
// already changed.
template <class T>
void DestroyOn(SceneObject& object) {
    if (T* component = object.Get<T>()) engine::Scene::DestroyNow(component);
}

// Puts the collider in front of those in the widget's own plane.
void FitToWidget(BoxCollider& box) {
    UIWidget::FitCollider(box.Owner());
    // The shift comes after the fit, so that it moves the fitted centre.
    box.center.z -= 10;
}

// A trigger is found by hit tests but doesn't push bodies away. The new box has no fitted size
// yet: both callers pass it on to FitToWidget.
BoxCollider* AddTrigger(SceneObject& object) {
    auto* box = object.Add<BoxCollider>();
    box->isTrigger = true;
    return box;
}

void SetClickable(Transform* root, bool clickable) {
    if (!IsGiven(root)) return;
    SceneObject& object = root->Owner();
    if (clickable) {
        auto* box = object.Get<BoxCollider>();
        // An existing box is used again and refitted, and GetOrAdd keeps an existing handler, so
        // repeated calls don't pile up components. Calling it again after the widget has changed
        // size brings the box up to date.
        FitToWidget(box ? *box : *AddTrigger(object));
        object.GetOrAdd<OnClickHandle>();
    } else {
        // This asks for a Collider of whatever kind, while SetTransPressed removes a BoxCollider
        // only.
        DestroyOn<engine::Collider>(object);
        DestroyOn<OnClickHandle>(object);
    }
}

void SetClickableNew(Transform* trans, const ZRUI::Path& path, bool state) {
    Transform* target = ZRUI::GetTrans(trans, path);
    if (!target) return Debuger::Log("[SetUnClickable go null]");
    // The target itself keeps its components and only has its box switched on or off. Its direct
    // children get or lose collider and handler through SetClickable; deeper levels aren't
    // touched.
    if (auto* box = target->Owner().Get<BoxCollider>()) box->SetEnabled(state);
    const std::vector<Transform*> children = target->Children();
    for (Transform* child : children)
        SetClickable(child, state);
}

void SetListClickableNew(const std::vector<Transform*>& trans, const std::vector<std::string>& paths,
                         const std::vector<bool>& states) {
    // The lengths are checked before the first change, so a bad call changes nothing. Longer lists
    // are accepted: with two transforms and three states, the third state is ignored.
    if (paths.size() < trans.size() || states.size() < trans.size())
        throw engine::ArgumentError("SetListClickableNew: lists of different lengths");
    for (size_t i = 0; i < trans.size(); ++i)
        SetClickableNew(trans[i], paths[i], states[i]);
}

void SetTransPressed(Transform* root, bool can_press) {
    if (!IsGiven(root)) return;
    SceneObject& object = root->Owner();
    if (can_press) {
        // Only a new box is fitted. One that is already there keeps its size, which
        // SetBoxColliderSize may have set.
        if (!object.Get<BoxCollider>()) FitToWidget(*AddTrigger(object));
        object.GetOrAdd<OnPressHandle>();
    } else {
        DestroyOn<BoxCollider>(object);
        DestroyOn<OnPressHandle>(object);
    }
}

void FixBlockBtn(Transform* trans) {
    if (!IsGiven(trans)) return;
    SceneObject& object = trans->Owner();
    // Gives the box a depth of 10; SetBoxColliderSize leaves it with a depth of 0, so the order of
    // the two calls matters.
    if (auto* box = object.Get<BoxCollider>()) box->size.z = 10;
    // An object that already has a body keeps it with its settings, and a second call adds
    // nothing.
    if (object.Get<engine::RigidBody>()) return;
    auto* body = object.Add<engine::RigidBody>();
    // A kinematic body without gravity stays where its transform puts it; physics doesn't move it.
    body->isKinematic = true;
    body->useGravity = false;
}

// A style is a name, or a name, ":" and a colour that takes the place of the style's own.
void SetStyle(Transform* root, const std::string& style) {
    struct Style {
        const char* name;
        const char* color;
        const char* label_color;  // none: as other widgets
    };
    static constexpr Style kStyles[] = {
        {"dark", "#555555FF", nullptr},
        {"gray", "#000000FF", "#b7b7b7FF"},
        {"default", "#FFFFFFFF", "#b7b7b7FF"},
    };
    auto* widget = IsGiven(root) ? root->Owner().Get<UIWidget>() : nullptr;
    const size_t colon = style.find(':');
    // A second colon makes the style invalid, and the widget keeps its colour.
    if (!widget || (colon != std::string::npos && style.find(':', colon + 1) != std::string::npos)) return;
    for (const Style& known : kStyles) {
        // Without a colon, substr(0, npos) is the whole text. An unknown name matches no row and
        // changes nothing, even when a colour follows it.
        if (style.substr(0, colon) != known.name) continue;
        const bool is_label = known.label_color && root->Owner().Get<engine::UILabel>();
        // The colour after the colon wins, then the label's own, then the general one. So "gray"
        // gives a label #b7b7b7FF and other widgets #000000FF, "dark" gives both #555555FF, and
        // "dark:#FF0000FF" gives both #FF0000FF.
        widget->color = UiUtil::IntToColor(colon != std::string::npos ? style.substr(colon + 1)
                                           : is_label                 ? known.label_color
                                                                      : known.color);
    }
}

// Goes down through all levels. An object without a widget keeps its look, but its children are
// still visited.
void SetDisplayStyle(Transform* root, const std::string& style) {
    if (!IsGiven(root)) return;
    SetStyle(root, style);
    for (Transform* child : root->Children())
        SetDisplayStyle(child, style);
}

// A sign beside a widget that points at it. A parent has one at most.
Transform* LoadWeakLoad(Transform* trans, Vector3 local_position, const ZRUI::Path& path) {
    constexpr const char* kHint = "ui_weak_load";
    // Without a path the target is the given transform itself. Target and parent are held as Ref
    // because objects are destroyed and loaded below, and both are tested again afterwards.
    const engine::Ref<Transform> target = path ? ZRUI::GetTrans(trans, path) : trans;
    const engine::Ref<Transform> parent = target ? target->Parent() : nullptr;
    if (!parent) return nullptr;
    if (Transform* last = Util::GetTrans(parent.Get(), kHint)) engine::Scene::DestroyNow(&last->Owner());
    SceneObject* copy = ResourceManager::LoadInstantiate(std::string("animation/") + kHint);
    if (!copy || !target || !parent) return nullptr;
    // The next call finds the hint by this name and destroys it, which is what keeps it to one for
    // each parent.
    copy->name = kHint;
    Transform& hint = copy->GetTransform();
    hint.SetParent(parent.Get());
    // The hint is scaled by the target's height, with 100 as full size: a widget 50 high gives a
    // scale of 0.5 on all axes. The local values are set after SetParent because they are relative
    // to the parent.
    hint.SetLocalScale(Vector3::One() * (UIWidget::RelativeBounds(*target).Size().y / 100));
    hint.SetLocalPosition(local_position);
    hint.SetLocalAngles({});
    // Activating the hint can run other code, so it is tested again before its depth is set, and
    // the result is none if it has gone by then.
    const engine::Ref<Transform> kept = &hint;
    UITransform view(&hint);
    view.SetLayer(parent->Owner().layer);
    view.SetActive(true);
    // One above the parent's depth, so that the hint is drawn over it.
    if (kept && parent) view.SetDepth(UITransform(parent.Get()).Depth() + 1);
    view.PlayTween();
    return kept.Get();
}

}  // namespace

// These calls take the transform after the numbers. SetClickable and its kin take it first, as
// their functions show.
void DescribeTouchCalls(engine::Class<ZRUI>& c) {
    c.Static("SetBoxColliderSize",
             [](float len, float height, Transform* trans) {
                 // A missing transform gives a warning, but an object without a box is passed over
                 // silently.
                 if (auto* box = IsGiven(trans) ? trans->Owner().Get<BoxCollider>() : nullptr)
                     box->size = {len, height, 0};
             })
        .Static("SetBoxColliderSizeCenter",
                [](Vector2 center, Vector2 size, Transform* trans) {
                    // The centre comes first and the size second, the other way round from the
                    // call's name.
                    auto* box = IsGiven(trans) ? trans->Owner().Get<BoxCollider>() : nullptr;
                    if (!box) return;
                    box->center = center;
                    box->size = size;
                })
        .Static("GetBoxColliderSize",
                OnComponent<BoxCollider, "GetBoxColliderSize trans null">(
                    [](BoxCollider& box) { return box.size; }),
                NoPath())
        .Static("SetClickable", SetClickable)
        .Static("SetClickableNew", SetClickableNew)
        .Static("SetListClickableNew", SetListClickableNew)
        .Static("SetTransPressed", SetTransPressed)
        .Static("FixBlockBtn", FixBlockBtn)
        .Static("SetOnAllChange", engine::UISlider::SetOnAllChange)
        .Static("SetStyle", SetStyle)
        .Static("SetDisplayStyle", SetDisplayStyle)
        .Static("LoadWeakLoad", LoadWeakLoad, NoPath());
}

}  // namespace game
