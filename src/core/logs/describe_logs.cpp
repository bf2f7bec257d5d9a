/*
 * Registers the two log components with the engine: LogManager with nothing but its base,
 * BehaviourEventCallback with its five callbacks under the names that scripts use.
 */
#include "core/describe_core.h"
#include "core/logs/behaviour_event_callback.h"
#include "core/logs/log_manager.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"

namespace game {

using engine::Class;

void Describe(Class<LogManager>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<BehaviourEventCallback>& c) {
    c.Base<engine::Component>()
        .State("OnAwake", &BehaviourEventCallback::OnAwake)
        .State("OnStart", &BehaviourEventCallback::OnStart)
        .State("OnUpdate", &BehaviourEventCallback::OnUpdate)
        .State("OnLateUpdate", &BehaviourEventCallback::OnLateUpdate)
        .State("OnDestroyCb", &BehaviourEventCallback::OnDestroyCb)
        .ForScripts();
}

// A component needs both its own Describe overload and a place in this list.
void DescribeLogs() {
    engine::DescribeAll<LogManager, BehaviourEventCallback>();
}

}  // namespace game
