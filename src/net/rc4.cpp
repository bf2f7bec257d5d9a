/*
 * Mixes the key into a permutation of the 256 byte values once, then ciphers each string with a
 * copy of it, so that one object serves any number of calls.
 */
#include "net/rc4.h"

#include <numeric>
#include <utility>

#include "platform/system/error.h"

namespace game {

RC4::RC4(std::string_view key) {
    if (key.empty()) throw engine::ArgumentError("a cipher needs a key");
    std::iota(S.begin(), S.end(), uint8_t{0});
    uint8_t j = 0;
    for (size_t i = 0; i < S.size(); ++i) {
        // Sums wrap at 256, and a key shorter than that is repeated.
        j = static_cast<uint8_t>(j + S[i] + static_cast<uint8_t>(key[i % key.size()]));
        std::swap(S[i], S[j]);
    }
}

std::string RC4::EncryptByte(std::string bytes) const {
    std::array<uint8_t, 256> state = S;
    uint8_t i = 0;
    uint8_t j = 0;
    for (char& byte : bytes) {
        const uint8_t a = state[++i];
        const uint8_t b = state[j = static_cast<uint8_t>(j + a)];
        state[i] = b;
        state[j] = a;
        byte = static_cast<char>(byte ^ state[static_cast<uint8_t>(a + b)]);
    }
    return bytes;
}

}  // namespace game
