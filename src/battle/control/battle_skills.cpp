#include <algorithm>

#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/control/command.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"
#include "battle/show/battle_notices.h"
#include "battle/show/rts_battle_sound_mgr.h"
#include "battle/skills/ai_skill.h"
#include "battle/units/points.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene.h"
#include "platform/system/random.h"

// Command points, and the skills that they buy.
namespace game {

using engine::SceneObject;
using engine::Table;
using engine::Vector3;

namespace {

float Interval(int frequency) {
    return frequency >= 1 ? 1 / static_cast<float>(frequency) : 0;
}

SkillValues ValuesOf(const RTSSkillInfo& skill) {
    SkillValues values;
    values.range = skill.range;
    values.duration = static_cast<float>(skill.m_duration);
    values.rate = Interval(skill.frequency);
    for (int counter : skill.m_counter)
        values.coefficients.push_back(static_cast<float>(counter) / 10000);
    values.value = skill.value;
    values.scale = static_cast<float>(skill.effect_scale) / 10000;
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

RTSSkillInfo* BattleSceneMgr::GetSkillInfo(int skill_id) {
    const auto found = std::find_if(m_skill_info_list.begin(), m_skill_info_list.end(),
                                    [&](const RTSSkillInfo& skill) { return skill.m_id == skill_id; });
    return found == m_skill_info_list.end() ? nullptr : &*found;
}

void BattleSceneMgr::action_skill_clicked(const Table& message) {
    Obey("action_skill_clicked", message, [&](const JSONObject& json) {
        const int skill_id = json["skill_id"].AsInt();
        const RTSSkillInfo* skill = GetSkillInfo(skill_id);
        if (!skill) throw engine::ArgumentError("no skill " + std::to_string(skill_id));
        m_select_skill_id = skill_id;
        const int battle = m_battle_number;
        if (!AISkillBase::IsSkillReleaseNeedClickGround(static_cast<EnumAISkillType>(skill->m_type)))
            ReleaseSkill({});
        if (StillIn(battle)) SetSceneState(EnumSceneState::Normal);
    });
}

void BattleSceneMgr::ReleaseSkill(Vector3 click_position) {
    RTSSkillInfo* skill = GetSkillInfo(m_select_skill_id);
    engine::Transform* root = GetTransform().Find("battle_root/skill_root");
    if (!skill || !root) return;
    if (skill->m_command_point_list.empty()) {
        engine::Log::Error("skill " + std::to_string(skill->m_id) + " has no price");
        return;
    }
    const int price = skill->GetCostCommandPoint(skill->m_used_time + 1);
    if (m_command_point < price) return;
    const int skill_id = skill->m_id;
    const int type = skill->m_type;
    const auto skill_type = static_cast<EnumAISkillType>(type);
    // Off the field most skills would do nothing, so no points are taken for them.
    const bool needs_cell =
        AISkillBase::IsSkillReleaseNeedClickGround(skill_type) && skill_type != EnumAISkillType::Missle;
    if (needs_cell &&
        (!m_solider_astar_map || !m_solider_astar_map->GetGridByPosition(root->PointToWorld(click_position))))
        return;

    ++skill->m_used_time;
    m_command_point = AddPoints(m_command_point, -int64_t{price});
    if (AISkillBase::IsSkillReleaseNeedClickGround(skill_type))
        ShowClickCircle("click_circle_green", click_position);
    SceneObject* go = SceneObject::Create("[" + std::to_string(type) + "]skill", root);
    go->GetTransform().SetLocalPosition(click_position);

    const int battle = m_battle_number;
    InitSkill(*go, type, skill_id);
    if (!StillIn(battle)) return;
    BattleUtil::NotifyConfirmSkill(skill_id);
    if (!StillIn(battle)) return;
    StartBySending();
    ConfirmEnter();
}

void BattleSceneMgr::StartBySending() {
    if (m_has_send_troop_or_skill) return;
    m_has_send_troop_or_skill = true;
    SetBattleState(EnumBattleState::Start);
}

void BattleSceneMgr::InitSkill(SceneObject& go, int type, int skill_id) {
    const auto skill_type = static_cast<EnumAISkillType>(type);
    const RTSSkillInfo* entry = GetSkillInfo(skill_id);
    if (!entry && !IsSimulator) {
        engine::Log::Error("no skill " + std::to_string(skill_id));
        return;
    }
    SkillValues values = IsSimulator ? SimulatorValues(skill_type) : ValuesOf(*entry);
    if (m_solider_astar_map)
        values.grid_location = m_solider_astar_map->GetGridByPosition(go.GetTransform().Position());
    const int battle = m_battle_number;
    if (AISkillBase* skill = AISkillBase::Add(go, skill_type)) {
        skill->Init(*this, skill_type, std::move(values));
        skill->Begin();
    }
    if (!StillIn(battle)) return;

    RTSBattleSoundMgr::PlaySkillSound(skill_type);
    RTSBattleSoundMgr::PlaySkillDub(skill_type);
    if (skill_type != EnumAISkillType::Signal) return;
    std::vector<EnumAICharacterType> kinds;
    for (const auto& troop : m_attacker_troop_list)
        if (troop && !troop->IsDead() &&
            std::find(kinds.begin(), kinds.end(), troop->GetCharacterType()) == kinds.end())
            kinds.push_back(troop->GetCharacterType());
    if (!kinds.empty())
        RTSBattleSoundMgr::PlaySignalSkillDub(
            kinds[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(kinds.size())))]);
}

void BattleSceneMgr::AddCommandPoint(int command, SceneObject& go) {
    if (!m_camera) return;
    BattleUtil::NotifyAddCommandPoint(command, m_camera->WorldToScreen(go.GetTransform().Position()),
                                      BattleConfig->command_num_fly_time);
}

void BattleSceneMgr::action_add_command_num(const Table& message) {
    Obey("action_add_command_num", message, [&](const JSONObject& json) {
        m_command_point = AddPoints(m_command_point, json["m_num"].AsInt());
    });
}

}  // namespace game
