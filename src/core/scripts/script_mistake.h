#pragma once

#include <string>

#include "core/logs/debuger.h"
#include "platform/script/script_state.h"

namespace game {

// Logs what is probably a slip of the script whose call the client is at work on, though the call goes on
// without an error. Who plays a script of their own sees it in the terminal too, with its place.
inline void LogScriptMistake(const std::string& text) {
    Debuger::LogError(text);
    engine::ScriptState::Warn(text);
}

}  // namespace game
