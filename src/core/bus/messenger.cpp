/*
 * Delivers messages by text key, first to the listeners registered for the key and then, for
 * messages with at most one payload, to the controller that the key itself names. All listeners of
 * a key have the same signature: AddListener enforces it, and the calls and the error texts read
 * the kind off the first listener. A key without listeners is removed from the table, so an entry
 * that is found has a first listener. DefaultRoute splits a key such as "name:action" and treats
 * the action according to the plugin's type.
 */
#include "core/bus/messenger.h"

#include <algorithm>
#include <variant>

#include "core/bus/msg_manager.h"
#include "core/bus/plugin.h"
#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "core/text/text_map.h"
#include "platform/engine/listeners.h"
#include "platform/engine/scene_object.h"

namespace game {
namespace {

using engine::Value;

using Listener =
    std::variant<Messenger::Callback, Messenger::TableCallback, Messenger::Callback2, Messenger::Callback3,
                 Messenger::ReturnCallback, Messenger::ReturnTableCallback>;
// Hashes the function alone and leaves out its kind, which is the same for all listeners of one
// key.
struct HashOf {
    size_t operator()(const Listener& listener) const {
        return std::visit([](const auto& function) { return function.Hash(); }, listener);
    }
};
using Listeners = engine::Listeners<Listener, HashOf>;

// In the order of the variant.
constexpr const char* kKinds[] = {"Callback",          "Callback<Table>", "Callback<T, U>",
                                  "Callback<T, U, V>", "Callback2",       "Callback2<Table>"};

TextMap<Listeners>& EventTable() {
    // Never deleted, so it can still be used while other static objects are being destroyed at
    // exit.
    static auto* table = new TextMap<Listeners>;
    return *table;
}

std::vector<std::string>& PermanentMessages() {
    static auto* keys = new std::vector<std::string>;
    return *keys;
}

std::string Replaced(std::string text, std::initializer_list<std::string_view> values) {
    for (int i = 0; std::string_view value : values) {
        std::string mark = "{" + std::to_string(i++) + "}";
        size_t at = text.find(mark);
        // Replaces the first occurrence of each mark; a mark that is missing is passed over.
        if (at != std::string::npos) text.replace(at, mark.size(), value);
    }
    return text;
}

// Calls the key's listeners when they are of the wanted kind.
template <class Wanted, class... Arguments>
bool CallListeners(std::string_view key, const Arguments&... arguments) {
    auto known = EventTable().find(key);
    // The first listener speaks for all, which is why std::get below cannot meet another kind.
    // False means either an unknown key or another signature; CallOrRefuse tells the two apart.
    if (known == EventTable().end() || !std::holds_alternative<Wanted>(known->second.Front())) return false;
    known->second.ForEach([&](const Listener& listener) { std::get<Wanted>(listener)(arguments...); });
    return true;
}

const engine::Table& TableIn(const Value& payload) {
    if (payload.GetKind() != Value::Kind::Table) payload.BadCast("a table");
    return payload.RawTable();
}

// Every bracketed group of an action carries a parameter; controllers see one name for all of them.
std::string WithoutParameters(std::string_view action) {
    std::string result;
    // "open[3]tab[7]" becomes "open_d_tab_d_". The search for the closing bracket begins at the
    // opening one, and a group that is never closed, as in "open[3", stays as it is.
    while (true) {
        size_t open = action.find('[');
        size_t close = open == std::string_view::npos ? open : action.find(']', open);
        if (close == std::string_view::npos) return result.append(action);
        result.append(action.substr(0, open)).append("_d_");
        action = action.substr(close + 1);
    }
}

}  // namespace

template <class Signature>
void Messenger::AddListener(std::string_view key, engine::Function<Signature> callback) {
    Listener listener(std::move(callback));
    auto known = EventTable().find(key);
    if (known == EventTable().end()) known = EventTable().emplace(key, Listeners()).first;
    Listeners& listeners = known->second;
    // A key that was just added has no first listener to compare with, so its first one sets the
    // kind.
    if (!listeners.Empty() && listeners.Front().index() != listener.index())
        throw engine::ArgumentError(
            Replaced("Attempting to add listener with inconsistent signature for event type {0}. Current "
                     "listeners have "
                     "type {1} and listener being added has type {2}",
                     {key, kKinds[listeners.Front().index()], kKinds[listener.index()]}));
    listeners.Add(std::move(listener));
}

template <class Signature>
void Messenger::RemoveListener(std::string_view key, const engine::Function<Signature>& callback) {
    auto known = EventTable().find(key);
    // An unknown key is only logged, while a known key with another signature raises an error.
    if (known == EventTable().end()) {
        Debuger::LogError("Attempting to remove listener for type \"" + std::string(key) +
                          "\" but Messenger doesn't know about this event type.");
        return;
    }
    Listener listener(callback);
    Listeners& listeners = known->second;
    if (listeners.Front().index() != listener.index())
        throw engine::ArgumentError(Replaced(
            "Attempting to remove listener with inconsistent signature for event type {0}. Current listeners "
            "have type {1} and listener being removed has type {2}",
            {key, kKinds[listeners.Front().index()], kKinds[listener.index()]}));
    listeners.RemoveLatest(listener);
    // Erasing the key with its last listener lets HasListener go by the key alone and frees the
    // next AddListener to choose another kind.
    if (listeners.Empty()) EventTable().erase(known);
}

bool Messenger::HasListener(std::string_view key) {
    return EventTable().find(key) != EventTable().end();
}

// The template bodies are in this file, so other files can link only to the kinds instantiated
// here. A new kind needs a place in the variant, its text in kKinds and both lines below.
template void Messenger::AddListener(std::string_view, Callback);
template void Messenger::AddListener(std::string_view, TableCallback);
template void Messenger::AddListener(std::string_view, Callback2);
template void Messenger::AddListener(std::string_view, Callback3);
template void Messenger::AddListener(std::string_view, ReturnCallback);
template void Messenger::AddListener(std::string_view, ReturnTableCallback);
template void Messenger::RemoveListener(std::string_view, const Callback&);
template void Messenger::RemoveListener(std::string_view, const TableCallback&);
template void Messenger::RemoveListener(std::string_view, const Callback2&);
template void Messenger::RemoveListener(std::string_view, const Callback3&);
template void Messenger::RemoveListener(std::string_view, const ReturnCallback&);
template void Messenger::RemoveListener(std::string_view, const ReturnTableCallback&);

void Messenger::Broadcast(std::string_view key, const Value& payload) {
    // Listeners of another signature are passed over silently, unlike with two or three values.
    // TableIn runs before the key is looked up, so as soon as any key has listeners, a payload
    // that is neither none nor a table goes to BadCast whatever the key.
    if (!EventTable().empty()) {
        if (payload.IsNone())
            CallListeners<Callback>(key);
        else
            CallListeners<TableCallback>(key, TableIn(payload));
    }
    // Runs whether or not a listener was called; what the controller returns is dropped.
    DefaultRoute(key, payload);
}

LuaReturn Messenger::BroadcastWithReturn(std::string_view key, const Value& payload) {
    if (!EventTable().empty()) {
        if (payload.IsNone())
            CallListeners<ReturnCallback>(key);
        else
            CallListeners<ReturnTableCallback>(key, TableIn(payload));
    }
    // The result comes from the controller alone. What the listeners return is not used.
    return DefaultRoute(key, payload);
}

namespace {

template <class Wanted, class... Arguments>
void CallOrRefuse(std::string_view key, const Arguments&... arguments) {
    // A key that nobody listens to is no error; only a known key with another signature is.
    if (!CallListeners<Wanted>(key, arguments...) && EventTable().find(key) != EventTable().end())
        throw engine::ArgumentError("Broadcasting message \"" + std::string(key) +
                                    "\" but listeners have a different signature than the broadcaster.");
}

}  // namespace

void Messenger::Broadcast(std::string_view key, const Value& first, const Value& second) {
    // Messages with two or three values reach listeners only and are not routed to a controller.
    CallOrRefuse<Callback2>(key, first, second);
}

void Messenger::Broadcast(std::string_view key, const Value& first, const Value& second, const Value& third) {
    CallOrRefuse<Callback3>(key, first, second, third);
}

LuaReturn Messenger::DefaultRoute(std::string_view key, const Value& payload) {
    size_t colon = key.find(':');
    // Exactly one colon is required. "shop:open" means the action "open" of the plugin "shop",
    // while "shop" and "shop:open:now" lead nowhere.
    if (colon == std::string_view::npos || key.find(':', colon + 1) != std::string_view::npos) return {};
    std::shared_ptr<Plugin> plugin = PluginManager::GetPlugin(key.substr(0, colon));
    if (!plugin) return {};
    std::string_view action = key.substr(colon + 1);

    switch (plugin->GetPluginType()) {
        case Plugin::UI: {
            // The whole key decides on force, not the action alone. Without it an inactive
            // controller is left alone; with it the controller's object is switched on before the
            // action runs.
            bool force = MsgManager::ForceGetController(key);
            auto* controller = plugin->GetController(force).As<engine::Component*>();
            if (!controller) break;
            if (!controller->Owner().IsActiveSelf()) {
                if (!force) break;
                Util::SetActive(&controller->Owner(), true);
            }
            // "open[3]" arrives as "open_d_" and the 3 is lost, so a controller that needs it must
            // get it in the payload. The field "param" is absent when there is no payload.
            engine::Table table{{"action", WithoutParameters(action)}};
            if (!payload.IsNone()) table.Set("param", payload);
            Value argument(std::move(table));
            controller->RunNamed("action_execute", &argument);
            break;
        }
        case Plugin::SYSTEM: {
            Value controller = plugin->GetController(true);
            if (controller.GetKind() != Value::Kind::Instance) break;
            // The action must be the method's exact name here, since brackets are not replaced as
            // they are for UI controllers.
            const engine::MethodSet* methods = controller.RawType()->FindMethod(action);
            if (!methods) break;
            // Takes the first overload with one parameter. The payload is passed even when it is
            // none, so a method without parameters is never chosen.
            auto one =
                std::find_if(methods->overloads.begin(), methods->overloads.end(),
                             [](const engine::Method* method) { return method->parameters.size() == 1; });
            if (one == methods->overloads.end()) break;
            engine::Results results;
            (*one)->Call(controller.RawShared().get(), &payload, 1, results);
            // This is the only branch that can return something; a result of another type is
            // dropped.
            if (results.has_result && results.result.Is<LuaReturn>()) return results.result.As<LuaReturn>();
            break;
        }
        case Plugin::LUA: {
            Value table = plugin->GetController(true);
            engine::ScriptValue* script = table.RawScript();
            if (!script) break;
            Value function = script->Get(action);
            // Without a payload the function is called with no arguments at all. The controller's
            // table is not passed along, and the function's result is ignored.
            if (engine::ScriptValue* called = function.RawScript(); called && called->IsFunction())
                called->Call(&payload, payload.IsNone() ? 0 : 1);
            break;
        }
        default:
            break;
    }
    return {};
}

void Messenger::MarkAsPermanent(std::string_view key) {
    auto& keys = PermanentMessages();
    // Only the key is noted, so it can be marked before it has listeners; a second mark changes
    // nothing.
    if (std::find(keys.begin(), keys.end(), key) == keys.end()) keys.emplace_back(key);
}

void Messenger::Cleanup() {
    const std::vector<std::string>& kept = PermanentMessages();
    // Lists are emptied here and erased in a second pass, because erasing inside this loop would
    // invalidate its iterator. Permanent keys keep their listeners.
    for (auto& [key, listeners] : EventTable())
        if (std::find(kept.begin(), kept.end(), key) == kept.end()) listeners.Clear();
    std::erase_if(EventTable(), [](const auto& entry) { return entry.second.Empty(); });
}

void Messenger::PrintEventTable() {
    Debuger::Log("\t\t\t=== MESSENGER PrintEventTable ===");
    // Front needs no check, as no key is left with an empty list.
    for (const auto& [key, listeners] : EventTable())
        Debuger::Log("\t\t\t" + key + "\t\t" + std::to_string(listeners.Size()) + " x " +
                     kKinds[listeners.Front().index()]);
}

}  // namespace game
