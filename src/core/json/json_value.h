#pragma once

#include "core/json/json.h"
#include "platform/engine/value.h"

namespace game {

// JSON as scripts know it: tables, texts, numbers and booleans. A null is nil, and an empty table is an
// object.
engine::Value ToValue(const JSONObject& json);
// Raises an error for what JSON can't hold.
JSONObject ToJson(const engine::Value& value);

void Describe(engine::Class<JSONObject>& c);

}  // namespace game
