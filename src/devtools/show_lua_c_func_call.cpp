#include "devtools/show_lua_c_func_call.h"

#include <algorithm>
#include <cstdio>

#include "core/files/file_util.h"
#include "core/json/json.h"
#include "core/logs/debuger.h"
#include "devtools/file_name.h"
#include "platform/system/clock.h"
#include "resources/asset_update_manager.h"

namespace game {
namespace {

// Nobody may remember to press the button.
constexpr size_t kMostFrames = 20000;
constexpr size_t kMostNames = 5000;

}  // namespace

ShowLuaCFuncCall::Counts& ShowLuaCFuncCall::S() {
    static Counts s_counts;
    return s_counts;
}

void ShowLuaCFuncCall::AddNewLuaCallFunc(std::string_view name) {
    Counts& s = S();
    if (!s.init) return;
    auto found = s.by_name.find(name);
    if (found == s.by_name.end()) {
        if (s.all.size() == kMostNames) return;
        Counter& counter = s.all.emplace_back(Counter{std::string(name)});
        found = s.by_name.emplace(counter.name, &counter).first;
    }
    Counter* counter = found->second;
    if (counter->in_frame++ == 0) s.in_frame.push_back(counter);
    if (counter->total++ == 0) s.in_total.push_back(counter);
    ++s.calls;
}

void ShowLuaCFuncCall::SwitchedOn() {
    DebugOverlay::SwitchedOn();
    S().init = true;
}

void ShowLuaCFuncCall::SwitchedOff() {
    DebugOverlay::SwitchedOff();
    S().init = false;
}

ShowLuaCFuncCall::Calls ShowLuaCFuncCall::Sorted(const std::vector<Counter*>& counters,
                                                 int32_t Counter::*count) {
    Calls calls;
    calls.reserve(counters.size());
    for (const Counter* counter : counters)
        calls.emplace_back(counter, counter->*count);
    std::stable_sort(calls.begin(), calls.end(),
                     [](const auto& a, const auto& b) { return a.second > b.second; });
    return calls;
}

void ShowLuaCFuncCall::Update() {
    Counts& s = S();
    if (s.in_frame.empty()) return;
    if (s.frames.size() == kMostFrames) s.frames.pop_front();
    s.frames.push_back({engine::Time::FrameCount(), Sorted(s.in_frame, &Counter::in_frame)});
    for (Counter* counter : s.in_frame)
        counter->in_frame = 0;
    s.in_frame.clear();
}

void ShowLuaCFuncCall::DrawGui() {
    const bool is_saving = engine::Gui::Button({0, 50, 100, 50}, "save");
    scene_name = engine::Gui::TextField({0, 100, 100, 50}, scene_name);
    if (!is_saving) return;
    if (IsFileName(scene_name))
        Save();
    else
        Debuger::LogError("no file can be called \"" + scene_name + "\"");
}

void ShowLuaCFuncCall::Save() const {
    Counts& s = S();
    const int now = engine::Time::FrameCount();
    const int frames = std::max(now - s.last_frame_count, 1);

    auto object = [](const Calls& calls, auto value) {
        JSONObject result(JSONObject::Type::OBJECT);
        for (const auto& [counter, count] : calls)
            result.SetField(counter->name, value(count));
        return result;
    };
    auto plain = [](int32_t count) { return JSONObject(count); };
    auto per_frame = [frames](int32_t count) {
        char text[32];
        std::snprintf(text, sizeof text, "%.2f", static_cast<double>(count) / frames);
        return JSONObject(text);
    };
    JSONObject frame_call(JSONObject::Type::OBJECT);
    for (const Frame& frame : s.frames)
        frame_call.SetField(std::to_string(frame.number), object(frame.calls, plain));

    const Calls total = Sorted(s.in_total, &Counter::total);
    JSONObject call_func_json(JSONObject::Type::OBJECT);
    call_func_json.SetField("total", object(total, plain));
    if (show_general) call_func_json.SetField("general", object(total, per_frame));
    call_func_json.SetField("frame_call", frame_call);
    call_func_json.SetField("general_func_call", JSONObject(s.calls / frames));
    CFileUtil::SaveFile(AssetUpdateManager::GetAssetPath() + scene_name + ".json", call_func_json.print());

    for (Counter* counter : s.in_total)
        counter->total = 0;
    s.in_total.clear();
    s.frames.clear();
    s.calls = 0;
    s.last_frame_count = now;
}

}  // namespace game
