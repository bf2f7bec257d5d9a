/*
 * Keeps the analytics events in one table, MAT_EVENTS, and builds the enum from it. The source
 * file expands the same rows into names and prices, so the three can't drift apart. The numbers
 * matter beyond identity, because IsPurchase tests a range of them.
 */
#pragma once

#include <cstdint>
#include <string>

namespace game {

// The events that analytics count: name, number, and the price in US dollars of a purchase. Services know an
// event by its name.
#define MAT_EVENTS(X)                               \
    X(FINISH_FIRST_GUIDE_STAGE, 0, 0)               \
    X(FINISH_ACADEMY_GUIDE_STAGE, 1, 0)             \
    X(FINISH_MILITARY_GUIDE_STAGE, 2, 0)            \
    X(FINISH_HERO_HALL_GUIDE_STAGE, 3, 0)           \
    X(FINISH_LEVEL_UP_KING_SKILL_GUIDE_STAGE, 4, 0) \
    X(FINISH_CONSTRUCT_FORGE_STAGE, 5, 0)           \
    X(FINISH_OPEN_DRAGON_CITY, 6, 0)                \
    X(FINISH_CONSTRUCT_DRAGON_FORGE, 7, 0)          \
    X(FINISH_OCCUPY_RESOURCE, 8, 0)                 \
    X(FINISH_ASSIGN_HERO_SKILL, 9, 0)               \
    X(FINISH_ALL_GUIDE_STAGE, 10, 0)                \
    X(OPEN_GAME, 11, 0)                             \
    X(DAILY_FIRST_OPEN, 12, 0)                      \
    X(BUY_50_GEMS, 13, 4.99f)                       \
    X(BUY_100_GEMS, 14, 9.99f)                      \
    X(BUY_240_GEMS, 15, 19.99f)                     \
    X(BUY_375_GEMS, 16, 29.99f)                     \
    X(BUY_665_GEMS, 17, 49.99f)                     \
    X(BUY_1600_GEMS, 18, 99.99f)                    \
    X(BUY_10_GEMS, 19, 0.99f)                       \
    X(BUY_20_GEMS, 20, 1.99f)                       \
    X(BUY_30_GEMS, 21, 2.99f)                       \
    X(BUY_130_GEMS, 22, 12.99f)                     \
    X(BUY_150_GEMS, 23, 0.99f)                      \
    X(BUY_170_GEMS, 24, 14.99f)                     \
    X(BUY_300_GEMS, 25, 29.99f)                     \
    X(BUY_400_GEMS, 26, 39.99f)                     \
    X(BUY_550_GEMS, 27, 39.99f)                     \
    X(CASTLE_6, 28, 0)                              \
    X(CASTLE_9, 29, 0)                              \
    X(CASTLE_14, 30, 0)                             \
    X(CASTLE_20, 31, 0)                             \
    X(CASTLE_25, 32, 0)                             \
    X(AchievedLevel, 50, 0)                         \
    X(SpentCredits, 51, 0)                          \
    X(UnlockedAchievement, 52, 0)                   \
    X(CompletedRegistration, 53, 0)                 \
    X(CompletedTutorial, 54, 0)                     \
    X(GameGroupCreate, 55, 0)                       \
    X(GameGroupJoin, 56, 0)                         \
    X(InitiatedCheckout, 57, 0)                     \
    X(Purchased, 58, 0)                             \
    X(PurchaseCancelled, 59, 0)                     \
    X(Pass_Thousand_Needles, 100, 0)                \
    X(Pass_Crooked_Forest, 101, 0)                  \
    X(Pass_Moai_Ruins, 102, 0)                      \
    X(Pass_Hoodoos, 103, 0)
// A row such as X(BUY_50_GEMS, 13, 4.99f) becomes BUY_50_GEMS = 13, and the price is dropped here.
// As each number is explicit, rows can move without changing values. Two rows with one number
// would pass in the enum but give the switches in NameOf and PriceOf duplicate cases, which don't
// compile.
enum class MATEvent : int32_t {
#define X(name, number, price) name = number,
    MAT_EVENTS(X)
#undef X
};

// A number that is no event is named by its digits.
std::string NameOf(MATEvent event);
// US dollars; 0 for what is no purchase.
float PriceOf(MATEvent event);
// Tests the numbers 13 to 27, both included, and not the price. DAILY_FIRST_OPEN at 12 and
// CASTLE_6 at 28 border the range, so it has no free number at either end. A purchase given a
// number elsewhere needs a change here, or it is treated as an ordinary event even with a price in
// its row. Purchased, at 58, is no purchase in this sense.
inline bool IsPurchase(MATEvent event) {
    return event >= MATEvent::BUY_50_GEMS && event <= MATEvent::BUY_550_GEMS;
}

}  // namespace game
