#pragma once

#include <vector>

#include "platform/drawing/mesh.h"
#include "platform/engine/component.h"

namespace game {

// Moves the vertices of its object's mesh up and down. The object gets a mesh of its own for that.
class WaterPlane : public engine::Component {
  public:
    float scale = 1;  // height of the waves
    float sinSpeedX = 1;
    float sinSpeedZ = 1;
    float perlinSpeedX = 1;
    float perlinSpeedZ = 1;
    bool isSin = false;  // with both switches on, one wave scales the other
    bool isPerlin = true;
    bool recalculateNormals = true;
    std::vector<engine::Vector3> baseVertices;  // at rest; taken from the mesh at the start when empty

    void Started() override;
    void Update() override;

  private:
    float Wave(float x, float z, float time) const;

    engine::Ref<engine::Mesh> mesh;
};

}  // namespace game
