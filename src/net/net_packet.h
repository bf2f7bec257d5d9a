#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace game {

// The bytes of one frame, in either direction. One thread owns a packet at any moment.
class NetPacket {
  public:
    static constexpr int kHeaderLength = 17;
    static constexpr int kMinFrameLength = kHeaderLength + 1;
    static constexpr int kMaxFrameLength = 1048576;

    NetPacket();

    int DataLength() const { return m_dataLength; }
    int64_t Capacity() const { return static_cast<int64_t>(m_buffer.size()); }
    // The whole buffer; only the first DataLength() bytes are valid, the others are 0.
    const std::vector<uint8_t>& DataBuffer();
    std::span<const uint8_t> Data() const { return {m_buffer.data(), static_cast<size_t>(m_dataLength)}; }

    // Empties the packet and keeps its capacity, so that a pooled packet can take the next large frame.
    void Reset();

    int WriteIndex() const { return m_writedIndex; }
    void SetWriteIndex(int index);
    int ReadIndex() const { return m_readIndex; }
    void SetReadIndex(int index);

    // Takes as many of the received bytes as belong to this frame. False when the stream cannot be a
    // frame: the connection is then useless.
    bool Recv(std::span<const uint8_t> data, int& consumed);
    bool IsRecvComplete() const { return m_planTotalSize >= 1 && m_dataLength >= m_planTotalSize; }

    // For receiving without a copy: the room that the rest of the frame will fill, empty until the
    // header is complete, and the number of bytes that were put there.
    std::span<uint8_t> MissingPart();
    void TookMissing(int length);

    void WriteByte(uint8_t value) { WriteNumber(value, 1); }
    void WriteInt16(int16_t value) { WriteNumber(static_cast<uint16_t>(value), 2); }
    void WriteUInt16(uint16_t value) { WriteNumber(value, 2); }
    void WriteInt32(int32_t value) { WriteNumber(static_cast<uint32_t>(value), 4); }
    void WriteUInt32(uint32_t value) { WriteNumber(value, 4); }
    void WriteString(std::string_view text);
    void WriteBytes(std::span<const uint8_t> bytes);

    // A read past the valid bytes is logged, returns 0 or nothing and moves nothing.
    uint8_t ReadByte() { return static_cast<uint8_t>(ReadNumber(1, "byte")); }
    int16_t ReadInt16() { return static_cast<int16_t>(ReadNumber(2, "int16")); }
    uint16_t ReadUInt16() { return static_cast<uint16_t>(ReadNumber(2, "int16")); }
    int32_t ReadInt32() { return static_cast<int32_t>(ReadNumber(4, "int32")); }
    uint32_t ReadUInt32() { return ReadNumber(4, "int32"); }
    std::string ReadString(int length);
    bool ReadBytes(std::span<uint8_t> into);

    // Upper-case hex digits, a blank behind each byte.
    std::string ToString() const { return Bytes2HexStr(Data()); }
    static std::string Bytes2HexStr(std::span<const uint8_t> bytes);

  private:
    void Grow(int64_t size);
    void ClearStale();
    void WriteNumber(uint32_t value, int size);
    uint32_t ReadNumber(int size, std::string_view kind);
    const uint8_t* Take(int64_t length, std::string_view kind);

    std::vector<uint8_t> m_buffer;
    int m_planTotalSize = 0;  // declared by the received header; 0 until known
    int m_dataLength = 0;
    int m_writedIndex = 0;
    int m_readIndex = 0;
    int m_staleEnd = 0;  // up to here, bytes of an earlier frame may lie behind the valid ones
};

using NetPacketPtr = std::unique_ptr<NetPacket>;

}  // namespace game
