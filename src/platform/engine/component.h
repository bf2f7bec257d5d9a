#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/object.h"
#include "platform/engine/step.h"
#include "platform/engine/value.h"

namespace engine {

class Collider;
class SceneObject;
class Transform;
struct DelayedCall;

// A piece of behaviour on a scene object. The object owns it.
//
// Life: Created (inside the call that adds it; on an inactive object, at the first activation) →
// SwitchedOn → Started (before the first update) → Update, LateUpdate, FixedUpdate each frame →
// SwitchedOff → Destroyed. While Destroyed runs, the object can still be read.
class Component : public Object {
  public:
    Component() = default;
    ~Component() override;

    SceneObject& Owner() const { return *m_owner; }
    Transform& GetTransform() const;
    const std::string& Name() const;  // of the object

    bool IsEnabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    // Enabled, and its object active with all its ancestors.
    bool IsRunning() const { return m_running; }

    // For members that can be called at any time and need what Created makes: creates the component now if
    // that is still to come, since its object was never active. It is not created again then. False when
    // there is nothing to work with: on a template, which never comes to life, and once the component has
    // ended.
    //
    //     void WorldMapFog::Reset() {
    //         if (!MakeReady()) return;
    bool MakeReady();

    virtual void Created() {}
    virtual void SwitchedOn() {}
    virtual void Started() {}
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void FixedUpdate() {}
    virtual void SwitchedOff() {}
    // SetTreeActive has switched on all of a tree that holds its object, also what was hidden. Components
    // that hide parts of their own hide them again. It may come before Created.
    virtual void TreeSwitchedOn() {}
    virtual void Destroyed() {}
    // Another collider reaches the trigger collider of this object, or is no longer there.
    virtual void TriggerEntered(Collider& other) {}
    virtual void TriggerLeft(Collider& other) {}
    virtual void Paused(bool paused) {}
    virtual void Quitting() {}

    // Steps that span frames.
    StepHandle Run(Step step) { return Steps::Start(*this, std::move(step)); }
    // A described method, started or called by its name with one argument or none. False when the class has
    // no such method.
    bool RunNamed(std::string_view method, const Value* argument = nullptr);
    // Starts a described method that spans frames. Not running when there is no such method or it has already
    // ended.
    StepHandle StartNamed(std::string_view method, const Value& argument);
    void StopStep(std::string_view name) { Steps::StopNamed(*this, name); }
    void StopAllSteps() { Steps::StopAll(*this); }

    // Calls a described method (or the given work, known by that name) after some game time, and then again
    // each period when there is one. A delay of 0 means the next pass, never this call. Delayed calls go on
    // while the object is inactive and end with the component.
    void CallLater(std::string_view method, double delay, double period = 0);
    void CallLater(std::string_view name, double delay, std::function<void()> work, double period = 0);
    void CancelCalls(std::string_view name);
    void CancelCalls();
    bool HasCall(std::string_view name) const;

  private:
    friend class SceneObject;
    friend class Scene;
    friend class Loop;
    friend class Steps;
    bool CanWait() const;
    friend void RunDelayedCalls();

    SceneObject* m_owner = nullptr;
    std::vector<std::shared_ptr<StepRun>> m_steps;
    std::vector<std::shared_ptr<DelayedCall>> m_calls;
    bool m_enabled = true;
    bool m_running = false;
    bool m_created = false;
    bool m_started = false;
    bool m_ending = false;  // its last callbacks run
    bool m_dying = false;   // over; only the memory is still there
};

}  // namespace engine
