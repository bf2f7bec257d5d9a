/*
 * Implements the JSON handle on top of the shared nodes of TinyJSON: building values from text or
 * bytes, look-ups with fallbacks, changes, merging and printing. Parsing and printing go through
 * codecs shared by the whole process, each used under its own lock. Changes to an object go to the
 * shared node, while the key list is a snapshot held by each handle. Methods that change an object
 * therefore end with SetKeys, or this handle would go on listing the old keys.
 */
#include "core/json/json.h"

#include <mutex>

#include "core/logs/debuger.h"
#include "platform/json/parser.h"
#include "platform/json/printer.h"
#include "platform/json/row.h"
#include "platform/system/error.h"

namespace game {

using TinyJSON::Node;

namespace {

constexpr const char* kNothingToAdd = "ERROR! OBJ IS NULL,DO NOT TRY TO ADD A NULL VALUE.";

// Keeps a codec together with the mutex that must be held while it is used. Users bind both by
// reference and lock before the first call.
template <class T>
struct Guarded {
    T item;
    std::mutex lock;
};

// One of each for the whole run, since they keep their buffers. Never destroyed: JSON is still written while
// the statics of others go.
struct Codec {
    Guarded<TinyJSON::Parser> parser;
    Guarded<TinyJSON::Printer> printer;
    // Built in place from its two members, because a mutex can be neither copied nor moved.
    Guarded<TinyJSON::Printer> pretty_printer{TinyJSON::Printer(true), {}};
};

Codec& Shared() {
    // The language makes the first initialisation of a local static thread-safe, so threads may
    // race to the first call.
    static Codec* const s_codec = new Codec;
    return *s_codec;
}

// Text that is not JSON gives a node without a value; the callers decide what that becomes.
Node ParseText(std::string_view text) {
    auto& [parser, lock] = Shared().parser;
    const std::lock_guard guard(lock);
    return parser.Load(text);
}

}  // namespace

JSONObject::JSONObject(Type type) {
    switch (type) {
        case Type::NIL:
            m_tiny_node = Node::NewNull();
            break;
        case Type::STRING:
            m_tiny_node = Node::NewString({});
            break;
        case Type::NUMBER:
            m_tiny_node = Node::NewNumber(0);
            break;
        case Type::OBJECT:
            m_tiny_node = Node::NewTable();
            break;
        case Type::ARRAY:
            m_tiny_node = Node::NewArray();
            break;
        case Type::BOOL:
            m_tiny_node = Node::NewBool(true);
            break;
    }
}

// The texts are stored as strings without parsing: "12" stays a string here, while the constructor
// from a text would make it a number.
JSONObject::JSONObject(const std::map<std::string, std::string>& texts) : m_tiny_node(Node::NewTable()) {
    for (const auto& [name, text] : texts)
        m_tiny_node.Set(name, Node::NewString(text));
}

JSONObject::JSONObject(const char* text) : JSONObject() {
    // A null pointer leaves the JSON null set by the delegated constructor.
    if (text) *this = JSONObject(std::string_view(text));
}

JSONObject::JSONObject(std::string_view text) : m_tiny_node(ParseText(text)) {
    if (!m_tiny_node.IsAny()) m_tiny_node = Node::NewString(text);
}

JSONObject::JSONObject(std::string_view bytes, bool is_bin) : JSONObject() {
    // Empty input stays a JSON null in both forms.
    if (bytes.empty()) return;
    if (!is_bin) {
        m_tiny_node = ParseText(bytes);
        return;
    }
    auto& [parser, lock] = Shared().parser;
    const std::lock_guard guard(lock);
    try {
        m_tiny_node = parser.LoadBinary(bytes);
    } catch (const engine::Error&) {
    }
}

JSONObject::Type JSONObject::TinyType2JsonType(TinyJSON::Kind kind) {
    using enum TinyJSON::Kind;
    switch (kind) {
        case BOOLEAN:
            return Type::BOOL;
        case INT:
        case UINT:
        case DOUBLE:
        case LONG:
        case ULONG:
            return Type::NUMBER;
        case STRING:
            return Type::STRING;
        case ARRAY:
            return Type::ARRAY;
        case TABLE:
            return Type::OBJECT;
        // Covers JSON null as well as a handle without a value; type() can't tell them apart,
        // IsAny and IsNull can.
        default:
            return Type::NIL;
    }
}

// For an object the index counts entries: in {"a":1,"b":2}, index 1 gives 2, and keys_at(1) gives
// "b".
JSONObject JSONObject::GetListAt(int index) const {
    if (!IsTable()) return m_tiny_node.Get(index);
    return m_tiny_node.EntryAt(index).value;
}

std::string JSONObject::keys_at(int index) const {
    return IsTable() ? std::string(m_tiny_node.EntryAt(index).key) : std::string();
}

std::string JSONObject::GetString(std::string_view name, std::string_view fallback) const {
    const Node& node = m_tiny_node.Get(name);
    // The number 12 reads as "12", but a bool, null, array or object gives the fallback.
    return node.IsString() || node.IsNumber() ? node.ToText() : std::string(fallback);
}

int64_t JSONObject::GetLong(std::string_view name, int64_t fallback) const {
    const Node& node = m_tiny_node.Get(name);
    // There is no conversion from text: a member holding "12" gives the fallback, here and in
    // GetNumber.
    return node.IsNumber() ? node.AsLong() : fallback;
}

double JSONObject::GetNumber(std::string_view name, double fallback) const {
    const Node& node = m_tiny_node.Get(name);
    return node.IsNumber() ? node.AsNumber() : fallback;
}

bool JSONObject::GetBool(std::string_view name, bool fallback) const {
    const Node& node = m_tiny_node.Get(name);
    return node.IsBool() ? node.AsBool() : fallback;
}

JSONObject::JsonBetterList JSONObject::keys() const {
    // The first call fixes the moment of the snapshot. The list is then built for that version and
    // reused until SetKeys drops it.
    if (m_keys_version == kNeverAsked) SetKeys();
    if (!m_keys.IsAny()) m_keys = m_tiny_node.Keys(m_keys_version);
    return JsonBetterList(m_keys);
}

// Only notes the moment. Building the list after every added field would make large objects slow to fill.
void JSONObject::SetKeys() const {
    m_keys = {};
    m_keys_version = m_tiny_node.KeysVersion();
}

void JSONObject::SetField(std::string_view name, const JSONObject& obj) {
    if (!obj) return Debuger::LogError(kNothingToAdd);
    if (!IsTable()) return Debuger::LogWarning("tried to add a field to a non-object JSONObject1.");
    // The node itself is stored, not a deep copy, so later changes made through obj show up in
    // this object too.
    m_tiny_node.Set(name, obj.m_tiny_node);
    SetKeys();
}

void JSONObject::RemoveField(std::string_view name) {
    if (!IsTable()) return Debuger::LogWarning("tried to remove a field from a non-object JSONObject1.");
    m_tiny_node.Remove(name);
    SetKeys();
}

void JSONObject::Add(const JSONObject& obj) {
    if (!obj) return Debuger::LogError(kNothingToAdd);
    if (!IsArray()) return Debuger::LogError("tried to add an object to a non-array JSONObject1.");
    // Positions count from 0, so the count is the first free one: an array of three gets its new
    // element at index 3.
    m_tiny_node.Set(list_count(), obj.m_tiny_node);
}

void JSONObject::SetField(int index, const JSONObject& obj) {
    if (!obj) return Debuger::LogError(kNothingToAdd);
    if (!IsArray()) return Debuger::LogWarning("tried to add a field to a non-ARRAY JSONObject1.");
    m_tiny_node.Set(index, obj.m_tiny_node);
}

void JSONObject::AddTotalField(const JSONObject& obj) {
    TakeFields(obj, false);
}
void JSONObject::MergeTotalField(const JSONObject& obj) {
    TakeFields(obj, true);
}

// With {"a":1} here and {"a":2,"b":3} in from, adding gives {"a":1,"b":3} and replacing gives
// {"a":2,"b":3}. Members are taken whole: nested objects are not merged with each other, as Merge
// does.
void JSONObject::TakeFields(const JSONObject& from, bool is_replacing) {
    if (!IsTable() || !from) return Debuger::LogError("cur JSONObject can't merge");
    for (const std::string_view name : from.keys()) {
        const Node value = from.m_tiny_node.Get(name);
        // The keys of from are a snapshot and may name a member that another handle has removed
        // since. Such a name finds no value and is skipped.
        if (value.IsAny() && (is_replacing || !HasField(name))) m_tiny_node.Set(name, value);
    }
    SetKeys();
}

void JSONObject::Clear() {
    m_tiny_node.Clear();
    SetKeys();
}

bool JSONObject::Merge(std::string_view incre_data) {
    if (incre_data.empty()) return false;
    try {
        // Thrown so that a handle without a value takes the same path as damaged data: one log
        // entry and false.
        if (!IsAny()) throw engine::ArgumentError("no value to change");
        auto& [parser, lock] = Shared().parser;
        // The guard ends with the try block, so the lock is already free when the handler logs or
        // SetKeys runs.
        const std::lock_guard guard(lock);
        m_tiny_node = parser.LoadBinary(incre_data, m_tiny_node);
    } catch (const engine::Error&) {
        Debuger::LogError("JSON FORMAT ERROR2!");
        return false;
    }
    SetKeys();
    return true;
}

std::string JSONObject::print(bool pretty) const {
    // Each printer has its own lock, so pretty and compact printing don't wait for each other.
    // Binding by reference matters, as the buffers and the lock must be the shared ones.
    auto& [printer, lock] = pretty ? Shared().pretty_printer : Shared().printer;
    const std::lock_guard guard(lock);
    return printer.String(m_tiny_node);
}

}  // namespace game
