#pragma once

#include "platform/engine/math.h"

namespace game {

// A cell of the city's ground.
struct PathBlockNode {
    int x = 0;
    int y = 0;
    bool IsWall = false;
    engine::Vector3 Pos;  // of its middle, in the city

    bool IsWalkable() const { return !IsWall; }
};

}  // namespace game
