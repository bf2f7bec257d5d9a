#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

namespace game::test {

// Whether all other threads wait for something new: what one had for another has arrived.
inline bool OthersSleep() {
    const auto look = [] {
        std::string states;
        for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
            if (thread.path().filename() == std::to_string(gettid())) continue;
            std::ifstream status(thread.path() / "status");
            for (std::string line; std::getline(status, line);)
                if (line.starts_with("State") || line.find("ctxt_switches") != std::string::npos)
                    states += line + "\n";
        }
        return states;
    };
    // None has run between two looks at it, so there was a moment at which all slept.
    const std::string before = look();
    return before.find("State:\tR") == std::string::npos && before.find("State:\tD") == std::string::npos &&
           look() == before;
}

}  // namespace game::test
