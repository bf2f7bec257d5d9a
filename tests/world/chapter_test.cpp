/*
 * Plays a chapter map through its message interface and checks what the scene shows afterwards.
 * The fixture writes small templates, builds the tree of nodes, roads and cards, and adds the
 * manager last. A test then broadcasts numbered commands as JSON text, lets some frames pass and
 * compares positions, scales, facings and child names. Type 1 opens a chapter and is the first
 * command in every test. Where a check follows an animated command with no frame between them, it
 * sees the start of the move.
 */
#include "core/bus/msg_manager.h"
#include "platform/engine/animator.h"
#include "platform/tween/tween.h"
#include "resources/loader_test.h"
#include "world/chapter/rpg_select_chapter_manager.h"
#include "world/describe_world.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Transform;
using engine::Vector3;

class ChapterTest : public LoaderTest {
  protected:
    // Nodes count from 1 to 12. There are 11 roads, one fewer than nodes, and four cards, at nodes
    // 3, 6, 9 and 12.
    static constexpr int kNodes = 12;

    ChapterTest() {
        engine::DescribeTween();
        DescribeChapter();
        // The files are written under lower-case names, and the tests find the models under such
        // names too, for example "rpg_opened_node".
        for (const char* file : {"RPG_opened_node", "RPG_unopened_node", "RPG_unopened_node_boss",
                                 "RPG_role_card/RPG_role_70", "RPG_role_card/RPG_role_71"})
            WriteBuiltin("ui/scene/rpgselectchapter/" + LowerCase(file) + ".template.json");
        WriteBuiltin("animation/hero.asset.json", R"({"class": "AnimatorController", "states": [
            {"name": "Idle"}, {"name": "Win"}, {"name": "Run"}]})");
        // A dragon's name ends in card type and stage, so type 7 at stage 2 has a template of its
        // own here. Type 8 has none, and a later test relies on that.
        for (const char* model : {"mira", "tom", "dragon_7_2", "dragon_10021_1"})
            WriteBuiltin("ui/high/character/" + std::string(model) + ".template.json",
                         R"({"components": {"Animator": {"controller": {"$asset": "animation/hero"}}}})");
        Start();
        // The first letter picks the ending: hero and monster get "_model_root", eff and bubble
        // get "_root".
        for (const char* root : {"hero", "monster", "eff", "bubble"})
            Make("model_root/" + std::string(root) +
                 (*root == 'b' || *root == 'e' ? "_root" : "_model_root"));
        const std::string map = "scene_root/RpgSelectChapter_map_3/";
        Make(map + "map_bg_root/Chest");
        for (int i = 1; i <= kNodes; ++i) {
            const std::string number = std::to_string(i), chapter = map + "chapter_root/";
            // The x of a node is its number, so a position seen in a test tells which node it came
            // from.
            Make(chapter + "opened_node_root/opened_node_" + number).SetLocalPosition({float(i), 1, 0});
            Make(chapter + "unopened_node_root/unopened_node_" + number).SetLocalPosition({float(i), 1, 0});
            if (i < kNodes) Make(chapter + "road_root/road_" + number);
            if (i % 3 != 0) continue;
            const std::string card = chapter + "resule_info_root/info_item_" + number;
            Make(card + "/role_root/image_role");
            for (const char* star : {"1", "2", "3"})
                Make(card + "/stars_root/star_" + std::string(star));
        }
        // The manager comes after the whole tree, so that whatever it looks up when it starts is
        // already there.
        m_place->Add<RPGSelectChapterManager>();
    }
    // The bus is reached through static functions and is shared by all tests in the process, so
    // each test has to close it before the next one begins.
    ~ChapterTest() override { MsgManager::UnInit(); }

    // With all that is missing on the way.
    Transform& Make(const std::string& path) const {
        Transform* at = &m_place->GetTransform();
        // Handles one name per turn. With "a/b", the first turn takes "a" and moves begin to 2,
        // the second finds no further slash, takes "b" up to the size of 3 and moves begin to 4,
        // which ends the loop.
        for (size_t begin = 0; begin <= path.size();) {
            const size_t end = std::min(path.find('/', begin), path.size());
            const std::string name = path.substr(begin, end - begin);
            // A child that exists is reused, which lets the tests call this as a lookup as well. A
            // misspelt path is not reported: it creates a new object, and the check then looks at
            // that one.
            Transform* next = at->Find(name);
            at = next ? next : &SceneObject::Create(name, at)->GetTransform();
            begin = end + 1;
        }
        return *at;
    }
    // Takes only the inside of a JSON object and adds the braces here; the number in "type"
    // selects the command.
    static void Do(const std::string& command) {
        MsgManager::Broadcast("RPGSelectChapter:allAction", engine::Table{{"str", "{" + command + "}"}});
    }
    Transform& Chapter(const std::string& path) const {
        return Make("scene_root/RpgSelectChapter_map_3/chapter_root/" + path);
    }
    Transform& Models(const std::string& path) const { return Make("model_root/" + path); }
    // Puts a space after every name, so a single child reads "hero " and no child reads as an
    // empty string. Leftover models therefore show up in a comparison.
    static std::string Children(const Transform& place) {
        std::string names;
        for (const Transform* child : place.Children())
            names += child->Name() + " ";
        return names;
    }
};

TEST_F(ChapterTest, NodesRoadsAndCardsComeWhenTold) {
    Do(R"("type": 1, "chapter_id": 3)");
    // The entries match those of models and node by index: entry i is shown by command type 12 +
    // i, so the road in entry 2 is shown by type 14.
    const std::string things[] = {"opened_node_root/opened_node_12", "unopened_node_root/unopened_node_6",
                                  "road_root/road_11", "resule_info_root/info_item_3"};
    const char* models[] = {"rpg_opened_node ", "rpg_unopened_node_boss ", "", ""};
    for (const std::string& thing : things)
        EXPECT_FALSE(Chapter(thing).Owner().IsActive()) << thing;

    engine::LogCapture log;
    // A card needs the boss that type 21 names. Without it the command is logged and the card
    // stays hidden.
    Do(R"("type": 15, "nodeIndex": 3, "isShow": true, "needAnim": true)");
    EXPECT_TRUE(log.Contains("RPGSelectChapter:allAction")) << "no boss is known yet";
    EXPECT_FALSE(Chapter(things[3]).Owner().IsActive());
    // Two stars out of three switch the third one off and move the row half a unit to the left.
    Do(R"("type": 21, "nodeIndex": 3, "star": 2, "boss_id": 70)");
    const Transform& stars = Chapter(things[3] + "/stars_root");
    EXPECT_EQ(stars.LocalPosition().x, -0.5f);
    EXPECT_FALSE(stars.GetChild(2)->Owner().IsActiveSelf());

    for (int i = 0; i < 4; ++i) {
        const int node[] = {12, 6, 11, 3};
        Do(R"("type": )" + std::to_string(12 + i) + R"(, "nodeIndex": )" + std::to_string(node[i]) +
           R"(, "isShow": true, "needAnim": true)");
        EXPECT_TRUE(Chapter(things[i]).Owner().IsActive()) << things[i];
        // Only nodes get a model as a direct child. The road and the card are left out of this
        // comparison, as the card has children from the fixture anyway.
        EXPECT_EQ(i < 2 ? Children(Chapter(things[i])) : "", models[i]);
    }
    EXPECT_EQ(Children(Chapter(things[3] + "/role_root/image_role")), "rpg_role_70 ");
    // No frame has passed, so these are starting values: the opened node is 25 above its place at
    // y 1, the unopened one 24 above, the road has no width and the card is 1.8 too low.
    EXPECT_EQ(Chapter(things[0]).Position(), (Vector3{12, 26, 0}));
    EXPECT_EQ(Chapter(things[1]).Position(), (Vector3{6, 25, 0}));
    EXPECT_EQ(Chapter(things[2]).LocalScale(), (Vector3{0, 1, 1}));
    EXPECT_EQ(Chapter(things[3]).Position(), (Vector3{0, -1.8f, 0}));
    EXPECT_EQ(stars.GetChild(0)->LocalScale(), Vector3());
    // The star index counts from 1, so this is child 0. Its scale is zero until this command.
    Do(R"("type": 16, "nodeIndex": 3, "starIndex": 1)");
    Frames(6);
    EXPECT_EQ(Chapter(things[0]).Position(), (Vector3{12, 1, 0}));
    EXPECT_EQ(Chapter(things[1]).Position(), (Vector3{6, 1, 0}));
    EXPECT_EQ(Chapter(things[2]).LocalScale(), Vector3::One());
    EXPECT_EQ(Chapter(things[3]).Position(), Vector3());
    EXPECT_EQ(stars.GetChild(0)->LocalScale(), Vector3::One());

    Do(R"("type": 23, "nodeIndex": 5, "isShow": true)");
    EXPECT_EQ(Models("bubble_root").Position(), (Vector3{5, 1, 0}));
    Do(R"("type": 22, "showEff": false)");
    EXPECT_FALSE(Make("scene_root/RpgSelectChapter_map_3/map_bg_root/Chest").Owner().IsActive());
}

TEST_F(ChapterTest, WhatIsSetAnewDuringAMoveStandsStill) {
    const std::string node = "opened_node_root/opened_node_2";
    // This child is not a model of the manager. It has to survive the second opening of the
    // chapter, while the node's model must not appear twice.
    Make("scene_root/RpgSelectChapter_map_3/chapter_root/" + node + "/tap_area");
    Do(R"("type": 1, "chapter_id": 3)");
    Do(R"("type": 12, "nodeIndex": 2, "isShow": true, "needAnim": true)");
    Frames(1);
    // Opens the chapter again while the node is still falling. The old move must not go on pulling
    // at a node that has been reset.
    Do(R"("type": 1, "chapter_id": 3)");
    Do(R"("type": 12, "nodeIndex": 2, "isShow": true, "needAnim": true)");
    Frames(1);
    Make("scene_root").SetPosition({0, 0, 50});  // the player pulls at the map
    Frames(4);
    EXPECT_EQ(Chapter(node).Position(), (Vector3{2, 1, 50}));
    EXPECT_EQ(Children(Chapter(node)), "tap_area rpg_opened_node ");

    Do(R"("type": 2, "name": "mira")");
    // Sets the hero down, sends it walking and, two frames later, sets it down again. If the walk
    // lived on, the hero would end at x 5 and not at 0.
    Do(R"("type": 4, "target_pos": "0,0,0", "next_pos": "5,0,0", "needAnim": false)");
    Do(R"("type": 5, "target_pos": "5,0,0")");
    Frames(2);
    Do(R"("type": 4, "target_pos": "0,0,0", "next_pos": "0,0,5", "needAnim": false)");
    Frames(8);
    const Transform* hero = Models("hero_model_root").GetChild(0);
    EXPECT_EQ(hero->Position(), (Vector3{0, 0.2f, 0}));
    EXPECT_EQ(hero->Forward(), Vector3::Forward());
    Do(R"("type": 4, "target_pos": "0,0,0", "next_pos": "5,0,0", "needAnim": false)");
    // The hero already stands at the target, so the way there has no direction; it has to keep the
    // facing that next_pos gave it.
    Do(R"("type": 5, "target_pos": "0,0,0")");
    Frames(8);
    EXPECT_EQ(hero->Forward(), Vector3::Right()) << "it was there already";

    Do(R"("type": 6, "cardType": 7, "stage": 2)");
    Do(R"("type": 7, "target_pos": "4,0,0", "needAnim": true)");
    Frames(1);
    // Sends the monster away one frame into its arrival. It ends 5 below its standing height of
    // 0.2, at -4.8, so the arrival no longer has a say.
    Do(R"("type": 9)");
    Frames(10);
    EXPECT_EQ(Models("monster_model_root").GetChild(0)->Position(), (Vector3{4, -4.8f, 0}));

    Make("scene_root").SetPosition({100, 0, 0});  // the player has pulled the map aside
    Do(R"("type": 23, "nodeIndex": 2, "isShow": true)");
    EXPECT_EQ(Models("bubble_root").Position(), (Vector3{102, 1, 0}));
    // The second round, without animation, replaces moves that the first has just begun. As no
    // frame follows, the final values must be there at once.
    for (const char* needs_animation : {"true", "false"}) {
        Do(R"("type": 13, "nodeIndex": 2, "isShow": true, "needAnim": )" + std::string(needs_animation));
        Do(R"("type": 14, "nodeIndex": 2, "isShow": true, "needAnim": )" + std::string(needs_animation));
    }
    EXPECT_EQ(Chapter("unopened_node_root/unopened_node_2").Position(), (Vector3{102, 1, 0}));
    EXPECT_EQ(Chapter("road_root/road_2").LocalScale(), Vector3::One());
}

TEST_F(ChapterTest, ALateModelStandsWhereItWasSent) {
    m_server.Publish("ui",
                     {Template("ui/high/character/late", false),
                      Bundle("ui/high/character/dragon_9", {{"dragon_9_1.template.json", "{}"}}, false)});
    ASSERT_TRUE(Update());
    Start();
    // Switching the place off and on has the manager enabled anew after the second start.
    m_place->SetActive(false);
    m_place->SetActive(true);
    Do(R"("type": 1, "chapter_id": 3)");
    Do(R"("type": 2, "name": "late")");
    Do(R"("type": 4, "target_pos": "1,0,0", "next_pos": "5,0,0", "needAnim": true)");
    // All three hero commands arrive before there is a model. Once loaded, it stands at the last
    // target, 0.2 above it, and faces the way it would have walked.
    Do(R"("type": 5, "target_pos": "5,0,0")");
    const Transform& root = Models("hero_model_root");
    ASSERT_EQ(root.ChildCount(), 0);
    ASSERT_TRUE(Until([&] { return root.ChildCount() == 1; }));
    EXPECT_EQ(root.GetChild(0)->Position(), (Vector3{5, 0.2f, 0}));
    EXPECT_EQ(root.GetChild(0)->Forward(), Vector3::Right());

    // Until a monster's own model is there, the usual one stands in.
    const Transform& monsters = Models("monster_model_root");
    Do(R"("type": 6, "cardType": 9, "stage": 1)");
    Do(R"("type": 7, "target_pos": "4,0,0", "needAnim": true)");
    ASSERT_EQ(Children(monsters), "monster ");
    // Both monsters bear the same name, so only this reference can tell them apart: it turns false
    // when the first one is destroyed.
    const engine::Ref<Transform> substitute = monsters.GetChild(0);
    ASSERT_TRUE(Until([&] { return !substitute; }));
    ASSERT_EQ(Children(monsters), "monster ");
    EXPECT_EQ(monsters.GetChild(0)->Position(), (Vector3{4, 0.2f, 0}));
}

TEST_F(ChapterTest, HeroWalksAndMonsterGuards) {
    Do(R"("type": 1, "chapter_id": 3)");
    Do(R"("type": 2, "name": "mira")");
    const Transform& hero_root = Models("hero_model_root");
    ASSERT_EQ(Children(hero_root), "hero ");
    const engine::Ref<Transform> hero = hero_root.GetChild(0);
    Do(R"("type": 4, "target_pos": "1,2,3", "next_pos": "5,2,3", "needAnim": true)");
    // An animated arrival starts at y 20 with x and z already right, and ends at the target's 2
    // plus 0.2.
    EXPECT_EQ(hero->Position(), (Vector3{1, 20, 3}));
    EXPECT_EQ(hero->Forward(), Vector3::Right());
    Frames(4);
    EXPECT_EQ(hero->Position(), (Vector3{1, 2.2f, 3}));
    Do(R"("type": 5, "target_pos": "1,2,9")");
    Frames(8);
    EXPECT_EQ(hero->Position(), (Vector3{1, 2.2f, 9}));
    EXPECT_EQ(hero->Forward(), Vector3::Forward());
    Do(R"("type": 3, "action": "Run")");
    EXPECT_TRUE(hero->Owner().Get<engine::Animator>()->IsInState("Run"));
    // A new hero replaces the old one, so the reference turns false and the root still has exactly
    // one child.
    Do(R"("type": 2, "name": "tom")");
    EXPECT_FALSE(hero);
    EXPECT_EQ(Children(hero_root), "hero ");

    const Transform& monster_root = Models("monster_model_root");
    for (const char* card : {"7", "8"}) {  // there is no dragon 8: another one stands in
        Do(R"("type": 6, "stage": 2, "cardType": )" + std::string(card));
        ASSERT_EQ(Children(monster_root), "monster ") << card;
    }
    const auto* animator = monster_root.GetChild(0)->Owner().Get<engine::Animator>();
    Do(R"("type": 8, "action": "Idle")");
    // The monster goes from Idle to Win between the 48th and the 52nd frame after the command,
    // with no further command.
    Frames(48);
    EXPECT_TRUE(animator->IsInState("Idle"));
    Frames(4);
    EXPECT_TRUE(animator->IsInState("Win"));
    Do(R"("type": 7, "target_pos": "4,0,0", "needAnim": false)");
    Do(R"("type": 9)");
    Frames(10);
    EXPECT_EQ(monster_root.GetChild(0)->Position(), (Vector3{4, -4.8f, 0}));

    // Type 20 empties the model roots and scene_root. Calling Chapter after this would build an
    // empty path again rather than find the old one.
    Do(R"("type": 20)");
    EXPECT_EQ(Children(monster_root) + Children(hero_root) + Children(Make("scene_root")), "");
    Do(R"("type": 2, "name": "mira")");
    EXPECT_EQ(Children(hero_root), "") << "a closed map takes no commands";
}

}  // namespace
}  // namespace game
