/*
 * Splits a package path at its first "!/" and reads the entry from the archive, which is opened
 * anew for each call.
 */
#include "platform/system/package_path.h"

#include <optional>

#include "platform/system/error.h"
#include "platform/system/zip_archive.h"

namespace engine {
namespace {

constexpr std::string_view kPackage = "jar:file://";

}  // namespace

bool IsPackagePath(std::string_view path) {
    return path.starts_with(kPackage);
}

std::string ReadPackageFile(const std::string& path) {
    const size_t mark = path.find("!/");
    if (!IsPackagePath(path) || mark == std::string::npos) throw ArgumentError(path + ": names no entry");
    ZipReader archive = ZipReader::OpenFile(path.substr(kPackage.size(), mark - kPackage.size()));
    const std::optional<size_t> entry = archive.Find(path.substr(mark + 2));
    if (!entry) throw InputOutputError(path + ": no such entry");
    return archive.Read(*entry);
}

}  // namespace engine
