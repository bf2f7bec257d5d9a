#pragma once

#include <optional>
#include <string>

#include "platform/script/script_state.h"

namespace game {

// Where the scripts come from: the downloaded package "lua" or, for what is not there, the scripts that came
// with the application. Names have "/" or "." between folders, and may end with ".lua".
class LuaResLoader {
  public:
    static engine::ScriptLoader Source() { return {ReadFile, FindFileError}; }

    static std::optional<std::string> ReadFile(const std::string& name);
    static std::optional<std::string> ReadDownLoadFile(const std::string& name);
    static std::optional<std::string> ReadResourceFile(const std::string& name);
    // The places where a script was looked for.
    static std::string FindFileError(const std::string& name);
};

}  // namespace game
