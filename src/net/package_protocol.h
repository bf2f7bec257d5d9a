#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "net_messages.pb.h"

namespace game {

class NetReq;

// What one frame carries: a request on the way out, the responses on the way in.
struct Package {
    Package() = default;
    // The request as it leaves its queue, with the player's state of this moment.
    explicit Package(const NetReq& request);

    client_netio_protocol::ClientRequest m_request;
    std::vector<client_netio_protocol::ClientResponse> m_response_list;
};

namespace CRC32 {
// The register update without the usual inversions before and after.
uint32_t GetCRC32(uint32_t start, std::span<const uint8_t> data);
}  // namespace CRC32

// Frames: a 17-byte header (total length, "SOSO", 0, nonce, checksum; numbers big-endian), then
// sub-packets of flags, body length and body.
class PackageProtocol {
  public:
    static constexpr int HEADER_LENGTH = 17;
    // What one compressed body may unpack to.
    static constexpr int s_response_len = 512000;
    // What all bodies of a frame may come to: a frame of 1 MiB could otherwise claim a gigabyte.
    static constexpr int64_t kMaxFrameContent = 16 << 20;

    // The start of the header checksum, shared with the server.
    static void SetChecksumKey(uint32_t key);

    // Nothing when the request cannot be serialised.
    static std::optional<std::vector<uint8_t>> encode(const Package& package);
    // Nothing when any part of the frame is bad. Header fields other than the length are not examined.
    static std::optional<Package> decode(std::span<const uint8_t> frame);

    static uint32_t readUInt(size_t offset, std::span<const uint8_t> bytes);
    static void writeUInt(size_t offset, uint32_t value, std::span<uint8_t> bytes);
};

}  // namespace game
