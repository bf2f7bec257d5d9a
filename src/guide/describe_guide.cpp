/*
 * Registers the guide classes with the engine's class descriptions, from which scripts get their
 * methods. DescribeGuide is the entry point: it runs the descriptions of records, steps and
 * triggers, then those of the classes in this file.
 */
#include "guide/describe_guide.h"

#include "guide/behavior_extend.h"
#include "guide/weak_load_controller.h"
#include "platform/engine/class_builder.h"

namespace game {
namespace BTGuide::Plot {

void Describe(engine::Class<BehaviorExtend::Handler>& c) {
    // Scripts receive this type from AddBehaviorEnd and hand it back to RemoveBehaviorEnd, so it
    // needs a name but no members.
    c.Named("BehaviorEndHandler").ForScripts();
}

// Adds to what the trees' own description says.
void Describe(engine::Class<BehaviorExtend>&) {
    // The builder is opened for the tree class, not for BehaviorExtend. The functions are static
    // and take the tree first, which lets scripts call them as methods on it.
    engine::Class<engine::BehaviorTree>()
        .Method("GetGuidePlots", &BehaviorExtend::GetGuidePlots)
        .Method("GetGuidePlotConditions", &BehaviorExtend::GetGuidePlotConditions)
        .Method("GetGuideTriggerConditions", &BehaviorExtend::GetGuideTriggerConditions)
        .Method("GetGuideOpera", &BehaviorExtend::GetGuideOpera)
        .Method("GetTriggerGuides", &BehaviorExtend::GetTriggerGuides)
        .Method("AddBehaviorEnd", &BehaviorExtend::AddBehaviorEnd)
        .Method("RemoveBehaviorEnd", &BehaviorExtend::RemoveBehaviorEnd);
}

}  // namespace BTGuide::Plot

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
