#include <cstddef>

#include "battle/fighting_test.h"

// Only a build with sanitizers has it.
extern "C" __attribute__((weak)) int __sanitizer_install_malloc_and_free_hooks(
    void (*)(const volatile void*, size_t), void (*)(const volatile void*));

namespace game {
namespace {

thread_local int s_allocations = 0;  // downloads may still be written down beside the frames

TEST_F(FightingTest, BattleAtRestAllocatesNothing) {
    if (!__sanitizer_install_malloc_and_free_hooks) GTEST_SKIP();
    // They can see each other, but can't walk.
    const Fighter statue{1, 1000, EnumCommanderType::Fighter, 1, 1, 0};
    Open({statue}, {{1, 10, 10}, {1, 20, 10}, {1, 30, 30}}, {{1, 90, 90}, {1, 80, 90}});
    Send("action_battle_begin");
    Frames(100);
    static const int installed = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, size_t) { ++s_allocations; }, [](const volatile void*) {});
    ASSERT_TRUE(installed);
    s_allocations = 0;
    Frames(600);
    EXPECT_EQ(s_allocations, 0);
}

}  // namespace
}  // namespace game
