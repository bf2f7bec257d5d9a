#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

enum class TaskStatus : int32_t { Inactive, Failure, Success, Running };

// One node of a behaviour tree. Its tree starts it, updates it once per pass while it runs, and ends it, also
// when the tree is stopped. A task whose own code fails is logged and counts as failed.
class Task {
  public:
    int id = -1;  // its place in the tree, parents before children
    std::string name;
    bool disabled = false;  // passed over by its parent

    Task() = default;
    virtual ~Task() = default;
    Task(const Task&) = delete;
    Task& operator=(const Task&) = delete;

    virtual void Prepare() {}  // once, before the tree's first run
    virtual void Start() {}
    virtual TaskStatus Update() { return TaskStatus::Success; }
    virtual void End() {}
    virtual std::string ToString() const { return name; }

    // Called by its parent, or by the tree for the root.
    TaskStatus Tick();
    void Stop();

  protected:
    bool IsRunning() const { return m_is_running; }
    virtual void StopChild() {}

  private:
    void Finish();

    bool m_is_running = false;
};

// A task that runs others, one at a time:
//
//   MayRun → CurrentChild → the child runs → ChildFinished → MayRun → … → FinalStatus
class Composite : public Task {
  public:
    const std::vector<std::shared_ptr<Task>>& Children() const { return m_children; }
    void Add(std::shared_ptr<Task> child);  // ArgumentError when it is one too many

    virtual int MaxChildren() const { return INT32_MAX; }
    virtual bool MayRun() = 0;
    virtual int CurrentChild() const = 0;
    virtual void ChildFinished(TaskStatus status) = 0;
    // May replace what was reached: the status of the last child, or Failure when none ran.
    virtual TaskStatus FinalStatus(TaskStatus reached) { return reached; }

    void Start() override;
    TaskStatus Update() final;

  protected:
    void StopChild() override;

    TaskStatus m_reached = TaskStatus::Failure;

  private:
    std::vector<std::shared_ptr<Task>> m_children;
    Task* m_current = nullptr;
};

// Runs its children in order until one ends with the status that decides.
class OrderedTask : public Composite {
  public:
    bool MayRun() override;
    int CurrentChild() const override { return static_cast<int>(m_next); }
    void ChildFinished(TaskStatus status) override;
    void Start() override;

  protected:
    explicit OrderedTask(TaskStatus deciding) : m_deciding(deciding) {}
    bool SkipDisabled();  // whether a child is left

  private:
    const TaskStatus m_deciding;
    size_t m_next = 0;
};

// All of them, until one fails. With nothing to run it has succeeded.
class Sequence : public OrderedTask {
  public:
    Sequence() : OrderedTask(TaskStatus::Failure) {}
    void Start() override;
};

// One after the other, until one succeeds.
class Selector : public OrderedTask {
  public:
    Selector() : OrderedTask(TaskStatus::Success) {}
};

}  // namespace engine
