#pragma once

#include <array>

#include "platform/drawing/mesh.h"
#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace game {

// The mesh of the filter beside a component, emptied; none without a filter.
engine::Mesh* EmptyMesh(const engine::Component& component);

// Four corners, one after the other, with their places in the texture.
void AddQuad(engine::Mesh& mesh, const std::array<engine::Vector3, 4>& corners,
             const std::array<engine::Vector2, 4>& uv);

}  // namespace game
