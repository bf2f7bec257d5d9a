/*
 * Checks that structs go to JSON and back. Each struct names its fields once in a Describe
 * function, and these descriptions, registered before the first use, serve both writing and
 * reading.
 */
#include "platform/engine/record.h"

#include "engine_test.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/math.h"

namespace engine {
namespace {

struct Shot {
    int64_t id = 0;
    float speed = 1;
    Vector3 from;
    // Not described, so it is absent from the written text.
    int unread = 5;
};
void Describe(Class<Shot>& c) {
    c.Field("id", &Shot::id).Field("speed", &Shot::speed).Field("from", &Shot::from);
}

struct Battle {
    std::string title = "none";
    std::vector<Shot> shots;
    std::vector<int> ids;
    bool won = false;
    int count = 0;
    // Runs before the fields are written, which is why the expected title ends in an exclamation
    // mark.
    void BeforeWriting() { title += "!"; }
    // The count is not described either; it is worked out once the shots have been read.
    void AfterReading() { count = static_cast<int>(shots.size()); }
};
void Describe(Class<Battle>& c) {
    c.Field("title", &Battle::title)
        .Field("shots", &Battle::shots)
        .Field("ids", &Battle::ids)
        .Field("won", &Battle::won);
}

TEST(Record, KeepsOrderDefaultsAndNestedStructs) {
    DescribeEngine();
    DescribeAll<Shot, Battle>();
    // The id is 2^60 + 1, which a double cannot hold exactly, so a detour through floating point
    // would show.
    Battle battle{.title = "a\"\n",
                  .shots = {{.id = (int64_t{1} << 60) + 1, .speed = 0.1F, .from = {1, 2.5F, 3}}}};
    std::string text = ToJson(battle);
    EXPECT_EQ(
        text,
        R"({"title":"a\"\n!","shots":[{"id":1152921504606846977,"speed":0.1,"from":{"x":1,"y":2.5,"z":3}}],)"
        R"("ids":[],"won":false})");
    Battle back = FromJson<Battle>(text);
    EXPECT_EQ(ToJson(back.shots[0]), ToJson(battle.shots[0]));
    EXPECT_EQ(back.count, 1);

    // An unknown key is skipped, and what the text leaves out keeps its initial value, also inside
    // a nested shot.
    Battle partial = FromJson<Battle>(R"({"other": [1], "ids": [3, 4], "shots": [{"id": 2}]})");
    EXPECT_EQ(partial.title, "none");
    EXPECT_EQ(partial.ids, (std::vector<int>{3, 4}));
    EXPECT_EQ(partial.shots.at(0).speed, 1);
    for (const char* bad : {"", "[1]", "{", R"({"won": "yes"})", R"({"shots": 3})"})
        EXPECT_THROW(FromJson<Battle>(bad), Error) << bad;
}

}  // namespace
}  // namespace engine
