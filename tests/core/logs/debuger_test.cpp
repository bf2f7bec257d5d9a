/*
 * Tests the logging front end, whose behaviour hangs on static switches: one closes each level,
 * and another chooses between the system log and a file in the persistent folder. Each test flips
 * switches and then looks for its texts in the captured log or in the file.
 */
#include "core/logs/debuger.h"

#include <gtest/gtest.h>

#include <fstream>
#include <regex>

#include "platform/system/device.h"
#include "platform/system/log.h"
#include "temporary_folder.h"

using game::Debuger;

namespace {

class DebugerTest : public testing::Test {
  protected:
    // The switches are static, so one left changed would reach the tests that follow.
    void TearDown() override {
        Debuger::s_log_close = Debuger::s_logwarning_close = Debuger::s_logerror_close = false;
        Debuger::s_log_console = true;
    }
};

TEST_F(DebugerTest, EachLevelHasItsSwitch) {
    bool* const switches[] = {&Debuger::s_log_close, &Debuger::s_logwarning_close,
                              &Debuger::s_logerror_close};
    // One level is closed at a time, so the other two show that its switch affects nothing else.
    for (bool* closed : switches) {
        *closed = true;
        engine::LogCapture log;
        Debuger::Log("[tag] text");
        Debuger::LogWarning(2.5f);
        Debuger::LogError(std::runtime_error("an error"));
        EXPECT_EQ(log.Contains("[tag] text"), closed != switches[0]);
        EXPECT_EQ(log.Contains("2.5"), closed != switches[1]);
        EXPECT_EQ(log.Contains("an error"), closed != switches[2]);
        *closed = false;
    }
}

TEST_F(DebugerTest, FileModeAppendsOneTimedLineACall) {
    const TemporaryFolder folder;
    // The device facts are global; the old folder is put back before the checks.
    const std::string before = engine::Device::Facts()->persistent_folder;
    engine::Device::Change([&](engine::DeviceFacts& facts) { facts.persistent_folder = folder.Path(); });
    Debuger::s_log_console = false;
    engine::LogCapture log;
    Debuger::Log("first");
    Debuger::LogError(2);
    engine::Device::Change([&](engine::DeviceFacts& facts) { facts.persistent_folder = before; });

    std::ifstream file(folder / "console.log");
    const std::string text((std::istreambuf_iterator<char>(file)), {});
    EXPECT_TRUE(std::regex_match(text, std::regex(R"(\[[0-9.E+-]+\]  first\n\[[0-9.E+-]+\]  2\n)"))) << text;
    // In file mode nothing goes to the system log as well.
    EXPECT_EQ(log.Text(), "");
}

}  // namespace
