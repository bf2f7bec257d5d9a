/*
 * Tests the queue that holds caught exceptions until they are reported. Offered errors pass a
 * filter by type and text, at most six wait, and one leaves every fifth frame through the
 * handed-in report function. The queue outlives a single test, so the fixture drains it before
 * each one.
 */
#include "core/logs/bugly_report_manager.h"

#include "engine_test.h"
#include "platform/engine/scene_object.h"
#include "platform/system/error.h"

namespace game {
namespace {

using engine::ErrorKind;
using Texts = std::vector<std::string>;

class CrashReport : public EngineTest {
  protected:
    CrashReport() {
        BuglyReportManager::HandedIn().report = [this](const CaughtException& caught,
                                                       const std::string& message) {
            EXPECT_EQ(message, "catch a exception in new thread");
            m_reported.push_back(caught.type);
        };
        // What other tests left behind.
        for (int i = 0; i < 6; ++i)
            BuglyReportManager::ReportException();
        // Draining sent the leftovers through the new report function, so they are dropped here.
        m_reported.clear();
        BuglyReportManager::Init(*engine::SceneObject::Create("ManagerHelper"));
    }
    // The report function holds `this` and must not outlast the fixture.
    ~CrashReport() override { BuglyReportManager::HandedIn() = {}; }

    static void Offer(ErrorKind kind, const char* message = "x") {
        BuglyReportManager::AddException(engine::Error(kind, message));
    }
    Texts Reported(int frames) {
        // Frames of zero length leave the time limits to clock.Advance.
        Frames(frames, 0);
        return std::exchange(m_reported, {});
    }

    Texts m_reported;
};

TEST_F(CrashReport, SixWaitAndLeaveInOrderEveryFifthFrame) {
    // Seven are offered and the seventh is lost: one leaves by frame 5, two by frame 15, and the
    // last three after that.
    for (int kind = 0; kind < 7; ++kind)
        Offer(static_cast<ErrorKind>(kind));
    EXPECT_EQ(Reported(4), Texts{});
    EXPECT_EQ(Reported(1), Texts{"Error"});
    EXPECT_EQ(Reported(10), (Texts{"AccessDeniedError", "InputOutputError"}));
    EXPECT_EQ(Reported(100).size(), 3u);
}

TEST_F(CrashReport, ATypePassesOnceInHalfAMinute) {
    Offer(ErrorKind::Argument);
    Offer(ErrorKind::Argument);
    clock.Advance(29);
    Offer(ErrorKind::Argument);
    Offer(ErrorKind::OutOfRange);
    // Not reported, although it is the only one of its kind offered in this test.
    Offer(ErrorKind::Script, "lost WebConnectionStream");
    EXPECT_EQ(Reported(50), (Texts{"ArgumentError", "OutOfRangeError"}));

    clock.Advance(1);
    Offer(ErrorKind::Argument);
    // Its return lets every other type pass again.
    Offer(ErrorKind::OutOfRange);
    EXPECT_EQ(Reported(50), (Texts{"ArgumentError", "OutOfRangeError"}));

    // A clock set back must not block a type until the old time returns.
    clock.SetUnixMicroseconds(0);
    Offer(ErrorKind::Argument);
    EXPECT_EQ(Reported(50), Texts{"ArgumentError"});
}

}  // namespace
}  // namespace game
