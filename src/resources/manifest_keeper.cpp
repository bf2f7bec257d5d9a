/*
 * Holds the content manifests in memory and keeps them in four files below the local root. Load
 * reads them, falls back on the shipped lists and joins the last run's update file to the
 * installed record. Later changes are gathered in members, Save moves them to the pending set
 * m_due, and WriteDue puts that on disk. m_due_lock guards the pending set and m_writing_lock
 * guards m_update, so Save does not wait for the disk.
 */
#include "resources/manifest_keeper.h"

#include <filesystem>
#include <utility>

#include "core/files/file_util.h"
#include "core/settings/const.h"
#include "resources/asset_names.h"
#include "resources/asset_record.h"

namespace game {
namespace {

namespace fs = std::filesystem;

constexpr const char* kPackages = kManifests[0];
constexpr const char* kFiles = kManifests[1];
constexpr const char* kUpdate = kManifests[2];
constexpr const char* kServer = kManifests[3];

// Deletes the files and leaves the folders.
void DeleteFilesBelow(const std::string& root) {
    std::error_code error;
    // Paths are collected first, so that nothing is deleted while the iterator walks the folders.
    std::vector<std::string> files;
    for (fs::recursive_directory_iterator at(root, error), end; !error && at != end; at.increment(error))
        if (!at->is_directory(error)) files.push_back(at->path().string());
    for (const std::string& file : files)
        CFileUtil::DeleteFile(file);
}

template <class Parse>
auto ReadFile(const std::string& path, Parse parse, FileRead* state = nullptr) {
    // The parser gets an empty text when the read did not succeed; state tells the caller whether
    // the file was missing or failed to be read.
    std::string text;
    const FileRead read = CFileUtil::ReadText(path, text);
    if (state) *state = read;
    return parse(read == FileRead::Done ? text : std::string());
}

JSONObject ParsePackages(const std::string& text) {
    return JSONObject(text, false);
}

std::string Without(const std::set<std::string>& packages, const std::string& manifest) {
    // Works on a freshly parsed copy, so the full manifest text remains for the last step of
    // WriteDue.
    JSONObject rest = ParsePackages(manifest);
    JSONObject entries = rest["pkg"];
    for (const std::string& package : packages)
        entries.RemoveField(package);
    rest.SetField("pkg", entries);
    return rest.print();
}

}  // namespace

// The roots are joined to file names without a separator, so they must end with one.
ManifestKeeper::Files ManifestKeeper::Load(const std::string& local_root, const std::string& shipped_root) {
    m_root = local_root;
    m_has_new_packages = false;
    m_new_files.clear();
    m_relisted.clear();
    {
        // What could not be written during the last run says nothing about this folder.
        const std::lock_guard guard(m_due_lock);
        m_due = {};
    }
    LoadPackages(shipped_root);
    Files files;
    files.installed = LoadInstalled();
    files.shipped = ReadFile(shipped_root + kFiles, ReadLocalPkgDict).value_or(LocalPkgDict());
    return files;
}

void ManifestKeeper::LoadPackages(const std::string& shipped_root) {
    FileRead packages_read, server_read;
    JSONObject packages = ReadFile(m_root + kPackages, ParsePackages, &packages_read);
    bool is_valid = CheckDataValid(packages["pkg"]);
    // Only what was read and is bad says something about the content; a file that is missing or cannot be
    // read at the moment does not.
    if (!is_valid && packages_read == FileRead::Done && Const::IS_RELEASE) DeleteFilesBelow(m_root);
    // Read after the possible deletion, which takes this file as well; both lists then come from
    // the shipped ones.
    std::optional<SvrFileDict> server = ReadFile(m_root + kServer, ReadSvrFileDict, &server_read);
    if (!is_valid || !server) {
        packages = ReadFile(shipped_root + kPackages, ParsePackages);
        server = ReadFile(shipped_root + kServer, ReadSvrFileDict);
        is_valid = CheckDataValid(packages["pkg"]) && server;
        // A local file that failed to be read may still be good, so the shipped lists are then
        // used in memory only and nothing is overwritten.
        if (is_valid && packages_read != FileRead::Failed && server_read != FileRead::Failed) {
            CFileUtil::SaveDecryptString(TextOf(*server), m_root + kServer);
            CFileUtil::SaveDecryptString(packages.print(), m_root + kPackages);
        }
    }
    m_packages = is_valid ? packages["pkg"] : JSONObject(JSONObject::Type::OBJECT);
    m_server = is_valid ? std::move(*server) : SvrFileDict();
}

// What was installed during the last run joins what was installed before.
LocalPkgDict ManifestKeeper::LoadInstalled() {
    const std::lock_guard guard(m_writing_lock);
    m_update.Clear();
    FileRead installed_read, update_read;
    LocalPkgDict installed =
        ReadFile(m_root + kFiles, ReadLocalPkgDict, &installed_read).value_or(LocalPkgDict());
    LocalPkgDict update = ReadFile(m_root + kUpdate, ReadLocalPkgDict, &update_read).value_or(LocalPkgDict());
    // Entries of the update replace installed ones with the same key, so the newer size and md5
    // win.
    for (const auto& [package, files] : update)
        for (const auto& [key, item] : files)
            installed[package][key] = item;
    // Saving now would lose whatever could not be read. The update entries that were read stay in
    // m_update, so the next write of the update file still contains them.
    if (installed_read == FileRead::Failed || update_read == FileRead::Failed) {
        m_update = std::move(update);
        return installed;
    }
    const bool is_changed = update.size() > 0 || installed_read == FileRead::Missing;
    const bool is_saved = !is_changed || CFileUtil::SaveDecryptString(TextOf(installed), m_root + kFiles);
    // The update file is emptied only after the joined list is saved. A stop in between leaves
    // both files, and joining them again gives the same result. If saving fails, the entries are
    // kept for later writes.
    if (!is_saved)
        m_update = std::move(update);
    else if (is_changed)
        CFileUtil::SaveDecryptString(TextOf(m_update), m_root + kUpdate);
    return installed;
}

void ManifestKeeper::AddFile(const AssetInfo& asset) {
    m_new_files.push_back({asset.m_pkg_name, {asset.m_asset_key, {asset.m_size, asset.m_md5}}});
}

void ManifestKeeper::AddPackage(const std::string& package, const JSONObject& entry) {
    m_packages.SetField(package, entry);
    m_has_new_packages = true;
}

void ManifestKeeper::SetList(const std::string& package, std::shared_ptr<const SvrFilePkg> list,
                             std::string url, std::string url_bak) {
    m_server.pkg[package] = std::move(list);
    m_server.url = std::move(url);
    m_server.url_bak = std::move(url_bak);
    // The entry is removed until AddPackage sets it again, so SetList must come first; in the
    // other order the new entry would be lost.
    m_packages.RemoveField(package);
    m_relisted.insert(package);
    m_has_new_packages = true;
}

void ManifestKeeper::Forget(const std::vector<AssetRecord>& assets) {
    if (assets.empty()) return;
    const std::lock_guard guard(m_due_lock);
    // The record has no deletion, so an empty item with size 0 and no md5 overwrites the old one.
    // A file that Save hands over afterwards comes later in the list and wins.
    for (const AssetRecord& asset : assets)
        m_due.files.push_back({asset->m_pkg_name, {asset->m_asset_key, {}}});
    m_due.is_update_due = true;
}

void ManifestKeeper::Save() {
    const std::lock_guard guard(m_due_lock);
    if (!m_new_files.empty()) {
        m_due.is_update_due = true;
        if (m_due.files.empty())
            m_due.files = std::move(m_new_files);
        else
            std::move(m_new_files.begin(), m_new_files.end(), std::back_inserter(m_due.files));
        m_new_files.clear();
    }
    // Must be tested before the next line empties m_relisted.
    if (!m_relisted.empty()) m_due.server = m_server;
    m_due.relisted.merge(std::exchange(m_relisted, {}));
    if (std::exchange(m_has_new_packages, false)) {
        JSONObject manifest(JSONObject::Type::OBJECT);
        manifest.SetField("pkg", m_packages);
        m_due.packages = manifest.print();
    }
}

// A package counts as installed only while its files and its list are on record: it leaves the record before
// its list changes and returns afterwards. A kill in between could otherwise leave it with the list of
// another version.
bool ManifestKeeper::WriteDue() {
    // Held to the end, so two writers cannot mix their steps. The pending lock is released before
    // the disk is touched, and Save and Forget can go on meanwhile.
    const std::lock_guard writing(m_writing_lock);
    std::unique_lock guard(m_due_lock);
    Due due = std::exchange(m_due, {});
    guard.unlock();
    if (!due.is_update_due && !due.server && !due.packages) return true;

    // m_update gathers the entries since the last load, as the update file is rewritten whole each
    // time.
    for (auto& [package, file] : due.files)
        m_update[package][file.first] = std::move(file.second);
    due.files.clear();
    bool is_written = true;
    const auto write = [&](const char* name, const std::string& text) {
        // After the first failure the later writes are skipped and return false, so the order of
        // steps holds and their data stays due.
        is_written = is_written && CFileUtil::SaveDecryptString(text, m_root + name);
        return is_written;
    };
    if (due.is_update_due) due.is_update_due = !write(kUpdate, TextOf(m_update));
    // For a package "a" with a new list, this writes the manifest without "a"; the new server
    // lists follow, and then the manifest with "a", if AddPackage has set it again.
    if (!due.relisted.empty() && due.packages && write(kPackages, Without(due.relisted, *due.packages)))
        due.relisted.clear();
    if (due.server && write(kServer, TextOf(*due.server))) due.server.reset();
    if (due.packages && write(kPackages, *due.packages)) due.packages.reset();

    // What failed goes back to the pending set, but only where Save has not put something newer
    // meanwhile. For the files the flag is enough, since their entries are in m_update.
    guard.lock();
    m_due.is_update_due |= due.is_update_due;
    if (!m_due.server) m_due.server = std::move(due.server);
    if (!m_due.packages) m_due.packages = std::move(due.packages);
    m_due.relisted.merge(due.relisted);
    return is_written;
}

}  // namespace game
