/*
 * Checks how the binary form of JSON is read and merged. Small helpers build the bytes by hand: a
 * type byte, then the value, or a 32-bit count followed by that many items. The tests pass those
 * bytes either to a JSONObject constructor, which builds a new value, or to Merge, which applies
 * them to an existing one. Since the helpers nest as plain strings, a damaged input is made by
 * lying about a count, cutting bytes off or leaving the last value out.
 */
#include <gtest/gtest.h>

#include <string>

#include "core/json/json.h"
#include "platform/system/log.h"

using game::JSONObject;

namespace {

// Copies the value's bytes as they lie in memory, so the result has the byte order of the machine
// that runs the test. The size of T decides how many bytes follow the type, which is why callers
// name T explicitly.
template <class T>
std::string Raw(char type, T value) {
    return type + std::string(reinterpret_cast<const char*>(&value), sizeof value);
}
std::string Text(const std::string& text) {
    return Raw(13, static_cast<uint32_t>(text.size())) + text;
}
std::string Array(uint32_t count, const std::string& items) {
    return Raw(14, count) + items;
}
std::string Table(uint32_t count, const std::string& entries) {
    return Raw(15, count) + entries;
}

// A null is its type byte alone; true (0x0A) and false (0x0B) are written the same way in the
// cases below.
const std::string kNull(1, 12);

// Besides one value per type, the cases fix some edges: bytes after a complete value are ignored,
// a count with its top bit set reads as an empty array, and a repeated key keeps its first place
// but takes the last value, so "a" prints first and is true.
TEST(JsonBinary, ReadsEveryType) {
    const struct {
        std::string bytes;
        engine::TinyJSON::Kind kind;
        const char* printed;
    } kCases[] = {
        {Raw<int8_t>(0, -1), engine::TinyJSON::Kind::INT, "-1"},
        {Raw<uint8_t>(1, 255), engine::TinyJSON::Kind::UINT, "255"},
        {Raw<int16_t>(2, -2), engine::TinyJSON::Kind::INT, "-2"},
        {Raw<uint16_t>(3, 65535), engine::TinyJSON::Kind::UINT, "65535"},
        {Raw<int32_t>(4, INT32_MIN), engine::TinyJSON::Kind::INT, "-2147483648"},
        {Raw<uint32_t>(5, UINT32_MAX), engine::TinyJSON::Kind::UINT, "4294967295"},
        {Raw<int64_t>(6, -5), engine::TinyJSON::Kind::LONG, "-5"},
        {Raw<uint64_t>(7, UINT64_MAX), engine::TinyJSON::Kind::ULONG, "18446744073709551615"},
        {Raw<double>(9, 2.5), engine::TinyJSON::Kind::DOUBLE, "2.5"},
        {Text("x\n"), engine::TinyJSON::Kind::STRING, "\"x\\n\""},
        {Array(2, "\x0A\x0B") + "ignored", engine::TinyJSON::Kind::ARRAY, "[true,false]"},
        {Array(0x80000000, ""), engine::TinyJSON::Kind::ARRAY, "[]"},
        {Table(3, Text("a") + kNull + Text("b") + Array(1, Table(0, "")) + Text("a") + "\x0A"),
         engine::TinyJSON::Kind::TABLE, R"({"a":true,"b":[{}]})"},
    };
    for (const auto& [bytes, kind, printed] : kCases) {
        const JSONObject json(bytes, true);
        EXPECT_EQ(json.node().GetKind(), kind) << printed;
        EXPECT_EQ(json.ToString(), printed);
    }
}

TEST(JsonBinary, DamagedInputIsANullAndNoChange) {
    // A million arrays of one item each, with the innermost item missing.
    std::string deep;
    for (int i = 0; i < 1'000'000; ++i)
        deep += Array(1, "");
    // In turn: types that are not accepted, too few bytes for the type, a text length with its top
    // bit set, a text short of its last character, counts far beyond the bytes present, a key that
    // is not text, and the endless nesting.
    const std::string cases[] = {Raw<float>(8, 1),
                                 "\x10",
                                 Raw<int8_t>(4, 1),
                                 Raw<uint32_t>(13, 0x80000000) + "x",
                                 Text("abc").substr(0, 7),
                                 Array(0x7FFFFFFF, "\x0A"),
                                 Table(0x7FFFFFFF, Text("a") + "\x0A"),
                                 Table(1, Array(0, "") + "\x0A"),
                                 deep};
    JSONObject target(R"({"a":1})");
    for (const std::string& bytes : cases) {
        const JSONObject json(bytes, true);
        EXPECT_TRUE(json.IsNull());
        // Capturing starts after the constructor has run, so the message found below must come
        // from Merge.
        engine::LogCapture log;
        EXPECT_FALSE(target.Merge(bytes));
        EXPECT_TRUE(log.Contains("JSON FORMAT ERROR2!"));
    }
    EXPECT_EQ(target.ToString(), R"({"a":1})");
    // With its innermost value in place the same nesting is valid: a million brackets on each side
    // and the four letters of null make 2,000,004 characters.
    EXPECT_EQ(JSONObject(deep + kNull, true).ToString().size(), 2'000'004u);
}

TEST(JsonBinary, ChangeSetsMergeIntoTheValue) {
    JSONObject json(R"({"a":{"x":1,"y":2},"b":2,"c":[1]})");
    const JSONObject inner = json["a"];
    // In a change set null removes a member and a table merges into a table. Removing "x" frees
    // the first place of "a", which "z" takes; removing "b" frees the place that "d" takes.
    // Removing the unknown "none" does nothing, and "c" turns from an array into an object where
    // it stands.
    const std::string change =
        Table(5, Text("a") + Table(2, Text("x") + kNull + Text("z") + "\x0A") + Text("b") + kNull +
                     Text("none") + kNull + Text("c") + Table(0, "") + Text("d") + Text("new"));
    EXPECT_TRUE(json.Merge(change));
    EXPECT_EQ(json.ToString(), R"({"a":{"z":true,"y":2},"d":"new","c":{}})");
    EXPECT_EQ(inner.ToString(), R"({"z":true,"y":2})") << "changed in place";
    EXPECT_TRUE(json.Merge(Table(0, "")));
    EXPECT_EQ(json.keys_count(), 3);

    // A change that is not a table replaces the whole value.
    EXPECT_TRUE(json.Merge(Raw<int8_t>(0, 5)));
    EXPECT_EQ(json.ToString(), "5");
    engine::LogCapture log;
    EXPECT_FALSE(json.Merge(change)) << "nothing to put members into";
    EXPECT_FALSE(json.Merge(""));
    // Both calls above fail, but only one of them logs the message.
    EXPECT_EQ(log.Count("JSON FORMAT ERROR2!"), 1);
}

}  // namespace
