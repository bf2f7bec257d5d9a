#include "platform/system/log.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(LogTest, WhatFailsInEachFrameIsToldWithItsCountWhateverNumbersItHolds) {
    static int s_told;
    s_told = 0;
    const int tap = Log::AddTap([](LogLevel, std::string_view) { s_told += !Log::IsRepetition(); });
    for (int frame = 1; frame <= 12; ++frame) {
        Log::Write(LogLevel::Exception, "a.lua:5: row " + std::to_string(frame) + " of table: 0x7f" +
                                            std::to_string(frame * 10) + "ab");
        Log::Write(LogLevel::Error, "line " + std::to_string(frame) + " is damaged");
    }
    EXPECT_EQ(s_told, 2 + 12) << "the first and the tenth error; the log's own lines are all kept";
    Log::Write(LogLevel::Exception, "a.lua:6: row 1 of table: 0x7f10ab");
    EXPECT_EQ(s_told, 2 + 12 + 1) << "another place";
    Log::RemoveTap(tap);
}

}  // namespace
}  // namespace engine
