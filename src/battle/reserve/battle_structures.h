#pragma once

#include <vector>

#include "platform/engine/curve.h"
#include "platform/engine/math.h"

namespace engine {
class SceneObject;
}

namespace game {

class AICharacterBase;
class Battle;
enum class EnumAICharacterType : int32_t;
struct RTSBattleBuilding;

// The defender's structures: InitBuildingAI for each of a level, then DivideBuilding once.
class BattleStructures {
  public:
    explicit BattleStructures(Battle& battle) : m_battle(battle) {}

    void LoadShakeCurves();
    void InitBuildingAI(engine::SceneObject& go, int building_id, const RTSBattleBuilding& building_info);
    void DivideBuilding() const;

    // Rows of troops, one behind the other. Sparse is the number of cells from one to the next.
    static std::vector<engine::Vector3> GetSendTroopPosList(engine::Vector3 click_pos, engine::Vector3 dir,
                                                            int troop_num, int sparse, int column);
    static engine::Vector3 GetLandingPoint(engine::Vector3 meeting_point, EnumAICharacterType type);

  private:
    AICharacterBase* AddStructure(engine::SceneObject& go, EnumAICharacterType type, int building_id,
                                  bool is_main_base, bool shoots_in_curves) const;
    void LoadShakeCurve(const char* effect, engine::AnimationCurve BattleStructures::*curve);

    Battle& m_battle;
    engine::AnimationCurve m_tree_shake_vector;
    engine::AnimationCurve m_tree_shake_uspeed;
};

}  // namespace game
