#pragma once

#include <string>

namespace engine {

// A number where a text is expected, as scripts print it, but with all digits of a whole one: ids and times
// must stay what they are.
std::string NumberText(double number);

}  // namespace engine
