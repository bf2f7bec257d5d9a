/*
 * Drives ObjectPool, a cache with a size limit, with small integers as objects, and logs its
 * callbacks as text. GetObjectHash yields the keys from the least to the most recently used, so
 * Keys shows who is next to go.
 */
#include "resources/object_pool.h"

#include <gtest/gtest.h>

#include "engine_test.h"

namespace game {
namespace {

using Pool = ObjectPool<std::string, std::shared_ptr<int>>;

std::string Keys(const Pool& pool) {
    std::string keys;
    for (const auto& [key, object] : pool.GetObjectHash())
        keys += key;
    return keys;
}

TEST(ObjectPoolTest, LetsTheLeastRecentlyUsedGo) {
    Pool pool(2);
    std::string log;
    pool.HandlePreAddCallback = [&] { log += "+"; };
    pool.HandleRemove = [&](const std::string& key, const auto& object) {
        // The mark would show a key that is still in the pool while its removal is told. The
        // expected log has none, so the entry is out first.
        log += key + std::to_string(*object) + (pool.ContainsKey(key) ? "!" : "");
    };
    pool.AddObject("a", std::make_shared<int>(1));
    pool.AddObject("b", std::make_shared<int>(2));
    // Reading counts as use: the order becomes b, a, and so c pushes b out.
    EXPECT_TRUE(pool["a"]);
    pool.AddObject("c", std::make_shared<int>(3));
    EXPECT_EQ(Keys(pool), "ac");
    pool.AddObject("a", std::make_shared<int>(4));  // replaced without a word
    EXPECT_EQ(Keys(pool), "ca");
    pool.DeleteObject("a");
    pool.DeleteObject("a");
    EXPECT_EQ(log, "+++b2+a4");

    std::shared_ptr<int> untouched = std::make_shared<int>(9);
    EXPECT_FALSE(pool.GetObject("a", untouched));
    EXPECT_EQ(*untouched, 9);
    pool.AddObject("gone", nullptr);
    EXPECT_FALSE(pool.GetObject("gone", untouched));
    EXPECT_FALSE(pool.ContainsKey("gone"));
}

TEST(ObjectPoolTest, AsksBeforeAnythingGoes) {
    Pool pool(3);
    std::string allowed;
    std::string removed;
    pool.CanRemove = [&](const std::string& key, const auto&) {
        return allowed.find(key) != std::string::npos;
    };
    pool.HandleRemove = [&](const std::string& key, const auto&) {
        removed += key;
        // "b" turns out to be in use.
        if (key == "b") pool.AddObject(key, std::make_shared<int>(7));
    };
    for (const char* key : {"a", "b", "c", "d", "e"})
        pool.AddObject(key, std::make_shared<int>(0));
    EXPECT_EQ(Keys(pool), "abcde");

    allowed = "bdef";
    pool.AddObject("f", std::make_shared<int>(0));
    // Six entries for three places: b, d and e are the oldest that may go. Its handler puts b
    // back, which ends up last, so four remain.
    EXPECT_EQ(removed, "bde");
    EXPECT_EQ(Keys(pool), "acfb");
    EXPECT_EQ(*pool["b"], 7);

    allowed = "b";
    pool.AddObject("g", std::make_shared<int>(0));  // pushes nobody out for ever
    // Here b goes and comes back once. It is not tried again in the same call, though five entries
    // are left.
    EXPECT_EQ(removed, "bdeb");
    EXPECT_EQ(Keys(pool), "acfgb");
}

TEST(ObjectPoolTest, BundlesLeaveTogether) {
    Pool pool(3);
    pool.CanRemove = [](auto&&...) { return true; };
    std::string removed;
    pool.HandleRemove = [&](const std::string& key, const auto&) { removed += key; };
    const std::pair<const char*, const char*> entries[] = {{"a", "x"}, {"b", "y"}, {"c", "x"}, {"d", "y"}};
    for (const auto& [key, bundle] : entries)
        pool.AddObject(key, std::make_shared<int>(0), bundle);
    EXPECT_EQ(Keys(pool), "bd");
    // The fourth entry pushes out a, and c goes with it because both belong to x. HandleRemove is
    // called for a alone.
    EXPECT_EQ(removed, "a");
}

}  // namespace
}  // namespace game
