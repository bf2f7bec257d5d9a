/*
 * Reads and replaces whole files with POSIX calls and turns failures into raised system errors.
 * Reading goes on until the system reports the end instead of relying on the size. Writing fills a
 * new file beside the target and renames it over the target only once it is complete.
 */
#include "platform/engine/file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <utility>

#include "platform/engine/error.h"

namespace engine {
namespace {

class Descriptor {
  public:
    explicit Descriptor(int number) : m_number(number) {}
    ~Descriptor() {
        if (m_number >= 0) close(m_number);
    }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    int Get() const { return m_number; }
    // Some file systems report a full disk only here.
    int Close() { return close(std::exchange(m_number, -1)); }

  private:
    int m_number;
};

void WriteAll(int file, std::string_view bytes, const std::string& path) {
    while (!bytes.empty()) {
        ssize_t count = write(file, bytes.data(), bytes.size());
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) ThrowSystemError(errno, path);
        bytes.remove_prefix(static_cast<size_t>(count));
    }
}

}  // namespace

std::optional<std::string> ReadFile(const std::string& path) {
    Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    // ENOTDIR means that a part of the path is no folder, so the file cannot exist either.
    if (file.Get() < 0 && (errno == ENOENT || errno == ENOTDIR)) return std::nullopt;
    struct stat facts {};
    if (file.Get() < 0 || fstat(file.Get(), &facts) != 0) ThrowSystemError(errno, path);

    std::string bytes(static_cast<size_t>(facts.st_size), '\0');
    size_t length = 0;
    while (true) {
        if (length == bytes.size()) bytes.resize(length + 4096);  // the file grew, or tells no size
        ssize_t count = read(file.Get(), bytes.data() + length, bytes.size() - length);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) ThrowSystemError(errno, path);
        if (count == 0) break;
        length += static_cast<size_t>(count);
    }
    // The buffer is larger than the content by now: 10 bytes read grew it to 4106 before the end
    // was seen, and this cuts it back to 10.
    bytes.resize(length);
    return bytes;
}

void WriteFile(const std::string& path, std::string_view bytes, unsigned mode) {
    static std::atomic<unsigned> s_count{0};
    // The process id and the counter keep writers in other processes and threads off this name.
    // Being in the same folder lets rename work within one file system.
    std::string beside = path + "." + std::to_string(getpid()) + "-" + std::to_string(s_count++) + ".new";
    Descriptor file(open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode));
    if (file.Get() < 0) ThrowSystemError(errno, path);
    try {
        WriteAll(file.Get(), bytes, path);
        // Closing comes first, so an error reported late still stops the rename.
        if (file.Close() != 0 || rename(beside.c_str(), path.c_str()) != 0) ThrowSystemError(errno, path);
    } catch (...) {
        unlink(beside.c_str());
        throw;
    }
}

}  // namespace engine
