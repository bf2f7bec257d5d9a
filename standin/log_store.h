#pragma once

#include <cstdio>
#include <mutex>
#include <string>
#include <string_view>

#include "standin/journal.h"

namespace standin {

// Everything a client reports, as one line of JSON each: {"kind": …, "time": …, and what was reported}.
class LogStore {
  public:
    // The lines also go to the end of a file when one is named.
    explicit LogStore(const std::string& path = "");
    ~LogStore();
    LogStore(const LogStore&) = delete;
    LogStore& operator=(const LogStore&) = delete;

    // JSON that is an object is merged into the line; anything else becomes its "text".
    void Add(std::string_view kind, std::string_view report);
    // A file of monitor entries, or any other text of the operation log.
    void AddOperation(std::string_view text);

    const Journal<std::string>& Lines() const { return m_lines; }
    bool Wait(std::string_view part, double seconds = 10) const;

  private:
    Journal<std::string> m_lines;
    std::mutex m_mutex;
    std::FILE* m_file = nullptr;
};

}  // namespace standin
