#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "core/bus/plugin_actions.h"
#include "platform/engine/component.h"
#include "world/walks/spatial_a_star.h"

namespace game {

class NpcCtl;

// A cell as scripts describe it.
struct SceneGrid {
    int grid_id = 0;
    int x = 0;
    int y = 0;
    int can_walk = 0;
    engine::Vector3 position;

    PathBlockNode Cell(bool is_walkable) const { return {x, y, !is_walkable, position}; }
};

struct BasicNpcGridInfo {
    int size = 0;  // cells on each side
    std::vector<SceneGrid> grid_id_2_coord_list;
};

struct UserGrid {
    int id = 0;  // of a cell
    int status = 0;
};

struct UserNpcGridInfo {
    std::vector<UserGrid> grid_id_list;
};

// Sends the small figures of the main city over its grid. The scripts make the figures, and hand them over in
// messages: "str" is JSON text, "trans" the figure.
class NpcMgr : public engine::Component {
  public:
    using Table = engine::Table;
    using Path = SpatialAStar::Path;

    void AddListener();
    void RemoveListener() { m_actions.Stop(); }

    void InitBasicGridInfo(const Table& param);
    void UpdateGridInfo(const Table& param);  // cells open and close
    void CreateNpcMoveToTarget(const Table& param);
    void CreateRandomNpcMoveToTarget(const Table& param);
    void RemoveNpcCtl(const Table& param);
    void NpcRestart(const Table& param);  // a figure asks for its next path

    // Between cells; empty when there is none.
    Path GenerateWalkPath(engine::Vector2 start, engine::Vector2 end, bool ignore_diagonal) const;
    Path GetRandomActivePath(int x, int y, bool ignore_diagonal) const;

  private:
    struct Walk {
        int ori_id = 0;
        int target_id = 0;
        float speed = 0;
        bool restart = false;
        bool ignore_diagonal = false;
    };
    void LoadNpcCallBack(const Walk& walk, engine::Transform* trans) const;
    SpatialAStar& Grid() const;  // an error before it has arrived
    const SceneGrid& CellOf(int grid_id) const;
    const SceneGrid* FindWalkablePoint() const;  // any; none when all is closed

    std::unique_ptr<SpatialAStar> m_path_finders;
    std::unordered_map<int, SceneGrid> grid_info_dict;
    PluginActions m_actions;
};

}  // namespace game
