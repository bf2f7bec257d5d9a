#pragma once

#include <string>

#include "platform/engine/function.h"
#include "platform/engine/transform.h"

namespace engine {
class Texture;
class UIWidget;
}  // namespace engine

namespace game {

// Loads icons onto widgets.
class IconUtil {
  public:
    using TextureHandler = engine::Function<void(engine::Texture*)>;

    static constexpr const char* m_default_icon = "1000-1";

    // Shows the default icon while the icon loads. The target needs a ZRIcon.
    static void LoadIcon(engine::Transform* target, const std::string& name, TextureHandler callback = {},
                         bool synchronous = false, const std::string& default_name = {});
    static std::string GetDefaultName(const std::string&) { return m_default_icon; }

    // The largest size in a box that keeps the texture's shape.
    static void Fit(engine::UIWidget& widget, const engine::Texture& texture, int width, int height);
};

}  // namespace game
