#include "audio_fx/light/shader_global_color_ctl.h"

#include "platform/drawing/material.h"

namespace game {

using engine::Color;
using engine::Shader;

void ShaderGlobalColorCtl::InitGlobalColorConfig(float fov_min, float fov_max,
                                                 const std::string& fov_min_color,
                                                 const std::string& fov_max_color) {
    const auto parse = [](const std::string& text) {
        Color color{0, 0, 0, 0};
        engine::ParseColor(text.c_str(), color);
        return color;
    };
    m_fov_min = fov_min;
    m_fov_max = fov_max;
    m_fov_min_color = parse(fov_min_color);
    m_fov_max_color = parse(fov_max_color);
}

void ShaderGlobalColorCtl::Started() {
    Shader::SetGlobal(kGlobalColor, m_color);
}

void ShaderGlobalColorCtl::Update() {
    if (!m_camera || m_camera->fieldOfView == m_last_fov) return;
    m_last_fov = m_camera->fieldOfView;
    const float range = m_fov_max - m_fov_min;
    const float rate = range != 0 ? engine::Clamp01((m_last_fov - m_fov_min) / range) : 0;
    if (rate == m_color_rate) return;
    m_color_rate = rate;
    m_color = Color::Lerp(m_fov_min_color, m_fov_max_color, rate);
    Shader::SetGlobal(kGlobalColor, m_color);
}

}  // namespace game
