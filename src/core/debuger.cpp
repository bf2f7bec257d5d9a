/*
 * Sends text to the engine's log or, while s_log_console is off, to a file. Until SetConsoleFile
 * has named one, the text goes to the engine's log as an error. One lock covers path and writing,
 * so that threads do not mix their lines.
 */
#include "core/debuger.h"

#include <chrono>
#include <cstdio>
#include <mutex>

#include "core/json_node.h"
#include "platform/engine/log.h"

namespace game {

namespace {
std::mutex s_file_lock;
std::string s_file_path;
}  // namespace

std::string Debuger::TextOfNumber(double number) {
    return TinyJSON::Node::NewNumber(number).ToText();
}

void Debuger::SetConsoleFile(const std::string& path) {
    const std::lock_guard guard(s_file_lock);
    s_file_path = path;
}

void Debuger::AppendToFile(const std::string& text) {
    // Set by the first call, so the first line is stamped close to zero.
    static const auto s_start = std::chrono::steady_clock::now();
    const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - s_start;
    const std::string line = "[" + TextOfNumber(seconds.count()) + "]  " + text + "\n";

    const std::lock_guard guard(s_file_lock);
    // Opened and closed for each line, so that nothing stays in the C library's buffer and a new
    // path counts from the next line.
    std::FILE* file = s_file_path.empty() ? nullptr : std::fopen(s_file_path.c_str(), "a");
    if (!file) return engine::Log::Error("console.log cannot be written: " + text);
    std::fwrite(line.data(), 1, line.size(), file);
    std::fclose(file);
}

void Debuger::Write(Level level, const std::string& text) {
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
