/*
 * Unpacks script messages and calls the scene camera's callbacks directly, without a raycast or
 * any pointer state.
 */
#include "ui/input/on_scene_event_handle.h"

#include "platform/engine/scene_object.h"
#include "ui/input/scene_camera.h"

namespace game {
namespace {

// Null if the value holds no scene object; the callbacks then receive null.
engine::SceneObject* ObjectIn(const engine::Value& value) {
    return dynamic_cast<engine::SceneObject*>(value.RawObject());
}

}  // namespace

void OnSceneEventHandle::Created() {
    // Looked up once: with no SceneCamera here at creation, later messages do nothing.
    m_scene_camera = Owner().Get<SceneCamera>();
}

void OnSceneEventHandle::OnClick(const engine::Value& object) {
    if (m_scene_camera) m_scene_camera->onClick(ObjectIn(object));
}

void OnSceneEventHandle::OnPress(const engine::Value& object_and_state) {
    const auto arguments = object_and_state.As<engine::List>();
    if (arguments.size() < 2) throw engine::ArgumentError("OnPress: an object and a state are needed");
    if (m_scene_camera) m_scene_camera->onPress(ObjectIn(arguments[0]), arguments[1].As<bool>());
}

}  // namespace game
