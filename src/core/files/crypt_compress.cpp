/*
 * Enciphers and compresses content, for C++ callers with strings and for others with fixed
 * buffers. Encipher makes a block of start value, enciphered bytes and authentication code, and
 * writes it as Base64 text; Decipher goes the same way back and gives none unless the code
 * matches. All of it shares one key and one cipher object, both set up on first use. The
 * fixed-buffer calls mostly wrap the string functions, turning exceptions into result codes and
 * copying the result out; unzip_content works in the caller's buffer directly.
 */
#include "core/files/crypt_compress.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <climits>
#include <cstring>
#include <memory>
#include <new>
#include <utility>

#include "core/files/base64.h"
#include "core/settings/build_settings.h"
#include "platform/system/error.h"
#include "platform/system/whole_file.h"

namespace game::crypt_compress {
namespace {

constexpr size_t kStartLength = 12;  // the random start value in front of the enciphered bytes
constexpr size_t kCodeLength = 16;   // the authentication code behind them

using Key = std::array<unsigned char, 32>;

// SHA-256 gives the 32 bytes that AES-256 needs, whatever the length of the text.
Key KeyFrom(std::string_view text) {
    Key key;
    EVP_Digest(text.data(), text.size(), key.data(), nullptr, EVP_sha256(), nullptr);
    return key;
}

Key& CurrentKey() {
    static Key s_key = KeyFrom(setting::kCipherKey.Value());
    return s_key;
}

struct FreeContext {
    void operator()(EVP_CIPHER_CTX* context) const { EVP_CIPHER_CTX_free(context); }
};
using Context = std::unique_ptr<EVP_CIPHER_CTX, FreeContext>;

const EVP_CIPHER* Cipher() {
    // Fetched once, since a fetch searches the providers. A null result is kept as well, so the
    // answer of tool_init holds for the whole process.
    static const EVP_CIPHER* s_cipher = EVP_CIPHER_fetch(nullptr, "AES-256-GCM", nullptr);
    return s_cipher;
}

unsigned char* Bytes(std::string& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}
const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

[[noreturn]] void CipherFailed() {
    throw engine::Error(engine::ErrorKind::General, "the cipher is not available");
}

std::string EncipherBytes(std::string_view plain) {
    // OpenSSL counts in int. The limit covers the whole block, because DecipherBytes refuses a
    // longer one.
    if (plain.size() > INT_MAX - kStartLength - kCodeLength)
        throw engine::ArgumentError("content too long to encipher");
    // GCM does not lengthen the content: 5 plain bytes make 12 + 5 + 16 = 33.
    std::string bytes(kStartLength + plain.size() + kCodeLength, '\0');
    const Context context(EVP_CIPHER_CTX_new());
    int length = 0;
    // The start value must be new for each content, as GCM loses its protection when one repeats
    // under the same key; equal texts therefore give different results. The order is fixed: the
    // authentication code exists only after the final step.
    if (RAND_bytes(Bytes(bytes), kStartLength) != 1 ||
        EVP_EncryptInit_ex2(context.get(), Cipher(), CurrentKey().data(), Bytes(bytes), nullptr) != 1 ||
        EVP_EncryptUpdate(context.get(), Bytes(bytes) + kStartLength, &length, Bytes(plain),
                          static_cast<int>(plain.size())) != 1 ||
        EVP_EncryptFinal_ex(context.get(), Bytes(bytes) + kStartLength + length, &length) != 1 ||
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_AEAD_GET_TAG, kCodeLength,
                            Bytes(bytes) + kStartLength + plain.size()) != 1) {
        CipherFailed();
    }
    return bytes;
}

std::optional<std::string> DecipherBytes(std::string bytes) {
    // The shortest block, 28 bytes, holds empty content. Anything less would make the subtraction
    // below wrap around.
    if (bytes.size() < kStartLength + kCodeLength || bytes.size() > INT_MAX) return std::nullopt;
    std::string plain(bytes.size() - kStartLength - kCodeLength, '\0');
    const Context context(EVP_CIPHER_CTX_new());
    int length = 0;
    // A failure here lies with the cipher and not with the content, so it throws instead of giving
    // none.
    if (EVP_DecryptInit_ex2(context.get(), Cipher(), CurrentKey().data(), Bytes(bytes), nullptr) != 1) {
        CipherFailed();
    }
    // The expected code must be set before the final step, which compares it. Until that succeeds,
    // plain holds unchecked bytes and must not be handed out. Another key fails here just like
    // damage does.
    if (EVP_DecryptUpdate(context.get(), Bytes(plain), &length, Bytes(bytes) + kStartLength,
                          static_cast<int>(plain.size())) != 1 ||
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_AEAD_SET_TAG, kCodeLength,
                            Bytes(bytes) + kStartLength + plain.size()) != 1 ||
        EVP_DecryptFinal_ex(context.get(), Bytes(plain) + length, &length) != 1) {
        return std::nullopt;
    }
    return plain;
}

int32_t PutInto(char* out, int32_t out_size, std::string_view result) {
    // The result must be shorter than the buffer, to leave room for the 0 byte: a size of 6 takes
    // 5 characters. Nothing is written when it does not fit.
    if (!out || out_size <= 0 || result.size() >= static_cast<size_t>(out_size)) return kOutputTooSmall;
    memcpy(out, result.data(), result.size());
    out[result.size()] = '\0';
    return static_cast<int32_t>(result.size());
}

int32_t PutInto(char* out, int32_t out_size, const std::optional<std::string>& result) {
    return result ? PutInto(out, out_size, std::string_view(*result)) : kDamaged;
}

// Callers of the fixed-buffer calls know no exceptions.
template <typename Step>
int32_t Guarded(Step step) {
    // File errors come first, as the last clause takes every other standard exception, a lack of
    // memory included.
    try {
        return step();
    } catch (const engine::InputOutputError&) {
        return kFileFailed;
    } catch (const engine::AccessDeniedError&) {
        return kFileFailed;
    } catch (const std::exception&) {
        return kBadArgument;
    }
}

}  // namespace

void SetKey(std::string_view key) {
    CurrentKey() = KeyFrom(key);
}

std::string Encipher(std::string_view plain) {
    return Base64Encode(EncipherBytes(plain), Base64Form::Url);
}

std::optional<std::string> Decipher(std::string_view text) {
    std::optional<std::string> bytes = Base64Decode(text, Base64Form::Url);
    return bytes ? DecipherBytes(std::move(*bytes)) : std::nullopt;
}

std::string Compress(std::string_view plain) {
    // The bound covers content that does not shrink, so the output cannot run out of room and a
    // failure means a lack of memory.
    uLongf length = compressBound(plain.size());
    std::string stream(length, '\0');
    if (compress(Bytes(stream), &length, Bytes(plain), plain.size()) != Z_OK) throw std::bad_alloc();
    stream.resize(length);
    return stream;
}

std::optional<std::string> Decompress(std::string_view stream, size_t limit) {
    // The size is tested first, so that nothing has been allocated when a stream too long for
    // zlib's 32-bit count is turned away.
    z_stream state = {};
    if (stream.size() > UINT_MAX || inflateInit(&state) != Z_OK) return std::nullopt;
    state.next_in = const_cast<Bytef*>(Bytes(stream));
    state.avail_in = static_cast<uInt>(stream.size());
    std::string plain;
    int result = Z_OK;
    // Ends with the stream, on an error or once past the limit, so that a small stream cannot
    // unpack without bound. A stream that was cut short ends it too: inflate makes no progress and
    // returns Z_BUF_ERROR.
    while (result == Z_OK && plain.size() <= limit) {
        const size_t filled = plain.size();
        // A stream of 100 bytes gets 464 bytes at first and, when those are full, 992. Growing may
        // move the string, so next_out is set anew in each round.
        plain.resize(std::max(stream.size() * 4, filled * 2) + 64);
        state.next_out = Bytes(plain) + filled;
        state.avail_out = static_cast<uInt>(std::min<size_t>(plain.size() - filled, UINT_MAX));
        result = inflate(&state, Z_NO_FLUSH);
        plain.resize(static_cast<size_t>(state.next_out - Bytes(plain)));
    }
    inflateEnd(&state);
    // Bytes behind the end of the stream count as damage too.
    if (result != Z_STREAM_END || state.avail_in != 0 || plain.size() > limit) return std::nullopt;
    return plain;
}

int32_t tool_init() {
    return Cipher() ? kOk : kBadArgument;
}

int32_t encrypt_file(const char* in_path, const char* out_path) {
    return Guarded([&]() -> int32_t {
        if (!in_path || !out_path) return kBadArgument;
        // The file holds the bare block without Base64, so decrypt_content cannot read it. The
        // input is read before the output is replaced.
        engine::ReplaceWholeFile(out_path, EncipherBytes(engine::ReadWholeFile(in_path)));
        return kOk;
    });
}

int32_t decrypt_file(const char* in_path, const char* out_path) {
    return Guarded([&]() -> int32_t {
        if (!in_path || !out_path) return kBadArgument;
        const std::optional<std::string> plain = DecipherBytes(engine::ReadWholeFile(in_path));
        // Damaged input leaves the output file as it was.
        if (!plain) return kDamaged;
        engine::ReplaceWholeFile(out_path, *plain);
        return kOk;
    });
}

int32_t encrypt_url(const char* text, char* out, int32_t out_size, char* scratch, int32_t scratch_size) {
    return text ? encrypt_content(text, static_cast<int32_t>(strlen(text)), out, out_size, scratch,
                                  scratch_size)
                : kBadArgument;
}

int32_t decrypt_url(const char* text, char* out, int32_t out_size) {
    return text ? decrypt_content(text, static_cast<int32_t>(strlen(text)), out, out_size, nullptr, 0)
                : kBadArgument;
}

// The scratch buffer has no name here because the result is built in a string of its own.
int32_t encrypt_content(const char* text, int32_t length, char* out, int32_t out_size, char*, int32_t) {
    if (!text || length < 0) return kBadArgument;
    return Guarded([&] {
        // A plain string would fit both forms of PutInto equally well; the view picks the one for
        // a result that is there.
        return PutInto(out, out_size, std::string_view(Encipher({text, static_cast<size_t>(length)})));
    });
}

int32_t decrypt_content(const char* text, int32_t length, char* out, int32_t out_size, char*, int32_t) {
    if (!text || length < 0) return kBadArgument;
    return Guarded([&] { return PutInto(out, out_size, Decipher({text, static_cast<size_t>(length)})); });
}

int32_t zip_content(const char* text, int32_t length, char* out, int32_t out_size) {
    if (!text || length < 0) return kBadArgument;
    return Guarded([&] {
        // A zlib stream may contain 0 bytes, so the caller must go by the returned length and not
        // by the 0 byte at the end.
        return PutInto(out, out_size, std::string_view(Compress({text, static_cast<size_t>(length)})));
    });
}

int32_t unzip_content(const char* stream, int32_t length, char* out, int32_t out_size) {
    if (!stream || length < 0) return kBadArgument;
    // PutInto does not see this buffer, so its test is repeated here.
    if (!out || out_size <= 0) return kOutputTooSmall;
    // Both counts go in as sizes and come back as the bytes written and the bytes read.
    uLongf filled = static_cast<uLongf>(out_size);
    uLong used = static_cast<uLong>(length);
    const int result =
        uncompress2(reinterpret_cast<Bytef*>(out), &filled, Bytes(std::string_view(stream, used)), &used);
    // Content that fills the buffer exactly leaves no room for the 0 byte: with a size of 6, 5
    // bytes pass and 6 do not.
    if (result == Z_BUF_ERROR || (result == Z_OK && filled == static_cast<uLongf>(out_size)))
        return kOutputTooSmall;
    // A successful end before the last input byte means that something follows the stream.
    if (result != Z_OK || used != static_cast<uLong>(length)) return kDamaged;
    out[filled] = '\0';
    return static_cast<int32_t>(filled);
}

}  // namespace game::crypt_compress
