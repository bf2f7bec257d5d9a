/*
 * Looks up the distance between two neighbouring blocks in a JSON table that is loaded at the
 * first lookup and then kept.
 */
#include "ui/layout/block_spacing.h"

#include <string>

#include "core/json/json.h"
#include "platform/engine/assets.h"

namespace game {
namespace {

const JSONObject& Spacings() {
    static const JSONObject s_space_info = [] {
        const auto* table = engine::Assets::Load<engine::TextAsset>("UI/Config/block_spacing_config");
        // Without the asset the table is an empty object, so each lookup returns false.
        return table ? JSONObject(table->Text()) : JSONObject(JSONObject::Type::OBJECT);
    }();
    return s_space_info;
}

}  // namespace

bool BlockSpacing::Find(std::string_view upper_id, std::string_view lower_id, float& spacing) {
    if (upper_id.empty() || lower_id.empty()) return false;
    static std::string key;  // asked for every pair of blocks in each layout
    // The order counts: "a" above "b" is looked up as "a-b", not as "b-a".
    key.assign(upper_id).append("-").append(lower_id);
    const JSONObject found = Spacings().GetField(key);
    if (!found) return false;
    spacing = found.AsFloat();
    return true;
}

}  // namespace game
