#pragma once

#include <string_view>

#include "core/scripts/lua_return.h"
#include "platform/engine/function.h"

namespace game {

// The last stage of a broadcast: typed listeners, then the route to the controller that the key names.
class Messenger {
  public:
    using Callback = engine::Function<void()>;
    using TableCallback = engine::Function<void(const engine::Table&)>;
    using Callback2 = engine::Function<void(const engine::Value&, const engine::Value&)>;
    using Callback3 =
        engine::Function<void(const engine::Value&, const engine::Value&, const engine::Value&)>;
    using ReturnCallback = engine::Function<engine::Value()>;
    using ReturnTableCallback = engine::Function<engine::Value(const engine::Table&)>;

    // All listeners of a key are of one kind; another kind is refused with an ArgumentError.
    template <class Signature>
    static void AddListener(std::string_view key, engine::Function<Signature> callback);
    template <class Signature>
    static void RemoveListener(std::string_view key, const engine::Function<Signature>& callback);
    static bool HasListener(std::string_view key);

    // The payload is a table or none.
    static void Broadcast(std::string_view key, const engine::Value& payload = {});
    static LuaReturn BroadcastWithReturn(std::string_view key, const engine::Value& payload = {});
    // To listeners of two or three arguments; these have no route.
    static void Broadcast(std::string_view key, const engine::Value& first, const engine::Value& second);
    static void Broadcast(std::string_view key, const engine::Value& first, const engine::Value& second,
                          const engine::Value& third);

    static LuaReturn DefaultRoute(std::string_view key, const engine::Value& payload = {});

    static void MarkAsPermanent(std::string_view key);
    static void Cleanup();
    static void PrintEventTable();
};

}  // namespace game
