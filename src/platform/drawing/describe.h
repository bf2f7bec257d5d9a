#pragma once

namespace engine {

void DescribeDrawing();

}  // namespace engine
