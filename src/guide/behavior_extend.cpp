#include "guide/behavior_extend.h"

#include "guide/weak_load_controller.h"
#include "platform/engine/class_builder.h"

namespace game::BTGuide::Plot {
namespace {

struct Ended {
    BehaviorExtend::HandlerPointer handler;

    void operator()(engine::BehaviorTree* tree) const {
        if (IsAlive(handler->callback)) handler->callback(tree);
    }
    bool operator==(const Ended&) const = default;
};

}  // namespace

BehaviorExtend::HandlerPointer BehaviorExtend::AddBehaviorEnd(Tree& tree, Callback callback) {
    auto handler = std::make_shared<Handler>(Handler{std::move(callback)});
    tree.onEnded.Add(Ended{handler});
    return handler;
}

void BehaviorExtend::RemoveBehaviorEnd(Tree& tree, HandlerPointer handler) {
    tree.onEnded.Remove(Ended{std::move(handler)});
}

void Describe(engine::Class<BehaviorExtend::Handler>& c) {
    c.Named("BehaviorEndHandler").ForScripts();
}

// Adds to what the trees' own description says.
void Describe(engine::Class<BehaviorExtend>&) {
    engine::Class<engine::BehaviorTree>()
        .Method("GetGuidePlots", &BehaviorExtend::GetGuidePlots)
        .Method("GetGuidePlotConditions", &BehaviorExtend::GetGuidePlotConditions)
        .Method("GetGuideTriggerConditions", &BehaviorExtend::GetGuideTriggerConditions)
        .Method("GetGuideOpera", &BehaviorExtend::GetGuideOpera)
        .Method("GetTriggerGuides", &BehaviorExtend::GetTriggerGuides)
        .Method("AddBehaviorEnd", &BehaviorExtend::AddBehaviorEnd)
        .Method("RemoveBehaviorEnd", &BehaviorExtend::RemoveBehaviorEnd);
}

}  // namespace game::BTGuide::Plot

namespace game {

void Describe(engine::Class<WeakLoadController>& c) {
    c.Base<engine::Component>();
}

void DescribeGuide() {
    BTGuide::Plot::DescribeRecords();
    BTGuide::DescribeSteps();
    BTGuide::Trigger::DescribeTriggers();
    engine::DescribeAll<BTGuide::Plot::BehaviorExtend::Handler, BTGuide::Plot::BehaviorExtend,
                        WeakLoadController>();
}

}  // namespace game
