/*
 * Claims a folder for this process by locking the folder itself. The constructor tries the wanted
 * name, then the same with -2, -3 and so on until one isn't locked, checks the access rights
 * inside and puts a changed name into the device facts. The open descriptor carries the claim: the
 * destructor closes it, and Become passes it on to the next program.
 */
#include "platform/system/data_folder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "platform/system/device.h"
#include "platform/system/error.h"
#include "platform/system/log.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

constexpr const char* kKept = "CLIENT_DATA_FOLDER";

[[noreturn]] void Refuse(const fs::path& place, const std::string& reason) {
    throw ArgumentError("The game can't write to " + place.string() + ", where it keeps its data: " + reason +
                        ". Set XDG_DATA_HOME to a folder that is yours.");
}

void CheckAccess(const fs::path& place, int rights) {
    if (access(place.c_str(), rights) != 0) Refuse(place, std::generic_category().message(errno));
}

// A game that was once played as another user left folders behind that this one can't write into.
void CheckFolders(const std::string& folder) {
    std::error_code error;
    CheckAccess(folder, W_OK | X_OK);
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        std::error_code is_gone;
        // An entry that has vanished meanwhile counts as no folder and is passed over.
        if (entry->is_directory(is_gone)) CheckAccess(entry->path(), R_OK | W_OK | X_OK);
    }
    if (error) Refuse(folder, error.message());
}

}  // namespace

DataFolder::DataFolder() {
    // The lock came along with an inherited descriptor. Opening and locking the folder again would
    // find it taken, so the name is used as it is; m_lock stays -1 and the destructor closes
    // nothing.
    if (const char* kept = std::getenv(kKept)) {
        Device::Change([&](DeviceFacts& facts) { facts.persistent_folder = kept; });
        return;
    }
    const std::string wanted = Device::Facts()->persistent_folder;
    if (!fs::path(wanted).is_absolute())
        throw ArgumentError("There is no home folder to keep the game's data in. Set HOME or XDG_DATA_HOME.");
    for (int number = 1;; ++number) {
        const std::string folder = number == 1 ? wanted : wanted + "-" + std::to_string(number);
        std::error_code error;
        fs::create_directories(folder, error);
        if (error && number > 1)
            throw ArgumentError("Another game plays with the data in " + wanted +
                                ", and there is no room for a second one beside it: " + error.message());
        if (error) Refuse(folder, error.message());
        // Closed on exec, so that programs started from here don't hold the lock after this one
        // has ended.
        m_lock = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        if (m_lock < 0) Refuse(folder, std::generic_category().message(errno));
        // Only a lock held elsewhere leads to the next number.
        if (flock(m_lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
            close(m_lock);
            continue;
        }
        CheckFolders(folder);
        if (number > 1) {
            Log::Warning("Another game plays with the data in " + wanted + ", this one with that in " +
                         folder);
            Device::Change([&](DeviceFacts& facts) { facts.persistent_folder = folder; });
        }
        return;
    }
}

DataFolder::~DataFolder() {
    if (m_lock >= 0) close(m_lock);
}

void DataFolder::Become(char** command) {
    setenv(kKept, Device::Facts()->persistent_folder.c_str(), 1);
    // Otherwise execvp would close the descriptor and give up the lock.
    fcntl(m_lock, F_SETFD, 0);
    execvp(command[0], command);
}

}  // namespace engine
