/*
 * Plays short and long clips through MusicManager and reads their volumes after a given time.
 * Prominent music silences the theme and gives it back at its end, while the two switches mute
 * music and sounds separately. The fixture makes the manager object and the resources before the
 * music starts, and shuts them down in the opposite order.
 */
#include "audio_fx/describe_audio_fx.h"
#include "audio_fx/music_manager.h"
#include "core/bus/manager.h"
#include "engine_test.h"
#include "folders.h"
#include "platform/system/device.h"
#include "resources/resource_manager.h"

namespace game {
namespace {

// Clips: "theme" and "march" of 60 s, "horn" of 3 s.
class MusicTest : public EngineTest {
  protected:
    MusicTest() {
        DescribeAudioFx();
        engine::Device::Change([](engine::DeviceFacts& facts) {
            facts.builtin_folder = SOURCE_FOLDER "/tests/audio_fx/builtin";
        });
        Manager::CreateManagerObj();
        ResourceManager::Init();
        MusicManager::Init();
        MusicManager::InitMusicSwitch(true, true);
        if (MusicManager::GetCurPlayingBGM().empty()) MusicManager::InitBackgoundMusic({"theme", "march"});
    }
    ~MusicTest() override {
        MusicManager::UnInit();
        ResourceManager::UnInit();
    }
    // Frames of 0.02 s; the added 0.5 rounds to the nearest number, so 0.5 s are 25 frames even if
    // the division comes out slightly low.
    void Seconds(double seconds) { Frames(static_cast<int>(seconds / 0.02 + 0.5), 0.02); }
};

TEST_F(MusicTest, ProminentMusicSilencesTheSceneUntilTheLastHasEnded) {
    EXPECT_FALSE(MusicManager::Play("nothing", false, 1, false));
    ASSERT_TRUE(MusicManager::Play("theme", false, 1, true));
    EXPECT_EQ(MusicManager::GetCurPlayingBGM(), "theme");
    MusicManager::StartPlayProminentMusic("horn", 0.5f, 0.5f);
    Seconds(1);
    EXPECT_EQ(MusicManager::GetMusicVolume("theme"), 0);
    // Starts the horn anew after 1 s, so it lasts until 4 s. At 3 s, when the first one would have
    // ended, the theme must still be silent; at 6 s it is back.
    MusicManager::Stop("horn");
    MusicManager::StartPlayProminentMusic("horn", 0.5f, 0.5f);
    Seconds(2);
    EXPECT_EQ(MusicManager::GetMusicVolume("theme"), 0);
    Seconds(3);
    EXPECT_EQ(MusicManager::GetMusicVolume("theme"), 1);
    EXPECT_FALSE(MusicManager::IsPlaying("horn"));

    MusicManager::DelayChangeBGM("march", 0.5f, 0.5f);
    Seconds(2);
    EXPECT_EQ(MusicManager::GetMusicVolume("theme"), 0);
    EXPECT_EQ(MusicManager::GetMusicVolume("march"), 1);

    // The volume is still rising when the switch goes off, and the rise must not go on against it.
    MusicManager::DynamicAddMusicVolume("march", 0, 1, 0);
    Seconds(0.5);
    MusicManager::SetBackgoundSwitch(false);
    Seconds(1);
    EXPECT_EQ(MusicManager::GetMusicVolume("march"), 0) << "switched off while it rose";
}

TEST_F(MusicTest, EachSwitchHasItsOwnSounds) {
    MusicManager::Play("theme", false, 1, true);
    MusicManager::SetSoundSwitch(false);
    MusicManager::Play("horn", false, 1, true);
    MusicManager::Play("horn", true, 1, false);
    // Both copies are listed although the switch mutes them.
    EXPECT_EQ(MusicManager::GetPlayingDic().at("horn").size(), 2u);
    EXPECT_EQ(MusicManager::GetMusicVolume("horn"), 0);
    EXPECT_EQ(MusicManager::GetMusicVolume("theme"), 1);
    Seconds(4);
    // After 4 s one copy has outlived the 3 s of the clip and the other has been taken off the
    // list.
    EXPECT_EQ(MusicManager::GetPlayingDic().at("horn").size(), 1u);
    // Swapping the switches acts on what already plays: the horn is heard and the theme falls
    // silent.
    MusicManager::SetBackgoundSwitch(false);
    MusicManager::SetSoundSwitch(true);
    EXPECT_EQ(MusicManager::GetMusicVolume("horn"), 1);
    EXPECT_EQ(MusicManager::GetMusicVolume("theme"), 0);
    MusicManager::Stop("horn");
    EXPECT_FALSE(MusicManager::IsPlaying("horn"));
}

}  // namespace
}  // namespace game
