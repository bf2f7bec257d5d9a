/*
 * Checks the text search against std::string_view::find as the model, and replacing with fixed
 * examples.
 */
#include "platform/system/text_search.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(TextSearch, FindsWhatTheStandardLibraryFinds) {
    // The start runs up to 7, past the end of the longest text, where even an empty part isn't
    // found.
    for (const std::string_view text : {"", "a", "abcabc"})
        for (const std::string_view part :
             {std::string_view(), std::string_view("a"), std::string_view("ca")})
            for (size_t from = 0; from < 8; ++from)
                EXPECT_EQ(FindPart(text, part, from), text.find(part, from)) << text << part << from;
    EXPECT_EQ(FindPart({}, {}), 0u);
    EXPECT_EQ(Replaced("abcabc", "b", "--"), "a--ca--c");
    EXPECT_EQ(Replaced("abc", {}, "-"), "abc");
}

}  // namespace
}  // namespace engine
