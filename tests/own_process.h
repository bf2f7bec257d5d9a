#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>
#include <utility>

// For a test of state that lasts as long as the process:
//
//     if (!IsInOwnProcess()) return;
//
// Beside other tests, or when repeated, it runs in a new process, and passes when it passes there.
inline bool IsInOwnProcess() {
    static bool s_is_used = false;
    const testing::UnitTest& all = *testing::UnitTest::GetInstance();
    if (all.test_to_run_count() == 1 && !std::exchange(s_is_used, true)) return true;
    const testing::TestInfo& test = *all.current_test_info();
    const std::string command = std::filesystem::read_symlink("/proc/self/exe").string() +
                                " --gtest_repeat=1 --gtest_filter=" + test.test_suite_name() + "." +
                                test.name();
    EXPECT_EQ(std::system(command.c_str()), 0);
    return false;
}
