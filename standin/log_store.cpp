/*
 * Turns each report into one line of JSON, which is kept in a journal and, when a path was given,
 * appended to a file. AddOperation splits monitor text into entries and sends them through Add, as
 * it does other text. The mutex guards the file only, so that lines from several threads do not
 * mix.
 */
#include "standin/log_store.h"

#include <chrono>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "standin/client_json.h"

namespace standin {

using Json = nlohmann::ordered_json;

LogStore::LogStore(const std::string& path) {
    if (path.empty()) return;
    m_file = std::fopen(path.c_str(), "ae");
    if (m_file == nullptr) throw std::runtime_error("cannot write " + path);
}

LogStore::~LogStore() {
    if (m_file != nullptr) std::fclose(m_file);
}

void LogStore::Add(std::string_view kind, std::string_view report) {
    std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
    Json line = {{"kind", kind}, {"time", std::floor(now.count() * 1000) / 1000}};
    const Json parsed = ClientJson(report);
    if (parsed.is_object()) {
        // Fields of the report win: its own "kind" or "time" replaces the one set above.
        line.update(parsed);
    } else {
        line["text"] = report;
    }
    // Bytes that are not valid UTF-8 are replaced; by default dump would throw on them.
    std::string text = line.dump(-1, ' ', false, Json::error_handler_t::replace);
    if (m_file != nullptr) {
        std::lock_guard lock(m_mutex);
        std::fputs((text + "\n").c_str(), m_file);
        std::fflush(m_file);
    }
    m_lines.Add(std::move(text));
}

void LogStore::AddOperation(std::string_view text) {
    constexpr std::string_view kMonitor = "[PERF_TRACK]";
    if (text.substr(0, kMonitor.size()) != kMonitor) return Add("operation", Json{{"text", text}}.dump());
    text.remove_prefix(kMonitor.size());
    // Texts of entries may hold ";" themselves, so an entry ends only where the next one's type begins.
    while (!text.empty()) {
        // "[a]1|2;[b]3" is cut into "[a]1|2" and "[b]3", while the semicolon in "[a]x;y" stays in
        // its value.
        size_t end = std::min(text.find(";["), text.size());
        std::string_view entry = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        size_t close = entry.find(']');
        if (entry[0] != '[' || close == std::string_view::npos) {
            Add("monitor", Json{{"text", entry}}.dump());
            continue;
        }
        Json values = Json::array();
        // Running up to and including the size keeps empty values: "[a]" has one, and "[a]1|" has
        // "1" and an empty one.
        for (size_t start = close + 1; start <= entry.size();) {
            size_t bar = std::min(entry.find('|', start), entry.size());
            values.push_back(entry.substr(start, bar - start));
            start = bar + 1;
        }
        Add("monitor", Json{{"type", entry.substr(1, close - 1)}, {"values", values}}.dump());
    }
}

bool LogStore::Wait(std::string_view part, double seconds) const {
    return m_lines
        .Wait([part](const std::string& line) { return line.find(part) != std::string::npos; }, seconds)
        .has_value();
}

}  // namespace standin
