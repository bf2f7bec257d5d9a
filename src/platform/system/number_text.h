#pragma once

#include <string>

namespace engine {

// Formats a number as Lua does, except that whole numbers keep all their digits, as ids and times need.
std::string NumberText(double number);

}  // namespace engine
