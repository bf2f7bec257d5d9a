/*
 * Plays whole battles in steps of a thirtieth of a second and checks how units choose targets,
 * fight, ride on, retreat and end. A test opens a field from a list of commanders, its own spots
 * and the enemy's spots, sends action_battle_begin and then steps frames until a condition holds
 * or the frame limit runs out. The first test alone never starts the battle, as it only asks for
 * targets. Tests that play several battles in one body call Close() before each Open(), and look
 * units up anew through Own() and Enemy(), because every battle has its own.
 */
#include <cmath>
#include <functional>
#include <set>
#include <string>

#include "battle/field/attack_point.h"
#include "battle/fighting_test.h"
#include "battle/units/ai_character_solider.h"
#include "platform/engine/animator.h"
#include "platform/engine/collider.h"
#include "ui/api/zrui.h"

namespace game {
namespace {

using State = EnumAICharacterState;
// Frame limits in the tests count these steps, so 1000 frames are about 33 seconds of battle.
constexpr double kFrame = 1.0 / 30;

class FightTest : public FightingTest {
  protected:
    // Empty places in the list count as dead, and so does an empty list.
    bool AllDead(const UnitList<AICharacterTroop>& troops) const {
        for (const auto& troop : troops)
            if (troop && !troop->IsDead()) return false;
        return true;
    }
    // One beaten side is enough. A side without troops is beaten from the start, so this only
    // means something once both sides have units on the field.
    bool IsDecided() const {
        return AllDead(Now().targets.m_attacker_troop_list) || AllDead(Now().targets.m_defender_troop_list);
    }

    // Everything that can be seen of the units, frame by frame.
    std::string Record(int frames) {
        // Each unit adds four floats per frame as raw bytes: state, points, x and z. Two records
        // are equal only if every number agrees to the last bit, so even a rounding difference
        // that changes nothing visible shows up.
        std::string events;
        for (int i = 0; i < frames; ++i) {
            Frames(1, kFrame);
            for (const auto* troops :
                 {&Now().targets.m_attacker_troop_list, &Now().targets.m_defender_troop_list})
                for (const auto& troop : *troops) {
                    const engine::Vector3 place = troop->GetTransform().Position();
                    for (const float number : {static_cast<float>(troop->GetCurState()),
                                               static_cast<float>(troop->GetCurrentHP()), place.x, place.z})
                        events.append(reinterpret_cast<const char*>(&number), sizeof number);
                }
        }
        return events;
    }
};

TEST_F(FightTest, TheNearestEdgeCountsNotTheNearestMiddle) {
    // All units are one cell wide here, and the enemies' middles lie 10, 15 and 20 cells from the
    // attacker at 50,50, so the first one wins at the start.
    Open({{}}, {{1, 50, 50}}, {{1, 60, 50}, {1, 65, 50}, {1, 50, 70}});
    const auto& enemies = Now().targets.m_defender_troop_list;
    ASSERT_EQ(enemies.size(), 3U);
    EXPECT_EQ(Now().targets.FindTarget(*Own(), {}), enemies[0].Get());
    // Half of the width reaches out from the middle at 65, so this edge is 7.5 cells away. The
    // first enemy's edge at 59.5 is 9.5 away, though its middle is nearer.
    enemies[1]->values.width = 15;  // from 57.5 on
    EXPECT_EQ(Now().targets.FindTarget(*Own(), {}), enemies[1].Get());
    // This enemy lies along the other axis, so its height decides: 70 - 15.5 = 54.5 is only 4.5
    // cells away and beats the 7.5 of the second.
    enemies[2]->values.height = 31;  // from 54.5 on
    EXPECT_EQ(Now().targets.FindTarget(*Own(), {}), enemies[2].Get());
}

TEST_F(FightTest, TwoSoldiersMeetAndFightToTheDeath) {
    // A commander starts with strength and points. The first number of a spot picks the commander,
    // counted from one, so the enemy fights with 70 and 900.
    Open({{100, 1000}, {70, 900}}, {{1, 20, 20}}, {{2, 40, 30}});
    // Has to be measured before the battle begins, while both still stand on their spots. 20 and
    // 10 cells apart make about 22.4, just above the 20 that is checked below.
    const float first_distance =
        (Own()->GetTransform().Position() - Enemy()->GetTransform().Position()).Length();
    Send("action_battle_begin");
    // The first lost point marks the first blow, so the distance taken next is the one at which
    // they fight.
    ASSERT_TRUE(FramesUntil([&] { return Own()->GetCurrentHP() < 1000; }, 1000, kFrame));
    const float distance = (Own()->GetTransform().Position() - Enemy()->GetTransform().Position()).Length();
    EXPECT_LT(distance, 4 * AStarMap::GridUnit);
    EXPECT_GT(first_distance, 20 * AStarMap::GridUnit);

    ASSERT_TRUE(FramesUntil([&] { return IsDecided(); }, 1000, kFrame));
    // The own soldier could take fourteen blows of 70 and the enemy falls at the ninth of 100, so
    // the winner is certain and keeps 370 points.
    EXPECT_TRUE(Enemy()->IsDead());
    // Each blow costs both sides the other's strength. Nine take 900 points.
    EXPECT_EQ(Own()->GetCurrentHP(), 1000 - 9 * 70);
}

TEST_F(FightTest, SameSeedGivesTheSameBattle) {
    const std::vector<Fighter> commanders{
        {80, 900}, {60, 700, EnumCommanderType::Ranger, 5}, {120, 800, EnumCommanderType::Rider, 1, 1, 6}};
    const std::vector<Spot> mine{{1, 20, 20}, {2, 25, 18}, {3, 30, 20}, {1, 35, 19}};
    const std::vector<Spot> enemies{{1, 20, 50}, {3, 28, 52}, {2, 33, 55}, {1, 36, 50}};
    std::string first;
    // The first run is kept as the pattern, the second with the same seed must repeat it, and the
    // third with another seed must differ. Without the third, a battle that ignored the seed would
    // pass.
    for (const uint64_t seed : {5, 5, 6}) {
        Close();
        engine::Time::SetDriver(&clock);  // from the start
        // Seeded before Open(), so that random numbers drawn while the field is set up belong to
        // the repeated part as well.
        engine::Random::Seed(seed);
        Open(commanders, mine, enemies);
        Send("action_battle_begin");
        // 50 seconds have to be enough for a decision, or the records would leave out the end of
        // the battle.
        const std::string events = Record(1500);
        EXPECT_TRUE(IsDecided());
        // The comparison is made first and only its result is handed to the check, so a failure
        // doesn't print the binary records.
        if (first.empty())
            first = events;
        else
            EXPECT_EQ(events == first, seed == 5);
    }
}

TEST_F(FightTest, RiderStrikesOnceAndRidesOn) {
    // The last number of a commander is the speed. The enemy has strength 0 and speed 0, so it
    // stays on its spot and its blow in return costs the rider nothing.
    Open({{100, 5000, EnumCommanderType::Rider, 1, 1, 6}, {0, 5000, EnumCommanderType::Fighter, 1, 1, 0}},
         {{1, 20, 50}}, {{2, 50, 50}});
    Send("action_battle_begin");
    ASSERT_TRUE(FramesUntil([&] { return Enemy()->GetCurrentHP() < 5000; }, 1000, kFrame));
    const engine::Vector3 struck_at = Own()->GetTransform().Position();
    // Riding on still belongs to the attack state, but the target is already let go, so the rider
    // can't strike it again on the way out.
    EXPECT_EQ(Own()->GetCurState(), State::Attack);
    EXPECT_FALSE(Own()->GetAttackTarget());
    float farthest = 0;
    // 0 stands for "not taken yet", which works because the enemy has far more points than this
    // ride can cost.
    int points = 0;  // once it is out of reach
    ASSERT_TRUE(FramesUntil(
        [&] {
            // The condition is asked again as the frames go by, so it also keeps track of the
            // farthest place and takes the enemy's points once the rider is more than 8 away. From
            // then until it rests, the enemy may lose nothing more.
            farthest = std::max(farthest, (Own()->GetTransform().Position() - struck_at).Length());
            if (points == 0 && farthest > 8) points = Enemy()->GetCurrentHP();
            return Own()->GetCurState() == State::Idle;
        },
        1000, kFrame));
    EXPECT_NEAR(farthest, 30 * AStarMap::GridUnit, 1.5f);
    EXPECT_EQ(Enemy()->GetCurrentHP(), points);
    // It turns and comes again.
    EXPECT_TRUE(FramesUntil([&] { return Enemy()->GetCurrentHP() < points; }, 1000, kFrame));
}

TEST_F(FightTest, RidersComeToRestWhenTheBattleIsOver) {
    constexpr int kPoints = 5000;
    // Each entry is a condition to wait for, and the battle is ended as soon as it holds. The
    // functions ask for Own() and Enemy() at every call, so the same list serves all the battles
    // opened below.
    const std::pair<const char*, std::function<bool()>> moments[] = {
        {"it charges", [&] { return Own()->GetCurState() == State::Move; }},
        {"it rides on", [&] { return Enemy()->GetCurrentHP() < kPoints; }},
        {"it has nobody to strike",
         [&] {
             // The enemy is taken away while the rider is already past the strike, so it comes to
             // rest with no target left. Asking for Enemy() first keeps the next frames from
             // removing it twice.
             if (Own()->GetCurState() == State::Attack && Enemy())
                 engine::Scene::DestroyNow(&Enemy()->Owner());
             return Own()->GetCurState() == State::Idle && !Enemy();
         }},
    };
    for (const EnumBattleState result : {EnumBattleState::Win, EnumBattleState::Lose})
        for (const auto& [when, is_moment] : moments) {
            SCOPED_TRACE(std::string(when) + " " + std::to_string(static_cast<int>(result)));
            Close();
            Open({{100, kPoints, EnumCommanderType::Rider, 1, 1, 6},
                  {0, kPoints, EnumCommanderType::Fighter, 1, 1, 0}},
                 {{1, 20, 50}}, {{2, 50, 50}});
            // Belongs to the unit of this battle, so it has to be found again after every Open().
            const auto* skin =
                ZRUI::FindTrans(&Own()->GetTransform(), "skin")->Owner().Get<engine::Animator>();
            Send("action_battle_begin");
            ASSERT_TRUE(FramesUntil(is_moment, 1000, kFrame));
            Now().SetBattleState(result);
            // The result comes in the middle of a ride, which may still be finished. Ten seconds
            // are given for that, then one more second in which the unit must stay where it is.
            // The animation is checked too, as a unit could stand still and go on galloping.
            Frames(300, kFrame);  // to the end of its way
            const engine::Vector3 place = Own()->GetTransform().Position();
            Frames(30, kFrame);
            EXPECT_EQ(skin->StateName(), "idle");
            EXPECT_EQ(Own()->GetTransform().Position(), place);
        }
}

// A flare calls them to a place, where near it is near enough. To the next enemy they go all the way.
TEST_F(FightTest, TroopsThatWereCalledFightOn) {
    for (const EnumCommanderType type :
         {EnumCommanderType::Fighter, EnumCommanderType::Ranger, EnumCommanderType::Rider}) {
        SCOPED_TRACE(static_cast<int>(type));
        Close();
        // The enemy can't walk, so it only dies if the called troop goes on to it from the flare
        // by itself.
        Open({{100, 5000, type}, {10, 300, EnumCommanderType::Fighter, 1, 1, 0}}, {{1, 20, 20}},
             {{2, 50, 50}});
        Send("action_battle_begin");
        Frames(20, kFrame);
        // Twenty frames in, the troop is on its way, and the called place at 30,30 lies between
        // its start at 20,20 and the enemy at 50,50.
        Now().orders.NotifySignalToGround(*Now().NavigateMap()->GetGrid(30, 30), 8);
        EXPECT_TRUE(FramesUntil([&] { return Enemy()->IsDead(); }, 2000, kFrame));
    }
}

TEST_F(FightTest, RetreatLeadsHomeAndOffTheField) {
    Open({{100, 5000}, {100, 5000, EnumCommanderType::Rider, 1, 1, 6}}, {{1, 20, 20}, {2, 25, 20}},
         {{1, 40, 40}});
    Send("action_battle_begin");
    // At 100 points a blow this takes at least six, so the retreat begins in the middle of a
    // fight.
    ASSERT_TRUE(FramesUntil([&] { return Enemy()->GetCurrentHP() < 4500; }, 1000, kFrame));
    // The same cells as the own spots in Open(): home is where a unit started.
    const std::vector<engine::Vector3> home{Cells(20, 20), Cells(25, 20)};
    Now().SetBattleState(EnumBattleState::Retreat);
    for (size_t i = 0; i < home.size(); ++i) {
        AICharacterTroop& troop = *Own(i);
        EXPECT_TRUE(FramesUntil([&] { return troop.RetreatSuccess; }, 1000, kFrame)) << i;
        // A unit that got home is switched off, not destroyed, so its place can still be read
        // afterwards.
        EXPECT_FALSE(troop.Owner().IsActive()) << i;
        EXPECT_LT((troop.GetTransform().Position() - home[i]).Length(), 0.5f) << i;
    }
}

// Does something to the battle in the middle of being hit.
class Saboteur : public AICharacterSolider {
  public:
    std::function<void(Saboteur&, AICharacterBase*)> when_hit;
    void OnAttacked(int damage, EnumAttackType type, Transform* point, Vector3 place,
                    AICharacterBase* attacker) override {
        // Taken out of the member before it runs, so it happens only once, and the local copy
        // stays alive even if the act destroys this unit.
        const auto act = std::exchange(when_hit, nullptr);
        if (act) act(*this, attacker);
        // The ordinary handling follows the act, so the rest of the blow meets what the act left
        // behind.
        AICharacterSolider::OnAttacked(damage, type, point, place, attacker);
    }
};

TEST_F(FightTest, UnitsMayBeGoneInTheMiddleOfABlow) {
    using Act = std::function<void(Saboteur&, AICharacterBase*)>;
    const std::pair<const char*, Act> acts[] = {
        {"it is removed", [](Saboteur& self, AICharacterBase*) { engine::Scene::DestroyNow(&self.Owner()); }},
        {"the attacker is removed",
         [](Saboteur&, AICharacterBase* attacker) { engine::Scene::DestroyNow(&attacker->Owner()); }},
        {"the attacker dies",
         [](Saboteur&, AICharacterBase* attacker) {
             // A unit at 0 points isn't dead until somebody looks, so the death needs this second
             // step.
             attacker->TestSetCurHP(0);
             attacker->CheckDie(nullptr);
         }},
        {"it dies of something else",
         [](Saboteur& self, AICharacterBase*) {
             self.TestSetCurHP(0);
             self.CheckDie(nullptr);
         }},
        {"the battle is gone",
         [](Saboteur& self, AICharacterBase*) { engine::Scene::DestroyNow(&self.GetBattle()->Scene()); }},
    };
    for (const EnumCommanderType type :
         {EnumCommanderType::Fighter, EnumCommanderType::Ranger, EnumCommanderType::Rider})
        for (const auto& [what, act] : acts) {
            Close();
            SCOPED_TRACE(std::string(what) + " " + std::to_string(static_cast<int>(type)));
            Open({{100, 1000, type}, {100, 1000}}, {{1, 20, 20}}, {{2, 60, 60}});
            // Six cells from the attacker and therefore hit early. The ordinary enemy at 60,60 is
            // still there when the saboteur is gone, so the battle has a reason to go on.
            auto& saboteur = NewUnit<Saboteur>(EnumAICharacterType::Solider, false, 26, 20);
            saboteur.Init();
            bool was_hit = false;
            saboteur.when_hit = [&](Saboteur& self, AICharacterBase* attacker) {
                was_hit = true;
                act(self, attacker);
            };
            Send("action_battle_begin");
            ASSERT_TRUE(FramesUntil(
                [&] {
                    // The target is set again until the blow falls, in case the unit has chosen
                    // another. After the blow neither unit may be touched here, since the act may
                    // have removed it.
                    if (!was_hit) Own()->SetAttackTarget(&saboteur);
                    return was_hit;
                },
                400, kFrame));
            // Nothing is checked any more: three further seconds must simply pass without trouble,
            // while all that was still under way meets the gap.
            Frames(90, kFrame);
        }
}

}  // namespace
}  // namespace game
