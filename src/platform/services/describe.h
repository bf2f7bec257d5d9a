#pragma once

namespace engine {

// The parts of the services that scripts and objects use directly.
void DescribeServices();

}  // namespace engine
