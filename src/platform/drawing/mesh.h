#pragma once

#include <vector>

#include "platform/engine/asset.h"
#include "platform/engine/component.h"

namespace engine {

// A surface of triangles. Vertices beyond the end of `uv` show the texture's lower left corner.
class Mesh : public Asset {
  public:
    std::vector<Vector3> vertices;
    std::vector<int> triangles;  // three vertices each, clockwise as seen from the front
    std::vector<Vector2> uv;
    std::vector<Vector3> normals;  // of the vertices; none: as the triangles lie

    void Clear();
    void RecalculateNormals();
    Bounds LocalBounds() const;
};

// The mesh that an object's mesh renderer draws.
class MeshFilter : public Component {
  public:
    Ref<Mesh> mesh;

    ~MeshFilter() override;

    // The mesh that only this filter shows, to build one's own; made empty when first asked for.
    Mesh& OwnMesh();

  private:
    Ref<Mesh> m_own;
};

void Describe(Class<Mesh>& c);
void Describe(Class<MeshFilter>& c);

}  // namespace engine
