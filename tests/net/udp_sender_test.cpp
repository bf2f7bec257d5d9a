/*
 * Sends telemetry texts through UDPSender to a server on this machine and compares what arrives
 * with what was queued. Start points the settings at that server before it starts the sender, and
 * texts handed over earlier wait in a queue. Frames drive the sending, one text in each, so the
 * tests step frames by hand and wait for arrivals in between.
 */
#include "net/udp_sender.h"

#include <thread>

#include "core/settings/util_user_data.h"
#include "net/net_services_test.h"
#include "standin/telemetry_server.h"

namespace game {
namespace {

class UDPSenderTest : public NetServicesTest {
  protected:
    void Start(const std::string& host) {
        UseSettings({{"telemetry_host", host}, {"telemetry_port", std::to_string(server.Port())}});
        UDPSender::Init();
    }
    standin::TelemetryServer server;
};

TEST_F(UDPSenderTest, SendsOneTextAFrameInOrder) {
    const int descriptors = test::DescriptorCount();
    UtilUserData::SetUserId(77);
    Const::S_CLIENT_AD_VERSION = "3.1";
    UDPSender::sendMessage("[IAP_TRACK]first");  // long before the server's name is known
    UDPSender::sendMessage("");
    engine::LogCapture log;
    Start("localhost");
    // Joined at once, so this text is queued behind the two earlier ones although it comes from
    // another thread.
    std::thread([] { UDPSender::sendMessageOnlyDeviceid("second"); }).join();
    const auto received = [&](const std::string& start) {
        return server.Texts().Count([&](const std::string& text) { return text.starts_with(start); }) == 1;
    };
    ASSERT_TRUE(Until([&] { return received("[IAP_TRACK]first"); }));
    Frames(2);
    ASSERT_TRUE(test::Eventually([&] { return received("second"); }));

    std::vector<std::string> texts = server.Texts().All();
    texts.erase(texts.begin(), texts.end() - 3);  // what other tests left waiting
    EXPECT_TRUE(texts[1].starts_with("|did="));   // an empty one
    texts.erase(texts.begin() + 1);
    const std::string ids = texts[1].substr(6);  // "|did=…|appid=…"
    const size_t app = ids.find("|appid=");
    EXPECT_EQ(texts[1], "second" + ids);
    // 16 is the length of "[IAP_TRACK]first" and app that of the "|did=…" part. A full message
    // puts user, platform and version between that part and "|appid=…", which the short form
    // leaves out.
    EXPECT_EQ(texts[0].substr(0, 16 + app), "[IAP_TRACK]first" + ids.substr(0, app));
    EXPECT_NE(texts[0].find("|uid=77|platform=android|advs=3.1" + ids.substr(app)), std::string::npos);
    EXPECT_FALSE(log.Contains("uid=77"));

    Manager::DestroyManagerObj();
    Frames(1);
    EXPECT_LE(test::DescriptorCount(), descriptors);  // threads of earlier tests may close theirs late
}

TEST_F(UDPSenderTest, KeepsTheNewestTextsWhileNobodyCanBeReached) {
    Start("no.such.host.invalid");
    // Five texts more than the queue holds: "0" to "4" give way, and "5" is the oldest one left to
    // send.
    for (size_t i = 0; i < UDPSender::kMostWaiting + 5; ++i)
        UDPSender::sendMessageOnlyDeviceid(std::to_string(i));
    engine::LogCapture log;
    ASSERT_TRUE(Until([&] { return log.Contains("udp get host:"); }));
    UseSettings({{"telemetry_host", "127.0.0.1"}, {"telemetry_port", std::to_string(server.Port())}});
    Frames(1, 31);  // then it asks again
    ASSERT_TRUE(Until([&] { return log.Contains("[UDPSender]sending:"); }));
    // One at a time: datagrams that nobody takes in time are lost.
    for (size_t sent = 1; sent <= UDPSender::kMostWaiting; ++sent) {
        ASSERT_TRUE(test::Eventually([&] { return server.Texts().Size() == sent; }));
        Frames(1);
    }
    EXPECT_EQ(server.Texts().All().front().substr(0, 6), "5|did=");
}

}  // namespace
}  // namespace game
