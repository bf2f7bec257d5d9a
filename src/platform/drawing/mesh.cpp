#include "platform/drawing/mesh.h"

#include "platform/engine/scene.h"

namespace engine {

void Mesh::Clear() {
    vertices.clear();
    triangles.clear();
    uv.clear();
}

MeshFilter::~MeshFilter() {
    Scene::Destroy(m_own.Get());
}

Mesh& MeshFilter::OwnMesh() {
    if (!m_own) m_own = Scene::Make<Mesh>();
    mesh = m_own;
    return *m_own;
}

void Describe(Class<Mesh>& c) {
    c.Base<Asset>()
        .Field("vertices", &Mesh::vertices)
        .Field("triangles", &Mesh::triangles)
        .Field("uv", &Mesh::uv)
        .Method("Clear", &Mesh::Clear)
        .ForScripts();
}

void Describe(Class<MeshFilter>& c) {
    c.Base<Component>().Field("mesh", &MeshFilter::mesh).ForScripts();
}

}  // namespace engine
