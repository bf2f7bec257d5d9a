#pragma once

namespace engine {

// What scripts and templates see of objects, their components and assets, of what is drawn, and of the clock
// and the random source, which lie in a layer that knows no objects.
void DescribeEngine();

}  // namespace engine
