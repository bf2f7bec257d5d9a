/*
 * Plays a film in a script's screen and checks the picture's width, the progress and the callbacks
 * for ready and over. The film is put together here from nested MP4 boxes that carry a size, a
 * time scale and a table of picture times, but no real pictures. FilmTest writes it to where the
 * client looks for videos before the script runs, because the script prepares the film as soon as
 * it is loaded.
 */
#include "resources/asset_update_manager.h"
#include "resources/res_mgr.h"
#include "script_test.h"

namespace game {
namespace {

// Four bytes, the highest first, as MP4 stores numbers. Zero bytes stay in the string: Number(320)
// gives 0, 0, 1, 64.
std::string Number(uint32_t value) {
    return {static_cast<char>(value >> 24), static_cast<char>(value >> 16), static_cast<char>(value >> 8),
            static_cast<char>(value)};
}

// The size counts its own four bytes and the four of the kind, so the kind must have exactly four
// characters. Box("ftyp", "isom") is 12 bytes long and says so.
std::string Box(const std::string& kind, const std::string& content) {
    return Number(static_cast<uint32_t>(content.size() + 8)) + kind + content;
}

// 320 by 180 pixels, 60 pictures in two seconds.
std::string Film() {
    const std::string zeros(12, '\0');
    // Width and height are fixed-point numbers with 16 bits after the point, hence the shift.
    const std::string place = Box("tkhd", zeros + Number(320 << 16) + Number(180 << 16));
    // 600 units make a second, so a duration of 1200 is two seconds.
    const std::string media = Box("mdhd", zeros + Number(600) + Number(1200) + Number(0));
    const std::string kind = Box("hdlr", Number(0) + Number(0) + "vide");
    // One entry: 60 pictures of 20 units each, 60 * 20 = 1200, the same duration as above.
    const std::string times = Box("stts", Number(0) + Number(1) + Number(60) + Number(20));
    return Box("ftyp", "isom") + Box("mdat", std::string(99, 'x')) +
           Box("moov", Box("trak", place + Box("mdia", media + kind + Box("minf", Box("stbl", times)))));
}

// A screen of the scripts with a film, an effect and a fade.
constexpr const char* kMain = R"lua(
local screen = SceneObject.Create('Cinema_uiwindow')
local picture = screen:AddComponent('UITexture')
screen:AddComponent('VideoPlayer')
local film = screen:AddComponent('VideoPlayerHelp')
heard = ''
progress = 0
film:Init('intro.mp4', function() heard = heard .. 'ready ' film:Play() end,
    function() heard = heard .. 'over' end, function(part) progress = part end)
film:Prepare()
function progress_part() return progress end
function fade() return faded end
function facts() return string.format('%d %.1f %s', picture.mainTexture.width, progress, heard) end
function told() return heard end

local smoke = SceneObject.Create('smoke', screen.transform):AddComponent('ParticleSystem')
ZRUI.TweenAllParticlesAlpha(1, 0, 1, 1, screen.transform)
ZRUI.TweenTransAlpha(screen.transform, 0, 1, 1, 1, true):OnComplete(function() faded = smoke.startColor.color.a end)
)lua";

class FilmTest : public ScriptTest {
  protected:
    FilmTest() : ScriptTest(kMain) {
        AssetUpdateManager::Init();
        const std::string path = ResMgr::GetVideoLoadPath("intro.mp4");
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        // Must be there before Start, which runs the script.
        engine::ReplaceWholeFile(path, Film());
        Start();
    }
};

TEST_F(FilmTest, AScreenShowsItsFilmAndTellsHowFarItIs) {
    ASSERT_TRUE(FramesUntil([this] { return Ask("progress_part") != "0"; }, 20));
    Frames(8);
    // Half of the film is about one second. The script calls Play in the ready callback, so "ready
    // " is heard before any progress.
    EXPECT_EQ(Ask("facts"), "320 0.5 ready ");
    Frames(15);
    EXPECT_EQ(Ask("told"), "ready over");
    // The script sets faded when the tween completes, to the alpha that the smoke's start colour
    // has at that moment.
    EXPECT_EQ(Ask("fade"), "0");
}

}  // namespace
}  // namespace game
