#pragma once

#include <memory>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/trees/task.h"

namespace engine {

// Holds a behaviour tree and runs it, one pass per frame. A tree is written as JSON, or as a table like it:
//
//   {"task": "Sequence", "name": "first steps", "children": [
//       {"task": "PlotClick", "fields": {"AutoClick": true}, "disabled": false}]}
//
// "task" names a described class; a field that is left out keeps its default.
class BehaviorTree : public Component {
  public:
    using Tasks = std::vector<std::shared_ptr<Task>>;

    Value definition;              // loaded when the component is created
    Event<BehaviorTree*> onEnded;  // ran to its end; not when it was stopped

    // Takes the place of the tree before, which is stopped. A definition with a fault raises an error and
    // changes nothing.
    void Load(const Value& tree);

    // Starts the tree from its root, with the first pass at once. Called by one of the tree's own tasks, it
    // ends the run they are part of, and the first pass is that of the next frame.
    void Run();
    void Stop();
    bool IsActive() const { return m_is_active; }
    TaskStatus Status() const { return m_status; }  // of the last run that came to an end

    template <class T>
    std::vector<std::shared_ptr<T>> Find() const {
        std::vector<std::shared_ptr<T>> found;
        for (const auto& task : m_tasks)
            if (auto match = std::dynamic_pointer_cast<T>(task)) found.push_back(std::move(match));
        return found;
    }
    template <class T>
    std::shared_ptr<T> FindFirst() const {
        for (const auto& task : m_tasks)
            if (auto match = std::dynamic_pointer_cast<T>(task)) return match;
        return nullptr;
    }

    void Created() override;
    void Update() override { Pass(); }
    void Destroyed() override;

  private:
    void Pass();

    Tasks m_tasks;
    int m_run = 0;  // tells whether a pass still belongs to the run it began in
    bool m_is_prepared = false;
    bool m_is_active = false;
    bool m_is_in_pass = false;
    bool m_is_over = false;  // the component is being destroyed: nothing starts any more
    TaskStatus m_status = TaskStatus::Inactive;
};

}  // namespace engine
