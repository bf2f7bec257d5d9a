/*
 * Takes a NetSocket through one life against a server on this machine: a refused port, then the
 * open line from the selection result, one request with its answer, and a loss. Status numbers and
 * answers go into one string in the order of their callbacks, so comparing that string checks the
 * order too. The until helper calls OnUpdate before each look at its condition, which moves the
 * socket along.
 */
#include "net/net_socket.h"

#include "net/net_selection.h"
#include "net/net_services_test.h"
#include "standin/game_server.h"

namespace game {
namespace {

TEST_F(NetServicesTest, TheFormerClientMovesToTheNextLineAndTalks) {
    standin::GameServer server;
    // The temporary server is gone when this statement ends, so nothing listens on its port any
    // more.
    const int closed_port = test::LoopbackServer().Port();
    NetSelectionMgr::m_result_obj = std::make_shared<NetSelectionResultObj>();
    NetSelectionMgr::m_result_obj->result_list = {{"open", "127.0.0.1", server.Port()}};

    NetSocketHeartbeat heartbeat;
    NetSocket socket("test", heartbeat);
    std::string events;
    socket.SetNetStatusEventCallback([&](SocketStatus status) {
        // An attempt may end before anybody sees that it was under way.
        if (status != SocketStatus::Connecting) events += std::to_string(static_cast<int>(status));
    });
    socket.SetPackageReceiveCallback(
        [&](int32_t seq_num, const Package&) { events += " answer " + std::to_string(seq_num); });
    socket.Init();
    socket.Connect(false, "127.0.0.1", closed_port);
    socket.Connect(false, "", 0);  // the same endpoint again
    EXPECT_EQ(NetSocket::Port(), closed_port);
    const auto until = [&](auto condition) {
        return Until(
            [&] {
                socket.OnUpdate();
                return condition();
            },
            0.01);
    };
    ASSERT_TRUE(until([&] { return socket.IsConnected(); }));
    EXPECT_EQ(NetSocket::Port(), server.Port());

    Package package;
    package.m_request = NetSelectionMgr::GetPackageRequest();
    package.m_request.set_seq(41);
    socket.AddPackage(41, package);
    ASSERT_TRUE(until([&] { return events.ends_with("41"); }));
    EXPECT_EQ(events, "32 answer 41");
    server.DropConnections();
    ASSERT_TRUE(until([&] { return !socket.IsConnected(); }));
    socket.Disconnect();
    EXPECT_TRUE(events.ends_with("30")) << events;
    socket.UnInit();
    // The selection result is static and would otherwise outlive this test.
    NetSelectionMgr::m_result_obj = nullptr;
}

}  // namespace
}  // namespace game
