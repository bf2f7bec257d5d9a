#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// The scheme that the client shares with the game server, the log collector and the packer: AES-256 with an
// authentication code, carried as text that is safe in URLs and JSON, and zlib streams. It needs no running
// client and is safe on every thread.
namespace game::crypt_compress {

// Both ends need the same key: setting::kCipherKey, or what replaces it here. Call it before other threads
// start.
void SetKey(std::string_view key);

std::string Encipher(std::string_view plain);
// None when the text is damaged or was made with another key. White space around the text is passed over.
std::optional<std::string> Decipher(std::string_view text);

std::string Compress(std::string_view plain);
// None when the stream is damaged or its content is larger than the limit.
std::optional<std::string> Decompress(std::string_view stream, size_t limit);

enum Result : int32_t { kOk = 0, kBadArgument = -1, kDamaged = -2, kOutputTooSmall = -3, kFileFailed = -4 };

// The calls for fixed buffers. They return the length of the result (the files: 0), or a negative Result.
// A 0 byte follows the result; the size of the buffer counts it. The scratch buffers may be missing.
int32_t tool_init();
int32_t encrypt_file(const char* in_path, const char* out_path);
int32_t decrypt_file(const char* in_path, const char* out_path);
int32_t encrypt_url(const char* text, char* out, int32_t out_size, char* scratch, int32_t scratch_size);
int32_t decrypt_url(const char* text, char* out, int32_t out_size);
int32_t encrypt_content(const char* text, int32_t length, char* out, int32_t out_size, char* scratch,
                        int32_t scratch_size);
int32_t decrypt_content(const char* text, int32_t length, char* out, int32_t out_size, char* scratch,
                        int32_t scratch_size);
int32_t zip_content(const char* text, int32_t length, char* out, int32_t out_size);
int32_t unzip_content(const char* stream, int32_t length, char* out, int32_t out_size);

}  // namespace game::crypt_compress
