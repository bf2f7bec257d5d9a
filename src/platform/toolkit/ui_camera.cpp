#include "platform/toolkit/ui_camera.h"

#include <algorithm>
#include <map>
#include <optional>
#include <tuple>

#include "platform/engine/collider.h"
#include "platform/engine/input.h"
#include "platform/engine/loop.h"
#include "platform/engine/physics.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_panel.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {
namespace {

constexpr float kDragThreshold = 20;   // pixels that a finger may move in a click
constexpr double kDoubleClick = 0.25;  // seconds from one click to the next

// Whether a finger that leaves without a drag clicks what it has pressed.
enum class Clicks { IfOverIt, WhereverItIs, Never };

// One touch on its way.
struct Contact {
    Vector2 start;
    Ref<SceneObject> pressed;
    Ref<SceneObject> below;
    Ref<Camera> camera;
    bool drags = false;
    Clicks clicks = Clicks::IfOverIt;
    bool is_windows = false;  // began on a widget, so the scene never gets it
    // With WhereverItIs: the tree that the click is kept for.
    Ref<SceneObject> kept_in;
    // Where the pressed object was touched, in its own space, when that has ended typing.
    std::optional<Vector3> touched;
};

struct State {
    std::vector<UICamera*> cameras;
    std::map<int, Contact> contacts;
    Ref<Camera> touch_camera;
    int touch_id = UICamera::kNoTouch;
    bool holds_touch = false;
    Ref<SceneObject> selected;
    Ref<SceneObject> clicked;
    double click_time = 0;
};

State& TheTouches() {
    static State* state = new State;
    return *state;
}

// An exception of one receiver is logged; the other touches still send their messages.
void Tell(const Ref<SceneObject>& object, const char* message, const Value& value = {}) {
    if (object) Guarded(message, [&] { object->SendMessage(message, value ? &value : nullptr); });
}

bool Later(const UICamera* a, const UICamera* b) {
    const Camera *first = a->GetCamera(), *second = b->GetCamera();
    return (first ? first->depth : 0) > (second ? second->depth : 0);
}

// Where a collider's picture comes in the order of drawing. Without a widget: first.
std::pair<int, int> DrawOrder(const SceneObject& object) {
    const UIWidget* top = object.Get<UIWidget>();
    if (!top)
        for (const UIWidget* widget : object.GetAllBelow<UIWidget>())
            if (!top || widget->depth > top->depth) top = widget;
    if (!top) return {std::numeric_limits<int>::min(), 0};
    const auto* panel = object.GetAbove<UIPanel>();
    return {panel ? panel->depth : 0, top->depth};
}

void Click(const Ref<SceneObject>& object) {
    State& state = TheTouches();
    bool again = state.clicked == object && Time::UnscaledNow() - state.click_time <= kDoubleClick;
    state.clicked = again ? nullptr : object;
    state.click_time = Time::UnscaledNow();
    UICamera::onClick.Guarded("onClick", object.Get());
    Tell(object, "OnClick");
    if (again) Tell(object, "OnDoubleClick");
}

void Begin(Contact& contact) {
    contact.pressed = contact.below;
    // The end of typing closes the keyboard, and what is pressed may move with its page.
    const SceneObject* selected = UICamera::SelectedObject();
    if (contact.pressed && selected && selected != contact.pressed && selected->Get<UIInput>()) {
        contact.clicks = Clicks::WhereverItIs;
        contact.kept_in = contact.pressed;
        contact.touched = contact.pressed->GetTransform().PointToLocal(UICamera::lastHit.point);
    }
    UICamera::Select(contact.pressed.Get());
    Tell(contact.pressed, "OnPress", true);
}

void Drag(Contact& contact, const Touch& touch, const Ref<SceneObject>& before) {
    if (!contact.pressed) return;
    Vector2 way = touch.delta;
    if (!contact.drags) {
        // What it took to tell a drag from a click counts too: the picture stays under the finger.
        way = touch.position - contact.start;
        if (way.Length() < kDragThreshold) return;
        contact.drags = true;
        UICamera::onDragStart.Guarded("onDragStart", contact.pressed.Get());
        Tell(contact.pressed, "OnDragStart");
        Tell(contact.below, "OnDragOver", contact.pressed);
    } else if (before != contact.below) {
        Tell(before, "OnDragOut", contact.pressed);
        Tell(contact.below, "OnDragOver", contact.pressed);
    }
    Tell(contact.pressed, "OnDrag", way);
}

bool IsIn(const Ref<SceneObject>& object, const SceneObject& tree) {
    return object && object->GetTransform().IsChildOf(tree.GetTransform());
}

// Whether what is pressed still stands for the same. Rows share some of their parts, which move between them.
bool IsMeant(const Contact& contact) {
    if (contact.clicks == Clicks::WhereverItIs)
        return contact.kept_in && IsIn(contact.pressed, *contact.kept_in);
    return contact.clicks != Clicks::Never;
}

bool IsClick(const Contact& contact) {
    if (contact.drags || !contact.pressed || !IsMeant(contact)) return false;
    if (contact.clicks == Clicks::IfOverIt) return contact.pressed == contact.below;
    const auto* collider = contact.pressed->Get<Collider>();
    return collider && collider->IsRunning();
}

// A kept row stays held while what was pressed lies in another one, or it could go to another entry and get
// that back.
bool Holds(const Contact& contact, const SceneObject& tree) {
    if (contact.clicks == Clicks::Never || !contact.pressed) return false;
    return contact.kept_in == &tree || (IsMeant(contact) && IsIn(contact.pressed, tree));
}

void SetClicks(const SceneObject& tree, Clicks clicks) {
    for (auto& [id, contact] : TheTouches().contacts) {
        if (!Holds(contact, tree)) continue;
        contact.clicks = clicks;
        contact.kept_in = &tree;
    }
}

// Whether a finger that leaves now isn't over what it has pressed. What has moved away with its page is asked
// for at its new place: a box may have come up over it.
bool IsBeside(const Contact& contact) {
    if (contact.clicks == Clicks::IfOverIt) return contact.pressed != contact.below;
    if (!contact.touched || !contact.pressed || !contact.camera) return false;
    const Vector3 place = contact.pressed->GetTransform().ToWorld().Point(*contact.touched);
    const Vector3 pixel = contact.camera->WorldToScreen(place);
    const Ref<SceneObject> top = UICamera::Find({pixel.x, pixel.y}).object;
    return top && top != contact.pressed;
}

// A refresh that the release leads to still sees the row as pressed, and keeps it with its entry.
void End(int id, bool cancelled) {
    auto& contacts = TheTouches().contacts;
    Contact& contact = contacts[id];
    // Decided before the release is told: a refresh would keep the click wherever the finger is.
    const bool is_beside = IsBeside(contact);
    if (contact.drags) {
        Tell(contact.below, "OnDragOut", contact.pressed);
        UICamera::onDragEnd.Guarded("onDragEnd", contact.pressed.Get());
        Tell(contact.pressed, "OnDragEnd");
    }
    Tell(contact.pressed, "OnPress", false);
    const Ref<SceneObject> clicked = !cancelled && !is_beside && IsClick(contact) ? contact.pressed : nullptr;
    contacts.erase(id);
    if (clicked) Click(clicked);
}

}  // namespace

UICamera::Hit UICamera::lastHit;
Vector2 UICamera::lastTouchPosition;
Event<SceneObject*> UICamera::onClick;
Event<SceneObject*> UICamera::onDragStart;
Event<SceneObject*> UICamera::onDragEnd;

Camera* UICamera::GetCamera() const {
    return Owner().Get<Camera>();
}

const std::vector<UICamera*>& UICamera::List() {
    return TheTouches().cameras;
}

void UICamera::SwitchedOn() {
    static const bool listening = (Loop::At(Loop::Stage::Input, &UICamera::HandleTouches), true);
    (void)listening;
    auto& cameras = TheTouches().cameras;
    cameras.insert(std::upper_bound(cameras.begin(), cameras.end(), this, Later), this);
}

void UICamera::SwitchedOff() {
    std::erase(TheTouches().cameras, this);
}

void UICamera::LateUpdate() {
    if (!m_need_resort_camera) return;
    m_need_resort_camera = false;
    std::ranges::stable_sort(TheTouches().cameras, Later);
}

UICamera::Hit UICamera::Find(Vector2 screen_point) {
    Vector2 screen = Screen::Size();
    for (const UICamera* events : TheTouches().cameras) {
        Camera* camera = events->GetCamera();
        int mask = camera && camera->IsRunning() && events->acceptsEvents && !camera->targetTexture
                       ? events->eventReceiverMask & camera->cullingMask
                       : 0;
        if (mask == 0) continue;
        const Rectangle& view = camera->viewport;
        if (!Rectangle{view.x * screen.x, view.y * screen.y, view.width * screen.x, view.height * screen.y}
                 .Contains(screen_point))
            continue;
        std::vector<RayHit> hits =
            Physics::RayCastAll(camera->ScreenRay(screen_point), camera->farClip - camera->nearClip, mask);
        std::erase_if(hits, [](const RayHit& hit) {
            const auto* panel = hit.collider->Owner().GetAbove<UIPanel>();
            return panel && !panel->Shows(hit.point);
        });
        if (hits.empty()) continue;
        // Widgets mostly lie in one plane, up to what calculation leaves.
        float near = hits.front().distance + 1e-4f;
        const RayHit* top = &hits.front();
        for (const RayHit& hit : hits)
            if (hit.distance <= near && DrawOrder(hit.collider->Owner()) > DrawOrder(top->collider->Owner()))
                top = &hit;
        return {&top->collider->Owner(), top->point, camera};
    }
    return {};
}

Camera* UICamera::TouchCamera() {
    return TheTouches().touch_camera.Get();
}

int UICamera::TouchId() {
    return TheTouches().touch_id;
}

bool UICamera::IsTouching(int id) {
    return std::ranges::any_of(Input::Touches(),
                               [id](const Touch& touch) { return touch.id == id && !touch.IsOver(); });
}

Vector2 UICamera::TouchDelta() {
    const std::vector<Touch>& touches = Input::Touches();
    const auto touch = std::ranges::find(touches, TouchId(), &Touch::id);
    return touch != touches.end() ? touch->delta : Vector2();
}

bool UICamera::HoldsTouch() {
    return TheTouches().holds_touch;
}

bool UICamera::IsPressed(const SceneObject& tree) {
    return std::ranges::any_of(TheTouches().contacts,
                               [&](const auto& item) { return Holds(item.second, tree); });
}

void UICamera::ForgetClicks(const SceneObject& tree) {
    SetClicks(tree, Clicks::Never);
}

void UICamera::KeepClicks(const SceneObject& tree) {
    SetClicks(tree, Clicks::WhereverItIs);
}

bool UICamera::IsForgotten(const SceneObject& pressed) {
    const auto found = TheTouches().contacts.find(TheTouches().touch_id);
    return found != TheTouches().contacts.end() && found->second.pressed == &pressed &&
           !IsMeant(found->second);
}

SceneObject* UICamera::SelectedObject() {
    return TheTouches().selected.Get();
}

void UICamera::Select(SceneObject* object) {
    if (TheTouches().selected == object) return;
    Ref<SceneObject> before = std::exchange(TheTouches().selected, object);
    Tell(before, "OnSelect", false);
    if (TheTouches().selected == object) Tell(TheTouches().selected, "OnSelect", true);
}

void UICamera::HandleTouches() {
    State& state = TheTouches();
    const std::vector<Touch> touches = Input::Touches();
    std::erase_if(state.contacts, [&](const auto& item) {
        return std::ranges::find(touches, item.first, &Touch::id) == touches.end();
    });
    state.holds_touch =
        std::ranges::any_of(state.contacts, [](const auto& item) { return item.second.is_windows; });
    for (const Touch& touch : touches) {
        bool begins = touch.phase == Touch::Phase::Began;
        if (begins) state.contacts[touch.id] = {.start = touch.position};
        auto found = state.contacts.find(touch.id);
        if (found == state.contacts.end()) continue;
        if (touch.phase == Touch::Phase::Stationary) continue;
        Contact& contact = found->second;
        Ref<SceneObject> before = contact.below;
        lastHit = Find(touch.position);
        lastTouchPosition = touch.position;
        contact.below = lastHit.object;
        if (begins) contact.camera = lastHit.camera;
        state.touch_camera = contact.camera;
        state.touch_id = touch.id;
        if (begins) state.holds_touch |= contact.is_windows = !!contact.below;
        if (begins)
            Begin(contact);
        else if (touch.delta.Length() > 0)
            Drag(contact, touch, before);
        if (touch.IsOver()) End(touch.id, touch.phase == Touch::Phase::Cancelled);
    }
    state.touch_id = kNoTouch;
}

}  // namespace engine
