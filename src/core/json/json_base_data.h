#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "core/json/json.h"
#include "platform/system/error.h"
#include "platform/system/read_number.h"

namespace game {

// A record that fills itself from JSON. For tables that are read into objects; the client reads its own
// through their descriptions.
class BaseData {
  public:
    virtual ~BaseData() = default;
    virtual bool TryParse(const JSONObject& json) = 0;
};

// Moves data between JSON and lists (std::vector) or maps whose keys are texts or integers. Elements are
// integers, floating numbers, texts or records.
class BaseDataUtil {
  public:
    // key: none for the elements of an array.
    using Callback = std::function<void(const std::string* key, const JSONObject& member)>;

    // Calls back for each member of an array or object; false for anything else.
    static bool TryParse(const JSONObject& json, const Callback& callback) {
        if (json.IsArray()) {
            for (int i = 0; i < json.list_count(); ++i)
                callback(nullptr, json[i]);
            return true;
        }
        if (!json.IsTable()) return false;
        for (const std::string_view name : json.keys()) {
            const std::string key(name);
            callback(&key, json[key]);
        }
        return true;
    }

    // False also when a record refused its member; the others are there all the same. A member of the wrong
    // kind and a key that does not suit the map, or suits it twice, raise an error and leave out as it was.
    template <class Collection>
    requires requires { typename Collection::value_type; }
    static bool TryParse(const JSONObject& json, Collection& out) {
        Collection collection;
        bool is_complete = true;
        const bool is_walked = TryParse(json, [&](const std::string* key, const JSONObject& member) {
            if constexpr (requires { typename Collection::mapped_type; }) {
                if (!key) throw engine::ArgumentError("the elements of a JSON array have no keys for a map");
                auto name = KeyOf<typename Collection::key_type>(*key);
                typename Collection::mapped_type element{};
                if (!Read(member, element))
                    is_complete = false;
                else if (!collection.emplace(std::move(name), std::move(element)).second)
                    throw engine::ArgumentError("two JSON keys mean the same: " + *key);
            } else {
                typename Collection::value_type element{};
                if (Read(member, element))
                    collection.push_back(std::move(element));
                else
                    is_complete = false;
            }
        });
        out = std::move(collection);
        return is_walked && is_complete;
    }

    template <std::derived_from<BaseData> T>
    static bool TryParse(const JSONObject& json, T& out) {
        out = T();
        return out.TryParse(json);
    }

    // Texts, and the ToString of records, are parsed: "12" becomes a number. 64-bit integers become doubles,
    // exact up to 2^53.
    template <class Collection>
    requires requires { typename Collection::value_type; }
    static JSONObject ToJson(const Collection& collection) {
        if constexpr (requires { typename Collection::mapped_type; }) {
            JSONObject json(JSONObject::Type::OBJECT);
            for (const auto& [key, element] : collection) {
                if constexpr (std::integral<typename Collection::key_type>)
                    json.AddField(std::to_string(key), ToJson(element));
                else
                    json.AddField(key, ToJson(element));
            }
            return json;
        } else {
            JSONObject json(JSONObject::Type::ARRAY);
            for (const auto& element : collection)
                json.Add(ToJson(element));
            return json;
        }
    }

    static JSONObject ToJson(int32_t value) { return value; }
    static JSONObject ToJson(int64_t value) { return static_cast<double>(value); }
    static JSONObject ToJson(double value) { return value; }
    static JSONObject ToJson(const std::string& text) { return text; }
    template <std::derived_from<BaseData> T>
    static JSONObject ToJson(const T& record) {
        return record.ToString();
    }

  private:
    static bool Read(const JSONObject& member, int32_t& out) { return out = member.AsInt(), true; }
    static bool Read(const JSONObject& member, int64_t& out) { return out = member.AsLong(), true; }
    static bool Read(const JSONObject& member, float& out) { return out = member.AsFloat(), true; }
    static bool Read(const JSONObject& member, double& out) { return out = member.AsDouble(), true; }
    static bool Read(const JSONObject& member, std::string& out) { return out = member.AsString(), true; }
    static bool Read(const JSONObject& member, BaseData& out) { return out.TryParse(member); }

    template <class Key>
    static Key KeyOf(const std::string& text) {
        if constexpr (std::integral<Key>) {
            constexpr const char* kBlanks = " \t\r\n\v\f";
            std::string_view digits = text;
            digits.remove_prefix(std::min(digits.find_first_not_of(kBlanks), digits.size()));
            digits = digits.substr(0, digits.find_last_not_of(kBlanks) + 1);
            if (digits.starts_with('+') && !digits.starts_with("+-")) digits.remove_prefix(1);
            const auto key = engine::ReadNumber<Key>(digits);
            if (!key) throw engine::ArgumentError("no integer: " + text);
            return *key;
        } else {
            return text;
        }
    }
};

}  // namespace game
