/*
 * Covers the JSON value as callers use it: parsing, conversion, lookup, changes, key order,
 * sharing between handles and threads, and the exchange with C++ collections. A JSONObject is a
 * handle, so several of them can refer to one container, and a change through one shows in the
 * others. Mistakes surface in different ways, which the tests keep apart: lookups that miss give
 * an empty value, wrong changes are logged and ignored, and impossible conversions throw. Key
 * order is compared with a simple model, Places, over many random steps.
 */
#include <gtest/gtest.h>

#include <optional>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include "core/json/json.h"
#include "core/json/json_base_data.h"
#include "core/json/json_value.h"
#include "platform/system/error.h"
#include "platform/system/log.h"

using game::BaseDataUtil;
using game::JSONObject;
using Type = game::JSONObject::Type;

namespace {

// Copies the keys into strings of their own, so the result does not depend on the views that
// keys() hands out.
std::vector<std::string> KeysOf(const JSONObject& json) {
    std::vector<std::string> keys;
    for (const std::string_view key : json.keys())
        keys.emplace_back(key);
    return keys;
}

// Text that does not parse becomes a string value, blank and empty text included, and an object
// that lacks its closing brace is still read as an object. StringJson skips the parsing, so "12"
// stays text.
TEST(JsonValue, TextIsParsedWhenItIsJsonAndKeptWhenNot) {
    const struct {
        const char* text;
        Type type;
        const char* printed;
    } kCases[] = {{"12", Type::NUMBER, "12"},       {"true", Type::BOOL, "true"},
                  {"null", Type::NIL, "null"},      {"abc", Type::STRING, "\"abc\""},
                  {"\"x\"", Type::STRING, "\"x\""}, {"  ", Type::STRING, "\"  \""},
                  {"", Type::STRING, "\"\""},       {"{\"a\":1", Type::OBJECT, "{\"a\":1}"},
                  {nullptr, Type::NIL, "null"}};
    for (const auto& [text, type, printed] : kCases) {
        JSONObject json(text);
        EXPECT_EQ(json.type(), type) << printed;
        EXPECT_EQ(json.ToString(), printed);
    }
    EXPECT_EQ(JSONObject::StringJson("12").ToString(), "\"12\"");
    // Bytes that are not JSON are no value at all.
    const JSONObject bytes(std::string_view("abc"), false);
    EXPECT_FALSE(bytes);
    // The type is the same as for a JSON null; the printed form tells them apart, empty here and
    // "null" there.
    EXPECT_EQ(bytes.type(), Type::NIL);
    EXPECT_EQ(bytes.ToString(), "");
}

// The stored kind decides, not only the value: -2147483648 would fit an int, yet AsInt throws.
// Doubles are different: they lose their fraction towards zero, so -2.5 gives -2, and values out
// of range stop at the nearest limit.
TEST(JsonValue, NumbersConvertOnlyWhereTheirKindAllows) {
    const JSONObject least("-2147483648"), unsigned_most("4294967295"), half(-2.5), huge(1e300), text("abc");
    EXPECT_EQ(least.AsLong(), INT32_MIN);
    EXPECT_THROW(least.AsInt(), engine::InvalidCastError);
    EXPECT_EQ(unsigned_most.AsLong(), 4294967295);
    EXPECT_EQ(unsigned_most.AsUInt(), 4294967295u);
    EXPECT_THROW(unsigned_most.AsInt(), engine::InvalidCastError);
    EXPECT_TRUE(half.IsInt());
    EXPECT_EQ(half.AsInt(), -2);
    EXPECT_EQ(huge.AsInt(), INT32_MAX);
    EXPECT_EQ(huge.AsLong(), INT64_MAX);
    EXPECT_FALSE(text.IsInt());
    EXPECT_THROW(text.AsInt(), engine::InvalidCastError);
    EXPECT_THROW(half.AsString(), engine::InvalidCastError);
    EXPECT_EQ(JSONObject(UINT64_MAX).AsLong(), INT64_MAX);
    EXPECT_EQ(JSONObject(Type::NUMBER).ToString(), "0");
    // A value made from the type alone starts as true for BOOL, while NUMBER starts as 0.
    EXPECT_TRUE(JSONObject(Type::BOOL).AsBool());
}

TEST(JsonValue, MembersAreFoundByNameAndPosition) {
    const JSONObject json(R"({"a":[1,2,3],"b":{"c":"x"},"n":7.5})");
    EXPECT_EQ(json["b"]["c"].AsString(), "x");
    // A failed lookup can be indexed further, so a long path needs no check at each step.
    EXPECT_FALSE(json["none"]["further"][3]);
    EXPECT_EQ(json[1]["c"].AsString(), "x");
    EXPECT_EQ(json["a"][2].AsInt(), 3);
    // Both the list and the object have three entries, so 3 is the first position past the end of
    // either.
    for (const int outside : {-1, 3, 5}) {
        EXPECT_FALSE(json["a"][outside]);
        EXPECT_FALSE(json[outside]);
        EXPECT_EQ(json.keys_at(outside), "");
    }
    EXPECT_EQ(json.keys_at(1), "b");
    EXPECT_EQ(json["a"].list_count(), 3);
    EXPECT_THROW(json["n"].list_count(), engine::NotSupportedError);

    // The Get methods are more lenient than the As methods: a number is also given as text. The
    // fallback is used when the member is missing or, like the object "b", has no such form.
    EXPECT_EQ(json.GetLong("n"), 7);
    EXPECT_EQ(json.GetString("n"), "7.5");
    EXPECT_EQ(json.GetString("b", "fallback"), "fallback");
    EXPECT_EQ(json.GetLong("none", 9), 9);
}

TEST(JsonValue, HandlesShareContainersAndEachKeepsItsKeys) {
    JSONObject first(Type::OBJECT);
    first.AddField("a", 1);
    JSONObject second = first.Copy();
    // The text "12" is parsed on its way in and so prints as a number, without quotes.
    second.AddField("a long key, stored elsewhere", "12");
    EXPECT_EQ(first.ToString(), R"({"a":1,"a long key, stored elsewhere":12})");
    // The list of keys belongs to the handle and was not refreshed by the change made through the
    // other one, while keys_count asks the shared container. SetKeys brings the list up to date.
    EXPECT_EQ(KeysOf(first), std::vector<std::string>{"a"});
    EXPECT_EQ(first.keys_count(), 2);
    first.SetKeys();
    EXPECT_EQ(first.keys().Count(), 2u);

    // A loop over the keys may change the object.
    for (const std::string_view key : first.keys()) {
        first.AddField(std::string(key) + "!", key);
        first.RemoveField(key);
    }
    // "a!" is appended before "a" frees the first place, so it comes third. The long key's
    // replacement then takes that first place and prints first.
    EXPECT_EQ(first.ToString(),
              R"({"a long key, stored elsewhere!":"a long key, stored elsewhere","a!":"a"})");
}

TEST(JsonValue, WrongChangesAreLoggedAndChangeNothing) {
    JSONObject object("{}"), array("[]"), number(1);
    // The lambdas hold references to the three values above, so the joined text at the end shows
    // whether any of the calls left a trace.
    const struct {
        std::function<void()> change;
        const char* logged;
    } kCases[] = {
        {[&] { object.AddField("a", JSONObject::None()); }, "OBJ IS NULL"},
        {[&] { array.AddField("a", 1); }, "non-object"},
        {[&] { object.Add(1); }, "non-array"},
        {[&] { object.SetField(0, 1); }, "non-ARRAY"},
        {[&] { array.RemoveField("a"); }, "non-object"},
        {[&] { object.MergeTotalField(JSONObject::None()); }, "can't merge"},
    };
    for (const auto& [change, logged] : kCases) {
        engine::LogCapture log;
        change();
        EXPECT_TRUE(log.Contains(logged)) << logged;
    }
    EXPECT_THROW(number.Clear(), engine::NotSupportedError);
    EXPECT_EQ(object.ToString() + array.ToString() + number.ToString(), "{}[]1");
}

TEST(JsonValue, ArraysGrowAndObjectsTakeFields) {
    JSONObject array("[1]");
    // Setting a position past the end fills the gap with nulls: from one element to index 3 means
    // nulls at 1 and 2.
    array.SetField(3, "x");
    array.Add(array[0]);
    EXPECT_EQ(array.ToString(), R"([1,null,null,"x",1])");

    JSONObject object(R"({"a":1,"b":2})");
    // AddTotalField leaves members that exist alone, so "b" stays 2; MergeTotalField below
    // overwrites it with 3.
    object.AddTotalField(R"({"b":3,"c":4})");
    EXPECT_EQ(object.ToString(), R"({"a":1,"b":2,"c":4})");
    object.MergeTotalField(R"({"b":3,"d":5})");
    EXPECT_EQ(object.ToString(), R"({"a":1,"b":3,"c":4,"d":5})");
}

// The order of an object in the plainest form: places, and a stack of those given up.
struct Places {
    std::vector<std::optional<std::pair<std::string, int>>> all;
    // Holds the indexes of exactly the empty places in `all`, the last one freed at the back.
    std::vector<size_t> free;

    // An existing key changes its value in place; a new one takes the last freed place, or the end
    // if none is free. With a, b, c stored and a, then c removed, the stack is 0, 2: the next new
    // key goes to place 2 and the one after it to place 0.
    void Set(const std::string& key, int value) {
        for (auto& place : all)
            if (place && place->first == key) {
                place->second = value;
                return;
            }
        if (free.empty()) {
            all.emplace_back(std::pair(key, value));
            return;
        }
        all[free.back()].emplace(key, value);
        free.pop_back();
    }
    // Empties the place instead of erasing it, because erasing would shift the later places and
    // make the indexes in `free` wrong.
    void Remove(const std::string& key) {
        for (size_t i = 0; i < all.size(); ++i)
            if (all[i] && all[i]->first == key) {
                all[i].reset();
                free.push_back(i);
            }
    }
    std::string Print() const {
        std::string text;
        for (const auto& place : all)
            if (place)
                text += (text.empty() ? "\"" : ",\"") + place->first + "\":" + std::to_string(place->second);
        return "{" + text + "}";
    }
};

TEST(JsonValue, NewKeysTakeThePlacesFreedLast) {
    // The fixed seed makes each run take the same steps.
    std::mt19937 random(5);
    for (int size : {4, 30, 300}) {
        JSONObject object(Type::OBJECT);
        Places places;
        for (int step = 0; step < 1000; ++step) {
            // The cast can give a negative number, and the remainder keeps the sign: a size of 4
            // yields -3 to 3, seven different keys. Odd numbers make short keys and even ones long
            // keys.
            const int number = static_cast<int>(random()) % size;
            const std::string key = (number % 2 ? "k" : "a key that is longer ") + std::to_string(number);
            if (random() % 3) {
                object.AddField(key, step);
                places.Set(key, step);
            } else {
                object.RemoveField(key);
                places.Remove(key);
            }
            if (random() % 300 == 0) {
                object.Clear();
                // Clearing also forgets the freed places, so new keys start again from the front.
                places = {};
            }
            // The quotes around the key keep "k1" from being found inside "k11".
            ASSERT_EQ(object.HasField(key), places.Print().find("\"" + key + "\"") != std::string::npos);
            ASSERT_EQ(object.ToString(), places.Print());
        }
        // Parsing the printed text closes the gaps but must keep the order.
        EXPECT_EQ(JSONObject(places.Print()).ToString(), places.Print());
    }
}

TEST(JsonValue, ThreadsParsePrintAndHoldTheSameTree) {
    const std::string text = R"({"name":"a text of some length","list":[1,2.5,{"a":"b"}]})";
    const JSONObject shared(text);
    // Declared after the text and the shared value, so the threads are joined before either of
    // them is destroyed.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int round = 0; round < 500; ++round) {
                JSONObject own(text);
                // Puts a part of the shared tree into a tree of this thread, so all four threads
                // take and release the same nodes at once.
                own.AddField("shared", shared["list"][2]);
                own.AddField("text", shared["name"]);
                EXPECT_EQ(own["text"].AsString(), "a text of some length");
                EXPECT_EQ(shared["list"].ToString(), R"([1,2.5,{"a":"b"}])");
            }
        });
}

TEST(JsonValue, PartsOutliveTheirDocument) {
    JSONObject part;
    JSONObject text;
    {
        JSONObject document(R"({"part":{"list":[1,"a text of some length"]},"rest":[[],{}]})");
        part = document["part"];
        text = part["list"][1];
    }
    // The part is still a working container after its document is gone, and not merely readable.
    part["list"].Add(JSONObject::StringJson("another text of some length"));
    EXPECT_EQ(part.ToString(), R"({"list":[1,"a text of some length","another text of some length"]})");
    // Now the text handle alone keeps the string alive.
    part = {};
    EXPECT_EQ(text.AsString(), "a text of some length");
}

struct Point : game::BaseData {
    int32_t x = 0;
    // Sets x even when it reports failure; a missing "x" leaves the default that GetLong returns.
    bool TryParse(const JSONObject& json) override {
        x = static_cast<int32_t>(json.GetLong("x"));
        return json.HasField("x");
    }
    std::string ToString() const { return "{\"x\":" + std::to_string(x) + "}"; }
};

TEST(JsonValue, AFewListsInEachOtherDontFillTheMemory) {
    // Each round puts the value into a list twice, so 60 rounds describe 2^60 ones. Written out as
    // JSON that could not be held, and the conversion has to refuse it.
    engine::Value wide = 1;
    for (int i = 0; i < 60; ++i)
        wide = engine::List{wide, wide};
    EXPECT_THROW(game::ToJson(wide), engine::ArgumentError);
}

TEST(JsonCollections, AreFilledFromJson) {
    std::vector<int32_t> numbers;
    // An object can fill a list too: its values are taken in member order and the names are
    // dropped.
    EXPECT_TRUE(BaseDataUtil::TryParse(R"({"b":2,"a":1})", numbers));
    EXPECT_EQ(numbers, (std::vector<int32_t>{2, 1}));
    // A value of the wrong shape returns false and empties the list, unlike the map below, which
    // stays as it was when the conversion throws.
    EXPECT_FALSE(BaseDataUtil::TryParse(12, numbers));
    EXPECT_TRUE(numbers.empty());

    std::map<int64_t, std::string> names;
    // Names become numbers, with spaces around them and a plus sign accepted. That is why "1" and
    // "01" clash in the cases below.
    EXPECT_TRUE(BaseDataUtil::TryParse(R"({" +5 ":"five","-1":"less"})", names));
    EXPECT_EQ(names, (std::map<int64_t, std::string>{{-1, "less"}, {5, "five"}}));
    const auto before = names;
    for (const char* bad :
         {R"({"1":"a","01":"b"})", R"({"x":"a"})", R"({"1":2})", R"({"+-1":"a"})", R"(["a"])"})
        EXPECT_THROW(BaseDataUtil::TryParse(bad, names), engine::Error) << bad;
    EXPECT_EQ(names, before);

    std::map<std::string, Point> points;
    // One bad entry makes the result false, but the good ones are kept: "a" and "c" are there and
    // "b" is left out.
    EXPECT_FALSE(BaseDataUtil::TryParse(R"({"a":{"x":1},"b":{},"c":{"x":3}})", points));
    EXPECT_EQ(points.size(), 2u);
    EXPECT_EQ(points["c"].x, 3);
}

TEST(JsonCollections, TurnIntoJson) {
    // Strings are parsed like any text given to a JSONObject, so "123" turns into a number.
    EXPECT_EQ(BaseDataUtil::ToJson(std::map<std::string, std::string>{{"a", "123"}, {"b", "abc"}}).ToString(),
              R"({"a":123,"b":"abc"})");
    // 2^53 + 1 has no exact double, so reading it as one gives 2^53.
    EXPECT_EQ(BaseDataUtil::ToJson(std::vector<int64_t>{(int64_t{1} << 53) + 1})[0].AsDouble(), 0x1p53);
    Point point;
    point.x = 4;
    EXPECT_EQ(BaseDataUtil::ToJson(std::map<int32_t, Point>{{-7, point}}).ToString(), R"({"-7":{"x":4}})");
}

}  // namespace
