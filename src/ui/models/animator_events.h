#pragma once

#include <string>

#include "platform/engine/animator.h"
#include "platform/engine/function.h"

namespace game {

// Animation clips call these when they come to an event. They tell whoever owns the window or scene around
// the object: this one through a function of the scripts,
class ZRAnimatorEvent : public engine::Component {
  public:
    using Callback = engine::Function<void(const std::string& key, const std::string& controller,
                                           const std::string& event_id, engine::Transform* source)>;

    engine::Ref<engine::Animator> animator;  // the own one, unless told otherwise

    static void SetAnimCallback(Callback func) { AnimAction = std::move(func); }
    void TriggerEvent(const std::string& event_id);

  private:
    static inline Callback AnimAction;
};

// and this one over the message bus.
class ZRNativeAnimatorEvent : public engine::Component {
  public:
    engine::Ref<engine::Animator> animator;

    void TriggerEvent(const std::string& event_id);
};

}  // namespace game
