#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "core/json/json.h"

// The lists of what is installed and of what the server offers, and how they lie in files.
namespace game {

// The manifest files, beside the packages' folders: installed packages, files installed before this start,
// files installed since, and the server's file lists.
inline constexpr const char* kManifests[] = {"asset_info_pkg.json", "asset_info_file_utility.json",
                                             "update_info_file_utility.json", "svr_file_list_utility.json"};

// A table by text that keeps its order and finds quickly. In a file it is an object with the arrays "keys"
// and "values"; what one of them has too much is left out.
template <class V>
class Serialization {
  public:
    using Entry = std::pair<const std::string, V>;

    Serialization() = default;
    Serialization(Serialization&&) noexcept = default;
    Serialization& operator=(Serialization&&) noexcept = default;
    Serialization(const Serialization& other) {
        for (const auto& [key, value] : other)
            (*this)[key] = value;
    }
    Serialization& operator=(const Serialization& other) { return *this = Serialization(other); }

    V* Find(std::string_view key) {
        const auto found = m_places.find(key);
        return found == m_places.end() ? nullptr : found->second;
    }
    const V* Find(std::string_view key) const { return const_cast<Serialization*>(this)->Find(key); }
    V& operator[](std::string_view key) {
        if (V* found = Find(key)) return *found;
        Entry& added = m_entries.emplace_back(std::string(key), V());
        m_places.emplace(added.first, &added.second);
        return added.second;
    }
    void Clear() {
        m_places.clear();
        m_entries.clear();
    }
    size_t size() const { return m_entries.size(); }
    auto begin() { return m_entries.begin(); }
    auto end() { return m_entries.end(); }
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }

  private:
    std::deque<Entry> m_entries;  // never moves what it holds
    std::unordered_map<std::string_view, V*> m_places;
};

struct LocalFileItem {
    int32_t size = 0;
    std::string md5;
};
using LocalFileDict = Serialization<LocalFileItem>;  // by asset key
using LocalPkgDict = Serialization<LocalFileDict>;   // by package

struct SvrFileItem {
    int32_t size = 0;
    int64_t ts = 0;
    std::string md5;
};
using SvrFilePkg = Serialization<SvrFileItem>;  // by asset key

struct SvrFileDict {
    std::string url;
    std::string url_bak;
    // Lists are replaced whole and never change, so that a copy of the dictionary costs next to nothing.
    Serialization<std::shared_ptr<const SvrFilePkg>> pkg;
};

// With a parser of its own: manifests are long, and the shared parser would keep the main thread waiting.
TinyJSON::Node ReadLongJson(std::string_view text);

// None when the text is no manifest at all. A damaged entry is left out.
std::optional<LocalPkgDict> ReadLocalPkgDict(std::string_view text);
std::optional<SvrFileDict> ReadSvrFileDict(std::string_view text);
std::string TextOf(const LocalPkgDict& files);
std::string TextOf(const SvrFileDict& files);

// One entry of a package's own file list; none when it is damaged.
std::optional<SvrFileItem> ReadFileListEntry(const JSONObject& entry);

// The file list is an object of entries that each name at least "md5" and "size".
bool CheckDataValid(const JSONObject& data);

}  // namespace game
