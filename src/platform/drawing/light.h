/*
 * Holds the settings of a light, among them which layers it reaches.
 */
#pragma once

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {

// Lights the objects of some layers.
class Light : public Component {
  public:
    enum class Kind { Spot = 0, Directional = 1, Point = 2 };

    Kind type = Kind::Directional;
    Color color = Color::White();
    float intensity = 1;
    float range = 10;
    int cullingMask = -1;

    // Replaces the whole mask by one bit: layer 3 gives 8. The & 31 keeps the shift within the 32
    // bits.
    void LightOnly(int layer) { cullingMask = static_cast<int>(1u << (layer & 31)); }
};

}  // namespace engine
