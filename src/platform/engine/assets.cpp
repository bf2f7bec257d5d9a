/*
 * Serves the built-in assets from a folder on disk. The Assets functions that load pass their
 * requests to one FolderFiles, which finds the files, while its base AssetFiles makes and
 * remembers the objects. Paths are followed folder by folder without regard to letter case, over
 * listings that are read again when a folder's time changes. Load and LoadAll log errors and
 * return an empty result; a background request logs its own when it finishes.
 */
#include "platform/engine/assets.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <map>
#include <memory>

#include "platform/engine/asset_files.h"
#include "platform/engine/scene.h"
#include "platform/system/device.h"
#include "platform/system/log.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

// A cached listing of a folder, read again when the folder has changed.
class Listing {
  public:
    // The time is taken before the folder is read, so a change in between shows up as a different
    // time later.
    explicit Listing(const fs::path& folder) : m_changed(TimeOf(folder)) {
        // File times are coarse, so a listing of a folder that has only just changed isn't cached.
        m_is_lasting = m_changed < fs::file_time_type::clock::now() - std::chrono::seconds(2);
        std::error_code ignored;
        for (const fs::directory_entry& entry : fs::directory_iterator(folder, ignored))
            (entry.is_directory(ignored) ? folders : files).push_back(entry.path().filename());
        // The order on disk is unspecified; Folders and Find pass this one on.
        std::ranges::sort(folders);
        std::ranges::sort(files);
        for (const std::string& name : files)
            found_by.Add(name);
    }
    bool IsUpToDate(const fs::path& folder) const { return m_is_lasting && TimeOf(folder) == m_changed; }

    std::vector<std::string> folders, files;
    FileNames found_by;

  private:
    // A missing folder gives the least time there is, so its empty listing is kept until the
    // folder appears.
    static fs::file_time_type TimeOf(const fs::path& folder) {
        std::error_code ignored;
        return fs::last_write_time(folder, ignored);
    }
    fs::file_time_type m_changed;
    bool m_is_lasting;
};

class FolderFiles : public AssetFiles {
  public:
    explicit FolderFiles(fs::path folder) : m_folder(std::move(folder)) {}
    const fs::path& Folder() const { return m_folder; }

  private:
    // Each folder has its own listing, because a folder's time doesn't tell of changes deeper
    // down. The reference holds until the same folder is asked for again.
    const Listing& ListingOf(const std::string& folder) {
        const fs::path path = m_folder / folder;
        std::unique_ptr<Listing>& listing = m_listings[folder];
        if (!listing || !listing->IsUpToDate(path)) listing = std::make_unique<Listing>(path);
        return *listing;
    }

    // Folders that a path means: several when they differ in letter case only.
    std::vector<std::string> Folders(std::string_view path) {
        // The root is the empty string; deeper folders end in a slash, so a name can be appended
        // to either.
        std::vector<std::string> found = {""};
        while (!path.empty()) {
            const std::string wanted = FileNames::Lower(path.substr(0, path.find('/')));
            // Takes off the name and its slash. The last name has no slash, hence the min.
            path.remove_prefix(std::min(wanted.size() + 1, path.size()));
            std::vector<std::string> deeper;
            for (const std::string& folder : found)
                for (const std::string& name : ListingOf(folder).folders)
                    if (FileNames::Lower(name) == wanted) deeper.push_back(folder + name + "/");
            found = std::move(deeper);
        }
        return found;
    }

    std::vector<std::string> Find(std::string_view path) override {
        if (!IsSafeRelativePath(path)) return {};
        size_t slash = path.rfind('/');
        std::string_view folder = slash == std::string_view::npos ? "" : path.substr(0, slash);
        std::vector<std::string> files;
        // Without a slash, npos + 1 is 0 and the whole path is the file name.
        for (const std::string& place : Folders(folder))
            for (const std::string& name : ListingOf(place).found_by.Find(path.substr(slash + 1)))
                files.push_back(place + name);
        return files;
    }

    void AddBelow(const std::string& folder, std::vector<std::string>& files) {
        const Listing& listing = ListingOf(folder);
        for (const std::string& name : listing.files)
            files.push_back(folder + name);
        // Files deeper down come after all of this folder's own, so FindBelow has to sort the
        // whole.
        for (const std::string& name : listing.folders)
            AddBelow(folder + name + "/", files);
    }

    std::vector<std::string> FindBelow(std::string_view folder) override {
        std::vector<std::string> files;
        if (!folder.empty() && !IsSafeRelativePath(folder)) return files;
        for (const std::string& place : Folders(folder))
            AddBelow(place, files);
        std::ranges::sort(files);
        return files;
    }

    // Uses only m_folder, which stays as constructed, and not the listings, so a background
    // request can call it from its thread.
    std::string Read(const std::string& file) override { return ReadWholeFile(m_folder / file); }

    fs::path m_folder;
    std::map<std::string, std::unique_ptr<Listing>> m_listings;
};

FolderFiles& Builtin() {
    static std::shared_ptr<FolderFiles> s_files;
    std::string folder = Device::Facts()->builtin_folder;
    // Another folder gets a new set. A background request under way keeps the old set alive
    // through its own pointer.
    if (!s_files || s_files->Folder() != folder) s_files = std::make_shared<FolderFiles>(folder);
    return *s_files;
}

// Built-in content is the client's own: damage is for its author to see, not for the caller to handle.
template <class Work>
auto Reporting(const Work& work) -> decltype(work()) {
    try {
        return work();
    } catch (const std::exception& error) {
        Log::Error(std::string("built-in asset ") + error.what());
        // Null from Load, an empty list from LoadAll.
        return {};
    }
}

}  // namespace

Object* Assets::Load(std::string_view path, const ClassInfo& kind) {
    return Reporting([&] { return Builtin().Load(path, kind); });
}

AssetRequest Assets::LoadInBackground(std::string_view path, const ClassInfo& kind) {
    return Builtin().LoadInBackground(path, kind);
}

std::vector<Object*> Assets::LoadAll(std::string_view folder, const ClassInfo& kind) {
    return Reporting([&] { return Builtin().LoadAll(folder, kind); });
}

std::optional<std::string> Assets::TemplateText(std::string_view path) {
    return Builtin().TemplateText(path);
}

// The file set's Ref reads as none from then on, so the next Load makes the object anew from its
// file.
void Assets::Release(Object* asset) {
    Scene::DestroyNow(asset);
}

}  // namespace engine
