/*
 * Computes MD5 sums with OpenSSL's EVP digest calls and writes them out as text. An Md5 object is
 * started by its constructor, fed by any number of Add calls and ended by one Text call; the two
 * free functions wrap that sequence for bytes in memory and for a file read in pieces.
 */
#include "core/files/digest.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <unistd.h>

#include <cerrno>
#include <memory>

#include "platform/system/error.h"

namespace game {
namespace {

constexpr size_t kChunk = 256 * 1024;

}  // namespace

Md5::Md5() : m_context(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
    if (EVP_DigestInit_ex(m_context.get(), EVP_md5(), nullptr) != 1) {
        throw engine::NotSupportedError("MD5 is not available");
    }
}

void Md5::Add(std::string_view bytes) {
    EVP_DigestUpdate(m_context.get(), bytes.data(), bytes.size());
}

std::string Md5::Text() {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    // This ends the context, and the class has no way to start it again, so neither Add nor Text
    // may follow.
    EVP_DigestFinal_ex(m_context.get(), digest, &length);
    std::string text;
    for (unsigned int i = 0; i < length; ++i) {
        // The high half of the byte comes first: 0xA7 gives "a7".
        text += "0123456789abcdef"[digest[i] >> 4];
        text += "0123456789abcdef"[digest[i] & 15];
    }
    return text;
}

std::string Md5Text(std::string_view bytes) {
    Md5 md5;
    md5.Add(bytes);
    return md5.Text();
}

std::string Md5TextOfFile(const std::string& path, const std::function<void()>& between) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) engine::ThrowSystemError(errno, path);
    const auto close_file = [](const int* opened) { close(*opened); };
    // Closes the descriptor on every way out, including an exception thrown by between.
    const std::unique_ptr<const int, decltype(close_file)> closer(&file, close_file);
    posix_fadvise(file, 0, 0, POSIX_FADV_SEQUENTIAL);
    const std::unique_ptr<char[]> chunk(new char[kChunk]);
    Md5 md5;
    for (;;) {
        const ssize_t count = read(file, chunk.get(), kChunk);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) engine::ThrowSystemError(errno, path);
        if (count == 0) return md5.Text();
        // Runs after each read that brought data, the first one too, so an empty file never calls
        // it.
        if (between) between();
        md5.Add({chunk.get(), static_cast<size_t>(count)});
    }
}

}  // namespace game
