/*
 * Holds the city's grid and sends figures over it in answer to messages. InitBasicGridInfo builds
 * the path finder and the table from ids to cells, and UpdateGridInfo then opens or closes cells
 * in the path finder alone. The create messages put a figure on its start cell and hand it a path,
 * and NpcRestart supplies the next one when the figure asks. The grid must come first: until then
 * updates are ignored, and path searches throw.
 */
#include "world/walks/npc_mgr.h"

#include "core/json/json.h"
#include "platform/engine/record.h"
#include "platform/engine/scene.h"
#include "platform/system/random.h"
#include "world/walks/npc_ctl.h"

namespace game {
namespace {

// Checked before the cells are allocated, since their number is the square of the side: 2048 gives
// 4194304.
constexpr int kMostCellsOnASide = 2048;

template <class Record>
Record ReadRecord(const engine::Table& param) {
    return engine::FromJson<Record>(param.Get<std::string>("str"));
}

}  // namespace

void NpcMgr::AddListener() {
    m_actions.Listen({{"MainCityNpc:action_init_grid_basic_info", {this, &NpcMgr::InitBasicGridInfo}},
                      {"MainCityNpc:action_update_grid_info", {this, &NpcMgr::UpdateGridInfo}},
                      {"MainCityNpc:action_soldier_train_end", {this, &NpcMgr::CreateNpcMoveToTarget}},
                      {"MainCityNpc:action_add_random_npc", {this, &NpcMgr::CreateRandomNpcMoveToTarget}},
                      {"MainCityNpc:action_remove_npc", {this, &NpcMgr::RemoveNpcCtl}},
                      {"MainCityNpc:action_npc_restart", {this, &NpcMgr::NpcRestart}}});
}

void NpcMgr::InitBasicGridInfo(const Table& param) {
    const auto info = ReadRecord<BasicNpcGridInfo>(param);
    if (info.size < 1 || info.size > kMostCellsOnASide)
        throw engine::ArgumentError("a grid of size " + std::to_string(info.size));
    const auto side = static_cast<size_t>(info.size);
    // A cell that the message leaves out stays empty here, and the SpatialAStar constructor throws
    // for it.
    std::vector<std::optional<PathBlockNode>> cells(side * side);
    std::unordered_map<int, SceneGrid> dict;
    for (const SceneGrid& cell : info.grid_id_2_coord_list) {
        if (cell.x < 0 || cell.x >= info.size || cell.y < 0 || cell.y >= info.size)
            throw engine::OutOfRangeError("cell " + std::to_string(cell.grid_id) + " lies beside the grid");
        if (!dict.emplace(cell.grid_id, cell).second)
            throw engine::ArgumentError("cell " + std::to_string(cell.grid_id) + " comes twice");
        // Column by column, as SpatialAStar reads them: with a side of 10, cell (2, 3) goes to
        // index 23.
        cells[static_cast<size_t>(cell.x) * side + static_cast<size_t>(cell.y)] =
            cell.Cell(cell.can_walk != 0);
    }
    // The members change only after every check has passed, so a bad message leaves the former
    // grid in use.
    m_path_finders = std::make_unique<SpatialAStar>(info.size, info.size, cells);
    grid_info_dict = std::move(dict);
}

void NpcMgr::UpdateGridInfo(const Table& param) {
    if (!m_path_finders) return;
    for (const UserGrid& change : ReadRecord<UserNpcGridInfo>(param).grid_id_list) {
        // Ids that the grid doesn't know are skipped. The can_walk in the table keeps its first
        // value, so ask the path finder whether a cell is open now.
        const auto cell = grid_info_dict.find(change.id);
        if (cell != grid_info_dict.end())
            m_path_finders->ChangeNodeProperty(cell->second.x, cell->second.y,
                                               cell->second.Cell(change.status != 0));
    }
}

void NpcMgr::CreateNpcMoveToTarget(const Table& param) {
    const JSONObject json(param.Get<std::string>("str"));
    LoadNpcCallBack({json["ori_id"].AsInt(), json["target_id"].AsInt(), json["speed"].AsFloat()},
                    param.Get<engine::Transform*>("trans"));
}

void NpcMgr::CreateRandomNpcMoveToTarget(const Table& param) {
    const JSONObject json(param.Get<std::string>("str"));
    Walk walk{json["ori_id"].AsInt(), 0, json["speed"].AsFloat()};
    // Without a target the figure roams: it gets a random one now and asks for another at the end
    // of each path.
    walk.restart = !json.HasField("target_id");
    walk.ignore_diagonal = json.GetLong("ignore_diagonal") == 1;
    if (walk.restart) {
        const SceneGrid* target = FindWalkablePoint();
        // With every cell closed, the figure stands at its start until one opens.
        walk.target_id = target ? target->grid_id : walk.ori_id;
    } else {
        walk.target_id = json["target_id"].AsInt();
    }
    LoadNpcCallBack(walk, param.Get<engine::Transform*>("trans"));
}

void NpcMgr::LoadNpcCallBack(const Walk& walk, engine::Transform* trans) const {
    // Both ids are looked up before the figure is touched, so an unknown id throws and leaves it
    // where it was.
    const SceneGrid &start = CellOf(walk.ori_id), &end = CellOf(walk.target_id);
    if (!trans) throw engine::ArgumentError("no figure to send");
    auto* figure = trans->Owner().GetOrAdd<NpcCtl>();
    // The path begins with the start cell itself, so once the figure stands there its first step
    // has no length.
    figure->PutAt(start.Cell(true));
    figure->WalkToTarget(
        GenerateWalkPath({static_cast<float>(start.x), static_cast<float>(start.y)},
                         {static_cast<float>(end.x), static_cast<float>(end.y)}, walk.ignore_diagonal),
        walk.speed, walk.restart, walk.ignore_diagonal);
}

void NpcMgr::NpcRestart(const Table& param) {
    auto* trans = param.Get<engine::Transform*>("trans");
    auto* figure = trans ? trans->Owner().Get<NpcCtl>() : nullptr;
    if (!figure) return;
    // Contains has to be asked before TargetWalkable, which throws for a cell outside the grid.
    int x = param.Get<int>("x"), y = param.Get<int>("y");
    // Its cell is closed or gone, or no way leads out of it.
    if (!Grid().Contains(x, y) || !Grid().TargetWalkable(x, y) || figure->IsStuck()) {
        const SceneGrid* other = FindWalkablePoint();
        // The empty path counts as a vain restart, and the figure asks again after its pause.
        if (!other) return figure->Restart({});
        x = other->x;
        y = other->y;
        // The figure is set down on the other cell without walking, and its new path starts from
        // there.
        figure->PutAt(other->Cell(true));
    }
    figure->Restart(GetRandomActivePath(x, y, param.Get<bool>("ignore_diagonal")));
}

void NpcMgr::RemoveNpcCtl(const Table& param) {
    auto* trans = param.Get<engine::Transform*>("trans");
    // At once: the figure may be sent again in this frame.
    if (trans) engine::Scene::DestroyNow(trans->Owner().Get<NpcCtl>());
}

// Gives const methods a grid they can change, because a search writes its costs and marks into the
// nodes.
SpatialAStar& NpcMgr::Grid() const {
    if (!m_path_finders) throw engine::Error(engine::ErrorKind::General, "the city has no grid yet");
    return *m_path_finders;
}

const SceneGrid& NpcMgr::CellOf(int grid_id) const {
    const auto found = grid_info_dict.find(grid_id);
    if (found == grid_info_dict.end())
        throw engine::ArgumentError("no cell has the id " + std::to_string(grid_id));
    return found->second;
}

NpcMgr::Path NpcMgr::GenerateWalkPath(engine::Vector2 start, engine::Vector2 end,
                                      bool ignore_diagonal) const {
    return Grid().Search(start, end, ignore_diagonal);
}

NpcMgr::Path NpcMgr::GetRandomActivePath(int x, int y, bool ignore_diagonal) const {
    // The target may be the very cell at (x, y). The path then has one cell, which NpcCtl counts
    // as vain.
    const SceneGrid* target = FindWalkablePoint();
    if (!target) return {};
    return GenerateWalkPath({static_cast<float>(x), static_cast<float>(y)},
                            {static_cast<float>(target->x), static_cast<float>(target->y)}, ignore_diagonal);
}

const SceneGrid* NpcMgr::FindWalkablePoint() const {
    // Open cells are gathered first, so that a single draw is enough however many are closed. The
    // price is a pass over the whole table on each call.
    std::vector<const SceneGrid*> open;
    for (const auto& [id, cell] : grid_info_dict)
        if (Grid().TargetWalkable(cell.x, cell.y)) open.push_back(&cell);
    if (open.empty()) return nullptr;
    // The index is valid only as long as Range leaves out its upper bound. The pointer leads into
    // grid_info_dict and must not be kept beyond the next InitBasicGridInfo.
    return open[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(open.size())))];
}

}  // namespace game
