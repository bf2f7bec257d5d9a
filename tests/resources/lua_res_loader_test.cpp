/*
 * Runs scripts through LuaResLoader with downloaded and built-in copies of the same names side by
 * side. The update installs the downloaded ones, one of which is then damaged on disk, so the
 * cases show which copy is read and how names are matched.
 */
#include "resources/lua_res_loader.h"

#include "core/files/file_util.h"
#include "loader_test.h"

namespace game {
namespace {

TEST_F(LoaderTest, DownloadedScriptsGoBeforeBuiltinOnes) {
    const auto script = [](std::string name, std::string text) {
        return standin::ContentFile{name + "---.force",
                                    CFileUtil::CompressBytes(CFileUtil::EncryptLua(text, name))};
    };
    m_server.Publish("lua", {script("common%define.lua", "return 'new'"),
                             script("bad.lua", "return 'new'"),
                             {"plain.lua---.force", "return 'plain'"}});
    WriteBuiltin("Lua/Common/define.lua", "return 'old'");
    WriteBuiltin("Lua/bad.lua", "return 'old'");
    ASSERT_TRUE(Update());
    // It starts like a zip but cannot be unpacked, so bad falls back to the built-in text in the
    // cases below. The wait after them ends once a good copy has been fetched again.
    engine::ReplaceWholeFile(m_root + "/lua/bad.lua", "PK\x03\x04 damaged");

    engine::ScriptState scripts(LuaResLoader::Source());
    const std::pair<const char*, const char*> cases[] = {
        {"Common/define", "new"}, {"Common.define", "new"}, {"common/define.lua", "new"},
        {"bad", "old"},           {"plain", "plain"},
    };
    for (const auto& [name, text] : cases)
        EXPECT_EQ(scripts.RunFile(name).at(0).As<std::string>(), text) << name;
    EXPECT_TRUE(Until([] { return LuaResLoader::ReadFile("bad") == "return 'new'"; }));

    const std::string places = LuaResLoader::FindFileError("Common/none.lua");
    EXPECT_NE(places.find("\n\tno file './Resources/Common/none.lua'"), std::string::npos) << places;
    EXPECT_EQ(LuaResLoader::FindFileError("/a.lua"), "/a.lua");
    EXPECT_THROW(scripts.RunFile("../secret"), engine::ScriptError);
}

}  // namespace
}  // namespace game
