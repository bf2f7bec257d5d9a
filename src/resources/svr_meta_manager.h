#pragma once

#include <string>
#include <string_view>

#include "core/json/json.h"

namespace game {

// The server's table of content packages, and the version of the content in use. Main thread.
class SvrMetaManager {
  public:
    static void Init();

    // A table has come. Before the login it waits for the loading screen; afterwards it acts at once when it
    // asks for a reload.
    static void UpdateMeta();
    static void ReloadIfAsked();  // by a table that hasn't been acted on yet

    // The latest table; a null until one has come.
    static const JSONObject& GetMetaData();
    // TakeNewMeta also marks the table as used; HasNewMeta tells whether another has come since.
    static const JSONObject& TakeNewMeta();
    static bool HasNewMeta();
    static void SetMetaData(std::string_view bindata);

    static inline std::string MetaVersion;
};

}  // namespace game
