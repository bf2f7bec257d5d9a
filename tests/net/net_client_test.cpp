/*
 * Drives NetClient by hand on a manual clock, without a server. Its timed waits append words to
 * `said`, so one string shows which of them fired and in what order. The last test checks what the
 * client answers for channels that are unknown or not connected.
 */
#include "net/net_client.h"

#include <gtest/gtest.h>

#include "platform/engine/loop.h"
#include "platform/system/clock.h"

namespace game {
namespace {

class NetClientTest : public testing::Test {
  protected:
    // The clock moves first, so that the frame and the client's waits both see the new time.
    void Frame(double seconds) {
        clock.Advance(seconds);
        engine::Loop::RunFrame();
        client.Update();
    }
    NetClient::Action Say(const char* text) {
        return [this, text] { said += text; };
    }

    engine::ManualClock clock;
    NetClient client;
    std::string said;
};

TEST_F(NetClientTest, WaitsFireOnceAndByTag) {
    bool holds = false;
    int asked = 0;
    client.WaitUntil(
        0.5, [&] { return ++asked, holds; }, Say("replaced "), "main");
    // The same tag replaces the wait above. The condition is asked every 0.5 s: at 0.5 it fails,
    // at 0.75 it is not asked although it would hold, at 1.0 it fires.
    client.WaitUntil(
        0.5, [&] { return ++asked, holds; }, Say("main "), "main");
    client.WaitUntil(
        -1, [] { return true; }, Say("soon "));
    client.WaitTime(1, Say("late "));
    Frame(0.25);
    EXPECT_EQ(said, "soon ");
    Frame(0.25);
    EXPECT_EQ(asked, 1);
    holds = true;
    Frame(0.25);
    EXPECT_EQ(said, "soon ");
    Frame(0.25);
    Frame(5);
    EXPECT_EQ(said, "soon main late ");
}

TEST_F(NetClientTest, WaitsMayChangeTheListThatTheyAreIn) {
    client.WaitTime(
        0,
        [&] {
            Say("a ")();
            // Reusing the tag of the wait that is running is allowed; the new one lines up behind
            // "b ".
            client.WaitTime(0, Say("a again "), "a");  // in the same frame
        },
        "a");
    client.WaitTime(0, Say("b "));
    Frame(0.1);
    EXPECT_EQ(said, "a b a again ");

    // DisconnectAll drops all waits, even the one whose condition is being asked, so its true no
    // longer counts.
    client.WaitUntil(
        0, [&] { return client.DisconnectAll(), true; }, Say("never "));
    client.WaitTime(0, Say("never "));
    Frame(0.1);
    Frame(0.1);
    EXPECT_EQ(said, "a b a again ");
}

TEST_F(NetClientTest, KnowsItsChannels) {
    EXPECT_TRUE(client.CreateConnection(EConnType::TCP, 7));
    EXPECT_FALSE(client.CreateConnection(EConnType::TCP, 7));
    EXPECT_FALSE(client.CreateConnection(EConnType::UDP, 1));
    EXPECT_FALSE(client.CreateConnection(EConnType::KCP, 2));
    std::string host = "x";
    int port = 1;
    for (int id : {1, 2}) {
        EXPECT_FALSE(client.GetHostAndPort(id, host, port));
        // A failed lookup empties the host and zeroes the port instead of leaving the old values.
        EXPECT_EQ(host + std::to_string(port), "0");
        EXPECT_FALSE(client.Connect(id, "127.0.0.1", 80) || client.IsConnected(id) || client.NewPacket(id));
    }
    EXPECT_FALSE(client.Send(7, client.NewPacket(7)));
}

}  // namespace
}  // namespace game
