#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/json/json.h"
#include "resources/asset_record.h"
#include "resources/manifest.h"

namespace game {

// The client's own record of its content, in four files below the local root: the installed packages, the
// files installed before this start and since, and the server's file lists. The main thread changes what is
// in memory and hands it over with Save; another thread does the writing, so that thousands of new files cost
// no frame.
class ManifestKeeper {
  public:
    struct Files {
        LocalPkgDict installed;
        LocalPkgDict shipped;
    };
    // Reads the files of both roots, with "/" at their ends. Where the local ones are missing or damaged,
    // those that came with the application take their place.
    Files Load(const std::string& local_root, const std::string& shipped_root);

    // By package, each as the server's table gives it.
    const JSONObject& Packages() const { return m_packages; }
    const SvrFileDict& Server() const { return m_server; }

    void AddFile(const AssetInfo& asset);
    void AddPackage(const std::string& package, const JSONObject& entry);
    // The package isn't installed until it is added again.
    void SetList(const std::string& package, std::shared_ptr<const SvrFilePkg> list, std::string url,
                 std::string url_bak);

    // Files that are about to be replaced. Once this is written, a kill between the new file and its record
    // cannot leave the old record beside the new file. Any thread.
    void Forget(const std::vector<AssetRecord>& assets);

    // Hands over what has changed since the last time.
    void Save();
    // Writes what was handed over. False when that failed; it is still due then. Any thread.
    bool WriteDue();

  private:
    struct Due {
        std::vector<std::pair<std::string, std::pair<std::string, LocalFileItem>>> files;
        bool is_update_due = false;
        std::optional<SvrFileDict> server;
        std::optional<std::string> packages;
        std::set<std::string> relisted;  // packages with another list than before
    };

    void LoadPackages(const std::string& shipped_root);
    LocalPkgDict LoadInstalled();

    std::string m_root;
    JSONObject m_packages;
    SvrFileDict m_server;
    bool m_has_new_packages = false;
    std::set<std::string> m_relisted;  // not handed over yet
    decltype(Due::files) m_new_files;

    std::mutex m_due_lock;
    Due m_due;

    // Taken before the other one. Recursive: a write that fails on the main thread tells scripts, which may
    // save.
    std::recursive_mutex m_writing_lock;
    LocalPkgDict m_update;  // the files installed since this start, as last written
};

}  // namespace game
