#pragma once

#include <memory>
#include <string_view>

#include "battle/show/rts_effect_mgr.h"
#include "platform/engine/scene_object.h"

namespace game {

// Shows that something acts on a unit, until that ends. An effect that is still loading then never shows. A
// unit that is destroyed takes its effects along.
class LastingEffect {
  public:
    void Begin(std::string_view name, engine::SceneObject& parent) {
        if (m_shown) return;
        m_shown = std::make_shared<engine::Ref<engine::SceneObject>>();
        RTSEffectMgr::GetEffect(name, &parent, false,
                                [shown = std::weak_ptr(m_shown)](engine::Transform* effect) {
                                    if (const auto awaited = shown.lock())
                                        *awaited = &effect->Owner();
                                    else
                                        RTSEffectMgr::DestoryEffect(&effect->Owner());
                                });
    }
    void End() {
        if (const auto shown = std::exchange(m_shown, nullptr)) RTSEffectMgr::DestoryEffect(shown->Get());
    }

  private:
    std::shared_ptr<engine::Ref<engine::SceneObject>> m_shown;
};

}  // namespace game
