#pragma once

#include <string>
#include <vector>

namespace engine {

// What the toolkit draws: one call for each panel, under the name of the panel's object. Those of panels that
// are switched off wait to be used again.
struct DrawCalls {
    static std::vector<std::string> Active();
    static std::vector<std::string> Inactive();
};

}  // namespace engine
