/*
 * Decides which names from the server may become file names and turns its listings into asset
 * records. Both record makers run their names through IsPackageName and IsAssetName and return
 * null on a refusal, so callers must check for that. The other functions convert text without
 * shared state: keys into name and features, paths into bundle names, extensions into types, and
 * addresses into their escaped form.
 */
#include "resources/asset_names.h"

#include <algorithm>
#include <limits>
#include <system_error>

#include "platform/system/read_number.h"
#include "platform/system/zip_archive.h"
#include "resources/manifest.h"

namespace game {
namespace {

constexpr size_t kLongestName = 200;  // leaves room for what is appended while a file is on its way

}  // namespace

// The neighbours through which files are replaced are called "name.new", "name.new1" and so on.
bool IsTemporaryName(std::string_view name) {
    // Trailing digits are cut off before the comparison, so "a.new12" is temporary while "a.newer"
    // is not. A name of digits alone shrinks to nothing and passes.
    return name.ends_with(kPersistExtension) ||
           name.substr(0, name.find_last_not_of("0123456789") + 1).ends_with(".new");
}

bool IsAssetName(std::string_view name) {
    return engine::IsSafeRelativePath(name) && name.find('/') == std::string_view::npos &&
           name.size() <= kLongestName && !IsTemporaryName(name);
}

bool IsPackageName(std::string_view name) {
    // Compared in lower case, so a folder can't clash with a manifest where the file system
    // ignores case.
    return IsAssetName(name) && std::ranges::find(kManifests, LowerCase(name)) == std::end(kManifests);
}

AssetKey SplitAssetKey(std::string_view key) {
    if (key.find(kKeySplit) == std::string_view::npos) return {};
    // Each call cuts one part off the front of key and skips repeated marks: "a---.zip" gives "a",
    // then ".zip". The parts are views into the caller's text, which must outlive them.
    const auto next = [&key] {
        while (key.starts_with(kKeySplit))
            key.remove_prefix(kKeySplit.size());
        const std::string_view part = key.substr(0, key.find(kKeySplit));
        key.remove_prefix(part.size());
        return part;
    };
    const std::string_view name = next();
    return {name, next()};
}

std::string LowerCase(std::string_view text) {
    std::string lower(text);
    // Only ASCII capitals change, whatever the locale; the bytes of other UTF-8 letters stay as
    // they are.
    for (char& letter : lower)
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
    return lower;
}

std::string BundleName(std::string_view path) {
    return ExactBundleName(LowerCase(path));
}

std::string ExactBundleName(std::string path) {
    // "ui/login" becomes "ui%login.assetbundle", a single file name without folders.
    std::ranges::replace(path, '/', '%');
    return path.append(kBundleExtension);
}

AssetType AssetTypeOf(std::string_view extension) {
    if (extension == kBundleExtension) return AssetType::ASSETBUNDLE;
    if (extension == ".png") return AssetType::TEXTURE;
    if (extension == ".txt") return AssetType::TEXT;
    if (extension == ".bytes") return AssetType::BYTES;
    if (extension == ".lua") return AssetType::LUA;
    return AssetType::NONE;
}

AssetRecord MakeFileRecord(std::string_view package, std::string_view key, const SvrFileItem& item) {
    const auto [name, param] = SplitAssetKey(key);
    if (!IsPackageName(package) || !IsAssetName(name)) return nullptr;
    const auto asset = std::make_shared<AssetInfo>();
    asset->m_asset_key = key;
    asset->m_asset_name = name;
    asset->m_md5 = item.md5;
    asset->m_param = param;
    asset->m_pkg_name = package;
    // Files without the force feature get 0, the priority at which the download manager runs one
    // at a time.
    asset->m_priority = HasFeature(*asset, kFeatureForce) ? NORMAL_DOWNLOAD : 0;
    asset->m_size = item.size;
    asset->m_timestamp = item.ts;
    return asset;
}

AssetRecord MakePackageRecord(std::string_view package, std::string_view version, const JSONObject& entry) {
    const auto asset = std::make_shared<AssetInfo>();
    // Package "core" in version "12" gives "core.12.zip".
    asset->m_asset_name.append(package).append(".").append(version).append(".zip");
    asset->m_asset_type = ASSET_TYPE::PKG;
    asset->m_md5 = entry.GetString("md5");
    asset->m_param = kFeatureZip;
    asset->m_pkg_name = package;
    asset->m_priority = 1;
    const double size = entry.GetNumber("size", -1);
    const auto time = engine::ReadNumber<decltype(asset->m_timestamp)>(entry.GetString("ts"));
    // The range is checked before the cast below, since converting a double that doesn't fit into
    // int32_t is undefined. NaN fails both comparisons and is refused as well.
    const bool is_whole =
        !asset->m_md5.empty() && size >= 0 && size <= std::numeric_limits<int32_t>::max() && time.has_value();
    if (!is_whole || !IsPackageName(package) || !IsAssetName(asset->m_asset_name)) return nullptr;
    asset->m_timestamp = *time;
    asset->m_size = static_cast<int32_t>(size);
    return asset;
}

std::string EscapeAssetUrl(std::string_view url) {
    constexpr std::string_view kPlain = "!#$&'()*+,-./:;=?@_~";
    std::string escaped;
    for (const char c : url) {
        const auto byte = static_cast<unsigned char>(c);
        // Setting this bit maps capitals onto small letters, so one range test covers both.
        const char lower = static_cast<char>(c | 0x20);
        if ((lower >= 'a' && lower <= 'z') || (c >= '0' && c <= '9') || kPlain.find(c) != kPlain.npos) {
            escaped += c;
        } else {
            escaped += '%';
            // The high half of the byte comes first: "%" is 0x25 and becomes "%25". The unsigned
            // copy keeps bytes above 127 from giving a negative index.
            escaped += "0123456789ABCDEF"[byte >> 4];
            escaped += "0123456789ABCDEF"[byte & 15];
        }
    }
    return escaped;
}

}  // namespace game
