/*
 * Checks how the settings file, the machine's own values and changes at run time make up the
 * device facts, and what is built on them: data folders, answers to Android calls and saved player
 * settings. The tests load settings through the fixture or change the facts directly, then read
 * them back. The last test is about memory limits only.
 */
#include "platform/system/device.h"

#include <gtest/gtest.h>

#include <memory>
#include <new>
#include <string>
#include <vector>

#include "platform/system/data_folder.h"
#include "platform/system/error.h"
#include "platform/system/log.h"
#include "platform/system/player_settings.h"
#include "platform/system/whole_file.h"
#include "temporary_folder.h"

namespace engine {
namespace {

// Load() goes through a real file, because relative folders are resolved against the place of that
// file and mistakes are reported with its name. The destructor puts the default facts back for
// other tests.
class DeviceTest : public testing::Test {
  protected:
    void Load(const std::string& text) {
        ReplaceWholeFile(m_folder / "platform.json", text);
        Device::Load(m_folder / "platform.json");
    }
    ~DeviceTest() override { Device::Load(""); }

    TemporaryFolder m_folder;
};

TEST_F(DeviceTest, SettingsReplaceTheMachinesFacts) {
    Load(R"({"persistent_folder": "data/", "streaming_assets_folder": "/srv/app", // a comment
             "platform": "ios", "reachability": "carrier", "screen_width": 720, "model": "iPhone10,3",
             "supports_etc2": false, "run_seconds": 2.5, "services": {"store": {"price": 3}}})");
    auto facts = Device::Facts();
    EXPECT_EQ(facts->persistent_folder, m_folder / "data");
    EXPECT_EQ(facts->streaming_assets_folder, "/srv/app");
    EXPECT_EQ(facts->platform, PlatformKind::Ios);
    EXPECT_EQ(facts->reachability, Reachability::CarrierData);
    EXPECT_EQ(facts->screen_width, 720);
    EXPECT_FALSE(facts->supports_etc2);
    EXPECT_EQ(facts->run_seconds, 2.5);
    EXPECT_GT(facts->system_memory, 0) << "still the machine's own";
    EXPECT_EQ(Device::Service("store"), R"({"price":3})");
    EXPECT_EQ(Device::Service("maps"), "{}");

    Device::Change([](DeviceFacts& changed) { changed.reachability = Reachability::None; });
    EXPECT_EQ(Device::Facts()->reachability, Reachability::None);
    EXPECT_EQ(facts->reachability, Reachability::CarrierData) << "a snapshot stays";
}

TEST_F(DeviceTest, ClientsOfOneMachineHaveDataOfTheirOwn) {
    // An address with a scheme is left as it is; only the plain "data" is joined to the folder of
    // the settings.
    Load(R"({"persistent_folder": "data", "streaming_assets_folder": "jar:file:///app.apk!/assets"})");
    EXPECT_EQ(Device::Facts()->streaming_assets_folder, "jar:file:///app.apk!/assets");
    const auto folder = [] { return Device::Facts()->persistent_folder; };
    auto first = std::make_unique<DataFolder>();
    EXPECT_EQ(folder(), m_folder / "data");
    const DataFolder second;
    EXPECT_EQ(folder(), m_folder / "data-2");
    first.reset();
    // The facts name data-2 by now, so the wish for data has to be loaded again. That folder is
    // free since the first holder is gone, though the second still lives.
    Load(R"({"persistent_folder": "data"})");
    std::filesystem::create_directories(m_folder / "data/chat.log/day1");
    const DataFolder third;
    EXPECT_EQ(folder(), m_folder / "data");
    EXPECT_TRUE(std::filesystem::exists(m_folder / "data/chat.log/day1")) << "a start deletes nothing";
    // An empty path, a relative one, and one where no folder can be made.
    for (const char* nowhere : {"", "data", "/dev/null/data"}) {
        Device::Change([&](DeviceFacts& facts) { facts.persistent_folder = nowhere; });
        EXPECT_THROW(DataFolder(), ArgumentError) << nowhere;
    }
}

TEST_F(DeviceTest, MistakesInSettingsAreNamed) {
    for (const char* text :
         {R"({"platform": "toaster"})", R"({"platform": 3})", R"({"android": {"A.b": []}})"}) {
        try {
            Load(text);
            ADD_FAILURE() << text;
        } catch (const ArgumentError& error) {
            EXPECT_NE(std::string(error.what()).find("platform.json: "), std::string::npos) << error.what();
        }
    }
    LogCapture log;
    // An unknown key is only logged, with its name; loading doesn't throw.
    Load(R"({"screen_witdh": 720})");
    EXPECT_TRUE(log.Contains("screen_witdh"));
}

TEST_F(DeviceTest, AndroidSideAnswersByTable) {
    // Keys are class and method joined by a point. A null gives an empty text, an object with
    // "error" throws, and so does a method without an entry.
    Load(
        R"({"android": {"a.Player.GetName": "Ann", "a.Player.GetAge": null, "a.Player.Fail": {"error": "gone"}}})");
    EXPECT_EQ(Device::AndroidText("a.Player", "GetName"), "Ann");
    EXPECT_EQ(Device::AndroidText("a.Player", "GetAge"), "");
    EXPECT_THROW(Device::CallAndroid("a.Player", "Fail"), Error);
    EXPECT_THROW(Device::CallAndroid("a.Player", "Missing"), Error);
    EXPECT_TRUE(Device::HasAndroidClass("a.Player"));
    // The class name must match up to the point: a.Play is only the beginning of a.Player.
    EXPECT_FALSE(Device::HasAndroidClass("a.Play"));

    // Answered without an entry in the table, with a new value for each of the two calls.
    const char* ids = "com.zuro.zrdeviceid.ZRUDID";
    EXPECT_NE(Device::AndroidText(ids, "GenerateRandomUUID"), Device::AndroidText(ids, "GenerateRandomUUID"));
}

TEST_F(DeviceTest, PlayerSettingsOutliveTheRun) {
    // Changing the folder makes the settings be read anew, so going to another folder and back
    // shows what was really written.
    auto start_anew = [&](const char* folder) {
        Device::Change([&](DeviceFacts& facts) { facts.persistent_folder = m_folder / folder; });
        return PlayerSettings::Has("count");
    };
    EXPECT_FALSE(start_anew("one"));
    PlayerSettings::SetInt("count", 1);
    // 2^60 + 1 needs more than the 53 bits of a double, so a detour through one would lose the
    // last 1.
    PlayerSettings::SetInt("count", (int64_t{1} << 60) + 1);
    PlayerSettings::SetFloat("volume", 1);
    PlayerSettings::SetText("name", "Zoë \xff");  // not all of it is text
    EXPECT_FALSE(start_anew("two"));
    EXPECT_TRUE(start_anew("one"));
    EXPECT_EQ(PlayerSettings::GetInt("count"), (int64_t{1} << 60) + 1);
    EXPECT_EQ(PlayerSettings::GetFloat("volume"), 1);
    EXPECT_EQ(PlayerSettings::GetInt("volume", 7), 7) << "another kind";
    EXPECT_EQ(PlayerSettings::GetText("name"), "Zoë \xEF\xBF\xBD");

    PlayerSettings::Remove("count");
    start_anew("two");
    EXPECT_FALSE(start_anew("one"));

    ReplaceWholeFile(m_folder / "three", "");  // no folder can be made here
    start_anew("three/x");
    EXPECT_ANY_THROW(PlayerSettings::SetInt("count", 1));
}

// No text and no heap of texts fills the machine's memory, and what is let go of can be had again.
TEST(Memory, HasAnEnd) {
    std::string text;
    EXPECT_THROW(text.reserve(size_t{1} << 30), std::bad_alloc);
    // 100 texts of 100 MiB would take nearly 10 GiB, so the limit must stop them on the way. The
    // new vector frees what was reserved, and the next round starts again from nothing.
    std::vector<std::string> texts(100);
    for (int i = 0; i < 3; ++i) {
        EXPECT_THROW(for (std::string& each : texts) each.reserve(100 << 20), std::bad_alloc);
        EXPECT_GT(texts[10].capacity(), 0u);
        texts = std::vector<std::string>(100);
    }
}

}  // namespace
}  // namespace engine
