#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "core/bus/session.h"
#include "platform/engine/camera.h"
#include "platform/engine/function.h"
#include "platform/engine/input.h"
#include "platform/engine/physics.h"

namespace game {

// Calls the scripts for what fingers and mouse do to the objects that its camera sees: presses, clicks,
// drags, pinches and turns of the wheel. Touches on windows are left out. The camera itself is moved by the
// scripts.
class SceneCamera : public engine::Component {
  public:
    using SceneObject = engine::SceneObject;
    using Vector2 = engine::Vector2;

    enum class ControlScheme : int32_t { Mouse = 0, Touch = 1, Controller = 2 };
    // Whether a press can still become a click.
    enum class ClickNotification : int32_t { None = 0, Always = 1, BasedOnDelta = 2 };

    // A mouse button or a finger. Places are in pixels from the lower left corner.
    struct MouseOrTouch {
        Vector2 pos;
        Vector2 lastPos;  // at the press; of a finger, in the frame before
        Vector2 delta;
        Vector2 totalDelta;  // since the press
        Vector2 heldDelta;   // the part of it made while a second finger was down
        engine::Ref<engine::Camera> pressedCam;
        engine::Ref<SceneObject> last;
        engine::Ref<SceneObject> current;
        engine::Ref<SceneObject> pressed;
        engine::Ref<SceneObject> dragged;
        float pressTime = 0;
        float clickTime = 0;
        ClickNotification clickNotification = ClickNotification::Always;
        bool touchBegan = true;
        bool pressStarted = false;
        bool dragStarted = false;
        bool hasPressed = false;  // stays true when the pressed object is destroyed

        float DeltaTime() const;  // since the press
    };
    using Pointer = std::shared_ptr<MouseOrTouch>;

    using VoidDelegate = engine::Function<void(SceneObject*)>;
    using BoolDelegate = engine::Function<void(SceneObject*, bool)>;
    using FloatDelegate = engine::Function<void(SceneObject*, float)>;
    using VectorDelegate = engine::Function<void(SceneObject*, Vector2)>;
    using ObjectDelegate = engine::Function<void(SceneObject*, SceneObject*)>;
    using KeyCodeDelegate = engine::Function<void(SceneObject*, int)>;
    using MoveDelegate = engine::Function<void(Vector2)>;
    using OnScreenResize = engine::Function<void()>;
    using TransformDelegate = engine::Function<void(engine::Transform*)>;

    OnScreenResize onScreenResize;
    int eventReceiverMask = -1;
    bool debug = false;
    bool useMouse = true;
    bool useTouch = true;
    bool allowMultiTouch = true;  // or every finger counts as number 1, and only the first one counts
    float mouseDragThreshold = 4;
    float mouseClickThreshold = 10;
    float touchDragThreshold = 40;
    float touchClickThreshold = 40;
    std::string scrollAxisName = "Mouse ScrollWheel";

    Vector2 lastTouchPosition;  // of the same pointer in the frame before
    Vector2 curTouchPosition;
    engine::Vector3 lastWorldPosition;
    engine::RayHit lastHit;
    ControlScheme currentScheme = ControlScheme::Controller;
    int currentTouchID = kNoTouch;  // a finger's, or -1 - button
    int currentKey = 0;
    Pointer currentTouch;
    engine::Ref<SceneObject> fallThrough;  // lies under every pointer that meets nothing

    VoidDelegate onClick, onDoubleClick;
    BoolDelegate onHover, onPress;
    FloatDelegate onScroll;
    VectorDelegate onDrag;
    VoidDelegate onDragStart;
    ObjectDelegate onDragOver, onDragOut;
    VoidDelegate onDragEnd;
    ObjectDelegate onDrop;
    KeyCodeDelegate onKey;
    MoveDelegate onMouseMove;
    FloatDelegate onScale;
    VectorDelegate onScaleStart;
    VoidDelegate onScaleEnd;

    Pointer controller = std::make_shared<MouseOrTouch>();
    std::vector<Pointer> activeTouches;
    bool isDragging = false;
    bool isZooming = false;
    engine::Ref<SceneObject> hoveredObject;

    // Shared by all scene cameras.
    static inline engine::Ref<engine::Camera> currentCamera;
    static inline SessionVariable<VoidDelegate> onAllClick{{}}, onAllDragStart{{}}, onAllDragEnd{{}};
    // Also shared, for the client's own parts: scripts can't replace these.
    static inline engine::Event<SceneObject*> clicked, dragStarted, dragEnded;

    engine::Camera* CachedCamera();
    engine::Ray CurrentRay() const;  // through the pointer whose turn it is; all 0 outside its turn

    // What lies at a place on the screen: false for nothing.
    bool Raycast(Vector2 inPos);
    bool IsPressed(const SceneObject* go) const;
    Pointer GetMouse(int button) const;
    Pointer GetTouch(int id);  // a new one where there is none
    void RemoveTouch(int id);
    // Called with what a finger comes down on, in the windows too; with none when there is nothing.
    void SetTouchOtherCallback(TransformDelegate callback) { m_touch_other_callback = std::move(callback); }

    void ProcessMouse();
    void ProcessTouches();
    void ProcessTouch(bool pressed, bool released);

    int GetActiveHeight() const { return mActiveHeight; }
    float GetCameraSize() const { return mCamSize; }
    void SetCameraSize(float size) { mCamSize = size; }

    void Created() override;
    void Started() override;
    void Update() override;
    void LateUpdate() override;
    void SwitchedOff() override;

  private:
    static constexpr int kNoTouch = -100;

    void CallTouchOther();
    bool IsPointerOverWindow() const;
    void ForgetFingers(const std::vector<engine::Touch>& present);
    void ReplaceVanished(MouseOrTouch& touch);
    void Cancel(MouseOrTouch& touch);
    void ProcessFinger(const engine::Touch& finger, bool of_two);
    void ProcessPinch(int fingers);
    void ProcessScroll();
    void ReportDragEnd(const MouseOrTouch& touch);
    void ProcessPress(bool pressed, float click, float drag);
    void BeginPress(MouseOrTouch& touch);
    void ReportDragStart(const MouseOrTouch& touch);
    void ProcessRelease(bool is_mouse, float drag);
    void ReportClick(MouseOrTouch& touch);

    std::array<Pointer, 3> mMouse{std::make_shared<MouseOrTouch>(), std::make_shared<MouseOrTouch>(),
                                  std::make_shared<MouseOrTouch>()};
    engine::Ref<SceneObject> mHover;
    std::vector<int> mTouchIDs;
    int mWidth = 0;
    int mHeight = 0;
    int mActiveHeight = 0;
    engine::Ref<engine::Camera> mCam;
    float mNextRaycast = 0;
    float mCamSize = 1;
    bool m_has_missed_steps = false;               // touch events were missed while a window had them
    float m_pinched = 0;                           // change of the fingers' distance since the zoom began
    std::array<engine::Vector2, 2> m_pinch_start;  // where they were then
    TransformDelegate m_touch_other_callback;
};

}  // namespace game
