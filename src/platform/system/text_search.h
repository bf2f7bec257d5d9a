#pragma once

#include <string>
#include <string_view>

namespace engine {

// Like string_view::find, but in linear time however long the part is.
size_t FindPart(std::string_view text, std::string_view part, size_t from = 0);

// Replaces every occurrence of the part. An empty part changes nothing.
std::string Replaced(std::string_view text, std::string_view part, std::string_view by);

}  // namespace engine
