#pragma once

#include <string>
#include <string_view>

#include "core/json.h"

namespace game {

// The server's table of content packages, and the version of the content in use. Main thread.
class SvrMetaManager {
  public:
    // The latest table; a null until one has come.
    static const JSONObject& GetMetaData() { return s_meta_data; }
    static void SetMetaData(std::string_view bindata) { s_meta_data = JSONObject(bindata, false); }

    static inline std::string MetaVersion;

  private:
    static inline JSONObject s_meta_data;
};

}  // namespace game
