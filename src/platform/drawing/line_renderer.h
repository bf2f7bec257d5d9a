#pragma once

#include <vector>

#include "platform/drawing/renderer.h"

namespace engine {

// A band through a row of points.
class LineRenderer : public Renderer {
  public:
    std::vector<Vector3> positions;
    Color startColor = Color::White();
    Color endColor = Color::White();
    float widthMultiplier = 1;
    bool loop = false;  // from the last point back to the first
};

void Describe(Class<LineRenderer>& c);

}  // namespace engine
