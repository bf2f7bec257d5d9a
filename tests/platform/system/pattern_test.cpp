/*
 * Checks searching with patterns in UTF-8 text, in damaged text, and with patterns that are
 * malformed or too costly.
 */
#include "platform/system/pattern.h"

#include <gtest/gtest.h>

#include <string>

#include "platform/system/error.h"

namespace engine {
namespace {

TEST(Pattern, MatchesAnywhereAndInEveryScript) {
    const char* email = R"(^([a-zA-Z0-9][\w\.\-]*)@(((([\w]+[\-]*[\w]+)|([\w]))\.)+)([a-zA-Z]+)$)";
    // Patterns work on whole characters: \w takes ü, and the three bytes of U+65E5 are one dot.
    // The byte 0xFF is no character, so "a\xff" doesn't count as two.
    const struct {
        const char *expression, *text;
        bool found;
    } cases[] = {
        {email, "a.b-c@mail.example.org", true},
        {email, "a@b", false},
        {email, "jürgen@münchen.de", true},
        {"^[0-9a-zA-Z_]{6,15}$", "short", false},
        {"b+", "abbc", true},
        {"", "", true},
        {"^.$", "\xe6\x97\xa5", true},
        {"^..$", "a\xff", false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Pattern(c.expression).IsIn(c.text), c.found) << c.expression << " in " << c.text;
}

TEST(Pattern, DamagePartsATextIntoPieces) {
    const std::string text =
        "ab\xff\xc3"
        "ab\xe6\x97 b\xe6\x97\xa5";
    using Matches = std::vector<std::string>;
    // The dot doesn't take a damaged byte, so the first two b stand alone.
    EXPECT_EQ(Pattern("b.?").Matches(text), (Matches{"b", "b", "b\xe6\x97\xa5"}));
    // The edges of a piece aren't the edges of the text: only the very first a matches ^.
    EXPECT_EQ(Pattern("^a|b$").Matches(text), Matches{"a"});
    EXPECT_TRUE(Pattern("b.$").IsIn(text));
}

TEST(Pattern, BadAndEndlessOnesAreErrors) {
    EXPECT_THROW(Pattern("(a"), ArgumentError);
    // The nested repeats can share out the 100 letters in a huge number of ways before the ! fails
    // them all.
    EXPECT_THROW(Pattern("^(a+)+$").IsIn(std::string(100, 'a') + "!"), ArgumentError);
    EXPECT_TRUE(Pattern("^(a|b)*$").IsIn(std::string(10'000, 'a')));
    const std::string huge(200'000, 'a');
    // Few steps, each through the whole text: without a limit of its own this takes minutes.
    EXPECT_THROW(Pattern("^([\\w]+[\\-]*[\\w]+\\.)+$").IsIn(huge), ArgumentError);
    try {
        EXPECT_TRUE(Pattern("^(a|b)*$").IsIn(huge));
    } catch (const ArgumentError&) {
        // Too long is an answer as well; a crash is not.
    }
}

}  // namespace
}  // namespace engine
