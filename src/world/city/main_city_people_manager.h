#pragma once

#include <map>
#include <memory>
#include <vector>

#include "core/bus/plugin_actions.h"
#include "platform/engine/component.h"
#include "world/city/main_city_people_resource_manager.h"
#include "world/city/people_config.h"

namespace game {

class MainCityPeopleCtl;
class PathFinder;

// The people of the main city. Scripts say how many a scene has and which of its buildings are open; people
// come out of those, stroll about, go home and come out again some seconds later.
class MainCityPeopleManager : public engine::Component {
  public:
    void Created() override;
    void SwitchedOn() override;

  private:
    using Table = engine::Table;

    void SetUp(const MainCityPeopleConfig& config);
    void action_scene_info(const Table& param);
    void action_click(const Table& param);
    void action_train(const Table& param);
    void action_uninit(const Table& param);

    struct SceneInfo {
        int people_num = 0;
        std::vector<int> build_ids;
    };
    void BringMissingPeople();
    void SetScenePeople(int scene, int people_num, std::vector<int> build_ids);
    bool AddPerson(int scene);
    void UpdateSinglePeople(int scene, MainCityPeopleCtl& person) const;  // at the door of some building
    void HandleEndActionDealy(int scene, MainCityPeopleCtl* person);
    void GoOn(int scene, MainCityPeopleCtl& person);

    MainCityPeopleConfig m_mainCityPeopleConfig;
    MainCityPeopleResourceManager m_peopleResourceManager;
    engine::Ref<engine::Transform> m_model_root;
    PluginActions m_actions;
    bool m_is_set_up = false;
    std::map<int, SceneInfo> m_early_scenes;  // told before the configuration was there
    // By scene.
    std::map<int, std::shared_ptr<PathFinder>> scene2PathFinder;
    std::map<int, std::vector<int>> scene2BuildPosMap;  // open buildings
    std::map<int, int> scene2PeopleNum;                 // wanted
    std::map<int, int> oldScene2PeopleNum;              // when the city was left
};

}  // namespace game
