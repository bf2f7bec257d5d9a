/*
 * Reads text assets by name and parses them as JSON objects. LoadTextAsset turns a failure into a
 * log line and an empty text; LoadConfigAsset builds on it and gives None for what isn't an
 * object.
 */
#include "core/settings/config_asset.h"

#include <exception>

#include "core/logs/debuger.h"
#include "platform/engine/assets.h"
#include "platform/engine/class.h"

namespace game {

std::string LoadTextAsset(std::string_view name) {
    // Stays as it is when Load gives null; an exception puts its own text here.
    std::string reason = "missing";
    try {
        if (auto* asset = engine::Assets::Load<engine::TextAsset>(name)) {
            std::string text = asset->Text();
            engine::Assets::Release(asset);
            return text;
        }
    } catch (const std::exception& error) {
        reason = error.what();
    }
    Debuger::LogError(std::string(name) + ": " + reason);
    return {};
}

JSONObject LoadConfigAsset(std::string_view name) {
    const JSONObject json(LoadTextAsset(name), false);
    if (JSONObject::IsObject(json)) return json;
    Debuger::LogError(std::string(name) + " holds no usable configuration");
    return JSONObject::None();
}

}  // namespace game
