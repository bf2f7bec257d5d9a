/*
 * Waits in Idle until a tank is its target, then goes straight to Die without a time in Attack.
 * PreDie puts a burnt drum in its place before the usual death runs.
 */
#include "battle/reserve/ai_character_oil_drum.h"

#include "battle/field/battle_util.h"
#include "platform/engine/scene.h"
#include "resources/res_mgr.h"

namespace game {

void AICharacterOilDrum::Update() {
    if (m_paused || m_cur_state != State::Idle) return;
    if (JudgeIdleToAttack())
        PreAttack();
    else
        SearchTarget();
}

void AICharacterOilDrum::SearchTarget() {
    AICharacterBase* found = FindTarget();
    // The nearest find may be something other than a tank; then the target stays as it was.
    if (found && BattleUtil::IsTank(found->GetCharacterType())) SetAttackTarget(found);
}

void AICharacterOilDrum::PreAttack() {
    SetCurState(State::Die);
    PreDie(nullptr);
}

void AICharacterOilDrum::PreDie(AICharacterBase* attacker) {
    Transform* parent = GetTransform().Parent();
    // The prefab may arrive after this drum is gone, so the callback holds a Ref and checks it
    // before use. The burnt drum gets the same parent, name and position as the old one.
    ResMgr::LoadPrefab(
        "UI/Scene/RTSBattle/building/rts_building_18_1",
        [self = Ref<AICharacterOilDrum>(this)](engine::Value, Transform* burnt) {
            if (!self) return engine::Scene::Destroy(&burnt->Owner());  // its level is gone
            burnt->Owner().name = self->Name();
            burnt->SetPosition(self->GetTransform().Position());
        },
        {}, parent ? &parent->Owner() : nullptr);
    AICharacterBase::PreDie(attacker);
}

}  // namespace game
