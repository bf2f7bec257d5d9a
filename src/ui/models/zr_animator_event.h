#pragma once

#include <string>

#include "platform/engine/animator.h"
#include "platform/engine/function.h"

namespace game {

// Animation clips call TriggerEvent at their events. The event goes to the scripts' callback, under the name
// of the window or scene that the object lies in.
class ZRAnimatorEvent : public engine::Component {
  public:
    using Callback = engine::Function<void(const std::string& key, const std::string& controller,
                                           const std::string& event_id, engine::Transform* source)>;

    engine::Ref<engine::Animator> animator;  // none: the one on the same object

    static void SetAnimCallback(Callback func);
    void TriggerEvent(const std::string& event_id);
};

// A ZRAnimatorEvent for windows that are written in the client: the event is sent over the message bus.
class ZRNativeAnimatorEvent : public engine::Component {
  public:
    engine::Ref<engine::Animator> animator;

    void TriggerEvent(const std::string& event_id);
};

}  // namespace game
