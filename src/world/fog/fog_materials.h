#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "platform/drawing/renderer.h"

namespace game {

// Puts a texture into the renderers' own materials.
void SetFogTexture(const std::vector<engine::Renderer*>& renderers, std::string_view property,
                   engine::Texture* texture);

// Whether two lists name cells: neither is empty. Lists that don't belong together are refused with a log
// line.
bool AreFogLists(const std::vector<int32_t>& x_list, const std::vector<int32_t>& y_list);

}  // namespace game
