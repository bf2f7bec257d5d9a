/*
 * Turns the lists of installed files and of server files into JSON text and back. The Read and
 * Write overloads call each other down the nesting, from dictionary to package to file entry. An
 * entry that cannot be read is dropped, while a text without the expected outer shape gives none.
 * The server's lists carry an md5 of their own text, which TextOf appends and ReadSvrFileDict
 * compares.
 */
#include "resources/manifest.h"

#include <algorithm>
#include <limits>
#include <mutex>

#include "core/files/digest.h"
#include "platform/json/parser.h"
#include "platform/json/printer.h"

namespace game {
namespace {

using TinyJSON::Node;

// At the end of the server's lists. With a damaged name or size, an asset could never be fetched, and the
// game never start again.
constexpr std::string_view kSumField = R"(,"md5":")";

std::optional<int32_t> ReadSize(const Node& node) {
    if (!node.IsNumber()) return std::nullopt;
    const double size = node.AsNumber();
    // Written as a negated range so that NaN fails too. The test must precede the cast, which is
    // undefined for values out of range; 12.7 becomes 12.
    if (!(size >= 0 && size <= std::numeric_limits<int32_t>::max())) return std::nullopt;
    return static_cast<int32_t>(size);
}

bool Read(const Node& json, LocalFileItem& item) {
    const std::optional<int32_t> size = ReadSize(json.Get("size"));
    // An empty md5 is accepted here, unlike in the server's entries: ManifestKeeper::Forget
    // records a file with size 0 and no md5.
    if (!size || !json.Get("md5").IsString()) return false;
    item = {*size, json.Get("md5").AsString()};
    return true;
}

bool Read(const Node& json, SvrFileItem& item) {
    const std::optional<int32_t> size = ReadSize(json.Get("size"));
    const Node& md5 = json.Get("md5");
    if (!size || !md5.IsString() || md5.Text().empty() || !json.Get("ts").IsNumber()) return false;
    item = {*size, json.Get("ts").AsLong(), md5.AsString()};
    return true;
}

// Declared ahead for the dictionary overload, which calls it when the values are shared lists.
template <class V>
bool Read(const Node& json, std::shared_ptr<const V>& shared);

template <class V>
bool Read(const Node& json, Serialization<V>& dictionary) {
    const Node& keys = json.Get("keys");
    const Node& values = json.Get("values");
    if (!keys.IsArray() || !values.IsArray()) return false;
    const auto count = static_cast<int64_t>(std::min(keys.Count(), values.Count()));
    for (int64_t i = 0; i < count; ++i) {
        V value;
        // The value is read first because operator[] adds the key. When a key occurs twice, the
        // later value wins and the first place in the order stays.
        if (keys.Get(i).IsString() && Read(values.Get(i), value))
            dictionary[keys.Get(i).Text()] = std::move(value);
    }
    return true;
}

template <class V>
bool Read(const Node& json, std::shared_ptr<const V>& shared) {
    V value;
    if (!Read(json, value)) return false;
    shared = std::make_shared<const V>(std::move(value));
    return true;
}

Node Write(const LocalFileItem& item) {
    Node json = Node::NewTable();
    json.Set("size", Node::NewInt(item.size));
    json.Set("md5", Node::NewString(item.md5));
    return json;
}

Node Write(const SvrFileItem& item) {
    Node json = Node::NewTable();
    json.Set("size", Node::NewInt(item.size));
    json.Set("ts", Node::NewLong(item.ts));
    json.Set("md5", Node::NewString(item.md5));
    return json;
}

template <class V>
Node Write(const std::shared_ptr<const V>& shared);

template <class V>
Node Write(const Serialization<V>& dictionary) {
    Node keys = Node::NewArray();
    Node values = Node::NewArray();
    int64_t count = 0;
    for (const auto& [key, value] : dictionary) {
        keys.Set(count, Node::NewString(key));
        values.Set(count++, Write(value));
    }
    Node json = Node::NewTable();
    json.Set("keys", std::move(keys));
    json.Set("values", std::move(values));
    return json;
}

template <class V>
Node Write(const std::shared_ptr<const V>& shared) {
    // The pointer must not be null.
    return Write(*shared);
}

}  // namespace

TinyJSON::Node ReadLongJson(std::string_view text) {
    static auto* s_parser = new TinyJSON::Parser;
    // One parser serves all callers, so the lock is held for the whole parse. Neither object is
    // ever deleted, so both outlast static destruction at exit.
    static auto* s_lock = new std::mutex;
    const std::lock_guard guard(*s_lock);
    return s_parser->Load(text);
}

std::optional<LocalPkgDict> ReadLocalPkgDict(std::string_view text) {
    LocalPkgDict files;
    if (!Read(ReadLongJson(text), files)) return std::nullopt;
    return files;
}

std::optional<SvrFileDict> ReadSvrFileDict(std::string_view text) {
    const size_t at = text.rfind(kSumField);
    const size_t sum = at + kSumField.size();
    // The sum counts only as the last field: 32 characters, then a quote at sum + 32 and the brace
    // at sum + 33, with newlines after it ignored. An md5 inside a file entry is followed by more
    // brackets and does not match. A text without the final field is parsed unchecked.
    if (at != text.npos && text.find_last_not_of('\n') == sum + 33 &&
        text.substr(sum, 32) != Md5Text(text.substr(0, at)))
        return std::nullopt;
    const Node json = ReadLongJson(text);
    SvrFileDict files;
    if (!Read(json.Get("pkg"), files.pkg)) return std::nullopt;
    if (json.Get("url").IsString()) files.url = json.Get("url").AsString();
    if (json.Get("url_bak").IsString()) files.url_bak = json.Get("url_bak").AsString();
    return files;
}

std::string TextOf(const LocalPkgDict& files) {
    return TinyJSON::Printer().String(Write(files));
}

std::string TextOf(const SvrFileDict& files) {
    Node json = Node::NewTable();
    json.Set("url", Node::NewString(files.url));
    json.Set("url_bak", Node::NewString(files.url_bak));
    json.Set("pkg", Write(files.pkg));
    std::string text = TinyJSON::Printer().String(json);
    // The closing brace is left out of the sum, as the reader hashes just what stands before the
    // field. It is put back after the sum.
    text.pop_back();
    const std::string sum = Md5Text(text);
    return text.append(kSumField) + sum + "\"}";
}

std::optional<SvrFileItem> ReadFileListEntry(const JSONObject& entry) {
    SvrFileItem item;
    if (!Read(entry.node(), item)) return std::nullopt;
    return item;
}

bool CheckDataValid(const JSONObject& data) {
    if (!data.IsTable()) return false;
    // One incomplete entry rejects the whole list, whereas the dictionaries above drop only that
    // entry. An empty object passes.
    for (const auto& [name, entry] : data.AsTable())
        if (!entry.Get("md5").IsAny() || !entry.Get("size").IsAny()) return false;
    return true;
}

}  // namespace game
