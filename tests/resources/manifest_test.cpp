/*
 * Checks the text form of the manifests and how ManifestKeeper stores them across runs. The first
 * test turns texts into manifests and back. The others share a fixture with a writable folder and
 * a shipped one, put files there, call Load and compare what the keeper returns and leaves on
 * disk. A folder in a file's place makes a write fail, which brings out the order in which the
 * keeper writes.
 */
#include "resources/manifest.h"

#include <gtest/gtest.h>

#include "platform/system/device.h"
#include "platform/system/whole_file.h"
#include "resources/manifest_keeper.h"
#include "temporary_folder.h"

namespace game {
namespace {

TEST(Manifest, KeepsItsFormInTheFile) {
    const std::string files =
        R"({"keys":["b","a"],"values":[{"keys":["x---"],"values":[{"size":7,"md5":"12"}]},)"
        R"({"keys":[],"values":[]}]})";
    EXPECT_EQ(TextOf(*ReadLocalPkgDict(files)), files);
    const std::string server = R"({"url":"u","url_bak":"v","pkg":{"keys":["b"],"values":[{"keys":["x---"],)"
                               R"("values":[{"size":7,"ts":1700000000000,"md5":"12"}]}]}})";
    std::string written = TextOf(*ReadSvrFileDict(server));
    // The written form goes on where the server's text has its last brace, so that brace is left
    // out of the comparison.
    EXPECT_EQ(written.substr(0, server.size() - 1), server.substr(0, server.size() - 1));
    EXPECT_EQ(TextOf(*ReadSvrFileDict(written + "\n")), written);
    // Turns the time 1700000000000 into 2700000000000. That is still well-formed JSON, so the
    // refusal cannot come from a syntax error.
    written[written.find("17")] = '2';
    EXPECT_FALSE(ReadSvrFileDict(written + "\n")) << "a damaged digit";

    // Too many keys, an item that is none, no manifest at all.
    const auto damaged = ReadLocalPkgDict(
        R"({"keys":["a","b"],"values":[{"keys":["x","y","z"],"values":[{"size":"7"},{"size":7,"md5":"1"}]}]})");
    // Key b has no value and goes. Inside a, x has its size as a string and z has no value, so y
    // is what remains.
    EXPECT_EQ(TextOf(*damaged),
              R"({"keys":["a"],"values":[{"keys":["y"],"values":[{"size":7,"md5":"1"}]}]})");
    for (const char* text : {"", "x", "[]", "{}", R"({"keys":1,"values":[]})"})
        EXPECT_FALSE(ReadLocalPkgDict(text)) << text;
}

class StoredManifests : public testing::Test {
  protected:
    StoredManifests() {
        engine::Device::Change([this](engine::DeviceFacts& facts) {
            facts.persistent_folder = m_folder.Path();
            facts.streaming_assets_folder = m_shipped.Path();
        });
    }
    ~StoredManifests() override { engine::Device::Load(""); }

    std::string Path(const std::string& name) const { return m_folder / name; }
    void Write(const std::string& name, const std::string& text) const {
        engine::ReplaceWholeFile(Path(name), text);
    }
    std::string Read(const std::string& name) const {
        // A dash stands for no file, so that a missing one differs from an empty one.
        return std::filesystem::exists(Path(name)) ? engine::ReadWholeFile(Path(name)) : "-";
    }
    ManifestKeeper::Files Load() { return m_keeper.Load(m_folder.Path() + "/", m_shipped.Path() + "/"); }

    const std::string m_packages = R"({"pkg":{"ui":{"md5":"1","size":1}}})";
    const std::string m_server = R"({"url":"","url_bak":"","pkg":{"keys":[],"values":[]}})";
    const std::string m_files =
        R"({"keys":["ui"],"values":[{"keys":["a"],"values":[{"size":1,"md5":"old"}]}]})";
    const std::string m_update =
        R"({"keys":["ui"],"values":[{"keys":["a"],"values":[{"size":1,"md5":"new"}]}]})";
    TemporaryFolder m_folder;
    TemporaryFolder m_shipped;
    // Declared after the folders, so it is destroyed while they still exist.
    ManifestKeeper m_keeper;
};

TEST_F(StoredManifests, LastRunJoinsTheOnesBefore) {
    Write("asset_info_pkg.json", m_packages);
    Write("svr_file_list_utility.json", m_server);
    Write("asset_info_file_utility.json", m_files);
    Write("update_info_file_utility.json", m_update);
    // Both lists have ui/a, and the entry of the last update wins. Load then writes the joined
    // list and empties the update list, so the next start finds nothing left to join.
    EXPECT_EQ(Load().installed["ui"]["a"].md5, "new");
    EXPECT_TRUE(m_keeper.Packages().HasField("ui"));
    EXPECT_EQ(Read("asset_info_file_utility.json"), m_update + "\n");
    EXPECT_EQ(Read("update_info_file_utility.json"), "{\"keys\":[],\"values\":[]}\n");
}

// A damaged list of packages makes all content suspect. One that is missing, or cannot be read just now, does
// not.
TEST_F(StoredManifests, OnlyADamagedListCostsTheContent) {
    // The third case lacks the package's size, the fourth the pkg table, and the fifth is cut off;
    // each counts as damage. An empty pkg table is a valid list.
    const struct {
        const char* packages;
        bool is_kept;
    } cases[] = {
        {"", true},  // none
        {"{\"pkg\":{}}", true},
        {"{\"pkg\":{\"ui\":{\"md5\":\"1\"}}}", false},
        {"{}", false},
        {"{\"pkg\":", false},
    };
    for (const auto& item : cases) {
        // Made anew for each case, since a damaged list in the one before may have cost the
        // content.
        std::filesystem::create_directories(Path("ui"));
        Write("ui/a", "content");
        Write("svr_file_list_utility.json", m_server);
        std::filesystem::remove(Path("asset_info_pkg.json"));
        if (*item.packages) Write("asset_info_pkg.json", item.packages);
        Load();
        EXPECT_EQ(Read("ui/a"), item.is_kept ? "content" : "-") << item.packages;
    }
    Write("ui/a", "content");
    std::filesystem::remove(Path("asset_info_pkg.json"));
    // A folder under that name exists but cannot be read as a file, which must not be taken for
    // damage.
    std::filesystem::create_directory(Path("asset_info_pkg.json"));
    Load();
    EXPECT_EQ(Read("ui/a"), "content");
}

TEST_F(StoredManifests, ThoseOfTheApplicationComeFirst) {
    engine::ReplaceWholeFile(m_shipped / "asset_info_pkg.json", m_packages);
    engine::ReplaceWholeFile(m_shipped / "svr_file_list_utility.json", m_server);
    engine::ReplaceWholeFile(m_shipped / "asset_info_file_utility.json", m_files);
    EXPECT_EQ(Load().shipped["ui"]["a"].md5, "old");
    EXPECT_TRUE(m_keeper.Packages().HasField("ui"));
    // The writable folder had no list of packages, so the shipped one is written there as well.
    EXPECT_EQ(Read("asset_info_pkg.json"), m_packages + "\n");
}

TEST_F(StoredManifests, WhatCouldNotBeWrittenStaysDue) {
    Load();
    const AssetInfo asset{.m_asset_key = "a", .m_md5 = "new", .m_pkg_name = "ui", .m_size = 1};
    std::filesystem::remove(Path("update_info_file_utility.json"));
    std::filesystem::create_directory(Path("update_info_file_utility.json"));
    m_keeper.AddFile(asset);
    m_keeper.AddPackage("ui", JSONObject(R"({"md5":"1","size":1})"));
    m_keeper.Save();
    // False tells that something is still due. It is kept for the next attempt, which succeeds
    // below once the folder is out of the way.
    EXPECT_FALSE(m_keeper.WriteDue());
    EXPECT_EQ(Read("asset_info_pkg.json"), "-");  // its files are not on record yet

    std::filesystem::remove(Path("update_info_file_utility.json"));
    EXPECT_TRUE(m_keeper.WriteDue());
    EXPECT_EQ(Read("update_info_file_utility.json"), m_update + "\n");
    EXPECT_EQ(Read("asset_info_pkg.json"), m_packages + "\n");

    // Another folder has nothing to do with what is due for this one.
    m_keeper.AddPackage("music", JSONObject(R"({"md5":"1","size":1})"));
    // Leaves music due for the first folder. Load has to drop it, or the next WriteDue would put
    // it in the other one.
    std::filesystem::remove(Path("asset_info_pkg.json"));
    std::filesystem::create_directory(Path("asset_info_pkg.json"));
    m_keeper.Save();
    m_keeper.WriteDue();
    const TemporaryFolder other;
    m_keeper.Load(other.Path() + "/", m_shipped.Path() + "/");
    m_keeper.WriteDue();
    EXPECT_FALSE(std::filesystem::exists(other / "asset_info_pkg.json"));
}

// Killed at any moment, the client never has a package on record beside the list of another version.
TEST_F(StoredManifests, PackageIsOffTheRecordWhileItsListChanges) {
    const auto block = [&](const char* name) {
        std::filesystem::remove(Path(name));
        std::filesystem::create_directory(Path(name));
    };
    Write("asset_info_pkg.json", R"({"pkg":{"ui":{"md5":"0","size":1}}})");
    Write("svr_file_list_utility.json", m_server);
    Load();
    m_keeper.SetList("ui", std::make_shared<SvrFilePkg>(), "", "");
    m_keeper.AddPackage("ui", JSONObject(R"({"md5":"1","size":1})"));
    m_keeper.Save();
    // Blocking one file at a time tells three steps apart: ui is taken off the record, its list is
    // replaced, and ui is recorded again with md5 1. Here the first cannot be done, so the list
    // must stay as it was.
    block("asset_info_pkg.json");
    m_keeper.WriteDue();
    EXPECT_EQ(Read("svr_file_list_utility.json"), m_server);

    std::filesystem::remove(Path("asset_info_pkg.json"));
    block("svr_file_list_utility.json");
    m_keeper.WriteDue();
    // The first step has now succeeded and the second failed. A start at this point finds no ui on
    // record, rather than ui beside the wrong list.
    EXPECT_EQ(Read("asset_info_pkg.json"), "{\"pkg\":{}}\n");

    std::filesystem::remove(Path("svr_file_list_utility.json"));
    m_keeper.WriteDue();
    EXPECT_NE(Read("svr_file_list_utility.json"), "-");
    EXPECT_EQ(Read("asset_info_pkg.json"), m_packages + "\n");
}

}  // namespace
}  // namespace game
