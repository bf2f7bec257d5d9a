#include "audio_fx/sound_manager.h"

#include "core/manager.h"
#include "engine_test.h"
#include "platform/engine/device.h"
#include "resources/res_mgr.h"

namespace game {
namespace {

using engine::AudioSource;

// Clips: "theme" and "march" of 60 s, "horn" of 3 s.
class SoundTest : public EngineTest {
  protected:
    SoundTest() {
        engine::DescribeAssets();
        engine::Device::Change([](engine::DeviceFacts& facts) { facts.builtin_folder = SOURCE_FOLDER "/tests/audio_fx/builtin"; });
        Manager::CreateManagerObj();
        ResMgr::Init();
        SoundManager::SetSoundSwitch(true, true);
        SoundManager::Init();
    }
    ~SoundTest() override {
        SoundManager::UnInit();
        ResMgr::UnInit();
    }
    void Seconds(double seconds) { Frames(static_cast<int>(seconds / 0.05 + 0.5), 0.05); }
};

TEST_F(SoundTest, TracksFadeOverEachOther) {
    EXPECT_FALSE(SoundManager::PlayBG("nothing"));
    ASSERT_TRUE(SoundManager::PlayBG("theme"));
    engine::Ref<AudioSource> theme = SoundManager::CurrentBG();
    EXPECT_EQ(theme->Volume(), 1);
    EXPECT_TRUE(SoundManager::PlayBG("march", 2));
    engine::Ref<AudioSource> march = SoundManager::CurrentBG();
    EXPECT_EQ(march->Volume(), 0);
    Seconds(1);
    EXPECT_NEAR(theme->Volume(), 0.5, 0.06);
    EXPECT_NEAR(march->Volume(), 0.45, 0.06);
    Seconds(1.5);
    EXPECT_FALSE(theme);
    EXPECT_FALSE(SoundManager::IsPlaying("theme"));
    EXPECT_EQ(march->Volume(), 1);
    SoundManager::SetSoundSwitch(false, true);
    EXPECT_EQ(march->Volume(), 0);
    EXPECT_TRUE(SoundManager::PlayBG("theme", 2));
    EXPECT_FALSE(march);
}

TEST_F(SoundTest, EffectsPushTheTrackIntoTheBackground) {
    SoundManager::PlayBG("theme");
    AudioSource* theme = SoundManager::CurrentBG();
    EXPECT_TRUE(SoundManager::Play("horn", false, false, 0.5f));
    Seconds(1);
    EXPECT_NEAR(theme->Volume(), 0.05, 0.001);
    EXPECT_EQ(SoundManager::GetLastAudioSource()->Volume(), 1);
    Seconds(1.5);
    EXPECT_NEAR(theme->Volume(), 0.05, 0.1);
    Seconds(0.8);
    EXPECT_EQ(theme->Volume(), 1);
    EXPECT_FALSE(SoundManager::IsPlaying("horn"));
    EXPECT_EQ(SoundManager::GetLastAudioSource(), nullptr);
}

TEST_F(SoundTest, CopiesOfASoundKeepItsName) {
    SoundManager::Play("horn", false, false, 0);
    Seconds(2);
    SoundManager::Play("horn", true, true, 0);
    engine::Ref<AudioSource> copy = SoundManager::GetLastAudioSource();
    Seconds(2);
    EXPECT_TRUE(SoundManager::IsPlaying("horn"));  // the first has ended, the looping one goes on
    SoundManager::Stop("horn", 0.5f);
    EXPECT_FALSE(SoundManager::IsPlaying("horn"));
    EXPECT_TRUE(copy);
    Seconds(0.6);
    EXPECT_FALSE(copy);

    SoundManager::SetSoundSwitch(true, false);
    EXPECT_TRUE(SoundManager::Play("horn", false, true, 0));
    EXPECT_FALSE(SoundManager::IsPlaying("horn"));
}

}  // namespace
}  // namespace game
