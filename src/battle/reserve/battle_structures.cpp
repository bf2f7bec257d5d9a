/*
 * Turns scene objects into the structures of a battle and works out where troops land and line up.
 * InitBuildingAI reads a table row, has AddStructure attach the fitting component, fills in its
 * values and enters it in the list of defending buildings. DivideBuilding sorts that list into one
 * list per class, so it has to run after the structures are set up. LoadShakeCurves fetches the
 * two curves that AddStructure passes to bushes.
 */
#include "battle/reserve/battle_structures.h"

#include "battle/control/battle.h"
#include "battle/control/battle_brief.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/control/battle_units.h"
#include "battle/control/structure_values.h"
#include "battle/data/rts_battle_config.h"
#include "battle/field/astar_map.h"
#include "battle/field/battle_util.h"
#include "core/logs/debuger.h"
#include "platform/engine/scene.h"
#include "platform/system/random.h"
#include "platform/toolkit/ui_tweener.h"
#include "resources/res_mgr.h"
#include "ui/api/zrui.h"

namespace game {

using engine::SceneObject;
using engine::Vector3;

void BattleStructures::InitBuildingAI(SceneObject& go, int building_id,
                                      const RTSBattleBuilding& building_info) {
    const auto* row = RTSBattleGameData::GetBuildingRPGById(building_id);
    // An id without a row is logged and the object stays without a component. A type that
    // AddStructure doesn't know also ends the set-up, but without a message.
    if (!row) {
        Debuger::LogError("no structure " + std::to_string(building_id) + " in the tables");
        return;
    }
    // The figures are known by position alone, so a new order in the tables has to be followed in
    // each call of a and a3.
    const auto a = [row](int position) { return RTSBattleGameData::At(row->a(), position); };
    const auto a3 = [row](int position) { return RTSBattleGameData::At(row->b().a3(), position); };
    const EnumAICharacterType type = BattleUtil::GetAICharacterTypeByBuildingType(a(0));
    AICharacterBase* unit = AddStructure(go, type, building_id, a(0) == 4, a(11) == 1);
    if (!unit) return;

    const StructureValues at_level(*row, building_info, m_battle.Brief().FloorLevel());
    // The tables hold fractions as whole ten-thousandths: 15000 becomes 1.5.
    const auto part = [](int value) { return static_cast<float>(value) / 10000; };
    const bool is_tower = type == EnumAICharacterType::Tower;
    unit->SetBattle(&m_battle);
    unit->SetAStarMap(m_battle.NavigateMap());
    unit->SetCharacterType(type);
    unit->SetID(m_battle.Scene().GetAssignedID());
    // Only towers get a flight time, looked up by the building id, which doubles as the
    // EnumAIBuildingType. Levels count from 1 and the reductions from 0, hence the level - 1.
    unit->values = {
        .level = at_level.level,
        .max_hp = at_level.max_hp,
        .attack = at_level.attack,
        .defence = at_level.defence,
        .bonus = a(5),
        .attack_interval = part(a3(0)),
        .attack_continue_times = a3(5),
        .attack_continue_interval = part(a3(4)),
        .attack_fly_time =
            is_tower ? m_battle.Config().GetTowerBulletFlyTime(static_cast<EnumAIBuildingType>(building_id))
                     : 0,
        .attack_range = at_level.attack_range,
        .damage_type = static_cast<EnumDamageType>(a3(2)),
        .scope_damage_range = a3(3),
        .troop_counter = {row->b().counter().begin(), row->b().counter().end()},
        .width = a(3),
        .height = a(4),
        .onattack_type = static_cast<EnumOnattackType>(a(8)),
        .explode_type = a(9),
        .hitted_point_range = a(12),
        .skill_damage_reduction = part(RTSBattleGameData::At(row->b().dem_r(), at_level.level - 1)),
        .can_be_attacked_target = a(6) == 1,
    };
    // Unit 12 on an object called "Tower" becomes "[12]Tower", which tells equal structures apart.
    go.name = "[" + std::to_string(unit->GetID()) + "]" + go.name;
    unit->GameBuildingId = building_id;
    // Comes after the values, because Init works with them: a tower derives its search range from
    // attack_range.
    unit->Init();
    m_battle.targets.m_defend_building_list.push_back(unit);
}

AICharacterBase* BattleStructures::AddStructure(SceneObject& go, EnumAICharacterType type, int building_id,
                                                bool is_main_base, bool shoots_in_curves) const {
    const auto kind = static_cast<EnumAIBuildingType>(building_id);
    switch (type) {
        case EnumAICharacterType::Tower: {
            auto* tower = go.Add<AICharacterTower>();
            // Set before Init runs, as the tower's Init picks its movable parts by this type.
            tower->SetTowerType(kind);
            tower->BulletNeedCurve = shoots_in_curves;
            return tower;
        }
        case EnumAICharacterType::Building: {
            auto* building = go.Add<AICharacterBuilding>();
            building->BuildingType = kind;
            building->IsMainBase = is_main_base;
            return building;
        }
        case EnumAICharacterType::Wall:
            ZRUI::SetLayer(BattleSceneMgr::WallLayer, &go.GetTransform());
            return go.Add<AICharacterWall>();
        case EnumAICharacterType::OilDrum:
            return go.Add<AICharacterOilDrum>();
        case EnumAICharacterType::Bush: {
            auto* bush = go.Add<AICharacterBush>();
            bush->SetType(kind);
            bush->SetCurve(m_tree_shake_vector, m_tree_shake_uspeed);
            return bush;
        }
        case EnumAICharacterType::LandMine:
            return go.Add<AICharacterLandMine>();
        default:
            return nullptr;
    }
}

void BattleStructures::DivideBuilding() const {
    BattleTargets& field = m_battle.targets;
    const auto add_to = []<class Unit>(UnitList<Unit>& list, AICharacterBase* unit) {
        // The class decides, not the character type, so one pass over the units can try every
        // list, and those that don't fit stay unchanged.
        if (auto* fitting = dynamic_cast<Unit*>(unit)) list.push_back(fitting);
    };
    for (const auto& unit : field.m_defend_building_list) {
        add_to(field.m_defender_tower_list, unit.Get());
        add_to(field.m_defender_building_list, unit.Get());
        add_to(field.m_defender_wall_list, unit.Get());
        add_to(field.m_defender_oildrum_list, unit.Get());
        add_to(field.m_defender_bush_list, unit.Get());
        add_to(field.m_defender_landmine_list, unit.Get());
        const auto* building = dynamic_cast<AICharacterBuilding*>(unit.Get());
        // If several buildings are marked as main base, the last one in the list stays.
        if (building && building->IsMainBase) field.m_main_base_building = unit;
    }
}

// The two loads differ only in the effect and in the member that receives the curve, which is
// passed as a pointer to member.
void BattleStructures::LoadShakeCurves() {
    LoadShakeCurve("RTSBattle/curve_shake_vector", &BattleStructures::m_tree_shake_vector);
    LoadShakeCurve("RTSBattle/curve_shake_uspeed", &BattleStructures::m_tree_shake_uspeed);
}

// The effect carries the curve on a position tween. Only the curve is kept.
void BattleStructures::LoadShakeCurve(const char* effect, engine::AnimationCurve BattleStructures::*curve) {
    ResMgr::SetWhiteList(POOL_TYPE::Effect, effect, true);
    ResMgr::LoadEffect(
        effect,
        [battle = engine::Ref<Battle>(&m_battle), curve](const engine::Value&, engine::Transform* loaded) {
            auto* tweener = loaded->Owner().Get<engine::UITweenPosition>();
            // Written through a Ref to the battle, which may be gone by the time the effect is
            // loaded.
            if (battle && tweener) battle->structures.*curve = tweener->curve;
            // Runs in any case, also when there was no tween to take a curve from.
            engine::Scene::Destroy(&loaded->Owner());
        },
        {}, &m_battle.Owner());
}

// Far away, on the side that looks away from the field's origin.
Vector3 BattleStructures::GetLandingPoint(Vector3 meeting_point, EnumAICharacterType type) {
    const bool flies = type == EnumAICharacterType::Plane;
    const int distance = flies ? engine::Random::Range(60, 90) : engine::Random::Range(30, 60);
    // The way below points to the origin, so a turn of 90 to 270 degrees leads away from it or at
    // most sideways. With the origin at x 0, a meeting point at x 10 and a distance of 40, a turn
    // of 180 degrees gives x 50.
    const float angle = engine::Random::Range(90.0f, 270.0f);
    const Vector3 way = (AStarMap::Origin - meeting_point).Normalized() * static_cast<float>(distance);
    return meeting_point + engine::Quaternion::AngleAxis(angle, Vector3::Up()) * way;
}

// Fills rows from the clicked place to the right and adds further rows behind. With 3 columns,
// unit 0 stands on the click, units 1 and 2 beside it, and unit 3 one step behind unit 0. A sparse
// of 2 makes each step two grid units. Heights are dropped, and a troop_num of 0 gives an empty
// list.
std::vector<Vector3> BattleStructures::GetSendTroopPosList(Vector3 click_pos, Vector3 dir, int troop_num,
                                                           int sparse, int column) {
    const Vector3 ahead = Vector3(dir.x, 0, dir.z).Normalized();
    const Vector3 right = Vector3::Cross(Vector3::Up(), ahead);
    const float step = static_cast<float>(sparse) * AStarMap::GridUnit;
    // Keeps the remainder and the division below from dividing by zero; 0 columns become a single
    // file.
    column = std::max(column, 1);
    std::vector<Vector3> positions;
    for (int i = 0; i < troop_num; ++i)
        positions.push_back(Vector3(click_pos.x, 0, click_pos.z) +
                            right * (static_cast<float>(i % column) * step) -
                            ahead * (static_cast<float>(i / column) * step));
    return positions;
}

}  // namespace game
