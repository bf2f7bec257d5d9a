// Makes what players download, and what comes with the application, from folders of sources.

#include <getopt.h>

#include <cstdio>
#include <ctime>
#include <filesystem>

#include "core/files/crypt_compress.h"
#include "platform/system/whole_file.h"
#include "tools/packer/content_package.h"

namespace {

namespace fs = std::filesystem;

constexpr const char* kHelp = R"(usage: packer [OPTION VALUE]... SOURCES OUT

  packer content/packages OUT          packs each folder of SOURCES as one package, ready for a server:
                                       OUT/PACKAGE/..., and OUT/meta.json, the table of packages
  packer --encipher content/config OUT enciphers each text below SOURCES into the same place below OUT

  --url URL           where the files will be served
  --backup-url URL    and a second place
  --version TEXT      of the content (1.0)
  --time SECONDS      time stamp of the files (now)
  --shipped FOLDER    also writes the copies that come with the application there

What becomes of which source, and how packing.json changes it, is told in content_package.h.
)";

void Write(const fs::path& path, std::string_view bytes) {
    fs::create_directories(path.parent_path());
    engine::ReplaceWholeFile(path, bytes);
    // This must follow the writing, since the file has to exist. The bits are added to those it
    // has, so that other accounts, such as a server's, can read it.
    fs::permissions(path, fs::perms::group_read | fs::perms::others_read, fs::perm_options::add);
}

void Encipher(const fs::path& sources, const fs::path& out) {
    for (const auto& entry : fs::recursive_directory_iterator(sources)) {
        if (!entry.is_regular_file()) continue;
        fs::path name = entry.path().lexically_relative(sources);
        std::string text = engine::ReadTextFile(entry.path());
        // The line end that editors leave behind is no part of the text.
        if (text.ends_with('\n')) text.pop_back();
        Write(out / name, game::crypt_compress::Encipher(text));
        std::printf("%s\n", name.c_str());
    }
}

void Pack(const fs::path& sources, const fs::path& out, const std::string& shipped,
          const packer::Edition& edition) {
    std::map<std::string, std::vector<packer::ContentFile>> packages;
    std::map<std::string, packer::Json> entries;
    // All folders are packed in memory before anything is written, so a bad packing.json or a
    // clash of names in any of them leaves OUT untouched. Loose files beside the folders are
    // ignored.
    for (const auto& folder : fs::directory_iterator(sources))
        if (folder.is_directory()) packages[folder.path().filename()] = packer::PackFolder(folder.path());
    if (packages.empty()) throw std::runtime_error(sources.string() + " holds no folder to pack");

    for (const auto& [name, content] : packages) {
        packer::Package package(name, content, edition);
        // The names end in the time stamp, so a run with another time puts its files beside the
        // earlier ones; nothing here deletes those.
        for (const auto& [file, bytes] : package.files)
            Write(out / name / file, bytes);
        std::printf("%-20s %5zu files %12s bytes\n", name.c_str(), content.size(),
                    package.entry["size"].dump().c_str());
        entries[name] = package.entry;
    }
    // Written after the files of all packages, so that the new table does not name a file that is
    // yet to be written.
    Write(out / "meta.json", packer::MetaTable(entries, edition).dump(2));
    if (shipped.empty()) return;
    // This takes the same content and edition as the loop above, which keeps the shipped manifests
    // in step with the served files.
    for (const auto& [file, bytes] : packer::ShippedFiles(packages, edition))
        Write(fs::path(shipped) / file, bytes);
}

}  // namespace

int main(int count, char** arguments) {
    // No option sets base_version, so it stays "1" and an archive is called PACKAGE.1.zip.TIME.
    packer::Edition edition;
    edition.time = std::time(nullptr);
    std::string shipped;
    bool encipher = false;
    // The letters only link an option to its case below. The short options given to getopt_long
    // are just "h", so "-u" is refused while "--url" works. The empty last element ends the table.
    const option options[] = {
        {"url", required_argument, nullptr, 'u'},     {"backup-url", required_argument, nullptr, 'b'},
        {"version", required_argument, nullptr, 'v'}, {"time", required_argument, nullptr, 't'},
        {"shipped", required_argument, nullptr, 's'}, {"encipher", no_argument, nullptr, 'e'},
        {"help", no_argument, nullptr, 'h'},          {}};
    for (int option; (option = getopt_long(count, arguments, "h", options, nullptr)) != -1;) {
        switch (option) {
            case 'u':
                edition.url = optarg;
                break;
            case 'b':
                edition.backup_url = optarg;
                break;
            case 'v':
                edition.version = optarg;
                break;
            case 't':
                edition.time = std::atoll(optarg);
                break;
            case 's':
                shipped = optarg;
                break;
            case 'e':
                encipher = true;
                break;
            case 'h':
                std::fputs(kHelp, stdout);
                return 0;
            default:
                std::fputs(kHelp, stderr);
                return 2;
        }
    }
    // After the loop, optind is the index of the first argument that is no option, and exactly
    // SOURCES and OUT must remain. Wrong usage returns 2, a failure during the work 1.
    if (count - optind != 2) {
        std::fputs(kHelp, stderr);
        return 2;
    }
    // Done after the loop because options come in any order. The second address is part of
    // "op_md5", so leaving it out gives the same sum as repeating the first one.
    if (edition.backup_url.empty()) edition.backup_url = edition.url;
    try {
        // Enciphering uses neither the edition nor the shipped folder, so those options have no
        // effect with it.
        if (encipher)
            Encipher(arguments[optind], arguments[optind + 1]);
        else
            Pack(arguments[optind], arguments[optind + 1], shipped, edition);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "packer: %s\n", error.what());
        return 1;
    }
    return 0;
}
