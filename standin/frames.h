#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace standin {

constexpr size_t kFrameHeader = 17;
constexpr size_t kMaxFrame = 1 << 20;
constexpr size_t kMaxUnpacked = 500'000;  // the client unpacks a message into half a megabyte at most

// The start value of the header checksum is a secret the client and its servers share. The server learns it
// from the first frame it is sent, since the checksum can be run backwards; every later frame must agree.
class ChecksumKey {
  public:
    bool Check(std::string_view header);
    uint32_t Value() const { return m_key.value_or(0); }

  private:
    std::optional<uint32_t> m_key;
};

// The length that a frame declares, once its header is there.
uint32_t FrameLength(std::string_view header);

// What is wrong with a client's frame, or nothing and the message it carries.
std::string OpenFrame(std::string_view frame, ChecksumKey& key, std::string_view& message);

// One frame of several messages. Those longer than compress_above travel compressed.
std::string MakeFrame(const std::vector<std::string>& messages, uint32_t key, size_t compress_above);

}  // namespace standin
