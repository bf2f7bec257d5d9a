/*
 * Holds one frame in a growing buffer, with separate indices for writing and reading and numbers
 * in big-endian order. Recv collects the header, learns the frame's length from its first four
 * bytes and takes no more than that, leaving the surplus to the caller; MissingPart and
 * TookMissing fill the rest without a copy. The Write methods pass through WriteBytes, which grows
 * the buffer, and the Read methods through Take, which checks the range. Reset merely marks old
 * bytes as stale, and they are zeroed before they can show.
 */
#include "net/net_packet.h"

#include <algorithm>
#include <climits>

#include "core/logs/debuger.h"
#include "platform/system/error.h"

namespace game {
namespace {

constexpr int kInitialCapacity = 8192;
constexpr int kGrowthStep = 64;

}  // namespace

NetPacket::NetPacket() : m_buffer(kInitialCapacity) {}

void NetPacket::Reset() {
    // Clearing a megabyte costs as much as receiving it, and the next frame will cover most of it.
    m_staleEnd = std::max(m_staleEnd, m_dataLength);
    // A planned size of 0 also keeps IsRecvComplete false until the next header is read.
    m_planTotalSize = m_dataLength = m_writedIndex = m_readIndex = 0;
}

void NetPacket::ClearStale() {
    // With 100 valid bytes and a mark at 500, bytes 100 to 499 are zeroed. If the new frame
    // reaches past the mark, nothing is left to clear.
    if (m_staleEnd > m_dataLength)
        std::fill(m_buffer.begin() + m_dataLength, m_buffer.begin() + m_staleEnd, 0);
    m_staleEnd = 0;
}

const std::vector<uint8_t>& NetPacket::DataBuffer() {
    ClearStale();
    return m_buffer;
}

void NetPacket::SetWriteIndex(int index) {
    if (index < 0 || index > static_cast<int>(m_buffer.size()))
        return Debuger::LogError("set WriteIndex failed : index out of range");
    ClearStale();  // a gap before the next write becomes valid
    m_writedIndex = index;
}

void NetPacket::SetReadIndex(int index) {
    if (index < 0 || index > m_dataLength)
        return Debuger::LogError("set ReadIndex failed : index out of range");
    m_readIndex = index;
}

// True means only that the stream is still usable; completeness is asked through IsRecvComplete.
// Bytes beyond `consumed` belong to the next frame.
bool NetPacket::Recv(std::span<const uint8_t> data, int& consumed) {
    consumed = 0;
    if (data.empty()) {
        Debuger::LogError("RecvData error : 参数异常");
        return false;
    }
    auto take = [&](int wanted) {
        int count = std::min(wanted, static_cast<int>(data.size()));
        if (count <= 0) return;
        WriteBytes(data.first(count));
        data = data.subspan(count);
        consumed += count;
    };
    // The header may come in pieces. For a frame of 20, a first call with 10 bytes takes them all;
    // a second with 30 takes 7 for the header and 3 for the rest, leaving 20.
    if (m_writedIndex < kHeaderLength) {
        take(kHeaderLength - m_writedIndex);
        if (m_writedIndex >= kHeaderLength) {
            // Bytes 00 00 01 2C give 300. With the top bit set the size turns negative and fails
            // the lower limit.
            int size = static_cast<int>(static_cast<uint32_t>(m_buffer[0]) << 24 | m_buffer[1] << 16 |
                                        m_buffer[2] << 8 | m_buffer[3]);
            if (size < kMinFrameLength || size > kMaxFrameLength) {
                Debuger::LogError("RecvData error : 解析网络包失败，包长度异常，size=" +
                                  std::to_string(size));
                return false;
            }
            m_planTotalSize = size;
            // Room for the whole frame has to exist now, because MissingPart hands out a span up
            // to its end.
            Grow(size);
        }
    }
    // Takes nothing while the header is incomplete, as the difference is then negative.
    take(m_planTotalSize - m_writedIndex);
    return true;
}

std::span<uint8_t> NetPacket::MissingPart() {
    if (m_planTotalSize <= m_writedIndex) return {};
    return {m_buffer.data() + m_writedIndex, static_cast<size_t>(m_planTotalSize - m_writedIndex)};
}

void NetPacket::TookMissing(int length) {
    // Not checked here: `length` must not exceed the span that MissingPart gave.
    m_writedIndex += length;
    m_dataLength = std::max(m_dataLength, m_writedIndex);
}

void NetPacket::Grow(int64_t size) {
    if (static_cast<int64_t>(m_buffer.size()) >= size) return;
    // A size of 8193 gives (128 + 1) * 64 = 8256.
    int64_t capacity = (size / kGrowthStep + 1) * kGrowthStep;
    if (capacity > INT_MAX) throw engine::OutOfRangeError("packet too large");
    std::vector<uint8_t> larger(capacity);
    // Stale bytes stay behind; the new buffer holds zeros there.
    std::copy_n(m_buffer.begin(), m_dataLength, larger.begin());
    m_buffer = std::move(larger);
}

void NetPacket::WriteBytes(std::span<const uint8_t> bytes) {
    // Growing may replace the buffer, so `bytes` must not point into this packet.
    Grow(static_cast<int64_t>(m_writedIndex) + static_cast<int64_t>(bytes.size()));
    std::copy(bytes.begin(), bytes.end(), m_buffer.begin() + m_writedIndex);
    m_writedIndex += static_cast<int>(bytes.size());
    m_dataLength = std::max(m_dataLength, m_writedIndex);
}

void NetPacket::WriteString(std::string_view text) {
    WriteBytes({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

void NetPacket::WriteNumber(uint32_t value, int size) {
    uint8_t bytes[4];
    for (int i = 0; i < size; ++i)
        bytes[i] = static_cast<uint8_t>(value >> (8 * (size - 1 - i)));
    WriteBytes({bytes, static_cast<size_t>(size)});
}

const uint8_t* NetPacket::Take(int64_t length, std::string_view kind) {
    // The sum is 64-bit, so a huge length cannot wrap round and pass.
    if (length < 0 || m_readIndex + length > m_dataLength) {
        Debuger::LogError("read " + std::string(kind) + " failed : ou of range");
        return nullptr;
    }
    const uint8_t* from = m_buffer.data() + m_readIndex;
    m_readIndex += static_cast<int>(length);
    return from;
}

uint32_t NetPacket::ReadNumber(int size, std::string_view kind) {
    // A failed read gives the same 0 as a genuine zero; only the log tells them apart.
    uint32_t value = 0;
    if (const uint8_t* from = Take(size, kind))
        for (int i = 0; i < size; ++i)
            value = value << 8 | from[i];
    return value;
}

std::string NetPacket::ReadString(int length) {
    const uint8_t* from = Take(length, "string");
    return from ? std::string(from, from + length) : std::string();
}

bool NetPacket::ReadBytes(std::span<uint8_t> into) {
    const uint8_t* from = Take(static_cast<int64_t>(into.size()), "bytes");
    if (from) std::copy_n(from, into.size(), into.begin());
    return from != nullptr;
}

std::string NetPacket::Bytes2HexStr(std::span<const uint8_t> bytes) {
    static constexpr char kDigits[] = "0123456789ABCDEF";
    std::string text;
    // Two digits and a blank for each byte: 0A FF takes six characters.
    text.reserve(bytes.size() * 3);
    for (uint8_t byte : bytes) {
        text += kDigits[byte >> 4];
        text += kDigits[byte & 15];
        text += ' ';
    }
    return text;
}

}  // namespace game
