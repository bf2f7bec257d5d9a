/*
 * Tests the TinyJSON parser and printer, mostly by parsing a text and comparing what is printed.
 * Fixed cases pin down the accepted texts, number kinds, digits and escapes; others cover shared
 * containers and extreme depth. Random numbers are compared with the C library and random texts
 * with JsonReference, both from fixed seeds, so that a failure can be repeated.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <cstring>
#include <limits>
#include <random>

#include "platform/json/json_reference.h"
#include "platform/json/parser.h"
#include "platform/json/printer.h"

using engine::TinyJSON::Kind;
using engine::TinyJSON::Node;

namespace {

// The parser is gone when this returns, so the node has to outlive it.
Node Parse(std::string_view text) {
    return engine::TinyJSON::Parser().Load(text);
}
std::string Print(const Node& node, bool pretty = false, bool escape = false) {
    return engine::TinyJSON::Printer(pretty, escape).String(node);
}

TEST(JsonText, ReadsWhatItShouldAndRefusesTheRest) {
    // A node without a value prints as an empty string, so one column covers both outcomes.
    // Missing closing brackets at the end, stray marks outside of the value and anything after a
    // NUL are tolerated; of repeated keys the last value wins, in the place of the first.
    const struct {
        std::string_view text;
        const char* printed;  // empty: no value
    } kCases[] = {
        {R"( { "a" : [ 1 , true , null , "x" ] } )", R"({"a":[1,true,null,"x"]})"},
        {"[1/*x*/,2]", "[1,2]"},
        {"/***/1/* * / */", "1"},
        {R"({"a":1)", R"({"a":1})"},
        {R"({"a":1,"b")", R"({"a":1})"},
        {R"({"a":1,"b":)", R"({"a":1})"},
        {"[1,[2,", "[1,[2]]"},
        {"]1", "1"},
        {",1,:}", "1"},
        {std::string_view("[1]\0!", 5), "[1]"},
        {std::string_view("[1\0]", 4), "[1]"},
        {R"({"a":1,"b":2,"a":3})", R"({"a":3,"b":2})"},
        {"//x", ""},
        {"/*", ""},
        {"/*\x01*/1", ""},
        {"1 2", ""},
        {"1:", ""},
        {"[1,]", ""},
        {R"({"a":1,})", ""},
        {"{a:1}", ""},
        {"{1:1}", ""},
        {R"({"a" 1})", ""},
        {"[1}", ""},
        {"[1 2]", ""},
        {"tru", ""},
        {"truex", ""},
        {"\"a\tb\"", ""},
        {"\"a", ""},
        {R"("\x")", ""},
        {R"("\u12g4")", ""},
        {std::string_view("\"a\0\"", 4), ""},
        {"\x01", ""},
        {"", ""},
        {" \n", ""},
        {"/**/", ""},
        {"]", ""},
    };
    for (const auto& [text, printed] : kCases)
        EXPECT_EQ(Print(Parse(text)), printed) << text;
}

TEST(JsonText, NumbersHaveTheKindAndValueThatPeersExpect) {
    // Without a sign, numbers are UINT up to 4294967295 and LONG beyond. With a minus they are INT
    // down to -2147483647, so -2147483648 is already LONG. Integers too large stop at
    // 9223372036854775807 with their sign, one short of the least 64-bit value. An overflowing
    // double prints as 1E+309, which overflows again when read.
    const struct {
        const char* text;
        Kind kind;
        const char* printed;
    } kCases[] = {
        {"0", Kind::UINT, "0"},
        {"4294967295", Kind::UINT, "4294967295"},
        {"4294967296", Kind::LONG, "4294967296"},
        {"-0", Kind::INT, "0"},
        {"-2147483647", Kind::INT, "-2147483647"},
        {"-2147483648", Kind::LONG, "-2147483648"},
        {"9223372036854775807", Kind::LONG, "9223372036854775807"},
        {"9999999999999999999", Kind::LONG, "9223372036854775807"},
        {"-99999999999999999999", Kind::LONG, "-9223372036854775807"},
        {"1.0", Kind::DOUBLE, "1"},
        {"1e2", Kind::DOUBLE, "100"},
        {"-0.5E+1", Kind::DOUBLE, "-5"},
        {"0.1", Kind::DOUBLE, "0.1"},
        {"12345.678e-2", Kind::DOUBLE, "123.45678"},
        {"1e309", Kind::DOUBLE, "1E+309"},
        {"1e-400", Kind::DOUBLE, "0"},
        {"0.0e999", Kind::DOUBLE, "0"},
        {"1e99999999999999999999", Kind::DOUBLE, "1E+309"},
    };
    for (const auto& [text, kind, printed] : kCases) {
        const Node node = Parse(text);
        EXPECT_EQ(node.GetKind(), kind) << text;
        EXPECT_EQ(Print(node), printed) << text;
    }
    // An exponent directly after a leading zero is refused here, though ReadJson accepts "0e1".
    for (const char* text : {"01", "0e1", "1.", ".5", "+1", "-", "1e", "1e+", "1.e1", "0x1", "1a", "-a"})
        EXPECT_FALSE(Parse(text).IsAny()) << text;
}

TEST(JsonText, DoublesPrintWithFifteenDigits) {
    // The plain form serves exponents from -4 to 14 after rounding: 999999999999999.9 has sixteen
    // digits, rounds up to 1 with exponent 15 and so prints as 1E+15.
    const struct {
        double value;
        const char* printed;
    } kCases[] = {{5, "5"},
                  {-0.0, "-0"},
                  {1e14, "100000000000000"},
                  {1.23456789012345678e17, "1.23456789012346E+17"},
                  {1e20, "1E+20"},
                  {0.0001, "0.0001"},
                  {0.00001, "1E-05"},
                  {1.0 / 3, "0.333333333333333"},
                  {999999999999999.9, "1E+15"},
                  {std::numeric_limits<double>::quiet_NaN(), "null"},
                  {-std::numeric_limits<double>::infinity(), "-1E+309"}};
    for (const auto& [value, printed] : kCases)
        EXPECT_EQ(Print(Node::NewNumber(value)), printed);

    // The C library rounds the same way, whatever the number.
    std::mt19937_64 random(1);
    for (int i = 0; i < 50000; ++i) {
        // Random bits reach all exponents, but mostly give huge or tiny values.
        uint64_t bits = random();
        double value;
        std::memcpy(&value, &bits, sizeof value);
        // Every other round takes a number of everyday size instead: an integer shifted right by 0
        // to 59 bits, with three decimals.
        if (i % 2) value = static_cast<double>(static_cast<int64_t>(bits) >> (bits % 60)) / 1000;
        // The C library writes infinities and NaN differently from this printer, so they are left
        // to the cases above.
        if (!std::isfinite(value)) continue;
        char expected[40];
        std::snprintf(expected, sizeof expected, "%.15G", value);
        ASSERT_EQ(Print(Node::NewNumber(value)), expected);
    }
}

TEST(JsonText, StringsAreDecodedAndQuoted) {
    EXPECT_EQ(Parse(R"("\u0041\u00e9\u20AC\b\f\n\r\t\"\/\\")").Text(), "A\u00e9\u20ac\b\f\n\r\t\"/\\");
    // A proper pair of surrogates becomes one character, and each half on its own becomes U+FFFD.
    EXPECT_EQ(Parse(R"("\ud83d\ude00 \ud83d \ude00\ud83d")").Text(), "😀 \uFFFD \uFFFD\uFFFD");
    EXPECT_EQ(Parse("\"a longer text with one escape, \\n, in its middle\"").Text(),
              "a longer text with one escape, \n, in its middle");

    const Node text = Node::NewString("/\x01\x1f\x7f\n\"\\\b\t\f\r 16 bytes and more \u00e9\U0001F600\xff");
    EXPECT_EQ(Print(text),
              "\"/\\u0001\\u001F\x7f\\n\\\"\\\\\\b\\t\\f\\r 16 bytes and more \u00e9\U0001F600\xff\"");
    EXPECT_EQ(
        Print(text, false, true),
        "\"/\\u0001\\u001F\x7f\\n\\\"\\\\\\b\\t\\f\\r 16 bytes and more \\u00E9\\uD83D\\uDE00\\uFFFD\"");
}

TEST(JsonText, PrettyTextIsIndentedWithTabs) {
    EXPECT_EQ(Print(Parse(R"({"a":1,"b":[true],"c":{},"d":[]})"), true),
              "{\n\t\"a\": 1,\n\t\"b\": [\n\t\ttrue\n\t],\n\t\"c\": {},\n\t\"d\": []\n}");
}

TEST(JsonText, AContainerMetTwiceCannotBePrinted) {
    Node tree = Node::NewTable();
    const Node shared = Node::NewArray();
    tree.Set("a", Node::NewString("a text too long for the node itself"));
    // The same string may appear twice; only containers are refused at a second meeting.
    tree.Set("b", tree.Get("a"));
    tree.Set("c", shared);
    EXPECT_NE(Print(tree), "");
    tree.Set("d", shared);
    EXPECT_EQ(Print(tree), "");
    // A table inside itself would never come to an end. The same check catches it, and the text is
    // empty as a whole, not cut short.
    tree.Set("d", tree);
    EXPECT_EQ(Print(tree), "");
    tree.Remove("d");
    // The refusal depends on the present tree alone, so it prints again once the loop is gone.
    EXPECT_NE(Print(tree), "");
}

TEST(JsonText, NestsAsDeepAsTheTextIsLong) {
    // At a million levels, code that calls itself once per level would be likely to run out of
    // stack.
    constexpr size_t kDepth = 1'000'000;
    std::string text;
    for (size_t i = 0; i < kDepth; ++i)
        text += i % 2 ? "[" : R"({"a":)";
    const Node tree = Parse(text);
    const std::string printed = Print(tree);
    // Nothing in the text is closed, so printing adds one bracket per level. The even depth
    // matters: the last piece is "[", whereas a last key without a value would be dropped.
    EXPECT_EQ(printed.size(), text.size() + kDepth);
    EXPECT_EQ(Print(Parse(printed)), printed);
    // Tabs grow with the square of the depth, to about 10^12 bytes here.
    EXPECT_EQ(Print(tree, true), "") << "the tabs alone would fill the memory";
}

TEST(JsonText, AgreesWithTheReferenceGrammar) {
    // Pieces of JSON in any order: most texts are wrong somewhere, and many only just.
    static const std::string_view kPieces[] = {
        "{",     "}",       "[",      "]",           ":",    ",",
        "{",     "}",       "[",      "]",           ":",    ",",
        "\"a\"", "\"b\"",   "\"a\":", "\"\\u00e9\"", "\"\\", "1",
        "0",     "-12.5e3", ".",      "e",           "-",    "true",
        "false", "null",    "nul",    " ",           "\n",   "/*c*/",
        "/",     "*/",      "\x01",   "\"",          "\x7f", std::string_view("\0", 1)};
    std::mt19937 random(3);
    int accepted = 0;
    for (int round = 0; round < 100000; ++round) {
        std::string text;
        for (size_t pieces = 1 + random() % 9; pieces; --pieces)
            text += kPieces[random() % std::size(kPieces)];
        const auto normal = JsonReference::Normalize(text);
        const Node node = Parse(text);
        // The reference tells a refused text from one without a value; the parser gives no value
        // for both.
        ASSERT_EQ(node.IsAny(), normal && !normal->empty()) << text;
        if (!node.IsAny()) continue;
        ++accepted;
        // The normal form is often spelled differently, so equal output shows that the same values
        // were found and not just that both were accepted.
        ASSERT_EQ(Print(node), Print(Parse(*normal))) << text;
    }
    // Keeps the comparison of values from passing merely because almost no text got that far.
    EXPECT_GT(accepted, 3000);
}

}  // namespace
