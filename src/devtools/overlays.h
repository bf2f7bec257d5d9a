#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "devtools/development_only.h"
#include "platform/drawing/immediate_gui.h"

namespace game {

// Texts and buttons over the game.
class DebugOverlay : public DevelopmentOnly<engine::GuiComponent> {};

class ShowFPS : public DebugOverlay {
  public:
    void Created() override;
    void Update() override;
    void DrawGui() override;

  private:
    static constexpr float f_UpdateInterval = 0.5f;
    double f_LastInterval = 0;
    int i_Frames = 0;
    double f_Fps = 0;
};

class ShowLuaMemory : public DebugOverlay {
  public:
    void Update() override;
    void DrawGui() override;

  private:
    size_t m_lua_memory = 0;  // KB
};

class ShowNetwork : public DebugOverlay {
  public:
    void DrawGui() override;
};

class ProfilerPanel : public DebugOverlay {
  public:
    static inline bool OpenProfile = false;

    void Update() override;
    void DrawGui() override;

  private:
    static constexpr float updateInterval = 0.2f;
    float timeleft = updateInterval;
    float accum = 0;
    int frames = 0;
    std::string framerate;
    std::string memory;
};

// Names what the toolkit keeps without drawing it.
class DebugInfo : public DebugOverlay {
  public:
    void DrawGui() override;
};

// Logs how long things take, one after the other. For a developer who looks for what is slow.
class TimeCost {
  public:
    explicit TimeCost(std::string prefix);
    void LogCost(const std::string& flag);

  private:
    std::string m_prefix;
    double m_time;
    int m_count = 0;
};

}  // namespace game
