/*
 * Checks how people wander through the city, from the choice of a path to the figures seen in the
 * scene. The first fixture asks PathFinder directly on a small hand-made map. The second runs the
 * people manager on a written configuration, steers it with broadcast messages and watches the
 * children of model_root over many frames. People keep their figures as children while they are
 * inside a building, so the tests tell presence by height and not by the number of children. Two
 * further tests cover animation events that are passed on to Lua and models that arrive late.
 */
#include <algorithm>
#include <set>

#include "core/bus/msg_manager.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/animator.h"
#include "platform/engine/collider.h"
#include "platform/system/random.h"
#include "platform/tween/tween.h"
#include "resources/loader_test.h"
#include "world/city/main_city_animator_ctl.h"
#include "world/city/main_city_people_ctl.h"
#include "world/city/main_city_people_manager.h"
#include "world/city/main_scene_animation_event.h"
#include "world/city/path_finder.h"
#include "world/describe_world.h"

namespace game {
namespace {

using engine::Transform;
using engine::Vector3;

// Points 1 to 4 on a line and 11 beyond the border. Doors: 2 and 4.
SceneConfig Street() {
    SceneConfig scene;
    // Vertex i is point i + 1, so the eleven vertices are points 1 to 11, at x 0 to 1000. Points
    // count from 1, but the path indices below count from 0.
    for (int i = 0; i < 11; ++i)
        scene.vertex_list.emplace_back(static_cast<float>(i) * 100, 0.0f);
    scene.build_pos_point_idx = {{102, 2}, {104, 4}};
    scene.total_path_list = {{{1, 2}}, {{1, 3}}, {{1, 11}}, {{3, 1}}, {{3, 11}}};
    // Point 1 may take paths 0, 1 and 2, to points 2, 3 and 11. Point 3 can only go back to 1,
    // point 11 has no way out, and point 4 has the single path 4, listed twice, which ends at 11.
    scene.point_idx_path_idx_list = {{1, {0, 1, 2}}, {3, {3}}, {11, {}}, {4, {4, 4}}};
    return scene;
}

class PathFinderTest : public testing::Test {
  protected:
    // The flag is static, so a test that forbids crossing would otherwise change the maps of the
    // tests after it.
    ~PathFinderTest() override { PathFinder::s_can_cross_train = true; }
    // Where a person may end up from there.
    std::set<int> Ends(int current, int last, bool find_build_point) {
        // The choice is random, so a hundred draws are gathered into a set to show every possible
        // end. The same person 7 asks each time, and its own earlier choice does not block it.
        std::set<int> ends;
        for (int i = 0; i < 100; ++i)
            ends.insert(paths.GetPathList(7, current, last, find_build_point).end_point);
        return ends;
    }
    PathFinder paths{Street()};
};

TEST_F(PathFinderTest, ChoosesByDoorAreaAndWhoIsThere) {
    // A last point of -1 means that the person came from nowhere. Door 2 is missing from the
    // result because no building is sought.
    EXPECT_EQ(Ends(1, -1, false), (std::set{3, 11}));
    EXPECT_EQ(Ends(1, 3, false), (std::set{11})) << "not straight back";
    EXPECT_EQ(Ends(1, 3, true), (std::set{2}));
    EXPECT_TRUE(paths.GetPathList(7, 1, 3, true).leads_home);
    // Building 102 is not in the new list, so point 2 stops being a door. It no longer leads home,
    // and it becomes an ordinary goal beside 11.
    paths.SetAvailableBuildingList({104, 5});
    EXPECT_FALSE(paths.GetPathList(7, 1, 3, true).leads_home);
    EXPECT_EQ(Ends(1, 3, false), (std::set{2, 11})) << "a closed door is a place like others";

    // With crossing forbidden, point 11 drops out, and 2 is still open as an ordinary point. From
    // point 4 the only path leads to 11, so it is taken all the same.
    PathFinder::s_can_cross_train = false;
    EXPECT_EQ(Ends(1, -1, false), (std::set{2, 3}));
    EXPECT_EQ(Ends(4, -1, false), (std::set{11})) << "there is no other way";
    PathFinder::s_can_cross_train = true;

    EXPECT_EQ(Ends(3, 1, false), (std::set{1})) << "nor here";
    // A point without paths gives an empty list and names point 1, where the person came from, as
    // its end.
    EXPECT_TRUE(paths.GetPathList(7, 11, 1, false).points.empty());
    EXPECT_EQ(paths.GetPathList(7, 11, 1, false).end_point, 1);
    // Person 8 holds one of the two ways from point 1, so person 7 is left with the other: if 8
    // goes to 3, only 11 remains. Removing 8 opens both again.
    const int taken = paths.GetPathList(8, 1, 2, false).end_point;
    EXPECT_EQ(Ends(1, 2, false), (std::set{taken == 3 ? 11 : 3}));
    paths.RemoveObjOccupyPath(8);
    EXPECT_EQ(Ends(1, 2, false), (std::set{3, 11}));

    // The points stand on both sides of each border: 10 is in area 0 and 11 in area 1, and 23 is
    // in area 1 between 22 and 24 in area 0.
    for (auto [point, area] : {std::pair(0, 1),
                               {1, 0},
                               {10, 0},
                               {11, 1},
                               {15, 1},
                               {16, 0},
                               {21, 1},
                               {22, 0},
                               {23, 1},
                               {24, 0},
                               {41, 0},
                               {42, 1}})
        EXPECT_EQ(static_cast<int>(PathFinder::JudgeArea(point)), area) << point;
}

TEST_F(PathFinderTest, RefusesAMapThatDoesNotFit) {
    SceneConfig twice = Street(), lost = Street();
    // The first map gives building 102 a second point, the second has a path to point 12 where
    // there are only 11. Both must fail in the constructor, each with its own error.
    twice.build_pos_point_idx.push_back({102, 5});
    EXPECT_THROW(PathFinder{twice}, engine::ArgumentError);
    lost.total_path_list.push_back({{1, 12}});
    EXPECT_THROW(PathFinder{lost}, engine::OutOfRangeError);
}

// Points 1 to 4 form a one-way round along the sides of a square, with doors at 1 and 4. From
// point 2 a path also leads to point 5 in the middle, which has no paths of its own. The model
// "nobody" of the second kind of people gets no template in the fixture.
constexpr const char* kConfig = R"({
    "walk_people": [{"id": 1, "model_list": ["girl_a", "girl_b"], "speed_lower_limit": 1, "speed_upper_limit": 2},
                    {"id": 2, "model_list": ["nobody"], "speed_lower_limit": 1, "speed_upper_limit": 1}],
    "scene": [{"id": 2,
        "build_pos_point_idx": [{"build_id": 101, "point_idx": 1}, {"build_id": 102, "point_idx": 4}],
        "vertex_list": [{"x": 0, "y": 0, "z": 0}, {"x": 100, "y": 0, "z": 0}, {"x": 100, "y": 100, "z": 0},
                        {"x": 0, "y": 100, "z": 0}, {"x": 50, "y": 50, "z": 0}],
        "total_path_list": [{"path": [1, 2]}, {"path": [2, 3]}, {"path": [3, 4]}, {"path": [4, 1]}, {"path": [2, 5]}],
        "point_idx_path_idx_list": [{"point_idx": 1, "path_idx_list": [0]}, {"point_idx": 2, "path_idx_list": [1, 4]},
            {"point_idx": 3, "path_idx_list": [2]}, {"point_idx": 4, "path_idx_list": [3]}]}],
    "walk_time_lower_limit": 3, "walk_time_upper_limit": 6, "stay_time_lower_limit": 1, "stay_time_upper_limit": 2,
    "round_lower_limit": 2, "round_upper_limit": 5, "sign_action_lower_limit": 1, "sign_action_upper_limit": 2})";

class CityTest : public LoaderTest {
  protected:
    CityTest() {
        engine::DescribeTween();
        DescribeCity();
        // A fixed seed makes the random walks repeat from run to run, which the frame limits in
        // the tests count on.
        engine::Random::Seed(3);
        WriteBuiltin("ui/scene/maincity/config.txt", kConfig);
        std::string states;
        // These five states get a clip of length 1, while the numbered ones below are written
        // without a clip.
        for (const char* state : {"Show", "Disappear", "Empty", "Feedback", "Idle_0"})
            states += R"({"name": ")" + std::string(state) + R"(", "clip": {"$asset": "animation/short"}},)";
        for (const char* state : {"Walk_", "Idle_", "Sign_"})
            for (int i = 1; i <= 5; ++i)
                states += R"({"name": ")" + (state + std::to_string(i)) + "\"},";
        // Every state was added with a comma behind it, and JSON allows none after the last.
        states.pop_back();
        WriteBuiltin("animation/short.asset.json", R"({"class": "AnimationClip", "length": 1})");
        WriteBuiltin("animation/person.asset.json",
                     R"({"class": "AnimatorController", "states": [)" + states + "]}");
        for (const char* name : {"girl_a", "girl_b"})
            WriteBuiltin("ui/scene/maincity/walkpeople/" + std::string(name) + ".template.json",
                         R"({"components": {"BoxCollider": {}, "SpriteRenderer": {},
                             "Animator": {"controller": {"$asset": "animation/person"}}}})");
        Start();
        m_people = &engine::SceneObject::Create("model_root", &m_place->GetTransform())->GetTransform();
        m_place->Add<MainCityPeopleManager>();
    }
    ~CityTest() override { MsgManager::UnInit(); }

    static void Tell(const char* action, const std::string& text) {
        MsgManager::Broadcast(MsgHelper::Action("MainCityPeople", action), engine::Table{{"str", text}});
    }
    static void SetPeople(int count) {
        // The list mixes a text, a number and a building that the configuration does not have, so
        // each of these calls also checks that all three are accepted.
        Tell("action_scene_info", R"({"scene_id": 2, "people_num": )" + std::to_string(count) +
                                      R"(, "build_pos_list": ["102", 101, 7]})");
    }
    // A figure that is not in use stays a child of model_root but is kept at y -1 or lower. The
    // points of the map have y from 0 to 100, so height alone separates the two.
    std::vector<Transform*> Outside() const {
        std::vector<Transform*> outside;
        std::ranges::copy_if(m_people->Children(), std::back_inserter(outside),
                             [](const Transform* person) { return person->Position().y > -1; });
        return outside;
    }
    static std::string StateOf(const Transform* person) {
        return person->Owner().Get<engine::Animator>()->StateName();
    }

    Transform* m_people;
};

TEST_F(CityTest, PeopleComeAndGoForHalfAnHour) {
    SetPeople(5);
    // Five people come with eight figures, and four come with seven in a later test. When the
    // number rises to seven below, the eight still suffice.
    ASSERT_EQ(m_people->ChildCount(), 8);
    ASSERT_EQ(Outside().size(), 5U);
    const Transform* first = Outside().front();
    EXPECT_TRUE(first->Name().ends_with("[2][0]")) << first->Name();
    EXPECT_EQ(first->Owner().layer, 8);
    EXPECT_TRUE(first->Owner().Get<engine::BoxCollider>()->isTrigger);
    EXPECT_EQ(StateOf(first), "Show");

    std::set<std::string> seen;
    size_t fewest = 5;
    // Looks at every frame, so that short states are not missed. Four letters are enough to put
    // Walk_1 to Walk_5 together. The final comparison is exact, so a Feedback without a tap would
    // fail it.
    for (int i = 0; i < 18000; ++i) {
        Frames(1);
        fewest = std::min(fewest, Outside().size());
        for (const Transform* person : Outside())
            seen.insert(StateOf(person).substr(0, 4));
        if (i == 6000) SetPeople(7);
        if (i == 9000) m_place->SetActive(false);
        if (i == 9100) m_place->SetActive(true);
    }
    EXPECT_EQ(m_people->ChildCount(), 8);
    EXPECT_LT(fewest, 5U) << "some went home";
    EXPECT_EQ(seen, (std::set<std::string>{"Disa", "Idle", "Show", "Sign", "Walk"}));

    // All seven people still walk.
    std::set<const Transform*> moved;
    std::map<const Transform*, Vector3> places;
    for (const Transform* person : m_people->Children())
        places[person] = person->Position();
    // Whoever has once been more than 20 away from the starting place stays counted, even after
    // coming back. Seven of the eight figures suffice, as one may have nobody to show.
    EXPECT_TRUE(FramesUntil([&] {
        for (const auto& [person, place] : places)
            if (Vector3::Distance(place, person->Position()) > 20) moved.insert(person);
        return moved.size() >= 7;
    }));

    SetPeople(2);
    // Those who are too many walk home first, so this may take long. Fewer than two is fine as
    // well, since the remaining people also spend time inside.
    EXPECT_TRUE(FramesUntil([&] { return Outside().size() <= 2; }, 6000));
    Frames(3000);
    EXPECT_LE(Outside().size(), 2U);
    SetPeople(3);
    EXPECT_TRUE(FramesUntil([&] { return Outside().size() == 3; }, 3000));
}

TEST_F(CityTest, TapsReachThePersonThatHasTheFigureNow) {
    SetPeople(1);
    // The second turn starts after everybody has gone home and one person has come out again, so
    // the figure is looked up afresh and the tap must reach its present owner.
    for (int turn = 0; turn < 2; ++turn) {
        Frames(30);
        ASSERT_EQ(Outside().size(), 1U);
        const Transform* person = Outside().front();
        Tell("action_click", person->Name());
        EXPECT_EQ(StateOf(person), "Feedback");
        // The greeting still runs after 18 frames and has given way to walking 4 frames later.
        Frames(18);
        EXPECT_EQ(StateOf(person), "Feedback");
        Frames(4);
        EXPECT_TRUE(StateOf(person).starts_with("Walk")) << StateOf(person);
        // The order follows the height: a person at y 50.5 gets -50 - 0, that is -50, and one at y
        // 0 gets 0, so whoever stands lower has the higher order.
        EXPECT_EQ(person->Owner().Get<engine::Renderer>()->sortingOrder,
                  -static_cast<int>(std::floor(person->LocalPosition().y)));
        SetPeople(0);
        EXPECT_TRUE(FramesUntil([&] { return Outside().empty(); }, 3000));
        Frames(100);
        SetPeople(1);
    }
}

TEST_F(CityTest, WhoIsTappedAtADoorGreets) {
    SetPeople(1);
    const Transform* person = Outside().front();
    for (const char* state : {"Show", "Disappear"}) {
        ASSERT_TRUE(FramesUntil([&] { return StateOf(person) == state; }, 3000)) << state;
        Frames(3);
        // The tap comes in the middle of Show or Disappear and must interrupt it. The person stays
        // outside during the greeting, then walks on after Show, but takes up Disappear again and
        // is gone within 20 frames.
        Tell("action_click", person->Name());
        Frames(15);
        EXPECT_EQ(StateOf(person), "Feedback") << state;
        EXPECT_EQ(Outside().size(), 1U);
        Frames(8);
        EXPECT_EQ(StateOf(person).substr(0, 4), *state == 'S' ? "Walk" : "Disa");
    }
    EXPECT_TRUE(FramesUntil([&] { return Outside().empty(); }, 20));
}

TEST_F(CityTest, LeavingTheCityAndComingBack) {
    SetPeople(4);
    // One person is inside a building, and due to come out, when the city is left.
    ASSERT_TRUE(FramesUntil([&] { return Outside().size() < 4; }, 5000));
    Tell("main_city_uninit", "");
    EXPECT_EQ(m_people->ChildCount(), 0);
    // Gives the person who was due to come out enough time to do so. Nothing may happen, as the
    // figures are already destroyed.
    Frames(120);
    SetPeople(4);
    EXPECT_EQ(m_people->ChildCount(), 0) << "the city takes no commands until it is enabled";
    m_place->SetActive(false);
    m_place->SetActive(true);
    // Enabling the city is enough to bring back the seven figures for four people, before the next
    // command is sent.
    EXPECT_EQ(m_people->ChildCount(), 7);
    SetPeople(4);
    EXPECT_EQ(Outside().size(), 4U);

    engine::LogCapture log;
    // The configuration has only scene 2. The failure must end up in the log under the command's
    // name and not reach the sender.
    Tell("action_scene_info", R"({"scene_id": 3, "people_num": 1, "build_pos_list": []})");
    EXPECT_TRUE(log.Contains("MainCityPeople:action_scene_info"));
    Tell("action_train", "please forbid it");
    EXPECT_FALSE(PathFinder::s_can_cross_train);
    // The flag is static and this fixture does not restore it, so the test has to end with
    // crossing allowed.
    Tell("action_train", "");
    EXPECT_TRUE(PathFinder::s_can_cross_train);
}

TEST_F(CityTest, MomentsOfAnimationsReachTheScripts) {
    std::string told;
    MsgManager::SetMsgToLuaCbk([&](std::string_view key, std::string_view text) {
        told += std::string(key) + " " + std::string(text) + "\n";
    });
    // Both scripts sit on the same object as the animator, where the events of its clip look for
    // the functions named in them.
    m_place->Add<MainCityAnimatorCtl>();
    m_place->Add<MainSceneAnimationEvent>();
    auto* animator = m_place->Add<engine::Animator>();
    auto* controller = engine::Scene::Make<engine::AnimatorController>();
    auto* clip = engine::Scene::Make<engine::AnimationClip>();
    clip->length = 1;
    clip->events = {{0.1f, "NearToFarOver", ""},
                    {0.2f, "TriggerEvent", "gate"},
                    {0.3f, "TriggerEvent", "12"},
                    {0.4f, "DestroyAnimator", ""}};
    controller->states = {{"cut", clip}};
    animator->SetController(controller);
    // Eight frames carry the clip past its last event at 0.4. Each message is expected exactly
    // once and in the order of the times.
    Frames(8);
    // An identifier made of digits is passed on as a JSON number, so "12" becomes 12, while "gate"
    // stays a quoted text.
    EXPECT_EQ(told,
              "MainCity:action_near_to_far_over nothing\n"
              "MainCity:action_anim_event {\"event_id\":\"gate\",\"event_name\":\"cg_animation\"}\n"
              "MainCity:action_anim_event {\"event_id\":12,\"event_name\":\"cg_animation\"}\n");
    // The last event has removed the component, so the pointer in animator must not be used from
    // here on.
    EXPECT_FALSE(m_place->Get<engine::Animator>());
}

// The last one here: later tests in this process would look for the city in its package too.
TEST_F(CityTest, PeopleComeAsSoonAsTheirModelsAreThere) {
    const std::string folder = "ui/scene/maincity/";
    // The old manager goes first, then the built-in files, so that the new one can get
    // configuration and models only from the published packages.
    engine::Scene::DestroyNow(m_place->Get<MainCityPeopleManager>());
    std::filesystem::remove_all(m_folder / ("builtin/" + folder));
    m_server.Publish("ui", {Bundle(folder + "config", {{"config.txt", kConfig}}, false),
                            Template(folder + "walkpeople/girl_a", false)});
    ASSERT_TRUE(Update());
    Start();
    m_place->Add<MainCityPeopleManager>();
    // The command comes before any model is there. Nobody is outside at first, and all three must
    // appear later without a second command.
    SetPeople(3);
    EXPECT_EQ(Outside().size(), 0U);
    EXPECT_TRUE(Until([&] { return Outside().size() == 3; }));
}

}  // namespace
}  // namespace game
