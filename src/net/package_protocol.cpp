/*
 * Turns a request into one frame of bytes, and a received frame back into its responses. encode
 * places the serialised request behind the header and one sub-packet head, then draws a nonce and
 * computes the checksum, which comes last because it covers the nonce. decode walks through the
 * sub-packets and hands each body to ParseBody, which unpacks it if flagged and adds its size to a
 * total for the frame. Errors raised on the way end in decode, which logs them and returns
 * nothing. Calls of decode take turns under one lock, because they share the unpacking buffer.
 */
#include "net/package_protocol.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <climits>
#include <mutex>
#include <random>
#include <string>

#include "core/files/crypt_compress.h"
#include "core/logs/debuger.h"
#include "platform/system/error.h"

namespace game {
namespace {

using client_netio_protocol::ClientResponse;

// One byte of flags and four of length, hence the reads at position and position + 1 in decode.
constexpr size_t kSubPacketHead = 5;
constexpr uint8_t kCompressed = 1;
// The frame length fills bytes 0 to 3, the magic text 4 to 7, a zero byte 8, the nonce 9 to 12 and
// the checksum 13 to 16, which adds up to HEADER_LENGTH.
constexpr size_t kMagicOffset = 4;
constexpr size_t kNonceOffset = 9;
constexpr size_t kChecksumOffset = 13;

std::atomic<uint32_t> s_checksum_key{0x5EA2C4B7};

// Entry i is what eight single-bit steps make of i, so GetCRC32 can take whole bytes. Entry 128 is
// 0xEDB88320: seven shifts bring it down to 1, and the eighth step applies the polynomial.
constexpr std::array<uint32_t, 256> kCrcTable = [] {
    std::array<uint32_t, 256> table{};
    for (uint32_t i = 0; i < table.size(); ++i) {
        uint32_t value = i;
        for (int bit = 0; bit < 8; ++bit)
            value = value & 1 ? value >> 1 ^ 0xEDB88320 : value >> 1;
        table[i] = value;
    }
    return table;
}();

uint32_t NextNonce() {
    static std::minstd_rand source(std::random_device{}());
    static std::mutex lock;
    std::lock_guard hold(lock);
    return std::uniform_int_distribution<uint32_t>(0, INT_MAX)(source);
}

// Parses the message of a body straight from the frame, or from the shared buffer it is unpacked into.
void ParseBody(std::span<const uint8_t> body, bool compressed, int64_t& content, ClientResponse& response) {
    if (compressed) {
        static std::vector<char> unpacked(PackageProtocol::s_response_len + 1);  // under the codec's lock
        int length = crypt_compress::unzip_content(reinterpret_cast<const char*>(body.data()),
                                                   static_cast<int>(body.size()), unpacked.data(),
                                                   static_cast<int>(unpacked.size()));
        if (length < 0)
            throw engine::ArgumentError("[uncompress package error], ret code:" + std::to_string(length));
        // From here on the body lies in the shared buffer, so it must be parsed before another one
        // is unpacked.
        body = {reinterpret_cast<const uint8_t*>(unpacked.data()), static_cast<size_t>(length)};
    }
    // Counted before parsing and across the whole frame: 32 bodies of 512,000 bytes make
    // 16,384,000 and pass, a 33rd exceeds the limit of 16,777,216.
    content += static_cast<int64_t>(body.size());
    if (content > PackageProtocol::kMaxFrameContent)
        throw engine::ArgumentError("[decode package error]: content too large");
    // Partial, because the library would print a line for each message without its required fields.
    if (!response.ParsePartialFromArray(body.data(), static_cast<int>(body.size())) ||
        !response.IsInitialized())
        throw engine::ArgumentError("[decode package error]: deserialize failed, not a ClientResponse");
}

}  // namespace

// No bytes give back start unchanged, and a result can serve as the start for the bytes that
// follow.
uint32_t CRC32::GetCRC32(uint32_t start, std::span<const uint8_t> data) {
    uint32_t value = start;
    for (uint8_t byte : data)
        value = kCrcTable[(value ^ byte) & 0xFF] ^ value >> 8;
    return value;
}

void PackageProtocol::SetChecksumKey(uint32_t key) {
    s_checksum_key = key;
}

// Four bytes must exist from the offset on, which the callers make sure of beforehand.
uint32_t PackageProtocol::readUInt(size_t offset, std::span<const uint8_t> bytes) {
    return static_cast<uint32_t>(bytes[offset]) << 24 | static_cast<uint32_t>(bytes[offset + 1]) << 16 |
           static_cast<uint32_t>(bytes[offset + 2]) << 8 | bytes[offset + 3];
}

void PackageProtocol::writeUInt(size_t offset, uint32_t value, std::span<uint8_t> bytes) {
    for (int i = 0; i < 4; ++i)
        bytes[offset + i] = static_cast<uint8_t>(value >> (24 - 8 * i));
}

std::optional<std::vector<uint8_t>> PackageProtocol::encode(const Package& package) {
    const size_t head = HEADER_LENGTH + kSubPacketHead;
    // This call also stores the sizes that the serialisation below relies on, so the request must
    // not change in between.
    size_t length = package.m_request.ByteSizeLong();
    if (!package.m_request.IsInitialized() || length > INT_MAX - head) {
        Debuger::Log("[Socket]encode data error:request incomplete or too large");
        return std::nullopt;
    }
    // The vector starts out as zeros, which leaves the flags at 0, meaning not compressed, and
    // byte 8 of the header at 0.
    std::vector<uint8_t> frame(head + length);
    package.m_request.SerializeWithCachedSizesToArray(frame.data() + head);
    writeUInt(HEADER_LENGTH + 1, static_cast<uint32_t>(length), frame);

    writeUInt(0, static_cast<uint32_t>(frame.size()), frame);
    std::ranges::copy(std::string_view("SOSO"), frame.begin() + kMagicOffset);
    writeUInt(kNonceOffset, NextNonce(), frame);
    // The checksum is taken over the nonce in little-endian order, the wire carries it big-endian.
    std::span nonce = std::span(frame).subspan(kNonceOffset, 4);
    std::ranges::reverse(nonce);
    uint32_t checksum = CRC32::GetCRC32(
        s_checksum_key, std::span(frame).subspan(kMagicOffset, kChecksumOffset - kMagicOffset));
    std::ranges::reverse(nonce);
    writeUInt(kChecksumOffset, checksum, frame);
    return frame;
}

std::optional<Package> PackageProtocol::decode(std::span<const uint8_t> frame) {
    static std::mutex lock;
    std::lock_guard hold(lock);
    try {
        if (frame.size() < 4) throw engine::OutOfRangeError("[Socket]decode data error:frame cut off");
        Package package;
        // Read as signed, so 0xFFFFFFFF becomes -1 and leaves by the next line, with an empty
        // package rather than nothing.
        int64_t total = static_cast<int32_t>(readUInt(0, frame));
        if (total <= HEADER_LENGTH) return package;
        if (total > static_cast<int64_t>(frame.size()))
            throw engine::OutOfRangeError("[Socket]decode data error:frame shorter than its length");
        int64_t content = 0;
        for (int64_t position = HEADER_LENGTH; position < total;) {
            int64_t body = position + static_cast<int64_t>(kSubPacketHead);
            if (body > total) throw engine::OutOfRangeError("[Socket]decode data error:sub-packet cut off");
            // Even the largest value, 4,294,967,295, fits the 64-bit sum below, so the comparison
            // with total cannot wrap.
            int64_t length = readUInt(position + 1, frame);
            if (body + length > total)
                throw engine::ArgumentError("response pacakge lenght error, datalen:" +
                                            std::to_string(length) + ", total len:" + std::to_string(total));
            ParseBody(frame.subspan(body, length), frame[position] & kCompressed, content,
                      package.m_response_list.emplace_back());
            position = body + length;
        }
        return package;
    } catch (const std::exception& error) {
        Debuger::Log(error.what());
        return std::nullopt;
    }
}

}  // namespace game
