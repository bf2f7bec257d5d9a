/*
 * Shows the damage and fall of a structure. Hits go to the base class first, and the fire starts
 * once when health gets low. Die hides the children at once and leaves ruins and explosion to two
 * delayed calls, which look up the battle again when they run.
 */
#include "battle/reserve/ruinable_structure.h"

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/battle_util.h"
#include "battle/show/battle_notices.h"
#include "battle/show/rts_effect_mgr.h"
#include "platform/engine/scene_object.h"
#include "ui/api/zrui.h"

namespace game {

void RuinableStructure::OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point,
                                   Vector3 local_pos, AICharacterBase* attacker) {
    AICharacterBase::OnAttacked(damage, attack_type, hitted_point, local_pos, attacker);
    RTSEffectMgr* effects = RTSEffectMgr::Instance();
    // Asked after the base class has dealt with the hit. The order matters: Begin says true only
    // once, so a structure that is already dead does not use it up.
    if (!IsDead() && m_low_health.Begin(*this, Config().low_health_change_percent) && effects)
        effects->GetEffect("building_fire", &Owner(), false,
                           [self = Ref<RuinableStructure>(this)](Transform* fire) {
                               // It may be loaded after the fall, when all parts are hidden.
                               if (self && self->IsDead()) fire->Owner().SetActive(false);
                           });
}

// The two delays are independent of each other, so ruins and explosion may come in either order.
// Both use this object's position when they run, so it has to outlive them.
void RuinableStructure::Die() {
    CallLater("LoadRuins", DelayLoadRuin, [this] { LoadRuins(); });
    CallLater("LoadExplode", DelayLoadExplode, [this] { LoadExplode(); });
    BattleUtil::SetChildrenActive(false, &GetTransform());
}

static void PutEffect(std::string_view name, engine::SceneObject* parent, bool for_a_while,
                      engine::Vector3 place) {
    RTSEffectMgr* effects = RTSEffectMgr::Instance();
    // Without a parent or an effect manager nothing is shown. The place is set in the callback,
    // when the effect exists.
    if (parent && effects)
        effects->GetEffect(name, parent, for_a_while,
                           [place](engine::Transform* effect) { effect->SetPosition(place); });
}

void RuinableStructure::LoadRuins() {
    Battle* battle = GetBattle();
    // Ruins hang under the battle's damage_root and not under this structure, whose children Die
    // has hidden.
    Transform* root = battle ? ZRUI::FindTrans(&battle->GetTransform(), "damage_root") : nullptr;
    if (root) PutEffect(RuinsEffect(), &root->Owner(), false, GetTransform().Position());
}

void RuinableStructure::LoadExplode() {
    constexpr int kLastBigExplosion = 1;
    constexpr int kVibrato = 20;
    constexpr float kShakeTime = 1;
    Battle* battle = GetBattle();
    if (!battle) return;
    const Vector3 place = GetTransform().Position();
    PutEffect("explode_building_" + std::to_string(values.explode_type), battle->Scene().EffectRoot(), true,
              place);
    // Types up to 1 shake the camera and the trees. Type 2 shows "explode_building_2" and stops
    // here.
    if (values.explode_type > kLastBigExplosion) return;
    BattleUtil::ShakeCamera(BattleUtil::CameraShakeDefaultStrength, kVibrato, kShakeTime);
    battle->orders.NotifyTreeShake(place, Config().tree_shake_time);
}

}  // namespace game
