/*
 * Connects a video player and a texture widget on the same object with callbacks from scripts.
 * Init has to come first, since it looks up both components, sets the address and subscribes to
 * the player's events. After that Update copies the picture and reports the progress for as long
 * as the video runs.
 */
#include "audio_fx/video_player_help.h"

#include "core/logs/debuger.h"
#include "platform/engine/scene_object.h"
#include "resources/asset_names.h"
#include "resources/res_mgr.h"

namespace game {

using engine::VideoPlayer;

void VideoPlayerHelp::Init(const std::string& VideoName, Callback prepareCompleteCallback,
                           Callback completeCallback, ProgressCallback progressCallback) {
    textureTarget = Owner().Get<engine::UITexture>();
    videoPlayer = Owner().Get<VideoPlayer>();
    if (!textureTarget || !videoPlayer)
        return Debuger::LogError("[VIEW][VIDEO] a required component is missing, the set-up failed: " +
                                 Name());
    if (!IsAssetName(VideoName))
        return Debuger::LogError("[VIEW][VIDEO] not a valid video name: " + VideoName);
    videoPlayer->SetUrl(ResMgr::GetVideoLoadPath(VideoName));
    // Init is called for each video that is shown here; a second subscription would call the scripts twice.
    videoPlayer->prepared.Remove({this, &VideoPlayerHelp::PrepareCompleted});
    videoPlayer->prepared.Add({this, &VideoPlayerHelp::PrepareCompleted});
    videoPlayer->endReached.Remove({this, &VideoPlayerHelp::PlayCompleted});
    videoPlayer->endReached.Add({this, &VideoPlayerHelp::PlayCompleted});
    // Stored last, so an Init that fails above leaves the former callbacks in place.
    onPrepareCompleted = std::move(prepareCompleteCallback);
    onPlayCompleted = std::move(completeCallback);
    onPlayProgress = std::move(progressCallback);
}

// Takes a member pointer so that the three controls share one check. Without a player the call is
// logged under its operation name and dropped.
void VideoPlayerHelp::Forward(const char* operation, void (VideoPlayer::*call)()) {
    if (videoPlayer) return (videoPlayer.Get()->*call)();
    Debuger::LogError(std::string("[VIEW][VIDEO] VideoPlayerHelp.") + operation + "() : 缺少必要的组件。 " +
                      Name());
}

void VideoPlayerHelp::Prepare() {
    Forward("Prepare", &VideoPlayer::Prepare);
}

void VideoPlayerHelp::Play() {
    Forward("Play", &VideoPlayer::Play);
}

void VideoPlayerHelp::Pause() {
    Forward("Pause", &VideoPlayer::Pause);
}

float VideoPlayerHelp::VideoDuration() const {
    const double rate = videoPlayer ? videoPlayer->FrameRate() : 0;
    // For instance, 300 frames at 25 a second give 12 seconds. A missing player or a rate of 0
    // gives 0.
    return rate > 0 ? static_cast<float>(static_cast<double>(videoPlayer->FrameCount()) / rate) : 0;
}

float VideoPlayerHelp::VideoProgress() const {
    const float duration = VideoDuration();
    // A duration above 0 also proves that there is a player, so it isn't checked again.
    return duration > 0 ? videoPlayer->PlayedSeconds() / duration : 0;
}

void VideoPlayerHelp::Update() {
    if (!videoPlayer || !videoPlayer->IsPlaying()) return;
    if (textureTarget) textureTarget->mainTexture = videoPlayer->GetTexture();
    onPlayProgress(VideoProgress());
}

}  // namespace game
