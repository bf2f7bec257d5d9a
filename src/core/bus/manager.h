#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "platform/engine/scene_object.h"

namespace engine {
class ScriptState;
}

namespace game {

// Owner of the helper object, on which every manager puts what needs a turn in each frame, and of the names
// under which controllers are known.
class Manager {
  public:
    // One entry of a start-up or shutdown sequence.
    struct Entry {
        const char* name;
        void (*run)();
    };
    // The composition of the whole client; only its top knows all the managers.
    struct FromAbove {
        std::vector<Entry> init;
        std::vector<Entry> uninit;
        // Without the network and the data store, for scripts that run alone.
        std::vector<Entry> reduced_init;
        std::vector<Entry> reduced_uninit;
    };
    static FromAbove& HandedIn();

    static void Init();
    static void UnInit();
    static void ManagerInit();
    static void ManagerUnInit();

    static engine::SceneObject* GetManagerObj();
    // The object of the managers, never none: raises NotSupportedError before the start and after the end.
    static engine::SceneObject& Helper();
    static void CreateManagerObj();
    static void DestroyManagerObj();

    // The main script state, or none while there is no host.
    static engine::ScriptState* GameLua();

    static void RegistPlugin(std::string_view name, int32_t type);
    // Hands all names to the controller registry.
    static void PluginRegister();
    static void ClearPluginHash();
    static void ResetLua() {}
};

}  // namespace game
