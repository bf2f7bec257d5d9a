/*
 * Small helpers that the fog components share for their materials and cell lists.
 */
#include "world/fog/fog_materials.h"

#include "core/scripts/script_mistake.h"

namespace game {

// The pointers must not be null; a renderer without a material is skipped.
void SetFogTexture(const std::vector<engine::Renderer*>& renderers, std::string_view property,
                   engine::Texture* texture) {
    for (engine::Renderer* renderer : renderers)
        if (engine::Material* material = renderer->GetMaterial()) material->Set(property, texture);
}

bool AreFogLists(const std::vector<int32_t>& x_list, const std::vector<int32_t>& y_list) {
    // Tested first, so an empty list beside a filled one is refused without a log line.
    if (x_list.empty() || y_list.empty()) return false;
    if (x_list.size() == y_list.size()) return true;
    LogScriptMistake("fog cells refused: lists of different lengths");
    return false;
}

}  // namespace game
