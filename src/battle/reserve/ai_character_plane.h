/*
 * Declares the troop overrides that make a plane: simpler animation steps are written here, while
 * the longer ones are in the source file. Init fills the references to the wreck's body and the
 * bomb point, which stay in use until the plane has died.
 */
#pragma once

#include "battle/reserve/low_health_look.h"
#include "battle/units/ai_character_troop.h"

namespace engine {
class Renderer;
}

namespace game {

// Flies: mines don't reach it, and towers aim higher.
class AICharacterPlane : public AICharacterTroop {
  public:
    void Init() override;
    void InitMoveStartAndStopTime() override;
    void Update() override;
    void OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point, Vector3 local_pos,
                    AICharacterBase* attacker) override;

    // A win has no animation of its own; the plane goes to Idle as it does on a stop.
    void PreWin() override { PreStop(); }
    void PreStop() override { SetAnimationState("Idle", 0); }
    void PreGather() override;
    void Die() override;
    void DieMove() override;

    void PlayStartAnimation() override { SetAnimationState("start", 0); }
    void PlayStopAnimation() override { SetAnimationState("stop", 0); }
    void PlayMoveAnimation() override;
    // Left empty so that the plane keeps its current animation between shots.
    void PlayAttackIdleAnimation() override {}

  protected:
    // Leaving a patrol leads through the ordinary start of Idle.
    void LeavePatrol() override { PreIdle(); }

  private:
    Ref<engine::Renderer> m_die_body;
    Ref<SceneObject> m_load_bomb_point;
    // Begun from OnAttacked with the share of health set in the config.
    LowHealthLook m_low_health;
};

}  // namespace game
