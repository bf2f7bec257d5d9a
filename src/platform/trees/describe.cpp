/*
 * Registers the behaviour tree and its basic tasks with the class descriptions, so that scripts
 * can reach them by name. Each Describe overload lists the members of one class and names its
 * base. DescribeTrees hands the five classes to DescribeAll, with Task and Composite ahead of the
 * classes built on them.
 */
#include "platform/trees/describe.h"

#include "platform/engine/class_builder.h"
#include "platform/trees/behavior_tree.h"

namespace engine {

void Describe(Class<Task>& c) {
    c.State("id", &Task::id)
        .State("name", &Task::name)
        .State("disabled", &Task::disabled)
        .Method("Prepare", &Task::Prepare)
        .Method("Start", &Task::Start)
        .Method("Update", &Task::Update)
        .Method("End", &Task::End)
        .Method("ToString", &Task::ToString)
        .ForScripts();
}

// No constructor is described: the class has pure virtual methods, so an instance has to be of a
// derived class such as Sequence.
void Describe(Class<Composite>& c) {
    c.Base<Task>()
        .Method("MaxChildren", &Composite::MaxChildren)
        .Method("MayRun", &Composite::MayRun)
        .Method("CurrentChild", &Composite::CurrentChild)
        .Method("ChildFinished", &Composite::ChildFinished)
        .Method("FinalStatus", &Composite::FinalStatus)
        .ForScripts();
}

void Describe(Class<Sequence>& c) {
    c.Base<Composite>().Constructor<>();
}
void Describe(Class<Selector>& c) {
    c.Base<Composite>().Constructor<>();
}

void Describe(Class<BehaviorTree>& c) {
    c.Base<Component>()
        .Field("definition", &BehaviorTree::definition)
        .Event("onEnded", &BehaviorTree::onEnded)
        .ReadOnly("isActive", &BehaviorTree::IsActive)
        .ReadOnly("status", &BehaviorTree::Status)
        .Method("Load", &BehaviorTree::Load)
        .Method("Run", &BehaviorTree::Run)
        .Method("Stop", &BehaviorTree::Stop)
        .ForScripts();
}

void DescribeTrees() {
    DescribeAll<Task, Composite, Sequence, Selector, BehaviorTree>();
}

}  // namespace engine
