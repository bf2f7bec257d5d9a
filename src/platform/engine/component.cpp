/*
 * Runs the methods of components by name, at once or after a delay, and tells whether a component
 * can be used yet. A delayed call sits in two lists, that of its component and one for the whole
 * program; once its owner is cleared it is over, and RunDelayedCalls drops it from the shared list
 * at the end of the pass. A call by name leaves that name in a shared variable, where
 * StartReturnedStep finds it for the step it starts; the step's handle goes back to StartNamed the
 * same way.
 */
#include "platform/engine/component.h"

#include <algorithm>
#include <vector>

#include "platform/engine/calls.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"

namespace engine {

struct DelayedCall {
    Ref<Component> owner;
    std::string name;
    double due;
    double period;
    std::function<void()> work;  // none: the method of that name
};

namespace {

std::vector<std::shared_ptr<DelayedCall>>& Calls() {
    static auto* calls = new std::vector<std::shared_ptr<DelayedCall>>;
    return *calls;
}

// How often one repeated call may run in one frame.
constexpr int kMostRepeats = 100;

// The name under which a step begins that a call by name returns.
std::string_view s_called_name;
StepHandle s_last_started;

}  // namespace

Component::~Component() = default;

bool Component::CanWait() const {
    return !m_dying && m_owner->IsActive();
}

Transform& Component::GetTransform() const {
    return m_owner->GetTransform();
}

const std::string& Component::Name() const {
    return m_owner->name;
}

void Component::SetEnabled(bool enabled) {
    m_enabled = enabled;
    m_owner->Refresh(*this);
}

bool Component::MakeReady() {
    if (m_dying || !m_owner || m_owner->IsTemplate()) return false;
    if (!m_created && !m_ending) SceneObject::BringToLife(*this);
    return m_created && !m_dying;
}

bool Component::RunNamed(std::string_view method, const Value* argument) {
    const MethodSet* methods = Class().FindMethod(method);
    if (!methods) return false;
    // The outer name comes back even when the method throws, so calls by name can nest.
    std::string_view outer = std::exchange(s_called_name, method);
    struct Restore {
        std::string_view outer;
        ~Restore() { s_called_name = outer; }
    } restore{outer};
    // A method without parameters is called all the same; the argument is then dropped.
    size_t count = argument && methods->Choose(argument, 1) ? 1 : 0;
    ClassInfo::Invoke(*methods, static_cast<Object*>(this), argument, count);
    return true;
}

void StartReturnedStep(void* self, const ClassInfo& type, Step step) {
    // The bare pointer may be read as an Object only if the type says it is one, so that test
    // comes first.
    auto* component =
        self && type.IsObject() ? dynamic_cast<Component*>(static_cast<Object*>(self)) : nullptr;
    if (!component) throw NotSupportedError("a step needs a component to run on");
    s_last_started = Steps::Start(*component, std::move(step), std::string(s_called_name));
}

StepHandle Component::StartNamed(std::string_view method, const Value& argument) {
    // Cleared first, so that the handle of an earlier step isn't returned when this call starts
    // none.
    s_last_started = {};
    RunNamed(method, &argument);
    return std::exchange(s_last_started, {});
}

void Component::CallLater(std::string_view method, double delay, double period) {
    CallLater(method, delay, nullptr, period);
}

void Component::CallLater(std::string_view name, double delay, std::function<void()> work, double period) {
    m_calls.push_back(std::make_shared<DelayedCall>(DelayedCall{
        this, std::string(name), Time::Now() + (delay > 0 ? delay : 0), period, std::move(work)}));
    Calls().push_back(m_calls.back());
}

void Component::CancelCalls(std::string_view name) {
    std::erase_if(m_calls, [&](const auto& call) {
        if (call->name != name) return false;
        // RunDelayedCalls may be working on this very call; without an owner its loop stops.
        call->owner = nullptr;
        return true;
    });
}

void Component::CancelCalls() {
    for (auto& call : m_calls)
        call->owner = nullptr;
    m_calls.clear();
}

bool Component::HasCall(std::string_view name) const {
    return std::ranges::find(m_calls, name, &DelayedCall::name) != m_calls.end();
}

void RunDelayedCalls() {
    auto& calls = Calls();
    // The count is taken before the pass, so calls that the work adds wait for the next pass, even
    // with a delay of 0.
    for (size_t i = 0, count = calls.size(); i < count; ++i) {
        // The work may add calls and so move the list's storage; this copy of the pointer keeps
        // the call at hand.
        std::shared_ptr<DelayedCall> call = calls[i];
        // A late frame runs a repeated call as often as it fell due, within reason: the player may come back
        // after hours.
        for (int repeats = 0; call->owner && call->due <= Time::Now(); ++repeats) {
            if (repeats == kMostRepeats) {
                call->due = Time::Now() + call->period;
                break;
            }
            Component& owner = *call->owner;
            // Settled before the work runs. With period 2, due 10 and the time at 15, the call
            // runs for 10, 12 and 14 and stops at 16. A single call leaves its owner's list first,
            // so its work can set up a new call of the same name.
            if (call->period > 0)
                call->due += call->period;
            else {
                std::erase(owner.m_calls, call);
                call->owner = nullptr;
            }
            Guarded("delayed call", [&] {
                if (call->work)
                    call->work();
                else if (!owner.RunNamed(call->name))
                    throw ArgumentError(owner.Class().Name() + " has no method \"" + call->name + "\"");
            });
        }
    }
    std::erase_if(calls, [](const auto& call) { return !call->owner; });
}

}  // namespace engine
