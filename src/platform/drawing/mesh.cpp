/*
 * Computes normals and bounds from a mesh's plain arrays, and manages the private mesh of a
 * MeshFilter. A filter may show a mesh from elsewhere or its own one; it creates the latter on
 * demand and destroys only that.
 */
#include "platform/drawing/mesh.h"

#include <algorithm>

#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"

namespace engine {

void Mesh::Clear() {
    vertices.clear();
    triangles.clear();
    uv.clear();
    normals.clear();
}

// Each vertex looks where the triangles around it do, the large ones counting for more.
void Mesh::RecalculateNormals() {
    normals.assign(vertices.size(), {});
    const auto has = [this](int vertex) {
        // Triangles come from outside and may name vertices that don't exist; such a triangle is
        // skipped whole.
        return vertex >= 0 && static_cast<size_t>(vertex) < vertices.size();
    };
    // The i + 2 leaves out an incomplete triangle at the end: of 7 indices the last is ignored.
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const int corners[] = {triangles[i], triangles[i + 1], triangles[i + 2]};
        if (!std::ranges::all_of(corners, has)) continue;
        const Vector3 a = vertices[static_cast<size_t>(corners[0])];
        // Not normalized yet: the length is twice the triangle's area, which gives the weights.
        // Right-angled legs of 2 and 2 add a vector of length 4, legs of 1 and 1 one of length 1.
        const Vector3 normal = Vector3::Cross(vertices[static_cast<size_t>(corners[1])] - a,
                                              vertices[static_cast<size_t>(corners[2])] - a);
        for (const int corner : corners)
            normals[static_cast<size_t>(corner)] += normal;
    }
    for (Vector3& normal : normals)
        normal = normal.Normalized();
}

Bounds Mesh::LocalBounds() const {
    Bounds bounds;
    for (const Vector3 vertex : vertices)
        bounds.Add(vertex);
    return bounds;
}

MeshFilter::~MeshFilter() {
    // Not `mesh`, which others may be showing too.
    Scene::Destroy(m_own.Get());
}

Mesh& MeshFilter::OwnMesh() {
    if (!m_own) m_own = Scene::Make<Mesh>();
    // Set on each call, so a filter that was showing another mesh returns to its own.
    mesh = m_own;
    return *m_own;
}

void Describe(Class<Mesh>& c) {
    c.Base<Asset>()
        .Field("vertices", &Mesh::vertices)
        .Field("triangles", &Mesh::triangles)
        .Field("uv", &Mesh::uv)
        .Field("normals", &Mesh::normals)
        .ReadOnly("bounds", &Mesh::LocalBounds)
        .Method("RecalculateNormals", &Mesh::RecalculateNormals)
        .Method("Clear", &Mesh::Clear)
        .ForScripts();
}

void Describe(Class<MeshFilter>& c) {
    c.Base<Component>().Field("mesh", &MeshFilter::mesh).ForScripts();
}

}  // namespace engine
