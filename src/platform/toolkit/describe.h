#pragma once

namespace engine {

// Makes the widgets known to scripts and templates.
void DescribeToolkit();

}  // namespace engine
