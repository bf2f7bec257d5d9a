#pragma once

#include <string>

namespace engine {

// Slips in the files that people write: templates and assets.
class ContentFault {
  public:
    // Told each fault once, besides the log, with its file and place.
    static inline void (*Told)(const char* text) = nullptr;

    static void Report(const std::string& text);
    // Faults so far, repeated ones too. Compare before and after a load to see whether it reported one.
    static int Count();
};

}  // namespace engine
