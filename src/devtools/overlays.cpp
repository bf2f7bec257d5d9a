/*
 * Draws readouts over the running game, and times stretches of code for the log. ShowFPS,
 * ShowLuaMemory and ProfilerPanel gather their figures in Update and keep them in members that
 * DrawGui prints, while ShowNetwork and DebugInfo ask their sources anew at each drawing. TimeCost
 * draws nothing and works only when LogCost is called.
 */
#include "devtools/overlays.h"

#include <cmath>
#include <cstdio>
#include <utility>

#include "core/logs/debuger.h"
#include "core/scripts/lua_manager.h"
#include "core/text/numbers.h"
#include "net/net_socket_protocol.h"
#include "platform/engine/screen.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/memory.h"
#include "platform/toolkit/draw_calls.h"

namespace game {
namespace {

using engine::Color;
using engine::Gui;
using engine::Time;

constexpr Color kRed{1, 0, 0, 1};
constexpr Color kWhite{1, 1, 1, 1};

std::string SevenDigits(double number) {
    char text[64];
    std::snprintf(text, sizeof text, "%.7G", number);
    return text;
}

}  // namespace

void ShowFPS::Created() {
    // Starts the first interval here, so that time before the overlay existed does not lower the
    // first reading.
    f_LastInterval = Time::RealSinceStart();
    DebugOverlay::Created();
}

void ShowFPS::Update() {
    ++i_Frames;
    const double now = Time::RealSinceStart();
    if (now <= f_LastInterval + f_UpdateInterval) return;
    // Frames over the time really passed, not over the nominal interval: 30 frames in 0.5 seconds
    // give 60.
    f_Fps = i_Frames / (now - f_LastInterval);
    i_Frames = 0;
    f_LastInterval = now;
}

void ShowFPS::DrawGui() {
    Gui::Label({0, 50, 300, 300}, "FPS:" + Util::FixedToString(f_Fps, 2), {25, kRed});
}

void ShowLuaMemory::Update() {
    if (Time::FrameCount() % 30 != 0) return;
    // With no script state the last figure stays on screen.
    if (const engine::ScriptState* scripts = LuaManager::GameLua())
        m_lua_memory = scripts->MemoryBytes() / 1024;
}

void ShowLuaMemory::DrawGui() {
    Gui::Label({0, 100, 300, 300}, "LuaMem:" + std::to_string(m_lua_memory), {25, kRed});
}

void ShowNetwork::DrawGui() {
    static constexpr const char* kNetworks[] = {"网络：NULL", "网络：4G/5G", "网络：WIFI"};
    const engine::Reachability reached = engine::Device::Facts()->reachability;
    const bool is_connected = NetSocketProtocol::IsConnected();
    const auto height = static_cast<float>(engine::Screen::Height());
    const int font_size = static_cast<int>(height * 0.022f);
    const float top = 0.15f * height;
    // The enum value is the index, so the texts must keep the order of engine::Reachability. At a
    // screen height of 1000 the font size is 22 and the rows start at 150 and 176.4.
    Gui::Label({12, top, 200, 30}, kNetworks[static_cast<int>(reached)],
               {font_size, reached == engine::Reachability::None ? kRed : kWhite});
    Gui::Label({12, top + 1.2f * static_cast<float>(font_size), 200, 30},
               is_connected ? "TCP：已连接" : "TCP：已断开", {font_size, is_connected ? kWhite : kRed});
}

void ProfilerPanel::Update() {
    // A delta of 0 would be a division by zero below.
    if (!OpenProfile || Time::UnscaledDelta() <= 0) return;
    timeleft -= Time::UnscaledDelta();
    accum += 1 / Time::UnscaledDelta();
    ++frames;
    if (timeleft <= 0) {
        // This is the mean of the rates of single frames: frames of 0.01 and 0.1 seconds give (100
        // + 10) / 2 = 55, where ShowFPS would count 2 / 0.11, about 18.
        framerate = SevenDigits(accum / static_cast<float>(frames));
        accum = 0;
        frames = 0;
        timeleft = updateInterval;
    }
    const engine::MemoryUse use = engine::MemoryUse::Now();
    memory.clear();
    for (const auto& [label, bytes] : {std::pair{"TotalAllocatedMemory", use.allocated},
                                       {"TotalReservedMemory", use.reserved},
                                       {"TotalUnusedReservedMemory", use.reserved_unused},
                                       {"HeapSize", use.heap},
                                       {"HeapUsed", use.heap_used}}) {
        // The divisor is a megabyte, whatever its name: 52428800 bytes are shown as 50MB.
        constexpr double m_KBSize = 1048576;
        memory += (memory.empty() ? "" : "\n") + std::string(label) + ":" +
                  SevenDigits(static_cast<double>(bytes) / m_KBSize) + "MB";
    }
}

void ProfilerPanel::DrawGui() {
    if (!OpenProfile) return;
    Gui::Label("fps:" + framerate);
    Gui::Label(memory);
}

void DebugInfo::DrawGui() {
    constexpr float kRow = 45;
    std::set<std::string> known;
    for (std::string& name : engine::DrawCalls::Active())
        known.insert(std::move(name));
    auto y = static_cast<float>(engine::Screen::Height() * 3 / 20);
    for (const std::string& name : engine::DrawCalls::Inactive()) {
        // Moves on for skipped names too. At a height of 1000, with A, B and C inactive and B also
        // active, A stands at 195 and C at 285.
        y += kRow;
        if (known.insert(name).second) Gui::Label({100, y, 100, 40}, name, {.color = kRed});
    }
}

TimeCost::TimeCost(std::string prefix) : m_prefix(std::move(prefix)), m_time(Time::RealSinceStart()) {}

void TimeCost::LogCost(const std::string& flag) {
    const double now = Time::RealSinceStart();
    Debuger::LogWarning(m_prefix + ":  " + flag + "  " + std::to_string(m_count++) + "  " +
                        SevenDigits(now - m_time));
    // The next call measures from here. As now was read before the logging, the time the logging
    // takes counts towards the next stretch.
    m_time = now;
}

}  // namespace game
