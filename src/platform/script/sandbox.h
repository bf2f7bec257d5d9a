#pragma once

#include <string_view>

namespace engine {

// The Lua text that makes the libraries of a new state harmless. It takes a table of what it needs of the
// client, and returns one of what the client needs to deal with 64-bit integers.
extern const std::string_view kSandbox;

}  // namespace engine
