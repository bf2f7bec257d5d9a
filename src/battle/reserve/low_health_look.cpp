/*
 * Sets a cover value on all materials of a unit when its health first falls below a given share.
 */
#include "battle/reserve/low_health_look.h"

#include "platform/drawing/renderer.h"
#include "platform/engine/scene_object.h"

namespace game {

bool LowHealthLook::Begin(const AICharacterBase& unit, float health_percent) {
    constexpr float kCover = 0.8f;
    if (m_low_health_changed || unit.values.max_hp <= 0) return false;
    // The limit is a fraction: 250 of 1000 hp is 0.25, which is below 0.5 but not below 0.25.
    const double health = static_cast<double>(unit.GetCurrentHP()) / unit.values.max_hp;
    if (health >= static_cast<double>(health_percent)) return false;
    m_low_health_changed = true;
    for (engine::Renderer* renderer : unit.Owner().GetAllBelow<engine::Renderer>(true))
        for (engine::Material* material : renderer->GetMaterials())
            material->Set("_cover", kCover);
    return true;
}

}  // namespace game
