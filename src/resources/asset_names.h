#pragma once

#include <string>
#include <string_view>

#include "resources/asset_record.h"

// How assets are called. A file of a package has a name without folders, in lower case; a bundle is named
// after its path, with "%" for each "/". The server lists a file under its key: the name, "---", and the
// features written one after another, as in "ui%login.assetbundle---.force.zip".
namespace game {

class JSONObject;

inline constexpr std::string_view kKeySplit = "---";
inline constexpr std::string_view kFeatureForce = ".force";    // needed before the game starts
inline constexpr std::string_view kFeatureZip = ".zip";        // served as an archive of one file
inline constexpr std::string_view kFeatureOption = ".option";  // the game goes on without it
inline constexpr std::string_view kBundleExtension = ".assetbundle";
inline constexpr std::string_view kPersistExtension = ".cdel";  // of a file that is not in place yet

// Names from the network become file names. Refused are those that would lead out of their folder or meet
// a file of the client's own.
bool IsAssetName(std::string_view name);
// Whether the name is safe as a package's folder, which lies beside the manifests.
bool IsPackageName(std::string_view name);
// The names of files that are still being written. No asset is called so.
bool IsTemporaryName(std::string_view name);

struct AssetKey {
    std::string_view name;
    std::string_view param;
};
// A key without the mark has neither name nor features.
AssetKey SplitAssetKey(std::string_view key);

std::string LowerCase(std::string_view text);
std::string BundleName(std::string_view path);
// BundleName for a path that counts as it is written: one with capitals is in no package.
std::string ExactBundleName(std::string path);
AssetType AssetTypeOf(std::string_view extension);

// Records of what the server lists; none when the names would not do as file names.
struct SvrFileItem;
AssetRecord MakeFileRecord(std::string_view package, std::string_view key, const SvrFileItem& item);
// The whole package as one archive, by its entry in the server's table. None also when the entry is damaged.
AssetRecord MakePackageRecord(std::string_view package, std::string_view version, const JSONObject& entry);

// Every byte that is neither a letter, a digit nor one of !#$&'()*+,-./:;=?@_~ becomes an escape. Names hold
// "%" themselves, so that is escaped too.
std::string EscapeAssetUrl(std::string_view url);

}  // namespace game
