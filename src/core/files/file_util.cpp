/*
 * Reads, writes, packs and scrambles the client's files. Most operations on single files run
 * inside FileAction, which turns exceptions into -1, tells the message bus of denied access or a
 * full disk, and passes the error to ReportCaught; archive work goes through ArchiveAction, which
 * only reports. Paths inside the application package are read by web requests, other paths by the
 * engine's file calls after a FileReach check. The script functions combine these layers: loading
 * undoes in reverse order what saving did. HandedIn must be filled before messages can go out or
 * downloaded packages can be unpacked.
 */
#include "core/files/file_util.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <system_error>
#include <utility>

#include "core/files/text_cipher.h"
#include "core/logs/bugly_report_manager.h"
#include "core/logs/debuger.h"
#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "platform/script/script_state.h"
#include "platform/system/dispatcher.h"
#include "platform/system/error.h"
#include "platform/system/file_reach.h"
#include "platform/system/guard.h"
#include "platform/system/package_path.h"
#include "platform/system/read_number.h"
#include "platform/system/web_request.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"

namespace game {
namespace {

namespace fs = std::filesystem;

constexpr int kPackageAttempts = 3;
constexpr std::string_view kSuffixMark = "---";

// Anything but "there is no such file" counts as present, so that a failure to look is reported as a failure.
bool IsMissing(const std::string& path) {
    struct stat facts;
    // ENOTDIR means that a parent in the path is itself a file, so nothing can exist below it.
    return stat(path.c_str(), &facts) != 0 && (errno == ENOENT || errno == ENOTDIR);
}

std::string_view FileName(std::string_view path) {
    // Without a separator the search gives npos, and npos + 1 wraps to 0, so the whole path is the
    // name.
    return path.substr(path.find_last_of("/\\") + 1);
}

// One web request for a file of the application package.
bool RequestPackageFile(const std::string& path, std::string& bytes) {
    // The check runs inside FileAction so that a refusal is told and reported like other file
    // errors, while a failed request is only logged.
    if (CFileUtil::FileAction([&] { engine::FileReach::CheckRead(path); }) != 0) return false;
    const engine::WebRequest request(path);
    request.Wait();
    if (const auto error = request.Error()) {
        Debuger::LogError("[WWW Error]read streaming file error!  " + *error);
        return false;
    }
    bytes = request.Bytes();
    Debuger::LogError("[FILE Content]" + std::to_string(bytes.size()));
    return true;
}

void ReportCaught(const std::exception& error) {
    if (Const::THROW_CATCHED_EXCEPTION) BuglyReportManager::AddException(error);
}

// The bus serves the main thread only. A listener's exception is logged, and what fails while one is told
// isn't told again: a listener may write files, too.
void TellSystem(const char* key) {
    const auto tell = [key] {
        static bool s_telling = false;
        const auto& broadcast = CFileUtil::HandedIn().broadcast;
        // A nested call finds the flag set and leaves it so; only the outer call resets it. The
        // flag has no lock, which is enough because tell runs on the main thread alone.
        if (!broadcast || std::exchange(s_telling, true)) return;
        engine::Guarded("CFileUtil.broadcast", [&] { broadcast(key); });
        s_telling = false;
    };
    if (engine::Dispatcher::OnMainThread()) return tell();
    // The posted work keeps the pointer, not a copy of the text, so key must outlive this call.
    // The callers here pass string literals.
    engine::Dispatcher::Post(tell);
}

// Tells the bus of the two failures that the player can do something about.
void TellFailure(const std::exception& error) {
    if (dynamic_cast<const engine::AccessDeniedError*>(&error)) {
        // The script warning is given on the main thread only; the bus message goes out from any
        // thread, through Dispatcher::Post if need be.
        if (engine::Dispatcher::OnMainThread())
            engine::ScriptState::Warn(std::string(error.what()) +
                                      "; the folder for files is ZRUtil.GetPersistentDataPath()");
        TellSystem("system:file_unauthorized_error");
    } else if (dynamic_cast<const engine::DiskFullError*>(&error))
        TellSystem("system:action_disk_full");
}

// Does something with an archive: false, and a crash report, when it fails.
template <typename Work>
bool ArchiveAction(Work work) {
    try {
        return work();
    } catch (const std::exception& error) {
        ReportCaught(error);
        return false;
    }
}

std::vector<fs::path> FilesBelow(const std::string& folder) {
    std::vector<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file()) files.push_back(entry.path());
    }
    // Directory iteration has no defined order. Sorting gives archives and copies the same order
    // on every run.
    std::sort(files.begin(), files.end());
    return files;
}

// XOR with the same key twice restores the bytes, so one function serves both directions. The
// count must not exceed the size of bytes.
void Scramble(std::string& bytes, size_t count, uint8_t key) {
    for (size_t i = 0; i < count; ++i)
        bytes[i] = static_cast<char>(bytes[i] ^ key);
}

// Hashes the build's key and then the file name up to the first "---", with capitals made small
// and '@' read as '%', so "A@b---c" counts as "a%b". The sum wraps at 32 bits. The last step maps
// it to 1..255, since a key of 0 would leave the bytes unscrambled: from a running value of 0,
// "ab" gives 97 * 31 + 98 = 3105, and 3105 % 255 + 1 = 46. Changing any step makes existing
// scrambled scripts unreadable.
uint8_t ScriptKey(std::string_view file_name) {
    // Read once and never freed: later changes of the setting have no effect, and threads still
    // running at exit can use it.
    static const auto* s_build_key = new std::string(setting::kScriptScramble.Value());
    uint32_t key = 0;
    const auto add = [&key](char letter) { key = key * 31 + static_cast<uint8_t>(letter); };
    for (char letter : *s_build_key)
        add(letter);
    for (char letter : file_name.substr(0, file_name.find(kSuffixMark))) {
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
        add(letter == '@' ? '%' : letter);
    }
    return static_cast<uint8_t>(key % 255 + 1);
}

}  // namespace

CFileUtil::FromAbove& CFileUtil::HandedIn() {
    // The object is shared without a lock, so it has to be filled before other threads read it. An
    // empty broadcast is skipped; an empty asset_full_name makes UnCompressForceZip fail.
    static auto* s_handed_in = new FromAbove;
    return *s_handed_in;
}

// Catches what derives from std::exception; anything else thrown by the action passes through.
int CFileUtil::FileAction(const std::function<void()>& action) {
    try {
        action();
        return 0;
    } catch (const std::exception& error) {
        TellFailure(error);
        ReportCaught(error);
        return -1;
    }
}

int CFileUtil::TestFileAction() {
    return FileAction([] { engine::ThrowSystemError(EIO, "a file error as a test"); });
}

int CFileUtil::CreateDirectory(const std::string& path) {
    return FileAction([&path] {
        engine::FileReach::CheckWrite(path);
        std::error_code error;
        // A folder that already exists sets no error, so creating it again succeeds.
        fs::create_directories(path, error);
        if (error) engine::ThrowSystemError(error.value(), path);
    });
}

int CFileUtil::SaveFile(const std::string& file, std::string_view content) {
    return FileAction([&] {
        engine::FileReach::CheckWrite(file);
        engine::FileReplacement replacement(file);
        replacement.Write(content);
        replacement.Write("\n");
        // Until the commit the old file stays in place, so an exception in either write leaves it
        // as it was.
        replacement.Commit(engine::Survives::PowerCut);
    });
}

int CFileUtil::AppendFile(const std::string& file, std::string_view content) {
    // The line break is joined to the content first, so both go out in a single append.
    return AppendFileSameLine(file, std::string(content) + "\n");
}

int CFileUtil::AppendFileSameLine(const std::string& file, std::string_view content) {
    return FileAction([&] {
        engine::FileReach::CheckWrite(file);
        engine::AppendToFile(file, content);
    });
}

int CFileUtil::DeleteFile(const std::string& file) {
    return FileAction([&file] {
        engine::FileReach::CheckWrite(file);
        // A folder is no file that could be deleted.
        if (unlink(file.c_str()) != 0 && errno != ENOENT && errno != ENOTDIR && errno != EISDIR)
            engine::ThrowSystemError(errno, file);
    });
}

// Text is cleared first and filled only by a successful read, so it is empty for Missing and
// Failed. An empty text with Done means that the file itself holds none.
FileRead CFileUtil::ReadText(const std::string& path, std::string& text) {
    text.clear();
    if (engine::IsPackagePath(path)) {
        // Only the installer writes there, so a failed request is all that can be known.
        return RequestPackageFile(path, text) ? FileRead::Done : FileRead::Failed;
    }
    // Looked up before the reach check, so an absent file is Missing without any report, wherever
    // the path leads.
    if (IsMissing(path)) return FileRead::Missing;
    const auto read = [&] {
        engine::FileReach::CheckRead(path);
        text = engine::ReadTextFile(path);
    };
    return FileAction(read) == 0 ? FileRead::Done : FileRead::Failed;
}

std::string CFileUtil::LoadFile(const std::string& file) {
    std::string text;
    // Package paths give an empty text here; LoadDecryptString reads them as well.
    if (!engine::IsPackagePath(file)) ReadText(file, text);
    return text;
}

std::optional<std::string> CFileUtil::LoadFileBytes(const std::string& file) {
    std::optional<std::string> bytes;
    // An absent file gives none silently. A failed read also gives none, but has been reported.
    if (IsMissing(file)) return bytes;
    FileAction([&] {
        engine::FileReach::CheckRead(file);
        bytes = engine::ReadWholeFile(file);
    });
    return bytes;
}

std::optional<std::string> CFileUtil::LoadObject(const std::string& path, bool logs_path) {
    if (!engine::IsPackagePath(path)) return LoadFileBytes(path);
    std::optional<std::string> result;
    // An empty answer is tried again like a failed one. A package file that really is empty
    // therefore costs three requests and comes back as an empty string, not as none.
    for (int attempt = 0; attempt < kPackageAttempts && (!result || result->empty()); ++attempt) {
        if (logs_path) Debuger::Log("[FILE Path]" + path);
        std::string bytes;
        if (RequestPackageFile(path, bytes)) result = std::move(bytes);
    }
    return result;
}

// No deciphering takes place: the text is returned as ReadText delivers it.
std::string CFileUtil::LoadDecryptString(const std::string& path) {
    std::string text;
    ReadText(path, text);
    return text;
}

bool CFileUtil::SaveDecryptString(std::string_view content, const std::string& path) {
    return SaveFile(path, content) == 0;
}

bool CFileUtil::SaveObject(const std::optional<std::string>& bytes, const std::string& path) {
    if (bytes) return SaveObject(bytes->data(), bytes->size(), path);
    DeleteFile(path);
    return true;
}

// Writes the bytes exactly as given, without the line break that SaveFile adds. It handles errors
// itself instead of using FileAction: the bus is told, but no crash report is made.
bool CFileUtil::SaveObject(const void* bytes, size_t count, const std::string& path) {
    try {
        engine::FileReach::CheckWrite(path);
        engine::ReplaceWholeFile(path, {static_cast<const char*>(bytes), count});
        return true;
    } catch (const engine::Error& error) {
        // Access and input/output errors stay out of the log. This handler must come before the
        // one for std::exception, which would otherwise take engine errors too.
        TellFailure(error);
        if (error.Kind() != engine::ErrorKind::AccessDenied &&
            error.Kind() != engine::ErrorKind::InputOutput) {
            Debuger::LogError(std::string("SAVE_FILE_FAIL:[") + error.what() + "], path:" + path);
        }
    } catch (const std::exception& error) {
        Debuger::LogError(std::string("SAVE_FILE_FAIL:[") + error.what() + "], path:" + path);
    }
    return false;
}

std::optional<std::string> CFileUtil::UnCompressBytes(std::string_view zip, size_t longest) {
    std::optional<std::string> content;
    ArchiveAction([&] {
        const engine::ZipReader archive = engine::ZipReader::OpenBytes(zip);
        size_t index = 0;
        // Folder entries may come first in an archive. One that holds nothing but folders gives
        // none without a report.
        while (index < archive.Count() && archive.IsFolder(index))
            ++index;
        if (index < archive.Count()) content = archive.Read(index, longest);
        return true;
    });
    return content;
}

bool CFileUtil::UnCompressBytes(std::string_view zip, const std::string& destination) {
    return ArchiveAction([&] {
        engine::ZipReader::OpenBytes(zip).Extract(0, destination);
        return true;
    });
}

bool CFileUtil::UnCompressFile(const std::string& zip_file, const std::string& destination) {
    return ArchiveAction([&] {
        engine::ZipReader::OpenFile(zip_file).Extract(0, destination);
        return true;
    });
}

// Names receives the file names before they are cut. When an entry is refused, the names listed
// and the files extracted before it remain.
bool CFileUtil::UnCompressForceZip(const std::string& zip_file, const std::string& package,
                                   std::vector<std::string>& names) {
    names.clear();
    return ArchiveAction([&] {
        const engine::ZipReader archive = engine::ZipReader::OpenFile(zip_file);
        for (size_t index = 0; index < archive.Count(); ++index) {
            if (archive.IsFolder(index)) continue;
            const std::string entry = archive.Name(index);
            if (!engine::IsSafeRelativePath(entry))
                throw engine::InputOutputError("refused archive entry: " + entry);
            const std::string name(FileName(entry));
            names.push_back(name);
            size_t start = 0;
            while (name.compare(start, kSuffixMark.size(), kSuffixMark) == 0)
                start += kSuffixMark.size();
            // Leading marks are skipped, then the name is cut at the next one: for "---a%b---c"
            // start is 3 and the mark is found at 6, which leaves "a%b" and the file "a%b.cdel".
            // Without a further mark the rest of the name is kept whole.
            const std::string asset = name.substr(start, name.find(kSuffixMark, start) - start);
            // Cutting makes a new name, which needs its own check: "..---x" turns into "..".
            if (!engine::IsSafeRelativePath(asset))
                throw engine::InputOutputError("refused archive entry: " + entry);
            archive.Extract(index, HandedIn().asset_full_name(package, asset + ".cdel"));
        }
        return true;
    });
}

bool CFileUtil::UnCompressBytesList(std::string_view zip, std::map<std::string, std::string>& files) {
    files.clear();
    return ArchiveAction([&] {
        const engine::ZipReader archive = engine::ZipReader::OpenBytes(zip);
        // One allowance for the whole archive, not for each entry: with room for 100 bytes, a
        // first file of 30 leaves 70 for the next. This bounds the memory that many entries can
        // take together.
        size_t room = engine::kLongestEntry;
        for (size_t index = 0; index < archive.Count(); ++index) {
            if (archive.IsFolder(index)) continue;
            std::string name = archive.Name(index);
            if (!engine::IsSafeRelativePath(name))
                throw engine::InputOutputError("refused archive entry: " + name);
            // The read is evaluated before the map is touched, so a failing entry leaves no empty
            // item behind. Of two entries with one name the later wins, though both use up room.
            std::string& bytes = files[std::move(name)] = archive.Read(index, room);
            room -= bytes.size();
        }
        return true;
    });
}

std::string CFileUtil::CompressBytes(std::string_view bytes) {
    return CompressBytesList({{"main.bytes", std::string(bytes)}});
}

std::string CFileUtil::CompressBytesList(const std::map<std::string, std::string>& files) {
    engine::ZipWriter archive(9);
    for (const auto& [name, bytes] : files)
        archive.AddBytes(name, bytes);
    return archive.MakeBytes();
}

void CFileUtil::CompressDirectory(const std::string& source, const std::string& zip_file,
                                  const std::string& excluded, bool flat) {
    engine::ZipWriter archive(6);
    for (const fs::path& file : FilesBelow(source)) {
        // The text is looked for in the whole path, including the part that source contributes,
        // not just in the file's name.
        if (!excluded.empty() && file.string().find(excluded) != std::string::npos) continue;
        // With source "src", the file "src/a/b.lua" is stored as "a/b.lua", or as "b.lua" when
        // flat. Flat archives can thus hold several entries of one name.
        archive.AddFile(flat ? file.filename().string() : file.lexically_relative(source).string(),
                        file.string(), time(nullptr));
    }
    archive.MakeFile(zip_file);
}

std::string& CFileUtil::EncryptLua(std::string& bytes, std::string_view file_name) {
    Scramble(bytes, bytes.size(), ScriptKey(file_name));
    return bytes;
}

void CFileUtil::EncryptAssetBundle(std::string& bytes) {
    // Read once. A setting that doesn't start with a number gives 0, which leaves bundles
    // unchanged; of larger numbers only the low eight bits count, so 300 acts as 44.
    static const int s_build_key =
        engine::ReadLeadingNumber<int>(setting::kBundleScramble.Value()).value_or(0);
    // Only the first 50 bytes are changed, or all of a shorter bundle.
    Scramble(bytes, std::min<size_t>(bytes.size(), 50), static_cast<uint8_t>(s_build_key));
}

// For scripts that are scrambled but not zipped. The file must still have the name it was
// scrambled under, since the key comes from it.
std::string CFileUtil::LoadEncryptString(const std::string& path) {
    std::optional<std::string> bytes = LoadObject(path);
    return bytes ? std::move(EncryptLua(*bytes, FileName(path))) : std::string();
}

std::optional<std::string> CFileUtil::LoadEncryptBytes(const std::string& path) {
    std::optional<std::string> bytes = LoadObject(path);
    // Unzips before unscrambling, because SaveEncryptLua scrambles before it zips. A damaged
    // archive gives none.
    if (bytes) bytes = UnCompressBytes(*bytes, engine::kLongestText);
    if (bytes) EncryptLua(*bytes, FileName(path));
    return bytes;
}

// The caller's string is scrambled in place and stays so after the call. The result of saving
// isn't passed on.
std::string& CFileUtil::SaveEncryptLua(std::string& content, const std::string& path) {
    EncryptLua(content, FileName(path));
    SaveObject(CompressBytes(content), path);
    return content;
}

std::string CFileUtil::Encrypt(std::string_view bytes) {
    return EncipherText(bytes, setting::kTextFileKey.Value());
}

std::string CFileUtil::Decrypt(std::string_view text) {
    return DecipherText(text, setting::kTextFileKey.Value());
}

// Cuts after the last occurrence: "a/b/c" with "/" gives "c". A path without the separator comes
// back whole.
std::string CFileUtil::GetSubPath(const std::string& path, const std::string& split) {
    const size_t at = path.rfind(split);
    return at == std::string::npos ? path : path.substr(at + split.size());
}

// Removes everything after the last ASCII letter: "icon_12" becomes "icon", and "123" becomes
// empty.
std::string CFileUtil::SkipLastSymble(std::string text) {
    const auto is_letter = [](char letter) {
        return (letter >= 'A' && letter <= 'Z') || (letter >= 'a' && letter <= 'z');
    };
    while (!text.empty() && !is_letter(text.back()))
        text.pop_back();
    return text;
}

void CFileUtil::WriteBinary(const std::string& path, std::string_view bytes) {
    engine::ReplaceWholeFile(path, bytes);
}

void CFileUtil::WriteBinary(const std::string& dir, const std::string& file, std::string_view bytes) {
    engine::ReplaceWholeFile(dir + "/" + file, bytes);
}

void CFileUtil::WriteByteFile(const std::vector<std::string>& lines, const std::string& dir,
                              const std::string& file) {
    engine::FileReplacement replacement(dir + "/" + file);
    for (const std::string& line : lines) {
        replacement.Write(line);
        replacement.Write("\n");
    }
    replacement.Commit();
}

void CFileUtil::WriteStringFile(const std::string& dir, const std::string& file, std::string_view text) {
    // An empty text leaves an existing file as it is instead of emptying it.
    if (!text.empty()) engine::ReplaceWholeFile(dir + "/" + file, text);
}

std::string CFileUtil::ReadBinary(const std::string& dir, const std::string& file) {
    return engine::ReadWholeFile(file.empty() ? dir : dir + "/" + file);
}

std::optional<std::string> CFileUtil::OReadBinary(const std::string& dir, const std::string& file) {
    // The two ways fail differently: a package path gives none, any other path raises the error of
    // ReadBinary.
    return dir.compare(0, 4, "jar:") == 0 ? ReadJarBytes(file.empty() ? dir : dir + "/" + file)
                                          : ReadBinary(dir, file);
}

std::optional<std::string> CFileUtil::ReadJarBytes(const std::string& path) {
    std::optional<std::string> result;
    if (path.compare(0, 4, "jar:") != 0) return result;
    for (int attempt = 0; attempt < kPackageAttempts && (!result || result->empty()); ++attempt) {
        const engine::WebRequest request(path);
        // Waits without an overall limit and logs the progress every 100 milliseconds until the
        // request ends.
        while (!request.WaitFor(std::chrono::milliseconds(100))) {
            Debuger::LogError("[Jar File Reading!]False[p]" + std::to_string(request.Progress()));
        }
        if (const auto error = request.Error()) {
            Debuger::LogError("[Read Jar Content Error]" + *error);
        } else {
            result = request.Bytes();
        }
    }
    return result;
}

// Adds to what labels already holds, and lines found there count as repeats. A file with "a", "b",
// "a", "a" adds "a" and "b" and logs "a" once.
void CFileUtil::ReadFileInLine(const std::string& file, std::vector<std::string>& labels) {
    if (IsMissing(file)) return Debuger::Log("does not exist:" + file);
    const std::string text = engine::ReadTextFile(file);
    std::vector<std::string> repeated;
    for (size_t start = 0; start < text.size();) {
        // A last line without a line break ends at the end of the text.
        const size_t end = std::min(text.find('\n', start), text.size());
        std::string line = text.substr(start, end - start);
        start = end + 1;
        if (!line.empty() && line.back() == '\r') line.pop_back();
        if (line.empty()) continue;
        const auto has = [&line](const std::vector<std::string>& lines) {
            return std::find(lines.begin(), lines.end(), line) != lines.end();
        };
        if (!has(labels)) {
            labels.push_back(line);
        } else if (!has(repeated)) {
            Debuger::Log("[]:" + line);
            repeated.push_back(line);
        }
    }
}

bool CFileUtil::CopyDirectory(const std::string& source, const std::string& destination,
                              const std::string& excluded_suffix, bool flat) {
    // The destination must exist beforehand; only folders below it are created.
    if (!fs::is_directory(destination)) return false;
    const auto is_excluded = [&excluded_suffix](const std::string& name) {
        return !excluded_suffix.empty() && name.size() >= excluded_suffix.size() &&
               name.compare(name.size() - excluded_suffix.size(), std::string::npos, excluded_suffix) == 0;
    };
    try {
        for (const fs::path& file : FilesBelow(source)) {
            if (is_excluded(file.filename().string())) continue;
            const fs::path target =
                fs::path(destination) / (flat ? file.filename() : file.lexically_relative(source));
            fs::create_directories(target.parent_path());
            // With flat, files of the same name share one target, and the one later in path order
            // remains. Files copied before a failure stay.
            engine::ReplaceWholeFile(target.string(), engine::ReadWholeFile(file.string()));
        }
        return true;
    } catch (const std::exception& error) {
        ReportCaught(error);
        return false;
    }
}

}  // namespace game
