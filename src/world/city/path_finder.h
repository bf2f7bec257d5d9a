#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "platform/engine/math.h"

namespace game {

struct SceneConfig;

// The ways through one scene of the main city, drawn in advance from point to point. People keep apart: an
// occupied path is taken by another person only when there is no better one. Some points are doors.
class PathFinder {
  public:
    enum class EnumArea { Left = 0, Right = 1 };

    struct Route {
        std::vector<engine::Vector3> points;
        int end_point = 1;
        bool leads_home = false;  // into a building
    };

    // Whether people may leave their half of the city.
    static inline bool s_can_cross_train = true;

    // An ArgumentError when something comes twice.
    explicit PathFinder(const SceneConfig& scene);

    // The next route of a person who stands at a point and came from another. Without any path there, the
    // route has no points.
    Route GetPathList(int person, int current, int last, bool find_build_point);
    void RemoveObjOccupyPath(int person);
    void Clear();  // no path is occupied any more

    void SetAvailableBuildingList(const std::vector<int>& build_ids);
    // None for a building without a door in this scene.
    const int* DoorOf(int build_id) const;

    static EnumArea JudgeArea(int point);

  private:
    using Path = std::vector<int>;

    bool IsCrossing(const Path& path, int from) const;
    int Choose(const std::vector<int>& paths, int current, int last, Route& route,
               bool find_build_point) const;

    std::vector<engine::Vector3> point_pos;
    std::unordered_map<int, std::vector<int>> point_idx_2_path_idx;
    std::vector<Path> path_list;
    std::unordered_map<int, bool> building_point_idx;  // doors, and whether they are open
    std::unordered_map<int, int> build_pos_id_to_point_idx;
    std::unordered_map<int, int> instance_id_2_path_idx;
    std::unordered_set<int> occupy_path_idx_set;
};

}  // namespace game
