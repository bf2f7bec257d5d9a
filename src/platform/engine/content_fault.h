#pragma once

#include <string>

namespace engine {

// Slips in the files that people write: templates and assets.
class ContentFault {
  public:
    // Told each fault once, besides the log, with its file and place.
    static inline void (*Told)(const char* text) = nullptr;

    static void Report(const std::string& text);
    // So far, repeated ones too: whoever misses something can see whether a fault explains it.
    static int Count();
};

}  // namespace engine
