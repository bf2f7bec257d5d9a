/*
 * Reads and writes zip archives through libzip and turns its failures into the engine's errors.
 * ZipReader owns an open archive, and its Extract passes the chunks from Read on to a
 * FileReplacement. ZipWriter only collects entries; MakeBytes and MakeFile open an empty archive,
 * let Fill register the entries, and zip_close then reads the contents and writes the result. Much
 * of the care goes to ownership: libzip takes over a source or an archive only when the call
 * succeeds.
 */
#include "platform/system/zip_archive.h"

#include <zip.h>

#include <cerrno>
#include <utility>

#include "platform/system/error.h"
#include "platform/system/whole_file.h"

namespace engine {
namespace {

constexpr size_t kChunk = 256 * 1024;

// The end record alone. The library writes nothing at all for an archive without entries.
const std::string kEmptyArchive = std::string("PK\5\6") + std::string(18, '\0');

// System errors go out with their errno value, the rest with the library's text. That text may
// belong to the error object, so it is copied into the exception before the caller's ZipError
// ends.
[[noreturn]] void Throw(zip_error_t* error, std::string_view what) {
    if (zip_error_system_type(error) == ZIP_ET_SYS) ThrowSystemError(zip_error_code_system(error), what);
    throw InputOutputError(std::string(what) + ": " + zip_error_strerror(error));
}

// Frees the text that the library may have attached to an error. A copy would free it twice.
struct ZipError {
    zip_error_t value;
    ZipError() { zip_error_init(&value); }
    ~ZipError() { zip_error_fini(&value); }
    ZipError(const ZipError&) = delete;
    ZipError& operator=(const ZipError&) = delete;
};

struct DiscardArchive {
    void operator()(zip_t* archive) const { zip_discard(archive); }
};

// The 0 tells the library not to take over the bytes: it neither copies nor frees them, so they
// have to live as long as the source.
zip_source_t* BufferSource(std::string_view bytes, ZipError& error) {
    zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, &error.value);
    if (!source) Throw(&error.value, "archive in memory");
    return source;
}

}  // namespace

// Any ".." is refused, even inside a name such as "a..b". The explicit length 2 keeps the 0
// character in the set, where a plain literal would end before it.
bool IsSafeRelativePath(std::string_view path) {
    return !path.empty() && path.front() != '/' && path != "." && path.find("..") == std::string_view::npos &&
           path.find_first_of(std::string_view("\\\0", 2)) == std::string_view::npos;
}

// Defined here because the header only declares the type zip. Discarding closes the archive
// without writing.
void ZipReader::Close::operator()(zip* archive) const {
    zip_discard(archive);
}

ZipReader ZipReader::OpenFile(const std::string& path) {
    int code = 0;
    zip_t* archive = zip_open(path.c_str(), ZIP_RDONLY, &code);
    if (archive) return ZipReader(archive);
    // Saved at once, since the calls below may change errno.
    const int system_error = errno;
    ZipError error;
    zip_error_init_with_code(&error.value, code);
    if (zip_error_system_type(&error.value) == ZIP_ET_SYS) ThrowSystemError(system_error, path);
    Throw(&error.value, path);
}

ZipReader ZipReader::OpenBytes(std::string_view bytes) {
    ZipError error;
    zip_source_t* source = BufferSource(bytes, error);
    zip_t* archive = zip_open_from_source(source, ZIP_RDONLY, &error.value);
    if (archive) return ZipReader(archive);
    // The failed open did not take the source, so it is still ours to free.
    zip_source_free(source);
    Throw(&error.value, "archive in memory");
}

size_t ZipReader::Count() const {
    return static_cast<size_t>(zip_get_num_entries(m_archive.get(), 0));
}

// An index outside the archive raises an error, here and so in IsFolder too.
std::string ZipReader::Name(size_t index) const {
    const char* name = zip_get_name(m_archive.get(), index, ZIP_FL_ENC_GUESS);
    if (!name) Throw(zip_get_error(m_archive.get()), "archive entry");
    return name;
}

bool ZipReader::IsFolder(size_t index) const {
    const std::string name = Name(index);
    return !name.empty() && name.back() == '/';
}

std::optional<size_t> ZipReader::Find(const std::string& name) const {
    const zip_int64_t index = zip_name_locate(m_archive.get(), name.c_str(), ZIP_FL_ENC_GUESS);
    if (index < 0) return std::nullopt;
    return static_cast<size_t>(index);
}

// The view given to take points into one buffer that the next round overwrites, so take must use
// or copy it before it returns.
void ZipReader::Read(size_t index, size_t longest, const std::function<void(std::string_view)>& take) const {
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> entry(zip_fopen_index(m_archive.get(), index, 0),
                                                                  zip_fclose);
    if (!entry) Throw(zip_get_error(m_archive.get()), "archive entry");
    const std::unique_ptr<char[]> chunk(new char[kChunk]);
    for (;;) {
        const zip_int64_t count = zip_fread(entry.get(), chunk.get(), kChunk);
        // The checksum is compared when the end of the entry is reached, so a mismatch shows up
        // here after the data was handed out.
        if (count < 0) Throw(zip_file_get_error(entry.get()), "archive entry");
        if (count == 0) return;
        // What remains of the limit counts down: of 300000, a full chunk of 262144 leaves 37856. A
        // chunk beyond that is refused before take sees it.
        if (static_cast<size_t>(count) > longest)
            throw InputOutputError("archive entry " + Name(index) + ": longer than allowed");
        longest -= static_cast<size_t>(count);
        take({chunk.get(), static_cast<size_t>(count)});
    }
}

std::string ZipReader::Read(size_t index, size_t longest) const {
    std::string bytes;
    Read(index, longest, [&bytes](std::string_view chunk) { bytes.append(chunk); });
    return bytes;
}

void ZipReader::Extract(size_t index, const std::string& path) const {
    FileReplacement file(path);
    Read(index, kLongestEntry, [&file](std::string_view chunk) { file.Write(chunk); });
    // Reached only if Read did not throw; otherwise the destructor drops what was written.
    file.Commit();
}

void ZipWriter::AddBytes(std::string name, std::string bytes, time_t time) {
    m_entries.push_back({std::move(name), std::move(bytes), false, time});
}

void ZipWriter::AddFile(std::string name, std::string path, time_t time) {
    m_entries.push_back({std::move(name), std::move(path), true, time});
}

// Only registers the entries. The library keeps pointers to the contents in m_entries and opens
// files later, so the entries must stay unchanged until zip_close has returned.
void ZipWriter::Fill(zip* archive) const {
    for (const Entry& entry : m_entries) {
        zip_source_t* source =
            entry.in_file ? zip_source_file(archive, entry.content.c_str(), 0, -1)
                          : zip_source_buffer(archive, entry.content.data(), entry.content.size(), 0);
        // With the overwrite flag, a later entry of the same name replaces the earlier one.
        const zip_int64_t index =
            source ? zip_file_add(archive, entry.name.c_str(), source, ZIP_FL_ENC_UTF_8 | ZIP_FL_OVERWRITE)
                   : -1;
        if (index < 0) {
            // A source belongs to the archive only once it has been added.
            if (source) zip_source_free(source);
            Throw(zip_get_error(archive), entry.name);
        }
        const auto at = static_cast<zip_uint64_t>(index);
        // Without a time set here the library would choose one itself, and equal content could
        // give different archives.
        const int timed = entry.time == 0 ? zip_file_set_dostime(archive, at, 0, 0, 0)
                                          : zip_file_set_mtime(archive, at, entry.time, 0);
        if (timed != 0 ||
            zip_set_file_compression(archive, at, ZIP_CM_DEFLATE, static_cast<zip_uint32_t>(m_level)) != 0) {
            Throw(zip_get_error(archive), entry.name);
        }
    }
}

std::string ZipWriter::MakeBytes() const {
    if (m_entries.empty()) return kEmptyArchive;
    ZipError error;
    zip_source_t* source = BufferSource({}, error);
    const std::unique_ptr<zip_source_t, void (*)(zip_source_t*)> kept(source, zip_source_free);
    // The open archive takes over one reference and zip_close gives it up. The second one, held by
    // kept, lets the finished bytes be read from the source afterwards.
    zip_source_keep(source);
    std::unique_ptr<zip_t, DiscardArchive> archive(zip_open_from_source(source, ZIP_TRUNCATE, &error.value));
    if (!archive) {
        // Gives back the reference meant for the archive; kept still frees its own.
        zip_source_free(source);
        Throw(&error.value, "archive in memory");
    }
    Fill(archive.get());
    if (zip_close(archive.get()) != 0) Throw(zip_get_error(archive.get()), "archive in memory");
    // A successful zip_close has freed the archive, so the deleter must not run. After a failed
    // one the archive still exists, and the deleter discards it.
    archive.release();
    zip_stat_t facts;
    // The size is known only now that the close has written the archive into the source.
    if (zip_source_stat(source, &facts) != 0 || zip_source_open(source) != 0) {
        Throw(zip_source_error(source), "archive in memory");
    }
    std::string bytes(facts.size, '\0');
    const zip_int64_t count = zip_source_read(source, bytes.data(), bytes.size());
    zip_source_close(source);
    if (count != static_cast<zip_int64_t>(bytes.size()))
        throw InputOutputError("archive in memory: cut short");
    return bytes;
}

void ZipWriter::MakeFile(const std::string& path) const {
    if (m_entries.empty()) return ReplaceWholeFile(path, kEmptyArchive);
    // The library writes beside the file and renames, as FileReplacement does.
    int code = 0;
    std::unique_ptr<zip_t, DiscardArchive> archive(zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code));
    if (!archive) {
        const int system_error = errno;
        ZipError error;
        zip_error_init_with_code(&error.value, code);
        if (zip_error_system_type(&error.value) == ZIP_ET_SYS) ThrowSystemError(system_error, path);
        Throw(&error.value, path);
    }
    // Nothing reaches the path before zip_close: if Fill throws, the archive is discarded and an
    // existing file stays as it was.
    Fill(archive.get());
    if (zip_close(archive.get()) != 0) Throw(zip_get_error(archive.get()), path);
    archive.release();
}

}  // namespace engine
