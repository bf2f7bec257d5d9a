// The two paths that every byte from the game server takes, each beside the least that the work could cost.
#include <chrono>
#include <cstdlib>
#include <random>
#include <thread>

#include "core/files/crypt_compress.h"
#include "net/package_protocol.h"
#include "net/tcp_connection.h"
#include "ratio.h"
#include "tests/net/loopback_server.h"

namespace game {
namespace {

using Bytes = std::vector<uint8_t>;
using client_netio_protocol::ClientResponse;

// Stops the program in release builds too, unlike assert, so that a failed decoding can't pass for
// a fast one.
void Require(bool holds) {
    if (!holds) std::abort();
}

// Tables as a login reply has them, as compressible as JSON is.
std::string Response(size_t size) {
    std::minstd_rand random(7);
    ClientResponse response;
    response.set_service_type(2004);
    response.set_ret_code(0);
    response.set_seq(1);
    response.set_svr_seq(1);
    response.set_game_time(1);
    response.set_cost_time(1);
    response.set_uid(1);
    response.set_sid(1);
    response.set_service_node_type(1);
    // Whole tables are added until the size is reached, so the result can exceed it by about one
    // table of 2,000 bytes.
    while (response.ByteSizeLong() < size) {
        auto* table = response.add_table_dom_data();
        // The new table is already counted here, so the names start at svr_table_1.
        table->set_table_name("svr_table_" + std::to_string(response.table_dom_data_size()));
        std::string& data = *table->mutable_dom_data();
        while (data.size() < 2000)
            data += "{\"id\":" + std::to_string(random()) + ",\"level\":12,\"name\":\"unit\"},";
    }
    return response.SerializeAsString();
}

void CompareDecoding(const char* name, bool compressed) {
    std::string body = Response(340000);
    if (compressed) body = crypt_compress::Compress(body);
    // The frame is a header followed by three parts, each of them a byte that tells whether it is
    // compressed, four bytes of length and the body. Three bodies of 340,000 bytes before
    // compression make the 1 MB of the name.
    Bytes frame(PackageProtocol::HEADER_LENGTH);
    for (int i = 0; i < 3; ++i) {
        size_t at = frame.size();
        frame.resize(at + 5);
        frame[at] = compressed;
        PackageProtocol::writeUInt(at + 1, static_cast<uint32_t>(body.size()), frame);
        frame.insert(frame.end(), body.begin(), body.end());
    }
    // Written last, as the total is known only now; it includes the header.
    PackageProtocol::writeUInt(0, static_cast<uint32_t>(frame.size()), frame);

    // Made once and outside the measured code, so the comparison doesn't pay for a fresh buffer in
    // each run.
    std::vector<char> unpacked(PackageProtocol::s_response_len + 1);
    bench::Time(
        name, 1.3, [&] { Require(PackageProtocol::decode(frame).has_value()); },
        [&] {
            std::vector<ClientResponse> responses(3);
            for (ClientResponse& response : responses) {
                const char* data = body.data();
                int size = static_cast<int>(body.size());
                if (compressed) {
                    // All three parts are unpacked into the same buffer. That works because
                    // parsing copies what the message keeps before the next part overwrites it.
                    size = crypt_compress::unzip_content(data, size, unpacked.data(),
                                                         static_cast<int>(unpacked.size()));
                    data = unpacked.data();
                }
                Require(response.ParseFromArray(data, size));
            }
        });
}

// The same stream through a connection, and with a plain loop into one buffer.
void CompareReceiving(const char* name, size_t length) {
    Bytes frame(length, 1);
    PackageProtocol::writeUInt(0, static_cast<uint32_t>(length), frame);
    Bytes block;
    // Holds whole frames only: 4 of 1 MB or 64 of 64 KB, both exactly 4 MB. Sixteen blocks make 64
    // MB for each run.
    while (block.size() < (4 << 20))
        block.insert(block.end(), frame.begin(), frame.end());
    const size_t blocks = 16, total = blocks * block.size();
    auto send_all = [&](test::Peer& peer) {
        for (size_t i = 0; i < blocks; ++i)
            peer.Send(block);
    };

    test::LoopbackServer server;
    TCPConnection connection(0);
    size_t received = 0;
    // The loop below waits until this sum reaches the total, which counts frames with their length
    // bytes, so DataLength has to cover those as well.
    connection.onReceived = [&](TCPConnection&, NetPacket& packet) { received += packet.DataLength(); };
    connection.Connect("127.0.0.1", server.Port());
    test::Peer peer = server.Accept();
    while (!connection.IsConnected())
        connection.Update();
    connection.Update();

    // A second pair of sockets for the plain loop. Each Accept follows its own call, so that the
    // two ends belong together.
    test::Peer reader = server.Call();
    // The same receive buffer as the connection has, so that the system's buffering doesn't decide
    // the comparison.
    setsockopt(reader.Descriptor(), SOL_SOCKET, SO_RCVBUF, &connection.ReceiveBufferSize, sizeof(int));
    test::Peer writer = server.Accept();
    Bytes buffer(TCPConnection::cMaxBufferSize);
    bench::Speed(
        name, 0.8,
        [&] {
            received = 0;
            // Sending needs its own thread: 64 MB don't fit in the socket buffers, so a sender on
            // this thread would block with nobody reading.
            std::thread sender([&] { send_all(peer); });
            while (received < total) {
                connection.DeliverReceived();
                std::this_thread::sleep_for(std::chrono::microseconds(500));
            }
            sender.join();
        },
        [&] {
            std::thread sender([&] { send_all(writer); });
            for (size_t have = 0; have < total;)
                have += recv(reader.Descriptor(), buffer.data(), buffer.size(), 0);
            sender.join();
        });
}

void CompareFrames() {
    CompareDecoding("decode 1 MB reply", false);
    CompareDecoding("decode 1 MB reply, compressed", true);
    CompareReceiving("receive, frames of 1 MB", 1 << 20);
    CompareReceiving("receive, frames of 64 KB", 64 << 10);
}

const bench::Suite s_frames(CompareFrames);

}  // namespace
}  // namespace game
