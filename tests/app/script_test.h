#pragma once

#include <optional>
#include <string>

#include "app/sequences.h"
#include "client_test.h"
#include "core/bus/manager.h"
#include "core/scripts/lua_manager.h"
#include "platform/script/script_state.h"

namespace game {

// A running client with a script of the test's own as its game.
class ScriptTest : public ClientTest {
  protected:
    explicit ScriptTest(const char* main) {
        static const bool s_composed = (ComposeClient(), true);
        (void)s_composed;
        LuaManager::SetLoaderSource([main] {
            return engine::ScriptLoader{[main](const std::string& name) -> std::optional<std::string> {
                                            if (name == "Main.lua") return main;
                                            return std::nullopt;
                                        },
                                        nullptr};
        });
    }
    ~ScriptTest() override {
        Manager::UnInit();
        engine::Scene::Clear();
    }
    void Start() {
        Manager::Init();
        engine::SceneObject::Create("Game")->Add<LuaManager>();
        Frames(3);
    }
    // What a function of the script answers.
    static std::string Ask(const char* function) {
        engine::List results = Manager::GameLua()->Global(function).RawScript()->Call(nullptr, 0);
        return results.empty() ? "" : results[0].Describe();
    }
};

}  // namespace game
