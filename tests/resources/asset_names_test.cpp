/*
 * Checks how asset keys are split and how a listed asset is found among the files that come with
 * the application. The fixture lays out an application folder in a temporary place; a test fills
 * it with lists and files, starts the manager and then asks for assets by name. The answers are a
 * type, a path and the name as it is listed.
 */
#include "resources/asset_names.h"

#include <gtest/gtest.h>

#include "content_device.h"
#include "core/files/digest.h"
#include "core/files/file_util.h"

namespace game {
namespace {

// The key is cut at "---" and empty pieces are dropped: the first piece left is the name, the
// second the features. So "---a.txt------.option---more" gives a.txt and .option, while a key
// without "---" gives neither.
TEST(AssetNames, KeysHoldNameAndFeatures) {
    const struct {
        std::string_view key, name, param;
    } cases[] = {
        {"ui%login.assetbundle---.force.zip", "ui%login.assetbundle", ".force.zip"},
        {"a.txt---", "a.txt", ""},
        {"a.txt", "", ""},
        {"---a.txt------.option---more", "a.txt", ".option"},
        {"---", "", ""},
    };
    for (const auto& item : cases) {
        EXPECT_EQ(SplitAssetKey(item.key).name, item.name) << item.key;
        EXPECT_EQ(SplitAssetKey(item.key).param, item.param) << item.key;
    }
    EXPECT_EQ(BundleName("UI/Login"), "ui%login.assetbundle");
}

class ListedAssets : public ContentDevice {
  protected:
    ListedAssets() {
        SwitchOn(m_folder.Path());
        m_application = m_folder / "application/AssetSvr/Android/";
        std::filesystem::create_directories(m_application + "ui");
    }
    // What the application brings along: lists, and files as they lie in its package.
    void Ship(const std::string& name, const std::string& content) {
        engine::ReplaceWholeFile(m_application + name, content);
    }

    TemporaryFolder m_folder;
    std::string m_application;
};

TEST_F(ListedAssets, AreFoundWhereTheirCurrentCopyIs) {
    const std::string png = Md5Text("PNG"), text = Md5Text("text");
    const auto item = [](const std::string& md5) { return R"({"size":4,"ts":17,"md5":")" + md5 + "\"}"; };
    Ship("asset_info_pkg.json", R"({"pkg":{"ui":{"md5":"1","size":1,"op_md5":"1"}}})");
    // Both lists name the same assets, but in the application's own list a compressed one ends in
    // .zip. The server lists gone.lua, which is not shipped.
    Ship("svr_file_list_utility.json",
         R"({"url":"http://one","url_bak":"http://two","pkg":{"keys":["ui"],"values":[{"keys":)"
         R"(["a%b.png---","zipped.txt---","broken.txt---","gone.lua---.force","a.b.png---"],"values":[)" +
             item(png) + "," + item(text) + "," + item("other") + "," + item("x") + "," + item(png) +
             "]}]}}");
    Ship(
        "asset_info_file_utility.json",
        R"({"keys":["ui"],"values":[{"keys":["a%b.png---","zipped.txt.zip---","broken.txt.zip---","a.b.png---"],)"
        R"("values":[)" +
            item(png) + "," + item(text) + "," + item("other") + "," + item(png) + "]}]}");
    // The % of a listed name is @ in the name of the shipped file.
    Ship("ui/a@b.png", "PNG");
    for (const char* name : {"ui/zipped.txt.zip", "ui/broken.txt.zip"})
        Ship(name, CFileUtil::CompressBytes("text"));

    AssetUpdateManager::Init();
    AssetUpdateManager::CheckBaseFile({});
    // The name goes both ways: asked for as A%b it comes back as listed, a%b.png. The path is
    // emptied when nothing is found.
    std::string path, name = "A%b";
    EXPECT_EQ(AssetUpdateManager::GetAssetType(path, "ui", name), AssetType::TEXTURE);
    EXPECT_EQ(name, "a%b.png");
    EXPECT_EQ(path, m_application + "ui/a@b.png");
    name = "zipped.txt";
    EXPECT_EQ(AssetUpdateManager::GetAssetType(path, "ui", name), AssetType::TEXT);
    EXPECT_EQ(engine::ReadWholeFile(path), "text");
    name = "a.b.png";
    EXPECT_EQ(AssetUpdateManager::GetAssetType(path, "ui", name), AssetType::TEXTURE);
    for (const char* missing : {"gone", "gone.lua", "broken.txt", "unlisted.txt", ""}) {
        name = missing;
        EXPECT_EQ(AssetUpdateManager::GetAssetType(path, "ui", name), AssetType::NONE) << missing;
        EXPECT_EQ(path, "") << missing;
    }
    EXPECT_EQ(Installed("ui/broken.txt"), "-");  // its content is not what the list says
    EXPECT_EQ(AssetUpdateManager::GetAssetLoadFullPath("ui", "unlisted"), "");

    // A copy, so that the counts set here do not touch the manager's record. A count of 4 still
    // gives the first address and 5 the second. The % is written as %25, and the 17 at the end is
    // the listed ts.
    AssetInfo asset = *AssetUpdateManager::GetAssetInfo("ui", "a%B.png");
    asset.m_retry_times = 4;
    EXPECT_EQ(AssetUpdateManager::GetRealUrl(asset), "http://one/ui/a%25b.png---.17");
    asset.m_retry_times = 5;
    EXPECT_EQ(AssetUpdateManager::GetRealUrl(asset), "http://two/ui/a%25b.png---.17");
}

TEST_F(ListedAssets, BackEndsOfOneKindShareTheirContent) {
    UrlReplaceModel::BACKSTAGE_SELECT = BACKSTAGE_SELECT_TYPE::alpha_dev;
    AssetUpdateManager::Init();
    EXPECT_EQ(AssetUpdateManager::GetAssetPath(), m_folder / "data/AssetBundles/Android/dev/");
}

}  // namespace
}  // namespace game
