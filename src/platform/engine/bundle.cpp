/*
 * Opens a zip archive, in place on the disk or from bytes held in memory, and serves its files as
 * assets. Files sorts and indexes the names when it is constructed, then answers the lookups and
 * reads of its AssetFiles base, to which Bundle passes its loads. Opening at once and opening in
 * the background differ only in when Files is built; both end in Make.
 */
#include "platform/engine/bundle.h"

#include <algorithm>
#include <mutex>

#include "platform/engine/asset_files.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"
#include "platform/system/package_path.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"

namespace engine {
namespace {

constexpr size_t kScrambledBytes = 50;

// Every archive starts with "PK", which gives away the byte that a scramble combined with it.
char ScrambleKey(std::string_view start) {
    // The first byte yields the key and the second confirms it. With 'Q' first the key is 0x51 ^
    // 0x50 = 1, so the second must be 'J', since 'J' ^ 1 is 'K'. Plain archives and files that are
    // no zip both give zero.
    if (start.size() < 2) return '\0';
    char key = static_cast<char>(start[0] ^ 'P');
    return (start[1] ^ key) == 'K' ? key : '\0';
}

std::string StartOf(const std::string& path) {
    char start[2] = {};
    FILE* file = std::fopen(path.c_str(), "rbe");
    if (!file) ThrowSystemError(errno, path);
    size_t count = std::fread(start, 1, sizeof start, file);
    std::fclose(file);
    return {start, count};
}

// The archive's bytes; empty for a plain one on the disk, which is read in place.
std::string BytesToHold(const std::string& path) {
    const bool is_packed = IsPackagePath(path);
    if (!is_packed && ScrambleKey(StartOf(path)) == '\0') return {};
    std::string bytes = is_packed ? ReadPackageFile(path) : ReadWholeFile(path);
    const char key = ScrambleKey(bytes);
    // A key of zero changes nothing, so a plain archive from the package passes through here as
    // well.
    for (size_t i = 0; i < std::min(kScrambledBytes, bytes.size()); ++i)
        bytes[i] = static_cast<char>(bytes[i] ^ key);
    return bytes;
}

}  // namespace

class Bundle::Files : public AssetFiles {
  public:
    // The archive may read from m_bytes for as long as it lives. Members are initialised in the
    // order of their declaration, so m_bytes must stay declared before m_archive.
    explicit Files(const std::string& path)
        : m_bytes(BytesToHold(path)),
          m_archive(m_bytes.empty() ? ZipReader::OpenFile(path) : ZipReader::OpenBytes(m_bytes)) {
        for (size_t i = 0; i < m_archive.Count(); ++i)
            if (!m_archive.IsFolder(i)) m_names.push_back(m_archive.Name(i));
        // FindBelow walks this list and so returns its names in order.
        std::ranges::sort(m_names);
        for (const std::string& name : m_names) {
            m_found_by.Add(name);
            // For a name without a slash, rfind gives npos and adding 1 wraps to 0, so the bare
            // name is the whole name.
            m_found_by.Add(name, std::string_view(name).substr(name.rfind('/') + 1));
        }
    }

  private:
    std::vector<std::string> Find(std::string_view path) override { return m_found_by.Find(path); }

    std::vector<std::string> FindBelow(std::string_view folder) override {
        std::vector<std::string> found;
        // The slash ends the folder's name: "ui" finds "ui/a.png" but not "ui2/a.png". An empty
        // folder gives an empty start, which every name has.
        std::string start = folder.empty() ? "" : FileNames::Lower(folder) + "/";
        for (const std::string& name : m_names)
            if (FileNames::Lower(name).starts_with(start)) found.push_back(name);
        return found;
    }

    std::string Read(const std::string& file) override {
        std::lock_guard hold(m_lock);
        return m_archive.Read(m_archive.Find(file).value(),
                              file.ends_with(".json") ? kLongestText : kLongestEntry);
    }

    std::mutex m_lock;    // background loads share the archive
    std::string m_bytes;  // what a scrambled or packed archive is read from
    ZipReader m_archive;
    std::vector<std::string> m_names;
    FileNames m_found_by;
};

Bundle* Bundle::Make(const std::string& path, std::shared_ptr<Files> files) {
    auto* bundle = Scene::Make<Bundle>();
    bundle->m_files = std::move(files);
    bundle->name = path.substr(path.rfind('/') + 1);
    // Cuts "levels.assetbundle" to 6 characters. Without the extension rfind gives npos, and the
    // minimum then keeps the full length.
    bundle->name.resize(std::min(bundle->name.rfind(".assetbundle"), bundle->name.size()));
    // Files shipped with the application can't have "%" in their names.
    std::ranges::replace(bundle->name, '@', '%');
    return bundle;
}

Bundle* Bundle::Open(const std::string& path) {
    return Make(path, std::make_shared<Files>(path));
}

AssetRequest Bundle::OpenInBackground(const std::string& path) {
    return AssetRequest::Run::Start([path]() -> AssetRequest::Run::Finish {
        // The archive is opened here, and the Bundle object is left to the returned function. Both
        // capture the path by value, because the caller's string may be gone when they run.
        auto files = std::make_shared<Files>(path);
        return [path, files] { return Make(path, files); };
    });
}

bool Bundle::Contains(std::string_view asset) const {
    return m_files->Contains(asset);
}

Object* Bundle::Load(std::string_view asset, const ClassInfo& kind) {
    return m_files->Load(asset, kind);
}

AssetRequest Bundle::LoadInBackground(std::string_view asset, const ClassInfo& kind) {
    return m_files->LoadInBackground(asset, kind);
}

std::vector<Object*> Bundle::Loaded() const {
    return m_files->Loaded();
}

void Bundle::Unload(bool with_objects) {
    if (with_objects) m_files->Close();
    // Must stay last: this object ends here, and m_files with it.
    Scene::DestroyNow(this);
}

void Describe(Class<Bundle>& c) {
    c.Base<Object>()
        .ReadOnly("name", &Bundle::name)
        .Method("Contains", &Bundle::Contains)
        .Method("LoadAsset", [](Bundle& bundle, std::string_view asset) { return bundle.Load(asset); })
        .Method("LoadAssetAsync",
                [](Bundle& bundle, std::string_view asset) { return bundle.LoadInBackground(asset); })
        .Method("Unload", &Bundle::Unload)
        .ForScripts();
}

}  // namespace engine
