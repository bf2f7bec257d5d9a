#pragma once

#include <vector>

#include "battle/fighting_test.h"

namespace game {

// Two armies that face each other, in the scene that the tests of fights use.
class Crowd : public FightingTest {
  public:
    // As many on each side, of all kinds; the distance in cells between the first rows.
    Crowd(int side, int hp, float speed, float distance) {
        engine::Log::SetPrinted(engine::LogLevel::Exception);
        engine::Random::Seed(5);
        const std::vector<Fighter> kinds{{100, hp, EnumCommanderType::Fighter, 1, 1, speed},
                                         {80, hp, EnumCommanderType::Ranger, 5, 1, speed},
                                         {120, hp, EnumCommanderType::Rider, 1, 1, speed * 2}};
        std::vector<Spot> own, enemies;
        for (int i = 0; i < side; ++i) {
            const int kind = i % 3 + 1;
            const auto column = static_cast<float>(10 + i % 20 * 4);
            const auto row = static_cast<float>(i / 20 * 3);
            own.push_back({kind, column, 50 - distance / 2 - row});
            enemies.push_back({kind, column, 50 + distance / 2 + row});
        }
        Open(kinds, own, enemies);
        Send("action_battle_begin");
    }

    using FightingTest::Frames;
    bool IsDecided() const { return Now().GetBattleState() != EnumBattleState::Start; }

  private:
    void TestBody() override {}
};

}  // namespace game
