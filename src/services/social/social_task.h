#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/engine/function.h"

namespace game::Social {

// One call of the social network, or a group of them, until its answer has been dealt with.
class Task : public std::enable_shared_from_this<Task> {
  public:
    virtual ~Task() = default;

    void Request();
    // Its answer will be passed over, and it counts as failed.
    void Cancel() { m_is_canceled = true; }
    void SetFinishedListener(std::function<void(bool succeeded)> listener) {
        m_finished_listener = std::move(listener);
    }

    // All that wait for an answer.
    static void CancelAll();

  protected:
    virtual void Start() = 0;
    // The answer is here. The step deals with it and tells whether it was a success.
    void Finish(const std::function<bool()>& step);

  private:
    bool m_is_canceled = false;
    std::function<void(bool)> m_finished_listener;
};
using TaskPtr = std::shared_ptr<Task>;

// A single call: `send` gets what to call with the answer, `receive` deals with it.
template <class Answer>
class CallTask : public Task {
  public:
    using Receiver = std::function<void(Answer)>;
    CallTask(std::function<void(Receiver)> send, std::function<bool(Answer)> receive)
        : m_send(std::move(send)), m_receive(std::move(receive)) {}

  protected:
    void Start() override {
        // The pending question keeps the task alive.
        m_send([self = std::static_pointer_cast<CallTask>(shared_from_this())](Answer answer) {
            self->Finish([&] { return self->m_receive(answer); });
        });
    }

  private:
    std::function<void(Receiver)> m_send;
    std::function<bool(Answer)> m_receive;
};

// Several, one after the other until one fails, or all at once.
class TaskGroup : public Task {
  public:
    enum class Order { Serial, Concurrent };
    explicit TaskGroup(Order order) : m_order(order) {}

    void AddTask(TaskPtr task);
    std::function<void(bool succeeded)> ExecuteFinishedCallback;

  protected:
    void Start() override;

  private:
    void RequestTask(size_t index);
    void OnTaskFinished(bool succeeded);
    void End(bool succeeded);

    Order m_order;
    std::vector<TaskPtr> m_tasks;
    size_t m_finished_count = 0;
    bool m_has_failed = false;
    TaskPtr m_running;  // itself until the end
};

// Raised by callbacks of scripts that are gone.
class ScriptGoneError : public engine::Error {
  public:
    ScriptGoneError() : Error(engine::ErrorKind::Script, "func has been disposed") {}
};

// A callback of a script, as the client's own code takes them.
template <class... P>
std::function<void(P...)> Wrapped(engine::Function<void(P...)> callback) {
    if (!callback) return nullptr;
    return [callback](P... values) {
        if (const auto script = callback.GetScript(); script && !script->IsOpen()) throw ScriptGoneError();
        callback(std::move(values)...);
    };
}

}  // namespace game::Social
