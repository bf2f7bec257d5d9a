/*
 * Runs a program on a detached thread that spawns it with its standard streams on /dev/null. The
 * caller goes on at once, and a failed start shows up in the log alone.
 */
#include "platform/system/child_process.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "platform/system/log.h"

namespace engine {
namespace {

void RunToEnd(std::string program, std::string argument) {
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    for (int stream : {0, 1, 2})
        posix_spawn_file_actions_addopen(&files, stream, "/dev/null", O_RDWR, 0);
    char* arguments[] = {program.data(), argument.data(), nullptr};
    pid_t child = 0;
    const int error = posix_spawnp(&child, program.c_str(), &files, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&files);
    if (error != 0) return Log::Error("cannot start " + program);
    // Collects the ended child, which would otherwise stay behind as a zombie for as long as this
    // process runs.
    waitpid(child, nullptr, 0);
}

}  // namespace

void StartProgram(std::string program, std::string argument) {
    std::thread(RunToEnd, std::move(program), std::move(argument)).detach();
}

}  // namespace engine
