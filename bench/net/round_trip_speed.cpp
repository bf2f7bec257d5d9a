// A request and its answer over loopback must be quicker than a frame can notice: within a millisecond.
#include <thread>

#include "net/package_protocol.h"
#include "net/tcp_connection.h"
#include "ratio.h"
#include "tests/net/loopback_server.h"

namespace game {
namespace {

// Also the milliseconds that the other side sleeps, so a limit of 1 means one millisecond for each
// turn.
constexpr int kTurns = 100;

void CompareRoundTrips() {
    std::vector<uint8_t> frame(200, 1);
    PackageProtocol::writeUInt(0, static_cast<uint32_t>(frame.size()), frame);
    test::LoopbackServer server;

    TCPConnection connection(0);
    int answers = 0;
    connection.onReceived = [&](TCPConnection&, NetPacket&) { ++answers; };
    connection.Connect("127.0.0.1", server.Port());
    // Accept runs on this thread while the lambda is made, after Connect; only the echoing happens
    // on the new thread. Its loop ends when fewer than 200 bytes arrive, as they do once the
    // connection closes.
    std::thread echo([&frame, peer = server.Accept()]() mutable {
        while (peer.Receive(frame.size()).size() == frame.size())
            peer.Send(frame);
    });
    while (!connection.IsConnected())
        connection.Update();
    bench::Time(
        "request and answer, 1 ms", 1,
        [&] {
            for (int i = 0; i < kTurns; ++i) {
                NetPacketPtr packet = connection.NewPacket();
                packet->WriteBytes(frame);
                // Reset before sending, or the previous answer would end the wait at once. The
                // wait doesn't sleep, so no pause is added to the time.
                answers = 0;
                connection.Send(std::move(packet));
                while (answers == 0)
                    connection.DeliverReceived();
            }
        },
        [] { std::this_thread::sleep_for(std::chrono::milliseconds(kTurns)); });
    // Has to come before join: the echo thread waits for more bytes until the connection closes.
    connection.Disconnect();
    echo.join();
}

const bench::Suite s_round_trips(CompareRoundTrips);

}  // namespace
}  // namespace game
