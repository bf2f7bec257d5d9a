/*
 * Helpers for components that rebuild a mesh: EmptyMesh clears it, then each AddQuad appends four
 * vertices and two triangles.
 */
#include "world/map/map_quads.h"

#include "platform/engine/scene_object.h"

namespace game {

void AddQuad(engine::Mesh& mesh, const std::array<engine::Vector3, 4>& corners,
             const std::array<engine::Vector2, 4>& uv) {
    // Read before the insert, so that the indices point at the new corners: a second quad starts
    // at 4.
    int first = static_cast<int>(mesh.vertices.size());
    mesh.vertices.insert(mesh.vertices.end(), corners.begin(), corners.end());
    mesh.uv.insert(mesh.uv.end(), uv.begin(), uv.end());
    mesh.triangles.insert(mesh.triangles.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
}

engine::Mesh* EmptyMesh(const engine::Component& component) {
    auto* filter = component.Owner().Get<engine::MeshFilter>();
    if (!filter) return nullptr;
    filter->OwnMesh().Clear();
    return &filter->OwnMesh();
}

}  // namespace game
