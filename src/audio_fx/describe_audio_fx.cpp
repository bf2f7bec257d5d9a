/*
 * Describes the sound, music, trigger, video and curve classes to the engine under the names by
 * which templates and scripts look them up. Each Describe overload fills in the builder of one
 * class, and DescribeAudioFx names these classes to DescribeAll before it goes on to the light and
 * motion folders. The quoted names are a contract with data and scripts: a C++ member can be
 * renamed freely, but its string has to stay as it is.
 */
#include "audio_fx/describe_audio_fx.h"

#include "audio_fx/anim_curve.h"
#include "audio_fx/collider_trigger_listener.h"
#include "audio_fx/music_manager.h"
#include "audio_fx/sound_manager.h"
#include "audio_fx/video_player_help.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"

namespace game {

using engine::Class;
using engine::Component;

void Describe(Class<SoundManager>& c) {
    c.Static("Init", &SoundManager::Init)
        .Static("UnInit", &SoundManager::UnInit)
        .Static("SetSoundSwitch", &SoundManager::SetSoundSwitch)
        .Static("PlayBG", &SoundManager::PlayBG, engine::Defaults(0))
        .Static("Play", &SoundManager::Play)
        .Static("GetLastAudioSource", &SoundManager::GetLastAudioSource)
        .Static("StopAudioSource", &SoundManager::StopAudioSource)
        .Static("Stop", &SoundManager::Stop)
        .Static("IsPlaying", &SoundManager::IsPlaying)
        .Static("LoadMusic", &SoundManager::LoadMusic)
        .Static("SetCanRemove", &SoundManager::SetCanRemove)
        .ForScripts();
}

// The only class here without ForScripts: it is described as a component and nothing more.
void Describe(Class<MusicManager>& c) {
    c.Base<Component>();
}

void Describe(Class<ColliderTriggerListener>& c) {
    c.Base<Component>()
        .State("onEnter", &ColliderTriggerListener::onEnter)
        .State("onExit", &ColliderTriggerListener::onExit)
        .ForScripts();
}

void Describe(Class<VideoPlayerHelp>& c) {
    c.Base<Component>()
        .Method("Init", &VideoPlayerHelp::Init, engine::Defaults(engine::Value()))
        .Method("Prepare", &VideoPlayerHelp::Prepare)
        .Method("Play", &VideoPlayerHelp::Play)
        .Method("Pause", &VideoPlayerHelp::Pause)
        .Method("GetVideoPlayer", &VideoPlayerHelp::GetVideoPlayer)
        .Method("SetOnPrepareCompletedCallback", &VideoPlayerHelp::SetOnPrepareCompletedCallback)
        .Method("SetOnPlayCompleteCallback", &VideoPlayerHelp::SetOnPlayCompleteCallback)
        .Method("SetOnPlayProgressCallback", &VideoPlayerHelp::SetOnPlayProgressCallback)
        .ForScripts();
}

void Describe(Class<AnimCurve>& c) {
    c.Base<Component>().Field("curve", &AnimCurve::curve).ForScripts();
}

// A new Describe overload has no effect until its class is also named in this list.
void DescribeAudioFx() {
    engine::DescribeAll<SoundManager, MusicManager, ColliderTriggerListener, VideoPlayerHelp, AnimCurve>();
    DescribeLight();
    DescribeMotion();
}

}  // namespace game
