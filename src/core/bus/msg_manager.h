#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/bus/messenger.h"
#include "core/scripts/lua_return.h"

namespace game {

// What comes with a message to the scripts. Without one they get nil, which is not the empty text.
struct MessageText : std::string_view {
    explicit MessageText(std::string_view text) : std::string_view(text) {}
};

struct MsgHelper {
    // "plugin:action"
    static std::string Action(std::string_view plugin, std::string_view action);
};

// The message bus. A broadcast reaches, in this order: the scripts' listeners of the key until one has
// handled it, else those of the key with ":DEFAULT"; the keys chained to it; and, unless a script cut it, the
// typed listeners and the controller that the key names.
class MsgManager {
  public:
    using Sink = engine::Function<void(std::string_view key, MessageText text)>;
    // A function of the scripts, or whatever a script passed in its place.
    struct ScriptFunction {
        engine::Value value;
    };

    // Each payload is a table or none. Tells whether a script cut the message.
    static bool Broadcast(std::string_view key, const engine::Value& payload = {});
    // A Broadcast for senders that must go on: a receiver's exception is logged, and later receivers are
    // still called.
    static bool Announce(std::string_view key, const engine::Value& payload = {});
    static LuaReturn BroadcastWithReturn(std::string_view key, const engine::Value& payload = {});
    // Whether anybody may listen: a controller counts, whatever actions it has.
    static bool IsHeard(std::string_view key);

    // To the one function that the scripts set for all the client tells them.
    static void BroadcastToLua(std::string_view key, std::string_view text = {});
    static void SetMsgToLuaCbk(Sink sink);

    // Script listeners.
    static void AddListener(std::string_view key, ScriptFunction function);
    static void LuaRemoveListener(std::string_view key, const engine::Value& function);

    // Every broadcast of the key is followed by one of the chained key; force says whether that may create
    // its controller's window.
    static void AddListener(std::string_view key, std::string_view chained, bool force);
    static void RemoveListener(std::string_view key, std::string_view chained);
    static bool ForceGetController(std::string_view key);

    // Typed listeners.
    static void AddListener(std::string_view key, Messenger::Callback callback);
    static void AddListener(std::string_view key, Messenger::TableCallback callback);
    static void AddListenerWithReturn(std::string_view key, Messenger::ReturnCallback callback);
    static void AddListenerWithReturn(std::string_view key, Messenger::ReturnTableCallback callback);
    static void RemoveListener(std::string_view key, const Messenger::Callback& callback);
    static void RemoveListener(std::string_view key, const Messenger::TableCallback& callback);
    static void RemoveListener2(std::string_view key, const Messenger::ReturnCallback& callback);
    static void RemoveListener2(std::string_view key, const Messenger::ReturnTableCallback& callback);

    // Scripts broadcast a table of their own; "#null#" stands for an entry without value.
    static LuaReturn LuaBroadcast(std::string_view key, const engine::Value& table);
    // Every name is "name:type", the type being that of its value.
    static bool CheckParam(const engine::Table& table);

    static void Init() {}
    static void UnInit();
};

}  // namespace game

template <>
struct engine::Convert<game::MessageText> {
    static Value To(const game::MessageText& text) {
        return text.data() ? Value(std::string_view(text)) : Value();
    }
};
