/*
 * Reads and writes zip archives with libzip, from a path or in memory. Opening lists all entries
 * in libzip's order, so a place in m_entries is also the index that Find returns and Read takes.
 * ArchiveWriter only gathers entries until Finish builds the archive and returns its bytes.
 */
#include "platform/engine/archive.h"

#include <zip.h>

#include <algorithm>

#include "platform/engine/error.h"

namespace engine {
namespace {

// Ties the init and fini that libzip needs for an error to a scope. It can't be copied, as both
// copies would release the same data.
class ZipError {
  public:
    ZipError() { zip_error_init(&m_error); }
    ~ZipError() { zip_error_fini(&m_error); }
    ZipError(const ZipError&) = delete;
    ZipError& operator=(const ZipError&) = delete;
    zip_error_t* Get() { return &m_error; }
    [[noreturn]] void Throw(const std::string& what) {
        if (zip_error_system_type(&m_error) == ZIP_ET_SYS)
            ThrowSystemError(zip_error_code_system(&m_error), what);
        throw InputOutputError(what + ": " + zip_error_strerror(&m_error));
    }

  private:
    zip_error_t m_error;
};

zip_t* OpenSource(zip_source_t* source, int flags, const std::string& what, ZipError& error) {
    zip_t* handle = source ? zip_open_from_source(source, flags, error.Get()) : nullptr;
    if (!handle) {
        // A source belongs to the archive only once opening succeeds, so it is freed here on
        // failure. If it is null, its creation has already filled in the error.
        zip_source_free(source);
        error.Throw(what);
    }
    return handle;
}

}  // namespace

Archive::Archive(zip* handle, std::shared_ptr<const std::string> bytes)
    : m_bytes(std::move(bytes)), m_handle(handle, zip_discard) {
    zip_int64_t count = zip_get_num_entries(handle, 0);
    for (zip_int64_t i = 0; i < count; i++) {
        zip_stat_t facts;
        if (zip_stat_index(handle, static_cast<zip_uint64_t>(i), 0, &facts) != 0)
            throw InputOutputError(std::string("archive: ") + zip_strerror(handle));
        m_entries.push_back({facts.name, facts.size});
    }
}

Archive Archive::Open(const std::string& path) {
    ZipError error;
    return {OpenSource(zip_source_file_create(path.c_str(), 0, -1, error.Get()), ZIP_RDONLY, path, error),
            nullptr};
}

Archive Archive::FromBytes(std::string bytes) {
    // libzip reads from this buffer without copying it, so the string is handed to the Archive to
    // keep along with the handle.
    auto kept = std::make_shared<const std::string>(std::move(bytes));
    ZipError error;
    zip_source_t* source = zip_source_buffer_create(kept->data(), kept->size(), 0, error.Get());
    return {OpenSource(source, ZIP_RDONLY, "archive", error), kept};
}

// Of several entries with the same name, the first is found.
std::optional<size_t> Archive::Find(std::string_view name) const {
    auto found = std::ranges::find(m_entries, name, &Entry::name);
    if (found == m_entries.end()) return std::nullopt;
    return static_cast<size_t>(found - m_entries.begin());
}

std::string Archive::Read(size_t index) const {
    std::string bytes;
    // The size comes from outside: trust it for ordinary entries only.
    bytes.reserve(std::min<uint64_t>(m_entries.at(index).size, 64 << 20));
    Read(index, [&](std::string_view part) { bytes += part; });
    return bytes;
}

void Archive::Read(size_t index, const std::function<void(std::string_view)>& sink) const {
    const std::string& name = m_entries.at(index).name;
    std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(m_handle.get(), index, 0),
                                                           zip_fclose);
    if (!file) throw InputOutputError(name + ": " + zip_strerror(m_handle.get()));
    // An entry of 100 bytes gets a buffer of 100, a large one 256 KiB. It is never empty, since a
    // read of 0 bytes would look like the end.
    std::vector<char> buffer(std::clamp<uint64_t>(m_entries[index].size, 1, 256 << 10));
    while (true) {
        zip_int64_t count = zip_fread(file.get(), buffer.data(), buffer.size());
        if (count < 0) throw InputOutputError(name + ": " + zip_file_strerror(file.get()));
        if (count == 0) return;
        // The buffer is used again for the next part, so the sink must copy what it wants to keep.
        sink({buffer.data(), static_cast<size_t>(count)});
    }
}

ArchiveWriter::ArchiveWriter(int level) : m_level(level) {}

void ArchiveWriter::Add(const std::string& name, std::string bytes) {
    m_entries.emplace_back(name, std::move(bytes));
}

std::string ArchiveWriter::Finish() {
    ZipError error;
    zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, error.Get());
    zip_t* handle = OpenSource(target, ZIP_TRUNCATE, "archive", error);
    // zip_close gives up the archive's hold on the source; this additional one keeps it alive for
    // reading the result back.
    zip_source_keep(target);
    std::unique_ptr<zip_source_t, void (*)(zip_source_t*)> kept(target, zip_source_free);
    std::unique_ptr<zip_t, void (*)(zip_t*)> guard(handle, zip_discard);

    for (const auto& [name, bytes] : m_entries) {
        // The bytes aren't copied and are read only in zip_close, so m_entries must stay unchanged
        // until then.
        zip_source_t* source = zip_source_buffer(handle, bytes.data(), bytes.size(), 0);
        zip_int64_t index = source ? zip_file_add(handle, name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
        if (index < 0) {
            zip_source_free(source);
            throw InputOutputError(name + ": " + zip_strerror(handle));
        }
        auto entry = static_cast<zip_uint64_t>(index);
        zip_set_file_compression(handle, entry, ZIP_CM_DEFLATE, static_cast<zip_uint32_t>(m_level));
        // A fixed date keeps the clock out of the archive's bytes. The month is shifted by 5 bits
        // above the day, and year 0 is 1980.
        zip_file_set_dostime(handle, entry, 0, (1 << 5) | 1, 0);  // 1 January 1980
    }
    // A failed close leaves the handle open for the guard to discard. After success it is gone, so
    // the guard must let go of it.
    if (zip_close(handle) != 0) throw InputOutputError(std::string("archive: ") + zip_strerror(handle));
    (void)guard.release();
    // Reached only after success: if Finish throws earlier, the entries are still there.
    m_entries.clear();

    zip_stat_t facts;
    if (zip_source_stat(target, &facts) != 0 || zip_source_open(target) != 0)
        throw InputOutputError("archive: cannot read back");
    std::string bytes(facts.size, '\0');
    zip_int64_t count = zip_source_read(target, bytes.data(), bytes.size());
    zip_source_close(target);
    if (count != static_cast<zip_int64_t>(bytes.size())) throw InputOutputError("archive: cannot read back");
    return bytes;
}

}  // namespace engine
