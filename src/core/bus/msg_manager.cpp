/*
 * Runs each keyed broadcast through the script functions and key chains held in one shared Bus,
 * then hands it to Messenger, which keeps the typed listeners. Both broadcast forms start with
 * HandleWithDefault, whose LuaReturn decides what follows, and recurse for every chained key under
 * a Nested guard. LuaBroadcast rebuilds the scripts' table and then joins the same path. Receivers
 * may register, remove or broadcast while a message is under way, so the loops here avoid holding
 * on to map entries across a call.
 */
#include "core/bus/msg_manager.h"

#include <algorithm>

#include "core/bus/plugin.h"
#include "core/logs/debuger.h"
#include "core/scripts/script_mistake.h"
#include "core/settings/const.h"
#include "core/text/text_map.h"
#include "platform/engine/class.h"
#include "platform/engine/listeners.h"
#include "platform/system/guard.h"

namespace game {
namespace {

using engine::Value;

constexpr std::string_view kDefault = ":DEFAULT";
constexpr size_t kManyKeys = 1000;

// Dereferences RawScript unchecked, so only script values may get this far; AddListener and
// LuaRemoveListener test for that first.
struct HashOf {
    size_t operator()(const Value& function) const { return function.RawScript()->Hash(); }
};

// The force flags are filed under the chained key, while handle_action is filed under the key it
// hangs on.
struct Bus {
    TextMap<engine::Listeners<Value, HashOf>> handle_func;
    TextMap<std::vector<std::string>> handle_action;
    TextMap<bool> force_get_controller;
    MsgManager::Sink broadcast_msg_to_luacbk;
    int defaults = 0;  // keys with ":DEFAULT" that ever had listeners

    // Keys without listeners are swept at this size: scripts may use a new key for every march.
    size_t most_keys = kManyKeys;
    // Doubling the surviving count keeps sweeps rare: with 800 keys left the next one waits for
    // 1600, with 300 left for the minimum of 1000.
    void Tidy() {
        if (handle_func.size() < most_keys) return;
        std::erase_if(handle_func, [](const auto& entry) { return entry.second.Empty(); });
        most_keys = std::max(kManyKeys, 2 * handle_func.size());
    }
};

// The bus is never deleted, so it stays usable while other statics are being destroyed.
Bus& TheBus() {
    static Bus* bus = new Bus;
    return *bus;
}

// Each function called overwrites the result, so the caller gets that of the last one. A key
// without listeners gives a default LuaReturn.
LuaReturn Handle(std::string_view key, const Value& payload) {
    LuaReturn result;
    auto known = TheBus().handle_func.find(key);
    if (known == TheBus().handle_func.end()) return result;
    known->second.ForEach([&](const Value& function) {
        // A payload of none is passed as no argument at all. The first two results are read as
        // flags, where a missing or non-boolean one counts as false, and a third becomes m_ret.
        engine::List results = function.RawScript()->Call(&payload, payload.IsNone() ? 0 : 1);
        auto flag = [&](size_t index) {
            return results.size() > index && results[index].Is<bool>() && results[index].As<bool>();
        };
        result = LuaReturn(flag(0), flag(1));
        if (results.size() > 2) result.m_ret = results[2];
        return !result.m_is_handled;
    });
    return result;
}

LuaReturn HandleWithDefault(std::string_view key, const Value& payload) {
    if (TheBus().handle_func.empty()) return {};
    LuaReturn result = Handle(key, payload);
    // An unhandled result is replaced as a whole, so its cut flag and m_ret do not survive, even
    // when there is no default listener to ask.
    if (!result.m_is_handled)
        result = TheBus().defaults ? Handle(std::string(key).append(kDefault), payload) : LuaReturn();
    return result;
}

// Visits the keys chained to a key; those added on the way are reached too.
template <class Visit>
void ForChained(std::string_view key, Visit visit) {
    if (TheBus().handle_action.empty()) return;
    // The key is looked up again on each round because a visit may add or remove chains or empty
    // the map, which would invalidate an iterator kept from before.
    for (size_t i = 0;; ++i) {
        auto known = TheBus().handle_action.find(key);
        if (known == TheBus().handle_action.end() || i >= known->second.size()) return;
        // The copy keeps the chained key alive when the visit changes the list it came from.
        visit(std::string(known->second[i]));
    }
}

// Keys may be chained in a circle, which no broadcast gets out of.
class Nested {
  public:
    // Throws before counting: the destructor of an object whose constructor threw does not run, so
    // the depth stays balanced. With "a" chained to "b" and "b" to "a", 300 levels are entered and
    // the next one throws.
    Nested(std::string_view key) {
        if (s_depth == kDeepest)
            throw engine::ArgumentError("endless broadcast of \"" + std::string(key) + "\"");
        ++s_depth;
    }
    ~Nested() { --s_depth; }

  private:
    static constexpr int kDeepest = 300;
    static inline int s_depth = 0;
};

}  // namespace

// An empty action is logged but still gives a key, such as "shop:" for the plugin "shop".
std::string MsgHelper::Action(std::string_view plugin, std::string_view action) {
    if (action.empty()) Debuger::LogError("MsgHelper.Event action null.");
    std::string key;
    key.reserve(plugin.size() + 1 + action.size());
    return key.append(plugin).append(1, ':').append(action);
}

bool MsgManager::Broadcast(std::string_view key, const Value& payload) {
    Nested nested(key);
    LuaReturn result = HandleWithDefault(key, payload);
    // Chained keys are broadcast even after a cut, and what they return is dropped: only this
    // key's own scripts decide about its typed listeners and the value returned.
    ForChained(key, [&](const std::string& chained) { Broadcast(chained, payload); });
    if (!result.m_is_cut) Messenger::Broadcast(key, payload);
    return result.m_is_cut;
}

// Leans towards true: one ":DEFAULT" registration makes every key count as heard, and a key whose
// script listeners were all removed counts until Tidy sweeps it. For the controller, "shop:open"
// is looked up as "shop", and a key without a colon as a whole.
bool MsgManager::IsHeard(std::string_view key) {
    const Bus& bus = TheBus();
    return bus.handle_func.contains(key) || bus.defaults || bus.handle_action.contains(key) ||
           Messenger::HasListener(key) || PluginManager::GetPlugin(key.substr(0, key.find(':')));
}

bool MsgManager::Announce(std::string_view key, const Value& payload) {
    // Stays false when an exception ends the broadcast before it returns.
    bool is_cut = false;
    engine::Guarded(key, [&] { is_cut = Broadcast(key, payload); });
    return is_cut;
}

// Unlike in Broadcast, a cut by the key's own scripts also stops the chained keys. Each chained
// result replaces the one before, so the last of them decides whether the typed listeners are
// reached; if they are, their result is the one returned.
LuaReturn MsgManager::BroadcastWithReturn(std::string_view key, const Value& payload) {
    Nested nested(key);
    LuaReturn result = HandleWithDefault(key, payload);
    if (result.m_is_cut) return result;
    ForChained(key, [&](const std::string& chained) { result = BroadcastWithReturn(chained, payload); });
    if (result.m_is_cut) return result;
    return Messenger::BroadcastWithReturn(key, payload);
}

void MsgManager::BroadcastToLua(std::string_view key, std::string_view text) {
    // Called through a copy, so that the sink may be replaced or cleared while it runs.
    Sink sink = TheBus().broadcast_msg_to_luacbk;
    if (!sink) return;
    try {
        sink(key, MessageText(text));
    } catch (const std::exception&) {
        // The scripts' failures on what they are told are their own.
    }
}

void MsgManager::SetMsgToLuaCbk(Sink sink) {
    TheBus().broadcast_msg_to_luacbk = std::move(sink);
}

void MsgManager::AddListener(std::string_view key, ScriptFunction script) {
    Value& function = script.value;
    if (key.empty()) return;
    if (function.IsNone()) {
        LogScriptMistake("## Register LuaFunction null. ## key = " + std::string(key));
        return;
    }
    // Scripts can pass a value of any kind; a non-function is reported with its type here rather
    // than failing at the first broadcast.
    if (!function.RawScript() || !function.RawScript()->IsFunction()) {
        LogScriptMistake("[Register LuaFunction type error.] key = " + std::string(key) +
                         "  type = " + function.TypeName());
        return;
    }
    // Must come before the new entry is made, since a sweep would erase a list that is still
    // empty.
    TheBus().Tidy();
    TheBus().handle_func[std::string(key)].Add(function);
    // Counts registrations, and removals do not lower it; it is only tested against zero.
    if (key.ends_with(kDefault)) ++TheBus().defaults;
}

void MsgManager::LuaRemoveListener(std::string_view key, const Value& function) {
    if (key.empty() || function.IsNone()) {
        Debuger::LogError("RemoveListener param error. ");
        return;
    }
    auto known = TheBus().handle_func.find(key);
    if (known == TheBus().handle_func.end()) {
        Debuger::LogError("RemoveListener key not exist: " + std::string(key));
        return;
    }
    // The RawScript test has to come first because hashing needs a script value. An emptied list
    // stays in the map until a later sweep.
    if (!function.RawScript() || !known->second.RemoveFirst(function))
        Debuger::LogError("RemoveListener LuaFunction not exist: " + std::string(key));
}

void MsgManager::AddListener(std::string_view key, std::string_view chained, bool force) {
    if (key.empty()) return;
    if (chained.empty()) {
        Debuger::LogError("[Register Plugin:Action null.] key = " + std::string(key));
        return;
    }
    // One flag serves a chained key wherever it is chained, so the latest registration wins for
    // all of them.
    TheBus().force_get_controller[std::string(chained)] = force;
    // Duplicates are kept: a key chained twice is broadcast twice, and each removal takes out one
    // entry.
    TheBus().handle_action[std::string(key)].emplace_back(chained);
}

void MsgManager::RemoveListener(std::string_view key, std::string_view chained) {
    if (key.empty() || chained.empty()) {
        Debuger::LogError("RemoveListener param error. ");
        return;
    }
    auto known = TheBus().handle_action.find(key);
    if (known == TheBus().handle_action.end()) {
        Debuger::LogError("[RemoveListener key not exist]: " + std::string(key));
        return;
    }
    auto found = std::find(known->second.begin(), known->second.end(), chained);
    if (found == known->second.end())
        Debuger::LogError("[RemoveListener Plugin:Action not exist]: " + std::string(key));
    else
        known->second.erase(found);
}

// A key that was never chained has no flag and counts as forced.
bool MsgManager::ForceGetController(std::string_view key) {
    auto known = TheBus().force_get_controller.find(key);
    return known == TheBus().force_get_controller.end() || known->second;
}

// Typed listeners leave no trace in the Bus, which is why IsHeard asks Messenger separately.
void MsgManager::AddListener(std::string_view key, Messenger::Callback callback) {
    Messenger::AddListener(key, std::move(callback));
}
void MsgManager::AddListener(std::string_view key, Messenger::TableCallback callback) {
    Messenger::AddListener(key, std::move(callback));
}
void MsgManager::AddListenerWithReturn(std::string_view key, Messenger::ReturnCallback callback) {
    Messenger::AddListener(key, std::move(callback));
}
void MsgManager::AddListenerWithReturn(std::string_view key, Messenger::ReturnTableCallback callback) {
    Messenger::AddListener(key, std::move(callback));
}
void MsgManager::RemoveListener(std::string_view key, const Messenger::Callback& callback) {
    Messenger::RemoveListener(key, callback);
}
void MsgManager::RemoveListener(std::string_view key, const Messenger::TableCallback& callback) {
    Messenger::RemoveListener(key, callback);
}
void MsgManager::RemoveListener2(std::string_view key, const Messenger::ReturnCallback& callback) {
    Messenger::RemoveListener(key, callback);
}
void MsgManager::RemoveListener2(std::string_view key, const Messenger::ReturnTableCallback& callback) {
    Messenger::RemoveListener(key, callback);
}

// The scripts' table is left unchanged; a new payload is built from its entries.
LuaReturn MsgManager::LuaBroadcast(std::string_view key, const Value& table) {
    if (table.IsNone()) return BroadcastWithReturn(key);
    const auto entries = table.As<engine::Table>();
    engine::Table payload;
    if (entries.HasNumberKeys()) payload.SetNumberKeys();
    for (const auto& [name, value] : entries) {
        bool null = value.IsText() && value.RawText() == "#null#";
        // Payloads can hold passwords and tokens: only development builds see the values.
        if (null)
            Debuger::LogError(name + ": null");
        else
            Debuger::LogError(Const::IS_RELEASE ? name : name + ": " + value.Describe());
        // A "#null#" entry keeps its name with a value of none, so receivers can tell it from an
        // absent one.
        payload.Set(name, null ? Value() : value);
    }
    return BroadcastWithReturn(key, Value(std::move(payload)));
}

bool MsgManager::CheckParam(const engine::Table& table) {
    for (const auto& [name, value] : table) {
        size_t colon = name.find(':');
        if (colon == std::string::npos) {
            Debuger::LogError("[CheckParam]: param name err.");
            return false;
        }
        // Takes the text up to a second colon, if there is one: "count:int:x" gives "int". Without
        // one the length is far too large, and substr stops at the end of the name.
        std::string type = name.substr(colon + 1, name.find(':', colon + 1) - colon - 1);
        if (type != value.TypeName()) {
            Debuger::LogError("[CheckParam]: param value err.");
            return false;
        }
    }
    return true;
}

void MsgManager::UnInit() {
    Bus& bus = TheBus();
    for (auto& [key, functions] : bus.handle_func)
        functions.Clear();  // a broadcast may be running through this list
    bus.handle_func.clear();
    bus.handle_action.clear();
    // Reset along with the lists, or IsHeard would go on reporting every key as heard.
    bus.defaults = 0;
    Messenger::Cleanup();
    bus.broadcast_msg_to_luacbk = nullptr;
}

}  // namespace game
