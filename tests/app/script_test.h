#pragma once

#include <functional>
#include <optional>
#include <string>

#include "app/sequences.h"
#include "client_test.h"
#include "core/bus/manager.h"
#include "core/scripts/lua_manager.h"
#include "folders.h"
#include "platform/engine/scene.h"
#include "platform/script/script_state.h"
#include "resources/asset_update_manager.h"

namespace game {

// The whole client, with a script of the test's own as its game.
inline void ComposeWithScript(std::function<std::string()> main) {
    static const bool s_composed = (ComposeClient(), true);
    (void)s_composed;
    LuaManager::SetLoaderSource([main = std::move(main)] {
        return engine::ScriptLoader{[main](const std::string& name) -> std::optional<std::string> {
                                        if (name == "Main.lua") return main();
                                        return std::nullopt;
                                    },
                                    nullptr};
    });
}

// The client without its servers, run by a script.
class ScriptTest : public ClientTest {
  protected:
    explicit ScriptTest(std::string main) {
        ComposeWithScript([main = std::move(main)] { return main; });
    }
    ~ScriptTest() override {
        Manager::UnInit();
        engine::Scene::Clear();
    }
    void Start(double frame_seconds = 0.1) {
        Manager::Init();
        AssetUpdateManager::Init();  // what the loading screen does
        engine::SceneObject::Create("Game")->Add<LuaManager>();
        Frames(3, frame_seconds);
    }
    // What the built-in folder holds besides: a folder of the sources.
    void AddAssets(const char* assets) {
        std::filesystem::copy(
            std::string(SOURCE_FOLDER) + assets, folder / "builtin",
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
    }
    // What a function of the script answers.
    static std::string Ask(const char* function, const engine::Value& argument = {}) {
        engine::List results = Manager::GameLua()->Global(function).RawScript()->Call(&argument, 1);
        return results.empty() ? "" : results[0].Describe();
    }
};

}  // namespace game
