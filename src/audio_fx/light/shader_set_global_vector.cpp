/*
 * Sends the seconds of the real or the game clock to all shaders as one vector: 40 seconds give
 * {2, 40, 80, 120}. Both clocks write the same name, so the last call wins.
 */
#include "audio_fx/light/shader_set_global_vector.h"

#include "platform/drawing/material.h"
#include "platform/system/clock.h"

namespace game {
namespace {

void SetTime(double seconds) {
    const auto t = static_cast<float>(seconds);
    engine::Shader::SetGlobal("_RealTime", engine::Vector4{t / 20, t, 2 * t, 3 * t});
}

}  // namespace

void ShaderSetGlobalVector::SetGlobalRealTime() {
    SetTime(engine::Time::RealSinceStart());
}

void ShaderSetGlobalVector::SetGlobalScaledTime() {
    SetTime(engine::Time::Now());
}

}  // namespace game
