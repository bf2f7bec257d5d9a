/*
 * Gives the tests of the field a ground to stand on and a simple unit to put there. FieldTest
 * registers the types, builds a path graph with a map above it, and places StandingUnits, whose
 * plain fields answer the questions that maps and attack points ask. A unit shares the map and
 * owns the manager of the slots around itself, while held points to a slot of somebody else's
 * manager.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "battle/describe_battle.h"
#include "battle/field/astar_map.h"
#include "battle/field/attack_point.h"
#include "battle/field/field_unit.h"
#include "engine_test.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "platform/paths/paths.h"

namespace game {

// Somebody who stands on the field, with as much of a unit as the ground asks for.
class StandingUnit : public FieldUnit {
  public:
    EnumAICharacterType type = EnumAICharacterType::Solider;
    EnumAICharacterState state = EnumAICharacterState::Idle;
    int width = 1, height = 1, range = 1;
    int32_t mask = 1;
    // Has to be set before IsWalkable is called, which uses it unchecked. NewUnit does that.
    std::shared_ptr<AStarMap> map;
    std::unique_ptr<AttackPointMgr> points = std::make_unique<AttackPointMgr>();
    // Not owned: the slot belongs to the target's manager. Null means that nothing is held.
    AttackPoint* held = nullptr;

    EnumAICharacterType GetCharacterType() const override { return type; }
    EnumAICharacterState GetCurState() const override { return state; }
    int GetWidth() const override { return width; }
    int GetHeight() const override { return height; }
    AStarMap* GetAStarMap() const override { return map.get(); }
    bool IsWalkable(const Grid* cell) const override { return map->IsWalkable(cell, mask); }
    int32_t GetTagMask() const override { return mask; }
    int GetAttackRange() const override { return range; }
    float GetAttackPointSparse() const override { return 1; }
    // Gives back the slot and the reservation that was made for it. The reservation is released
    // under the current range, so range must not change while a slot is held. held is cleared
    // last, because the manager is reached through it.
    void FreeAttackPoint() override {
        if (!held) return;
        held->SetOccupied(nullptr);
        held->Mgr->ReleaseAttackPoint(range);
        held = nullptr;
    }
    bool IsNeedReGenerateAttackPoint(int ring) const override {
        // The length is squared, so the limit is a move of half a unit: 0.4 gives 0.16 and keeps
        // the ring, 0.6 gives 0.36 and asks for a new one.
        return (points->GetLastGenPointPos(ring) - GetTransform().Position()).SquaredLength() > 0.25f;
    }
};
inline void Describe(engine::Class<StandingUnit>& c) {
    c.Base<engine::Component>();
}

class FieldTest : public EngineTest {
  protected:
    // The types are described before a test can add one of these components to an object.
    FieldTest() {
        engine::DescribePaths();
        DescribeBattleField();
        engine::DescribeAll<StandingUnit>();
    }

    // A field over a graph of that size, with these rows of it blocked ('#').
    std::shared_ptr<AStarMap> NewField(int graph_size = 100, std::vector<std::string> rows = {}) {
        engine::SceneObject* ground = engine::SceneObject::Create("ground");
        // The ground is switched off until size, rows and place of the graph are set, so the
        // source never runs half configured.
        ground->SetActive(false);
        auto* source = ground->Add<engine::GridGraphSource>();
        source->width = source->depth = graph_size;
        source->nodeSize = AStarMap::GridUnit;
        source->rows = std::move(rows);
        // Centres the graph on the 100 cells, in whole cells so that nodes and cells stay aligned.
        // A size of 103 moves it back by 1 cell, a size of 60 forward by 20.
        const float aside = static_cast<float>((graph_size - 100) / 2) * -AStarMap::GridUnit;
        ground->GetTransform().SetPosition({aside, 0, aside});
        ground->SetActive(true);
        auto map = std::make_shared<AStarMap>();
        // The result is not looked at: a graph that is too small still yields a map, which some
        // tests want.
        map->Init(AStarMap::NewGridArray(), 0, 0);
        return map;
    }
    // In the middle of a cell, or cells off it.
    StandingUnit& NewUnit(const std::shared_ptr<AStarMap>& map, float x, float z) {
        auto* unit = engine::SceneObject::Create("unit")->Add<StandingUnit>();
        unit->map = map;
        unit->points->SetAttachedAI(unit);
        // Cells count from 1, so cell 50 spans 49 to 50 units of the grid and its middle is at
        // 49.5.
        unit->GetTransform().SetPosition(engine::Vector3(x - 0.5f, 0, z - 0.5f) * AStarMap::GridUnit);
        return *unit;
    }
};

}  // namespace game
