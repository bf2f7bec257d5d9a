#include "platform/system/whole_file.h"

#include <fcntl.h>
#include <iconv.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <cstdlib>
#include <utility>

#include "platform/system/error.h"

namespace engine {
namespace {

// The client's files hold accounts and purchases: other users of the device must not read them.
constexpr mode_t kPrivate = 0600;

class OpenFile {
  public:
    OpenFile(const std::string& path, int flags)
        : m_path(path), m_file(open(path.c_str(), flags | O_CLOEXEC, kPrivate)) {
        if (m_file < 0) ThrowSystemError(errno, path);
    }
    ~OpenFile() { close(m_file); }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;
    operator int() const { return m_file; }

  private:
    const std::string& m_path;
    int m_file;
};

// The errno value of the first failure, 0 when everything was written.
int WriteAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) return errno;
        bytes.remove_prefix(static_cast<size_t>(written));
    }
    return 0;
}

// Some file systems tell only now that the bytes found no place. The file itself stays open, and locked.
int TestClose(int file) {
    const int copy = fcntl(file, F_DUPFD_CLOEXEC, 0);
    return copy < 0 || close(copy) != 0 ? errno : 0;
}

// A new name is on the disk once its folder is.
void SyncFolderOf(const std::string& path) {
    const size_t slash = path.rfind('/');
    const std::string name = slash == std::string::npos ? "." : path.substr(0, slash + 1);
    const OpenFile folder(name, O_RDONLY | O_DIRECTORY);
    if (fsync(folder) != 0 && errno != EINVAL) ThrowSystemError(errno, path);
}

std::string DecodeText(std::string bytes) {
    const std::string_view start = std::string_view(bytes).substr(0, 3);
    if (start == "\xEF\xBB\xBF") return bytes.substr(3);
    if (start.substr(0, 2) != "\xFF\xFE" && start.substr(0, 2) != "\xFE\xFF") return bytes;
    const iconv_t converter = iconv_open("UTF-8", "UTF-16");
    if (converter == reinterpret_cast<iconv_t>(-1)) throw NotSupportedError("UTF-16 text");
    std::string text(bytes.size() * 2, '\0');
    char* in = bytes.data();
    char* out = text.data();
    size_t in_left = bytes.size();
    size_t out_left = text.size();
    const size_t result = iconv(converter, &in, &in_left, &out, &out_left);
    iconv_close(converter);
    if (result == static_cast<size_t>(-1)) throw InputOutputError("damaged UTF-16 text");
    text.resize(text.size() - out_left);
    return text;
}

}  // namespace

FileReplacement::FileReplacement(std::string path) : m_path(std::move(path)) {
    struct stat old_file = {};
    const bool exists = stat(m_path.c_str(), &old_file) == 0;
    if (exists) {
        // Renaming would get past the write protection of a file, and would replace a link instead of its
        // target.
        if (faccessat(AT_FDCWD, m_path.c_str(), W_OK, AT_EACCESS) != 0) ThrowSystemError(errno, m_path);
        char target[PATH_MAX];
        if (realpath(m_path.c_str(), target)) m_path = target;
        m_renames = S_ISREG(old_file.st_mode);
    }
    if (m_renames) {
        OpenNeighbour();
    } else {
        m_written = m_path;
        m_file = open(m_path.c_str(), O_WRONLY | O_CLOEXEC);
    }
    if (m_file < 0) ThrowSystemError(errno, m_path);
    if (exists && m_renames) fchmod(m_file, old_file.st_mode & 07777);
}

// A neighbour left behind by a killed process is used again; one that another thread is writing is locked,
// and the next name serves.
void FileReplacement::OpenNeighbour() {
    for (int number = 0;;) {
        m_written = m_path + ".new" + (number > 0 ? std::to_string(number) : "");
        m_file = open(m_written.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | O_NOFOLLOW, kPrivate);
        if (m_file < 0) return;
        if (flock(m_file, LOCK_EX | LOCK_NB) != 0) {
            if (errno != EWOULDBLOCK) return GiveUp();
            ++number;
        } else {
            // Its writer may have renamed it between the two calls above.
            struct stat locked = {};
            struct stat named = {};
            const bool same = fstat(m_file, &locked) == 0 && stat(m_written.c_str(), &named) == 0 &&
                              locked.st_ino == named.st_ino && locked.st_dev == named.st_dev;
            if (same && ftruncate(m_file, 0) == 0) return;
            if (same) return GiveUp();
        }
        close(m_file);
    }
}

void FileReplacement::GiveUp() {
    const int error = errno;
    close(std::exchange(m_file, -1));
    errno = error;
}

FileReplacement::~FileReplacement() {
    if (m_file < 0) return;
    if (m_renames) unlink(m_written.c_str());
    close(m_file);
}

void FileReplacement::Write(std::string_view bytes) {
    if (const int error = WriteAll(m_file, bytes)) ThrowSystemError(error, m_path);
}

void FileReplacement::Commit(Survives what) {
    const bool is_synced = m_renames && what == Survives::PowerCut;
    if (is_synced && fsync(m_file) != 0) ThrowSystemError(errno, m_path);
    if (const int error = TestClose(m_file)) ThrowSystemError(error, m_path);
    if (m_renames && rename(m_written.c_str(), m_path.c_str()) != 0) ThrowSystemError(errno, m_path);
    close(std::exchange(m_file, -1));
    if (is_synced) SyncFolderOf(m_path);
}

std::string ReadWholeFile(const std::string& path, size_t longest) {
    const OpenFile file(path, O_RDONLY);
    struct stat facts = {};
    if (fstat(file, &facts) != 0) ThrowSystemError(errno, path);
    // One byte more than the file is said to hold, so that the usual file ends within the first round.
    std::string bytes(static_cast<size_t>(facts.st_size) + 1, '\0');
    size_t filled = 0;
    for (;;) {
        const ssize_t count = read(file, bytes.data() + filled, bytes.size() - filled);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) ThrowSystemError(errno, path);
        if (count == 0) break;
        filled += static_cast<size_t>(count);
        if (filled > longest)
            throw InputOutputError(path + ": longer than " + std::to_string(longest) + " bytes");
        if (filled == bytes.size()) bytes.resize(bytes.size() * 2 + 4096);
    }
    bytes.resize(filled);
    return bytes;
}

std::string ReadTextFile(const std::string& path) {
    return DecodeText(ReadWholeFile(path));
}

void ReplaceWholeFile(const std::string& path, std::string_view bytes, Survives what) {
    FileReplacement replacement(path);
    replacement.Write(bytes);
    replacement.Commit(what);
}

void AppendToFile(const std::string& path, std::string_view bytes) {
    const OpenFile file(path, O_WRONLY | O_CREAT | O_APPEND);
    struct stat before = {};
    const bool regular = fstat(file, &before) == 0 && S_ISREG(before.st_mode);
    int error = WriteAll(file, bytes);
    if (error == 0) error = TestClose(file);
    if (error == 0) return;
    if (regular && ftruncate(file, before.st_size) != 0) {
        ThrowSystemError(error, path + " (and a part of the text stays in it)");
    }
    ThrowSystemError(error, path);
}

}  // namespace engine
