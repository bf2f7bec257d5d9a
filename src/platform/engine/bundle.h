#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/engine/assets.h"

namespace engine {

// An open "NAME.assetbundle": a zip archive of files that are named and read like the built-in assets. An
// asset is asked for by its path in the archive or by its bare name. Bundles that were shipped with the
// application have their first bytes scrambled and are read all the same. Several may be open on one file.
class Bundle : public Object {
  public:
    std::string name;  // of the file, without extension

    // Raises an error for a missing or damaged file.
    static Bundle* Open(const std::string& path);
    static AssetRequest OpenInBackground(const std::string& path);

    bool Contains(std::string_view asset) const;

    // None when the bundle has no such asset; an error when it is damaged.
    template <class T = Object>
    T* Load(std::string_view asset) {
        return dynamic_cast<T*>(Load(asset, ClassOf<T>()));
    }
    Object* Load(std::string_view asset, const ClassInfo& kind);
    AssetRequest LoadInBackground(std::string_view asset, const ClassInfo& kind = ClassOf<Object>());

    std::vector<Object*> Loaded() const;  // those that still exist
    // Closes the bundle, which ends this object. What was loaded from it stays, or ends too.
    void Unload(bool with_objects);

  private:
    class Files;
    static Bundle* Make(const std::string& path, std::shared_ptr<Files> files);

    std::shared_ptr<Files> m_files;
};

void Describe(Class<Bundle>& c);

}  // namespace engine
