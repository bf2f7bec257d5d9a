/*
 * Feeds hand-built frames to NetPacket, in pieces and with chosen lengths, then checks how single
 * values are written and read back. Frame supplies the bytes, opening with a four-byte length,
 * high byte first, that counts the whole frame including itself. The receiving tests look at what
 * Recv returns, how much it consumed and whether the packet is complete. The other tests work on
 * one packet's buffer and its read and write positions.
 */
#include "net/net_packet.h"

#include <gtest/gtest.h>

#include <numeric>

#include "platform/system/log.h"

namespace game {
namespace {

using Bytes = std::vector<uint8_t>;

// Numbers the bytes 0, 1, 2 and so on, wrapping after 255, then puts the length over the first
// four: 3000 becomes 00 00 0B B8. The length must be at least 4.
Bytes Frame(uint32_t length) {
    Bytes frame(length);
    std::iota(frame.begin(), frame.end(), 0);
    for (int i = 0; i < 4; ++i)
        frame[i] = static_cast<uint8_t>(length >> (24 - 8 * i));
    return frame;
}

TEST(NetPacket, AssemblesAFrameHoweverTheStreamIsCut) {
    Bytes frame = Frame(3000);
    Bytes stream = frame;
    // Twelve bytes that belong to whatever follows the frame. Recv has to leave them, so only 3000
    // of the 3012 may count as consumed.
    stream.insert(stream.end(), 12, 7);
    for (const std::vector<int>& cuts : {std::vector<int>{3012}, {5, 12, 2995}, {16, 1, 1, 2994}}) {
        NetPacket packet;
        int offset = 0, total = 0;
        for (int cut : cuts) {
            int consumed = 0;
            ASSERT_TRUE(packet.Recv(std::span(stream).subspan(offset, cut), consumed));
            offset += cut;
            total += consumed;
            EXPECT_EQ(packet.IsRecvComplete(), total == 3000);
        }
        EXPECT_EQ(total, 3000);
        EXPECT_TRUE(std::ranges::equal(packet.Data(), frame));
    }
}

TEST(NetPacket, JudgesTheDeclaredLengthWhenTheHeaderIsComplete) {
    // 18 and 1048576 are the smallest and largest lengths accepted. 0x80000012 is 18 with the top
    // bit set, which a signed reading would take for a negative number.
    for (auto [length, accepted] : {std::pair<uint32_t, bool>{17, false},
                                    {18, true},
                                    {1048576, true},
                                    {1048577, false},
                                    {0x80000012, false}}) {
        NetPacket packet;
        Bytes header = Frame(18);
        for (int i = 0; i < 4; ++i)
            header[i] = static_cast<uint8_t>(length >> (24 - 8 * i));
        int consumed = 0;
        EXPECT_TRUE(packet.Recv(std::span(header).first(16), consumed));
        // The seventeenth byte brings the verdict; the sixteen before it are taken whatever length
        // they declare.
        EXPECT_EQ(packet.Recv(std::span(header).subspan(16, 1), consumed), accepted) << length;
        EXPECT_FALSE(packet.IsRecvComplete());
    }
}

TEST(NetPacket, ResetKeepsTheRoomAndLeavesOnlyZeros) {
    NetPacket packet;
    packet.WriteBytes(Frame(100000));
    packet.Reset();
    EXPECT_EQ(packet.DataBuffer(), Bytes(100032));
    packet.WriteByte(1);
    packet.Reset();
    // Skips three bytes, which must then print as zeros: the 1 written before the reset may not
    // show through.
    packet.SetWriteIndex(3);
    packet.WriteByte(2);
    EXPECT_EQ(packet.ToString(), "00 00 00 02 ");
    packet.Reset();
    EXPECT_EQ(packet.DataLength() + packet.WriteIndex() + packet.ReadIndex(), 0);
}

TEST(NetPacket, WritesBigEndianAndReadsItBack) {
    NetPacket packet;
    packet.WriteByte(0xAB);
    packet.WriteUInt16(0xFFFF);
    packet.WriteInt32(1);
    packet.WriteString("é");
    packet.WriteString("");
    EXPECT_EQ(packet.ToString(), "AB FF FF 00 00 00 01 C3 A9 ");
    EXPECT_EQ(packet.ReadByte(), 0xAB);
    EXPECT_EQ(packet.ReadInt16(), -1);
    EXPECT_EQ(packet.ReadInt32(), 1);

    engine::LogCapture log;
    // Seven of the nine bytes are read, so four more do not fit. The failed read must leave the
    // position alone, because the last line still expects the two bytes of é.
    EXPECT_EQ(packet.ReadInt32(), 0);
    EXPECT_EQ(packet.ReadString(-1), "");
    packet.SetReadIndex(10);
    packet.SetWriteIndex(8193);
    EXPECT_TRUE(log.Contains("read int32 failed : ou of range"));
    EXPECT_TRUE(log.Contains("set ReadIndex failed") && log.Contains("set WriteIndex failed"));
    EXPECT_EQ(packet.ReadString(2), "é");
}

}  // namespace
}  // namespace game
