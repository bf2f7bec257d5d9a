/*
 * Judges a path by where it really leads: it is resolved first and then compared with a set of
 * folder prefixes. Whatever may be written may also be read; reading further covers the device's
 * content folders and the list that AllowReading fills. Folders are resolved anew at each check,
 * so links in them are followed too. A path that can't be resolved is refused.
 */
#include "platform/system/file_reach.h"

#include <sys/stat.h>

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <mutex>
#include <string_view>
#include <vector>

#include "platform/system/device.h"
#include "platform/system/error.h"
#include "platform/system/log.h"
#include "platform/system/package_path.h"

namespace engine {
namespace {

// Where a path leads, also when its end is still to be made. Empty when that can't be told.
std::string Resolve(std::string path) {
    if (path.empty() || path.find('\0') != std::string::npos) return {};
    // With a slash in every relative path, the loop can cut it down to "." and resolve the working
    // folder.
    if (path.front() != '/') path.insert(0, "./");
    std::string missing;
    for (char real[PATH_MAX];;) {
        while (path.size() > 1 && path.ends_with('/'))
            path.pop_back();
        if (realpath(path.c_str(), real)) return real + missing;
        struct stat facts;
        if (lstat(path.c_str(), &facts) == 0) {
            // A link to nothing leads to where a file would be made. Anything else was made this moment.
            if (S_ISLNK(facts.st_mode)) return {};
            continue;
        }
        const size_t slash = path.rfind('/');
        // What ".." means below a folder that doesn't exist can't be told, so it isn't worked out
        // from the text.
        if (slash == std::string::npos || path.substr(slash) == "/..") return {};
        // With only "/data" there, "/data/new/a.txt" first moves "/a.txt" and then "/new" into the
        // missing end, which is put back behind the real "/data".
        if (path.substr(slash) != "/.") missing.insert(0, path.substr(slash));
        // Keeps the slash, so that the root stays "/" and doesn't become empty.
        path.resize(slash + 1);
    }
}

// The archive, when the path lies inside one.
std::string FileOf(const std::string& path) {
    constexpr std::string_view kPackage = "jar:file://";
    // Without a "!/" the count is huge and substr stops at the end: the whole rest names the
    // archive.
    return IsPackagePath(path) ? path.substr(kPackage.size(), path.find("!/") - kPackage.size()) : path;
}

struct Allowed {
    std::mutex lock;
    std::vector<std::string> folders;
};

Allowed& TheAllowed() {
    static auto* allowed = new Allowed;  // asked by threads that may outlive the statics
    return *allowed;
}

bool IsBelow(const std::string& path, const std::vector<std::string>& folders) {
    return std::ranges::any_of(folders, [&](const std::string& named) {
        const std::string folder = Resolve(FileOf(named));
        // An unresolved folder is empty and the root is one letter long; either would let
        // everything through. The slash test keeps "/data/game" from covering "/data/game2".
        return folder.size() > 1 && path.starts_with(folder) &&
               (path.size() == folder.size() || path[folder.size()] == '/');
    });
}

bool IsWritable(const std::string& path) {
    const auto facts = Device::Facts();
    return IsBelow(path, {facts->persistent_folder, facts->temporary_folder});
}

bool IsReadable(const std::string& path) {
    const auto facts = Device::Facts();
    if (IsBelow(path, {facts->streaming_assets_folder, facts->application_folder, facts->builtin_folder}))
        return true;
    const std::lock_guard hold(TheAllowed().lock);
    return IsBelow(path, TheAllowed().folders);
}

// Returns false in every case, so that it can end a chain of "or".
bool Refuse(const std::string& path, const char* what) {
    Log::Error(path + " lies outside the folders that the game may " + what);
    return false;
}

}  // namespace

bool FileReach::MayRead(const std::string& path) {
    const std::string real = Resolve(FileOf(path));
    return (!real.empty() && (IsWritable(real) || IsReadable(real))) || Refuse(path, "read");
}

bool FileReach::MayWrite(const std::string& path) {
    const std::string real = Resolve(path);
    return (!real.empty() && IsWritable(real)) || Refuse(path, "write to");
}

void FileReach::CheckRead(const std::string& path) {
    if (!MayRead(path)) throw AccessDeniedError(path + ": may not be read");
}

void FileReach::CheckWrite(const std::string& path) {
    if (!MayWrite(path)) throw AccessDeniedError(path + ": may not be written");
}

void FileReach::AllowReading(const std::string& folder) {
    const std::lock_guard hold(TheAllowed().lock);
    // An empty name would never resolve and so allow nothing; it stands for the working folder.
    TheAllowed().folders.push_back(folder.empty() ? "." : folder);
}

}  // namespace engine
