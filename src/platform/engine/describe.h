#pragma once

namespace engine {

// Describes the engine's own classes: objects, transforms, vectors, colours, time, and
// what DescribeScene describes.
void DescribeEngine();

// Cameras, colliders, the screen.
void DescribeScene();

}  // namespace engine
