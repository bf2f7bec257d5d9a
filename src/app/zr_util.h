#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/engine/function.h"

namespace engine {
class Transform;
}

namespace game {

// The one class under which the scripts find everything that is neither a window nor a widget. Nearly all of
// it forwards: see the description. Client code calls what is behind it.
class ZRUtil {
  public:
    // Seconds since the start, in front of every line that the scripts log.
    static std::string LogPre();
    // Scripts report here which function of a window runs, for the test recorder. It stays set over a reload.
    static inline engine::Function<void(std::string, std::string)> onRecordView;

    static std::string GetClientActionId(int64_t user_id, int64_t client_seq, int64_t client_offset);
    static std::string GetFileMd5(const std::string& file_name);
    // The MD5 of the pieces that a function returns one by one, as Lua's own "load" takes them: until none or
    // an empty one.
    static std::string GetStreamMd5(const engine::Function<std::string()>& next_piece);
    // Without the characters that take two units in UTF-16, as most emoji do.
    static std::string FilterEmoji(std::string_view content);
    static void PlayAnimatorClip(engine::Transform* trans, const std::string& name);
    static void ReleaseMemory();
    static void Quit();
};

void DescribeScriptFacade();

}  // namespace game
