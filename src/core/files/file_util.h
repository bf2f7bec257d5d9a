#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/system/zip_archive.h"

namespace game {

// Whether a file's content may be trusted. A caller may throw a file away for what it holds, never because it
// could not be read.
enum class FileRead { Done, Missing, Failed };

// The file access of the client's own code. No file error escapes: guarded operations return 0, or -1 after
// telling the message bus (access denied, disk full) and the crash-report queue. Every operation may run on
// any thread. A file that is written anew holds its old content or all of the new one, whatever happens; what
// the calls that save texts have written survives a power cut too. Paths may come from scripts: these
// operations reach what engine::FileReach allows.
// Bytes are std::string, "none" is std::nullopt. Paths beginning "jar:file://" lie inside the application
// package.
class CFileUtil {
  public:
    static int FileAction(const std::function<void()>& action);

    static int CreateDirectory(const std::string& path);
    // Adds a line break to the content.
    static int SaveFile(const std::string& file, std::string_view content);
    static int AppendFile(const std::string& file, std::string_view content);
    static int AppendFileSameLine(const std::string& file, std::string_view content);
    static int DeleteFile(const std::string& file);

    static std::string LoadFile(const std::string& file);
    static std::optional<std::string> LoadFileBytes(const std::string& file);
    static std::optional<std::string> LoadObject(const std::string& path, bool logs_path = true);
    static std::string LoadDecryptString(const std::string& path);
    // LoadDecryptString for callers that must know why a text is empty.
    static FileRead ReadText(const std::string& path, std::string& text);

    static bool SaveDecryptString(std::string_view content, const std::string& path);
    // None deletes the file.
    static bool SaveObject(const std::optional<std::string>& bytes, const std::string& path);
    static bool SaveObject(const void* bytes, size_t count, const std::string& path);

    // The first entry that is a file.
    static std::optional<std::string> UnCompressBytes(std::string_view zip,
                                                      size_t longest = engine::kLongestEntry);
    // The first entry, whatever it is, becomes the destination file.
    static bool UnCompressBytes(std::string_view zip, const std::string& destination);
    static bool UnCompressFile(const std::string& zip_file, const std::string& destination);
    // Extracts every file into the package's folder as "<name before ---> .cdel" and lists the entries'
    // names.
    static bool UnCompressForceZip(const std::string& zip_file, const std::string& package,
                                   std::vector<std::string>& names);
    static bool UnCompressBytesList(std::string_view zip, std::map<std::string, std::string>& files);
    static std::string CompressBytes(std::string_view bytes);
    static std::string CompressBytesList(const std::map<std::string, std::string>& files);
    static void CompressDirectory(const std::string& source, const std::string& zip_file,
                                  const std::string& excluded, bool flat);

    // The scrambles undo themselves. The key of a script comes from its file name; the names of one script in
    // a package, in the application and in a packer ("a%b", "a@b", "A%b---c") give the same key.
    static std::string& EncryptLua(std::string& bytes, std::string_view file_name);
    static void EncryptAssetBundle(std::string& bytes);
    static std::string LoadEncryptString(const std::string& path);
    static std::optional<std::string> LoadEncryptBytes(const std::string& path);
    static std::string& SaveEncryptLua(std::string& content, const std::string& path);

    // The text cipher of the scripts' files. Decrypt raises an error for damaged text.
    static std::string Encrypt(std::string_view bytes);
    static std::string Decrypt(std::string_view text);

    // Shows what happens to a file error: runs a step that raises one.
    static int TestFileAction();

    // For tools. They are not guarded: errors reach the caller.
    static std::string GetSubPath(const std::string& path, const std::string& split);
    static std::string SkipLastSymble(std::string text);
    static void WriteBinary(const std::string& path, std::string_view bytes);
    static void WriteBinary(const std::string& dir, const std::string& file, std::string_view bytes);
    static void WriteByteFile(const std::vector<std::string>& lines, const std::string& dir,
                              const std::string& file);
    static void WriteStringFile(const std::string& dir, const std::string& file, std::string_view text);
    static std::string ReadBinary(const std::string& dir, const std::string& file = {});
    static std::optional<std::string> OReadBinary(const std::string& dir, const std::string& file = {});
    static std::optional<std::string> ReadJarBytes(const std::string& path);
    static void ReadFileInLine(const std::string& file, std::vector<std::string>& labels);
    static bool CopyDirectory(const std::string& source, const std::string& destination,
                              const std::string& excluded_suffix, bool flat);

    // What other parts of the client hand in at start-up.
    struct FromAbove {
        // Broadcasts on the message bus. Always called on the main thread.
        std::function<void(const std::string& key)> broadcast;
        // The place of an asset of a downloaded package.
        std::function<std::string(const std::string& package, const std::string& asset)> asset_full_name;
    };
    static FromAbove& HandedIn();
};

}  // namespace game
