#pragma once

namespace game {

// Makes the classes of this layer known to templates and scripts.
void DescribeAudioFx();

// One for each folder.
void DescribeLight();
void DescribeMotion();

}  // namespace game
