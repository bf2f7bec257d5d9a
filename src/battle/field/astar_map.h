#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/engine/math.h"

namespace engine {
class GridGraph;
}

namespace game {

// One cell of the battle field. Top is the side of smaller z, right the side of smaller x.
class Grid {
  public:
    Grid(int32_t id, int32_t column, int32_t row, engine::Vector3 center)
        : grid_id(id), x(column), y(row), Pos(center) {}
    static Grid New(int32_t id, int32_t column, int32_t row, engine::Vector3 center) {
        return {id, column, row, center};
    }

    int32_t grid_id;  // x * 1000 + y
    int32_t x;        // column, along the world's x, from 1
    int32_t y;        // row, along the world's z, from 1
    bool IsObstacle = false;
    bool IsOilDrum = false;  // the obstacle lets tanks through
    engine::Vector3 Pos;     // of the centre
    bool IsDirty = false;    // its node doesn't know its state yet

    void SetIsBuildingRuin(bool ruin) { m_is_building_ruin = ruin; }
    bool IsBuildingRuin() const { return m_is_building_ruin; }

    engine::Vector3 GetTopRightPosition() const { return Corner(-1, -1); }
    engine::Vector3 GetTopLeftPosition() const { return Corner(1, -1); }
    engine::Vector3 GetBottomLeftPosition() const { return Corner(1, 1); }
    engine::Vector3 GetBottomRightPosition() const { return Corner(-1, 1); }

  private:
    engine::Vector3 Corner(float x_side, float z_side) const;

    bool m_is_building_ruin = false;
};

// The field of one battle: its cells, and the node of the path-finding graph below each. Units and the
// controller share it; pointers to cells last as long as the field.
class AStarMap {
  public:
    static constexpr int WalkableTag = 0;
    static constexpr int UnWalkableTag = 1;
    static constexpr int OilDrumTag = 2;
    static constexpr float GridUnit = 0.99200004f;  // exactly the float 0x3F7DF3B7
    static constexpr int Width = 100;
    static constexpr int Height = 100;
    static constexpr int SoliderGridGraphId = 0;
    static constexpr int TankGridGraphId = 1;
    static constexpr int PlaneGridGraphId = 2;
    static inline const engine::Vector3 Origin;

    // Cell (x, y) at (x - 1) * Height + (y - 1).
    using GridArray = std::vector<Grid>;
    static GridArray NewGridArray();

    AStarMap() = default;
    AStarMap(const AStarMap&) = delete;
    AStarMap& operator=(const AStarMap&) = delete;

    // Takes the cells over and ties them to the graph of that number, which the map's template has brought.
    // False, with an error logged, when it is missing or smaller than the field: then no unit can walk.
    bool Init(GridArray cells, int graph_index, int erode);
    // The same in two steps, since the graph exists only once the map's object is active.
    bool SetCells(GridArray cells);
    bool TieToGraph(int graph_index, int erode);

    // Tells the graph about changed cells before its next search.
    void UpdateAStarPath();
    // The cells stop being obstacles.
    void SetGridWalkable(const std::vector<Grid*>& cells);

    int32_t GetGridGraphId() const { return m_grid_graph_id; }
    int32_t OffsetWidth() const;
    int32_t OffsetDepth() const;

    // Whether a unit with that mask of tags may stand there. False for no cell.
    bool IsWalkable(const Grid* cell, int32_t tag_mask) const;
    Grid* GetGrid(int x, int y) const;  // none off the field
    Grid* GetGridByPosition(engine::Vector3 position) const;
    engine::Vector3 GetPositionByGrid(const Grid& cell) const { return cell.Pos; }

  private:
    struct Field {
        GridArray cells;
        std::shared_ptr<engine::GridGraph> graph;
        bool update_waits = false;
    };
    int NodeOf(const Grid& cell) const { return NodeOf(*m_field, cell); }
    static int NodeOf(const Field& field, const Grid& cell);  // -1 when there is none
    static void Retag(Field& field);

    // Shared with the update that waits for its turn.
    std::shared_ptr<Field> m_field = std::make_shared<Field>();
    int32_t m_grid_graph_id = 0;
};

}  // namespace game
