/*
 * Checks that asking again from the same place makes the earlier question unwanted, as does the
 * end of the place itself.
 */
#include "platform/engine/last_asked.h"

#include <gtest/gtest.h>

using engine::LastAsked;

TEST(LastAsked, OnlyTheNewestQuestionOfAPlaceWhichStillStandsIsWanted) {
    auto place = std::make_unique<LastAsked>();
    const auto first = place->Ask();
    EXPECT_TRUE(first);
    const auto second = place->Ask();
    EXPECT_FALSE(first);
    EXPECT_TRUE(second);
    EXPECT_TRUE(LastAsked(*place).Ask());
    EXPECT_TRUE(second) << "a copy asks for itself";
    place.reset();
    EXPECT_FALSE(second);

    struct Thing : engine::Object {
    } one, other;
    const auto picture = LastAsked::For(&one, "picture");
    // None of these results is kept. The sweeping must spare "picture", which is still held, and
    // another name on the same object doesn't replace it.
    for (int i = 0; i < 200; ++i)
        LastAsked::For(&other, std::to_string(i));  // sweeps what nobody waits for
    const auto shader = LastAsked::For(&one, "shader");
    EXPECT_TRUE(picture);
    LastAsked::For(&one, "picture");
    EXPECT_FALSE(picture);
    EXPECT_TRUE(shader);
}
