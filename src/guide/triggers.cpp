/*
 * Picks the guide to start for an action. A script sets ActionType, which numbers the action, and
 * then runs the tree. Each TriggerGuide that starts checks in Reacts whether the action concerns
 * it, its conditions ask the scripts, and FinalStatus calls OnStartGuide if everything held.
 * TriggerActionSelector::End then uses the action up, unless a newer one has arrived meanwhile.
 * Prepare has to come before Start, because Reacts searches the sorted copy it makes.
 */
#include "guide/triggers.h"

#include <algorithm>
#include <utility>

#include "core/bus/session.h"
#include "core/logs/debuger.h"
#include "guide/field_markers.h"
#include "platform/engine/class_builder.h"
#include "platform/system/device.h"

namespace game::BTGuide::Trigger {

using engine::TaskStatus;

namespace {

struct Action {
    int32_t type = kNoAction;
    // Tells apart two actions of the same type; 0 means that none has been set yet.
    uint64_t number = 0;  // counted from 1
};
SessionPart<Action> s_action;

}  // namespace

// Until a script sets its own answer, a start is only logged as an error.
Question<void(int32_t)> TriggerGuide::OnStartGuide{
    [](int32_t guide) { Debuger::LogError("default start: " + std::to_string(guide)); }};

int32_t TriggerActionSelector::ActionType() {
    return s_action->type;
}

// The right side is complete before it is assigned, so the old number is the one counted on: {3,
// 7} becomes {5, 8} for type 5.
void TriggerActionSelector::SetActionType(int32_t type) {
    *s_action = {type, s_action->number + 1};
}

void TriggerActionSelector::Start() {
    Selector::Start();
    m_started_for = s_action->number;
}

void TriggerActionSelector::End() {
    Selector::End();
    // The start of a guide may cause the next action, for which the tree is run again.
    const uint64_t started_for = std::exchange(m_started_for, 0);
    // If the pass began with action 4 and a guide's start set action 5, the numbers differ and the
    // type stays for the next pass. If they are equal, it is cleared and MayRun refuses until
    // another action is set.
    if (started_for == 0 || started_for == s_action->number) s_action->type = kNoAction;
}

// Sorts a copy, which leaves the author's order alone. Later changes to ActionTypes have no effect
// until this runs again.
void TriggerGuide::Prepare() {
    _setTypes = ActionTypes;
    std::sort(_setTypes.begin(), _setTypes.end());
}

void TriggerGuide::Start() {
    Sequence::Start();
    // A test flag left on in the data is dropped outside the editor, so the usual conditions apply
    // there.
    if (_testTriggerOnce && !engine::Device::Facts()->in_editor) _testTriggerOnce = false;
    _canTrigger = Reacts();
}

bool TriggerGuide::Reacts() {
    if (GuideId == -1) {
        Debuger::LogError("[TriggerGuide] Error:Invalid GuideID:" + std::to_string(GuideId) + ", " +
                          std::to_string(id) + ":" + name);
        return false;
    }
    // The action is compared first, so scripts aren't asked about guides it doesn't concern.
    if (_isFinished ||
        !std::binary_search(_setTypes.begin(), _setTypes.end(), TriggerActionSelector::ActionType()))
        return false;
    // A guide that is done retires itself, and nothing in this class undoes that. CanReTrigger and
    // a test both skip the question, so a finished guide can still be tried out.
    if (!_testTriggerOnce && !CanReTrigger && OnCheck(GuideId)) _isFinished = disabled = true;
    return !_isFinished;
}

TaskStatus TriggerGuide::FinalStatus(TaskStatus reached) {
    // The flag is cleared before OnStartGuide, whose callback may run the tree again; the test
    // would otherwise start twice.
    const bool is_test = std::exchange(_testTriggerOnce, false);
    // A guide that didn't react fails even if its sequence reached Success, which lets the
    // selector try the next one.
    if (!is_test && !(reached == TaskStatus::Success && _canTrigger)) return TaskStatus::Failure;
    OnStartGuide(GuideId);
    return TaskStatus::Success;
}

std::string TriggerGuide::ToString() const {
    return std::to_string(GuideId) + ":" + name;
}

std::string TriggerCondition::ToString() const {
    // The number stays when the list has no name for it. An unlisted type 99, reversed, with ID 12
    // and Num 3, gives [!]99[12;3].
    std::string type = std::to_string(Condition->Type);
    for (const auto& member : Editor::Config::ConditionType)
        if (member.value == Condition->Type) type = member.name;
    return (Condition->Reverse ? "[!]" : "") + type + "[" + Condition->ID + ";" + Condition->Num + "]";
}

bool TriggerConditionInScene::Holds() {
    // An empty list holds without asking the scripts; otherwise they are asked scene by scene
    // until one answer is yes.
    return TriggerScenes.empty() || std::any_of(TriggerScenes.begin(), TriggerScenes.end(),
                                                [](int32_t scene) { return OnCheck(scene); });
}

using Attribute::Fields;
using engine::Class;
namespace Config = Editor::Config;

void Describe(Class<TriggerActionSelector>& c) {
    // Assigning ActionType from a script goes through the setter, so writing the same value again
    // still counts as a new action.
    c.Base<engine::Selector>()
        .StaticAccessor("ActionType", &TriggerActionSelector::ActionType,
                        &TriggerActionSelector::SetActionType)
        .Constructor<>()
        .ForScripts();
}

void Describe(Class<TriggerGuide>& c) {
    Fields(c)
        .Add("GuideId", &TriggerGuide::GuideId, "Guide")
        .Add("CanReTrigger", &TriggerGuide::CanReTrigger, "Again after it is done")
        .Add("ActionTypes", &TriggerGuide::ActionTypes, "Reacts to", Config::ActionType)
        .Add("_testTriggerOnce", &TriggerGuide::_testTriggerOnce, "Start once, to test it");
    DescribeQuestion<TriggerGuide::OnCheck>(c, "OnCheck");
    DescribeQuestion<TriggerGuide::OnStartGuide>(c, "OnStartGuide");
    c.Base<engine::Sequence>().Constructor<>().ForScripts();
}

// Has no constructor to describe, since Holds is pure virtual.
void Describe(Class<Conditional>& c) {
    c.Base<engine::Task>();
}

void Describe(Class<TriggerCondition>& c) {
    Fields(c).Add("Condition", &TriggerCondition::Condition, "Condition");
    DescribeQuestion<TriggerCondition::OnCheck>(c, "OnCheck");
    c.Base<Conditional>().Constructor<>().ForScripts();
}

void Describe(Class<TriggerConditionInScene>& c) {
    Fields(c).Add("TriggerScenes", &TriggerConditionInScene::TriggerScenes, "In one of", Config::SceneType);
    DescribeQuestion<TriggerConditionInScene::OnCheck>(c, "OnCheck");
    c.Base<Conditional>().Constructor<>().ForScripts();
}

void Describe(Class<TriggerConditionViewShow>& c) {
    Fields(c)
        .Add("IsShowing", &TriggerConditionViewShow::IsShowing, "Is open")
        .Add("ViewName", &TriggerConditionViewShow::ViewName, "Window");
    // The answer is compared with IsShowing, so with IsShowing off the condition holds when the
    // scripts say no.
    DescribeQuestion<TriggerConditionViewShow::OnCheck>(c, "OnCheck");
    c.Base<Conditional>().Constructor<>().ForScripts();
}

void DescribeTriggers() {
    engine::DescribeAll<TriggerActionSelector, TriggerGuide, Conditional, TriggerCondition,
                        TriggerConditionInScene, TriggerConditionViewShow>();
}

}  // namespace game::BTGuide::Trigger
