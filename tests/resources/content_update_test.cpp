#include <gtest/gtest.h>

#include "content_device.h"
#include "core/file_util.h"

namespace game {
namespace {

using standin::ContentFile;
using ContentUpdate = ContentDevice;

std::vector<ContentFile> SomeFiles(const std::string& version = "1") {
    return {
        {"login.txt---.force", "login " + version},
        {"main.lua---.force.zip", CFileUtil::CompressBytes("main")},
        {"empty.txt---.force", ""},
        {"alone.txt---.force", "alone", false},
        {"later.txt---", "later", false},
    };
}

TEST_F(ContentUpdate, FetchesWhatIsMissingAndNothingElse) {
    m_server.Publish("ui", SomeFiles());
    m_server.Publish("sound", {{"click.bytes---.force", std::string(300'000, 'c')}});
    ASSERT_TRUE(Update());
    EXPECT_EQ(Installed("ui/login.txt"), "login 1");
    EXPECT_EQ(Installed("ui/main.lua"), "main");
    EXPECT_EQ(Installed("ui/empty.txt"), "");
    EXPECT_EQ(Installed("ui/alone.txt"), "alone");
    EXPECT_EQ(Installed("sound/click.bytes").size(), 300'000u);
    EXPECT_EQ(Requests(), 3u);  // two packages, one file
    EXPECT_TRUE(AssetUpdateManager::IsAssetDownloaded("ui", "Login.TXT", false, 10));

    // Files that nobody needs at the start come when they are asked for.
    EXPECT_FALSE(AssetUpdateManager::IsAssetDownloaded("ui", "later.txt", false, 10));
    EXPECT_FALSE(AssetUpdateManager::IsBeingFetched("ui", "later.txt"));
    EXPECT_TRUE(Until([] { return AssetUpdateManager::IsAssetDownloaded("ui", "later.txt", true, 10); }));
    EXPECT_EQ(Installed("ui/later.txt"), "later");

    Restart();
    m_server.Http().ClearFaults();
    const size_t before = Requests();
    ASSERT_TRUE(Update());
    EXPECT_EQ(Requests(), before);
    EXPECT_TRUE(AssetUpdateManager::IsAssetDownloaded("ui", "later.txt", false, 10));

    Restart();
    std::vector<ContentFile> changed = SomeFiles();
    changed[3].bytes = "changed";
    m_server.Publish("ui", changed);
    ASSERT_TRUE(Update());
    EXPECT_EQ(Installed("ui/alone.txt"), "changed");
    EXPECT_EQ(Requests(), before + 2);  // the package with its list, and the file
}

}  // namespace
}  // namespace game
