/*
 * Runs single Lua files through PlayOwnScript in place of the game's scripts and checks what their
 * writer is told. The first test collects failures through the handler of LuaManager, the second
 * one warnings through ScriptState::Warned. Each time the file is written first, then
 * PlayOwnScript is called, and a new LuaManager runs it.
 */
#include "app/own_script.h"

#include "app/script_test.h"
#include "platform/system/whole_file.h"
#include "temporary_folder.h"

namespace game {
namespace {

class OwnScriptTest : public ScriptTest {
  protected:
    OwnScriptTest() : ScriptTest("") {
        LuaManager::SetFailureHandler([this](const std::exception& error) { m_failure = error.what(); });
    }
    // The handler refers to this object and must not outlive it.
    ~OwnScriptTest() override { LuaManager::SetFailureHandler(nullptr); }

    TemporaryFolder m_folder;
    std::string m_failure;
};

TEST_F(OwnScriptTest, StandsInForTheGameAndNamesItsFaults) {
    // The failure is a part of the expected message; "" stands for no failure.
    static constexpr struct {
        const char* script;
        const char* failure;
    } kCases[] = {
        {"function MainInit() end", ""},
        {"print('no functions')", "my.lua: there is no function MainInit"},
        {"function MainInit() end\nx = 1 +", "my.lua:2: unexpected symbol"},
        {"local prices = require('shop.prices')\nfunction Main()\nerror(prices.oil) end", "my.lua:3: dear"},
        {"require('nowhere')", "/nowhere.lua'"},
    };
    std::filesystem::create_directories(m_folder.Path() + "/shop");
    engine::ReplaceWholeFile(m_folder.Path() + "/shop/prices.lua", "return {oil = 'dear'}");
    // Kept to be put back before each case, so that none builds on the loader that the case before
    // left.
    const auto game = LuaManager::LoaderSource();
    for (const auto& test : kCases) {
        LuaManager::SetLoaderSource(game);
        m_failure.clear();
        engine::ReplaceWholeFile(m_folder.Path() + "/my.lua", test.script);
        PlayOwnScript(m_folder.Path() + "/my.lua");
        engine::SceneObject::Create("Game")->Add<LuaManager>();
        EXPECT_NE(m_failure.find(test.failure), std::string::npos) << test.script << "\n" << m_failure;
        // Needed for the case without a failure, since the search for "" above succeeds in any
        // message.
        EXPECT_EQ(m_failure.empty(), !*test.failure) << m_failure;
        // Removes the object Game with its LuaManager before the next case creates another.
        engine::Scene::Clear();
    }
    // A folder is not a script.
    EXPECT_THROW(PlayOwnScript(m_folder.Path()), engine::Error);
}

TEST_F(OwnScriptTest, IsToldOnceWhatItAsksInVain) {
    // Static, because the function below captures nothing and could not reach a local variable.
    static std::string s_told;
    s_told.clear();
    engine::ScriptState::Warned = [](const char* text) { s_told += std::string(text) + "\n"; };
    engine::ReplaceWholeFile(m_folder.Path() + "/my.lua",
                             "function Main() for i = 1, 2 do ZRUI.SetText({'a'}, nil, 'title_lb') end\n"
                             "MsgManager.AddListener('harbour:bell', misspelt)\n"
                             "ZRUtil.BroadcastMsgToClient('harbour:bell', '')\n"
                             "MsgManager.AddListener('harbour:bell', function() end)\n"
                             "ZRUtil.BroadcastMsgToClient('harbour:bell', '')\n"
                             "require('label')('oil_lb')\n"
                             "local quay = SceneObject.Create('quay').transform\n"
                             "ZRUI.SetLocalScale(1, 1, 1, quay, 'crate') ZRUI.SetIcon('1001-31', quay)\n"
                             "for i = 1, 20 do ZRUI.SetLayer(1, quay, 'crate' .. i) end end\n"
                             "ZRFileUtil.SaveString(ZRUtil.GetPersistentDataPath() .. 'cellar/oil', '5')\n"
                             "function MainInit() end");
    LuaManager::SetLoaderSource([] {
        engine::ScriptLoader game;
        game.read = [](const std::string&) {
            return "return function(path) ZRUI.SetText({'a'}, nil, path) end";
        };
        return game;
    });
    PlayOwnScript(m_folder.Path() + "/my.lua");
    engine::SceneObject::Create("Game")->Add<LuaManager>();
    // Warnings of later tests must not end up in s_told.
    engine::ScriptState::Warned = nullptr;
    std::string each_crate;
    for (int i = 1; i <= 10; ++i)
        each_crate += "my.lua:9: nothing at \"crate" + std::to_string(i) + "\" below quay\n";
    EXPECT_EQ(s_told, "my.lua:10: a file could not be saved: " + (folder / "data/cellar/oil") +
                          ": No such file or directory\n"
                          "my.lua:1: [ZRUI Error]:GetTrans trans null : path is title_lb\n"
                          "my.lua:1: [ZRUI Error]:SetText trans null,path:title_lb,str:table\n"
                          "my.lua:2: ## Register LuaFunction null. ## key = harbour:bell\n"
                          "my.lua:3: nobody listens to \"harbour:bell\"\n"
                          "my.lua:6: [ZRUI Error]:GetTrans trans null : path is oil_lb\n"
                          "my.lua:6: [ZRUI Error]:SetText trans null,path:oil_lb,str:table\n"
                          "my.lua:8: nothing at \"crate\" below quay\n"
                          "my.lua:8: no ZRIcon on quay\n" +
                          each_crate + "my.lua:9: and so on\n");
}

}  // namespace
}  // namespace game
