#pragma once

#include <cstdint>
#include <vector>

#include "platform/engine/component.h"

namespace engine {
class PixelTexture;
class Renderer;
}  // namespace engine

namespace game {

// A small square of cells over the fog: the listed ones are left out of its mask.
class FogExploreRange : public engine::Component {
  public:
    void SetGridXYListVisible(int cell_size, const std::vector<int32_t>& x_list,
                              const std::vector<int32_t>& y_list);
    void Reset();

    void Created() override;
    void Destroyed() override;

  private:
    std::vector<engine::Ref<engine::Renderer>> renderers;
    engine::Ref<engine::PixelTexture> m_mask_tex;
};

}  // namespace game
