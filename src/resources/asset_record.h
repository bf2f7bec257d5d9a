#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace game {

// A file of a package, or a whole package as one archive.
enum class ASSET_TYPE : int32_t { FILE, PKG };

enum class AssetType : int32_t { ASSETBUNDLE, TEXTURE, TEXT, BYTES, LUA, NONE };

// Where the current copy of an asset is.
enum AssetStatus : int32_t {
    kMustDownload = 0,
    kInstalled = 1,      // below the local root
    kShipped = 2,        // inside the application package, read from there
    kShippedZipped = 3,  // inside the application package, unpacked when first needed
};

// The levels at which assets are asked for; higher ones come first. Those of 0 and below run one at a time.
enum PRE_DOWNLOAD_ORDER : int32_t {
    DRAGON_SENCE = 0,
    DRAGON_TRIAL = 1,
    IAP_PROMOTE = 2,
    WORLD_MAP_ASSET = 3,
    FREE_MAP_BUILD = 4,
    DECORATION = 5,
    NORMAL_DOWNLOAD = 10,
    FORCE_DOWNLOAD = 11,
    HAS_DOWNLOADED = 100,  // arrived, and on its way into place
    RE_DOWNLOAD = 101,
};

// What the server says about one asset, and how far the client is with it. All holders share one record:
// a priority or status written by one holder is seen by the others. The server's half never changes once the
// record is made, so any thread may read it; the client's half belongs to the main thread.
struct AssetInfo {
    std::string m_asset_key;  // name, "---", features; empty for packages
    std::string m_asset_name;
    ASSET_TYPE m_asset_type = ASSET_TYPE::FILE;
    int32_t m_is_local = kMustDownload;
    std::string m_md5;  // of the file as it is served
    std::string m_param;
    std::string m_pkg_name;
    int32_t m_priority = 0;
    int32_t m_retry_times = 0;  // transfers started
    int64_t m_most_loaded = 0;  // bytes, by one of those that have ended
    int32_t m_size = 0;
    int64_t m_timestamp = 0;
};

using AssetRecord = std::shared_ptr<AssetInfo>;

// The one place on the disk, and in every list, that an asset has.
inline std::string TargetOf(const AssetInfo& asset) {
    return asset.m_pkg_name + "/" + asset.m_asset_name;
}

inline bool HasFeature(const AssetInfo& asset, std::string_view feature) {
    return asset.m_param.find(feature) != std::string::npos;
}

}  // namespace game
