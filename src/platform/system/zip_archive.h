#pragma once

#include <cstdint>
#include <ctime>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct zip;

namespace engine {

// Names of files, packages and assets that come from outside stay below the folder they are joined to:
// not empty, not absolute, without "..", backslash or 0 character.
bool IsSafeRelativePath(std::string_view path);

// Limits against zip bombs, for entries whose size no list states. The smaller one is for texts that grow
// when they are parsed, such as file lists and scripts.
inline constexpr size_t kLongestEntry = 256 << 20;
inline constexpr size_t kLongestText = 16 << 20;

// An archive opened for reading. Every failure raises the engine's input/output error, an entry whose
// content does not match its checksum or is longer than allowed included. Each thread uses archives of its
// own.
class ZipReader {
  public:
    static ZipReader OpenFile(const std::string& path);
    // The bytes must outlive the reader.
    static ZipReader OpenBytes(std::string_view bytes);

    size_t Count() const;
    std::string Name(size_t index) const;
    bool IsFolder(size_t index) const;
    std::optional<size_t> Find(const std::string& name) const;

    std::string Read(size_t index, size_t longest = kLongestEntry) const;
    // Piece by piece. The last one has been given before a wrong checksum is noticed.
    void Read(size_t index, size_t longest, const std::function<void(std::string_view)>& take) const;
    // The file appears, or changes, only when the whole entry was good.
    void Extract(size_t index, const std::string& path) const;

  private:
    struct Close {
        void operator()(zip* archive) const;
    };

    explicit ZipReader(zip* archive) : m_archive(archive) {}

    std::unique_ptr<zip, Close> m_archive;
};

// Gathers entries and makes the archive at the end, in memory or as a file.
class ZipWriter {
  public:
    explicit ZipWriter(int level) : m_level(level) {}

    // No time is the zero date, so that equal content makes equal archives.
    void AddBytes(std::string name, std::string bytes, time_t time = 0);
    // The file is read when the archive is made.
    void AddFile(std::string name, std::string path, time_t time = 0);

    std::string MakeBytes() const;
    void MakeFile(const std::string& path) const;

  private:
    struct Entry {
        std::string name;
        std::string content;  // the bytes, or the path of the file that holds them
        bool in_file;
        time_t time;
    };

    void Fill(zip* archive) const;

    int m_level;
    std::vector<Entry> m_entries;
};

}  // namespace engine
