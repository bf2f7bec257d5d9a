/*
 * Checks that the list of table names a script holds follows the store: the script fetches it once
 * and then sees tables added and cleared without asking again.
 */
#include "script_test.h"

namespace game {
namespace {

class LiveListTest : public ScriptTest {
  protected:
    LiveListTest()
        : ScriptTest(
              "function hold() names = BinDatabase.GetUpdateTableNameList() end "
              "function held() return table.concat(names, ' ') end") {
        Start();
    }
    static void Add(const char* name) { BinDatabase::AddTable(name, 0, "x", 0, 0); }
};

TEST_F(LiveListTest, AHeldListOfTablesChangesWithTheStore) {
    Add("a");
    Ask("hold");
    Add("b");
    EXPECT_EQ(Ask("held"), "a b");
    BinDatabase::ClearUpdateTableNameList();
    EXPECT_EQ(Ask("held"), "");
    Add("b");
    EXPECT_EQ(Ask("held"), "b");
    // Other scripts begin with what there is.
    engine::Scene::DestroyNow(engine::Scene::Find("Game"));
    Add("c");
    engine::SceneObject::Create("Game")->Add<LuaManager>();
    // The new scripts have no names yet, so they must fetch the list themselves.
    Ask("hold");
    EXPECT_EQ(Ask("held"), "b c");
}

}  // namespace
}  // namespace game
