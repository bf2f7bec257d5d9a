#pragma once

#include <functional>
#include <future>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/assets.h"
#include "platform/engine/template.h"

namespace engine {

// Finds files by asset path: letter case doesn't count, and the extension may be left out.
class FileNames {
  public:
    void Add(const std::string& file) { Add(file, file); }
    void Add(const std::string& file, std::string_view name);
    // In order of their names.
    std::vector<std::string> Find(std::string_view name) const;
    static std::string Lower(std::string_view text);

  private:
    std::multimap<std::string, std::string, std::less<>> m_files;  // by each of its names
};

// Loads assets from a set of files, wherever these lie. It remembers what it loaded, so that the same path
// gives the same object while that lives. Damaged files raise an error.
class AssetFiles : public std::enable_shared_from_this<AssetFiles> {
  public:
    virtual ~AssetFiles() = default;

    bool Contains(std::string_view path) { return !Find(path).empty(); }
    Object* Load(std::string_view path, const ClassInfo& kind);
    AssetRequest LoadInBackground(std::string_view path, const ClassInfo& kind);
    std::vector<Object*> LoadAll(std::string_view folder, const ClassInfo& kind);
    std::optional<std::string> TemplateText(std::string_view path);

    // The loaded objects that still exist.
    std::vector<Object*> Loaded() const;
    // Ends all that was loaded from here. Nothing more comes, also from loads that are under way.
    void Close();

  protected:
    // The files that a path means, in order of their names.
    virtual std::vector<std::string> Find(std::string_view path) = 0;
    virtual std::vector<std::string> FindBelow(std::string_view folder) = 0;
    // Callable on any thread.
    virtual std::string Read(const std::string& file) = 0;

  private:
    Object* LoadFile(const std::string& file, const ClassInfo& kind, std::string* bytes);
    AssetLinks Links(const std::string& file);

    bool m_closed = false;
    std::map<std::string, Ref<Object>, std::less<>> m_found;   // by path and kind
    std::map<std::string, Ref<Object>, std::less<>> m_loaded;  // by file
    std::set<std::string, std::less<>> m_loading;              // right now
};

// Work done on another thread, then finished on the main thread by the function it returns.
struct AssetRequest::Run {
    using Finish = std::function<Object*()>;

    static AssetRequest Start(std::function<Finish()> work);

    std::future<Finish> work;
    int first_frame = 0;
    bool done = false;
    Ref<Object> result;
};

}  // namespace engine
