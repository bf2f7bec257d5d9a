#pragma once

namespace engine {

// Describes the engine's own classes: objects, transforms, vectors, colours, time.
void DescribeEngine();

}  // namespace engine
