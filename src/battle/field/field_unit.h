#pragma once

#include <vector>

#include "battle/units/unit_kinds.h"
#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace game {

class AStarMap;
class Grid;

// The rectangle of cells that a unit covers, around its position.
struct Footprint {
    engine::Vector3 center;
    int width = 1;   // cells along x
    int height = 1;  // along z

    engine::Vector3 TopRightPosition() const { return Corner(-1, -1); }
    engine::Vector3 TopLeftPosition() const { return Corner(1, -1); }
    engine::Vector3 BottomLeftPosition() const { return Corner(1, 1); }
    engine::Vector3 BottomRightPosition() const { return Corner(-1, 1); }

    // The cells in the corners; none off the field.
    Grid* TopRightGrid(const AStarMap* map) const { return CornerGrid(map, -1, -1); }
    Grid* TopLeftGrid(const AStarMap* map) const { return CornerGrid(map, 1, -1); }
    Grid* BottomLeftGrid(const AStarMap* map) const { return CornerGrid(map, 1, 1); }
    Grid* BottomRightGrid(const AStarMap* map) const { return CornerGrid(map, -1, 1); }

    // Round the border from the top-right cell: down, left, up and back. With none where it leaves the field.
    std::vector<Grid*> OuterGridList(const AStarMap* map) const;

  private:
    engine::Vector3 Corner(float x_side, float z_side) const;
    Grid* CornerGrid(const AStarMap* map, float x_side, float z_side) const;
};

// What the ground asks of those who stand on it. AICharacterBase is one.
class FieldUnit : public engine::Component {
  public:
    static inline const engine::Vector3 InvalidPos{1000, 1000, 1000};  // stands for no position

    virtual EnumAICharacterType GetCharacterType() const = 0;
    virtual EnumAICharacterState GetCurState() const = 0;
    virtual int GetWidth() const = 0;   // cells of its footprint along x
    virtual int GetHeight() const = 0;  // along z
    Footprint GetFootprint() const;
    virtual AStarMap* GetAStarMap() const = 0;
    virtual bool IsWalkable(const Grid* cell) const = 0;
    // Units with the same one may stand on the same cells.
    virtual int32_t GetTagMask() const = 0;

    virtual int GetAttackRange() const = 0;          // cells
    virtual float GetAttackPointSparse() const = 0;  // cells from one slot to the next
    virtual void FreeAttackPoint() = 0;              // gives back the slot it holds
    // Whether its ring for that range was never laid out, or elsewhere.
    virtual bool IsNeedReGenerateAttackPoint(int range) const = 0;
};

}  // namespace game
