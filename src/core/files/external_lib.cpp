/*
 * Passes the client's ciphering and compression calls on to crypt_compress, or goes round it when
 * Const::WITH_ENCRYPT is off. The buffer calls then fall back on Copy, which checks its arguments
 * and reports with the same negative codes, so callers can treat both ways alike. The calls on
 * std::string choose for themselves, and two of them ignore the switch.
 */
#include "core/files/external_lib.h"

#include <cstring>
#include <optional>

#include "core/files/crypt_compress.h"
#include "core/settings/const.h"

namespace game {
namespace {

int32_t Copy(const char* in, int32_t length, char* out, int32_t out_size) {
    if (!in || length < 0) return crypt_compress::kBadArgument;
    // The terminating zero needs a byte of its own: 10 bytes of input fit only if out_size is at
    // least 11.
    if (!out || length >= out_size) return crypt_compress::kOutputTooSmall;
    memcpy(out, in, static_cast<size_t>(length));
    out[length] = '\0';
    return 0;
}

}  // namespace

int32_t ExternalLib::EncryptInit() {
    return Const::WITH_ENCRYPT ? crypt_compress::tool_init() : 0;
}

// With ciphering off this returns 0 without reading in_path or creating out_path; DecryptFile does
// the same.
int32_t ExternalLib::EncryptFile(const std::string& in_path, const std::string& out_path) {
    return Const::WITH_ENCRYPT ? crypt_compress::encrypt_file(in_path.c_str(), out_path.c_str()) : 0;
}

int32_t ExternalLib::DecryptFile(const std::string& in_path, const std::string& out_path) {
    return Const::WITH_ENCRYPT ? crypt_compress::decrypt_file(in_path.c_str(), out_path.c_str()) : 0;
}

// A result of 0 doesn't mean an empty out: with ciphering off, out holds the unchanged text.
int32_t ExternalLib::EncryptUrl(const std::string& text, std::string& out) {
    if (!Const::WITH_ENCRYPT) {
        out = text;
        return 0;
    }
    out = EncryptString(text);
    return static_cast<int32_t>(out.size());
}

int32_t ExternalLib::DecryptUrl(const std::string& text, std::string& out) {
    if (!Const::WITH_ENCRYPT) {
        out = text;
        return 0;
    }
    // Cleared before deciphering, so a damaged text leaves out empty beside the negative result.
    out.clear();
    if (text.empty()) return 0;
    std::optional<std::string> plain = crypt_compress::Decipher(text);
    if (!plain) return crypt_compress::kDamaged;
    out = std::move(*plain);
    return static_cast<int32_t>(out.size());
}

std::string ExternalLib::EncryptString(std::string_view text) {
    return text.empty() ? std::string() : crypt_compress::Encipher(text);
}

// Empty input and damaged input both give an empty string; DecryptUrl tells the two apart by its
// result.
std::string ExternalLib::DecryptString(std::string_view text) {
    return text.empty() ? std::string() : crypt_compress::Decipher(text).value_or(std::string());
}

int32_t ExternalLib::EncryptContent(const char* in, int32_t length, char* out, int32_t out_size,
                                    char* scratch, int32_t scratch_size) {
    return Const::WITH_ENCRYPT
               ? crypt_compress::encrypt_content(in, length, out, out_size, scratch, scratch_size)
               : Copy(in, length, out, out_size);
}

int32_t ExternalLib::DecryptContent(const char* in, int32_t length, char* out, int32_t out_size,
                                    char* scratch, int32_t scratch_size, bool force) {
    // The flag lets a caller decipher content that is known to be ciphered even when the client's
    // own switch is off.
    return Const::WITH_ENCRYPT || force
               ? crypt_compress::decrypt_content(in, length, out, out_size, scratch, scratch_size)
               : Copy(in, length, out, out_size);
}

int32_t ExternalLib::ZipContent(const char* in, int32_t length, char* out, int32_t out_size, bool force) {
    return Const::WITH_ENCRYPT || force ? crypt_compress::zip_content(in, length, out, out_size)
                                        : Copy(in, length, out, out_size);
}

int32_t ExternalLib::UnzipContent(const char* in, int32_t length, char* out, int32_t out_size, bool force) {
    return Const::WITH_ENCRYPT || force ? crypt_compress::unzip_content(in, length, out, out_size)
                                        : Copy(in, length, out, out_size);
}

}  // namespace game
