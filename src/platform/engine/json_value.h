#pragma once

#include <functional>
#include <optional>

#include "platform/engine/value.h"
#include "platform/json/json_text.h"

namespace engine {

// What is nested deeper is refused: no real file is, and reading recurses.
inline constexpr int kDeepestJson = 100;

// Gives a value for an object that is more than a table of its members, else none.
using JsonSpecial = std::function<std::optional<Value>(const Json& object)>;

Value ToValue(const Json& json, const JsonSpecial& special = {}, int depth = 0);

}  // namespace engine
