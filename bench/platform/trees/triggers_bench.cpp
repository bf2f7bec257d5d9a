/*
 * Compares a pass of a Selector over 500 Trigger sequences with a loop that calls the same two
 * functions directly. Both stop at the first success, and only the last id satisfies s_holds, so a
 * pass of the loop has to ask about all 500.
 */
#include <memory>
#include <vector>

#include "platform/engine/function.h"
#include "platform/trees/task.h"
#include "ratio.h"

namespace {

using engine::TaskStatus;

constexpr int kTriggers = 500;

// What each trigger asks: whether it reacts to what happened, and whether its condition holds.
engine::Function<bool(int)> s_reacts = [](int id) { return id >= 0; };
engine::Function<bool(int)> s_holds = [](int id) { return id == kTriggers - 1; };

struct Condition : engine::Task {
    explicit Condition(int id) { this->id = id; }
    // The condition is asked once at the start; Update only reports the stored answer.
    void Start() override { holds = s_holds(id); }
    TaskStatus Update() override { return holds ? TaskStatus::Success : TaskStatus::Failure; }
    bool holds = false;
};

struct Trigger : engine::Sequence {
    explicit Trigger(int id) {
        this->id = id;
        Add(std::make_shared<Condition>(id));
    }
    void Start() override {
        Sequence::Start();
        reacts = s_reacts(id);
    }
    // False until Start has asked s_reacts, because reacts begins as false. A trigger that doesn't
    // react never gets as far as the base class's check.
    bool MayRun() override { return reacts && Sequence::MayRun(); }
    bool reacts = false;
};

void RunTriggers() {
    engine::Selector tree;
    std::vector<int> ids;
    for (int id = 0; id < kTriggers; ++id) {
        tree.Add(std::make_shared<Trigger>(id));
        ids.push_back(id);
    }
    int found_by_tree = 0, found_by_loop = 0;
    bench::Time(
        "one pass over 500 triggers / a loop over the same conditions", 3,
        [&] {
            for (int i = 0; i < 100; ++i)
                found_by_tree += tree.Tick() == TaskStatus::Success;
        },
        [&] {
            for (int i = 0; i < 100; ++i)
                for (const int id : ids)
                    if (s_reacts(id) && s_holds(id)) {
                        ++found_by_loop;
                        break;
                    }
        });
    // The comparison gives 1 if either side never succeeded, which misses the goal of 0.
    bench::Limit("passes without the right answer", 0, found_by_tree == 0 || found_by_loop == 0);
}

bench::Suite s_triggers(RunTriggers);

}  // namespace
