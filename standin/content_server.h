#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "standin/http_server.h"
#include "tools/packer/content_package.h"

namespace standin {

using packer::ContentFile;

struct ContentOptions {
    int port = 0;
    int second_port = 0;
    std::string folder = {};  // served as it lies there: package/key
    const Authority* authority = nullptr;
};

// Serves content packages: whole ones as archives, and their files one by one, from two addresses. Faults,
// the journal and a vanished address are those of Http().
class ContentServer {
  public:
    explicit ContentServer(ContentOptions options = {});

    HttpServer& Http() { return m_http; }

    // Makes, or makes anew, a package of these files. Equal files make an equal package.
    void Publish(const std::string& package, const std::vector<ContentFile>& files);
    // The same from a folder of sources, as the packer makes it.
    void PublishFolder(const std::string& package, const std::string& folder) {
        Publish(package, packer::PackFolder(folder));
    }
    // The table that tells clients what there is.
    std::string MetaTable(bool reload = false) const;

  private:
    packer::Edition Edition() const;
    HttpReply Serve(const HttpRequest& request) const;

    std::string m_folder;
    mutable std::mutex m_mutex;
    std::map<std::string, std::string> m_files;      // by the path of their address
    std::map<std::string, packer::Json> m_packages;  // as the table lists them
    int64_t m_time = 1'700'000'000;
    HttpServer m_http;
};

}  // namespace standin
