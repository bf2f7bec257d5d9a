/*
 * Gives scripts their file access: it saves, appends, loads and looks up files, and turns most
 * failures into a code through CFileUtil::FileAction. Writes pass through Save, which checks the
 * path and reports failures to the script's author; whole-file writes reach it through Replace.
 * Loads into a text parameter empty it first, so a failure can't leave old content behind.
 */
#include "core/files/zr_file_util.h"

#include <sys/stat.h>

#include <cerrno>
#include <functional>

#include "core/files/file_util.h"
#include "core/scripts/script_mistake.h"
#include "platform/system/error.h"
#include "platform/system/file_reach.h"
#include "platform/system/package_path.h"
#include "platform/system/whole_file.h"

namespace game {
namespace {

using engine::FileReach;

// 0 when there is nothing. Where the disk can't tell, there may well be a file: a script that took it for
// missing would write over it.
mode_t KindOf(const std::string& path) {
    // A path that may not be read looks the same as a missing one, so the existence checks answer
    // false instead of raising an error.
    if (!FileReach::MayRead(path)) return 0;
    struct stat facts;
    if (stat(path.c_str(), &facts) == 0) return facts.st_mode & S_IFMT;
    return errno == ENOENT || errno == ENOTDIR || errno == ENAMETOOLONG ? 0 : S_IFREG;
}

// Scripts seldom look at the code that comes back, so whoever wrote the script is told of a failure, too.
int Save(const std::string& file, const std::function<void()>& write) {
    return CFileUtil::FileAction([&] {
        try {
            // Checked before the write, inside the action, so that a refusal also becomes a result
            // of FileAction.
            FileReach::CheckWrite(file);
            write();
        } catch (const engine::AccessDeniedError&) {
            throw;  // FileAction tells where files may be
        } catch (const std::exception& error) {
            LogScriptMistake("a file could not be saved: " + std::string(error.what()));
            // Thrown on after the log entry, since FileAction still has to make the code for the
            // script.
            throw;
        }
    });
}

// What scripts keep is the player's.
int Replace(const std::string& file, const std::string& bytes) {
    return Save(file, [&] { engine::ReplaceWholeFile(file, bytes, engine::Survives::PowerCut); });
}

}  // namespace

int ZRFileUtil::CreateDirectory(const std::string& path) {
    return CFileUtil::CreateDirectory(path);
}

bool ZRFileUtil::ExistDirectory(const std::string& path) {
    return KindOf(path) == S_IFDIR;
}

bool ZRFileUtil::ExistFile(const std::string& path) {
    const mode_t kind = KindOf(path);
    // Whatever is there and is no directory counts as a file, including the regular file that
    // KindOf assumes when stat fails for a reason such as missing permission.
    return kind != 0 && kind != S_IFDIR;
}

int ZRFileUtil::DeleteFile(const std::string& path) {
    return CFileUtil::DeleteFile(path);
}

int ZRFileUtil::AppendString(const std::string& file, const std::string& content) {
    // The line break follows the content, so appending "a" and then "b" to an empty file leaves
    // two complete lines. Unlike SaveString, this adds to the file and does not go through
    // Replace.
    return Save(file, [&] { engine::AppendToFile(file, content + "\n"); });
}

int ZRFileUtil::SaveString(const std::string& file, const std::string& content) {
    return Replace(file, content + "\n");
}

int ZRFileUtil::LoadString(const std::string& file, std::string& text) {
    text.clear();
    return CFileUtil::FileAction([&] {
        FileReach::CheckRead(file);
        text = engine::ReadTextFile(file);
    });
}

int ZRFileUtil::SaveBytes(const std::string& file, const std::string& bytes) {
    return Replace(file, bytes);
}

// An empty optional stands for having no bytes to give, so a caller can tell that from an empty
// file. The text loaders need their code for this.
std::optional<std::string> ZRFileUtil::LoadBytes(const std::string& file) {
    return CFileUtil::LoadFileBytes(file);
}

// The content comes first and the path second, the reverse of SaveString. Both are strings, so the
// compiler won't notice a swap.
int ZRFileUtil::SaveEncryptString(const std::string& content, const std::string& path) {
    return Replace(path, CFileUtil::Encrypt(content) + "\n");
}

int ZRFileUtil::LoadEncryptString(const std::string& path, std::string& text) {
    text.clear();
    return CFileUtil::FileAction([&] {
        FileReach::CheckRead(path);
        const std::string hidden = engine::ReadTextFile(path);
        // An empty file holds nothing to decrypt and loads as an empty text.
        if (!hidden.empty()) text = CFileUtil::Decrypt(hidden);
    });
}

int ZRFileUtil::LoadStreamingAssetsString(const std::string& path, std::string& text) {
    text.clear();
    // Outside the package a missing file is no failure: the text stays empty and the code is 0. A
    // file that exists but can't be loaded gives the code of LoadString.
    if (!engine::IsPackagePath(path)) return ExistFile(path) ? LoadString(path, text) : 0;
    text = CFileUtil::LoadObject(path).value_or(std::string());
    return 0;
}

std::optional<std::string> ZRFileUtil::LoadStreamingAssetsBytes(const std::string& path) {
    return CFileUtil::LoadObject(path, false);
}

}  // namespace game
