/*
 * Carries a line that has passed its level's switch to the engine's log under the matching level
 * or, while s_log_console is off, to console.log through AppendToFile. SaveLog reaches the file
 * directly, whatever the switches say.
 */
#include "core/logs/debuger.h"

#include <cstdio>
#include <memory>
#include <mutex>

#include "core/json/json_line.h"
#include "platform/json/node.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/log.h"
#include "platform/system/whole_file.h"

namespace game {

std::string Debuger::TextOfNumber(double number) {
    return engine::TinyJSON::Node::NewNumber(number).ToText();
}

std::string Debuger::TextOfNumber(float number) {
    return Util::FloatText(number);
}

void Debuger::AppendToFile(const std::string& text) {
    const std::string seconds = TextOfNumber(static_cast<float>(engine::Time::RealSinceStart()));
    const std::string line = "[" + seconds + "]  " + text + "\n";
    const std::string path = engine::Device::Facts()->persistent_folder + "/console.log";

    // One lock for all threads, so that lines never mix.
    static std::mutex s_lock;
    // Covers the write alone; the line is put together before it, so threads wait no longer than
    // the append takes.
    const std::lock_guard guard(s_lock);
    try {
        engine::AppendToFile(path, line);
    } catch (const std::exception&) {
        // Goes straight to the engine's log: LogError could lead back here and lock the same mutex
        // twice.
        engine::Log::Error("console.log cannot be written: " + text);
    }
}

void Debuger::Write(Level level, const std::string& text) {
    // In the file a line carries its time but not its level.
    if (!s_log_console) return AppendToFile(text);
    switch (level) {
        case Level::Info:
            return engine::Log::Info(text);
        case Level::Warning:
            return engine::Log::Warning(text);
        case Level::Error:
            return engine::Log::Error(text);
    }
}

}  // namespace game
