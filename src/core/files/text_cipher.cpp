/*
 * Enciphers text with DES in CBC mode and wraps the result in Base64, or undoes both steps. Both
 * entry points go through one routine and differ in the direction flag and in the side on which
 * Base64 sits. Nothing is kept between calls, and each failure leaves as an ArgumentError.
 */
#include "core/files/text_cipher.h"

#include <openssl/evp.h>

#include <climits>
#include <memory>
#include <optional>

#include "core/files/base64.h"
#include "platform/system/error.h"

namespace game {
namespace {

constexpr size_t kBlock = 8;

std::string Run(std::string_view bytes, std::string_view key, bool encipher) {
    // The key is also read as the eight-byte start value, so a shorter one would be read past its
    // end.
    if (key.size() != kBlock) throw engine::ArgumentError("the key of the text cipher has eight characters");
    // The library takes lengths as int. Leaving one block spare keeps the padded length within int
    // as well.
    if (bytes.size() > INT_MAX - kBlock) throw engine::ArgumentError("text too long for the text cipher");
    // Triple DES with one key three times is single DES, which the crypto library no longer offers by itself.
    const std::string triple = std::string(key) + std::string(key) + std::string(key);
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(),
                                                                             EVP_CIPHER_CTX_free);
    const auto in = [](std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); };
    // Padding adds one to eight bytes when enciphering: 5 bytes become 8, and 8 become 16. One
    // extra block is therefore always room enough.
    std::string result(bytes.size() + kBlock, '\0');
    auto* out = reinterpret_cast<unsigned char*>(result.data());
    int length = 0;
    int rest = 0;
    // The order matters: the last step writes behind what the middle one produced and, when
    // deciphering, checks and strips the padding. Input that is empty or no multiple of eight
    // bytes fails there.
    if (EVP_CipherInit_ex(context.get(), EVP_des_ede3_cbc(), nullptr, in(triple), in(key), encipher) != 1 ||
        EVP_CipherUpdate(context.get(), out, &length, in(bytes), static_cast<int>(bytes.size())) != 1 ||
        EVP_CipherFinal_ex(context.get(), out + length, &rest) != 1) {
        throw engine::ArgumentError("the text cannot be deciphered");
    }
    result.resize(static_cast<size_t>(length) + static_cast<size_t>(rest));
    return result;
}

}  // namespace

std::string EncipherText(std::string_view bytes, std::string_view key) {
    return Base64Encode(Run(bytes, key, true));
}

std::string DecipherText(std::string_view text, std::string_view key) {
    const std::optional<std::string> bytes = Base64Decode(text);
    if (!bytes) throw engine::ArgumentError("the text is not Base64");
    return Run(*bytes, key, false);
}

}  // namespace game
