/*
 * Turns the camera's field of view into a mix of two tints and sends it to all shaders as one
 * global colour. The limits and tints are shared by all instances, while each instance remembers
 * its own last view, rate and colour, and sends nothing while these stay the same.
 */
#include "audio_fx/light/shader_global_color_ctl.h"

#include "platform/drawing/material.h"

namespace game {

using engine::Color;
using engine::Shader;

ShaderGlobalColorCtl::Tints ShaderGlobalColorCtl::s_tints;

void ShaderGlobalColorCtl::InitGlobalColorConfig(float fov_min, float fov_max,
                                                 const std::string& fov_min_color,
                                                 const std::string& fov_max_color) {
    const auto parse = [](const std::string& text) {
        Color color{0, 0, 0, 0};
        engine::ParseColor(text.c_str(), color);
        return color;
    };
    s_tints = {fov_min, fov_max, parse(fov_min_color), parse(fov_max_color)};
}

void ShaderGlobalColorCtl::SwitchedOn() {
    Shader::SetGlobal(kGlobalColor, m_color);
}

void ShaderGlobalColorCtl::Update() {
    if (!m_camera || m_camera->fieldOfView == m_last_fov) return;
    m_last_fov = m_camera->fieldOfView;
    const float range = s_tints.fov_max - s_tints.fov_min;
    // With limits 2 and 6, a view of 3 gives 0.25. Equal limits would divide by zero, so they give
    // 0, the narrow tint.
    const float rate = range != 0 ? engine::Clamp01((m_last_fov - s_tints.fov_min) / range) : 0;
    // Outside the limits the clamped rate stays at 0 or 1, so the colour isn't sent again there.
    if (rate == m_color_rate) return;
    m_color_rate = rate;
    m_color = Color::Lerp(s_tints.fov_min_color, s_tints.fov_max_color, rate);
    Shader::SetGlobal(kGlobalColor, m_color);
}

}  // namespace game
