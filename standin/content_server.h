#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "standin/http_server.h"

namespace standin {

// One file of a package as the client lists it: "name---features", with the bytes that are served for it.
struct ContentFile {
    std::string key;
    std::string bytes;
    bool packed = true;  // also part of the package's archive, not only to be had alone
};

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
    // The same from a folder of sources: names are lower case with "%" for "/", scripts are scrambled and
    // zipped, and everything is needed before the game starts.
    void PublishFolder(const std::string& package, const std::string& folder);
    // The table that tells clients what there is.
    std::string MetaTable(bool reload = false) const;

  private:
    struct Package {
        std::string md5;
        std::string content_md5;
        size_t size;
        int64_t time;
    };

    HttpReply Serve(const HttpRequest& request) const;

    std::string m_folder;
    mutable std::mutex m_mutex;
    std::map<std::string, std::string> m_files;  // by the path of their address
    std::map<std::string, Package> m_packages;
    int64_t m_time = 1'700'000'000;
    HttpServer m_http;
};

}  // namespace standin
