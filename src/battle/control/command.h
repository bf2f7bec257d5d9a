#pragma once

#include <cmath>
#include <string>

#include "core/json/json.h"
#include "platform/engine/math.h"
#include "platform/engine/value.h"
#include "platform/system/guard.h"

namespace game {

// Does what a script's command asks for: the work gets the JSON text of its "str". A command that can't be
// read, or lacks what the work reads, is logged. Read everything before you change anything.
template <class Work>
void Obey(const char* command, const engine::Table& message, Work work) {
    engine::Guarded(command, [&] {
        const JSONObject json(message.Get<std::string>("str"));
        if (!json || json.type() == JSONObject::Type::STRING)
            throw engine::ArgumentError("\"str\" is not JSON text");
        work(json);
    });
}

inline engine::Vector3 ReadVector(const JSONObject& json) {
    const engine::Vector3 vector(json["x"].AsFloat(), json["y"].AsFloat(), json["z"].AsFloat());
    if (!std::isfinite(vector.x + vector.y + vector.z)) throw engine::ArgumentError("a place without end");
    return vector;
}

}  // namespace game
