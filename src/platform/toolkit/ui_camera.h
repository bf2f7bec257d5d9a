#pragma once

#include <vector>

#include "platform/engine/camera.h"
#include "platform/engine/function.h"

namespace engine {

// Makes its camera one that touches go through. Each touch is tried camera by camera, the highest depth
// first; what it meets gets the messages of the touch for as long as it lasts:
//
//   OnPress(bool)          pressed, released
//   OnClick()              released where it was pressed, without a drag between
//   OnDoubleClick()        a second click soon after the first
//   OnDragStart(), OnDrag(Vector2 pixels), OnDragEnd()
//   OnDragOver(SceneObject dragged), OnDragOut(SceneObject dragged)    to what lies under the finger
//   OnSelect(bool)         became the selected object, or is it no longer
class UICamera : public Component {
  public:
    int eventReceiverMask = -1;
    bool acceptsEvents = true;  // off: touches pass through to what lies behind

    Camera* GetCamera() const;

    // The order in which cameras are tried is settled anew at the end of the frame's updates. Call it after
    // a change of a camera's depth.
    static void ReSortCamera() { m_need_resort_camera = true; }
    static const std::vector<UICamera*>& List();

    static inline bool need_send_log = false;  // for scripts; nothing here reads it

    struct Hit {
        Ref<SceneObject> object;
        Vector3 point;  // in the world
        Ref<Camera> camera;
    };
    // What lies at a place on the screen: the nearest collider and, of those equally near, the one whose
    // widget is drawn last.
    static Hit Find(Vector2 screen_point);

    // Where the last touch was that something happened to.
    static Hit lastHit;
    static Vector2 lastTouchPosition;
    static Camera* CurrentCamera() { return lastHit.camera.Get(); }

    // Through which the touch began whose messages are sent now.
    static Camera* TouchCamera();
    // TouchId is the id of the touch whose event is being sent, or kNoTouch.
    static constexpr int kNoTouch = -1;
    static int TouchId();
    static bool IsTouching(int id);
    // How far that touch has moved since the last frame, in pixels. The first OnDrag of a touch brings all of
    // its way.
    static Vector2 TouchDelta();

    // Whether a finger lies on the screen that came down on something that a camera of touches sees. The
    // frame in which it leaves counts too.
    static bool HoldsTouch();

    // Whether a finger holds something at or below the object that would be clicked when it leaves.
    static bool IsPressed(const SceneObject& tree);
    // Fingers that hold something there click nothing when they leave.
    static void ForgetClicks(const SceneObject& tree);
    // They click it even if it has moved away from under them, unless it has left the tree.
    static void KeepClicks(const SceneObject& tree);
    // Whether the event that is being sent is of a finger that pressed this very object and clicks nothing.
    static bool IsForgotten(const SceneObject& pressed);

    static SceneObject* SelectedObject();
    static void Select(SceneObject* object);

    // For every object that is clicked or dragged.
    static Event<SceneObject*> onClick;
    static Event<SceneObject*> onDragStart;
    static Event<SceneObject*> onDragEnd;

    void SwitchedOn() override;
    void SwitchedOff() override;
    void LateUpdate() override;

    // For the frame loop.
    static void HandleTouches();

  private:
    static inline bool m_need_resort_camera = false;
};

}  // namespace engine
