/*
 * Lets a wall die as the base class has it and then shows an explosion, picked by its
 * explode_type, where it stood.
 */
#include "battle/reserve/ai_character_wall.h"

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/show/rts_effect_mgr.h"
#include "platform/engine/scene_object.h"

namespace game {

void AICharacterWall::Die() {
    AICharacterBase::Die();
    const Battle* battle = GetBattle();
    if (!battle) return;
    // The position is copied, so the callback doesn't need the wall.
    RTSEffectMgr::GetEffect(
        "explode_building_" + std::to_string(values.explode_type), battle->Scene().EffectRoot(), true,
        [place = GetTransform().Position()](engine::Transform* shown) { shown->SetPosition(place); });
}

}  // namespace game
