/*
 * Checks both directions of the frame format. Encoding is compared byte by byte with a frame
 * written out by hand; decoding is fed frames built by the helpers here, good and broken. A frame
 * has a 17-byte head that starts with the length of the whole, then sub-packets, each made of a
 * compression flag, a four-byte body length and the body. Numbers travel highest byte first.
 */
#include "net/package_protocol.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "core/files/crypt_compress.h"

namespace game {
namespace {

using Bytes = std::vector<uint8_t>;

// A response with `size` bytes of content in one table.
std::string Response(uint32_t seq, size_t size = 3) {
    client_netio_protocol::ClientResponse response;
    response.set_service_type(2004);
    response.set_ret_code(0);
    response.set_seq(seq);
    response.set_svr_seq(0);
    response.set_game_time(0);
    response.set_cost_time(0);
    response.set_uid(0);
    response.set_sid(0);
    response.set_service_node_type(0);
    auto* table = response.add_table_dom_data();
    table->set_table_name("t");
    table->set_dom_data(std::string(size, 'x'));
    return response.SerializeAsString();
}

// Frame() copies the flag without compressing anything, so the caller passes a packed body, or
// sets the flag on a plain one to build a broken frame.
struct Part {
    std::string body;
    bool compressed = false;
};

Bytes Number(uint32_t value) {
    Bytes bytes(4);
    PackageProtocol::writeUInt(0, value, bytes);
    return bytes;
}

Bytes Frame(const std::vector<Part>& parts) {
    Bytes frame(17, 0xEE);  // nobody looks at magic and checksum
    for (const Part& part : parts) {
        frame.push_back(part.compressed);
        std::ranges::copy(Number(static_cast<uint32_t>(part.body.size())), std::back_inserter(frame));
        frame.insert(frame.end(), part.body.begin(), part.body.end());
    }
    // The length counts the head too and is known only now, so it replaces the first four filler
    // bytes.
    std::ranges::copy(Number(static_cast<uint32_t>(frame.size())), frame.begin());
    return frame;
}

TEST(PackageProtocol, EncodesEveryByte) {
    PackageProtocol::SetChecksumKey(0x12345678);
    Package package;
    package.m_request.set_service_type(0);  // required fields travel even when they are 0
    package.m_request.set_seq(0);
    package.m_request.set_time(1);
    package.m_request.set_uid(0);
    std::optional<Bytes> frame = PackageProtocol::encode(package);
    ASSERT_TRUE(frame);
    const Bytes start = {0, 0, 0, 30, 'S', 'O', 'S', 'O', 0};
    // Flag 0, body length 8, then four fields of one tag byte and one value byte: 17 + 5 + 8 = 30
    // in all.
    const Bytes end = {0, 0, 0, 0, 8, 0x08, 0, 0x10, 0, 0x18, 1, 0x20, 0};
    ASSERT_EQ(frame->size(), 30u);
    EXPECT_TRUE(std::equal(start.begin(), start.end(), frame->begin()));
    EXPECT_TRUE(std::equal(end.begin(), end.end(), frame->begin() + 17));

    // The checksum, bit by bit, over the nonce turned round.
    uint32_t expected = 0x12345678;
    // CRC-32 with the key as its start value and no final inversion. The frame length in bytes 0
    // to 3 is left out.
    for (int i : {4, 5, 6, 7, 8, 12, 11, 10, 9}) {
        expected ^= (*frame)[i];
        for (int bit = 0; bit < 8; ++bit)
            expected = expected >> 1 ^ (expected & 1 ? 0xEDB88320 : 0);
    }
    EXPECT_EQ(PackageProtocol::readUInt(13, *frame), expected);
    EXPECT_NE(*PackageProtocol::encode(package), *frame);

    package.m_request.clear_uid();
    EXPECT_FALSE(PackageProtocol::encode(package));
}

TEST(PackageProtocol, DecodesTheSubPacketsInOrder) {
    Bytes frame =
        Frame({{Response(1)}, {crypt_compress::Compress(Response(2, 400000)), true}, {Response(3)}});
    size_t end = frame.size();
    // Reading on past the stated length would find flag 0 and body length 0, and an empty body is
    // no valid response, so the whole package would be refused.
    frame.resize(end + 9);  // a pooled buffer is longer than its frame
    std::optional<Package> package = PackageProtocol::decode(frame);
    ASSERT_TRUE(package);
    ASSERT_EQ(package->m_response_list.size(), 3u);
    for (uint32_t i = 0; i < 3; ++i)
        EXPECT_EQ(package->m_response_list[i].seq(), i + 1);
    EXPECT_EQ(package->m_response_list[1].table_dom_data(0).dom_data().size(), 400000u);
}

TEST(PackageProtocol, DropsAFrameWholeWhenAnythingInItIsWrong) {
    const std::string good = Response(1), packed = crypt_compress::Compress(good);
    auto changed = [&](size_t at, uint8_t value) {
        Bytes frame = Frame({{good}, {good}});
        frame[at] = value;
        return frame;
    };
    // Three bytes cannot hold a five-byte sub-packet head. The frame length is raised to include
    // them, or they would count as slack.
    Bytes cut_head = Frame({{good}});
    cut_head.resize(cut_head.size() + 3);
    std::ranges::copy(Number(static_cast<uint32_t>(cut_head.size())), cut_head.begin());

    // Where a good part comes before the bad one, returning what was read so far would be wrong.
    // The last case unpacks to 2000 * 500000 = 10^9 bytes, though each part stays below the 512000
    // that is refused alone.
    const std::pair<const char*, Bytes> cases[] = {
        {"no length", {0, 0}},
        {"longer than its bytes", changed(3, 200)},
        {"body length one more", changed(21, static_cast<uint8_t>(good.size() + 1))},
        {"body length near 2^32", changed(18, 0xFF)},
        {"sub-packet head cut off", cut_head},
        {"not compressed", Frame({{good}, {good, true}})},
        {"damaged stream", Frame({{good}, {packed.substr(0, packed.size() - 3), true}})},
        {"body too large", Frame({{crypt_compress::Compress(Response(1, 512000)), true}})},
        {"not a response", Frame({{good}, {"\xFF"}})},
        {"required field missing", Frame({{good}, {""}})},
        {"a gigabyte in small parts",
         Frame(std::vector<Part>(2000, {crypt_compress::Compress(Response(1, 500000)), true}))},
    };
    for (const auto& [name, frame] : cases)
        EXPECT_FALSE(PackageProtocol::decode(frame)) << name;

    // These lengths give an empty package instead of a failure, although a good sub-packet
    // follows. 17 is the head alone; 0x80000100 is negative as a signed 32-bit number.
    for (uint32_t length : {0u, 17u, 0x80000100u}) {
        Bytes frame = Frame({{good}});
        std::ranges::copy(Number(length), frame.begin());
        std::optional<Package> package = PackageProtocol::decode(frame);
        EXPECT_TRUE(package && package->m_response_list.empty()) << length;
    }
}

}  // namespace
}  // namespace game
