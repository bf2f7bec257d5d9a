#pragma once

namespace game {

// Makes the world map known to scripts and templates: its camera, meshes and roads, borders, fogs.
void DescribeWorldMap();

}  // namespace game
