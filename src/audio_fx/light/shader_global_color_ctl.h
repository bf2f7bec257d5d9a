#pragma once

#include <string>

#include "platform/engine/camera.h"
#include "platform/engine/component.h"

namespace game {

inline constexpr char kGlobalColor[] = "GlobalColor";  // the shader value that tints everything

// Tints everything that is drawn by a camera's field of view: darker as it narrows.
class ShaderGlobalColorCtl : public engine::Component {
  public:
    engine::Ref<engine::Camera> m_camera;

    // The tints at a narrow and at a wide field of view; between them the tint is mixed. They take effect
    // when the field of view next changes.
    static void InitGlobalColorConfig(float fov_min, float fov_max, const std::string& fov_min_color,
                                      const std::string& fov_max_color);

    void SwitchedOn() override;  // applies the tint again: another scene may have changed it
    void Update() override;

  private:
    struct Tints {
        float fov_min = 2;
        float fov_max = 6;
        engine::Color fov_min_color{0.8f, 0.8f, 0.8f, 1};
        engine::Color fov_max_color = engine::Color::White();
    };
    static Tints s_tints;  // kept over a reload

    float m_last_fov = 0;
    float m_color_rate = 1;
    engine::Color m_color = engine::Color::White();
};

}  // namespace game
