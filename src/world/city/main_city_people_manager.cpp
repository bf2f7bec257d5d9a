/*
 * Keeps the wanted number of people in each scene of the city. The config is loaded first; scene
 * messages that come earlier wait in m_early_scenes until SetUp. SetScenePeople then records the
 * number and adds people, each a walker component on a model from the resource manager, with the
 * path finder of its scene. When an outing ends, the walker reports back, and after a pause GoOn
 * either sends it out again or gives up its model if there are too many. The uninit message clears
 * the scenes but keeps the config and the path finders.
 */
#include "world/city/main_city_people_manager.h"

#include <algorithm>
#include <limits>

#include "core/json/json.h"
#include "platform/engine/asset.h"
#include "platform/engine/record.h"
#include "platform/engine/scene.h"
#include "platform/system/random.h"
#include "platform/system/read_number.h"
#include "resources/res_mgr.h"
#include "world/city/main_city_people_ctl.h"
#include "world/city/path_finder.h"

namespace game {
namespace {

constexpr int kMostPeople = 10000;
constexpr int kBuildingWithoutChoice = 101;

// Includes high, though Range excludes its upper bound: 2 and 4 can give 2, 3 or 4. The min keeps
// the + 1 from overflowing when high is the largest int.
int DrawBetween(int low, int high) {
    return engine::Random::Range(low, std::min(high, std::numeric_limits<int>::max() - 1) + 1);
}

}  // namespace

float ModelConfig::DrawSpeed() const {
    const float speed = engine::Random::Range(speed_lower_limit, speed_upper_limit);
    // The walker divides by its speed, so 0 or less must not get through.
    return speed > 0 ? speed : 1;
}

void MainCityPeopleManager::Created() {
    PathFinder::s_can_cross_train = true;
    m_model_root = GetTransform().Find("model_root");
    // The load may finish after this component is gone, so the callback holds a reference it can
    // test instead of a bare this.
    const engine::Ref<MainCityPeopleManager> self = this;
    ResMgr::LoadObject(
        "ui/scene/maincity/config",
        [self](engine::Object* loaded) {
            const auto* text = dynamic_cast<engine::TextAsset*>(loaded);
            if (self && text) self->SetUp(engine::FromJson<MainCityPeopleConfig>(text->bytes));
        },
        "");
}

void MainCityPeopleManager::SetUp(const MainCityPeopleConfig& config) {
    m_mainCityPeopleConfig = config;
    m_peopleResourceManager.Init(m_mainCityPeopleConfig.walk_people, m_model_root.Get(),
                                 [self = engine::Ref(this)] {
                                     if (self) self->BringMissingPeople();
                                 });
    for (const SceneConfig& scene : config.scene)
        if (!scene2PathFinder.emplace(scene.id, std::make_shared<PathFinder>(scene)).second)
            throw engine::ArgumentError("scene " + std::to_string(scene.id) + " comes twice");
    // Must come before the loop, or SetScenePeople would only store the scenes as early ones
    // again.
    m_is_set_up = true;
    for (auto& [scene, info] : std::exchange(m_early_scenes, {}))
        SetScenePeople(scene, info.people_num, std::move(info.build_ids));
}

// Spawns the people whose models weren't loaded yet when they were due.
void MainCityPeopleManager::BringMissingPeople() {
    for (const auto& [scene, people_num] : scene2PeopleNum) {
        // With 10 people wanted and 7 models in use, up to 3 are added. The loop stops at the
        // first one without a model, and the next call makes up the rest.
        const int missing = people_num - m_peopleResourceManager.GetUsedItemCount(scene);
        if (missing <= 0) continue;
        m_peopleResourceManager.UpdateResource(scene, people_num);
        for (int i = 0; i < missing && AddPerson(scene); ++i) {
        }
    }
}

void MainCityPeopleManager::SwitchedOn() {
    m_actions.Listen({{"MainCityPeople:action_scene_info", {this, &MainCityPeopleManager::action_scene_info}},
                      {"MainCityPeople:action_click", {this, &MainCityPeopleManager::action_click}},
                      {"MainCityPeople:action_train", {this, &MainCityPeopleManager::action_train}},
                      {"MainCityPeople:main_city_uninit", {this, &MainCityPeopleManager::action_uninit}}});
    // These are the numbers saved by the last uninit. Only the models are asked for here; people
    // come with the next scene message.
    for (const auto& [scene, people_num] : oldScene2PeopleNum)
        m_peopleResourceManager.UpdateResource(scene, people_num);
}

void MainCityPeopleManager::action_scene_info(const Table& param) {
    const JSONObject json(param.Get<std::string>("str"));
    std::vector<int> build_ids;
    const JSONObject list = json["build_pos_list"];
    for (int i = 0; i < list.list_count(); ++i) {
        const std::string text = list[i].node().ToText();
        const std::optional<int> id = engine::ReadLeadingNumber<int>(text);
        // The whole list is read before anything is changed, so a bad id leaves the scene as it
        // was.
        if (!id) throw engine::ArgumentError("\"" + text + "\" in \"build_pos_list\" is no building's id");
        build_ids.push_back(*id);
    }
    SetScenePeople(json["scene_id"].AsInt(), json["people_num"].AsInt(), std::move(build_ids));
}

void MainCityPeopleManager::SetScenePeople(int scene, int people_num, std::vector<int> build_ids) {
    if (!m_is_set_up) {
        // A later message for the same scene replaces the earlier one.
        m_early_scenes[scene] = {people_num, std::move(build_ids)};
        return;
    }
    const auto paths = scene2PathFinder.find(scene);
    if (paths == scene2PathFinder.end() || people_num > kMostPeople)
        throw engine::ArgumentError(std::to_string(people_num) + " people in scene " + std::to_string(scene));
    m_peopleResourceManager.UpdateResource(scene, people_num);
    paths->second->SetAvailableBuildingList(build_ids);
    scene2BuildPosMap[scene] = std::move(build_ids);
    // Going from 5 to 8 adds three people. Going from 5 to 3 adds none, and the surplus leaves
    // through GoOn as outings end. A scene seen for the first time starts at 0.
    const int before = std::exchange(scene2PeopleNum[scene], people_num);
    for (int i = before; i < people_num && AddPerson(scene); ++i) {
    }
    m_peopleResourceManager.DeActiveUnUsedItem(scene);
}

bool MainCityPeopleManager::AddPerson(int scene) {
    MainCityPeopleModelItem* item = m_peopleResourceManager.GetModel(scene);
    // No model is free, so callers stop adding; BringMissingPeople tries again later.
    if (!item) return false;
    item->m_used = true;
    engine::SceneObject& model = *item->modelObj;
    // Else taps would reach the walker of the person that had the figure before.
    engine::Scene::DestroyNow(model.Get<MainCityPeopleCtl>());
    auto* person = model.Add<MainCityPeopleCtl>();
    person->scene_id = scene;
    person->SetModel(&model.GetTransform());
    person->m_speed = item->modelConfig->DrawSpeed();
    person->sound_name = item->modelConfig->sound_name;
    person->pathFinder = scene2PathFinder[scene];
    person->SetEndListener({this, &MainCityPeopleManager::HandleEndActionDealy});
    // Drops the buildings without a door in this scene, so that the draw in UpdateSinglePeople
    // picks among real doors.
    std::erase_if(scene2BuildPosMap[scene], [&](int id) { return !person->pathFinder->DoorOf(id); });
    UpdateSinglePeople(scene, *person);
    return true;
}

void MainCityPeopleManager::UpdateSinglePeople(int scene, MainCityPeopleCtl& person) const {
    // Used when the scene has no open building. If the building has no door either, the person
    // appears at point 1.
    int building = kBuildingWithoutChoice;
    const auto open = scene2BuildPosMap.find(scene);
    if (open != scene2BuildPosMap.end() && !open->second.empty())
        building = open->second[static_cast<size_t>(
            engine::Random::Range(0, static_cast<int>(open->second.size())))];
    const int* door = person.pathFinder->DoorOf(building);
    const MainCityPeopleConfig& config = m_mainCityPeopleConfig;
    using engine::Random;
    person.Appear(
        door ? *door : 1,
        {.walk_time = Random::Range(config.walk_time_lower_limit, config.walk_time_upper_limit),
         .stay_time = Random::Range(config.stay_time_lower_limit, config.stay_time_upper_limit),
         .round = DrawBetween(config.round_lower_limit, config.round_upper_limit),
         .sign_action_count = DrawBetween(config.sign_action_lower_limit, config.sign_action_upper_limit)});
}

// A delayed call, for a step would end when the city is hidden, and the person would never come back.
void MainCityPeopleManager::HandleEndActionDealy(int scene, MainCityPeopleCtl* person) {
    // The delay is a whole number from 5 to 9. The person is held by reference because its figure
    // may get a new walker in the meantime.
    CallLater("HandleEndActionDealy", engine::Random::Range(5, 10),
              [this, scene, person = engine::Ref<MainCityPeopleCtl>(person)] {
                  if (person) GoOn(scene, *person);
              });
}

void MainCityPeopleManager::GoOn(int scene, MainCityPeopleCtl& person) {
    // With 3 wanted and 5 in use, the first two to come back give up their models and the third
    // goes out again. After an uninit the wanted number reads as 0.
    if (scene2PeopleNum[scene] < m_peopleResourceManager.GetUsedItemCount(scene))
        m_peopleResourceManager.ReuseModelItem(scene, person.Owner());
    else
        UpdateSinglePeople(scene, person);
}

void MainCityPeopleManager::action_click(const Table& param) {
    if (!m_model_root) return;
    const auto name = param.Get<std::string>("str");
    const auto& figures = m_model_root->Children();
    // The message carries the figure's name, so of several children with the same name only the
    // first can be tapped. A name that isn't found is ignored.
    const auto figure = std::ranges::find(figures, name, &engine::Transform::Name);
    if (figure == figures.end()) return;
    if (auto* person = (*figure)->Owner().Get<MainCityPeopleCtl>()) person->ClickAction();
}

void MainCityPeopleManager::action_train(const Table& param) {
    // Any text containing "forbid" closes the crossing and any other opens it. The flag is static,
    // so it holds for the path finders of all scenes.
    PathFinder::s_can_cross_train = param.Get<std::string>("str").find("forbid") == std::string::npos;
}

void MainCityPeopleManager::action_uninit(const Table&) {
    // Messages are ignored from here until SwitchedOn listens again.
    m_actions.Stop();
    m_early_scenes.clear();
    m_peopleResourceManager.UnLoad();
    scene2BuildPosMap.clear();
    // Leaves the current numbers empty, so the next scene message counts from 0 and adds all its
    // people anew.
    oldScene2PeopleNum = std::exchange(scene2PeopleNum, {});
    for (const auto& [scene, paths] : scene2PathFinder)
        paths->Clear();
}

}  // namespace game
