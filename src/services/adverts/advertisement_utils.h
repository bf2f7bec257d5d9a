#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace game::Advertisement {

class IVideoAdvertisement;

struct AdvertisementAdvancedSettings {
    static AdvertisementAdvancedSettings& Instance();

    bool IsDisableGeneratorIfLoadFailed = false;       // then the network rests for a while
    int64_t DisableIntervalWhileLoadFailed = 300'000;  // ms
};

// Brings what advert networks report on their own threads to the main thread, and tells them of pauses.
class AdvertisementHelper : public engine::Component {
  public:
    // False, with a warning, until the first frame has shown which thread it is.
    static bool IsRunInMainThread();
    // From any thread, in order. Work that fails leaves what is behind it for the next frame.
    static void Post(std::function<void()> work);

    using PauseListener = engine::Function<void(bool paused)>;
    void AddPauseListener(const PauseListener& listener);  // once, however often it is added

    void Started() override;
    void Update() override;
    void Paused(bool paused) override { mOnPauseEvent.Guarded("pause listener", paused); }

  private:
    engine::Event<bool> mOnPauseEvent;
};

class AdvertisementUtils {
  public:
    static int64_t GetCurrentTimestamp();  // Unix time in ms
    // The object that carries the adverts' components, made when missing. Main thread.
    static engine::SceneObject& GetHostObject(const std::string& name = "Advertisement");
    static AdvertisementHelper& GetHelper();

    // Runs what an advert has to tell on the main thread. One that was destroyed has nothing to tell.
    static void CheckAndInvokeCallback(const std::function<void()>& callback,
                                       const IVideoAdvertisement& advertisement);
    static void RunOnMainThread(std::function<void()> work);

    // A callback of scripts that are gone is skipped with a warning.
    template <class... P>
    static void AvoidLuaException(const engine::Function<void(P...)>& callback, P... values) {
        if (IsDisposed(callback.GetScript().get())) return;
        callback(std::move(values)...);
    }

  private:
    static bool IsDisposed(const engine::ScriptValue* script);
};

}  // namespace game::Advertisement
