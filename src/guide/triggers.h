#pragma once

#include <memory>
#include <string>
#include <vector>

#include "guide/question.h"
#include "guide/records.h"
#include "platform/trees/task.h"

// Decides which guide starts when something happens in the game. A script sets the action and runs the tree
// once: the first guide that reacts to the action, isn't done yet and whose conditions hold is started.
namespace game::BTGuide::Trigger {

inline constexpr int32_t kNoAction = -1;

class TriggerActionSelector : public engine::Selector {
  public:
    // Used up by one pass. One that is set during the pass is still to come, also when it is of the same
    // type.
    static int32_t ActionType();
    static void SetActionType(int32_t type);

    void Start() override;
    bool MayRun() override { return ActionType() != kNoAction && Selector::MayRun(); }
    void End() override;

  private:
    uint64_t m_started_for = 0;  // the number of the action
};

class TriggerGuide : public engine::Sequence {
  public:
    int32_t GuideId = -1;
    bool CanReTrigger = false;
    std::vector<int32_t> ActionTypes{0};
    // For authors: starts once, whatever the conditions say. Only inside the editor.
    bool _testTriggerOnce = false;

    // Whether the guide is done. Every guide is, unless scripts say otherwise.
    static inline Question<bool(int32_t)> OnCheck{Yes};
    static Question<void(int32_t)> OnStartGuide;

    void Prepare() override;
    void Start() override;
    bool MayRun() override { return _canTrigger && Sequence::MayRun(); }
    engine::TaskStatus FinalStatus(engine::TaskStatus reached) override;
    std::string ToString() const override;

  private:
    bool Reacts();

    bool _isFinished = false;
    bool _canTrigger = false;
    std::vector<int32_t> _setTypes;  // sorted
};

// Decided once, when it starts.
class Conditional : public engine::Task {
  public:
    void Start() final { _canTrigger = Holds(); }
    engine::TaskStatus Update() final {
        return _canTrigger ? engine::TaskStatus::Success : engine::TaskStatus::Failure;
    }

  protected:
    virtual bool Holds() = 0;

  private:
    bool _canTrigger = false;
};

class TriggerCondition : public Conditional {
  public:
    engine::Inner<Plot::Condition> Condition;
    static inline Question<bool(std::shared_ptr<Plot::Condition>)> OnCheck{Yes};

    std::string ToString() const override;

  protected:
    bool Holds() override { return OnCheck(Condition.Shared()); }
};

class TriggerConditionInScene : public Conditional {
  public:
    std::vector<int32_t> TriggerScenes{0};  // one of them; none: any
    static inline Question<bool(int32_t)> OnCheck{Yes};

  protected:
    bool Holds() override;
};

class TriggerConditionViewShow : public Conditional {
  public:
    bool IsShowing = true;
    std::string ViewName;
    static inline Question<bool(std::string)> OnCheck{Yes};

  protected:
    bool Holds() override { return OnCheck(ViewName) == IsShowing; }
};

void DescribeTriggers();

}  // namespace game::BTGuide::Trigger
