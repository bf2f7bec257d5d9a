#pragma once

#include "battle/skills/ai_skill.h"
#include "platform/engine/value.h"

namespace game {

enum class EnumAICharacterType : int32_t;

// Damages every defender in a circle.
class StrikeSkill : public AISkillBase {
  public:
    int CalDamage(EnumAICharacterType type, const AICharacterBase& ai) const;

  protected:
    void ShakeCamera();
    void Strike(engine::Vector3 center);

  private:
    void Hit(AICharacterBase& unit, EnumAICharacterType type);
};

// Strikes where it was released, when its effect has come that far.
class AISkillCannon : public StrikeSkill {
  protected:
    void StartEffect() override;

  private:
    void DoDamage();
};

// Strikes where the player then aims it. Until that is done, taps mean nothing else.
class AISkillMissle : public StrikeSkill {
  public:
    void Begin() override;
    void Destroyed() override;

  protected:
    void StartEffect() override;
    void OnEndSkill() override;

  private:
    void DoDamage(const engine::Table& message);
    void StopListening();

    bool m_is_listening = false;
};

}  // namespace game
