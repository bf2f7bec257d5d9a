#pragma once

#include <vector>

#include "platform/drawing/mesh.h"
#include "platform/engine/component.h"

// Surfaces that never stand still.
namespace game {

// Lets the texture run along the object's line.
class TextureOffsetAnimation : public engine::Component {
  public:
    float TilingXInit = 8;  // how often the texture repeats

    // A wider line repeats it less often.
    float TilingXMultiplier() const { return m_tiling_x_mul; }
    void SetTilingXMultiplier(float multiplier) { m_tiling_x_mul = multiplier; }

    void Update() override;

  private:
    float m_tiling_x_mul = 1;
};

// Waves on the object's mesh, which becomes its own.
class WaterPlane : public engine::Component {
  public:
    float scale = 1;  // height
    float sinSpeedX = 1;
    float sinSpeedZ = 1;
    float perlinSpeedX = 1;
    float perlinSpeedZ = 1;
    bool isSin = false;
    bool isPerlin = true;
    bool recalculateNormals = true;
    std::vector<engine::Vector3> baseVertices;  // at rest; none: as the mesh lies at the start

    void Started() override;
    void Update() override;

  private:
    float Wave(float x, float z, float time) const;

    engine::Ref<engine::Mesh> mesh;
};

}  // namespace game
