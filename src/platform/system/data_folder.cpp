#include "platform/system/data_folder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <string>

#include "platform/system/device.h"
#include "platform/system/log.h"

namespace engine {

DataFolder::DataFolder() {
    const std::string wanted = Device::Facts()->persistent_folder;
    for (int number = 1;; ++number) {
        const std::string folder = number == 1 ? wanted : wanted + "-" + std::to_string(number);
        std::error_code ignored;  // opening it tells
        std::filesystem::create_directories(folder, ignored);
        m_lock = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        if (m_lock >= 0 && flock(m_lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
            close(m_lock);
            continue;
        }
        if (number > 1) {
            Log::Warning("Another client runs in " + wanted + ", this one in " + folder);
            Device::Change([&](DeviceFacts& facts) { facts.persistent_folder = folder; });
        }
        return;
    }
}

DataFolder::~DataFolder() {
    if (m_lock >= 0) close(m_lock);
}

}  // namespace engine
