/*
 * Scrolls through an endless list of mixed rows with a simulated finger and checks that the rows
 * in view stay full and in sequence. The window comes from logbook.lua, whose Open hands over the
 * view, the list and the functions seen and count; the test keeps them as Lua globals and reads
 * its findings back as texts.
 */
#include "folders.h"
#include "platform/engine/screen.h"
#include "script_test.h"

namespace game {
namespace {

// The client without its servers, run by a script that opens a window of its own.
class LogbookTest : public ScriptTest {
  protected:
    LogbookTest() : ScriptTest(engine::ReadWholeFile(SOURCE_FOLDER "/tests/app/logbook.lua")) {
        for (const char* assets : {"/content/builtin", "/content/packages/ui", "/tests/app/builtin"})
            AddAssets(assets);
        engine::Screen::SetResolution(750, 1334, true);
        Start();
    }

    void Run(const char* text) { Manager::GameLua()->RunText(text, "test"); }
    static std::string Text(const char* name) { return Manager::GameLua()->Global(name).Or<std::string>(""); }
    // Drags from y 400 to 1000 in steps of 100, one frame for each, then runs 20 frames of 0.02 s
    // after letting go.
    void SwipeUp() {
        const int finger = engine::Input::Press({375, 400});
        for (int y = 400; y <= 1000; y += 100) {
            Frames(1, 0.02);
            engine::Input::Move(finger, {375, static_cast<float>(y)});
        }
        Frames(1, 0.02);
        engine::Input::Release(finger);
        Frames(20, 0.02);
    }
};

TEST_F(LogbookTest, AnEndlessListOfMixedRowsScrollsUnderTheFinger) {
    // Must come first, as the later texts use the globals set here.
    Run("Open(function(...) view, list, seen, count = ... end)");
    Frames(5, 0.02);
    Run("local rows = seen() first, full = rows[1] .. '', #rows > 8 and 'full' or #rows .. ' rows'");
    EXPECT_EQ(Text("first"), "0");
    EXPECT_EQ(Text("full"), "full");
    for (int i = 0; i < 60; ++i)
        SwipeUp();
    // Later nights came while the reader went on; every row in view follows the one before it.
    Run(R"(
        local rows, gaps = seen(), 0
        for i = 2, #rows do if rows[i] ~= rows[i - 1] + 1 then gaps = gaps + 1 end end
        result = (count() > 60 and 'later ' or 'still ' .. count() .. ' nights ') .. (#rows > 5 and 'full ' or 'empty ') .. gaps
        objects = ZRUI.FindTrans(view.transform, 'objects').childCount < 50 and 'few' or 'many')");
    EXPECT_EQ(Text("result"), "later full 0");
    // More than 60 nights are loaded by now, so fewer than 50 objects means that rows are not all
    // kept as objects.
    EXPECT_EQ(Text("objects"), "few");
}

}  // namespace
}  // namespace game
