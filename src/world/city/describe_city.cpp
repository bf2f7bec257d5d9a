/*
 * Describes the city's records and components to the engine, one Describe overload per type. The
 * records list their fields under the names used in data, while the components give their base
 * and, for two of them, the methods that can be reached by name. DescribeCity at the end hands the
 * types over together. The overloads hold no state and don't depend on one another.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "world/city/main_city_animator_ctl.h"
#include "world/city/main_city_people_ctl.h"
#include "world/city/main_city_people_manager.h"
#include "world/city/main_scene_animation_event.h"
#include "world/describe_world.h"

namespace game {

using engine::Class;

void Describe(Class<BuildPosId>& c) {
    c.Field("build_id", &BuildPosId::build_id).Field("point_idx", &BuildPosId::point_idx);
}

void Describe(Class<PeoplePath>& c) {
    c.Field("path", &PeoplePath::path);
}

void Describe(Class<PointPathList>& c) {
    c.Field("point_idx", &PointPathList::point_idx).Field("path_idx_list", &PointPathList::path_idx_list);
}

void Describe(Class<SceneConfig>& c) {
    // The manager keys its path finders by id, so two scenes with the same id make its SetUp
    // throw.
    c.Field("id", &SceneConfig::id)
        .Field("build_pos_point_idx", &SceneConfig::build_pos_point_idx)
        .Field("vertex_list", &SceneConfig::vertex_list)
        .Field("total_path_list", &SceneConfig::total_path_list)
        .Field("point_idx_path_idx_list", &SceneConfig::point_idx_path_idx_list);
}

void Describe(Class<ModelConfig>& c) {
    // The two speed limits bound a random draw in DrawSpeed; a result of 0 or less becomes 1.
    c.Field("id", &ModelConfig::id)
        .Field("model_list", &ModelConfig::model_list)
        .Field("speed_lower_limit", &ModelConfig::speed_lower_limit)
        .Field("speed_upper_limit", &ModelConfig::speed_upper_limit)
        .Field("sound_name", &ModelConfig::sound_name);
}

void Describe(Class<MainCityPeopleConfig>& c) {
    using Config = MainCityPeopleConfig;
    // The limits come in pairs, and a person draws new values between them for each outing. For
    // rounds and gestures the upper limit can itself be drawn.
    c.Field("walk_people", &Config::walk_people)
        .Field("scene", &Config::scene)
        .Field("walk_time_lower_limit", &Config::walk_time_lower_limit)
        .Field("walk_time_upper_limit", &Config::walk_time_upper_limit)
        .Field("stay_time_lower_limit", &Config::stay_time_lower_limit)
        .Field("stay_time_upper_limit", &Config::stay_time_upper_limit)
        .Field("round_lower_limit", &Config::round_lower_limit)
        .Field("round_upper_limit", &Config::round_upper_limit)
        .Field("sign_action_lower_limit", &Config::sign_action_lower_limit)
        .Field("sign_action_upper_limit", &Config::sign_action_upper_limit);
}

void Describe(Class<MainCityPeopleCtl>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<MainCityPeopleManager>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<MainCityAnimatorCtl>& c) {
    // The strings are what a caller by name has to use, so the capitals in "TimeAgeOVer" must stay
    // as they are.
    c.Base<engine::Component>()
        .Method("NearToFarOver", &MainCityAnimatorCtl::NearToFarOver)
        .Method("FarToNearOver", &MainCityAnimatorCtl::FarToNearOver)
        .Method("TimeAgeOVer", &MainCityAnimatorCtl::TimeAgeOVer)
        .Method("DestroyAnimator", &MainCityAnimatorCtl::DestroyAnimator);
}

void Describe(Class<MainSceneAnimationEvent>& c) {
    c.Base<engine::Component>().Method("TriggerEvent", &MainSceneAnimationEvent::TriggerEvent);
}

void DescribeCity() {
    // A new type needs both an overload above and an entry in this list.
    engine::DescribeAll<BuildPosId, PeoplePath, PointPathList, SceneConfig, ModelConfig, MainCityPeopleConfig,
                        MainCityPeopleCtl, MainCityPeopleManager, MainCityAnimatorCtl,
                        MainSceneAnimationEvent>();
}

}  // namespace game
