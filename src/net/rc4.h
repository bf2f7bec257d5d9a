#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace game {

// The stream cipher that scripts put their bytes through. Each call starts the key stream again, so ciphering
// twice gives the bytes back. It hides, it does not protect.
class RC4 {
  public:
    explicit RC4(std::string_view key);  // not empty

    std::string EncryptByte(std::string bytes) const;
    std::string DecryptByte(std::string bytes) const { return EncryptByte(std::move(bytes)); }

  private:
    std::array<uint8_t, 256> S;  // after the key schedule
};

}  // namespace game
