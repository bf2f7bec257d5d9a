/*
 * Reads a client's frame into its message and packs the server's messages into a frame. A frame is
 * a 17-byte header (length, magic word, reserved byte, nonce, checksum, with numbers in big-endian
 * order) followed by packets, each a flag byte, a length and a body. The checksum is a CRC-32 over
 * part of the header from a secret start value, which ChecksumKey works out from the first frame
 * and MakeFrame then needs as its key.
 */
#include "standin/frames.h"

#include <zlib.h>
#include <array>
#include <random>

namespace standin {
namespace {

uint32_t Read32(std::string_view bytes, size_t at) {
    uint32_t value = 0;
    for (size_t i = at; i < at + 4; ++i)
        value = value << 8 | static_cast<unsigned char>(bytes[i]);
    return value;
}

std::string Write32(uint32_t value) {
    return {static_cast<char>(value >> 24), static_cast<char>(value >> 16), static_cast<char>(value >> 8),
            static_cast<char>(value)};
}

// The magic, the reserved byte and the nonce, the last in little-endian order.
std::array<unsigned char, 9> Checked(std::string_view header) {
    std::array<unsigned char, 9> bytes;
    for (size_t i = 0; i < 5; ++i)
        bytes[i] = static_cast<unsigned char>(header[4 + i]);
    for (size_t i = 0; i < 4; ++i)
        bytes[5 + i] = static_cast<unsigned char>(header[12 - i]);
    return bytes;
}

uint32_t Checksum(uint32_t value, std::string_view header) {
    for (unsigned char byte : Checked(header))
        value = get_crc_table()[(value ^ byte) & 0xFF] ^ (value >> 8);
    return value;
}

// Undoes Checksum, last byte first. The top byte of a step's result comes from its table entry
// alone, and no two entries share a top byte, so the search ends at the right index. That index is
// the old low byte mixed with the input byte.
uint32_t StartOf(uint32_t checksum, std::string_view header) {
    const z_crc_t* table = get_crc_table();
    auto bytes = Checked(header);
    for (size_t i = bytes.size(); i-- > 0;) {
        uint32_t index = 0;
        while (table[index] >> 24 != checksum >> 24)
            ++index;
        checksum = (checksum ^ static_cast<uint32_t>(table[index])) << 8 | (index ^ bytes[i]);
    }
    return checksum;
}

}  // namespace

bool ChecksumKey::Check(std::string_view header) {
    uint32_t start = StartOf(Read32(header, 13), header);
    if (!m_key) m_key = start;
    return *m_key == start;
}

uint32_t FrameLength(std::string_view header) {
    return Read32(header, 0);
}

// Needs a frame of at least 17 bytes. The magic word is checked before the checksum, so a frame
// without it cannot set the key. The message points into the frame and is valid only as long as
// that is.
std::string OpenFrame(std::string_view frame, ChecksumKey& key, std::string_view& message) {
    if (frame.substr(4, 4) != "SOSO") return "frame without the magic word";
    if (frame[8] != 0) return "reserved header byte in use";
    if (Read32(frame, 9) > 0x7FFFFFFF) return "nonce out of range";
    if (!key.Check(frame)) return "wrong header checksum";
    if (frame.size() < kFrameHeader + 5) return "frame too short for a message";
    if (frame[17] != 0) return "flags on a request";
    if (Read32(frame, 18) != frame.size() - kFrameHeader - 5) return "message length does not fill the frame";
    message = frame.substr(kFrameHeader + 5);
    return "";
}

std::string MakeFrame(const std::vector<std::string>& messages, uint32_t key, size_t compress_above) {
    std::string packets;
    for (const std::string& message : messages) {
        // The client cannot unpack more than kMaxUnpacked, so a longer message goes as it is.
        bool compress = message.size() > compress_above && message.size() <= kMaxUnpacked;
        std::string body = message;
        if (compress) {
            uLongf size = compressBound(message.size());
            body.resize(size);
            compress2(reinterpret_cast<Bytef*>(body.data()), &size,
                      reinterpret_cast<const Bytef*>(message.data()), message.size(), Z_DEFAULT_COMPRESSION);
            body.resize(size);
        }
        packets += compress ? '\1' : '\0';
        packets += Write32(static_cast<uint32_t>(body.size())) + body;
    }
    static thread_local std::mt19937 s_random{std::random_device{}()};
    std::string header = Write32(static_cast<uint32_t>(kFrameHeader + packets.size())) + "SOSO" + '\0' +
                         Write32(s_random() & 0x7FFFFFFF);
    return header + Write32(Checksum(key, header)) + packets;
}

}  // namespace standin
