/*
 * Searches bytes with memmem and replaces from left to right, never looking into what was
 * inserted.
 */
#include "platform/system/text_search.h"

#include <cstring>

namespace engine {

size_t FindPart(std::string_view text, std::string_view part, size_t from) {
    // Subtracting after the first test can't wrap around, as adding from and the part's size
    // could.
    if (from > text.size() || part.size() > text.size() - from) return std::string_view::npos;
    if (part.empty()) return from;  // its data pointer may be null
    const void* found = memmem(text.data() + from, text.size() - from, part.data(), part.size());
    return found ? static_cast<size_t>(static_cast<const char*>(found) - text.data())
                 : std::string_view::npos;
}

std::string Replaced(std::string_view text, std::string_view part, std::string_view by) {
    std::string result;
    // An empty part would be found at 0 forever. "aa" replaced by "b" turns "aaa" into "ba".
    if (!part.empty()) {
        for (size_t at; (at = FindPart(text, part)) != std::string_view::npos;
             text.remove_prefix(at + part.size()))
            result.append(text.substr(0, at)).append(by);
    }
    return result.append(text);
}

}  // namespace engine
