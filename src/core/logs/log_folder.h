#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace game {

// Log files in one folder: named by age, under one ending while they grow and another once finished, so that
// no half file is uploaded. Files with other endings are never touched.
class LogFolder {
  public:
    LogFolder(std::string path, std::string_view growing, std::string_view finished)
        : m_path(std::move(path)), m_growing(growing), m_finished(finished) {}

    // A name for a growing file that no other has or had.
    std::string NewFile() const;
    // Takes a growing file's path. A file that is gone is no failure.
    void Finish(const std::string& path) const;

    // Paths, oldest first.
    std::vector<std::string> Growing() const { return List(m_growing); }
    std::vector<std::string> Finished() const { return List(m_finished); }

  private:
    std::vector<std::string> List(std::string_view ending) const;

    std::string m_path;
    std::string_view m_growing;
    std::string_view m_finished;
};

}  // namespace game
