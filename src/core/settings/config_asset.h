#pragma once

#include <string>
#include <string_view>

#include "core/json/json.h"

namespace game {

// The texts that ship with the build, named without their ending ("Config/game_config"). What is missing or
// of the wrong kind is empty, and said in the log.
std::string LoadTextAsset(std::string_view name);
JSONObject LoadConfigAsset(std::string_view name);  // an object

}  // namespace game
