/*
 * Runs the steps of a guide and describes them to the engine. Plot::Start passes the step's id to
 * a script callback, and the step then stays Running until FinishPlot stores a result, which the
 * next Update reports; End calls the second callback. The callbacks are one shared pair, set
 * through SetEvent. PlotCondition takes no part in this: it is a composite that asks OnCheck which
 * of its two children to run. The kinds of step derived from Plot only add data, so they share its
 * run cycle.
 */
#include "guide/steps.h"

#include <utility>

#include "core/bus/session.h"
#include "guide/field_markers.h"
#include "platform/engine/class_builder.h"
#include "platform/system/guard.h"

namespace game::BTGuide {
namespace Plot {

using engine::TaskStatus;

namespace {

// One pair serves all steps, so a callback can tell them apart only by the id it is given.
struct Listeners {
    Plot::Callback start, end;
};
SessionPart<Listeners> s_listeners;

}  // namespace

// Replaces both callbacks at once. A step that is already running will end through the new one.
void Plot::SetEvent(Callback start, Callback end) {
    *s_listeners = {std::move(start), std::move(end)};
}

// Only notes the result, so the status doesn't change before Update. If called twice before that,
// the later result counts.
void Plot::FinishPlot(bool success) {
    _finished = true;
    _succeeded = success;
}

void Plot::Start() {
    // Must come before the start callback, which may call FinishPlot at once; clearing the flags
    // afterwards would lose that result.
    _finished = _succeeded = false;
    ExecutionStatus = TaskStatus::Inactive;
    s_listeners->start(id);
}

// The status is also stored, for scripts to read. After FinishPlot(false), for example, the next
// call stores and returns Failure.
TaskStatus Plot::Update() {
    if (!_finished)
        ExecutionStatus = TaskStatus::Running;
    else
        ExecutionStatus = _succeeded ? TaskStatus::Success : TaskStatus::Failure;
    return ExecutionStatus;
}

void Plot::End() {
    // Also when the callback fails.
    struct Over {
        // The reset waits for the destructor, so the end callback still sees the last reported
        // status: Success after a good finish, or Running if the step was cut short after an
        // update without a result.
        Plot& plot;
        ~Over() { plot.ExecutionStatus = TaskStatus::Inactive; }
    } over{*this};
    if (IsAlive(s_listeners->end)) s_listeners->end(id);
}

std::string Plot::ToString() const {
    return std::to_string(id) + ":" + name;
}

// Before a child has finished, each call asks the scripts again and may change the choice.
// Afterwards it refuses, so that the other child doesn't run as well.
bool PlotCondition::MayRun() {
    if (_isFinished) {
        // The condition is still evaluated, but its result is ignored: what it asks about may be gone by now.
        engine::Guarded(name, [this] { OnCheck(Condition.Shared()); });
        return false;
    }
    // A condition that doesn't hold picks index 1. With a single child, 1 < 1 is false and nothing
    // runs, which makes the second child optional.
    _executeChildIndex = OnCheck(Condition.Shared()) ? 0 : 1;
    return static_cast<size_t>(_executeChildIndex) < Children().size();
}

// Without this reset the composite would refuse to run a child the next time.
void PlotCondition::End() {
    _executeChildIndex = 0;
    _isFinished = false;
}

using Attribute::Fields;
using engine::Class;
namespace Config = Editor::Config;

// ExecutionStatus goes through State and not through Fields, so it gets no label. The labels added
// here are filed under Plot: Find returns null for PlotClick and PreWaitTime, and has to be asked
// with the base class.
void Describe(Class<Plot>& c) {
    Fields(c)
        .Add("PreWaitTime", &Plot::PreWaitTime, "Seconds before it begins")
        .Add("Params", &Plot::Params, "Extra parameters")
        .Add("PlotForceType", &Plot::PlotForceType, "How compulsory", Config::PlotForceType);
    c.Base<engine::Task>()
        .State("ExecutionStatus", &Plot::ExecutionStatus)
        .Static("SetEvent", &Plot::SetEvent)
        .Method("FinishPlot", &Plot::FinishPlot)
        .ForScripts();
}

void Describe(Class<PlotClick>& c) {
    Fields(c)
        .Add("AutoClick", &PlotClick::AutoClick, "Clicks by itself")
        .Add("Focus", &PlotClick::Focus, "Element")
        .Add("NeedFinishMessage", &PlotClick::NeedFinishMessage, "A message tells whether it worked")
        .Add("MessageTag", &PlotClick::MessageTag, "Tag of that message");
    // The two properties build on each other: a message can be asked for once the Focus has a
    // target, and its tag matters once the message is asked for.
    c.Base<Plot>()
        .ReadOnly("EnableNeedFinishMessage", [](const PlotClick& p) { return p.Focus->HasTarget(); })
        .ReadOnly("EnableMessageTag",
                  [](const PlotClick& p) { return p.Focus->HasTarget() && p.NeedFinishMessage; })
        .Constructor<>()
        .ForScripts();
}

void Describe(Class<PlotDialog>& c) {
    Fields(c).Add("Dialog", &PlotDialog::Dialog, "Dialog");
    c.Base<Plot>().Constructor<>().ForScripts();
}

void Describe(Class<PlotDialogFocus>& c) {
    Fields(c)
        .Add("Dialog", &PlotDialogFocus::Dialog, "Dialog")
        .Add("Focus", &PlotDialogFocus::Focus, "Element");
    c.Base<Plot>().Constructor<>().ForScripts();
}

void Describe(Class<PlotMessageFocus>& c) {
    Fields(c)
        .Add("Focus", &PlotMessageFocus::Focus, "Element")
        .Add("MessageHead", &PlotMessageFocus::MessageHead, "Message waited for");
    c.Base<Plot>().Constructor<>().ForScripts();
}

// The inherited Update knows nothing of FinishType; this step too stays Running until FinishPlot
// is called.
void Describe(Class<PlotNotifyMessage>& c) {
    Fields(c)
        .Add("FinishType", &PlotNotifyMessage::FinishType, "Ends", Config::PlotFinishType)
        .Add("Message", &PlotNotifyMessage::Message, "Message sent");
    c.Base<Plot>().Constructor<>().ForScripts();
}

void Describe(Class<PlotWaitMessage>& c) {
    Fields(c)
        .Add("NeedBlackMask", &PlotWaitMessage::NeedBlackMask, "Black curtain")
        .Add("MessageHead", &PlotWaitMessage::MessageHead, "Message waited for");
    c.Base<Plot>().Constructor<>().ForScripts();
}

// A Sequence and not a Plot, so the callbacks of SetEvent aren't called for the guide itself, only
// for its steps.
void Describe(Class<GuideOpera>& c) {
    Fields(c)
        .Add("IsAtomic", &GuideOpera::IsAtomic, "Whole or not at all")
        .Add("ForceType", &GuideOpera::ForceType, "How compulsory", Config::ForceType)
        .Add("BeginWaitTime", &GuideOpera::BeginWaitTime, "Seconds before it starts")
        .Add("SyncCmd", &GuideOpera::SyncCmd, "Request that carries it along")
        .Add("StartOperationType", &GuideOpera::StartOperationType, "Open windows",
             Config::StartOperationType)
        .Add("NeedCBLog", &GuideOpera::NeedCBLog, "In the behaviour log");
    c.Base<engine::Sequence>().Constructor<>().ForScripts();
}

void Describe(Class<PlotCondition>& c) {
    Fields(c).Add("Condition", &PlotCondition::Condition, "Condition");
    // OnCheck is static: one answer serves all PlotConditions. Until a script sets it, Yes answers
    // and the first child is chosen.
    DescribeQuestion<PlotCondition::OnCheck>(c, "OnCheck");
    c.Base<engine::Composite>().Constructor<>().ForScripts();
}

}  // namespace Plot

namespace Tasks {

void Describe(engine::Class<Success>& c) {
    c.Base<engine::Task>().Constructor<>();
}
void Describe(engine::Class<Failure>& c) {
    c.Base<engine::Task>().Constructor<>();
}

}  // namespace Tasks

void DescribeSteps() {
    engine::DescribeAll<Plot::Plot, Plot::PlotClick, Plot::PlotDialog, Plot::PlotDialogFocus,
                        Plot::PlotMessageFocus, Plot::PlotNotifyMessage, Plot::PlotWaitMessage,
                        Plot::GuideOpera, Plot::PlotCondition, Tasks::Success, Tasks::Failure>();
}

}  // namespace game::BTGuide
