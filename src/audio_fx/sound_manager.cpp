/*
 * Plays one background track and any number of effects on sources added to the manager object,
 * cross-fades tracks and lowers the track while a voice is heard. Init must come first, since
 * LoadMusic finds nothing without the pool. Play and PlayBG get a new source from GetAudioSource,
 * which records it under its lower-case name; Stop and the clean-up step take it out again. Volume
 * fades go through TweenVolume, which keeps at most one for each source by ending the earlier. For
 * a voice, Duck lowers the track and leaves RestoreVolume, a coroutine, to raise it again.
 */
#include "audio_fx/sound_manager.h"

#include <algorithm>
#include <map>
#include <memory>
#include <vector>

#include "core/bus/manager.h"
#include "core/bus/session.h"
#include "platform/engine/scene.h"
#include "platform/toolkit/ui_tweener.h"
#include "resources/asset_names.h"
#include "resources/object_pool.h"
#include "resources/res_mgr.h"

namespace game {
namespace {

using engine::AudioClip;
using engine::AudioSource;
using engine::Ref;
using engine::Scene;

constexpr int32_t kPooledClips = 15;
constexpr float kDuckedVolume = 0.05f;
constexpr float kShortestFade = 0.001f;
constexpr float kRise = 0.3f;  // seconds in which a track that started ducked rises after the voice

struct SoundData {
    Ref<AudioSource> m_audio_source;
    bool m_is_bg = false;
    bool m_is_muted = false;  // by the sound switch, until it is asked for again
};

struct Fade {
    Ref<engine::UITweenVolume> tween;
    Ref<AudioSource> source;
    // Set only while a ducked track waits to rise; ending the fade then stops that step too.
    engine::StepHandle restore;
};

using ClipPool = ObjectPool<std::string, Ref<AudioClip>>;

struct State {
    std::unique_ptr<ClipPool> music_pool;
    std::map<std::string, SoundData> playing_dict;
    std::vector<std::pair<std::string, SoundData>> copies;  // further sources of a name that plays already
    std::vector<Fade> fades;                                // at most one for each source
    std::vector<Ref<AudioSource>> tracks;                   // the present one, and those that fade away
    std::vector<Ref<AudioSource>> voices;                   // effects that duck the track
    Ref<SoundHelper> helper;
    Ref<AudioSource> cur_bgm;
    std::string cur_bgm_name;
    bool has_init = false;
};
SessionPart<State> s_state;
bool s_can_remove = true;

// These outlast a reload.
bool s_music_switch = true, s_sound_switch = true;
Ref<AudioSource> s_last_audio_source;

// The name that the source was started under. Its clip may have been asked for under other ones since.
std::string NameOf(const AudioSource& source) {
    for (const auto& [name, sound] : s_state->playing_dict)
        if (sound.m_audio_source == &source) return name;
    for (const auto& [name, sound] : s_state->copies)
        if (sound.m_audio_source == &source) return name;
    return {};
}

std::vector<Fade>::iterator FadeOf(const AudioSource& source) {
    return std::find_if(s_state->fades.begin(), s_state->fades.end(),
                        [&](const Fade& fade) { return fade.source == &source; });
}

// Removes a source from the playing sounds. The name still counts as playing when it has another source.
void ForgetSource(const std::string& name, const AudioSource* source) {
    // With source A in the dictionary and B among the copies, forgetting A moves B up and the name
    // stays. Forgetting B leaves A alone. Stop passes null after clearing the entry itself, which
    // then counts as free.
    auto& copies = s_state->copies;
    std::erase_if(copies, [&](const auto& copy) {
        return !copy.second.m_audio_source || copy.second.m_audio_source == source;
    });
    auto entry = s_state->playing_dict.find(name);
    if (entry == s_state->playing_dict.end() ||
        (entry->second.m_audio_source && entry->second.m_audio_source != source))
        return;
    auto other =
        std::find_if(copies.begin(), copies.end(), [&](const auto& copy) { return copy.first == name; });
    if (other == copies.end()) {
        s_state->playing_dict.erase(entry);
    } else {
        entry->second = other->second;
        copies.erase(other);
    }
}

// Sound names are file names, so letter case doesn't count.
std::string KeyOf(const std::string& sound_name) {
    return LowerCase(sound_name);
}

// Whether any source plays the clip, including one that is fading out.
bool IsHeard(const AudioClip* clip) {
    if (!Manager::GetManagerObj()) return false;
    const auto sources = Manager::Helper().GetAllBelow<AudioSource>(true);
    return std::ranges::any_of(sources, [&](const AudioSource* source) { return source->clip == clip; });
}

// Ends these fade-outs at once, for when their kind of sound is switched off.
void EndFadingAway(const std::vector<Ref<AudioSource>>& sources) {
    for (const Ref<AudioSource>& source : sources)
        if (source) SoundManager::StopAudioSource(source.Get());
}

// Until `ending` seconds before the end of the last voice.
bool IsVoiceHeard(float ending) {
    // A voice of 5 s counts until 4.7 s when ending is 0.3. Those found to be over leave the list
    // for good, so a later call with a shorter ending doesn't see them again.
    std::erase_if(s_state->voices, [&](const Ref<AudioSource>& voice) {
        return !voice || !voice->IsPlaying() || voice->PlayedSeconds() >= voice->clip->length - ending;
    });
    return !s_state->voices.empty();
}

AudioSource* GetAudioSource(const std::string& name, bool loop, bool switch_on, bool is_bg) {
    AudioClip* clip = SoundManager::LoadMusic(name);
    const std::string sound_name = KeyOf(name);
    if (!clip || !Manager::GetManagerObj()) return nullptr;
    auto* source = Manager::Helper().Add<AudioSource>();
    source->clip = clip;
    source->loop = loop;
    source->SetVolume(switch_on ? 1 : 0);
    const SoundData data{source, is_bg};
    // Makes an empty entry for a new name. An entry whose source was destroyed is empty as well
    // and is filled again; a live one stays, and the new source joins the copies.
    SoundData& entry = s_state->playing_dict[sound_name];
    if (entry.m_audio_source)
        s_state->copies.emplace_back(sound_name, data);
    else
        entry = data;
    return source;
}

}  // namespace

void SoundManager::Init() {
    State& state = *s_state;
    if (state.has_init) return;
    // Wipes what is left from before. The two switches, s_can_remove and the last source are
    // outside State and stay.
    state = {};
    state.has_init = true;
    state.music_pool = std::make_unique<ClipPool>(kPooledClips);
    state.music_pool->HandleRemove = [](const std::string& name, const Ref<AudioClip>&) {
        ResMgr::UnLoadMusic(name);
    };
    state.music_pool->CanRemove = [](const std::string& name, const Ref<AudioClip>& clip) {
        return s_can_remove && !s_state->playing_dict.contains(name) && !IsHeard(clip.Get());
    };
    Manager::Helper().Add<engine::AudioListener>();
    state.helper = Manager::Helper().Add<SoundHelper>();
}

void SoundManager::UnInit() {
    s_state->has_init = false;
}

void SoundManager::SetSoundSwitch(bool music_on, bool sound_on) {
    State& state = *s_state;
    if (sound_on != s_sound_switch) {
        s_sound_switch = sound_on;
        auto mute = [](SoundData& sound) {
            if (sound.m_is_bg || !sound.m_audio_source) return;
            SoundHelper::StopTween(*sound.m_audio_source);  // a fade-in would raise the volume again
            sound.m_audio_source->SetVolume(0);
            // Switching on again doesn't raise the volume. Play does so when the name is asked for
            // without reset.
            sound.m_is_muted = true;
        };
        if (!sound_on) {
            for (auto& [name, sound] : state.playing_dict)
                mute(sound);
            for (auto& [name, sound] : state.copies)
                mute(sound);
            state.voices.clear();  // muted voices don't duck the track
            // Gathered first, because ending a source erases its fade from the list walked here.
            // Only effects on their way out are meant: they have no name any more and are no
            // tracks.
            std::vector<Ref<AudioSource>> leaving;
            for (const Fade& fade : state.fades)
                if (fade.source && NameOf(*fade.source).empty() &&
                    std::ranges::find(state.tracks, fade.source) == state.tracks.end())
                    leaving.push_back(fade.source);
            EndFadingAway(leaving);
        }
    }
    if (music_on != s_music_switch) {
        s_music_switch = music_on;
        if (!music_on) {
            // A copy without the present track, which only goes silent so that it can be heard
            // again when music is switched on.
            std::vector<Ref<AudioSource>> leaving = state.tracks;
            std::erase(leaving, state.cur_bgm);
            EndFadingAway(leaving);
        }
        if (!state.cur_bgm) return;
        // A running fade, or a wait for the end of a voice, would raise the volume again.
        if (!music_on) SoundHelper::StopTween(*state.cur_bgm);
        state.cur_bgm->SetVolume(music_on ? 1 : 0);
        if (music_on) SoundHelper::StayBelowVoices(*state.cur_bgm, 0);
    }
}

bool SoundManager::PlayBG(const std::string& name, float wait_time) {
    State& state = *s_state;
    const std::string sound_name = KeyOf(name);
    // A track whose source was destroyed is played again.
    if (sound_name == state.cur_bgm_name && (state.cur_bgm || sound_name.empty())) return true;
    AudioSource* source = nullptr;
    auto playing = state.playing_dict.find(sound_name);
    if (playing != state.playing_dict.end()) source = playing->second.m_audio_source.Get();
    if (source) {
        source->SetVolume(s_music_switch ? 1 : 0);
        playing->second.m_is_bg = true;
        playing->second.m_is_muted = false;
    } else {
        source = GetAudioSource(name, true, s_music_switch, true);
    }
    if (!source) return false;
    // A track that fades out for another is still in playing_dict, and its fade would end by
    // destroying it. Ending the fade first lets the same source come back as the track.
    SoundHelper::StopTween(*source);

    if (s_music_switch && wait_time > kShortestFade && state.cur_bgm) {
        SoundHelper::TweenVolume(*state.cur_bgm, 0, wait_time, 0,
                                 [old = state.cur_bgm, old_name = state.cur_bgm_name] {
                                     // Runs after cur_bgm has changed to the new track, hence the
                                     // captured source and name. The clip leaves the pool only if
                                     // no other source has the name.
                                     ForgetSource(old_name, old.Get());
                                     Scene::DestroyNow(old.Get());
                                     if (!IsPlaying(old_name)) s_state->music_pool->DeleteObject(old_name);
                                 });
        // TweenVolume begins at the present volume, so this must be set before it.
        source->SetVolume(0);
        SoundHelper::TweenVolume(*source, 1, wait_time, 0.1f);
    } else if (state.cur_bgm) {
        Stop(std::string(state.cur_bgm_name), 0);  // a copy: stopping the current track forgets its name
    }
    source->Play();
    std::erase_if(state.tracks, [&](const Ref<AudioSource>& track) { return !track || track == source; });
    state.tracks.emplace_back(source);
    state.cur_bgm = source;
    state.cur_bgm_name = sound_name;
    // Comes after the fade-in because ducking replaces it: while a voice is heard, the new track
    // rises to 0.05 only.
    if (s_music_switch) SoundHelper::StayBelowVoices(*source, wait_time);
    return true;
}

bool SoundManager::Play(const std::string& name, bool reset, bool loop, float weak_bg_time) {
    State& state = *s_state;
    const std::string sound_name = KeyOf(name);
    if (!s_sound_switch) return true;
    if (!reset && IsPlaying(sound_name)) {
        SoundData& sound = state.playing_dict[sound_name];
        // Only a muted sound is set to 1, so a fade-in under way isn't disturbed.
        if (std::exchange(sound.m_is_muted, false) && sound.m_audio_source)
            sound.m_audio_source->SetVolume(1);
        return true;
    }
    AudioSource* source = GetAudioSource(name, loop, true, false);
    if (!source) return false;
    if (weak_bg_time > kShortestFade && state.cur_bgm && s_music_switch) {
        source->SetVolume(0);
        SoundHelper::TweenVolume(*source, 1, weak_bg_time, 0);
        state.voices.emplace_back(source);
        SoundHelper::Duck(*state.cur_bgm, weak_bg_time);
    }
    source->Play();
    if (!loop && state.helper) state.helper->Run(state.helper->DelayDestroyAudioSource(source, sound_name));
    s_last_audio_source = source;
    return true;
}

void SoundManager::Stop(const std::string& name, float weak_time) {
    State& state = *s_state;
    const std::string sound_name = KeyOf(name);
    auto playing = state.playing_dict.find(sound_name);
    if (playing == state.playing_dict.end()) return;
    const Ref<AudioSource> source = playing->second.m_audio_source;
    // The source stays in tracks, so switching music off during the fade can still end it.
    if (source && source == state.cur_bgm) {
        state.cur_bgm = nullptr;
        state.cur_bgm_name.clear();
    }
    // The name is free before the fade begins, so it can be started anew meanwhile. Copies go on
    // playing, and one of them takes the entry.
    playing->second.m_audio_source = nullptr;
    ForgetSource(sound_name, nullptr);
    if (!source) return;
    SoundHelper::StopTween(*source);
    if (weak_time > kShortestFade)
        SoundHelper::TweenVolume(*source, 0, weak_time, 0, [source] { Scene::DestroyNow(source.Get()); });
    else
        Scene::DestroyNow(source.Get());
}

bool SoundManager::IsPlaying(const std::string& music) {
    return !music.empty() && s_state->playing_dict.contains(KeyOf(music));
}

AudioClip* SoundManager::LoadMusic(const std::string& name) {
    if (!s_state->music_pool) return nullptr;
    const std::string key = KeyOf(name);
    Ref<AudioClip> clip;
    if (s_state->music_pool->GetObject(key, clip) && clip) return clip.Get();
    engine::Object* loaded = ResMgr::GetMusic(name);
    if (!loaded) return nullptr;
    clip = engine::Value(loaded).As<AudioClip*>();  // another kind of asset is the caller's error
    clip->name = name;                              // its file may be written in other letters
    s_state->music_pool->AddObject(key, clip);
    return clip.Get();
}

void SoundManager::SetCanRemove(bool state) {
    s_can_remove = state;
}

AudioSource* SoundManager::GetLastAudioSource() {
    return s_last_audio_source.Get();
}

AudioSource* SoundManager::CurrentBG() {
    return s_state->cur_bgm.Get();
}

void SoundManager::StopAudioSource(AudioSource* source) {
    if (!source) return;
    SoundHelper::StopTween(*source);
    // Ends this very source, where Stop takes the first one under a name. An unnamed source
    // matches no entry. cur_bgm_name is left, and PlayBG starts the track anew when its source is
    // gone.
    ForgetSource(NameOf(*source), source);
    Scene::DestroyNow(source);
}

void SoundHelper::StopTween(const AudioSource& source) {
    const auto fade = FadeOf(source);
    if (fade == s_state->fades.end()) return;
    // The volume stays where it is and call_func isn't called, which PlayBG needs to keep a
    // returning track.
    Fade stopped = std::move(*fade);
    s_state->fades.erase(fade);
    stopped.restore.Stop();
    Scene::DestroyNow(stopped.tween.Get());
}

void SoundHelper::TweenVolume(AudioSource& source, float to, float duration, float delay,
                              std::function<void()> call_func) {
    StopTween(source);
    std::erase_if(s_state->fades, [](const Fade& fade) { return !fade.source; });
    auto* tween = Manager::Helper().Add<engine::UITweenVolume>();
    tween->source = &source;
    tween->from = source.Volume();
    tween->to = to;
    tween->duration = duration;
    tween->delay = delay;
    tween->onFinished.Add([call_func = std::move(call_func), own = Ref<engine::UITweenVolume>(tween)] {
        // The entry of a ducked track stays after the tween is done, as StopTween needs its
        // restore handle to stop the waiting step.
        std::erase_if(s_state->fades, [&](const Fade& fade) { return fade.tween == own && !fade.restore; });
        Scene::DestroyNow(own.Get());
        if (call_func) call_func();
    });
    tween->Play(true);
    s_state->fades.push_back({tween, &source, {}});
}

void SoundHelper::StayBelowVoices(AudioSource& source, float duration) {
    if (!IsVoiceHeard(kRise)) return;
    // With duration 0 the track is at 0.05 at once; the fade of 0.3 s that follows then has
    // nothing to lower, and only RestoreVolume matters.
    if (duration <= kShortestFade) source.SetVolume(kDuckedVolume);
    Duck(source, std::max(duration, kRise));
}

void SoundHelper::Duck(AudioSource& source, float duration) {
    // Must come before the coroutine is tied to the fade, as it makes the entry that FadeOf finds
    // below. It also stops the restore step of an earlier voice, so one step waits for all voices.
    TweenVolume(source, kDuckedVolume, duration, 0);
    if (!s_state->helper) return;
    engine::StepHandle restore = s_state->helper->Run(s_state->helper->RestoreVolume(&source, duration));
    if (restore) FadeOf(source)->restore = restore;
}

engine::Step SoundHelper::RestoreVolume(Ref<AudioSource> source, float duration) {
    // Play ducks the track before it starts the voice, so the first check has to wait for the end
    // of the frame; sooner, the voice would count as over. With a voice of 5 s and a duration of 1
    // s, the track rises from 4 s to 5 s, and the rise ends with the voice.
    do {
        co_await engine::EndOfFrame{};
    } while (IsVoiceHeard(duration));
    if (!source) co_return;
    // What follows is an ordinary fade; this step must not be stopped by it.
    if (const auto fade = FadeOf(*source); fade != s_state->fades.end()) fade->restore = {};
    TweenVolume(*source, 1, duration, 0);
}

engine::Step SoundHelper::DelayDestroyAudioSource(Ref<AudioSource> source, std::string sound_name) {
    co_await engine::RealSeconds{source->clip ? source->clip->length : 0};
    // The clip's length is only the least wait: a source that still plays then is left until it
    // stops.
    while (source && source->IsPlaying())
        co_await engine::EndOfFrame{};
    if (!source) co_return;
    StopTween(*source);
    ForgetSource(sound_name, source.Get());
    Scene::DestroyNow(source.Get());
}

}  // namespace game
