/*
 * Runs a script of the application with a folder as its argument. OpenDirectory checks the folder
 * and makes its path absolute on the caller's thread. A detached thread then starts the script and
 * waits for its end, so that the caller does not have to.
 */
#include "core/directory_util.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

#include "platform/engine/device.h"
#include "platform/engine/log.h"

namespace game {
namespace {

// The folder is one argument, never part of a command line, and as a full path it is never an option.
void CmdOpenDirectory(const std::string& program, const std::string& path) {
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // The script gets no terminal: reading ends at once and its output is dropped.
    for (int stream : {0, 1, 2})
        posix_spawn_file_actions_addopen(&files, stream, "/dev/null", O_RDWR, 0);
    char* arguments[] = {const_cast<char*>(program.c_str()), const_cast<char*>(path.c_str()), nullptr};
    pid_t child = 0;
    const int error = posix_spawn(&child, program.c_str(), &files, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&files);
    if (error != 0) return engine::Log::Error("cannot start " + program);
    // Without the wait the ended child would stay behind as a zombie.
    waitpid(child, nullptr, 0);
}

}  // namespace

void DirectoryUtil::OpenDirectory(const std::string& path) {
    if (path.empty()) return;
    std::error_code error;
    if (!std::filesystem::is_directory(path, error)) return engine::Log::Error("No Directory: " + path);
    shellPath = engine::Device::Facts()->streaming_assets_folder + "/sh/openDir.sh";
    // The thread gets copies of both strings, so a later call that sets shellPath does not touch a
    // running one.
    std::thread(CmdOpenDirectory, shellPath, std::filesystem::absolute(path).string()).detach();
}

}  // namespace game
