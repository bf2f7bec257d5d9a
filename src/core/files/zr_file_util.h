#pragma once

#include <optional>
#include <string>

namespace game {

// The file access of the scripts: results and failures are those of CFileUtil. Where a text comes back, the
// script gets the code first and then the text, which is empty after a failure.
class ZRFileUtil {
  public:
    static int CreateDirectory(const std::string& path);
    static bool ExistDirectory(const std::string& path);
    static bool ExistFile(const std::string& path);
    static int DeleteFile(const std::string& path);

    // Both add a line break to the content.
    static int AppendString(const std::string& file, const std::string& content);
    static int SaveString(const std::string& file, const std::string& content);
    static int LoadString(const std::string& file, std::string& text);
    static int SaveBytes(const std::string& file, const std::string& bytes);
    static std::optional<std::string> LoadBytes(const std::string& file);

    static int SaveEncryptString(const std::string& content, const std::string& path);
    static int LoadEncryptString(const std::string& path, std::string& text);

    // Also for files in the application package; 0 even when that could not be read.
    static int LoadStreamingAssetsString(const std::string& path, std::string& text);
    static std::optional<std::string> LoadStreamingAssetsBytes(const std::string& path);
};

}  // namespace game
