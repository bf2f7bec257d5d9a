/*
 * Accepts up to 100 bytes without "..", slashes, backslashes or control characters; bytes above
 * 0x7f, as in UTF-8, pass.
 */
#include "devtools/file_name.h"

#include <algorithm>

namespace game {

bool IsFileName(std::string_view name) {
    constexpr size_t kLongest = 100;
    return name.size() <= kLongest && name.find("..") == std::string_view::npos &&
           std::none_of(name.begin(), name.end(),
                        [](unsigned char c) { return c < 0x20 || c == 0x7f || c == '/' || c == '\\'; });
}

}  // namespace game
