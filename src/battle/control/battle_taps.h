#pragma once

#include <string>

#include "platform/engine/math.h"
#include "platform/engine/reference.h"

namespace engine {
class SceneObject;
class Transform;
}  // namespace engine

namespace game {

class Battle;

// What the player's taps on the scene mean, and the circles that answer them or invite to them.
class BattleTaps {
  public:
    explicit BattleTaps(Battle& battle) : m_battle(battle) {}

    // The collider's name says what was hit; the transform belongs to a structure's collider.
    void Tap(engine::Vector3 point, const std::string& collider_name, engine::Transform* collider);
    void CloseInvestigateEffect();
    void ShowClickCircle(const char* effect, engine::Vector3 point) const;
    void ShowRepeatingCircle(engine::Vector3 place, float period);
    void RemoveRepeatingCircle();

  private:
    void DropTroops(engine::Vector3 point);
    void RejectTap(engine::Vector3 point) const;
    void Investigate(engine::Transform* collider);

    Battle& m_battle;
    bool m_has_send_troop = false;
    engine::Ref<engine::SceneObject> m_investigate_effect;
    engine::Ref<engine::SceneObject> m_circle_effect;
    // Count what was asked for or removed: an effect that comes late belongs to an older number.
    int m_investigate_number = 0;
    int m_circle_number = 0;
};

}  // namespace game
