#pragma once

#include <fcntl.h>
#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

#include <string>

// A disk with room for very little, in place of a folder. Who may not mount disks gets a world of their own
// in which they may; where the system refuses that too, IsThere() is false.
class SmallDisk {
  public:
    SmallDisk(std::string folder, size_t bytes) : m_folder(std::move(folder)) {
        if (geteuid() != 0 && !BecomeRoot()) return;
        const std::string options = "size=" + std::to_string(bytes);
        m_is_there = mount("none", m_folder.c_str(), "tmpfs", 0, options.c_str()) == 0;
    }
    ~SmallDisk() {
        if (m_is_there) umount2(m_folder.c_str(), MNT_DETACH);
    }
    SmallDisk(const SmallDisk&) = delete;
    SmallDisk& operator=(const SmallDisk&) = delete;

    bool IsThere() const { return m_is_there; }

  private:
    // Only a process with a single thread may.
    static bool BecomeRoot() {
        const std::string user = "0 " + std::to_string(geteuid()) + " 1",
                          group = "0 " + std::to_string(getegid()) + " 1";
        return unshare(CLONE_NEWUSER | CLONE_NEWNS) == 0 && Tell("setgroups", "deny") &&
               Tell("uid_map", user) && Tell("gid_map", group);
    }
    static bool Tell(const char* file, const std::string& text) {
        const int out = open((std::string("/proc/self/") + file).c_str(), O_WRONLY);
        const bool is_written =
            out >= 0 && write(out, text.data(), text.size()) == static_cast<ssize_t>(text.size());
        if (out >= 0) close(out);
        return is_written;
    }

    std::string m_folder;
    bool m_is_there = false;
};
