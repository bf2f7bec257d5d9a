/*
 * Runs a TCPConnection against loopback peers and checks what it delivers, reports and leaves
 * behind. The fixture's handlers write events, log lines and frames into members, which the tests
 * compare as a whole, so an extra event fails them just as a missing one does. Frames and the loss
 * of a connection are handed out as Update is called, so a test decides when they become visible.
 */
#include "net/tcp_connection.h"

#include <gtest/gtest.h>

#include "net/loopback_server.h"
#include "platform/system/device.h"

namespace game {
namespace {

using test::Eventually;
using test::LoopbackServer;
using test::Peer;
using Bytes = std::vector<uint8_t>;

// The first four bytes hold the length, highest byte first, and it counts them too: 1048576
// becomes 00 10 00 00. The length must be at least 4.
Bytes Frame(uint32_t length, uint8_t fill) {
    Bytes frame(length, fill);
    for (int i = 0; i < 4; ++i)
        frame[i] = static_cast<uint8_t>(length >> (24 - 8 * i));
    return frame;
}

class TCPConnectionTest : public testing::Test {
  protected:
    TCPConnectionTest() {
        connection.onConnected = [this](auto&) { events += "connected "; };
        connection.onDisconnected = [this](auto&) { events += "disconnected "; };
        connection.onLog = [this](auto&, const std::string& line) { log += line + "\n"; };
        connection.onReceived = [this](auto&, NetPacket& packet) {
            frames.emplace_back(packet.Data().begin(), packet.Data().end());
            if (in_handler) in_handler();
        };
    }
    // The reachability belongs to the device and not to the fixture, so it is put back for the
    // next test.
    ~TCPConnectionTest() override { Reach(engine::Reachability::LocalNetwork); }
    static void Reach(engine::Reachability reachability) {
        engine::Device::Change([&](auto& facts) { facts.reachability = reachability; });
    }

    // Calls Update before each look. Tests use plain Eventually where a change must be awaited
    // without handing anything out.
    bool Until(const std::function<bool()>& condition) {
        return Eventually([&] {
            connection.Update();
            return condition();
        });
    }
    Peer Connect() {
        EXPECT_TRUE(connection.Connect("127.0.0.1", server.Port()));
        Peer peer = server.Accept();
        EXPECT_TRUE(Until([&] { return events.ends_with("connected "); }));
        return peer;
    }
    void Send(const Bytes& bytes) {
        NetPacketPtr packet = connection.NewPacket();
        packet->WriteBytes(bytes);
        EXPECT_TRUE(connection.Send(std::move(packet)));
    }

    LoopbackServer server;
    TCPConnection connection{0};
    std::string events, log;
    std::vector<Bytes> frames;
    std::function<void()> in_handler;
};

TEST_F(TCPConnectionTest, CarriesFramesBothWays) {
    Peer peer = Connect();
    Bytes large = Frame(1048576, 3), small = Frame(18, 4);
    Send(large);
    Send(small);
    EXPECT_EQ(peer.Receive(large.size()), large);
    EXPECT_EQ(peer.Receive(small.size()), small);

    Bytes stream = small;
    for (const Bytes& frame : {large, small, Frame(70000, 5)})
        stream.insert(stream.end(), frame.begin(), frame.end());
    // The cut falls inside the first frame, after its length, so the connection has to keep a
    // partial frame until the rest comes.
    peer.Send(std::span(stream).first(7));
    peer.Send(std::span(stream).subspan(7));
    ASSERT_TRUE(Until([&] { return frames.size() == 4; }));
    EXPECT_EQ(frames, (std::vector<Bytes>{small, large, small, Frame(70000, 5)}));
}

TEST_F(TCPConnectionTest, HandsOutFiveFramesAnUpdateAndAllOfThemBeforeTheLoss) {
    Peer peer = Connect();
    for (int i = 0; i < 12; ++i)
        peer.Send(Frame(20, static_cast<uint8_t>(i)));
    peer.Close();
    // No Update here: the connection has noticed the close while its handlers know nothing of it,
    // and all 12 frames still wait to be handed out as 5, 5 and 2.
    ASSERT_TRUE(Eventually([&] { return !connection.IsConnected(); }));
    for (size_t expected : {5, 10, 12}) {
        EXPECT_EQ(events, "connected ");
        connection.Update();
        EXPECT_EQ(frames.size(), expected);
    }
    EXPECT_TRUE(Until([&] { return events == "connected disconnected "; }));
    EXPECT_NE(log.find("[NET_TRACK]: Server disconnected, Id=[0]"), std::string::npos);
}

TEST_F(TCPConnectionTest, AnAnswerBeforeAResetIsDeliveredThoughAnUploadFails) {
    Peer peer = Connect();
    // The peer reads none of these 20 MiB, so the upload is still under way when the reset comes.
    for (int i = 0; i < 20; ++i)
        Send(Frame(1048576, 1));
    peer.Send(Frame(40, 9));
    peer.Reset();
    EXPECT_TRUE(Until([&] { return events == "connected disconnected "; }));
    EXPECT_EQ(frames.size(), 1u);
}

// Each frame waits in a packet that is much larger.
TEST_F(TCPConnectionTest, SlowsAServerDownThatSendsMoreSmallFramesThanAreTaken) {
    connection.ReceiveBufferSize = 4096;
    Peer peer = Connect();
    const int small = 4096;
    // A small send buffer makes the peer run out of room soon after the connection stops reading.
    setsockopt(peer.Descriptor(), SOL_SOCKET, SO_SNDBUF, &small, sizeof small);
    const Bytes frame = Frame(20, 1);
    constexpr size_t kTooMany = 50000;
    size_t count = 0;
    // Ends when the peer has had no room for 500 ms. Nothing is taken from the connection
    // meanwhile, so a count below kTooMany means that it stopped reading.
    for (pollfd room{peer.Descriptor(), POLLOUT, 0}; count < kTooMany && poll(&room, 1, 500) == 1; ++count)
        peer.Send(frame);
    EXPECT_LT(count, kTooMany);
    ASSERT_TRUE(Eventually([&] {
        connection.DeliverReceived();
        return frames.size() == count;
    }));
}

// A full send buffer is a slow link, not a dead one.
TEST_F(TCPConnectionTest, SurvivesAPeerThatReadsSlowly) {
    Peer peer = Connect();
    const int count = 20;
    for (int i = 0; i < count; ++i)
        Send(Frame(1048576, static_cast<uint8_t>(i)));
    peer.Send(Frame(18, 1));
    ASSERT_TRUE(Until([&] { return frames.size() == 1; }));  // still reads while it cannot write
    for (int i = 0; i < count; ++i)
        ASSERT_EQ(peer.Receive(1048576), Frame(1048576, static_cast<uint8_t>(i)));
    EXPECT_EQ(events, "connected ");
}

TEST_F(TCPConnectionTest, EndsOnAFrameThatLiesAboutItsLength) {
    Peer peer = Connect();
    Bytes bad = Frame(18, 0);
    // The length now reads 0x7F000012, over two billion, while 18 bytes were sent.
    bad[0] = 0x7F;
    peer.Send(bad);
    EXPECT_TRUE(Until([&] { return events == "connected disconnected "; }));
    EXPECT_NE(log.find("[NET_TRACK]: Recv packet failed, Id=[0]"), std::string::npos);
}

TEST_F(TCPConnectionTest, ReportsWhatCannotConnect) {
    EXPECT_FALSE(connection.Connect("", 80));
    EXPECT_FALSE(connection.Connect("127.0.0.1", 0));
    EXPECT_FALSE(connection.Send(connection.NewPacket()));
    // The port is free again after this statement, so connecting to it is refused. Connect still
    // returns true below: the attempt starts, and its failure comes later as an event.
    int closed_port = LoopbackServer().Port();
    for (const char* host : {"127.0.0.1", "no-such-host.invalid"}) {
        events.clear();
        EXPECT_TRUE(connection.Connect(host, closed_port));
        EXPECT_TRUE(Until([&] { return events == "disconnected "; })) << host;
    }
    for (const char* line :
         {"can not connect Host=[127.0.0.1], Port=[0]", "Send failed, network not connected, Id=[0]",
          "Socket[0].Connected=False", "parse DNS failed, error="})
        EXPECT_NE(log.find(std::string("[NET_TRACK]: ") + line), std::string::npos) << line << "\n" << log;
}

// A full backlog swallows attempts, as a dead address does.
TEST_F(TCPConnectionTest, GivesUpOnAnAddressThatNeverAnswers) {
    ASSERT_EQ(listen(server.Descriptor(), 0), 0);
    // The callers have to stay alive, since they are what fills the backlog.
    std::vector<Peer> callers;
    for (int i = 0; i < 4; ++i)
        callers.push_back(server.Call(false));
    connection.ConnectTimeOut = 50;
    connection.Connect("127.0.0.1", server.Port());
    EXPECT_TRUE(Until([&] { return events == "disconnected "; }));
    EXPECT_NE(log.find("Socket[0] WaitOne() return False"), std::string::npos) << log;
}

TEST_F(TCPConnectionTest, ConnectsElsewhereWithoutAnEventAndNotTwiceToTheSamePlace) {
    Peer peer = Connect();
    EXPECT_FALSE(connection.Connect("127.0.0.1", server.Port()));
    LoopbackServer other;
    EXPECT_TRUE(connection.Connect("127.0.0.1", other.Port()));
    Peer second = other.Accept();
    // No bytes means the end of the stream: the first connection was closed, although no event
    // told of it.
    EXPECT_EQ(peer.Receive(1).size(), 0u);
    EXPECT_TRUE(Until([&] { return events == "connected connected "; }));
}

TEST_F(TCPConnectionTest, AHandlerMayDisconnect) {
    Peer peer = Connect();
    // The first frame ends the connection, so the other two must not be handed out even if they
    // have arrived. A disconnection of one's own brings no event.
    in_handler = [&] { connection.Disconnect(); };
    for (int i = 0; i < 3; ++i)
        peer.Send(Frame(20, 0));
    EXPECT_TRUE(Until([&] { return !connection.IsConnected(); }));
    connection.Update();
    EXPECT_EQ(frames.size(), 1u);
    EXPECT_EQ(events, "connected ");
}

TEST_F(TCPConnectionTest, AChangeOfNetworkDropsTheConnection) {
    // Going from no network to a local one keeps the connection; going from local to carrier data
    // drops it. Each change is followed by an Update, which lets the connection react.
    Reach(engine::Reachability::None);
    Peer peer = Connect();
    connection.Update();
    Reach(engine::Reachability::LocalNetwork);
    connection.Update();
    EXPECT_EQ(events, "connected ");
    Reach(engine::Reachability::CarrierData);
    connection.Update();
    EXPECT_EQ(events, "connected disconnected ");
    EXPECT_FALSE(connection.IsConnected());
}

TEST_F(TCPConnectionTest, AThousandReconnectionsLeaveNothingBehind) {
    { Peer peer = Connect(); }
    ASSERT_TRUE(Until([&] { return events == "connected disconnected "; }));
    // Counted after one full connection, so that what the first use sets up for good is not taken
    // for a leak.
    int threads = test::ThreadCount(), descriptors = test::DescriptorCount();
    for (int i = 0; i < 1000; ++i) {
        connection.Connect("127.0.0.1", server.Port());
        // Three endings take turns: 0 disconnects at once, 1 after connecting, and 2 leaves it to
        // the server, whose accepted Peer is dropped immediately and closes.
        if (i % 3 == 0) {
            connection.Disconnect();  // while it may still look up the name
        } else {
            while (!connection.IsConnected())
                connection.Update();
            if (i % 3 == 1) connection.Disconnect();
        }
        // Callers left in the backlog would fill it, and later attempts would get no answer.
        while (server.HasCaller())
            server.Accept();
        connection.Update();
    }
    connection.Disconnect();
    // Threads may need a moment to finish after Disconnect, so the counts are awaited, not read
    // once.
    EXPECT_TRUE(Eventually([&] {
        while (server.HasCaller())
            server.Accept();
        return test::ThreadCount() <= threads && test::DescriptorCount() <= descriptors;
    })) << test::ThreadCount()
        << " threads, " << test::DescriptorCount() << " descriptors";
}

}  // namespace
}  // namespace game
