/*
 * Names, finishes and lists log files by their path alone, without opening them. A file starts
 * under the name from NewFile, and Finish renames it to the finished ending, which moves it from
 * one list to the other.
 */
#include "core/logs/log_folder.h"

#include <algorithm>
#include <cstdint>
#include <ctime>
#include <filesystem>

#include "core/logs/debuger.h"
#include "platform/system/clock.h"

namespace game {
namespace {

namespace fs = std::filesystem;

// Local time in units of 100 ns since the year 1, so that names sort by age.
int64_t LocalTicks() {
    // 719162 days of 864000000000 units each.
    constexpr int64_t kTicksTo1970 = 621355968000000000;
    const int64_t milliseconds = engine::Time::UnixMilliseconds();
    const time_t seconds = milliseconds / 1000;
    tm local = {};
    localtime_r(&seconds, &local);
    return kTicksTo1970 + (milliseconds + local.tm_gmtoff * 1000) * 10000;
}

}  // namespace

std::string LogFolder::NewFile() const {
    int64_t ticks = LocalTicks();
    const auto name = [&](std::string_view ending) {
        return (m_path + "/log_" + std::to_string(ticks)).append(ending);
    };
    std::error_code ignored;
    // Files made within one millisecond would share a name, so the later one moves on by single
    // units. The name is taken only once the caller creates the file.
    while (fs::exists(name(m_finished), ignored) || fs::exists(name(m_growing), ignored))
        ++ticks;
    return name(m_growing);
}

void LogFolder::Finish(const std::string& path) const {
    std::error_code error;
    if (!fs::exists(path, error)) return;
    // "log_5.txt_tmp" loses 8 characters and becomes "log_5.txt"; the path has to end in the
    // growing ending.
    fs::rename(path, path.substr(0, path.size() - m_growing.size()).append(m_finished), error);
    if (error) Debuger::LogError("a log file stays unfinished: " + error.message());
}

std::vector<std::string> LogFolder::List(std::string_view ending) const {
    std::vector<std::string> files;
    std::error_code error;
    for (fs::directory_iterator at(m_path, error), end; !error && at != end; at.increment(error))
        if (at->path().extension() == ending) files.push_back(at->path());
    // The numbers have equally many digits, so the order of text is the order of age.
    std::ranges::sort(files);
    return files;
}

}  // namespace game
