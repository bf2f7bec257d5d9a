/*
 * Ciphers bytes and packs or unpacks gzip and ZIP data for scripts. UnzipFirst, Gunzip and
 * Compress do the work and throw on failure; Try turns that into a report to OnLogTrack and a
 * false result. Where a source can be a path or the data itself, IsPath decides, and ReadReachable
 * checks the path before reading it. Compress and GzipReadBytes let their failures out as
 * exceptions.
 */
#include "net/coder.h"

#include <zlib.h>

#include <algorithm>
#include <climits>
#include <memory>
#include <string_view>

#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "net/rc4.h"
#include "platform/system/error.h"
#include "platform/system/file_reach.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"

namespace game {
namespace {

constexpr std::string_view kZipMark = "PK\3\4";
constexpr std::string_view kGzipMark = "\x1F\x8B";
// MAX_WBITS is 15; adding 16 makes zlib read and write the gzip header and trailer instead of its
// own format.
constexpr int kGzipWindow = MAX_WBITS + 16;
constexpr size_t kChunk = 64 << 10;

constexpr const char* kZipReadFailed = "[CFileUtil.DecompressBytesByZipInternal]Decompress Error";
constexpr const char* kGzipWriteFailed = "[Coder.GzipWrite]Compress bytes error";
constexpr const char* kGzipReadFailed = "[Coder.GzipRead]Decompress by bytes error";
constexpr const char* kGzipFileFailed = "[Coder.GzipRead]Decompress by filePath error";

void Require(bool holds, const char* what) {
    if (!holds) throw engine::InputOutputError(what);
}

std::string ReadReachable(const std::string& path) {
    engine::FileReach::CheckRead(path);
    return engine::ReadWholeFile(path);
}

// Scripts have one kind of text for both. No path begins like these formats or holds a 0 character.
bool IsPath(std::string_view source, std::string_view mark) {
    // An empty source is taken as data and then fails as such, instead of being opened as a file.
    // PATH_MAX counts the closing null, hence the strict comparison.
    return !source.empty() && source.size() < PATH_MAX && !source.starts_with(mark) &&
           source.find('\0') == std::string_view::npos;
}

template <class Work>
bool Try(const char* context, std::optional<std::string>& output, Work work) {
    // Cleared first, so a failed call can't hand back what the caller's variable held before.
    output.reset();
    try {
        output = work();
        return true;
    } catch (const std::exception& error) {
        Coder::OnLogTrack(error.what(), context);
        return false;
    }
}

std::string UnzipFirst(const std::string& archive) {
    // The entry's own header must tell the size, which archives written as a stream leave out.
    constexpr size_t kFlags = 6;
    constexpr size_t kSize = 22;
    constexpr size_t kHeader = 30;
    Require(archive.starts_with(kZipMark) && archive.size() >= kHeader, "not an archive");
    const bool size_follows = archive[kFlags] & 8;
    // Flag byte 8 with four zero bytes as the size is refused; flag byte 0 with the same size is a
    // plain empty entry and passes.
    Require(!size_follows || archive.substr(kSize, 4) != std::string(4, '\0'), "entry of unknown size");
    return engine::ZipReader::OpenBytes(archive).Read(0, Coder::kMaxContent);
}

std::string Gunzip(std::string_view bytes) {
    z_stream state = {};
    // zlib counts input in an unsigned int, so longer input is refused before the state is set up
    // and needs no inflateEnd.
    Require(bytes.size() <= UINT_MAX && inflateInit2(&state, kGzipWindow) == Z_OK, "cannot decompress");
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&state, inflateEnd);
    state.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    state.avail_in = static_cast<uInt>(bytes.size());
    std::string content;
    size_t filled = 0;
    for (;;) {
        // Grows to 64 KiB, 128 KiB, 256 KiB and so on, until the check below refuses more than 256
        // MiB of content.
        if (filled == content.size()) content.resize(std::max(kChunk, filled * 2));
        state.next_out = reinterpret_cast<Bytef*>(content.data()) + filled;
        state.avail_out = static_cast<uInt>(content.size() - filled);
        const int result = inflate(&state, Z_NO_FLUSH);
        filled = content.size() - state.avail_out;
        Require(filled <= Coder::kMaxContent, "content too large");
        // Cut-off input ends here too: with nothing left to read, inflate makes no progress and
        // returns Z_BUF_ERROR, so the loop can't spin.
        Require(result == Z_OK || result == Z_STREAM_END, "damaged gzip data");
        if (result == Z_OK) continue;
        // Files that were appended to each other read as one.
        const std::string_view rest = bytes.substr(bytes.size() - state.avail_in);
        if (!rest.starts_with(kGzipMark)) break;
        // Leaves the input position and filled alone, so the next member's content is appended to
        // what is there.
        inflateReset(&state);
    }
    content.resize(filled);
    return content;
}

}  // namespace

std::string Coder::SetBytes(std::string bytes) {
    // A new RC4 each time starts the key stream from its beginning, which is what makes a second
    // pass undo the first.
    return RC4(Const::Setting(setting::kScriptCipherKey)).EncryptByte(std::move(bytes));
}

bool Coder::ZipRead(const std::string& source, std::optional<std::string>& output) {
    return Try(kZipReadFailed, output,
               [&] { return UnzipFirst(IsPath(source, kZipMark) ? ReadReachable(source) : source); });
}

std::string Coder::Compress(const std::string& bytes) {
    z_stream state = {};
    Require(bytes.size() <= UINT_MAX && deflateInit2(&state, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzipWindow,
                                                     MAX_MEM_LEVEL, Z_DEFAULT_STRATEGY) == Z_OK,
            "cannot compress");
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&state, deflateEnd);
    // deflateBound covers the worst case, so one call with Z_FINISH has room for the whole stream.
    std::string stream(deflateBound(&state, bytes.size()), '\0');
    state.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    state.avail_in = static_cast<uInt>(bytes.size());
    state.next_out = reinterpret_cast<Bytef*>(stream.data());
    state.avail_out = static_cast<uInt>(stream.size());
    Require(deflate(&state, Z_FINISH) == Z_STREAM_END, "cannot compress");
    stream.resize(stream.size() - state.avail_out);
    return stream;
}

bool Coder::GzipWrite(const std::string& bytes, const std::string& path) {
    std::optional<std::string> none;
    return Try(kGzipWriteFailed, none, [&] {
        engine::FileReach::CheckWrite(path);
        // Compress finishes before the file is touched, so a failure there leaves the old file as
        // it was.
        engine::ReplaceWholeFile(path, Compress(bytes));
        return std::string();
    });
}

bool Coder::GzipWriteBytes(const std::string& bytes, std::optional<std::string>& output) {
    return Try(kGzipWriteFailed, output, [&] { return Compress(bytes); });
}

bool Coder::GzipRead(const std::string& source, std::optional<std::string>& output) {
    if (IsPath(source, kGzipMark))
        return Try(kGzipFileFailed, output, [&] { return Gunzip(ReadReachable(source)); });
    return Try(kGzipReadFailed, output, [&] { return Gunzip(source); });
}

std::string Coder::GzipReadBytes(const std::string& bytes) {
    std::optional<std::string> content;
    // The cause goes to OnLogTrack; the caller gets just the general message. A path is not opened
    // here but unpacked as data, which fails.
    if (!Try(kGzipReadFailed, content, [&] { return Gunzip(bytes); }))
        throw engine::InputOutputError(kGzipReadFailed);
    return std::move(*content);
}

}  // namespace game
