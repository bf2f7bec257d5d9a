#pragma once

#include <functional>
#include <memory>

#include "platform/engine/component.h"
#include "platform/script/looper.h"
#include "platform/script/script_state.h"

namespace game {

// The host of the game's scripts. Adding it to an object runs "Main.lua" and its Main before the call
// returns; one host exists at a time.
class LuaManager : public engine::Component {
  public:
    // Where its scripts come from; asked at each start.
    static void SetLoaderSource(std::function<engine::ScriptLoader()> source);
    static const std::function<engine::ScriptLoader()>& LoaderSource();
    // Told when "Main.lua", Main or MainInit fails; the host stays.
    static void SetFailureHandler(std::function<void(const std::exception&)> handler);

    static engine::ScriptState* GameLua();

    // Calls a global function of the scripts. False, with a log line, when there is none.
    static bool CallGlobal(const char* name);

    // The scripts say goodbye before a reload: UnInitGame.
    void UnInit();

    void Created() override;
    void Paused(bool paused) override;
    void Quitting() override;
    void Destroyed() override;

    // Taken apart separately by a reload, before the host itself.
    engine::ScriptLooper* Looper() const { return m_looper.Get(); }

  private:
    void StartMain();
    void End();

    std::unique_ptr<engine::ScriptState> m_state;
    engine::Ref<engine::ScriptLooper> m_looper;
    engine::Value applicationPause;
    bool m_is_ending = false;
};

}  // namespace game
