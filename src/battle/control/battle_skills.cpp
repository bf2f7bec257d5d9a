/*
 * Releases the player's skills, takes their price in command points and puts them on the field as
 * scene objects. Select remembers the skill and releases it at once if it needs no place;
 * otherwise the release waits for a call of ReleaseSkill with a position. ReleaseSkill makes its
 * checks before it changes anything, then InitSkill fills in the values and starts the skill. A
 * skill or a notice may end the battle, so IsOver is asked before the work goes on.
 */
#include "battle/control/battle_skills.h"

#include <algorithm>

#include "battle/control/battle.h"
#include "battle/control/battle_brief.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/field/astar_map.h"
#include "battle/show/battle_notices.h"
#include "battle/show/rts_battle_sound_mgr.h"
#include "battle/skills/ai_skill.h"
#include "battle/units/points.h"
#include "core/scripts/script_mistake.h"
#include "platform/engine/scene.h"
#include "platform/system/random.h"
#include "resources/res_mgr.h"

namespace game {

using engine::SceneObject;
using engine::Vector3;

namespace {

float Interval(int frequency) {
    // Turns a number of times per unit of time into the gap between them: 4 gives 0.25. Zero and
    // negative input gives 0 and avoids the division.
    return frequency >= 1 ? 1 / static_cast<float>(frequency) : 0;
}

SkillValues ValuesOf(const RTSSkillInfo& skill) {
    SkillValues values;
    values.range = skill.range;
    values.duration = static_cast<float>(skill.m_duration);
    values.rate = Interval(skill.frequency);
    // Counters come in ten-thousandths: 15000 becomes a coefficient of 1.5. Their order is kept,
    // since the position tells the kind of target.
    for (int counter : skill.m_counter)
        values.coefficients.push_back(static_cast<float>(counter) / 10000);
    values.value = skill.value;
    // Without a positive scale the default of SkillValues stays, so a missing entry doesn't shrink
    // the effect to nothing.
    if (skill.effect_scale > 0) values.scale = static_cast<float>(skill.effect_scale) / 10000;
    values.associate_skill_value = skill.associate_skill_value;
    values.associate_skill_rate = Interval(skill.associate_skill_frequency);
    return values;
}

// On a test scene no script says what a skill can do.
SkillValues SimulatorValues(EnumAISkillType type) {
    const std::vector<float> damage{1, 1, 1, 1, 2};
    switch (type) {
        case EnumAISkillType::Cannon:
        case EnumAISkillType::Missle:
            return {.range = 8, .value = 100, .coefficients = damage};
        case EnumAISkillType::Heal:
            return {.range = 8, .duration = 10, .rate = 0.1f, .value = 10};
        case EnumAISkillType::Shield:
            return {.range = 8, .duration = 10, .value = 200};
        case EnumAISkillType::Signal:
            return {.range = 3, .duration = 7};
        case EnumAISkillType::Palsy:
        case EnumAISkillType::TauntEnemy:
            return {.range = 8, .duration = 10};
        default:
            return {.duration = 10, .value = 5000};
    }
}

}  // namespace

// The pointer leads into the list itself, so that changes such as the use count last. It holds
// only until the list changes. Of two entries with the same id, the first is found.
RTSSkillInfo* BattleSkills::GetSkillInfo(int skill_id) {
    const auto found = std::ranges::find(m_skill_info_list, skill_id, &RTSSkillInfo::m_id);
    return found == m_skill_info_list.end() ? nullptr : &*found;
}

void BattleSkills::Select(int skill_id) {
    const RTSSkillInfo* skill = GetSkillInfo(skill_id);
    if (!skill) throw engine::ArgumentError("no skill " + std::to_string(skill_id));
    // ReleaseSkill takes the skill from this field, so it must be set before the call. An unknown
    // id has thrown by now and leaves the earlier choice in place.
    m_select_skill_id = skill_id;
    if (!AISkillBase::IsSkillReleaseNeedClickGround(static_cast<EnumAISkillType>(skill->m_type)))
        ReleaseSkill({});
    // The release above may have ended the battle, whose scene state is then left alone.
    if (!m_battle.IsOver()) m_battle.SetSceneState(EnumSceneState::Normal);
}

void BattleSkills::ReleaseSkill(Vector3 click_position) {
    RTSSkillInfo* skill = GetSkillInfo(m_select_skill_id);
    engine::Transform* root = m_battle.GetTransform().Find("battle_root/skill_root");
    if (!skill || !root) return;
    if (skill->m_command_point_list.empty()) {
        LogScriptMistake("skill " + std::to_string(skill->m_id) + " has no price");
        return;
    }
    int& points = m_battle.Brief().m_command_point;
    // The count still holds the earlier releases: after two of them, this asks for the third
    // price. With too few points the call ends quietly and nothing has changed.
    const int price = skill->GetCostCommandPoint(skill->m_used_time + 1);
    if (points < price) return;
    // Copied while the pointer is good. What the skill and the scripts set off may change the
    // list, so the steps after the start use these copies.
    const int skill_id = skill->m_id;
    const int type = skill->m_type;
    const auto skill_type = static_cast<EnumAISkillType>(type);
    // Off the field most skills would do nothing, so no points are taken for them.
    const bool needs_cell =
        AISkillBase::IsSkillReleaseNeedClickGround(skill_type) && skill_type != EnumAISkillType::Missle;
    const AStarMap* map = m_battle.NavigateMap().get();
    // The click is local to skill_root, while the map looks up world positions.
    if (needs_cell && (!map || !map->GetGridByPosition(root->PointToWorld(click_position)))) return;

    ++skill->m_used_time;
    // Widened before the minus sign, so that negating can't overflow an int.
    points = AddPoints(points, -int64_t{price});
    if (AISkillBase::IsSkillReleaseNeedClickGround(skill_type))
        m_battle.taps.ShowClickCircle("click_circle_green", click_position);
    SceneObject* go = SceneObject::Create("[" + std::to_string(type) + "]skill", root);
    // Placed before InitSkill, which finds the skill's cell from the position of this object.
    go->GetTransform().SetLocalPosition(click_position);

    InitSkill(*go, type, skill_id);
    if (m_battle.IsOver()) return;
    BattleUtil::NotifyConfirmSkill(skill_id);
    if (m_battle.IsOver()) return;
    m_battle.StartBySending();
    m_battle.ConfirmEnter();
}

void BattleSkills::InitSkill(SceneObject& go, int type, int skill_id) {
    const auto skill_type = static_cast<EnumAISkillType>(type);
    const RTSSkillInfo* entry = GetSkillInfo(skill_id);
    // A test scene may go on without an entry, since its values come from the type alone.
    // Elsewhere ValuesOf reads the entry and needs it to be there.
    if (!entry && !BattleSceneMgr::IsSimulator) {
        LogScriptMistake("no skill " + std::to_string(skill_id));
        return;
    }
    SkillValues values = BattleSceneMgr::IsSimulator ? SimulatorValues(skill_type) : ValuesOf(*entry);
    // The map is used without a test of its own here, which relies on a battle that is set up
    // having one.
    if (m_battle.IsSetUp())
        values.grid_location = m_battle.NavigateMap()->GetGridByPosition(go.GetTransform().Position());
    if (AISkillBase* skill = AISkillBase::Add(go, skill_type)) {
        skill->Init(m_battle, skill_type, std::move(values));
        skill->Begin();
    }
    if (m_battle.IsOver()) return;

    RTSBattleSoundMgr::PlaySkillSound(skill_type);
    RTSBattleSoundMgr::PlaySkillDub(skill_type);
    if (skill_type == EnumAISkillType::Signal) AnswerSignal();
}

// One kind of the troops that are called.
void BattleSkills::AnswerSignal() const {
    std::vector<EnumAICharacterType> kinds;
    for (const auto& troop : m_battle.targets.m_attacker_troop_list)
        if (troop && !troop->IsDead() &&
            std::find(kinds.begin(), kinds.end(), troop->GetCharacterType()) == kinds.end())
            kinds.push_back(troop->GetCharacterType());
    if (!kinds.empty())
        RTSBattleSoundMgr::PlaySignalSkillDub(
            kinds[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(kinds.size())))]);
}

// Effects are named by the skill's type, not its id: type 3 asks for rtsbattle/skill_3. Two skills
// of one type ask for it twice. The names of the fixed effects are added whatever skills were
// brought.
void BattleSkills::PreloadAssets() const {
    std::vector<std::string> effects;
    for (const RTSSkillInfo& skill : m_skill_info_list)
        effects.push_back("skill_" + std::to_string(skill.m_type));
    for (const char* name :
         {"lay_troop_effect", "explode_building_0", "explode_building_1", "explode_building_2"})
        effects.emplace_back(name);
    for (const std::string& effect : effects)
        ResMgr::PreLoadEffectAsync("rtsbattle/" + effect, {}, {});
}

}  // namespace game
