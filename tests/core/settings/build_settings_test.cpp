/*
 * Checks how the static settings in Const and the facts about the device come about. Tests write
 * configuration files below the test's folder or change the facts with Device::Change, then call
 * Const::SetContent and, for server addresses, UrlReplaceModel::StartReplaceUrl, and read the
 * results. Const keeps its values between calls, so several tests load twice to show that nothing
 * of the former load remains. The later tests cover the stored device id, texts for URLs and the
 * performance tiers.
 */
#include "client_test.h"
#include "core/account/login_model.h"
#include "core/describe_core.h"
#include "core/settings/device_description.h"
#include "core/settings/device_identity.h"
#include "folders.h"
#include "platform/system/url_text.h"

namespace game {
namespace {

using engine::AndroidError;
using engine::Device;
using engine::DeviceFacts;

class BuildSettings : public ClientTest {
  protected:
    // The file holds the enciphered name and a line end, which the reader must cope with. The name
    // picks the section of game_config.json that is laid over "common".
    void SetEnvironment(const std::string& name) {
        Write("streaming/config/game_config.txt", crypt_compress::Encipher(name) + "\n");
    }
};

TEST_F(BuildSettings, ComeFromTheCommonAndTheEnvironmentsOwnSection) {
    // The nested settings are merged member by member: "tests" replaces log_url with "own", while
    // iap_url still comes from "common" although "tests" has settings too.
    Write("builtin/Config/game_config.json", R"({
        "common": {"CLIENT_VERSION": "2.5", "META_VERSION": "12", "IS_IPAD": true,
                   "settings": {"log_url": "common", "iap_url": "here"}},
        "shop": {"IS_RELEASE": true},
        "tests": {"IS_RELEASE": false, "settings": {"log_url": "own"}}})");
    SetEnvironment("tests");
    Const::SetContent();
    EXPECT_FALSE(Const::IS_RELEASE);
    EXPECT_TRUE(Const::IS_IPAD);
    EXPECT_FALSE(Const::LOG_CLOSE);  // not mentioned
    EXPECT_EQ(Const::VersionText(), "2.5");
    EXPECT_EQ(Const::META_VERSION, "12");
    EXPECT_EQ(Const::Setting(setting::kLogUrl), "own");
    EXPECT_EQ(Const::s_iap_url, "here");

    // "shop" has no settings, so log_url must return to "common"; "own" would mean that the first
    // load shows through.
    SetEnvironment("shop");
    Const::SetContent();
    EXPECT_TRUE(Const::IS_RELEASE);
    EXPECT_EQ(Const::Setting(setting::kLogUrl), "common");
}

TEST_F(BuildSettings, WithoutConfigurationTheDefaultsHold) {
    const engine::LogCapture log;
    // This text is no JSON, and there is no build_config at all. Both end in a log entry and
    // default values, not in an exception.
    Write("builtin/Config/game_config.json", "nothing");
    Const::SetContent();
    UrlReplaceModel::StartReplaceUrl();
    EXPECT_TRUE(Const::IS_RELEASE);
    EXPECT_EQ(Const::META_VERSION, "1.0");
    EXPECT_EQ(Const::BUILD_VERSION_TIME(), 0);
    EXPECT_TRUE(log.Contains("Config/game_config"));
    EXPECT_TRUE(log.Contains("Config/build_config"));
}

TEST_F(BuildSettings, TheBackEndGivesAddressAndApplicationId) {
    Write("builtin/Config/UrlReplaceJson.json", R"({"release": {"socket_url": "live:1"}, "debug": {
        "online": {"socket_url": "debug-online:2"}, "test": {"socket_url": "test:port"}}})");
    // A release ignores the selected back end: the first row selects test and still gets live:1. A
    // port that is no number, as in "test:port", becomes 0 while the host is kept.
    const struct {
        bool release;
        BACKSTAGE_SELECT_TYPE selected;
        std::string host;
        int port;
        std::string app_id;
    } cases[] = {
        {true, BACKSTAGE_SELECT_TYPE::test, "live", 1, "2020113001"},
        {false, BACKSTAGE_SELECT_TYPE::online, "debug-online", 2, "20210113"},
        {false, BACKSTAGE_SELECT_TYPE::test, "test", 0, "202107081"},
    };
    for (const auto& c : cases) {
        Const::IS_RELEASE = c.release;
        UrlReplaceModel::BACKSTAGE_SELECT = c.selected;
        UrlReplaceModel::StartReplaceUrl();
        // The id depends on both the release switch and the selected back end, so it is set after
        // them.
        Const::SetAppID();
        EXPECT_EQ(Const::s_init_host, c.host);
        EXPECT_EQ(Const::s_init_port, c.port);
        EXPECT_EQ(Const::APP_ID, c.app_id);
    }
}

TEST_F(BuildSettings, ServersOfThePlatformGoFirst) {
    Write("builtin/Config/game_config.json", R"({"common": {"settings": {"log_url": "far"}}, "t": {}})");
    Write("builtin/Config/UrlReplaceJson.json", R"({"release": {"socket_url": "far:1"}})");
    SetEnvironment("t");
    Device::Change([](DeviceFacts& facts) {
        // The game port leads to this very machine and beats "far:1" from the file. The log
        // address gets "/behaviour" appended and beats log_url.
        facts.services["servers"] = R"({"game_port": 5, "log_http": "http://near"})";
    });
    Const::SetContent();
    UrlReplaceModel::StartReplaceUrl();
    EXPECT_EQ(Const::s_init_host, "127.0.0.1");
    EXPECT_EQ(Const::s_init_port, 5);
    EXPECT_EQ(Const::Setting(setting::kLogUrl), "http://near/behaviour");
    // Const outlives this test, so it is loaded once more without the service to drop the near log
    // address.
    Device::Change([](DeviceFacts& facts) { facts.services.clear(); });
    Const::SetContent();
}

TEST_F(BuildSettings, TheSampleGameStarts) {
    // Reads the content in the source tree instead of files written by the test, so a mistake in
    // that content fails here.
    const std::string content = std::string(SOURCE_FOLDER) + "/content";
    Device::Change([&](DeviceFacts& facts) {
        facts.builtin_folder = content + "/builtin";
        facts.streaming_assets_folder = content + "/streaming";
    });
    const engine::LogCapture log;
    // Starts from the opposite value, so that the true below can only come from loading.
    Const::IS_RELEASE = false;
    Const::SetContent();
    UrlReplaceModel::StartReplaceUrl();
    EXPECT_TRUE(Const::IS_RELEASE);
    EXPECT_EQ(Const::s_init_port, 27500);
    EXPECT_GT(Const::BUILD_VERSION_TIME(), 1'700'000'000);
    // An empty log shows that no file was reported missing or damaged.
    EXPECT_EQ(log.Text(), "");

    // Every language that a device may ask for has its texts.
    for (const char* language : {"English", "German", "French", "Portuguese", "Spanish", "Chinese", "Korean",
                                 "Italian", "Japanese", "Russian"}) {
        // The labels take their language from the stored LanguageId, so it is changed before they
        // are read. The text for 40015 must differ from the one for code 1, or it would not tell
        // this error apart.
        ConfigUtil::ModifyField(ConfigType::LanguageId, LoginModel::GetLangId(language));
        EXPECT_NE(LoginModel::GetLoginAccountLabel(62079), "") << language;
        EXPECT_NE(LoginModel::GetAccountErrLabel(40015), LoginModel::GetAccountErrLabel(1)) << language;
    }
    // No language has this id, and the text falls back to English.
    ConfigUtil::ModifyField(ConfigType::LanguageId, 99);
    EXPECT_EQ(LoginModel::GetAccountErrLabel(40015), "Network Error!\nPlease try later");
}

TEST_F(BuildSettings, ScriptsSeeEverySwitch) {
    DescribeCore();
    const engine::ClassInfo* info = engine::ClassInfo::Find("Const");
    ASSERT_TRUE(info);
    const engine::Property* version = info->FindProperty("META_VERSION");
    // The switches are static, so there is no object to pass; the accessor gets the property
    // itself and nullptr.
    version->set(*version, nullptr, "7");
    EXPECT_EQ(Const::META_VERSION, "7");
    const engine::Property* app_version = info->FindProperty("CLIENT_AD_VERSION");
    // A property without a setter can be read by scripts but not changed.
    EXPECT_EQ(app_version->set, nullptr);
    EXPECT_EQ(app_version->get(*app_version, nullptr).As<std::string>(),
              Device::Facts()->application_version);
}

class DeviceFactsTest : public ClientTest {};

TEST_F(DeviceFactsTest, TheStoredIdOutlivesTheAdvertisingId) {
    const auto set = [](const char* member, engine::AndroidValue answer) {
        Device::Change([&](DeviceFacts& facts) {
            facts.android[std::string("com.zuro.zrdeviceid.ZRUDID.") + member] = std::move(answer);
        });
    };
    // Another persistent folder stands for a new start: the id comes from the file there, not from
    // the one used before.
    const auto restart = [this](const char* data) {
        Device::Change([&](DeviceFacts& facts) { facts.persistent_folder = folder / data; });
    };
    set("GetIDFA", "advert-1");
    EXPECT_EQ(ZuroUDID::GetUDID(), "advert-1");
    EXPECT_EQ(Read("data/zuroudid.txt"), "advert-1");
    set("GetIDFA", "advert-2");
    // The copy holds advert-1 while Android now answers advert-2. GetUDID must keep to the stored
    // id, and GetIDFA must give the current one.
    std::filesystem::copy(folder / "data", folder / "again");
    restart("again");
    EXPECT_EQ(ZuroUDID::GetUDID(), "advert-1");
    EXPECT_EQ(ZuroUDID::GetIDFA(), "advert-2");

    // With neither Android source answering, a random id is left: 32 hexadecimal digits and 4
    // hyphens make the 36 characters. It is stored, so the next start finds it.
    const engine::LogCapture log;
    set("GetIDFA", {});
    set("GetAndroidIDToUUID", {});
    restart("other");
    const std::string random = ZuroUDID::GetUDID();
    EXPECT_EQ(random.size(), 36U);
    EXPECT_EQ(Read("other/zuroudid.txt"), random);
    EXPECT_TRUE(log.Contains("generate a random uuid"));
    EXPECT_EQ(ZuroUDID::GetLocalPath("/a"), ZuroUDID::GetLocalPath("a"));

    Write("odd/zuroudid.txt", "Ger\xC3\xA4t 1\n");
    restart("odd");
    EXPECT_EQ(ZuroUDID::GetUDID(), "Ger\xC3\xA4t 1\n") << "the server knows it by this very text";

    // A lone 0x80 is not valid UTF-8, so this id is given up and a new one written over it. The
    // text before is valid UTF-8 and therefore kept to the last byte, line end included.
    Write("damaged/zuroudid.txt", "advert\x80-1");
    restart("damaged");
    const std::string anew = ZuroUDID::GetUDID();
    EXPECT_EQ(anew.size(), 36U);
    EXPECT_EQ(Read("damaged/zuroudid.txt"), anew);

    // What cannot be read is not replaced.
    std::filesystem::create_directories(folder / "locked/zuroudid.txt");
    restart("locked");
    // The folder in the file's place makes reading fail. An id is still handed out, but the place
    // is left as it was, since a stored id might be readable again later.
    EXPECT_NE(ZuroUDID::GetUDID(), "");
    EXPECT_TRUE(std::filesystem::is_directory(folder / "locked/zuroudid.txt"));
}

TEST_F(DeviceFactsTest, AdvertisingIdAndCountryAbsorbFailures) {
    const std::string service = "zuro.android.notification.GooglePlayServiceProxy.";
    const std::string country = "com.zuro.brakmoor.zrcountrycode.AcquireCountryCode.getCountryCode";
    const auto set = [](const std::string& member, engine::AndroidValue answer) {
        Device::Change([&](DeviceFacts& facts) { facts.android[member] = std::move(answer); });
    };
    set(service + "IsGooglePlayServicescEnable", true);
    set(service + "GetIdfa", "java.IOException: no service");
    // The Java side can report a failure as an ordinary text that begins with the exception's
    // name. Such a text must not pass for an advertising id.
    EXPECT_EQ(AndroidSetting::GetIdfa(), "");
    set(service + "GetIdfa", AndroidError{"gone"});
    EXPECT_EQ(AndroidSetting::GetIdfa(), "");
    set(service + "IsGooglePlayServicescEnable", false);
    // With the service switched off, the device's own id steps in; the failures above give an
    // empty text instead.
    EXPECT_EQ(AndroidSetting::GetIdfa(), Device::Facts()->unique_id);

    set(country, "NL");
    EXPECT_EQ(ZRCountryCode::GetCountryCode(), "NL");
    set(country, AndroidError{"gone"});
    // A failure gives no value at all, which callers can tell from an empty country.
    EXPECT_EQ(ZRCountryCode::GetCountryCode(), std::nullopt);
}

TEST_F(DeviceFactsTest, TextsAreSafeInUrls) {
    Device::Change([](DeviceFacts& facts) {
        facts.model = "Model X1, Global";
        facts.operating_system = "OS 9,1\n(é)";
    });
    // The model is cut at its first comma and spaces become underscores. In the system's name the
    // comma is escaped instead, the line break becomes an underscore too, and é turns into its two
    // UTF-8 bytes.
    EXPECT_EQ(Util::GetDevice(), "Model_X1");
    EXPECT_EQ(Util::GetOS(), "OS_9%2c1_(%c3%a9)");
    Device::Change([](DeviceFacts& facts) { facts.model.clear(); });
    EXPECT_EQ(Util::GetDevice(), "none");

    // In a form "+" means a space; in other parts of a URI it stands for itself, as the next line
    // shows. The cut-off "%2" is kept as it is.
    EXPECT_EQ(engine::UnescapeForm("a+b%21%2"), "a b!%2");
    EXPECT_EQ(engine::UnescapeUri("a+b%21"), "a+b!");
    // What is already escaped, like %20, is not escaped twice, and the marks that divide a URL
    // stay. "%z" is no escape, so its percent sign becomes %25.
    EXPECT_EQ(engine::EscapeUri("http://a/b c?d=\"é\"&e=%20%z"), "http://a/b%20c?d=%22%C3%A9%22&e=%20%25z");
}

TEST_F(DeviceFactsTest, TiersFollowTheirThresholds) {
    // Joins the names of every tier that applies, so that overlaps and gaps between the three
    // questions show up.
    const auto tiers = [] {
        return std::string(Util::IsLowProfileDevice() ? "low " : "") +
               (Util::IsMediumProfileDevice() ? "medium " : "") +
               (Util::IsHighProfileDevice() ? "high " : "");
    };
    // One weak figure is enough for "low", however good the others are: 1023 of graphics memory, a
    // frequency of 1500 or 2000 of system memory. The first three rows stand at the border of
    // "high": 2201 and 4000 pass, while 2200 or 3000 of memory make it "medium".
    const struct {
        int graphics, frequency, memory;
        const char* tiers;
    } androids[] = {{3000, 2200, 4000, "medium "}, {3000, 2201, 4000, "high "}, {3000, 2201, 3000, "medium "},
                    {3000, 1500, 9000, "low "},    {1023, 2500, 9000, "low "},  {3000, 2500, 2000, "low "}};
    for (const auto& android : androids) {
        Device::Change([&](DeviceFacts& facts) {
            facts.graphics_memory = android.graphics;
            facts.processor_frequency = android.frequency;
            facts.system_memory = android.memory;
        });
        EXPECT_EQ(tiers(), android.tiers) << android.frequency << " " << android.memory;
    }
    // The first numbers run against the expected results, so it is the second that decides, at
    // 2000.
    EXPECT_TRUE(Util::CheckAdCacheCount(0, 2000));
    EXPECT_FALSE(Util::CheckAdCacheCount(9999, 1999));

    // On iOS the model decides; the memory and frequency left from the last Android row play no
    // part. Tiers may overlap here, as for iPhone9,1, or all be absent, as for iPhone10,3.
    const std::pair<const char*, const char*> models[] = {
        {"iPhone9,1", "low medium "}, {"iPhone10,3", ""},  {"iPhone11,2", "high "},
        {"iPad7,1", "medium high "},  {"iPad6,3", "low "}, {"iPod9,1", "low "},
        {"Watch9,1", "low "}};
    for (const auto& [model, expected] : models) {
        Device::Change([&, &model = model](DeviceFacts& facts) {
            facts.platform = engine::PlatformKind::Ios;
            facts.model = model;
        });
        EXPECT_EQ(tiers(), expected) << model;
    }
}

}  // namespace
}  // namespace game
