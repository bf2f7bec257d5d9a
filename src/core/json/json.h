#pragma once

#include <concepts>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>

#include "platform/json/node.h"

namespace game {

namespace TinyJSON = engine::TinyJSON;

// The JSON value that the whole client works with: a handle on a shared node. Copies see each other's
// changes. A handle may also hold no value (a missing member, bytes that are not JSON): it converts to false,
// its type is NIL, and looking up members in it gives no value again, so look-ups can be chained.
class JSONObject {
  public:
    enum class Type : int32_t { NIL, STRING, NUMBER, OBJECT, ARRAY, BOOL };

    // The keys of an object as they were when it was asked; the object may change meanwhile.
    class JsonBetterList {
      public:
        class Iterator {
          public:
            explicit Iterator(const TinyJSON::Node* at) : m_at(at) {}
            std::string_view operator*() const { return m_at->Text(); }
            Iterator& operator++() {
                ++m_at;
                return *this;
            }
            bool operator==(const Iterator&) const = default;

          private:
            const TinyJSON::Node* m_at;
        };

        explicit JsonBetterList(TinyJSON::Node keys) : m_keys(std::move(keys)) {}
        size_t Count() const { return m_keys.size(); }
        size_t size() const { return m_keys.size(); }
        std::string_view operator[](size_t index) const { return m_keys[index].Text(); }
        Iterator begin() const { return Iterator(m_keys.begin()); }
        Iterator end() const { return Iterator(m_keys.end()); }

      private:
        TinyJSON::List m_keys;
    };

    JSONObject() : m_tiny_node(TinyJSON::Node::NewNull()) {}
    JSONObject(Type type);  // BOOL gives true
    JSONObject(TinyJSON::Node node) : m_tiny_node(std::move(node)) {}
    template <std::same_as<bool> T>
    JSONObject(T b) : m_tiny_node(TinyJSON::Node::NewBool(b)) {}
    template <std::integral T>
    requires(!std::same_as<T, bool>) JSONObject(T i) : m_tiny_node(NewInteger(i)) {}
    JSONObject(double f) : m_tiny_node(TinyJSON::Node::NewNumber(f)) {}
    explicit JSONObject(const std::map<std::string, std::string>& texts);

    // Parses the text: 12 becomes a number, {"a":1} an object; what is not JSON is kept as a string,
    // unchanged. So does every AddField and SetField that takes a text. Use StringJson for names, ids, hashes
    // and everything a player typed.
    JSONObject(std::string_view text);
    JSONObject(const std::string& text) : JSONObject(std::string_view(text)) {}
    JSONObject(const char* text);
    static JSONObject StringJson(std::string_view text) { return TinyJSON::Node::NewString(text); }

    // From bytes: JSON text, or the binary form. Text that is not JSON gives no value, damaged binary a null.
    JSONObject(std::string_view bytes, bool is_bin);

    // No value at all, as an absent member reads.
    static JSONObject None() { return TinyJSON::Node(); }
    explicit operator bool() const { return m_tiny_node.IsAny(); }

    Type type() const { return TinyType2JsonType(m_tiny_node.GetKind()); }
    static Type TinyType2JsonType(TinyJSON::Kind kind);
    static bool IsValid(const JSONObject& json) { return json.type() != Type::NIL; }
    static bool IsObject(const JSONObject& json) { return json.type() == Type::OBJECT; }

    bool HasField(std::string_view name) const { return GetField(name).m_tiny_node.IsAny(); }
    JSONObject GetField(std::string_view name) const { return m_tiny_node.Get(name); }
    JSONObject operator[](std::string_view name) const { return GetField(name); }
    JSONObject operator[](const char* name) const { return GetField(name); }
    // By position in an array, or in the entry order of an object.
    JSONObject GetListAt(int index) const;
    JSONObject list_at(int index) const { return GetListAt(index); }
    JSONObject GetIndex(int index) const { return GetListAt(index); }
    JSONObject operator[](int index) const { return GetListAt(index); }

    // A member that may be missing or of another kind: then the fallback. A number reads as text too.
    std::string GetString(std::string_view name, std::string_view fallback = {}) const;
    int64_t GetLong(std::string_view name, int64_t fallback = 0) const;
    double GetNumber(std::string_view name, double fallback = 0) const;
    bool GetBool(std::string_view name, bool fallback = false) const;

    // The keys as they were when this handle last changed the object, or first asked: what other handles add
    // does not show until SetKeys.
    JsonBetterList keys() const;
    void SetKeys() const;
    std::string keys_at(int index) const;
    int list_count() const { return static_cast<int>(m_tiny_node.Count()); }
    int keys_count() const { return list_count(); }

    // These raise the invalid-cast error when the value is of another kind: ask first.
    bool AsBool() const { return m_tiny_node.AsBool(); }
    int32_t AsInt() const { return m_tiny_node.AsInt(); }
    uint32_t AsUInt() const { return m_tiny_node.AsUInt(); }
    int64_t AsLong() const { return m_tiny_node.AsLong(); }
    uint64_t AsULong() const { return m_tiny_node.AsULong(); }
    double AsDouble() const { return m_tiny_node.AsNumber(); }
    float AsFloat() const { return static_cast<float>(m_tiny_node.AsNumber()); }
    std::string AsString() const { return m_tiny_node.AsString(); }
    TinyJSON::List AsArray() const { return m_tiny_node.AsArray(); }
    TinyJSON::Table AsTable() const { return m_tiny_node.AsTable(); }
    bool b() const { return AsBool(); }
    int32_t n1() const { return AsInt(); }
    int64_t l() const { return AsLong(); }
    double n() const { return AsDouble(); }
    std::string str() const { return AsString(); }

    bool IsAny() const { return m_tiny_node.IsAny(); }
    bool IsNull() const { return m_tiny_node.IsNull(); }
    bool IsBool() const { return m_tiny_node.IsBool(); }
    bool IsInt() const { return m_tiny_node.IsInt(); }
    bool IsUInt() const { return m_tiny_node.IsUInt(); }
    bool IsLong() const { return m_tiny_node.IsLong(); }
    bool IsULong() const { return m_tiny_node.IsULong(); }
    bool IsNumber() const { return m_tiny_node.IsNumber(); }
    bool IsString() const { return m_tiny_node.IsString(); }
    bool IsArray() const { return m_tiny_node.IsArray(); }
    bool IsTable() const { return m_tiny_node.IsTable(); }

    // Changes. On a value of the wrong kind, or with no value to add, they log and change nothing.
    void AddField(std::string_view name, const JSONObject& obj) { SetField(name, obj); }
    void SetField(std::string_view name, const JSONObject& obj);
    void RemoveField(std::string_view name);
    void AddField(const JSONObject& obj) { Add(obj); }  // appends to an array
    void Add(const JSONObject& obj);
    void SetField(int index, const JSONObject& obj);
    void AddTotalField(const JSONObject& obj);    // the members of obj that are missing here
    void MergeTotalField(const JSONObject& obj);  // all members of obj
    void Clear();
    // Applies a change set in the binary form: members replace, nulls remove, objects merge. False when it is
    // damaged or does not fit; then nothing has changed.
    bool Merge(std::string_view incre_data);
    JSONObject Copy() const { return m_tiny_node; }  // a second handle on the same value

    // JSON text. Empty when there is none: no value, or a container that occurs twice in the tree.
    std::string ToString(bool pretty = false) const { return print(pretty); }
    std::string print(bool pretty = false) const;

    const TinyJSON::Node& node() const { return m_tiny_node; }

  private:
    template <std::integral T>
    static TinyJSON::Node NewInteger(T i) {
        if constexpr (std::signed_integral<T> && sizeof(T) <= sizeof(int32_t))
            return TinyJSON::Node::NewInt(i);
        if (std::in_range<int64_t>(i)) return TinyJSON::Node::NewLong(static_cast<int64_t>(i));
        return TinyJSON::Node::NewULong(static_cast<uint64_t>(i));
    }

    void TakeFields(const JSONObject& from, bool is_replacing);

    static constexpr uint64_t kNeverAsked = ~uint64_t{0};

    TinyJSON::Node m_tiny_node;
    mutable TinyJSON::Node m_keys;  // an array of texts; none until asked for
    mutable uint64_t m_keys_version = kNeverAsked;
};

}  // namespace game
