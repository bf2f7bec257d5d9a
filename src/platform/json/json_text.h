#pragma once

#include <string>
#include <string_view>

#include "platform/json/node.h"

// JSON as the client writes it for itself, and as people write it for the client.
namespace engine {

using Json = TinyJSON::Node;

// Raises an input error that names the fault with its line and column. Comments are passed over.
Json ReadJson(std::string_view text);
// Parses a text that may be no JSON: then there is no value.
Json ReadJsonOrNone(std::string_view text);

// A container that holds itself raises an error.
std::string WriteJson(const Json& json, bool is_indented = false);

}  // namespace engine
