#include "standin/content_server.h"

#include <openssl/evp.h>
#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

#include "core/file_util.h"
#include "platform/engine/zip_archive.h"

namespace standin {
namespace {

using Json = nlohmann::ordered_json;

constexpr const char* kBaseVersion = "1";

std::string Md5(std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &size, EVP_md5(), nullptr);
    std::string text;
    for (unsigned i = 0; i < size; ++i) {
        text += "0123456789abcdef"[digest[i] >> 4];
        text += "0123456789abcdef"[digest[i] & 15];
    }
    return text;
}

}  // namespace

ContentServer::ContentServer(ContentOptions options)
    : m_folder(options.folder),
      m_http({options.port, options.second_port, options.authority},
             [this](const HttpRequest& request) { return Serve(request); }) {}

void ContentServer::Publish(const std::string& package, const std::vector<ContentFile>& files) {
    std::lock_guard lock(m_mutex);
    ++m_time;
    Json list = Json::object();
    std::string sums;
    engine::ZipWriter archive(1);
    for (const ContentFile& file : files) {
        std::string md5 = Md5(file.bytes);
        sums += file.key + md5;
        list[file.key] = {{"md5", md5}, {"size", file.bytes.size()}, {"ts", m_time}};
        if (file.packed) archive.AddBytes(file.key, file.bytes);
        m_files["/" + package + "/" + file.key + "." + std::to_string(m_time)] = file.bytes;
    }
    archive.AddBytes("op_" + package + ".json",
                     Json{{"file_list", list}, {"url", m_http.Url(0)}, {"url_bak", m_http.Url(1)}}.dump());
    std::string bytes = archive.MakeBytes();
    m_packages[package] = {Md5(bytes), Md5(sums), bytes.size(), m_time};
    m_files["/" + package + "/" + package + "." + kBaseVersion + ".zip." + std::to_string(m_time)] =
        std::move(bytes);
}

void ContentServer::PublishFolder(const std::string& package, const std::string& folder) {
    std::vector<ContentFile> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        std::string name = entry.path().lexically_relative(folder).string();
        std::transform(name.begin(), name.end(), name.begin(),
                       [](unsigned char c) { return c == '/' ? '%' : static_cast<char>(std::tolower(c)); });
        std::ifstream file(entry.path(), std::ios::binary);
        std::string bytes(std::istreambuf_iterator<char>(file), {});
        if (name.ends_with(".lua")) {
            game::CFileUtil::EncryptLua(bytes, name);
            files.push_back({name + "---.force.zip", game::CFileUtil::CompressBytes(bytes)});
        } else {
            files.push_back({name + "---.force", std::move(bytes)});
        }
    }
    std::sort(files.begin(), files.end(), [](const auto& a, const auto& b) { return a.key < b.key; });
    Publish(package, files);
}

std::string ContentServer::MetaTable(bool reload) const {
    std::lock_guard lock(m_mutex);
    Json packages = Json::object();
    for (const auto& [name, package] : m_packages) {
        packages[name] = {{"md5", package.md5},
                          {"size", package.size},
                          {"ts", std::to_string(package.time)},
                          {"op_md5", package.content_md5}};
    }
    return Json{{"pkg", packages},
                {"url", m_http.Url(0)},
                {"url_bak", m_http.Url(1)},
                {"version", "1.0." + std::to_string(m_time % 100'000)},
                {"base_version", kBaseVersion},
                {"reload_flag", reload ? 1 : 0}}
        .dump();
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
