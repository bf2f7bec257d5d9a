#pragma once

namespace engine {

// Describes the engine's own classes: objects, transforms, vectors, colours, time, and
// what DescribeScene describes.
void DescribeEngine();

// What a scene shows and sounds like: cameras, colliders, renderers, particles, animators, audio.
void DescribeScene();

}  // namespace engine
