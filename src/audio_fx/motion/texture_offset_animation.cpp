#include "audio_fx/motion/texture_offset_animation.h"

#include "platform/drawing/line_renderer.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace game {

void TextureOffsetAnimation::Update() {
    constexpr double kSpeed = -0.2;  // textures a second
    // An override, so that lines which share a material keep sharing it.
    if (auto* line = Owner().Get<engine::LineRenderer>())
        line->SetOverride("_MainTex_ST",
                          engine::Vector4{TilingXInit * m_tiling_x_mul, 1,
                                          static_cast<float>(kSpeed * engine::Time::Now()), 0});
}

}  // namespace game
