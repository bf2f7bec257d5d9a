#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "devtools/overlays.h"

namespace game {

// Counts the scripts' calls into the client, by name and by frame, and saves them as JSON at the press of a
// button.
class ShowLuaCFuncCall : public DebugOverlay {
  public:
    std::string scene_name;  // of the file, and of what is measured
    bool show_general = true;

    // One call, while any of these is switched on.
    static void AddNewLuaCallFunc(std::string_view name);

    void SwitchedOn() override;
    void SwitchedOff() override;
    void Update() override;
    void DrawGui() override;

  private:
    struct Counter {
        std::string name;
        int64_t in_frame = 0;
        int64_t total = 0;
    };
    using Calls = std::vector<std::pair<const Counter*, int64_t>>;  // most calls first
    struct Frame {
        int number;
        Calls calls;
    };
    struct Counts {
        std::unordered_map<std::string_view, Counter*> by_name;
        std::deque<Counter> all;  // a deque: pointers to its elements stay valid
        // Both in order of their first call.
        std::vector<Counter*> in_frame, in_total;
        std::deque<Frame> frames;
        size_t frame_entries = 0;  // of all frames together
        int64_t calls = 0;
        int last_frame_count = 0;
        bool init = false;
    };

    static Calls Sorted(const std::vector<Counter*>& counters, int64_t Counter::*count);
    static Counts s_counts;
    void Save() const;
};

}  // namespace game
