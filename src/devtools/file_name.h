#pragma once

#include <string_view>

namespace game {

// Whether a text from a tester may name a file in a folder of ours, with an ending after it.
bool IsFileName(std::string_view name);

}  // namespace game
