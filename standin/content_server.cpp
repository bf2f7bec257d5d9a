/*
 * Keeps published packages in memory and answers requests for their files from there, or else from
 * a folder on disk. Publishing and answering may run on different threads and share the maps and
 * the time under m_mutex; the folder's name needs no lock, since it stays as constructed.
 */
#include "standin/content_server.h"

#include <filesystem>

namespace standin {

ContentServer::ContentServer(ContentOptions options)
    : m_folder(options.folder),
      m_http({options.port, options.second_port, options.authority},
             [this](const HttpRequest& request) { return Serve(request); }) {}

// Reads m_time without locking, so callers hold m_mutex. The first Publish makes it 1'700'000'001,
// hence version 1.0.1.
packer::Edition ContentServer::Edition() const {
    return {.url = m_http.Url(0),
            .backup_url = m_http.Url(1),
            .version = "1.0." + std::to_string(m_time % 100'000),
            .time = m_time};
}

void ContentServer::Publish(const std::string& package, const std::vector<ContentFile>& files) {
    std::lock_guard lock(m_mutex);
    ++m_time;
    packer::Package made(package, files, Edition());
    for (auto& [name, bytes] : made.files)
        m_files["/" + package + "/" + name] = std::move(bytes);
    m_packages[package] = made.entry;
}

std::string ContentServer::MetaTable(bool reload) const {
    std::lock_guard lock(m_mutex);
    return packer::MetaTable(m_packages, Edition(), reload).dump();
}

HttpReply ContentServer::Serve(const HttpRequest& request) const {
    HttpReply reply;
    {
        std::lock_guard lock(m_mutex);
        if (auto file = m_files.find(request.path); file != m_files.end()) {
            reply.body = file->second;
            return reply;
        }
    }
    // A file in the folder may carry the time stamp of its address or not.
    std::string path = request.path;
    if (!m_folder.empty() && path.find("..") == std::string::npos) {
        // A path "/p/a.12" is tried as it is, then as "/p/a".
        for (std::string name : {path, path.substr(0, path.rfind('.'))}) {
            if (!std::filesystem::is_regular_file(m_folder + name)) continue;
            reply.file = m_folder + name;
            return reply;
        }
    }
    reply.status = 404;
    return reply;
}

}  // namespace standin
