/*
 * Turns an animation event into a message keyed by the window or scene around the object. Both
 * TriggerEvent methods get the key and the controller's name from MakeRelay; one then calls the
 * scripts' callback, the other broadcasts. Without such an owner the event is logged and dropped.
 */
#include "ui/models/zr_animator_event.h"

#include <optional>

#include "core/bus/msg_manager.h"
#include "core/bus/session.h"
#include "core/logs/debuger.h"
#include "core/text/trim.h"
#include "platform/engine/scene_object.h"
#include "resources/asset_names.h"
#include "ui/windows/window_names.h"

namespace game {
namespace {

using engine::Transform;

// One callback per session, shared by all ZRAnimatorEvent objects; setting it replaces the former
// one.
SessionPart<ZRAnimatorEvent::Callback> AnimAction;

struct Relay {
    std::string key;
    std::string controller;
};

// The name of the nearest window or scene.
std::optional<std::string> OwnerName(const Transform& source) {
    // The search starts at the object itself, so a window nested in a scene wins over the scene.
    for (const Transform* at = &source; at; at = at->Parent())
        for (const std::string_view end : {WINDOW_END, SCENE_END})
            if (at->Name().ends_with(end)) return Without(at->Name(), end);
    return std::nullopt;
}

std::optional<Relay> MakeRelay(const Transform& source, engine::Ref<engine::Animator>& animator) {
    const std::optional<std::string> owner = OwnerName(source);
    if (!owner) {
        Debuger::LogError("uiwindow not exist!");
        return std::nullopt;
    }
    // The reference is the component's own field, so an animator found once is kept for later
    // events.
    if (!animator) animator = source.Owner().Get<engine::Animator>();
    // Without a controller the event still goes out, with an empty name.
    const auto* controller = animator ? animator->Controller() : nullptr;
    return Relay{MsgHelper::Action(WithoutBrackets(*owner), "action_anim_event"),
                 controller ? LowerCase(Trim(controller->name)) : std::string()};
}

}  // namespace

void ZRAnimatorEvent::SetAnimCallback(Callback func) {
    *AnimAction = std::move(func);
}

void ZRAnimatorEvent::TriggerEvent(const std::string& event_id) {
    if (const auto relay = MakeRelay(GetTransform(), animator))
        (*AnimAction)(relay->key, relay->controller, event_id, &GetTransform());
}

void ZRNativeAnimatorEvent::TriggerEvent(const std::string& event_id) {
    if (const auto relay = MakeRelay(GetTransform(), animator))
        MsgManager::Broadcast(relay->key,
                              engine::Table{{"event_name", relay->controller}, {"event_id", event_id}});
}

}  // namespace game
