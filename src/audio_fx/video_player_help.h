#pragma once

#include <string>

#include "platform/engine/video_player.h"
#include "platform/toolkit/ui_picture.h"

namespace game {

// Plays a downloaded video on the texture widget of its object. Scripts are called when it is ready, while it
// plays and when it ends.
class VideoPlayerHelp : public engine::Component {
  public:
    using Callback = engine::Function<void()>;
    using ProgressCallback = engine::Function<void(float)>;

    void Init(const std::string& VideoName, Callback prepareCompleteCallback, Callback completeCallback,
              ProgressCallback progressCallback);
    void Prepare();
    void Play();
    void Pause();

    engine::VideoPlayer* GetVideoPlayer() const { return videoPlayer.Get(); }
    void SetOnPrepareCompletedCallback(Callback callback) { onPrepareCompleted = std::move(callback); }
    void SetOnPlayCompleteCallback(Callback callback) { onPlayCompleted = std::move(callback); }
    void SetOnPlayProgressCallback(ProgressCallback callback) { onPlayProgress = std::move(callback); }

    float VideoProgress() const;  // 0 to 1
    float VideoDuration() const;  // seconds

    void Update() override;

  private:
    void Forward(const char* operation, void (engine::VideoPlayer::*call)());
    void PrepareCompleted() { onPrepareCompleted(); }
    void PlayCompleted() { onPlayCompleted(); }

    engine::Ref<engine::UITexture> textureTarget;
    engine::Ref<engine::VideoPlayer> videoPlayer;
    Callback onPrepareCompleted;
    Callback onPlayCompleted;
    ProgressCallback onPlayProgress;
};

}  // namespace game
