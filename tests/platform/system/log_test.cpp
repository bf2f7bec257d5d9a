/*
 * Checks through a log tap which writes count as repetitions when two messages come in each frame.
 */
#include "platform/system/log.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(LogTest, OnlyTheSameTextIsARepetition) {
    static int s_told;
    // The static outlives a run of the test, so a repeated run must count from zero.
    s_told = 0;
    const int tap = Log::AddTap([](LogLevel, std::string_view) { s_told += !Log::IsRepetition(); });
    for (int frame = 1; frame <= 12; ++frame) {
        Log::Write(LogLevel::Exception, "a.lua:5: no row");
        Log::Write(LogLevel::Exception, "a.lua:6: order " + std::to_string(1000 + frame) + " not granted");
    }
    EXPECT_EQ(s_told, 2 + 12) << "the first and the tenth of the same text, and every order";
    Log::RemoveTap(tap);
}

}  // namespace
}  // namespace engine
