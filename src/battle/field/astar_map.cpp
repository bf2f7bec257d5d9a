/*
 * Keeps the cells of a battle field and passes their state on to a path-finding graph as node
 * tags. Whoever changes a cell marks it dirty and asks for an update; the update waits as a work
 * item, and Retag then writes the tags of the dirty cells in one go. SetCells has to come before
 * TieToGraph, because it starts a new field that has no graph yet. The graph may be larger than
 * the field, which then lies in its middle.
 */
#include "battle/field/astar_map.h"

#include <utility>

#include "battle/data/rts_battle_util.h"
#include "core/logs/debuger.h"
#include "platform/paths/grid_graph.h"
#include "platform/paths/paths.h"

namespace game {

using engine::GridGraph;
using engine::Vector3;

Vector3 Grid::Corner(float x_side, float z_side) const {
    constexpr float kHalf = AStarMap::GridUnit / 2;
    return Pos + Vector3(x_side * kHalf, 0, z_side * kHalf);
}

AStarMap::GridArray AStarMap::NewGridArray() {
    GridArray cells;
    cells.reserve(size_t{Width} * Height);
    for (int x = 1; x <= Width; ++x) {
        for (int y = 1; y <= Height; ++y) {
            int id = RTSBattleUtil::Coord2Id(x, y);
            cells.push_back(Grid::New(id, x, y, RTSBattleUtil::GetPosition(id)));
        }
    }
    return cells;
}

bool AStarMap::Init(GridArray cells, int graph_index, int erode) {
    return SetCells(std::move(cells)) && TieToGraph(graph_index, erode);
}

bool AStarMap::SetCells(GridArray cells) {
    if (cells.size() != size_t{Width} * Height) {
        Debuger::LogError("a battle field needs all its cells");
        return false;
    }
    m_field = std::make_shared<Field>();
    m_field->cells = std::move(cells);
    // A new field's graph has seen none of these cells, so the first update has to tag them all.
    for (Grid& cell : m_field->cells)
        cell.IsDirty = true;
    return true;
}

bool AStarMap::TieToGraph(int graph_index, int erode) {
    m_grid_graph_id = graph_index;
    std::shared_ptr<GridGraph> graph = engine::Paths::Graph(graph_index);
    if (!graph || graph->Width() < Width || graph->Depth() < Height) {
        Debuger::LogError("the map brings no graph for the battle field: no unit can walk");
        return false;
    }
    m_field->graph = std::move(graph);
    m_field->graph->SetErosion(erode);
    UpdateAStarPath();
    return true;
}

void AStarMap::UpdateAStarPath() {
    // One waiting item is enough: Retag goes through all cells and picks up whatever was marked
    // dirty in the meantime.
    if (m_field->update_waits) return;
    m_field->update_waits = true;
    // Held weakly, so that an update still waiting when the field is replaced or gone does
    // nothing.
    engine::Paths::AddWorkItem([field = std::weak_ptr(m_field)] {
        if (std::shared_ptr<Field> living = field.lock()) Retag(*living);
        return true;
    });
}

void AStarMap::Retag(Field& field) {
    field.update_waits = false;
    for (Grid& cell : field.cells) {
        if (!cell.IsDirty) continue;
        cell.IsDirty = false;
        int tag = !cell.IsObstacle ? WalkableTag : cell.IsOilDrum ? OilDrumTag : UnWalkableTag;
        if (int node = NodeOf(field, cell); node >= 0) field.graph->SetTag(node, tag);
    }
}

void AStarMap::SetGridWalkable(const std::vector<Grid*>& cells) {
    for (const Grid* listed : cells) {
        // The listed cell serves for its coordinates alone; the change goes to this map's own cell
        // there.
        Grid* cell = listed ? GetGrid(listed->x, listed->y) : nullptr;
        if (!cell) continue;
        cell->IsObstacle = false;
        cell->IsDirty = true;
    }
    UpdateAStarPath();
}

int32_t AStarMap::OffsetWidth() const {
    return m_field->graph ? (m_field->graph->Width() - Width) / 2 : 0;
}

int32_t AStarMap::OffsetDepth() const {
    return m_field->graph ? (m_field->graph->Depth() - Height) / 2 : 0;
}

int AStarMap::NodeOf(const Field& field, const Grid& cell) {
    if (!field.graph) return -1;
    // Cells count from 1, nodes from 0. In a graph 120 wide the margin is (120 - 100) / 2 = 10, so
    // column 1 lies on node column 10 and column 100 on 109.
    int x = cell.x - 1 + (field.graph->Width() - Width) / 2;
    int z = cell.y - 1 + (field.graph->Depth() - Height) / 2;
    return field.graph->Contains(x, z) ? field.graph->IndexOf(x, z) : -1;
}

bool AStarMap::IsWalkable(const Grid* cell, int32_t tag_mask) const {
    int node = cell ? NodeOf(*m_field, *cell) : -1;
    return node >= 0 && m_field->graph->MayEnter(node, static_cast<uint32_t>(tag_mask));
}

Grid* AStarMap::GetGrid(int x, int y) const {
    if (x <= 0 || y <= 0 || x > Width || y > Height || m_field->cells.empty()) return nullptr;
    // Has to match the order in which NewGridArray fills the cells, column by column: (2, 3) is at
    // 1 * 100 + 2 = 102.
    return &m_field->cells[static_cast<size_t>((x - 1) * Height + y - 1)];
}

Grid* AStarMap::GetGridByPosition(Vector3 position) const {
    int id = RTSBattleUtil::GetPositionId(position);
    // An id of 12034 splits into column 12 and row 34; an id of 0 gives column 0 and so no cell.
    return GetGrid(id / 1000, id % 1000);
}

}  // namespace game
