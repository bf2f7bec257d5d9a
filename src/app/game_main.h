#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/engine/asset.h"
#include "platform/engine/component.h"

namespace game {

// The first client code that runs, on the object "Game". It brings the client up to the point where the
// loading screen takes over, and takes it down and up again for a reload.
class GameMain : public engine::Component {
  public:
    void Created() override;
    void Started() override { Start(); }
    void Paused(bool paused) override;
    void Quitting() override;
    void SwitchedOff() override { m_is_reloading = false; }  // switching off ends the reload's step

    void Start();
    engine::Step StartNow();
    // The scripts and the server's tables go at once, everything else at the end of the frame: the function
    // that asked for the reload, mostly one of the scripts, can still finish.
    void Reload();
    engine::Step aciton_handle_reload();

    std::vector<engine::Ref<engine::Font>> m_base_font;

  private:
    void ListenForReload();
    void GameStartLoad();
    void SetFontTexture();
    void StandUp();
    void EndScene();

    int64_t m_pause_time = 0;
    std::string m_font_texture_str;
    int m_lowered_width = 0;  // of the screen, on slow devices
    bool m_is_reloading = false;
    static inline bool m_test_agent_is_init = false;  // once for the process
};

void DescribeApp();

}  // namespace game
