#pragma once

#include "platform/engine/asset.h"
#include "platform/engine/component.h"

// Small corrections to how a single object is drawn.
namespace game {

// Coarser textures on weaker devices. Acts once and goes.
class MipmapBiasByDeviceLevel : public engine::Component {
  public:
    int high_mipmapbias = 0;
    int medium_mipmapbias = 1;
    int low_mipmapbias = 2;

    void Created() override;
};

// The object's light lights its own layer only.
class Lightcullingmask : public engine::Component {
  public:
    void Started() override;
};

// Keeps shaders loaded.
class WarmShader : public engine::Component {
  public:
    std::vector<engine::Ref<engine::Asset>> shader_variants;
};

struct ShaderUtil {
    // False when there is no such model.
    static bool FixDragonModel(engine::Transform* trans);
    static bool FixDragonFence(engine::Transform* trans);
};

}  // namespace game
