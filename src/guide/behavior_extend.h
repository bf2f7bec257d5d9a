#pragma once

#include <memory>
#include <vector>

#include "guide/steps.h"
#include "guide/triggers.h"
#include "platform/trees/behavior_tree.h"

namespace game::BTGuide::Plot {

// What scripts ask of a loaded tree: the tasks of guides in it, and a call when it has run to its end. To
// them these are methods of the tree.
struct BehaviorExtend {
    using Tree = engine::BehaviorTree;
    using Callback = engine::Function<void(Tree*)>;
    template <class T>
    using Tasks = std::vector<std::shared_ptr<T>>;

    static Tasks<Plot> GetGuidePlots(const Tree& tree) { return tree.Find<Plot>(); }
    static Tasks<PlotCondition> GetGuidePlotConditions(const Tree& tree) {
        return tree.Find<PlotCondition>();
    }
    static Tasks<Trigger::TriggerCondition> GetGuideTriggerConditions(const Tree& tree) {
        return tree.Find<Trigger::TriggerCondition>();
    }
    static std::shared_ptr<GuideOpera> GetGuideOpera(const Tree& tree) {
        return tree.FindFirst<GuideOpera>();
    }
    static Tasks<Trigger::TriggerGuide> GetTriggerGuides(const Tree& tree) {
        return tree.Find<Trigger::TriggerGuide>();
    }

    // Each registration has a handler of its own, which alone can end it. It holds no callback: a script
    // keeps it, often for that very callback.
    struct Handler {};
    using HandlerPointer = std::shared_ptr<Handler>;
    static HandlerPointer AddBehaviorEnd(Tree& tree, Callback callback);
    static void RemoveBehaviorEnd(Tree& tree, HandlerPointer handler);
};

}  // namespace game::BTGuide::Plot
