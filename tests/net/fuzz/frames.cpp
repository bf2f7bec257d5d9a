// The bytes of a hostile server: first cut into frames as the connection does, then decoded.
#include <algorithm>
#include <cstdlib>

#include "net/net_packet.h"
#include "net/package_protocol.h"
#include "platform/system/log.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::Log::SetPrinted(engine::LogLevel::Exception);
    std::span<const uint8_t> left(data, size);
    game::NetPacket packet;
    while (!left.empty()) {
        int consumed = 0;
        // Odd pieces, so that headers are split too.
        if (!packet.Recv(left.first(std::min<size_t>(left.size(), 13)), consumed)) break;
        left = left.subspan(consumed);
        if (!packet.IsRecvComplete()) continue;
        game::PackageProtocol::decode(packet.Data());
        packet.Reset();
    }
    // The decoder alone must stand any bytes too.
    game::PackageProtocol::decode({data, size});
    return 0;
}
