/*
 * Gives a new material the length, start time and direction of the fade, then waits for a timer to
 * remove the component. Being switched off removes it earlier, and its destruction also destroys
 * the material.
 */
#include "ui/widgets/screen_fade_controller.h"

#include "core/logs/debuger.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"

namespace game {

using engine::Scene;

void ScreenFadeController::Started() {
    // The default of -1 ends here, before any material exists.
    if (duration < 0) return Scene::Destroy(this);
    engine::Shader* shader = engine::Shader::Find("ScreenDarken");
    if (!shader) {
        Debuger::LogError("Play screen fade error: can't find shader!");
        return Scene::Destroy(this);
    }
    mMaterial = engine::Material::Create(shader);
    mMaterial->Set("_Duration", duration);
    mMaterial->Set("_StartTime", static_cast<float>(engine::Time::Now()));
    mMaterial->Set("_FadeIn", fade_in ? 1.0f : 0.0f);
    Run(EndLater());
}

engine::Step ScreenFadeController::EndLater() {
    // Real time: in a pause the screen would stay dark.
    co_await engine::RealSeconds{duration + 0.1};
    Scene::Destroy(this);
}

void ScreenFadeController::SwitchedOff() {
    Scene::Destroy(this);
}

void ScreenFadeController::Destroyed() {
    // The material was created by this component, so it has to go with it; the early exits of
    // Started leave none.
    if (mMaterial) Scene::Destroy(mMaterial.Get());
}

}  // namespace game
