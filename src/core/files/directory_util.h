#pragma once

#include <string>

#include "platform/engine/component.h"

namespace game {

// Opens a folder in the desktop's file browser, by a script that the application brings along.
// For tools of developers; the client has no button for it yet.
class DirectoryUtil : public engine::Component {
  public:
    static void OpenDirectory(const std::string& path);

    static inline std::string shellPath;
};

}  // namespace game
