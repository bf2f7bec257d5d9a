/*
 * Drives SoundManager through fades, switches and pauses and checks volumes and which sources are
 * still there. One source at a time is the current track; effects play beside it, and one that
 * doesn't loop lowers the track until it ends. A Ref turns empty once its source is destroyed,
 * which is how the tests tell a source that is silent from one that is gone. Times add up within a
 * test and are chosen against the 3 s of the horn and the length of the fades. Music and sounds
 * have separate switches, in this order in SetSoundSwitch.
 */
#include "audio_fx/sound_manager.h"

#include <fstream>

#include "core/bus/manager.h"
#include "engine_test.h"
#include "folders.h"
#include "platform/system/device.h"
#include "resources/res_mgr.h"
#include "temporary_folder.h"

namespace game {
namespace {

using engine::AudioSource;

// Clips: "theme" and "march" of 60 s, "horn" of 3 s.
class SoundTest : public EngineTest {
  protected:
    SoundTest() {
        engine::Device::Change([](engine::DeviceFacts& facts) {
            facts.builtin_folder = SOURCE_FOLDER "/tests/audio_fx/builtin";
        });
        Manager::CreateManagerObj();
        ResMgr::Init();
        SoundManager::SetSoundSwitch(true, true);
        SoundManager::Init();
    }
    ~SoundTest() override {
        SoundManager::UnInit();
        ResMgr::UnInit();
    }
    // Frames of 0.05 s, rounded to the nearest number: 0.7 s are 14 frames.
    void Seconds(double seconds) { Frames(static_cast<int>(seconds / 0.05 + 0.5), 0.05); }
};

TEST_F(SoundTest, TracksCrossFade) {
    EXPECT_FALSE(SoundManager::PlayBG("nothing"));
    ASSERT_TRUE(SoundManager::PlayBG("theme"));
    engine::Ref<AudioSource> theme = SoundManager::CurrentBG();
    EXPECT_EQ(theme->Volume(), 1);
    EXPECT_TRUE(SoundManager::PlayBG("march", 2));
    engine::Ref<AudioSource> march = SoundManager::CurrentBG();
    EXPECT_EQ(march->Volume(), 0);
    Seconds(1);
    // Half of the 2 s has passed. A frame moves the fade by 0.025, so 0.06 leaves room for about
    // two frames.
    EXPECT_NEAR(theme->Volume(), 0.5, 0.06);
    EXPECT_NEAR(march->Volume(), 0.45, 0.06);
    Seconds(1.5);
    // The old track is destroyed at the end of the fade and not just turned down.
    EXPECT_FALSE(theme);
    EXPECT_FALSE(SoundManager::IsPlaying("theme"));
    EXPECT_EQ(march->Volume(), 1);
    SoundManager::SetSoundSwitch(false, true);
    EXPECT_EQ(march->Volume(), 0);
    // While music is switched off there is nothing to hear of a fade, so the old track goes at
    // once in spite of the 2 s.
    EXPECT_TRUE(SoundManager::PlayBG("theme", 2));
    EXPECT_FALSE(march);
    EXPECT_FALSE(SoundManager::IsPlaying("march"));
}

TEST_F(SoundTest, AnEffectLowersTheTrack) {
    SoundManager::PlayBG("theme");
    AudioSource* theme = SoundManager::CurrentBG();
    EXPECT_TRUE(SoundManager::Play("horn", false, false, 0.5f));
    Seconds(1);
    // The horn speaks at full volume and holds the track at 0.05.
    EXPECT_NEAR(theme->Volume(), 0.05, 0.001);
    EXPECT_EQ(SoundManager::GetLastAudioSource()->Volume(), 1);
    Seconds(1.5);
    // At 2.5 s of 3 the fade of 0.5 s is due to begin, so the track may already have risen a
    // little.
    EXPECT_NEAR(theme->Volume(), 0.05, 0.1);
    Seconds(0.8);
    EXPECT_EQ(theme->Volume(), 1);
    EXPECT_FALSE(SoundManager::IsPlaying("horn"));
    EXPECT_EQ(SoundManager::GetLastAudioSource(), nullptr);
}

TEST_F(SoundTest, ANamePlaysUntilItsLastCopyStops) {
    SoundManager::Play("horn", false, false, 0);
    Seconds(2);
    // The first true asks for a further copy beside the one that plays, the second one makes it
    // loop.
    SoundManager::Play("horn", true, true, 0);
    engine::Ref<AudioSource> copy = SoundManager::GetLastAudioSource();
    Seconds(2);
    EXPECT_TRUE(SoundManager::IsPlaying("horn"));  // the first has ended, the looping one goes on
    SoundManager::Stop("horn", 0.5f);
    // A name stops counting as playing when its fade begins, though the source lives on until the
    // 0.5 s are over.
    EXPECT_FALSE(SoundManager::IsPlaying("horn"));
    EXPECT_TRUE(copy);
    Seconds(0.6);
    EXPECT_FALSE(copy);

    // Loading it under another spelling doesn't change what plays.
    SoundManager::Play("horn", false, true, 0);
    EXPECT_EQ(SoundManager::LoadMusic("HORN"), SoundManager::LoadMusic("horn"));
    SoundManager::StopAudioSource(SoundManager::GetLastAudioSource());
    EXPECT_FALSE(SoundManager::IsPlaying("horn"));

    SoundManager::SetSoundSwitch(true, false);
    // Being switched off isn't a failure: the call succeeds, but the looping horn isn't started.
    EXPECT_TRUE(SoundManager::Play("horn", false, true, 0));
    EXPECT_FALSE(SoundManager::IsPlaying("horn"));
}

TEST_F(SoundTest, MutedEffectsStaySilentUntilAskedForAgain) {
    SoundManager::PlayBG("theme");
    SoundManager::Play("horn", false, true, 1);
    AudioSource* horn = SoundManager::GetLastAudioSource();
    Seconds(0.5);
    // Comes in the middle of the fade-in, which must not lift the volume any further.
    SoundManager::SetSoundSwitch(true, false);
    Seconds(1);
    EXPECT_EQ(horn->Volume(), 0);
    SoundManager::SetSoundSwitch(true, true);
    EXPECT_EQ(horn->Volume(), 0);
    Seconds(2);
    EXPECT_EQ(SoundManager::CurrentBG()->Volume(), 1);
    // Without asking for a further copy this finds the silent horn, which still loops, and turns
    // the same source up.
    SoundManager::Play("horn", false, true, 0);
    EXPECT_EQ(SoundManager::GetLastAudioSource(), horn);
    EXPECT_EQ(horn->Volume(), 1);
    SoundManager::Stop("horn", 0);
    SoundManager::Play("horn", false, true, 1);
    // A second request during the fade-in must not cut it short.
    SoundManager::Play("horn", false, true, 1);
    EXPECT_EQ(SoundManager::GetLastAudioSource()->Volume(), 0) << "it fades in";
    SoundManager::Stop("horn", 0);

    // Back to a track that is still fading out: it stays.
    engine::Ref<AudioSource> theme = SoundManager::CurrentBG();
    SoundManager::PlayBG("march", 1);
    Seconds(0.5);
    // Halfway through the fade the theme still has its source. That one becomes the current track
    // again, and march is dropped.
    SoundManager::PlayBG("theme", 1);
    Seconds(2);
    EXPECT_EQ(SoundManager::CurrentBG(), theme.Get());
    EXPECT_EQ(theme->Volume(), 1);
    EXPECT_FALSE(SoundManager::IsPlaying("march"));
    SoundManager::Stop("theme", 0);
    // After Stop the theme must not be taken for the track that still plays, or this call would
    // start nothing.
    EXPECT_TRUE(SoundManager::PlayBG("theme"));
    EXPECT_TRUE(SoundManager::IsPlaying("theme"));
}

TEST_F(SoundTest, AFadeOutEndsThoughTheNameIsUsedAgain) {
    // Three ways to use a name while its old source fades out: stop it at once, play it as the
    // track, or play it as an effect.
    const std::function<void()> uses[] = {
        [] { SoundManager::Stop("march", 0); },
        [] { SoundManager::PlayBG("march"); },
        [] { SoundManager::Play("march", false, true, 0.5f); },
    };
    for (const auto& use : uses) {
        SoundManager::PlayBG("theme");
        SoundManager::Play("march", false, true, 0);
        const engine::Ref<AudioSource> march = SoundManager::GetLastAudioSource();
        SoundManager::Stop("march", 1);
        Seconds(0.5);
        use();
        Seconds(1);
        // The fade of 1 s was interrupted at 0.5 s. At 1.5 s the old source must be gone, whatever
        // the name is used for now.
        EXPECT_FALSE(march);
        // Clears both names, so that the next use starts from the same state.
        SoundManager::Stop("march", 0);
        SoundManager::Stop("theme", 0);
    }

    // A copy of a track that was faded over goes on, and can be stopped.
    SoundManager::PlayBG("theme");
    SoundManager::Play("theme", true, true, 0);
    const engine::Ref<AudioSource> copy = SoundManager::GetLastAudioSource();
    // The fade removes the track's source, but the copy shares its clip, which therefore has to
    // stay loaded.
    SoundManager::PlayBG("march", 0.5f);
    Seconds(1);
    ASSERT_TRUE(copy);
    EXPECT_TRUE(copy->clip);
    SoundManager::Stop("theme", 0);
    EXPECT_FALSE(copy);
}

TEST_F(SoundTest, TheTrackStaysLowWhileAnyVoiceSpeaks) {
    SoundManager::PlayBG("theme");
    const AudioSource* theme = SoundManager::CurrentBG();
    SoundManager::Play("horn", false, false, 0.5f);
    Seconds(1);
    engine::Loop::Pause(true);
    // A minute passes on the clock, far more than the horn's 3 s. Timing the voice by the clock
    // would bring the track back too early.
    clock.Advance(60);
    engine::Loop::Pause(false);
    Seconds(1);
    EXPECT_NEAR(theme->Volume(), 0.05, 0.001) << "the client was paused, and so was the voice";
    SoundManager::Play("horn", true, false, 0.5f);
    // The first horn ended at 3 s of played time. The second began at 2 s and holds the track down
    // until 5 s, so it is low at 4 s and back at 5.2 s.
    Seconds(2);
    EXPECT_NEAR(theme->Volume(), 0.05, 0.001) << "the second one speaks";
    Seconds(1.2);
    EXPECT_EQ(theme->Volume(), 1);

    SoundManager::Play("horn", true, false, 0.5f);
    Seconds(0.5);
    // Switching music on again must return to the lowered volume and not to the full one.
    SoundManager::SetSoundSwitch(false, true);
    SoundManager::SetSoundSwitch(true, true);
    EXPECT_NEAR(theme->Volume(), 0.05, 0.001) << "switched off and on";
    // Once straight over to march and once back to theme with a fade. Both fall within the 3 s of
    // the voice, so the new track has to come in low as well.
    for (const float fade : {0.0f, 0.4f}) {
        SoundManager::PlayBG(fade > 0 ? "theme" : "march", fade);
        Seconds(0.6);
        EXPECT_NEAR(SoundManager::CurrentBG()->Volume(), 0.05, 0.001) << "another track";
    }
    SoundManager::SetSoundSwitch(true, false);
    // This is 2.4 s into the horn, before its own end could bring the track back, so the rise is
    // due to the switch.
    Seconds(0.7);
    EXPECT_EQ(SoundManager::CurrentBG()->Volume(), 1) << "the voice is switched off";
    SoundManager::SetSoundSwitch(true, true);
}

TEST_F(SoundTest, WhatIsMusicObeysTheMusicSwitch) {
    SoundManager::PlayBG("theme");
    const engine::Ref<AudioSource> theme = SoundManager::CurrentBG();
    EXPECT_TRUE(SoundManager::PlayBG("THEME", 1));
    EXPECT_EQ(SoundManager::CurrentBG(), theme.Get()) << "in other letters, too";
    EXPECT_TRUE(SoundManager::IsPlaying("Theme"));

    SoundManager::Play("march", false, true, 0);
    const engine::Ref<AudioSource> march = SoundManager::GetLastAudioSource();
    // The looping effect of this name becomes the track and keeps its source, so from here on it
    // follows the music switch.
    SoundManager::PlayBG("march", 2);
    Seconds(0.5);
    SoundManager::SetSoundSwitch(false, true);
    Seconds(0.2);
    // 0.7 s into a fade of 2 s: switching music off ends the fade early and removes the old track.
    EXPECT_FALSE(theme) << "it was fading away";
    EXPECT_EQ(march->Volume(), 0);
    SoundManager::SetSoundSwitch(true, false);
    // Sounds are off now and music is on, so the full volume shows which of the two switches it
    // obeys.
    EXPECT_EQ(march->Volume(), 1) << "an effect until it became the music";
}

TEST_F(SoundTest, ClipsThatDontPlayAreUnloaded) {
    TemporaryFolder folder;
    std::filesystem::create_directory(folder / "music");
    for (int i = 0; i < 18; ++i)
        std::ofstream(folder / ("music/clip" + std::to_string(i) + ".asset.json"))
            << R"({"class": "AudioClip", "length": 60})";
    // Replaces the folder set by the fixture, so that the clips just written are the ones found.
    engine::Device::Change([&](engine::DeviceFacts& facts) { facts.builtin_folder = folder.Path(); });
    const auto load = [](int number) { return SoundManager::LoadMusic("clip" + std::to_string(number)); };
    const auto is_loaded = [](int number) {
        return ResMgr::Pool(POOL_TYPE::Music)->ContainsObj("music/clip" + std::to_string(number));
    };
    SoundManager::Play("clip0", false, true, 0);
    // With clip0 this makes 16 clips. One has to go, and as clip0 plays it is clip1, the oldest of
    // the others, which leaves 15.
    for (int i = 1; i < 16; ++i)
        ASSERT_TRUE(load(i));
    EXPECT_TRUE(is_loaded(0));  // it plays
    EXPECT_FALSE(is_loaded(1));
    // Asking for clip2 again makes it recently used, so clip3 is now the next to go.
    load(2);
    SoundManager::SetCanRemove(false);
    // While removal is forbidden the number may grow to 16.
    load(16);
    EXPECT_TRUE(is_loaded(3));
    SoundManager::SetCanRemove(true);
    // Makes 17, so two have to go to get back to 15: clip3 and clip4, while clip2 is kept for its
    // recent use.
    load(17);
    EXPECT_FALSE(is_loaded(3) || is_loaded(4));
    EXPECT_TRUE(is_loaded(2) && is_loaded(5));
}

}  // namespace
}  // namespace game
