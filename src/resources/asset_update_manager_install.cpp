// How a downloaded file, or a whole package, gets into place. Runs on the save thread.
#include <filesystem>
#include <optional>
#include <unordered_map>
#include <utility>

#include "core/files/digest.h"
#include "core/files/file_util.h"
#include "core/logs/debuger.h"
#include "platform/system/error.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"
#include "resources/asset_names.h"
#include "resources/asset_update_manager.h"

namespace game {
namespace {

// Tries for one package in MovePreAssetToDisk. Each try opens the archive and reads its list
// afresh; a success or a full disk ends the loop early.
constexpr int kUnpackAttempts = 5;

// Each file is checked while it is written, and takes its place only when it is the one that the list means.
void InstallEntry(const engine::ZipReader& archive, size_t entry, const AssetInfo& asset) {
    const std::string full_name = AssetUpdateManager::GetAssetFullName(asset);
    const bool is_zipped = HasFeature(asset, kFeatureZip);
    // One fixed name for all zipped entries, so they have to be installed one after another: two
    // at a time would write into the same file.
    const std::string unzipped_from =
        AssetUpdateManager::GetAssetPath() + "unpacking" + std::string(kPersistExtension);
    Md5 md5;
    // For a zipped entry the checksum covers the inner archive as it is served, not what comes out
    // of it. The archive therefore goes to the intermediate file first, and the real name is
    // touched only once the sum was right.
    engine::FileReplacement file(is_zipped ? unzipped_from : full_name);
    archive.Read(entry, static_cast<size_t>(asset.m_size), [&](std::string_view chunk) {
        AssetUpdateClient::CheckStop();
        md5.Add(chunk);
        file.Write(chunk);
    });
    const std::string sum = md5.Text();
    if (sum != asset.m_md5) {
        throw engine::InputOutputError("[Download]asset length error:" + full_name +
                                       ", need:, md5 need:" + asset.m_md5 + ", md5 download:" + sum);
    }
    file.Commit();
    if (!is_zipped) return;
    // Only entry 0 is taken, so a zipped asset is one file in an archive of its own.
    engine::ZipReader::OpenFile(unzipped_from).Extract(0, full_name);
    std::filesystem::remove(unzipped_from);
}

// An opened package. ReadList has to come before Install: until then m_listed is empty and the
// list itself still counts as one of the files, so Install would return false.
class PackageArchive {
  public:
    PackageArchive(const std::string& path, const std::string& package)
        : m_archive(engine::ZipReader::OpenFile(path)), m_package(package) {
        for (size_t index = 0; index < m_archive.Count(); ++index) {
            if (m_archive.IsFolder(index)) continue;
            const std::string name = m_archive.Name(index);
            // Folders inside the archive don't count: "a/b/x.bin" is kept as "x.bin". For a name
            // without a separator find_last_of gives npos, and npos + 1 wraps to 0, which keeps
            // the whole name.
            m_files.emplace_back(name.substr(name.find_last_of("/\\") + 1), index);
        }
    }

    void ReadList() {
        const std::string list_name = "op_" + m_package + ".json";
        const auto list = std::find_if(m_files.begin(), m_files.end(),
                                       [&](const auto& file) { return file.first == list_name; });
        if (list == m_files.end()) throw engine::InputOutputError("package without list: " + m_package);
        const JSONObject json = ReadLongJson(m_archive.Read(list->second, engine::kLongestText));
        if (!json.IsTable()) throw engine::InputOutputError("package with a damaged list: " + m_package);
        // Taken out so that Install doesn't look for the list among the listed files and refuse
        // the package. It comes after the read, which still needs the iterator.
        m_files.erase(list);
        TakeList(json);
    }

    // False when the package holds a file that its list does not know.
    bool Install(std::vector<DownloadedAssetInfo>& results) const {
        // A pass of its own over all names before anything is written: a single unknown file
        // refuses the package while the files on disk are still as they were.
        for (const auto& [key, index] : m_files)
            if (!m_listed.contains(key)) return false;
        for (const auto& [key, index] : m_files) {
            const auto& [asset, status] = m_listed.at(key);
            if (!asset) continue;
            AssetUpdateClient::CheckStop();
            if (status != kInstalled && status != kShipped) {
                InstallEntry(m_archive, index, *asset);
                results.push_back({asset, true, 0});
            }
        }
        return true;
    }

  private:
    // A damaged entry costs its file, not the package.
    void TakeList(const JSONObject& json) {
        AssetUpdateManager::ServerFileList list{
            m_package, {json.GetString("url"), json.GetString("url_bak")}, {}, {}};
        const auto files = std::make_shared<SvrFilePkg>();
        const JSONObject entries = json["file_list"];
        for (const std::string_view key : entries.keys()) {
            const std::optional<SvrFileItem> item = ReadFileListEntry(entries[key]);
            const AssetRecord asset = item ? MakeFileRecord(m_package, key, *item) : nullptr;
            if (asset) asset->m_is_local = AssetUpdateManager::InitAssetInfoStatus(*asset);
            // A damaged entry is noted too, with no record. Install then knows its key and skips
            // the file; if the key were left out, the whole package would be refused.
            m_listed[std::string(key)] = {asset, asset ? asset->m_is_local : 0};
            if (!asset) {
                Debuger::LogError("[Download]damaged entry in the list of " + m_package + ":" +
                                  std::string(key));
                continue;
            }
            (*files)[key] = *item;
            list.records[asset->m_asset_name] = asset;
        }
        list.files = files;
        // Both calls come before Install writes the first file, so the manifests stop vouching for
        // a file before it is replaced. The list is moved away last, because ForgetOutdated still
        // reads its records.
        AssetUpdateManager::ForgetOutdated(list.records);
        AssetUpdateManager::SaveServerFileList(std::move(list));
    }

    engine::ZipReader m_archive;
    std::string m_package;
    std::vector<std::pair<std::string, size_t>> m_files;  // by entry name without folders
    // None for a damaged entry. The status is the one before: the record itself is the main thread's by now.
    std::unordered_map<std::string, std::pair<AssetRecord, int32_t>> m_listed;
};

}  // namespace

// What is served as an archive cannot be told by what came out of it.
bool AssetUpdateManager::IsInPlace(const AssetInfo& asset) {
    // The conditions go from cheap to dear: the checksum reads the whole file, and is reached only
    // for a plain file that exists.
    const std::string full_name = GetAssetFullName(asset);
    return asset.m_asset_type == ASSET_TYPE::FILE && !HasFeature(asset, kFeatureZip) &&
           std::filesystem::exists(full_name) &&
           Md5TextOfFile(full_name, AssetUpdateClient::CheckStop) == asset.m_md5;
}

bool AssetUpdateManager::MovePreAssetToDisk(const AssetInfo& asset) {
    const std::string full_name = GetAssetFullName(asset);
    const std::string arrived = full_name + std::string(kPersistExtension);
    if (!std::filesystem::exists(arrived)) {
        // Without a temporary file the asset may still be fine, for instance when an earlier call
        // has already put it into place. That counts as success.
        if (IsInPlace(asset)) return true;
        Debuger::LogError("[Download]asset error: " + full_name);
        return false;
    }
    const std::string md5 = Md5TextOfFile(arrived, AssetUpdateClient::CheckStop);
    if (md5 != asset.m_md5) {
        // Bytes with the wrong sum are deleted, so that a later call doesn't find them under the
        // temporary name again.
        CFileUtil::DeleteFile(arrived);
        Debuger::LogError("[Download]asset length error:" + full_name + ", need:, md5 need:" + asset.m_md5 +
                          ", md5 download:" + md5);
        return false;
    }
    if (asset.m_asset_type == ASSET_TYPE::FILE && !HasFeature(asset, kFeatureZip)) {
        // The temporary name differs only by its extension, so both are in one folder and the
        // rename takes the place of an older file without copying.
        std::filesystem::rename(arrived, full_name);
        return true;
    }
    bool is_done = false;
    if (asset.m_asset_type == ASSET_TYPE::FILE) {
        // FileAction reports a full disk to the player.
        is_done =
            CFileUtil::FileAction([&] { engine::ZipReader::OpenFile(arrived).Extract(0, full_name); }) == 0;
    } else {
        for (int attempt = 0; attempt < kUnpackAttempts && !is_done && !IsDiskFull(); ++attempt)
            is_done = UnZipForce(asset);
    }
    // The archive goes whether or not it could be unpacked; after a failure it has to be
    // downloaded again. An exception from above skips this line and leaves the archive where it
    // is.
    CFileUtil::DeleteFile(arrived);
    return is_done;
}

// One try at a package. False when the archive can't be read, has no usable list, holds an
// unlisted file or fails at one of its entries.
bool AssetUpdateManager::UnZipForce(const AssetInfo& package) {
    std::vector<DownloadedAssetInfo> results;
    bool is_done = false;
    CFileUtil::FileAction([&] {
        try {
            PackageArchive archive(GetAssetFullName(package) + std::string(kPersistExtension),
                                   package.m_pkg_name);
            archive.ReadList();
            is_done = archive.Install(results);
        } catch (const SaveStopped&) {
        }
    });
    // The action swallows SaveStopped, which keeps a stop from looking like a file error to
    // FileAction. Asking again here lets the stop reach the caller instead of starting the next
    // try.
    AssetUpdateClient::CheckStop();
    // Files are reported as downloaded only when the whole package went through; the results of a
    // broken try are dropped.
    if (is_done) AddDownloadedInfoList(results);
    return is_done;
}

}  // namespace game
