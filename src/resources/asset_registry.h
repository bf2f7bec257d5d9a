#pragma once

#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "resources/asset_record.h"
#include "resources/manifest.h"

namespace game {

struct ContentAddress {
    std::string url;
    std::string url_bak;
};

// What the server lists, what is installed, and where more comes from. All threads of the content update
// ask here.
class AssetRegistry {
  public:
    using Records = Serialization<AssetRecord>;  // by asset name

    void Clear();

    AssetRecord Find(std::string_view package, std::string_view name) const;
    // Keeps the record that is there.
    void Add(const AssetRecord& asset);
    // A package's new file list. What it says of a file replaces what was said before.
    void AddList(const std::string& package, Records listed);
    std::vector<std::string> Packages() const;
    std::vector<AssetRecord> RecordsOf(std::string_view package) const;

    void SetFiles(LocalPkgDict installed, LocalPkgDict shipped);
    void AddInstalled(const AssetInfo& asset);
    // An AssetStatus. The full name is where the asset lies once it is installed.
    int32_t StatusOf(const AssetInfo& asset, const std::string& full_name) const;

    // An older version of the file is on record.
    bool IsOutdated(const AssetInfo& asset) const;

    void SetAddress(ASSET_TYPE type, ContentAddress address);
    ContentAddress Address(ASSET_TYPE type) const;

  private:
    // One short lock for everything: the file system is never asked while it is held.
    mutable std::mutex m_lock;
    Serialization<Records> m_records;
    LocalPkgDict m_installed;
    LocalPkgDict m_shipped;
    ContentAddress m_files_address;
    ContentAddress m_packages_address;
};

}  // namespace game
