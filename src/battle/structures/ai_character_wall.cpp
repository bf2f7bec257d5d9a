#include "battle/structures/ai_character_wall.h"

#include "battle/control/battle_scene_mgr.h"
#include "battle/show/rts_effect_mgr.h"
#include "platform/engine/scene_object.h"

namespace game {

void AICharacterWall::Die() {
    AICharacterBase::Die();
    const BattleSceneMgr* battle = GetBattleSceneMgr();
    if (!battle) return;
    RTSEffectMgr::GetEffect(
        "explode_building_" + std::to_string(values.explode_type), battle->EffectRoot(), true,
        [place = GetTransform().Position()](engine::Transform* shown) { shown->SetPosition(place); });
}

}  // namespace game
