/*
 * Fills the client log with 101 messages of a million characters while a view lives, and checks
 * which message opens each of the two files.
 */
#include "app/terminal_view.h"

#include "client_test.h"
#include "platform/system/log.h"

namespace game {
namespace {

using TerminalViewTest = ClientTest;

TEST_F(TerminalViewTest, ALogThatHasGrownLongBeginsAnewAndItsFormerPartIsKept) {
    {
        const TerminalView view;
        const std::string megabyte(1'000'000, 'x');
        for (int i = 1; i <= 101; ++i)
            engine::Log::Info(std::to_string(i) + megabyte);
    }
    engine::Log::SetPrinted(engine::LogLevel::Info);
    // Fifty messages fill a log, so 51 to 100 are the part kept and 101 opens the new one.
    EXPECT_EQ(Read("data/client.log.before").substr(0, 5), "0 51x");
    EXPECT_EQ(Read("data/client.log").substr(0, 6), "0 101x");
}

}  // namespace
}  // namespace game
