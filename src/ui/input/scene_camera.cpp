/*
 * Turns touches and mouse input into clicks, presses, drags, pinches, hovers and scrolls on
 * objects of the scene. Update takes either the touch or the mouse path; both move a pointer,
 * raycast for the object under it and then share ProcessTouch for the press and release steps. A
 * pointer remembers the object it was pressed on, and the click and release are reported for that
 * object. The members that start with "current" describe the pointer in work and are set before
 * its callbacks run. Gestures that are cut short go through Cancel, which reports the release but
 * no click.
 */
#include "ui/input/scene_camera.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/mouse.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_root.h"

namespace game {
namespace {

using engine::Camera;
using engine::Mouse;
using engine::Touch;
using engine::Vector2;

constexpr float kClickSeconds = 0.2f;         // a longer press is no click
constexpr float kDoubleClickSeconds = 0.35f;  // from one click to the next
constexpr float kRaycastPause = 0.02f;        // between looks at what lies under a mouse at rest

float Now() {
    return static_cast<float>(engine::Time::UnscaledNow());
}

float Square(Vector2 way) {
    return way.x * way.x + way.y * way.y;
}

// A callback's exception is logged, and the pointer is still processed to its end.
template <class Callback, class... Arguments>
void Call(const char* name, const Callback& callback, const Arguments&... arguments) {
    if (callback) engine::Guarded(name, [&] { callback(arguments...); });
}

template <class Work>
void ForEachButton(const std::array<SceneCamera::Pointer, 3>& buttons, const Work& work) {
    for (const auto& button : buttons)
        work(*button);
}

}  // namespace

// For a finger pressTime is set when GetTouch creates the pointer, for a mouse button when it goes
// down.
float SceneCamera::MouseOrTouch::DeltaTime() const {
    return Now() - pressTime;
}

Camera* SceneCamera::CachedCamera() {
    if (!mCam) mCam = Owner().Get<Camera>();
    return mCam.Get();
}

// ProcessFinger and ProcessMouse clear currentTouch when they are done, so a call outside their
// callbacks gets a default ray.
engine::Ray SceneCamera::CurrentRay() const {
    return currentCamera && currentTouch ? currentCamera->ScreenRay(currentTouch->pos) : engine::Ray{};
}

void SceneCamera::Created() {
    mWidth = engine::Screen::Width();
    mHeight = engine::Screen::Height();
    useMouse = engine::Device::Facts()->in_editor;
    useTouch = !useMouse;
    curTouchPosition = Mouse::Position();
    // Starting from the real position keeps the first delta from being a jump from the origin.
    ForEachButton(mMouse, [&](MouseOrTouch& button) { button.pos = button.lastPos = curTouchPosition; });
}

void SceneCamera::Started() {
    auto* root = Owner().GetAbove<engine::UIRoot>();
    mActiveHeight = root ? root->ActiveHeight() : 0;
    // The object that stands in when a raycast hits nothing. The UI root is preferred, then the
    // parent, then this object, so there is always one to press and drag.
    if (!fallThrough) {
        const engine::Transform* parent = GetTransform().Parent();
        fallThrough = root ? &root->Owner() : parent ? &parent->Owner() : &Owner();
    }
    if (Camera* camera = CachedCamera()) camera->eventMask = 0;
}

void SceneCamera::Update() {
    // Comes before the window test, so this callback also hears of touches that a window takes.
    CallTouchOther();
    // A drag or pinch under way goes on across a window. Otherwise the window has the pointer, and
    // the flag tells ProcessFinger that its old positions are stale.
    if (!isDragging && !isZooming && IsPointerOverWindow()) {
        m_has_missed_steps = true;
        return;
    }
    if (useTouch)
        ProcessTouches();
    else if (useMouse)
        ProcessMouse();
    ProcessScroll();
    currentTouchID = kNoTouch;
    lastTouchPosition = curTouchPosition;
    m_has_missed_steps = false;
}

void SceneCamera::LateUpdate() {
    int width = engine::Screen::Width(), height = engine::Screen::Height();
    if (width == mWidth && height == mHeight) return;
    mWidth = width;
    mHeight = height;
    Call("onScreenResize", onScreenResize);
}

// Ends all gestures, since no further touch events will be handled.
void SceneCamera::SwitchedOff() {
    // With an empty list every known finger counts as lifted.
    ForgetFingers({});
    ForEachButton(mMouse, [this](MouseOrTouch& button) { Cancel(button); });
    isDragging = false;
    if (std::exchange(isZooming, false)) Call("onScaleEnd", onScaleEnd, nullptr);
}

// The dragged object may be destroyed during a pan. The drag continues with the object now under the finger.
void SceneCamera::ReplaceVanished(MouseOrTouch& touch) {
    // hasPressed outlives the object reference, so true beside a null reference means that the
    // pressed object is gone.
    if (!touch.hasPressed || touch.pressed) return;
    touch.pressed = touch.current ? touch.current : fallThrough ? fallThrough : &Owner();
    if (!touch.dragged) touch.dragged = touch.pressed;
    touch.clickNotification = ClickNotification::None;
}

// Ends a pointer's press or drag without a click or drop.
void SceneCamera::Cancel(MouseOrTouch& touch) {
    // Comes first so that the drag end and the release below have an object to name.
    ReplaceVanished(touch);
    touch.last = touch.current;
    if (std::exchange(touch.dragStarted, false)) ReportDragEnd(touch);
    if (touch.pressed) Call("onPress", onPress, touch.pressed.Get(), false);
    touch.pressed = touch.dragged = nullptr;
    touch.hasPressed = false;
}

// Cancels fingers whose release was missed: during a pinch, or while a window had the touches.
void SceneCamera::ForgetFingers(const std::vector<Touch>& present) {
    // A copy, because RemoveTouch changes the list during the loop.
    const std::vector<int> known = mTouchIDs;
    for (const int id : known) {
        // With multi-touch off the one pointer has the id 1 and not the finger's own, so any
        // finger at all keeps it alive.
        if (allowMultiTouch ? std::ranges::find(present, id, &Touch::id) != present.end() : !present.empty())
            continue;
        // This shared pointer keeps the touch alive after RemoveTouch has dropped it from the
        // list.
        const Pointer touch = GetTouch(id);
        RemoveTouch(id);
        Cancel(*touch);
    }
}

void SceneCamera::CallTouchOther() {
    const std::vector<Touch>& touches = engine::Input::Touches();
    // Only the step in which the first finger lands is reported. The transform is null if there is
    // no UI camera.
    if (!m_touch_other_callback || touches.empty() || touches.front().phase != Touch::Phase::Began) return;
    const Camera* events = engine::UICamera::CurrentCamera();
    engine::Transform* hit = nullptr;
    if (events)
        hit = engine::Physics::RayCast(events->ScreenRay(touches.front().position), engine::Physics::kFar,
                                       events->cullingMask)
                  .GetTransform();
    Call("SetTouchOtherCallback", m_touch_other_callback, hit);
}

bool SceneCamera::IsPointerOverWindow() const {
    if (useTouch) return engine::UICamera::HoldsTouch();
    return useMouse && engine::UICamera::Find(Mouse::Position()).object;
}

// On failure hoveredObject keeps its old value, and the callers put fallThrough there. The place
// must lie within 0 to 1 on both axes of the view, so 1.2 fails before any ray is cast.
bool SceneCamera::Raycast(Vector2 inPos) {
    Camera* camera = CachedCamera();
    currentCamera = camera;
    if (!camera) return false;
    engine::Vector3 place = camera->ScreenToViewport(inPos);
    // Also false for what is no number.
    if (!(place.x >= 0 && place.x <= 1 && place.y >= 0 && place.y <= 1)) return false;
    lastHit = engine::Physics::RayCast(camera->ScreenRay(inPos), camera->farClip - camera->nearClip,
                                       eventReceiverMask);
    if (!lastHit.collider) return false;
    lastWorldPosition = lastHit.point;
    hoveredObject = &lastHit.collider->Owner();
    return true;
}

bool SceneCamera::IsPressed(const SceneObject* go) const {
    if (!go) return false;
    auto presses = [&](const Pointer& pointer) { return pointer && pointer->pressed == go; };
    return std::ranges::any_of(mMouse, presses) || std::ranges::any_of(activeTouches, presses) ||
           presses(controller);
}

SceneCamera::Pointer SceneCamera::GetMouse(int button) const {
    return button >= 0 && button < Mouse::kButtons ? mMouse[static_cast<size_t>(button)] : nullptr;
}

// Negative ids are mouse buttons: -1 is button 0, -2 is button 1, -3 is button 2. An unknown
// finger id gets a new pointer at the same index in both lists.
SceneCamera::Pointer SceneCamera::GetTouch(int id) {
    if (id < 0) return GetMouse(-1 - id);
    size_t index = static_cast<size_t>(std::ranges::find(mTouchIDs, id) - mTouchIDs.begin());
    if (index < mTouchIDs.size() && index < activeTouches.size() && activeTouches[index])
        return activeTouches[index];
    // Scripts may have changed the list of touches.
    mTouchIDs.resize(std::min(mTouchIDs.size(), activeTouches.size()));
    activeTouches.resize(mTouchIDs.size());
    auto touch = std::make_shared<MouseOrTouch>();
    touch->pressTime = Now();
    activeTouches.push_back(touch);
    mTouchIDs.push_back(id);
    return touch;
}

void SceneCamera::RemoveTouch(int id) {
    auto found = std::ranges::find(mTouchIDs, id);
    if (found == mTouchIDs.end()) return;
    auto index = found - mTouchIDs.begin();
    mTouchIDs.erase(found);
    if (index < std::ssize(activeTouches)) activeTouches.erase(activeTouches.begin() + index);
}

void SceneCamera::ProcessTouches() {
    // A copy, so the list stays the same while callbacks run.
    const std::vector<Touch> fingers = engine::Input::Touches();
    // Third and further fingers take no part in gestures.
    int count = std::min(static_cast<int>(fingers.size()), 2);
    if (count == 2) {
        isDragging = false;
    } else {
        if (isZooming) Call("onScaleEnd", onScaleEnd, nullptr);
        isZooming = false;
    }
    // Runs after onScaleEnd, so a pinch is over before its lifted finger gets its release.
    ForgetFingers(fingers);
    if (count == 0) {
        mTouchIDs.clear();
        activeTouches.clear();
        isDragging = false;
        return;
    }
    for (int i = 0; i < count; ++i) {
        ProcessFinger(fingers[static_cast<size_t>(i)], count == 2);
        if (!allowMultiTouch || isDragging) break;
    }
    ProcessPinch(count);
    // Only now, since ProcessPinch needs both the old and the new positions.
    for (const Pointer& touch : activeTouches)
        if (touch) touch->lastPos = touch->pos;
}

void SceneCamera::ProcessFinger(const Touch& finger, bool of_two) {
    int id = allowMultiTouch ? finger.id : 1;
    Pointer touch = GetTouch(id);
    currentTouchID = id;
    currentTouch = touch;
    // touchBegan can start a press in a step whose phase is not Began. It is cleared below, so it
    // counts once.
    bool began = finger.phase == Touch::Phase::Began || touch->touchBegan;
    bool ended = finger.IsOver();
    bool pressed = began && !ended;
    touch->touchBegan = false;
    // Otherwise a finger that went from 100 to 300 while a window had it would move the map by 200
    // at once; this way the delta is 0.
    if (m_has_missed_steps) touch->pos = touch->lastPos = finger.position;
    currentScheme = ControlScheme::Touch;
    touch->delta = pressed ? Vector2() : finger.position - touch->pos;
    touch->pos = finger.position;
    if (began) touch->lastPos = touch->pos;
    // This finger's own last position, or the map would jump between two fingers.
    lastTouchPosition = touch->lastPos;
    if (!Raycast(touch->pos)) hoveredObject = fallThrough;
    touch->last = touch->current;
    touch->current = hoveredObject;
    curTouchPosition = touch->pos;
    // The camera of the press stays with the finger until the release, even if the raycast has set
    // another one.
    if (pressed)
        touch->pressedCam = currentCamera;
    else if (touch->pressed)
        currentCamera = touch->pressedCam;
    // The pointer and its clickTime are dropped when a finger lifts, so the tap count takes their
    // place: with clickTime set to now, ReportClick sees a double click.
    if (finger.tapCount > 1) touch->clickTime = Now();
    // No press or release is processed during a pinch. A finger that lifts meanwhile stays in the
    // list until ForgetFingers cancels it.
    if (!isZooming) {
        ProcessTouch(pressed, ended);
        if (ended) RemoveTouch(id);
    }
    touch->last = nullptr;
    currentTouch = nullptr;
    // ProcessPinch does nothing while isDragging is set.
    if (of_two) isDragging = false;
}

void SceneCamera::ProcessPinch(int fingers) {
    if (fingers != 2 || activeTouches.size() < 2 || isDragging) return;
    Pointer first = activeTouches[0], second = activeTouches[1];
    if (!first || !second) return;
    // Positive when the fingers spread: 100 apart before and 110 now gives 10.
    float change = (first->pos - second->pos).Length() - (first->lastPos - second->lastPos).Length();
    if (std::fabs(change) > 0.01f) {
        if (!isZooming) {
            m_pinched = 0;
            m_pinch_start = {first->lastPos, second->lastPos};
            Call("onScaleStart", onScaleStart, nullptr, (first->pos + second->pos) * 0.5f);
        }
        Call("onScale", onScale, first->pressed.Get(), change);
        isZooming = true;
        m_pinched += change;
    }
    // Two thumbs that tap in quick succession are never quite still, but hardly move.
    const float moved = std::max({std::fabs(m_pinched), (first->pos - m_pinch_start[0]).Length(),
                                  (second->pos - m_pinch_start[1]).Length()});
    // isZooming is needed here, because m_pinch_start may still hold the places of an earlier
    // pinch. The largest of three ways counts, so fingers that travel side by side lose their
    // click even if their distance hardly changes.
    if (isZooming && moved > touchClickThreshold)
        first->clickNotification = second->clickNotification = ClickNotification::None;
}

void SceneCamera::ProcessScroll() {
    Vector2 place = Mouse::Position();
    // useMouse is tested first: on the touch path, clearing isZooming below would break off a
    // running pinch.
    if (!useMouse || !mHover ||
        !engine::Rectangle{0, 0, engine::Screen::Size().x, engine::Screen::Size().y}.Contains(place))
        return;
    float turned = scrollAxisName == "Mouse ScrollWheel" ? Mouse::Wheel() : 0;
    // Turns in successive frames share one onScaleStart. A frame without a turn clears the flag,
    // so the next turn starts anew.
    if (turned == 0) {
        isZooming = false;
        return;
    }
    if (!isZooming) Call("onScaleStart", onScaleStart, nullptr, place);
    isZooming = true;
    Call("onScroll", onScroll, mHover.Get(), turned);
}

void SceneCamera::ProcessMouse() {
    bool just_pressed = false, is_pressed = false;
    for (int i = 0; i < Mouse::kButtons; ++i) {
        just_pressed |= Mouse::WentDown(i);
        is_pressed |= Mouse::IsDown(i);
    }
    if (is_pressed) currentScheme = ControlScheme::Mouse;
    // Once touches are in use, moving the mouse is not enough to take over; a button must be down.
    if (currentScheme == ControlScheme::Touch) return;

    MouseOrTouch& main = *mMouse[0];
    Vector2 place = Mouse::Position();
    Vector2 delta = place - main.pos;
    bool moved = Square(delta) > 0.001f;
    if (currentScheme != ControlScheme::Mouse && !moved) return;
    currentScheme = ControlScheme::Mouse;
    curTouchPosition = place;
    ForEachButton(mMouse, [&](MouseOrTouch& button) {
        button.pos = place;
        button.delta = delta;
    });
    if (is_pressed || moved || mNextRaycast < Now()) {
        mNextRaycast = Now() + kRaycastPause;
        if (!Raycast(place)) hoveredObject = fallThrough;
        ForEachButton(mMouse, [&](MouseOrTouch& button) { button.current = hoveredObject; });
    }
    // main.last dates from the end of the previous pass. The comparison is made before the buttons
    // are processed, since ProcessPress changes last during a drag.
    bool highlight_changed = main.last != main.current;

    currentTouch = mMouse[0];
    currentTouchID = -1;
    if (moved && onMouseMove) {
        Call("onMouseMove", onMouseMove, main.delta);
        currentTouch = nullptr;
    }
    // The old object loses its hover before the buttons are processed and the new one gains it
    // afterwards, so listeners hear "off" before "on". While a button stays held, the old object
    // keeps its hover.
    if ((just_pressed || !is_pressed) && mHover && highlight_changed) {
        Call("onHover", onHover, mHover.Get(), false);
        mHover = nullptr;
    }
    for (int i = 0; i < Mouse::kButtons; ++i) {
        Pointer button = mMouse[static_cast<size_t>(i)];
        bool down = Mouse::WentDown(i);
        currentTouch = button;
        currentTouchID = -1 - i;
        currentKey = Mouse::kFirstKey + i;
        if (down) {
            button->pressedCam = currentCamera;
            button->pressTime = Now();
        } else if (button->pressed) {
            currentCamera = button->pressedCam;
        }
        ProcessTouch(down, Mouse::WentUp(i));
        currentKey = 0;
    }
    if (!is_pressed && highlight_changed) {
        mHover = main.current;
        currentTouch = mMouse[0];
        currentTouchID = -1;
        Call("onHover", onHover, mHover.Get(), true);
    }
    currentTouch = nullptr;
    ForEachButton(mMouse, [&](MouseOrTouch& button) { button.last = main.current; });
}

// The order depends on the state before this step. A pointer already down is released first, so
// that a new press in the same frame starts cleanly after it. A pointer that was up is pressed
// first, so that a press and release within one frame still make a click.
void SceneCamera::ProcessTouch(bool pressed, bool released) {
    if (!currentTouch) return;
    ReplaceVanished(*currentTouch);
    bool is_mouse = currentScheme == ControlScheme::Mouse;
    float click = is_mouse ? mouseClickThreshold : touchClickThreshold;
    float drag = is_mouse ? mouseDragThreshold : touchDragThreshold;
    // Squared once here, because the ways are compared as squared lengths: a threshold of 10
    // becomes 100.
    click *= click;
    drag *= drag;
    if (currentTouch->pressed) {
        if (released) ProcessRelease(is_mouse, drag);
        ProcessPress(pressed, click, drag);
    } else if (is_mouse || pressed || released) {
        ProcessPress(pressed, click, drag);
        if (released) ProcessRelease(is_mouse, drag);
    }
}

void SceneCamera::BeginPress(MouseOrTouch& touch) {
    touch.pressStarted = true;
    // The release of its last press was missed while a window had the touches.
    if (touch.pressed) Cancel(touch);
    touch.pressed = touch.dragged = touch.current;
    touch.hasPressed = static_cast<bool>(touch.pressed);
    // A click stays possible until the pointer has travelled too far or a pinch rules it out.
    touch.clickNotification = ClickNotification::BasedOnDelta;
    touch.totalDelta = touch.heldDelta = {};
    touch.dragStarted = false;
    touch.lastPos = touch.pos;
    isDragging = false;
    if (touch.pressed) Call("onPress", onPress, touch.pressed.Get(), true);
}

// The listeners get the same object in a fixed order: own callback, event, then shared callback.
// Each call is guarded, so one that throws does not silence the next.
void SceneCamera::ReportDragStart(const MouseOrTouch& touch) {
    Call("onDragStart", onDragStart, touch.dragged.Get());
    dragStarted.Guarded("dragStarted", touch.dragged.Get());
    Call("onAllDragStart", *onAllDragStart, touch.dragged.Get());
    Call("onDragOver", onDragOver, touch.last.Get(), touch.dragged.Get());
}

void SceneCamera::ReportDragEnd(const MouseOrTouch& touch) {
    Call("onDragOut", onDragOut, touch.last.Get(), touch.dragged.Get());
    Call("onDragEnd", onDragEnd, touch.dragged.Get());
    dragEnded.Guarded("dragEnded", touch.dragged.Get());
    Call("onAllDragEnd", *onAllDragEnd, touch.dragged.Get());
}

void SceneCamera::ProcessPress(bool pressed, float click, float drag) {
    Pointer touch = currentTouch;
    if (!touch) return;
    if (pressed) {
        BeginPress(*touch);
        return;
    }
    bool left = touch->last != touch->current;
    // A pointer at rest over the same object has nothing to report.
    if (!touch->pressed || (touch->delta.x == 0 && touch->delta.y == 0 && !left)) return;
    touch->totalDelta = touch->totalDelta + touch->delta;
    float way = Square(touch->totalDelta);
    bool single = !useTouch || engine::Input::Touches().size() < 2;
    // Travel made while two fingers are down is set aside. If 30 were covered that way and 12 more
    // alone, totalDelta is 42, but the drag starts with a delta of 12.
    if (!single) touch->heldDelta = touch->totalDelta;
    bool new_drag = false;
    // Leaving the object starts a drag at once; otherwise the way must exceed the threshold. With
    // a threshold of 10, a way of (6, 8) gives 100 and does not start one, while (7, 8) gives 113
    // and does.
    if (!touch->dragStarted && single && (left || way > drag)) {
        touch->dragStarted = true;
        // The first step carries the travel collected below the threshold, so the dragged thing
        // catches up with the finger.
        touch->delta = touch->totalDelta - touch->heldDelta;
        if (left) {
            isDragging = true;
            ReportDragStart(*touch);
        } else {
            new_drag = true;
        }
    }
    if (!touch->dragStarted) return;
    isDragging = true;
    // Read before the callbacks, so that none of them can bring back a click that was already
    // lost.
    ClickNotification before = touch->clickNotification;
    if (new_drag || touch->last != touch->current) ReportDragStart(*touch);
    Call("onDrag", onDrag, touch->dragged.Get(), touch->delta);
    touch->last = touch->current;
    if (before == ClickNotification::None ||
        (way > click && touch->clickNotification == ClickNotification::BasedOnDelta))
        touch->clickNotification = ClickNotification::None;
}

void SceneCamera::ProcessRelease(bool is_mouse, float drag) {
    Pointer touch = currentTouch;
    if (!touch) return;
    touch->pressStarted = false;
    if (touch->pressed) {
        if (touch->dragStarted) ReportDragEnd(*touch);
        Call("onPress", onPress, touch->pressed.Get(), false);
        if (is_mouse) Call("onHover", onHover, touch->current.Get(), true);
        mHover = touch->current;
        // With the last step: a quick finger moves and leaves in the same frame.
        Vector2 way = touch->totalDelta + touch->delta;
        // A press of 0.1 seconds that moved 5 with a drag threshold of 10 is quick, as 25 is below
        // 100. The same way in 0.3 seconds is not.
        bool quick = Square(way) < drag && touch->DeltaTime() < kClickSeconds;
        bool can_click =
            currentScheme != ControlScheme::Controller && touch->clickNotification != ClickNotification::None;
        // ReportClick still makes its own checks and may stay silent. A drop is reported only for
        // a drag that was not quick enough for this branch.
        if (quick && (touch->dragged == touch->current || can_click))
            ReportClick(*touch);
        else if (touch->dragStarted)
            Call("onDrop", onDrop, touch->current.Get(), touch->dragged.Get());
    }
    // Cleared after the callbacks, which may still read them. hasPressed must go together with
    // pressed, or ReplaceVanished would take the null for a destroyed object.
    touch->dragStarted = touch->hasPressed = false;
    touch->pressed = touch->dragged = nullptr;
    isDragging = false;
}

void SceneCamera::ReportClick(MouseOrTouch& touch) {
    // The pointer must still be over the object it was pressed on, so sliding onto a neighbour
    // clicks neither.
    if (touch.clickNotification == ClickNotification::None || !touch.pressed ||
        touch.pressed != touch.current)
        return;
    // Taken before the callbacks, so that a slow one does not shift the time of the click.
    float now = Now();
    Call("onClick", onClick, touch.pressed.Get());
    clicked.Guarded("clicked", touch.pressed.Get());
    Call("onAllClick", *onAllClick, touch.pressed.Get());
    // After a click at 1.0 seconds, one at 1.3 is a double click, since the limit is 1.35. The
    // time is renewed below, so a third at 1.6 counts as another.
    if (now < touch.clickTime + kDoubleClickSeconds)
        Call("onDoubleClick", onDoubleClick, touch.pressed.Get());
    touch.clickTime = now;
}

}  // namespace game
