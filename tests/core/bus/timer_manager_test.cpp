/*
 * Runs timers through the static TimerManager and collects what their callbacks append to one
 * string, so a single comparison shows which timers ran and in what order. Tests either move time
 * on by frames with After, which also empties the string, or call CheckTimer for one pass and read
 * the string directly.
 */
#include "core/bus/timer_manager.h"

#include "engine_test.h"
#include "platform/engine/scene_object.h"

namespace game {
namespace {

class TimerManagerTest : public EngineTest {
  protected:
    TimerManagerTest() {
        TimerManager::SetGameTime(0);
        TimerManager::Init(*engine::SceneObject::Create("ManagerHelper"));
    }
    // UnInit runs while m_trace still exists, which the callbacks write to through this.
    ~TimerManagerTest() override { TimerManager::UnInit(); }

    // The manager works on the very object returned here, so a test can still replace its callback
    // or predicate after adding it.
    TimerManager::Timer Add(const char* mark, int64_t run_time, int64_t type = -1) {
        auto timer = std::make_shared<TimerInfo>(
            run_time, [this](const engine::Table& param) { m_trace += param.Get<std::string>("mark"); },
            type);
        timer->AddParam("mark", mark);
        TimerManager::AddTimer(timer);
        return timer;
    }
    std::string After(double seconds) {
        // Ten frames count as a second, and the half rounds: 1.8 gives 18 frames.
        Frames(static_cast<int>(seconds * 10 + 0.5));
        return std::exchange(m_trace, {});
    }

    std::string m_trace;
};

TEST_F(TimerManagerTest, DueTimersRunOnceLatestFirst) {
    Add("a", 2);
    Add("b", 2);
    Add("c", 3);
    EXPECT_EQ(After(1.8), "");
    EXPECT_EQ(After(1), "ba");
    engine::Time::SetScale(0);  // a paused game doesn't stop the server's clock
    EXPECT_EQ(After(5), "c");
    engine::Time::SetScale(1);
}

TEST_F(TimerManagerTest, OfATypeOnlyTheLatestStays) {
    Add("a", 1, 7);
    const auto latest = Add("b", 1, 7);
    EXPECT_EQ(TimerManager::GetTimer(7), latest);
    Add("x", 1);
    Add("y", 1);
    // Type -1, unlike 7, lets several timers stand side by side; removing it drops both x and y.
    TimerManager::RemoveTimer(-1);
    EXPECT_EQ(TimerManager::GetTimer(-1), nullptr);
    EXPECT_EQ(After(3), "b");
}

TEST_F(TimerManagerTest, TimersWaitForTheirPredicateAndMayAddAndRemoveOthers) {
    bool may_run = false;
    Add("held", 0)->m_check_can_request = [&may_run](const TimerInfo&) { return may_run; };
    EXPECT_EQ(After(3), "");
    may_run = true;
    EXPECT_EQ(After(1), "held");

    Add("removed", 0, 5)->m_check_can_request = [this](const TimerInfo&) {
        m_trace += "asked ";
        return true;
    };
    Add("", 0, 6)->m_call_back = [this](const engine::Table&) {
        TimerManager::RemoveTimer(5);
        Add("added", 0);
        m_trace += "first ";
    };
    // The latest runs first, so type 5 is gone before its predicate is asked, and the timer added
    // meanwhile waits for the next pass.
    TimerManager::CheckTimer();
    EXPECT_EQ(m_trace, "first ");
    TimerManager::CheckTimer();
    EXPECT_EQ(m_trace, "first added");
}

TEST_F(TimerManagerTest, AFailingTimerHoldsUpNoOther) {
    const engine::LogCapture log;
    Add("a", 0);
    Add("", 0)->m_call_back = [](const engine::Table&) { throw std::runtime_error("call"); };
    Add("b", 0);
    Add("", 0)->m_check_can_request = [](const TimerInfo&) -> bool { throw std::runtime_error("question"); };
    TimerManager::CheckTimer();
    EXPECT_EQ(m_trace, "ba");
}

}  // namespace
}  // namespace game
