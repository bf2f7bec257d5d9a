/*
 * Loads the battle scene and drives it as scripts do: commands go out as bus messages with JSON
 * text, and the answers to the scripts are collected in m_told. The usual order is SendCommanders,
 * Enter, PlaceCommander, then action_battle_begin and some frames. Enemy ids and commander ids
 * refer to the list that SendCommanders sent, so that list has to go first. Own, Enemy and Now
 * look into the running battle, while Told counts what the scripts heard.
 */
#pragma once

#include <string>
#include <vector>

#include "battle/control/battle.h"
#include "battle/control/battle_brief.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/describe_battle.h"
#include "battle/units/ai_character_troop.h"
#include "core/bus/msg_manager.h"
#include "folders.h"
#include "platform/paths/paths.h"
#include "platform/system/random.h"
#include "resources/loader_test.h"

namespace game {

// The battle scene with the sample game's models, commanded over the bus as scripts do.
class BattleSceneTest : public LoaderTest {
  protected:
    // The package folders are published before Update and Start, and the script callback is set
    // before the first scene loads, so m_told also has what the scene says while loading.
    BattleSceneTest() {
        engine::DescribePaths();
        DescribeBattle();
        engine::Device::Change(
            [](engine::DeviceFacts& facts) { facts.builtin_folder = SOURCE_FOLDER "/content/builtin"; });
        for (const char* package : {"ui", "3dui", "music"})
            m_server.PublishFolder(package, std::string(SOURCE_FOLDER "/content/packages/") + package);
        EXPECT_TRUE(Update());
        Start();
        MsgManager::SetMsgToLuaCbk([this](std::string_view key, std::string_view text) {
            // A text without data leaves the bare key, but an empty text that has data still adds
            // the space, so such an entry ends in a blank.
            m_told.push_back(std::string(key) + (text.data() ? " " + std::string(text) : ""));
            // Runs after the entry is stored, and within the message itself, so a hook can
            // interrupt the sender halfway through its work.
            if (m_on_told) m_on_told(std::string(key));
        });
        NewScene();
    }
    ~BattleSceneTest() override {
        // The callback holds this, so it goes first; clearing the scene may still send messages.
        MsgManager::SetMsgToLuaCbk({});
        engine::Scene::Clear();
        MsgManager::UnInit();
    }

    // Does not remove an earlier scene. A failed ASSERT_TRUE leaves just this method, so the
    // caller goes on with the old m_battle.
    void NewScene() {
        m_scene = ResMgr::LoadScene("ui/scene/rtsbattle/battle_scene", {}, {});
        ASSERT_TRUE(m_scene);
        m_battle = m_scene->Get<BattleSceneMgr>();
        Frames(1);
    }

    void Send(const std::string& action, const std::string& json = "{}") {
        MsgManager::Broadcast("RTSBattle:" + action, engine::Table{{"str", json}});
    }

    // Stats of commander 1, 2 ...: attack and hit points; they stand a few cells apart.
    struct Commander {
        // Sent as a0 and a1.
        int attack, hp;
        int type = 0;
        float range = 1;
    };
    // Ids are not in the JSON; a commander's id is his place in the list, counted from 1. {300,
    // 3000, 2} becomes a0 300, a1 3000, a4 1.000000 and a7 2.
    void SendCommanders(const std::vector<Commander>& commanders) {
        std::string list;
        for (const Commander& one : commanders)
            list += (list.empty() ? "" : ",") + std::string(R"({"a0":)") + std::to_string(one.attack) +
                    R"(,"a1":)" + std::to_string(one.hp) + R"(,"a2":30,"a3":10,"a4":)" +
                    std::to_string(one.range) + R"(,"a5":1,"a6":1,"a7":)" + std::to_string(one.type) +
                    R"(,"a8":1,"a9":15})";
        Send("action_parse_commander_info", "[" + list + "]");
    }

    static std::string Place(float x, float z, int direction) {
        return R"({"pos":{"x":)" + std::to_string(x) + R"(,"y":0,"z":)" + std::to_string(z) +
               R"(},"direction":)" + std::to_string(direction) + "}";
    }

    // Until troops can be placed. The enemies are commanders of the list above.
    void Enter(const std::string& enemy_ids = "2", const std::string& skills = "") {
        // There are two enemy places and three own ones. enemy_ids is pasted into the array: "2,2"
        // fills both enemy places with commander 2, and "" leaves the field without enemies.
        Send("action_enter_detect");
        Send("action_init_troop_pos", R"({"enemy_pos":[)" + Place(50, 56, 5) + "," + Place(54, 56, 5) +
                                          R"(],"self_pos":[)" + Place(50, 50, 1) + "," + Place(54, 50, 1) +
                                          "," + Place(46, 50, 3) + R"(],"enemy_id":[)" + enemy_ids + "]}");
        Send("action_on_scene_loaded", R"({"map_id":7})");
        // Both fields are strings, so the inner JSON travels escaped inside the outer one. The
        // honor_point of 45 is what tests later read as m_command_point.
        JSONObject attack(JSONObject::Type::OBJECT);
        attack.AddField("enter_param",
                        JSONObject::StringJson(R"({"troop":[{"m_id":4,"m_save_num":150}],"skill":[)" +
                                               skills + R"(],"floor_id":3,"honor_point":45})"));
        attack.AddField("battle_key", JSONObject::StringJson("1234"));
        Send("action_enter_attack", attack.ToString());
    }
    // Places count from 1 in the order of self_pos, so place 3 is the one at x 46.
    void PlaceCommander(int id, int place) {
        Send("action_create_commander",
             R"({"commander_id":)" + std::to_string(id) + R"(,"pos_index":)" + std::to_string(place) + "}");
    }

    // An index past the end throws instead of reading beyond the list.
    AICharacterTroop* Own(size_t index = 0) const {
        return Now().targets.m_attacker_troop_list.at(index).Get();
    }
    AICharacterTroop* Enemy(size_t index = 0) const {
        return Now().targets.m_defender_troop_list.at(index).Get();
    }

    // Needs a running battle: Current() is null once the scene has been quit.
    Battle& Now() const { return *m_battle->Current(); }

    // Compares whole entries, so a bare key does not count messages that carried text.
    size_t Told(const std::string& text) const {
        return static_cast<size_t>(std::count(m_told.begin(), m_told.end(), text));
    }

    // Plain pointers that nothing resets when the scene is destroyed; use them again after
    // NewScene.
    engine::SceneObject* m_scene = nullptr;
    BattleSceneMgr* m_battle = nullptr;
    std::vector<std::string> m_told;  // to the scripts: key and text
    std::function<void(const std::string& key)> m_on_told;
};

}  // namespace game
