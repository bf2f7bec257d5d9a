/*
 * Picks the next path for a person from those that begin at the current point. The constructor
 * checks the numbers in the paths and path lists, so that later lookups can index without checks.
 * SetAvailableBuildingList says which doors are open. GetPathList then gives back the person's old
 * path, lets Choose pick a new one, marks that as occupied and turns its points into positions.
 */
#include "world/city/path_finder.h"

#include <algorithm>

#include "platform/system/error.h"
#include "platform/system/random.h"
#include "world/city/people_config.h"

namespace game {
namespace {

// How often a random path is drawn anew because it leaves the half of the city.
constexpr int kMostDraws = 31;

template <class Map, class Value>
void AddOnce(Map& map, int key, Value&& value, const char* what) {
    if (!map.emplace(key, std::forward<Value>(value)).second)
        throw engine::ArgumentError(what + std::to_string(key) + " comes twice");
}

// Accepts numbers from first up to first + count - 1: with 41 points 1 to 41, with 5 paths 0 to 4.
// Testing against first beforehand keeps the difference from being negative when it is cast.
void CheckAll(const std::vector<int>& numbers, int first, size_t count, const char* what) {
    for (const int number : numbers)
        if (number < first || static_cast<size_t>(number - first) >= count)
            throw engine::OutOfRangeError(what + std::to_string(number));
}

int DrawFrom(const std::vector<int>& paths) {
    return paths[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(paths.size())))];
}

}  // namespace

PathFinder::PathFinder(const SceneConfig& scene) : point_pos(scene.vertex_list) {
    for (const BuildPosId& building : scene.build_pos_point_idx) {
        AddOnce(build_pos_id_to_point_idx, building.build_id, building.point_idx, "building ");
        AddOnce(building_point_idx, building.point_idx, true, "door ");
    }
    for (const PeoplePath& path : scene.total_path_list) {
        CheckAll(path.path, 1, point_pos.size(), "no point ");
        path_list.push_back(path.path);
    }
    // Has to follow the loop over the paths, because the indices are checked against the finished
    // path_list.
    for (const PointPathList& point : scene.point_idx_path_idx_list) {
        CheckAll(point.path_idx_list, 0, path_list.size(), "no path ");
        AddOnce(point_idx_2_path_idx, point.point_idx, point.path_idx_list, "point ");
    }
}

void PathFinder::Clear() {
    instance_id_2_path_idx.clear();
    occupy_path_idx_set.clear();
}

void PathFinder::RemoveObjOccupyPath(int person) {
    const auto found = instance_id_2_path_idx.find(person);
    if (found == instance_id_2_path_idx.end()) return;
    occupy_path_idx_set.erase(found->second);
    instance_id_2_path_idx.erase(found);
}

// The list replaces the former one: doors that it doesn't name are closed. Buildings without a
// door here are passed over, so no false door gets into the map.
void PathFinder::SetAvailableBuildingList(const std::vector<int>& build_ids) {
    for (auto& [door, is_open] : building_point_idx)
        is_open = false;
    for (const int id : build_ids)
        if (const int* door = DoorOf(id)) building_point_idx[*door] = true;
}

const int* PathFinder::DoorOf(int build_id) const {
    const auto found = build_pos_id_to_point_idx.find(build_id);
    return found == build_pos_id_to_point_idx.end() ? nullptr : &found->second;
}

// Both ends of a range belong to it: 10 and 22 are left, while 11, 21 and 23 are right, as is
// everything from 42 on.
PathFinder::EnumArea PathFinder::JudgeArea(int point) {
    constexpr struct { int first, last; } kLeft[] = {{1, 10}, {16, 20}, {22, 22}, {24, 41}};
    const bool is_left =
        std::ranges::any_of(kLeft, [&](auto part) { return point >= part.first && point <= part.last; });
    return is_left ? EnumArea::Left : EnumArea::Right;
}

// Looks at each point, not just the last, so a path that leaves the half and comes back counts as
// crossing too.
bool PathFinder::IsCrossing(const Path& path, int from) const {
    return !s_can_cross_train &&
           std::ranges::any_of(path, [&](int point) { return JudgeArea(point) != JudgeArea(from); });
}

// Needs at least one path. Those to an open door are kept apart and serve someone who is to go
// home, even when occupied. Otherwise a free path is drawn that doesn't lead straight back to the
// last point.
int PathFinder::Choose(const std::vector<int>& paths, int current, int last, Route& route,
                       bool find_build_point) const {
    std::vector<int> homeward, free;
    for (const int index : paths) {
        const Path& path = path_list[static_cast<size_t>(index)];
        if (path.empty() || IsCrossing(path, current)) continue;
        const auto door = building_point_idx.find(path.back());
        if (door != building_point_idx.end() && door->second)
            homeward.push_back(index);
        else if (path.back() != last && !occupy_path_idx_set.contains(index))
            free.push_back(index);
    }
    route.leads_home = find_build_point && !homeward.empty();
    if (route.leads_home) return DrawFrom(homeward);
    if (!free.empty()) return DrawFrom(free);
    // Nothing suitable is left, so occupied paths and the way back are now allowed. The limit ends
    // the search where every path crosses; the first one is then taken all the same.
    for (int draw = 0; draw < kMostDraws; ++draw) {
        const int index = DrawFrom(paths);
        if (!IsCrossing(path_list[static_cast<size_t>(index)], current)) return index;
    }
    return paths.front();
}

PathFinder::Route PathFinder::GetPathList(int person, int current, int last, bool find_build_point) {
    // Comes before the choice, so that the person's own old path doesn't count as occupied.
    RemoveObjOccupyPath(person);
    Route route;
    const auto paths = point_idx_2_path_idx.find(current);
    if (paths == point_idx_2_path_idx.end() || paths->second.empty()) return route;
    const int index = Choose(paths->second, current, last, route, find_build_point);
    const Path& path = path_list[static_cast<size_t>(index)];
    // Points count from 1, so point 1 is at index 0.
    for (const int point : path)
        route.points.push_back(point_pos[static_cast<size_t>(point - 1)]);
    if (!path.empty()) route.end_point = path.back();
    instance_id_2_path_idx[person] = index;
    occupy_path_idx_set.insert(index);
    return route;
}

}  // namespace game
