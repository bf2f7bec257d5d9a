#pragma once

#include <cstdint>
#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

namespace packer {

using Json = nlohmann::ordered_json;

// One file of a package as clients list it: "name---features", with the bytes that are served for it.
struct ContentFile {
    std::string key;
    std::string bytes;
    bool packed = true;    // also part of the package's archive, not only to be had alone
    bool shipped = false;  // a copy comes with the application
};

// Makes a package's files from a folder of sources, ordered by key. A file is called after its path, in lower
// case, with "%" for "/":
//
//     ui/login.template.json   goes into the bundle ui%login.assetbundle, as do .asset.json, .png and .wav
//     ui/icons.assetbundle/    is a bundle of all that lies in the folder
//     ui/login.lua             is scrambled and zipped
//     anything else            stays as it is
//
// "packing.json" at the top may say otherwise, by lists of patterns for source paths:
//
//     {"force": ["ui/*"],      needed before the game starts (without this entry: everything)
//      "zip": ["*.txt"],       served as an archive of one file
//      "option": [...],        nobody waits for it
//      "plain": ["*.png"],     put into no bundle
//      "apart": [...],         not in the package's archive
//      "shipped": [...]}       a copy comes with the application
std::vector<ContentFile> PackFolder(const std::string& folder);

// What the packages of one publication share.
struct Edition {
    std::string url;
    std::string backup_url;
    std::string version = "1.0";
    std::string base_version = "1";
    int64_t time = 0;
};

// A package as a server offers it. Equal files at equal addresses give an equal "op_md5", whenever they are
// published.
struct Package {
    Package(const std::string& name, const std::vector<ContentFile>& content, const Edition& edition);

    Json file_list = Json::object();
    Json entry;                                // in the server's table
    std::map<std::string, std::string> files;  // by the last part of their address
};

// The table that tells clients what there is.
Json MetaTable(const std::map<std::string, Json>& entries, const Edition& edition, bool reload = false);

// The copies and manifests that come with the application, below its "AssetSvr/Android".
std::map<std::string, std::string> ShippedFiles(
    const std::map<std::string, std::vector<ContentFile>>& packages, const Edition& edition);

}  // namespace packer
