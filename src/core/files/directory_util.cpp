/*
 * Checks that a path names an existing folder, then starts the application's openDir.sh with the
 * absolute path as its argument.
 */
#include "core/files/directory_util.h"

#include <filesystem>

#include "core/logs/debuger.h"
#include "platform/system/child_process.h"
#include "platform/system/device.h"

namespace game {

void DirectoryUtil::OpenDirectory(const std::string& path) {
    if (path.empty()) return;
    std::error_code error;
    // With the error code given, a failed lookup counts as "no directory" instead of throwing.
    if (!std::filesystem::is_directory(path, error)) return Debuger::LogError("No Directory: " + path);
    shellPath = engine::Device::Facts()->streaming_assets_folder + "/sh/openDir.sh";
    // A full path never looks like an option.
    engine::StartProgram(shellPath, std::filesystem::absolute(path).string());
}

}  // namespace game
