/*
 * Counts calls by name in one static set of tables that all instances share. AddNewLuaCallFunc
 * raises a counter's frame count and total while the init flag is set, Update moves the frame
 * counts into a history of limited length, and DrawGui offers the button that leads to Save. Save
 * writes totals, averages and history as JSON and then starts a new measurement. The counters
 * themselves stay for the life of the program, because the name table and the history point at
 * them.
 */
#include "devtools/show_lua_c_func_call.h"

#include <algorithm>

#include "core/files/file_util.h"
#include "core/json/json.h"
#include "core/logs/debuger.h"
#include "core/text/numbers.h"
#include "devtools/file_name.h"
#include "platform/system/clock.h"
#include "resources/asset_update_manager.h"

namespace game {
namespace {

// Counting may go on for hours before the button is pressed, if it ever is. The oldest frames go first.
constexpr size_t kMostFrameEntries = 500'000;
constexpr size_t kMostNames = 5000;

}  // namespace

ShowLuaCFuncCall::Counts ShowLuaCFuncCall::s_counts;

void ShowLuaCFuncCall::AddNewLuaCallFunc(std::string_view name) {
    Counts& s = s_counts;
    if (!s.init) return;
    auto found = s.by_name.find(name);
    if (found == s.by_name.end()) {
        // Once the table is full, calls under new names are left out of s.calls too, while known
        // names go on counting.
        if (s.all.size() == kMostNames) return;
        Counter& counter = s.all.emplace_back(Counter{std::string(name)});
        // The key must view the counter's own name, not the argument, whose text may be gone after
        // this call.
        found = s.by_name.emplace(counter.name, &counter).first;
    }
    Counter* counter = found->second;
    // A counter joins a list on its first call since the last reset, so it stands there once and
    // with a count above zero. Whoever empties a list must set these counts back to zero, or the
    // counter never joins again.
    if (counter->in_frame++ == 0) s.in_frame.push_back(counter);
    if (counter->total++ == 0) s.in_total.push_back(counter);
    ++s.calls;
}

void ShowLuaCFuncCall::SwitchedOn() {
    DebugOverlay::SwitchedOn();
    // Only the flag changes: counts from an earlier spell stay and go on growing until Save clears
    // them.
    s_counts.init = true;
}

void ShowLuaCFuncCall::SwitchedOff() {
    DebugOverlay::SwitchedOff();
    s_counts.init = false;
}

ShowLuaCFuncCall::Calls ShowLuaCFuncCall::Sorted(const std::vector<Counter*>& counters,
                                                 int64_t Counter::*count) {
    Calls calls;
    calls.reserve(counters.size());
    // The number is copied next to the counter, because the counter is set back to zero while the
    // history lives on.
    for (const Counter* counter : counters)
        calls.emplace_back(counter, counter->*count);
    // Stable, so names with equal counts stay in the order of their first call.
    std::stable_sort(calls.begin(), calls.end(),
                     [](const auto& a, const auto& b) { return a.second > b.second; });
    return calls;
}

void ShowLuaCFuncCall::Update() {
    Counts& s = s_counts;
    // Frames without calls leave no entry in the history.
    if (s.in_frame.empty()) return;
    s.frames.push_back({engine::Time::FrameCount(), Sorted(s.in_frame, &Counter::in_frame)});
    s.frame_entries += s.in_frame.size();
    // With 200 names in each frame the history holds 2500 frames. One frame has at most kMostNames
    // entries, far below the limit, so the newest always stays.
    while (s.frame_entries > kMostFrameEntries) {
        s.frame_entries -= s.frames.front().calls.size();
        s.frames.pop_front();
    }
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
    Counts& s = s_counts;
    const int now = engine::Time::FrameCount();
    // At least 1, since a second save within the same frame would otherwise divide by zero.
    const int frames = std::max(now - s.last_frame_count, 1);

    auto object = [](const Calls& calls, auto value) {
        JSONObject result(JSONObject::Type::OBJECT);
        for (const auto& [counter, count] : calls)
            result.SetField(counter->name, value(count));
        return result;
    };
    auto plain = [](int64_t count) { return JSONObject(count); };
    // Five calls in two frames give 2.50 here, while general_func_call below divides whole numbers
    // and gives 2.
    auto per_frame = [frames](int64_t count) {
        return JSONObject(Util::FixedToString(static_cast<double>(count) / frames, 2));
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

    // Only counters in this list have a total above zero, so the others need no reset.
    for (Counter* counter : s.in_total)
        counter->total = 0;
    s.in_total.clear();
    s.frames.clear();
    s.frame_entries = 0;
    s.calls = 0;
    s.last_frame_count = now;
}

}  // namespace game
