#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

// What a written file is sure to outlive. Only the second waits for the disk: it is for what the player would
// miss, not for what can be fetched or told again.
enum class Survives { Kill, PowerCut };

// Writes a file so that its readers see either the old content or the whole new one, whatever ends the
// process or the disk's space in between: the bytes go to a neighbour ("name.new") that takes the file's
// place at Commit. Without a Commit the file stays as it was. Failures raise the engine's errors.
class FileReplacement {
  public:
    explicit FileReplacement(std::string path);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    void Write(std::string_view bytes);
    void Commit(Survives what = Survives::Kill);

  private:
    void OpenNeighbour();
    void GiveUp();

    std::string m_path;
    std::string m_written;  // the neighbour, or the path itself for devices and pipes
    int m_file = -1;
    bool m_renames = true;
};

// These raise the engine's errors too.
std::string ReadWholeFile(const std::string& path, size_t longest = SIZE_MAX);
// UTF-8 without a byte-order mark. Where the file's own mark says UTF-16, the text is converted.
std::string ReadTextFile(const std::string& path);
void ReplaceWholeFile(const std::string& path, std::string_view bytes, Survives what = Survives::Kill);

// Adds to the end and creates the file when it is missing. What was added in part is taken back on failure.
void AppendToFile(const std::string& path, std::string_view bytes);

}  // namespace engine
