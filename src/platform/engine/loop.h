#pragma once

#include <functional>

namespace engine {

// The order of a frame:
//   posted work → input → Started → Update (in order of adding) → fixed updates and bodies → triggers
//   → due delayed calls, steps, tweens, animation → Started of what was made meanwhile → LateUpdate
//   → deferred destruction → draw → steps that wait for the end of the frame
class Loop {
  public:
    enum class Stage { Input, Tweens, Animation, Draw };

    // Lets another part of the platform take its turn in every frame.
    static void At(Stage stage, std::function<void()> work);

    // One frame. Not to be called from inside a frame.
    static void RunFrame();

    // Frames at the target rate until Quit.
    static int Run();
    static void Quit(int status = 0);
    static bool IsQuitting();

    static void SetTargetFrameRate(int rate);
    static int TargetFrameRate();

    // Tells every component.
    static void Pause(bool paused);

  private:
    static void StartNew();
};

}  // namespace engine
