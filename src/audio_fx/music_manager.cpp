/*
 * Plays clips by name on audio sources that it adds to one manager object, and records them in
 * s_state->playing until they end or are stopped. Init must come first, as Play needs both the
 * pool and the component that it makes. Play gets the clip from LoadMusic, starts a source and
 * leaves Watch, a coroutine, to clear it away when it falls silent. Fades are coroutines too: they
 * look the sources up by name at every step, so they also reach a source that starts under the
 * name meanwhile.
 */
#include "audio_fx/music_manager.h"

#include <algorithm>
#include <memory>

#include "core/bus/manager.h"
#include "core/bus/session.h"
#include "platform/engine/scene.h"
#include "resources/object_pool.h"
#include "resources/resource_manager.h"

namespace game {
namespace {

using engine::AudioClip;
using engine::AudioSource;
using engine::Ref;

constexpr char kPath[] = "Music/";
constexpr int32_t kPooledClips = 10;
constexpr float kPoll = 0.1f;   // seconds between two checks whether a source still plays
constexpr float kStep = 0.02f;  // seconds between two steps of a fade

using ClipPool = ObjectPool<std::string, Ref<AudioClip>>;

// Init renews the pool and clears playing, but leaves the list of scene music and the switches as
// they are, so those may be set before it. No name in playing has an empty list: IsPlaying only
// asks whether the name is there.
struct State {
    std::unique_ptr<ClipPool> music_pool;  // none before Init
    std::map<std::string, MusicManager::Sources> playing;
    Ref<MusicManager> music_manager;
    std::vector<std::string> scene_music;
    bool music_switch = true;
    bool sound_switch = true;
    int prominent_music = 0;
};
SessionPart<State> s_state;

bool IsSceneMusic(const std::string& name) {
    return std::ranges::find(s_state->scene_music, name) != s_state->scene_music.end();
}

// Returns a copy, so that callers can walk it while entries of playing go. An unknown name gives
// an empty list.
MusicManager::Sources SourcesOf(const std::string& music) {
    const auto found = s_state->playing.find(music);
    return found == s_state->playing.end() ? MusicManager::Sources() : found->second;
}

// Switches all scene music that plays, or all other sounds.
void Switch(bool scene_music, bool turn_on) {
    for (const auto& [name, sources] : s_state->playing)
        if (IsSceneMusic(name) == scene_music) MusicManager::SetMusicVolume(name, turn_on ? 1 : 0);
}

// Music that the player has switched off meanwhile must not be faded in.
bool CanFade(const std::string& music) {
    return !music.empty() && s_state->music_pool && s_state->music_pool->ContainsKey(music) &&
           (IsSceneMusic(music) ? s_state->music_switch : s_state->sound_switch);
}

// By clip, not by name: the same clip may play under a name in another letter case.
bool IsHeard(const AudioClip* clip) {
    return std::ranges::any_of(s_state->playing, [clip](const auto& entry) {
        return std::ranges::any_of(
            entry.second, [clip](const Ref<AudioSource>& source) { return source && source->clip == clip; });
    });
}

}  // namespace

void MusicManager::Init() {
    State& state = *s_state;
    state.music_pool = std::make_unique<ClipPool>(kPooledClips);
    state.music_pool->HandleRemove = [](const std::string& name, const Ref<AudioClip>&) {
        ResourceManager::UnLoad(kPath + name);
    };
    state.music_pool->CanRemove = [](const std::string& name, const Ref<AudioClip>& clip) {
        // A clip stays while its name or, under another name, the clip itself is on a recorded
        // source.
        return !s_state->playing.contains(name) && !IsHeard(clip.Get());
    };
    state.playing.clear();
    state.prominent_music = 0;
    state.music_manager = Manager::Helper().Add<MusicManager>();
    Manager::Helper().Add<engine::AudioListener>();
}

void MusicManager::UnInit() {
    // Drops the records only. A Watch that then finds no entry for its name ends without touching
    // its source.
    s_state->playing.clear();
}

void MusicManager::InitBackgoundMusic(const std::vector<std::string>& names) {
    s_state->scene_music.insert(s_state->scene_music.end(), names.begin(), names.end());
}

void MusicManager::InitMusicSwitch(bool backgound_switch, bool sound_switch) {
    s_state->music_switch = backgound_switch;
    s_state->sound_switch = sound_switch;
}

void MusicManager::SetBackgoundSwitch(bool turn_on) {
    // Running fades read the stored switch through CanFade before each step, so they end instead
    // of raising the volume again after Switch has set it to 0.
    s_state->music_switch = turn_on;
    Switch(true, turn_on);
}

void MusicManager::SetSoundSwitch(bool turn_on) {
    s_state->sound_switch = turn_on;
    Switch(false, turn_on);
}

std::string_view MusicManager::MapAudioClip(std::string_view old_clip_name) {
    // The result may point into the argument, so it must not outlive it; Play makes a string of it
    // at once.
    return old_clip_name == "a_normal_click" ? "Click_Common" : old_clip_name;
}

bool MusicManager::Play(const std::string& music, bool restart, float volume, bool is_loop) {
    State& state = *s_state;
    const std::string name(MapAudioClip(music));
    if (!state.music_pool || !state.music_manager || name.empty()) return false;
    if (IsPlaying(name) && !restart) return true;
    AudioClip* clip = LoadMusic(name);
    if (!clip) return false;
    auto* source = state.music_manager->Owner().Add<AudioSource>();
    source->clip = clip;
    source->loop = is_loop;
    // A sound whose kind is switched off still runs, at volume 0, so that switching on can make it
    // heard.
    source->SetVolume((IsSceneMusic(name) ? state.music_switch : state.sound_switch) ? volume : 0);
    // Must come before Watch, which takes a source that isn't playing for one that has ended.
    source->Play();
    state.playing[name].emplace_back(source);
    state.music_manager->Run(state.music_manager->Watch(source, name));
    return true;
}

AudioClip* MusicManager::LoadMusic(const std::string& cur_music) {
    if (!s_state->music_pool) return nullptr;
    Ref<AudioClip> clip;
    // A pooled name whose clip is gone counts as a miss and is loaded anew.
    if (s_state->music_pool->GetObject(cur_music, clip) && clip) return clip.Get();
    clip = dynamic_cast<AudioClip*>(ResourceManager::Load(kPath + cur_music));
    if (!clip) return nullptr;
    s_state->music_pool->AddObject(cur_music, clip);
    return clip.Get();
}

engine::Step MusicManager::Watch(Ref<AudioSource> source, std::string music) {
    while (source && source->IsPlaying())
        co_await engine::Seconds{kPoll};
    if (!source) co_return;
    // Looked up only after the waiting, since Stop or UnInit may have removed the entry in the
    // meantime.
    const auto entry = s_state->playing.find(music);
    if (entry == s_state->playing.end()) co_return;
    std::erase(entry->second, source);
    if (entry->second.empty()) s_state->playing.erase(entry);
    engine::Scene::Destroy(source.Get());
}

void MusicManager::Stop(const std::string& music) {
    const Sources sources = SourcesOf(music);
    s_state->playing.erase(music);
    for (const Ref<AudioSource>& source : sources)
        engine::Scene::DestroyNow(source.Get());
}

bool MusicManager::IsPlaying(const std::string& music) {
    return !music.empty() && s_state->playing.contains(music);
}

bool MusicManager::IsLoop(const std::string& music) {
    return std::ranges::any_of(SourcesOf(music),
                               [](const Ref<AudioSource>& source) { return source && source->loop; });
}

void MusicManager::SetLoop(const std::string& music, bool flag) {
    for (const Ref<AudioSource>& source : SourcesOf(music))
        if (source) source->loop = flag;
}

void MusicManager::SetMusicVolume(const std::string& music, float volume) {
    for (const Ref<AudioSource>& source : SourcesOf(music))
        if (source) source->SetVolume(volume);
}

float MusicManager::GetMusicVolume(const std::string& music) {
    const Sources sources = SourcesOf(music);
    return !sources.empty() && sources.front() ? sources.front()->Volume() : 0;
}

std::string MusicManager::GetCurPlayingBGM() {
    // Goes by the order of the list, not of starting: the first name in scene_music that plays
    // wins.
    const auto found = std::ranges::find_if(s_state->scene_music, IsPlaying);
    return found == s_state->scene_music.end() ? std::string() : *found;
}

MusicManager* MusicManager::GetMusicManager() {
    return s_state->music_manager.Get();
}

const std::map<std::string, MusicManager::Sources>& MusicManager::GetPlayingDic() {
    return s_state->playing;
}

// ---- Fades

void MusicManager::DynamicReduceMusicVolume(const std::string& music, float target, float duration, int type,
                                            const std::string&) {
    if (MusicManager* manager = GetMusicManager(); manager && s_state->music_switch)
        manager->Run(manager->Reduce(music, target, duration, type));
}

void MusicManager::DynamicAddMusicVolume(const std::string& music, float start, float duration, int type) {
    if (MusicManager* manager = GetMusicManager(); manager && s_state->music_switch)
        manager->Run(manager->Add(music, start, duration, type));
}

void MusicManager::DelayChangeBGM(const std::string& music, float reduce_duration, float add_duration) {
    if (MusicManager* manager = GetMusicManager())
        manager->Run(manager->ChangeBGM(music, reduce_duration, add_duration));
}

void MusicManager::StartPlayProminentMusic(const std::string& music, float reduce_duration,
                                           float add_duration) {
    MusicManager* manager = GetMusicManager();
    if (!manager || !s_state->music_switch || music.empty()) return;
    ++s_state->prominent_music;
    manager->Run(manager->PlayProminent(GetCurPlayingBGM(), music, reduce_duration, add_duration));
}

engine::Step MusicManager::Reduce(std::string music, float target, float duration, int type) {
    if (!CanFade(music)) co_return;
    co_await engine::Seconds{kPoll};
    float volume = GetMusicVolume(music);
    if (type != 0) co_return;
    // From volume 1 to 0 in 1 s: 1 / (1 / 0.02) = 0.02 a step, some fifty steps. Without a
    // duration the whole difference is one step. A target at or above the volume gives no positive
    // rate, and the loop never runs.
    const float rate = duration > 0 ? (volume - target) / (duration / kStep) : volume - target;
    while (volume > target && rate > 0 && CanFade(music)) {
        volume -= rate;
        SetMusicVolume(music, volume);
        co_await engine::Seconds{kStep};
    }
}

engine::Step MusicManager::Add(std::string music, float start, float duration, int type) {
    if (!CanFade(music)) co_return;
    SetMusicVolume(music, start);
    co_await engine::Seconds{kPoll};
    if (type != 0) co_return;
    const float rate = duration > 0 ? (1 - start) / (duration / kStep) : 1 - start;
    for (float volume = start; volume <= 1 && rate > 0 && CanFade(music);) {
        volume += rate;
        SetMusicVolume(music, volume);
        co_await engine::Seconds{kStep};
    }
}

engine::Step MusicManager::ChangeBGM(std::string music, float reduce_duration, float add_duration) {
    if (music.empty()) co_return;
    // Must be read before Play, after which the new music could be the one found.
    const std::string old_music = GetCurPlayingBGM();
    if (!old_music.empty()) {
        DynamicReduceMusicVolume(old_music, 0, reduce_duration, 0, {});
        co_await engine::Seconds{reduce_duration};
    }
    constexpr float kStartVolume = 0.05f;
    // Play leaves music that already plays as it is; otherwise it starts at the volume from which
    // the fade then rises, so there is no jump.
    Play(music, false, kStartVolume, true);
    DynamicAddMusicVolume(music, kStartVolume, add_duration, 0);
}

engine::Step MusicManager::PlayProminent(std::string bgm, std::string music, float reduce_duration,
                                         float add_duration) {
    // With no scene music playing, bgm is empty; CanFade then refuses it, and both fades do
    // nothing.
    DynamicReduceMusicVolume(bgm, 0, reduce_duration, 0, {});
    Play(music, false, 1, false);
    // Play records the source under the mapped name, so the lookup needs the same mapping.
    const Sources sources = SourcesOf(std::string(MapAudioClip(music)));
    const Ref<AudioSource> first = sources.empty() ? nullptr : sources.front();
    while (first && first->IsPlaying())
        co_await engine::Seconds{kPoll};
    // Two overlapping pieces make the count 2. The first to end lowers it to 1 and waits below
    // until the second makes it 0. A piece that couldn't be played has no source to wait for and
    // is counted off without that wait.
    --s_state->prominent_music;
    while (s_state->prominent_music >= 1)
        co_await engine::Seconds{kPoll};
    DynamicAddMusicVolume(bgm, 0, add_duration, 0);
}

}  // namespace game
