/*
 * Starts the analytics services with test keys and checks which events each of them is told, under
 * which name and how often. The services write to one journal file; Told picks the tracked events
 * out of it and deletes it, so every comparison covers only what happened since the last call. The
 * push token and deep links are checked through callbacks instead.
 */
#include <nlohmann/json.hpp>

#include "client_test.h"
#include "core/bus/msg_manager.h"
#include "platform/services/deep_links.h"
#include "platform/services/service_journal.h"
#include "services/analytics/adjust_util.h"
#include "services/analytics/firebase_util.h"
#include "services/analytics/flurry_stat.h"
#include "services/analytics/kochava_util.h"
#include "services/analytics/mat_event.h"
#include "services/analytics/mat_stat.h"
#include "services/max_sdk_util.h"
#include "services/notification_util.h"
#include "services/proxy_deep_link_manager.h"

namespace game {
namespace {

using nlohmann::json;

// The services start with keys of their own and write what they are told into one file.
class AnalyticsTest : public ClientTest {
  protected:
    // The config files must be there before SetContent reads them, and the services start only
    // after that. The last Told throws away what the start itself has logged.
    AnalyticsTest() {
        Write("builtin/Config/game_config.json", R"({"t": {}, "common": {"WITH_KOCHAVA": true, "settings": {
            "attribution_key": "a", "second_attribution_key": "b", "social_app_id": "c", "analytics_key": "d",
            "ad_mediation_key": "e", "support_key": "f"}}})");
        Write("streaming/config/game_config.txt", crypt_compress::Encipher("t"));
        Const::SetContent();
        AdjustUtil::Init();
        KochavaUtil::Init();
        FlurryStat::InitFacebook();
        Frames(1);
        Told();
    }
    ~AnalyticsTest() override { Const::WITH_KOCHAVA = false; }

    // "service name" of all events since the last call.
    std::string Told() {
        std::string all;
        std::istringstream lines(Exists("data/service_events.jsonl") ? Read("data/service_events.jsonl")
                                                                     : "");
        for (std::string line; std::getline(lines, line);) {
            const json event = json::parse(line);
            if (event["event"] == "track")
                all += event["service"].get<std::string>() + " " + event["name"].get<std::string>() + "\n";
        }
        // Removing the file makes each call return only what is new. A missing file counts as no
        // events.
        std::filesystem::remove(folder / "data/service_events.jsonl");
        return all;
    }
};

TEST_F(AnalyticsTest, EachServiceKnowsEventsByItsOwnNames) {
    // A null social name means that the event is not sent there. Event 40 has no name and goes out
    // as its number.
    const struct {
        int event;
        const char* second;
        const char* social;
    } cases[] = {{11, "OPEN_GAME", "OPEN_GAME"},
                 {13, "IAP PURCHASE", nullptr},
                 {40, "40", "40"},
                 {55, "GameGroupCreate", "GameGroupCreate"},
                 {58, "Purchased", "fb_mobile_purchase"},
                 {100, "Pass_Thousand_Needles", "Pass_Thousand_Needles"}};
    for (const auto& c : cases) {
        KochavaUtil::TrackAction(static_cast<MATEvent>(c.event));
        EXPECT_EQ(Told(), std::string("second_attribution ") + c.second + "\n");
        FlurryStat::TrackFacebookEvent(static_cast<MATEvent>(c.event));
        EXPECT_EQ(Told(), c.social ? std::string("social_events ") + c.social + "\n" : "");
    }
    Const::WITH_KOCHAVA = false;
    KochavaUtil::TrackAction("x", "");
    Const::IS_RELEASE = false;
    FlurryStat::TrackFacebookEvent("x", 1.0f);
    AdjustUtil::TrackActionName("unknown");
    EXPECT_EQ(Told(), "");
}

TEST_F(AnalyticsTest, TheFirstOpeningOfEachFurtherDayCounts) {
    const auto open_after = [this](double days) {
        clock.SetUnixMicroseconds(clock.UnixMicroseconds() + static_cast<int64_t>(days * 86'400e6));
        MATStat::TrackDailyFirstOpen();
        return Told();
    };
    // The day of the very first opening is not reported; the opening a day later reaches three
    // services.
    EXPECT_EQ(open_after(0), "");
    EXPECT_TRUE(MATStat::DailyFirstLogin());
    EXPECT_EQ(open_after(0), "");
    EXPECT_FALSE(MATStat::DailyFirstLogin());
    EXPECT_EQ(open_after(1),
              "second_attribution DAILY_FIRST_OPEN\nsocial_events DAILY_FIRST_OPEN\nattribution open01\n");
    std::filesystem::remove(folder / "data/track_info.txt");
    // A directory in the file's place can be neither read nor written as a file. Nothing may be
    // told then, or every opening could pass for the first of its day.
    std::filesystem::create_directory(folder / "data/track_info.txt");
    EXPECT_EQ(open_after(1), "");
}

TEST_F(AnalyticsTest, StatisticsAndPushTokenComeOnceTheServiceIsThere) {
    std::string heard;
    NotificationUtil::ServerNotification([&](const std::string&) { heard += "first"; });
    // Only the last callback that waits gets the token: had both been kept, heard would start with
    // "first".
    NotificationUtil::ServerNotification([&](const std::string& token) { heard += token; });
    FirebaseUtil::LogEvent("early");
    FirebaseUtil::Init();
    Frames(2);
    EXPECT_EQ(heard, "push-" + engine::Device::Facts()->unique_id);
    Told();
    FirebaseUtil::LogEvent("one", {{"flag", true}});
    // An event whose only parameter is a bool leaves no entry; with the number 5 beside it, it
    // does.
    FirebaseUtil::LogEvent("two", {{"flag", true}, {"id", 5}});
    EXPECT_EQ(Told(), "analytics two\n");
    heard.clear();
    NotificationUtil::ServerNotification([&](const std::string&) { heard = "at once"; });
    EXPECT_EQ(heard, "at once");
}

TEST_F(AnalyticsTest, LinksReachTheScriptsOnce) {
    std::string heard;
    MsgManager::SetMsgToLuaCbk([&](std::string_view key, std::string_view text) {
        heard += std::string(key) + " " + std::string(text) + "\n";
    });
    ProxyDeepLinkManager::OnGameLoadFinished();
    // The second call must not listen once more, or each link would be passed on twice.
    ProxyDeepLinkManager::OnGameLoadFinished();
    // Links without an action, or with an empty one, are dropped. The other parameters go into
    // msg_param in the order of the link.
    for (const char* link :
         {"game://x?a=1", "game://x?action=", "game://x?action=go", "game://x?b=2&action=go&a=1"})
        engine::DeepLinks::Open(link);
    EXPECT_EQ(heard,
              "user:action_deep_link_received {\"action\":\"go\"}\n"
              "user:action_deep_link_received {\"action\":\"go\",\"msg_param\":{\"b\":\"2\",\"a\":\"1\"}}\n");
    // The callback refers to heard, which is about to go out of scope.
    ProxyDeepLinkManager::UnInit();
    MsgManager::UnInit();
}

}  // namespace
}  // namespace game
