#pragma once

#include "core/logs/debuger.h"
#include "guide/question.h"
#include "guide/records.h"
#include "platform/engine/function.h"
#include "platform/trees/task.h"

namespace game::BTGuide {
namespace Plot {

// One step of a guide. The scripts are told its id when it starts, show what its records say, and finish it.
class Plot : public engine::Task {
  public:
    using Callback = engine::Function<void(int32_t)>;

    float PreWaitTime = 0.1f;
    std::string Params;
    int32_t PlotForceType = 100;
    engine::TaskStatus ExecutionStatus = engine::TaskStatus::Inactive;  // as last reported

    // For every step of every tree.
    static void SetEvent(Callback start, Callback end);
    // Counts at the step's next update.
    void FinishPlot(bool success);

    void Start() override;
    engine::TaskStatus Update() override;
    void End() override;
    std::string ToString() const override;

  private:
    bool _finished = false;
    bool _succeeded = false;
};

struct PlotClick : Plot {
    bool AutoClick = false;
    engine::Inner<BTGuide::Plot::Focus> Focus;
    bool NeedFinishMessage = false;  // which says whether the click succeeded
    std::string MessageTag;
};

struct PlotDialog : Plot {
    engine::Inner<BTGuide::Plot::Dialog> Dialog;
};

struct PlotDialogFocus : Plot {
    engine::Inner<BTGuide::Plot::Dialog> Dialog;
    engine::Inner<BTGuide::Plot::Focus> Focus;
};

struct PlotMessageFocus : Plot {
    engine::Inner<BTGuide::Plot::Focus> Focus;
    engine::Inner<BTGuide::Plot::MessageHead> MessageHead;
};

struct PlotNotifyMessage : Plot {
    int32_t FinishType = 1;
    engine::Inner<BTGuide::Plot::Message> Message;
};

struct PlotWaitMessage : Plot {
    bool NeedBlackMask = true;
    engine::Inner<BTGuide::Plot::MessageHead> MessageHead;
};

// A whole guide: its steps in order.
struct GuideOpera : engine::Sequence {
    bool IsAtomic = true;
    int32_t ForceType = 1;
    float BeginWaitTime = 0;
    std::string SyncCmd;  // the request that tells the game server of the guide
    int32_t StartOperationType = 1;
    bool NeedCBLog = false;
};

// Runs its first child when the scripts say that the condition holds, else its second.
class PlotCondition : public engine::Composite {
  public:
    engine::Inner<BTGuide::Plot::Condition> Condition;
    static inline Question<bool(std::shared_ptr<BTGuide::Plot::Condition>)> OnCheck{Yes};

    int MaxChildren() const override { return 2; }
    bool MayRun() override;
    int CurrentChild() const override { return _executeChildIndex; }
    void ChildFinished(engine::TaskStatus) override { _isFinished = true; }
    void End() override;

  private:
    int32_t _executeChildIndex = 0;
    bool _isFinished = false;
};

}  // namespace Plot

namespace Tasks {

struct Success : engine::Task {};

struct Failure : engine::Task {
    engine::TaskStatus Update() override { return engine::TaskStatus::Failure; }
};

}  // namespace Tasks

// Whether the callback may be called. A function of closed scripts may not, which is logged.
template <class Signature>
bool IsAlive(const engine::Function<Signature>& callback) {
    if (!callback) return false;
    const auto script = callback.GetScript();
    if (!script || script->IsOpen()) return true;
    Debuger::LogError("func has been disposed");
    return false;
}

void DescribeSteps();

}  // namespace game::BTGuide
