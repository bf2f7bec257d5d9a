#pragma once

#include "battle/units/points.h"

namespace game {

// Takes the damage of a troop until it breaks. The hit that breaks it goes through whole.
class RTSTroopShiled {
  public:
    explicit RTSTroopShiled(int shield_value) : m_cur_value(shield_value) {}
    int RemainingValue() const { return m_cur_value; }
    // What is left of the damage for the troop.
    int OnAttacked(int damage) {
        if (damage < m_cur_value) {
            m_cur_value = AddPoints(m_cur_value, -int64_t{damage});
            return 0;
        }
        m_cur_value = 0;
        return damage;
    }

  private:
    int m_cur_value;
};

}  // namespace game
