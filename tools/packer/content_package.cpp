/*
 * Turns a folder of sources into served files, wraps those into a package with a file list and an
 * archive, and derives the copies that ship with the application. PackFolder settles the bytes of
 * each asset and appends its features to the key, from which ShippedFiles later tells whether the
 * bytes were zipped. Package does its work in the constructor, from that content and an Edition.
 * ShippedFiles builds each Package anew, so its manifests agree with the served ones only if both
 * get the same content and Edition.
 */
#include "tools/packer/content_package.h"

#include <fnmatch.h>

#include <algorithm>
#include <filesystem>
#include <set>

#include "core/files/digest.h"
#include "core/files/file_util.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"

namespace packer {
namespace {

namespace fs = std::filesystem;

constexpr const char* kSettings = "packing.json";
constexpr std::string_view kBundle = ".assetbundle";

class Settings {
  public:
    explicit Settings(const fs::path& file) {
        // The last two arguments make malformed text throw and allow comments in the file. Without
        // a file the object stays empty, and the defaults of Says apply.
        if (fs::exists(file)) m_patterns = Json::parse(engine::ReadWholeFile(file), nullptr, true, true);
        for (const auto& [name, patterns] : m_patterns.items())
            if (!kKnown.contains(name))
                throw std::runtime_error(file.string() + ": unknown entry \"" + name + "\"");
    }

    // A missing entry and an empty list differ for "force": without the entry it holds for every
    // source, with an empty list for none.
    bool Says(const char* name, const std::string& source) const {
        auto patterns = m_patterns.find(name);
        if (patterns == m_patterns.end()) return name == std::string_view("force");
        return std::ranges::any_of(*patterns, [&](const Json& pattern) {
            return fnmatch(pattern.get_ref<const std::string&>().c_str(), source.c_str(), 0) == 0;
        });
    }

  private:
    static inline const std::set<std::string> kKnown = {"force", "zip",   "option",
                                                        "plain", "apart", "shipped"};
    Json m_patterns = Json::object();
};

std::string AssetName(std::string path) {
    // Only ASCII capitals change, by their distance of 32: "A" is 65 and becomes 97, "a".
    for (char& letter : path)
        letter = letter == '/' ? '%' : letter >= 'A' && letter <= 'Z' ? letter + 32 : letter;
    return path;
}

// The bundle that a source belongs to, and what it is called in there; neither for plain files.
std::pair<std::string, std::string> BundleOf(const std::string& source) {
    // This rule comes first, so a picture inside such a folder gets no bundle of its own. In
    // ui/icons.assetbundle/a/b.png the suffix is found at 8, which gives ui/icons and, from 8 + 12
    // + 1 = 21 on, a/b.png.
    if (size_t folder = source.find(std::string(kBundle) + "/"); folder != std::string::npos)
        return {source.substr(0, folder), source.substr(folder + kBundle.size() + 1)};
    // Sources that differ only in these suffixes share a bundle: ui/login.png and ui/login.wav
    // both give ui/login. For a source at the top, rfind returns npos, and adding 1 wraps to 0,
    // which keeps the whole name.
    for (std::string_view suffix : {".template.json", ".asset.json", ".png", ".wav"})
        if (source.ends_with(suffix))
            return {source.substr(0, source.size() - suffix.size()), source.substr(source.rfind('/') + 1)};
    return {};
}

struct Item {
    std::string source;  // the first one, which the patterns are asked about
    std::string bytes;
    std::map<std::string, std::string> bundled;
};

// The features of a key, each of which is also an entry of the settings.
std::string Features(const Settings& settings, const std::string& source) {
    std::string features;
    // The order of this list is the order in the key, as in ".force.zip".
    for (const char* feature : {"force", "zip", "option"})
        if (settings.Says(feature, source)) features += std::string(".") + feature;
    return features;
}

// Lists of pairs are stored as a list of keys and one of values.
Json KeysAndValues(const Json& object) {
    Json keys = Json::array();
    Json values = Json::array();
    for (const auto& [key, value] : object.items()) {
        keys.push_back(key);
        values.push_back(value);
    }
    return {{"keys", keys}, {"values", values}};
}

}  // namespace

std::vector<ContentFile> PackFolder(const std::string& folder) {
    Settings settings(fs::path(folder) / kSettings);
    std::map<std::string, Item> items;
    std::vector<std::string> sources;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file()) sources.push_back(entry.path().lexically_relative(folder));
    // The directory walk has no fixed order. Sorting decides which source of a bundle is the
    // first: ui/login.png precedes ui/login.template.json, so a "zip" pattern of "*.template.json"
    // does not reach their bundle.
    std::ranges::sort(sources);

    for (const std::string& source : sources) {
        if (source == kSettings) continue;
        std::string bytes = engine::ReadWholeFile(folder + "/" + source);
        // Unlike the other entries, "plain" is asked about every source, not just the first of an
        // asset.
        auto [bundle, name] =
            settings.Says("plain", source) ? std::pair<std::string, std::string>() : BundleOf(source);
        std::string asset = AssetName(bundle.empty() ? source : bundle + std::string(kBundle));
        auto [item, is_new] = items.try_emplace(asset, Item{source, {}, {}});
        // Sources may meet in a bundle, but a file outside one needs its name for itself:
        // Readme.txt and readme.txt would both become readme.txt.
        if (!is_new && bundle.empty())
            throw std::runtime_error(source + " and " + item->second.source + " are both " + asset);
        if (!bundle.empty()) {
            item->second.bundled[name] = std::move(bytes);
        } else if (asset.ends_with(".lua")) {
            // The key gets no ".zip" for this compression, so ShippedFiles leaves it in place.
            item->second.bytes = game::CFileUtil::CompressBytes(game::CFileUtil::EncryptLua(bytes, asset));
        } else {
            item->second.bytes = std::move(bytes);
        }
    }

    std::vector<ContentFile> files;
    for (auto& [asset, item] : items) {
        if (!item.bundled.empty()) {
            engine::ZipWriter bundle(6);
            for (auto& [name, bytes] : item.bundled)
                bundle.AddBytes(name, std::move(bytes));
            item.bytes = bundle.MakeBytes();
        }
        // This wraps the finished bytes: a bundle as a whole, and a script that is already
        // compressed a second time.
        if (settings.Says("zip", item.source)) item.bytes = game::CFileUtil::CompressBytes(item.bytes);
        files.push_back({asset + "---" + Features(settings, item.source), std::move(item.bytes),
                         !settings.Says("apart", item.source), settings.Says("shipped", item.source)});
    }
    return files;
}

Package::Package(const std::string& name, const std::vector<ContentFile>& content, const Edition& edition) {
    std::string time = "." + std::to_string(edition.time);
    // The list of files says where they are served, so a package that has moved is a new one.
    std::string sums = edition.url + edition.backup_url;
    engine::ZipWriter archive(1);
    for (const ContentFile& file : content) {
        std::string md5 = game::Md5Text(file.bytes);
        // The time is left out, so the same content published later keeps its "op_md5". The order
        // of the content counts, however.
        sums += file.key + md5;
        file_list[file.key] = {{"md5", md5}, {"size", file.bytes.size()}, {"ts", edition.time}};
        if (file.packed) archive.AddBytes(file.key, file.bytes);
        files[file.key + time] = file.bytes;
    }
    Json list = {{"file_list", file_list}, {"url", edition.url}, {"url_bak", edition.backup_url}};
    // The list also names the files that were kept out of the archive. It carries the time stamps,
    // so the archive's own "md5" changes with them.
    archive.AddBytes("op_" + name + ".json", list.dump());
    std::string bytes = archive.MakeBytes();
    // Here "ts" is text, while in the file list it is a number.
    entry = {{"md5", game::Md5Text(bytes)},
             {"size", bytes.size()},
             {"ts", std::to_string(edition.time)},
             {"op_md5", game::Md5Text(sums)}};
    files[name + "." + edition.base_version + ".zip" + time] = std::move(bytes);
}

Json MetaTable(const std::map<std::string, Json>& entries, const Edition& edition, bool reload) {
    return {{"pkg", entries},
            {"url", edition.url},
            {"url_bak", edition.backup_url},
            {"version", edition.version},
            {"base_version", edition.base_version},
            {"reload_flag", reload ? 1 : 0}};
}

std::map<std::string, std::string> ShippedFiles(
    const std::map<std::string, std::vector<ContentFile>>& packages, const Edition& edition) {
    std::map<std::string, std::string> copies;
    Json entries = Json::object();
    Json listed = Json::object();
    Json shipped = Json::object();
    for (const auto& [name, content] : packages) {
        Package package(name, content, edition);
        entries[name] = package.entry;
        listed[name] = KeysAndValues(package.file_list);
        Json own = Json::object();
        for (const ContentFile& file : content) {
            if (!file.shipped) continue;
            // Size and sum describe the served bytes, not the copy, which may be unpacked or
            // encrypted below.
            own[file.key] = {{"size", file.bytes.size()}, {"md5", package.file_list[file.key]["md5"]}};
            // The search for ".zip" below starts behind this name, so a source called maps.zip is
            // not mistaken for a zipped one.
            std::string asset = file.key.substr(0, file.key.find("---"));
            std::string bytes = file.bytes;
            // Nothing unpacks a shipped copy before it is read.
            if (file.key.find(".zip", asset.size()) != std::string::npos)
                bytes = game::CFileUtil::UnCompressBytes(bytes).value();
            if (asset.ends_with(kBundle)) game::CFileUtil::EncryptAssetBundle(bytes);
            // Only the copy's path gets "@"; the keys in the manifests keep "%".
            std::ranges::replace(asset, '%', '@');
            copies[name + "/" + asset] = std::move(bytes);
        }
        // A package that ships nothing is still listed, with empty keys and values.
        shipped[name] = KeysAndValues(own);
    }
    copies["asset_info_pkg.json"] = Json{{"pkg", entries}}.dump();
    copies["asset_info_file_utility.json"] = KeysAndValues(shipped).dump();
    // The file lists were split per package already; this splits the outer level, by package name,
    // in the same way.
    copies["svr_file_list_utility.json"] =
        Json{{"url", edition.url}, {"url_bak", edition.backup_url}, {"pkg", KeysAndValues(listed)}}.dump();
    return copies;
}

}  // namespace packer
