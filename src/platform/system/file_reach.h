#pragma once

#include <string>

namespace engine {

// Which files may be touched by names that come from outside the client's own code: scripts arrive over the
// network, and must not reach the rest of the disk. Files are written below the device's data and temporary
// folders, and read there, in the application's own content, and in folders allowed by AllowReading. What
// counts is where a path leads: neither ".." nor links get out. The log tells of refusals.
class FileReach {
  public:
    static bool MayRead(const std::string& path);
    static bool MayWrite(const std::string& path);
    // A refusal raises an AccessDeniedError.
    static void CheckRead(const std::string& path);
    static void CheckWrite(const std::string& path);

    // For the whole run: the folder of a script that the player names, say.
    static void AllowReading(const std::string& folder);
};

}  // namespace engine
