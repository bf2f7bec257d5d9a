#pragma once

#include "battle/reserve/low_health_look.h"

namespace game {

// A structure that burns when it is nearly lost, and that explodes and leaves ruins when it falls.
class RuinableStructure : public AICharacterBase {
  public:
    void OnAttacked(int damage, EnumAttackType attack_type, Transform* hitted_point, Vector3 local_pos,
                    AICharacterBase* attacker) override;
    void Die() override;

  protected:
    virtual std::string_view RuinsEffect() const { return "rts_building_damage_8"; }

  private:
    void LoadRuins();
    void LoadExplode();

    LowHealthLook m_low_health;
};

}  // namespace game
