#pragma once

#include <string>

#include "platform/engine/camera.h"
#include "platform/engine/component.h"

namespace game {

inline constexpr char kGlobalColor[] = "GlobalColor";  // tints everything

// Tints everything with one colour.
class globalcolor : public engine::Component {
  public:
    engine::Color currentColor = engine::Color::White();

    void Started() override { Update(); }
    void Update() override;
};

// Tints everything by how near a camera looks.
class ShaderGlobalColorCtl : public engine::Component {
  public:
    engine::Ref<engine::Camera> m_camera;

    // The tints at the two fields of view. They show when the field of view next changes.
    static void InitGlobalColorConfig(float fov_min, float fov_max, const std::string& fov_min_color,
                                      const std::string& fov_max_color);

    void Started() override;
    void Update() override;

  private:
    static inline float m_fov_min = 2;
    static inline float m_fov_max = 6;
    static inline engine::Color m_fov_min_color{0.8f, 0.8f, 0.8f, 1};
    static inline engine::Color m_fov_max_color = engine::Color::White();

    float m_last_fov = 0;
    float m_color_rate = 1;
    engine::Color m_color = engine::Color::White();
};

// Tells all shaders the time, at several speeds.
class ShaderSetGlobalVector : public engine::Component {
  public:
    bool use_real_time = true;

    static void SetGlobalRealTime();
    static void SetGlobalScaledTime();

    void Started() override { Update(); }
    void Update() override { use_real_time ? SetGlobalRealTime() : SetGlobalScaledTime(); }
};

}  // namespace game
