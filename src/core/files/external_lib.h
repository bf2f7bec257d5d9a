#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace game {

// The client's door to crypt_compress. With ciphering switched off, the calls that have a `force` argument
// copy their input unless it is set, and so do those for URLs and files; the two string calls always cipher.
// Results are lengths, 0 for a copy, or negative crypt_compress::Result values.
class ExternalLib {
  public:
    static int32_t EncryptInit();
    static int32_t EncryptFile(const std::string& in_path, const std::string& out_path);
    static int32_t DecryptFile(const std::string& in_path, const std::string& out_path);
    static int32_t EncryptUrl(const std::string& text, std::string& out);
    static int32_t DecryptUrl(const std::string& text, std::string& out);

    // Texts of any length. A text that cannot be deciphered gives the empty one.
    static std::string EncryptString(std::string_view text);
    static std::string DecryptString(std::string_view text);

    static int32_t EncryptContent(const char* in, int32_t length, char* out, int32_t out_size, char* scratch,
                                  int32_t scratch_size);
    static int32_t DecryptContent(const char* in, int32_t length, char* out, int32_t out_size, char* scratch,
                                  int32_t scratch_size, bool force);
    static int32_t ZipContent(const char* in, int32_t length, char* out, int32_t out_size, bool force);
    static int32_t UnzipContent(const char* in, int32_t length, char* out, int32_t out_size, bool force);
};

}  // namespace game
