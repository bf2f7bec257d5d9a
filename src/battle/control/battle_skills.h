#pragma once

#include <map>
#include <vector>

#include "battle/control/battle_entries.h"
#include "platform/engine/math.h"
#include "platform/engine/reference.h"

namespace engine {
class SceneObject;
}

namespace game {

class Battle;
class BoostSkill;
enum class EnumAISkillType : int32_t;

// The skills that the player brought, and what they cost.
class BattleSkills {
  public:
    explicit BattleSkills(Battle& battle) : m_battle(battle) {}

    std::vector<RTSSkillInfo> m_skill_info_list;
    RTSSkillInfo* GetSkillInfo(int skill_id);
    // The newest boost of each kind.
    std::map<EnumAISkillType, engine::Ref<BoostSkill>> boosts;
    const RTSSkillInfo* Selected() { return GetSkillInfo(m_select_skill_id); }

    // Takes it in hand. One that needs no place on the ground is released at once.
    void Select(int skill_id);
    void ReleaseSkill(engine::Vector3 click_position);
    void InitSkill(engine::SceneObject& go, int type, int skill_id);
    void PreloadAssets() const;

  private:
    void AnswerSignal() const;

    Battle& m_battle;
    int m_select_skill_id = -1;
};

}  // namespace game
