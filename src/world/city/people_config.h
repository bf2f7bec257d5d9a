#pragma once

#include <string>
#include <vector>

#include "platform/engine/math.h"

// What the content says about the people of the main city.
namespace game {

struct BuildPosId {
    int build_id = 0;
    int point_idx = 0;  // of its door
};

struct PeoplePath {
    std::vector<int> path;  // points, first to last
};

struct PointPathList {
    int point_idx = 0;
    std::vector<int> path_idx_list;  // that begin there
};

// Points are counted from 1, paths from 0.
struct SceneConfig {
    int id = 0;
    std::vector<BuildPosId> build_pos_point_idx;
    std::vector<engine::Vector3> vertex_list;
    std::vector<PeoplePath> total_path_list;
    std::vector<PointPathList> point_idx_path_idx_list;
};

// A kind of people.
struct ModelConfig {
    int id = 0;
    std::vector<std::string> model_list;
    float speed_lower_limit = 0;
    float speed_upper_limit = 0;
    std::string sound_name;  // when one is tapped

    float DrawSpeed() const;  // anew for each person
};

// Limits are seconds or counts; what is drawn lies between them, both included.
struct MainCityPeopleConfig {
    std::vector<ModelConfig> walk_people;
    std::vector<SceneConfig> scene;
    float walk_time_lower_limit = 0;
    float walk_time_upper_limit = 0;
    float stay_time_lower_limit = 0;
    float stay_time_upper_limit = 0;
    int round_lower_limit = 0;
    int round_upper_limit = 0;
    int sign_action_lower_limit = 0;
    int sign_action_upper_limit = 0;
};

}  // namespace game
