/*
 * Checks that listeners are told in the order they came, and what happens when an event changes
 * while it is being told. The first test writes the whole list out as text, so one string shows
 * both who is left and in which order. The second lets listeners change or destroy their own event
 * in mid-call.
 */
#include "platform/engine/listeners.h"

#include <gtest/gtest.h>

#include <string>

#include "platform/engine/function.h"

namespace {

struct Letter {
    char name = 0;
    int number = 0;
    // The number takes no part in equality: {'a'} matches a1, a2 and a3 alike, and the numbers
    // left over tell which one was taken.
    bool operator==(const Letter& other) const { return name == other.name; }
};
struct HashOf {
    // Three values for five names force collisions: 'a' (97) and 'd' (100) both give 1.
    size_t operator()(const Letter& letter) const { return static_cast<size_t>(letter.name % 3); }
};
using Crowd = engine::Listeners<Letter, HashOf>;

std::string Heard(const Crowd& crowd) {
    std::string all;
    crowd.ForEach([&](const Letter& letter) { all += letter.name + std::to_string(letter.number); });
    return all;
}

}  // namespace

TEST(Listeners, ComeAndGoInAnyOrderWhateverTheSizeOfTheCrowd) {
    for (int others : {0, 100}) {
        Crowd crowd;
        for (int i = 0; i < others; ++i)
            crowd.Add({'x', i});
        for (int i = 1; i <= 3; ++i)
            for (char name : {'a', 'b', 'c'})
                crowd.Add({name, i});
        EXPECT_FALSE(crowd.RemoveLatest({'d'}));
        // Takes a3; the calls below take b1, c1 and c2, while b4 joins at the end.
        EXPECT_TRUE(crowd.RemoveLatest({'a'}));
        EXPECT_TRUE(crowd.RemoveFirst({'b'}));
        crowd.Add({'b', 4});
        EXPECT_TRUE(crowd.RemoveFirst({'c'}));
        EXPECT_TRUE(crowd.RemoveFirst({'c'}));
        for (int i = 0; i < others; ++i)
            EXPECT_TRUE(crowd.RemoveLatest({'x'}));
        EXPECT_FALSE(crowd.RemoveLatest({'x'}));
        EXPECT_EQ(Heard(crowd), "a1a2b2b3c3b4") << "beside " << others;
        EXPECT_EQ(crowd.Size(), 6u);
        EXPECT_EQ(Heard(Crowd(crowd)), "a1a2b2b3c3b4");
    }
}

TEST(Listeners, WhoHasGoneHearsNothingMoreAndWhoHasComeTheNextMessage) {
    engine::Event<> event;
    std::string heard;
    auto say = [&](char name) { return engine::Function<void()>([&heard, name] { heard += name; }); };
    const auto b = say('b'), c = say('c'), d = say('d');
    event.Add([&] {
        heard += 'a';
        // b is gone before its turn comes, and d, added in the same call, has to wait for the next
        // one.
        event.Remove(b);
        event.Add(d);
    });
    event.Add(b);
    event.Add(c);
    event();
    EXPECT_EQ(heard, "ac");
    heard.clear();
    event();
    EXPECT_EQ(heard, "acd");

    auto last = std::make_unique<engine::Event<>>();
    heard.clear();
    last->Add([&] { last.reset(); });
    last->Add(b);
    (*last)();
    EXPECT_EQ(heard, "b") << "the rest of a crowd whose owner has ended is still told";

    // Unlike the end of the owner above, Clear silences the rest at once: b is not told.
    event.Set([&] {
        event.Clear();
        heard += 'e';
    });
    event.Add(b);
    heard.clear();
    event();
    EXPECT_EQ(heard, "e");
    EXPECT_TRUE(event.Empty());
}
