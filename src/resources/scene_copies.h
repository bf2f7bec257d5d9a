#pragma once

#include <string_view>

#include "resources/res_mgr.h"

namespace game {

// A copy of a template at its parent's origin and on its layer; none of what is no template.
engine::SceneObject* PlaceCopy(engine::Object* object, engine::SceneObject* parent);

// Particles under widgets are made for the design's screen. This fits them to the real one and starts them.
void AdaptParticles(engine::Transform& root);

// Makes a loaded object's copy under the parent, lets the pool know of it, and hands it on.
ResMgr::ObjectHandler AddChildCallBack(std::string_view pool_key, std::string_view bundle,
                                       engine::SceneObject* parent, const engine::Value& parameter,
                                       const ResMgr::InstanceHandler& handler);

}  // namespace game
