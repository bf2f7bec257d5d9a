#pragma once

#include <optional>
#include <string>

#include "core/bus/session.h"
#include "platform/engine/function.h"

namespace game {

// Ciphering and compression for scripts. A failure is told to OnLogTrack and gives no output.
class Coder {
  public:
    // What damaged or hostile data may unpack to.
    static constexpr size_t kMaxContent = 256 << 20;

    // Ciphers with the key of this build. Doing it twice gives the bytes back.
    static std::string SetBytes(std::string bytes);

    // The first entry of an archive. The source is the archive's bytes or, when it can be neither an archive
    // nor any other binary data, the path of a file; so it is for GzipRead.
    static bool ZipRead(const std::string& source, std::optional<std::string>& output);

    // An existing file is replaced.
    static bool GzipWrite(const std::string& bytes, const std::string& path);
    static bool GzipWriteBytes(const std::string& bytes, std::optional<std::string>& output);
    static std::string Compress(const std::string& bytes);  // raises its failures
    static bool GzipRead(const std::string& source, std::optional<std::string>& output);
    static std::string GzipReadBytes(const std::string& bytes);  // raises its failures too

    static inline SessionVariable<engine::Function<void(std::string failure, std::string context)>>
        OnLogTrack{{}};
};

}  // namespace game
