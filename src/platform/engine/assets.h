#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "platform/engine/asset.h"

namespace engine {

// A load in the background. Copies speak of the same load. Ask IsDone once a frame; it is never done in the
// frame it began.
class AssetRequest {
  public:
    AssetRequest() = default;  // done, with nothing

    bool IsDone() const;
    Object* Get() const;  // none until done, and when there is no such asset

  private:
    friend class AssetFiles;
    friend class Bundle;
    struct Run;
    explicit AssetRequest(std::shared_ptr<Run> run) : m_run(std::move(run)) {}
    std::shared_ptr<Run> m_run;
};

// The assets that come with the client, by path below its content folder, without extension ("Lua/Main.lua"
// may name one too) and without regard to letter case. What is missing is none. Loading twice gives the same
// object.
//
// Files and what they become: .template.json a tree for Scene::Instantiate; .asset.json an asset of the class
// it names; .png a texture, or a sprite when one is asked for; .wav an audio clip; anything else a text.
class Assets {
  public:
    template <class T = Object>
    static T* Load(std::string_view path) {
        return dynamic_cast<T*>(Load(path, ClassOf<T>()));
    }
    // The kind may be a component: then it is the one at the top of a template.
    static Object* Load(std::string_view path, const ClassInfo& kind);
    static AssetRequest LoadInBackground(std::string_view path, const ClassInfo& kind = ClassOf<Object>());

    // All of that kind in a folder and below, ordered by path.
    template <class T>
    static std::vector<T*> LoadAll(std::string_view folder) {
        std::vector<T*> all;
        for (Object* asset : LoadAll(folder, ClassOf<T>()))
            all.push_back(dynamic_cast<T*>(asset));
        return all;
    }
    static std::vector<Object*> LoadAll(std::string_view folder, const ClassInfo& kind);

    // Ends an asset that was loaded, from wherever. The next load reads it anew.
    static void Release(Object* asset);

    // The text of a template, for templates that build on it.
    static std::optional<std::string> TemplateText(std::string_view path);
};

void Describe(Class<AssetRequest>& c);

}  // namespace engine
