/*
 * Holds the server's asset records, the tables of installed and shipped files and the two download
 * addresses, all under one mutex. Lookups return shared records by value, so a record lives on
 * with its holders after a newer list has replaced it here. A file's status comes from comparing
 * the md5 of its record with the local tables; for an installed file the disk is asked as well,
 * after the lock is released.
 */
#include "resources/asset_registry.h"

#include <sys/stat.h>

#include <utility>

#include "resources/asset_names.h"

namespace game {
namespace {

// Null when either the package or the key is missing, which the callers treat as "no such copy".
const LocalFileItem* ItemOf(const LocalPkgDict& files, std::string_view package, std::string_view key) {
    const LocalFileDict* listed = files.Find(package);
    return listed ? listed->Find(key) : nullptr;
}

bool IsSameFile(const AssetInfo& a, const AssetInfo& b) {
    return a.m_md5 == b.m_md5 && a.m_asset_key == b.m_asset_key && a.m_timestamp == b.m_timestamp;
}

}  // namespace

// The installed and shipped tables stay as they are; SetFiles replaces those.
void AssetRegistry::Clear() {
    const std::lock_guard guard(m_lock);
    m_records.Clear();
    m_files_address = m_packages_address = {};
}

AssetRecord AssetRegistry::Find(std::string_view package, std::string_view name) const {
    const std::lock_guard guard(m_lock);
    const Records* records = m_records.Find(package);
    const AssetRecord* found = records ? records->Find(name) : nullptr;
    return found ? *found : nullptr;
}

void AssetRegistry::Add(const AssetRecord& asset) {
    const std::lock_guard guard(m_lock);
    AssetRecord& place = m_records[asset->m_pkg_name][asset->m_asset_name];
    if (!place) place = asset;
}

// Known records survive if the new list lacks them or describes the same file, so that the
// registry and earlier holders go on sharing one record. If the md5 was "a" and is now "b", the
// new record takes over and old holders keep theirs.
void AssetRegistry::AddList(const std::string& package, Records listed) {
    const std::lock_guard guard(m_lock);
    Records& known = m_records[package];
    for (const auto& [name, asset] : known) {
        AssetRecord& place = listed[name];
        if (!place || IsSameFile(*place, *asset)) place = asset;
    }
    // The old table leaves in the parameter, which is destroyed after the guard, so freeing it
    // does not prolong the lock.
    std::swap(known, listed);
}

std::vector<std::string> AssetRegistry::Packages() const {
    const std::lock_guard guard(m_lock);
    std::vector<std::string> packages;
    for (const auto& [package, records] : m_records)
        packages.push_back(package);
    return packages;
}

std::vector<AssetRecord> AssetRegistry::RecordsOf(std::string_view package) const {
    const std::lock_guard guard(m_lock);
    std::vector<AssetRecord> all;
    if (const Records* records = m_records.Find(package))
        for (const auto& [name, asset] : *records)
            all.push_back(asset);
    return all;
}

void AssetRegistry::SetFiles(LocalPkgDict installed, LocalPkgDict shipped) {
    const std::lock_guard guard(m_lock);
    std::swap(m_installed, installed);
    std::swap(m_shipped, shipped);
}

void AssetRegistry::AddInstalled(const AssetInfo& asset) {
    const std::lock_guard guard(m_lock);
    m_installed[asset.m_pkg_name][asset.m_asset_key] = {asset.m_size, asset.m_md5};
}

// A shipped copy wins because it needs no look at the disk; the zipped one comes last because it
// must still be unpacked. Packages are not in these tables and count as missing.
int32_t AssetRegistry::StatusOf(const AssetInfo& asset, const std::string& full_name) const {
    if (asset.m_asset_type == ASSET_TYPE::PKG) return kMustDownload;
    const auto is_same = [&asset](const LocalFileItem* item) { return item && item->md5 == asset.m_md5; };
    std::unique_lock guard(m_lock);
    if (is_same(ItemOf(m_shipped, asset.m_pkg_name, asset.m_asset_key))) return kShipped;
    const bool is_installed = is_same(ItemOf(m_installed, asset.m_pkg_name, asset.m_asset_key));
    // Archives are listed under the name plus ".zip": "a.txt" with the features "x" is looked up
    // as "a.txt.zip---x".
    const std::string zipped = asset.m_asset_name + ".zip" + std::string(kKeySplit) + asset.m_param;
    const bool is_zipped = is_same(ItemOf(m_shipped, asset.m_pkg_name, zipped));
    guard.unlock();
    struct stat file = {};
    // The table alone is not believed: a file that has been deleted, or is empty although the
    // server lists a size, has to come again.
    if (is_installed && stat(full_name.c_str(), &file) == 0 && S_ISREG(file.st_mode) &&
        (file.st_size > 0 || asset.m_size == 0)) {
        return kInstalled;
    }
    return is_zipped ? kShippedZipped : kMustDownload;
}

// A file without an entry, or with an entry that has no md5, is not outdated.
bool AssetRegistry::IsOutdated(const AssetInfo& asset) const {
    const std::lock_guard guard(m_lock);
    const LocalFileItem* item = ItemOf(m_installed, asset.m_pkg_name, asset.m_asset_key);
    return item && !item->md5.empty() && item->md5 != asset.m_md5;
}

void AssetRegistry::SetAddress(ASSET_TYPE type, ContentAddress address) {
    const std::lock_guard guard(m_lock);
    (type == ASSET_TYPE::PKG ? m_packages_address : m_files_address) = std::move(address);
}

ContentAddress AssetRegistry::Address(ASSET_TYPE type) const {
    const std::lock_guard guard(m_lock);
    return type == ASSET_TYPE::PKG ? m_packages_address : m_files_address;
}

}  // namespace game
