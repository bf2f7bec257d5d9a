#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct zip;

namespace engine {

// Reads a zip archive. One object serves one thread at a time; several may read the same file.
class Archive {
  public:
    struct Entry {
        std::string name;
        uint64_t size = 0;
        bool IsFolder() const { return name.ends_with('/'); }
    };

    // Both raise an error for what is no archive.
    static Archive Open(const std::string& path);
    static Archive FromBytes(std::string bytes);

    const std::vector<Entry>& Entries() const { return m_entries; }
    std::optional<size_t> Find(std::string_view name) const;

    // Raises an error for damaged content.
    std::string Read(size_t index) const;
    void Read(size_t index, const std::function<void(std::string_view)>& sink) const;

  private:
    Archive(zip* handle, std::shared_ptr<const std::string> bytes);

    std::shared_ptr<const std::string> m_bytes;  // what an archive in memory is read from
    std::shared_ptr<zip> m_handle;
    std::vector<Entry> m_entries;
};

// Makes a zip archive in memory. Equal content gives equal bytes: entries carry a fixed date.
class ArchiveWriter {
  public:
    explicit ArchiveWriter(int level = 6);

    void Add(const std::string& name, std::string bytes);
    std::string Finish();

  private:
    int m_level;
    std::vector<std::pair<std::string, std::string>> m_entries;
};

}  // namespace engine
