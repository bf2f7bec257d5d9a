/*
 * Feeds numbered op_new_meta tables into BinDatabase and checks what SvrMetaManager makes of them:
 * which version becomes current, and when the player is told to reload. A table is stored first
 * and then announced by a broadcast, whose handling reads the database. Reloads are seen through
 * the callback given to MsgManager, and depend on changed content as well as on the login being
 * over.
 */
#include "resources/svr_meta_manager.h"

#include <gtest/gtest.h>

#include "content_device.h"
#include "core/bus/bin_database.h"
#include "core/bus/msg_manager.h"
#include "core/settings/config_util.h"

namespace game {
namespace {

class MetaTable : public ContentUpdate {
  protected:
    MetaTable() {
        ConfigUtil::Init();
        BinDatabase::Init();
        SvrMetaManager::Init();
    }
    ~MetaTable() override {
        BinDatabase::Init();
        MsgManager::UnInit();
    }
    // The message carries an empty table, so the data has to be in BinDatabase before this is
    // called.
    static void Tell() { MsgManager::Broadcast("data:action_op_new_meta_update", engine::Table()); }
    static void Arrive(const std::string& text, int64_t number) {
        BinDatabase::AddTable("op_new_meta", 0, text, number, 0);
        Tell();
    }
    static std::string Version() { return SvrMetaManager::GetMetaData().GetString("version"); }
};

TEST_F(MetaTable, NewestOneCounts) {
    BinDatabase::AddTable("op_new_meta", 0, R"({"version":"1.4"})", 4, 0);
    BinDatabase::AddTable("op_new_meta", 0, R"({"version":"1.5"})", 5, 0);
    // Each broadcast takes one waiting table, lowest number first: 4 gives 1.4, then 5 gives 1.5.
    Tell();
    EXPECT_EQ(Version(), "1.4");
    Tell();
    EXPECT_EQ(Version(), "1.5");
    // Number 3 is behind 5 and changes nothing, whereas 6 below is newer and counts although its
    // text cannot be parsed, which leaves null data.
    Arrive(R"({"version":"1.3"})", 3);
    EXPECT_EQ(Version(), "1.5");
    Arrive("no table", 6);
    EXPECT_TRUE(SvrMetaManager::GetMetaData().IsNull());

    // The version is the player's only once its packages are there, and never lost to a missing table.
    ASSERT_TRUE(UpdatePackages(R"({"pkg":{},"version":"1.7"})"));
    AssetUpdateManager::UpdatePkgVersion();
    EXPECT_EQ(SvrMetaManager::MetaVersion, "1.7");
    AssetUpdateManager::UnInit();
    ASSERT_TRUE(UpdatePackages(""));
    AssetUpdateManager::UpdatePkgVersion();
    EXPECT_EQ(ConfigUtil::GetMetaVersion(), "1.7");
}

TEST_F(MetaTable, ReloadsAPlayerWhoseContentHasChanged) {
    std::string told;
    MsgManager::SetMsgToLuaCbk([&](std::string_view key, std::string_view text) {
        told = std::string(key) + "=" + std::string(text);
    });
    m_server.Publish("ui", {{"a.txt---.force", "a"}});
    ASSERT_TRUE(Update());
    BinDatabase::SetLoginOver(true);
    // This table describes what was just installed, so there is nothing to reload for.
    Arrive(m_server.MetaTable(true), 1);
    EXPECT_EQ(told, "");
    m_server.Publish("ui", {{"a.txt---.force", "b"}});
    Arrive(m_server.MetaTable(false), 2);
    EXPECT_EQ(told, "");
    Arrive(m_server.MetaTable(true), 3);
    EXPECT_EQ(told, "user:action_system_reload=nothing");
    told.clear();
    BinDatabase::AddTable("op_new_meta", 0, m_server.MetaTable(true), 4, 0);
    BinDatabase::FinishOneNetProtocol();
    EXPECT_TRUE(BinDatabase::GetTable("op_new_meta")) << "scripts hear of it first";
    // One that comes during the login waits for its end.
    BinDatabase::SetLoginOver(false);
    Tell();
    EXPECT_EQ(told, "");
    BinDatabase::SetLoginOver(true);
    // The broadcast during the login only left the reload pending; this call carries it out.
    SvrMetaManager::ReloadIfAsked();
    EXPECT_EQ(told, "user:action_system_reload=nothing");
    EXPECT_TRUE(AssetUpdateManager::IsFinishedBaseUpdate());
}

}  // namespace
}  // namespace game
