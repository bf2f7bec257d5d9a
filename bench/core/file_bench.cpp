// Unpacking and checking a package of 200 MB, beside the system's own tools on the same file.
#include <cstdlib>
#include <random>
#include <string>
#include <vector>

#include "core/files/digest.h"
#include "core/files/file_util.h"
#include "platform/system/zip_archive.h"
#include "ratio.h"
#include "temporary_folder.h"

namespace game {
namespace {

// Half of it compresses well and half of it does not, as scripts and textures do.
void MakePackage(const std::string& path) {
    std::mt19937 random(7);
    engine::ZipWriter archive(6);
    for (int file = 0; file < 100; ++file) {
        std::string bytes;
        while (bytes.size() < 2000000) {
            bytes += file % 2 == 0 ? "item " + std::to_string(random() % 5000) + ","
                                   : std::string(1, static_cast<char>(random()));
        }
        archive.AddBytes("file" + std::to_string(file), bytes);
    }
    archive.MakeFile(path);
}

void Must(bool done) {
    if (!done) abort();
}

bench::Suite s_files([] {
    const TemporaryFolder folder, ours, theirs;
    const std::string package = folder / "package.zip";
    MakePackage(package);
    CFileUtil::HandedIn().asset_full_name = [&ours](const std::string&, const std::string& name) {
        return ours / name;
    };
    const std::string unzip = "unzip -qo " + package + " -d " + theirs.Path();
    const std::string openssl = "openssl dgst -md5 " + package + " >/dev/null";
    std::vector<std::string> names;
    bench::Time(
        "unpack 200 MB, to unzip", 1.2, [&] { Must(CFileUtil::UnCompressForceZip(package, "", names)); },
        [&] { Must(system(unzip.c_str()) == 0); });
    bench::Time(
        "MD5 of the package, to openssl", 1.1, [&] { Must(!Md5TextOfFile(package).empty()); },
        [&] { Must(system(openssl.c_str()) == 0); });
});

}  // namespace
}  // namespace game
