/*
 * Gives callbacks an identity, so that they can be compared, hashed, removed again and passed to
 * scripts and back. A Function points to a shared target that wraps a callable, a member of an
 * object or a script function, and leaves calling, equality and hash to it. ClientFunction shows a
 * Function to scripts as one of their values, and Convert picks the right wrapping in each
 * direction. Event keeps a list of such functions, calls them in turn and drops those whose owner
 * is gone.
 */
#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <tuple>
#include <utility>

#include "platform/engine/listeners.h"
#include "platform/engine/value.h"
#include "platform/system/guard.h"
#include "platform/system/log.h"

namespace engine {

template <class Signature>
class Function;

// A callback that can be compared, so that what was added can be removed: a member of an object (which
// does nothing once the object is gone), a plain function or a function of the scripts (the same one compares
// equal however often it is passed), or any other callable (equal only to its copies).
template <class Result, class... Parameters>
class Function<Result(Parameters...)> {
  public:
    Function() = default;
    Function(std::nullptr_t) {}

    // Function itself is excluded, so that copying one shares its target instead of wrapping it in
    // a further layer.
    template <class Callable>
    requires(!std::is_same_v<std::remove_cvref_t<Callable>, Function> &&
             std::is_invocable_r_v<Result, std::remove_cvref_t<Callable>&, Parameters...>)
        Function(Callable callable)
        : m_target(std::make_shared<Any<Callable>>(std::move(callable))) {}

    // T and Owner are separate so that a member inherited from a base class can be bound through a
    // pointer to the derived object.
    template <class T, class Owner>
    Function(T* object, Result (Owner::*member)(Parameters...))
        : m_target(std::make_shared<Member<Owner>>(object, member)) {}

    static Function Of(std::shared_ptr<ScriptValue> script) {
        Function result;
        if (script) result.m_target = std::make_shared<Script>(std::move(script));
        return result;
    }

    explicit operator bool() const { return m_target != nullptr; }
    // Copies share a target and are equal at once, as are two empty functions. Otherwise both must
    // have a target, and the targets decide.
    friend bool operator==(const Function& a, const Function& b) {
        return a.m_target == b.m_target || (a.m_target && b.m_target && a.m_target->Equals(*b.m_target));
    }
    friend bool operator==(const Function& a, std::nullptr_t) { return !a.m_target; }

    // Calling an empty function does nothing.
    Result operator()(Parameters... parameters) const {
        // An empty function that returns int gives 0, so Result has to be void or have a default.
        if (!m_target) return Result();
        std::shared_ptr<Target> target = m_target;  // the callee may replace this very function
        return target->Call(std::forward<Parameters>(parameters)...);
    }

    // The scripts' own function, none for one of the client.
    std::shared_ptr<ScriptValue> GetScript() const { return m_target ? m_target->GetScript() : nullptr; }
    // The scripts' own function where nobody but this very object holds it.
    ScriptValue* GetOwnScript() const {
        // Two counts are checked. The target must be held by this function alone, and the script
        // value exactly twice: by the target and by the local variable here. A third holder means
        // that it is shared, and the answer is null. The raw pointer is good only while this
        // function keeps its target.
        const bool is_own = m_target.use_count() == 1;
        const std::shared_ptr<ScriptValue> script = is_own ? GetScript() : nullptr;
        return script.use_count() == 2 ? script.get() : nullptr;
    }
    const void* Identity() const { return m_target.get(); }
    // Whether calls do nothing any more: its object is destroyed, or its script state closed.
    bool IsOver() const { return m_target && m_target->IsOver(); }
    // Equal functions have equal hashes.
    size_t Hash() const { return m_target ? m_target->Hash() : 0; }

  private:
    struct Target {
        virtual ~Target() = default;
        virtual Result Call(Parameters... parameters) = 0;
        virtual bool Equals(const Target&) const { return false; }
        virtual size_t Hash() const { return 0; }
        virtual bool IsOver() const { return false; }
        virtual std::shared_ptr<ScriptValue> GetScript() const { return nullptr; }
    };
    // Holds any other callable. Two separately made ones are equal only if their type has ==; a
    // lambda has none, so it equals only copies that share its target.
    template <class Callable>
    struct Any : Target {
        explicit Any(Callable callable) : callable(std::move(callable)) {}
        Result Call(Parameters... parameters) override {
            return static_cast<Result>(std::invoke(callable, std::forward<Parameters>(parameters)...));
        }
        bool Equals(const Target& other) const override {
            if constexpr (std::equality_comparable<Callable>) {
                auto* same = dynamic_cast<const Any*>(&other);
                return same && same->callable == callable;
            }
            return false;
        }
        size_t Hash() const override {
            // Comparable callables can be equal at different addresses, so they all hash to 0,
            // which is slow but keeps equal hashes for equal functions. The rest are equal only to
            // themselves, and their address will do.
            return std::equality_comparable<Callable> ? 0 : std::hash<const void*>()(this);
        }
        Callable callable;
    };
    template <class Owner>
    struct Member : Target {
        Member(Owner* object, Result (Owner::*member)(Parameters...)) : object(object), member(member) {}
        Result Call(Parameters... parameters) override {
            // Fetched once, so that the check and the call use the same pointer. A destroyed
            // object gives null, and the call returns a default result.
            Owner* target = object.Get();
            return target ? (target->*member)(std::forward<Parameters>(parameters)...) : Result();
        }
        bool Equals(const Target& other) const override {
            auto* same = dynamic_cast<const Member*>(&other);
            return same && same->object == object && same->member == member;
        }
        // Only the object is hashed: two members of one object share a hash and are told apart by
        // Equals.
        size_t Hash() const override { return std::hash<Handle>()(object.GetHandle()); }
        bool IsOver() const override { return !object; }
        Ref<Owner> object;
        Result (Owner::*member)(Parameters...);
    };
    struct Script : Target {
        explicit Script(std::shared_ptr<ScriptValue> script) : script(std::move(script)) {}
        Result Call(Parameters... parameters) override {
            // The extra element keeps the array from having length 0 when there are no parameters.
            // With two parameters it has three elements, but the call is told of two.
            Value arguments[sizeof...(Parameters) + 1] = {Value(std::forward<Parameters>(parameters))...};
            List results = script->Call(arguments, sizeof...(Parameters));
            // Only the first result counts. No result or none becomes a default value, and
            // anything else must convert to the result type.
            if constexpr (!std::is_void_v<Result>)
                return results.empty() || results.front().IsNone()
                           ? Result()
                           : Convert<std::decay_t<Result>>::From(results.front());
        }
        bool Equals(const Target& other) const override {
            auto* same = dynamic_cast<const Script*>(&other);
            return same && same->script->Same(*script);
        }
        size_t Hash() const override { return script->Hash(); }
        bool IsOver() const override { return !script->IsOpen(); }
        std::shared_ptr<ScriptValue> GetScript() const override { return script; }
        std::shared_ptr<ScriptValue> script;
    };

    // Copies share this target, so state inside a callable is shared by all copies of the function
    // too.
    std::shared_ptr<Target> m_target;
};

// A function of the client as scripts hold it: they can call it, and it stays itself when they give it back.
template <class Signature>
class ClientFunction;
template <class Result, class... Parameters>
class ClientFunction<Result(Parameters...)> final : public ScriptValue {
  public:
    using Wrapped = Function<Result(Parameters...)>;
    explicit ClientFunction(Wrapped function) : m_function(std::move(function)) {}
    const Wrapped& Unwrapped() const { return m_function; }

    bool IsOpen() const override { return true; }
    bool IsFunction() const override { return true; }
    bool IsTable() const override { return false; }
    // Only wrappers of the same signature can be the same. Scripts may get a new wrapper each
    // time, so the functions inside are compared and not the wrappers.
    bool Same(const ScriptValue& other) const override {
        auto* same = dynamic_cast<const ClientFunction*>(&other);
        return same && same->m_function == m_function;
    }
    size_t Hash() const override { return m_function.Hash(); }
    const void* ClientIdentity() const override { return m_function.Identity(); }
    Table ToTable() const override { return {}; }
    List ToList() const override { return {}; }
    bool ToNumbers(const TakeNumbers&) const override { return false; }
    Value Get(std::string_view) const override { return {}; }

    // Missing arguments are none, as between scripts.
    List Call(const Value* arguments, size_t count) override {
        return Call(arguments, count, std::index_sequence_for<Parameters...>());
    }

  private:
    template <size_t... I>
    List Call(const Value* arguments, size_t count, std::index_sequence<I...>) {
        static const Value none;
        // Holds the converted arguments until the call is over, so that reference parameters have
        // something to refer to. With three parameters and one argument, the first is converted
        // from arguments[0] and the others from none; surplus arguments are ignored.
        std::tuple<std::decay_t<Parameters>...> held{
            Convert<std::decay_t<Parameters>>::From(I < count ? arguments[I] : none)...};
        if constexpr (std::is_void_v<Result>) {
            // The cast keeps each parameter's kind: an lvalue reference refers to the held value,
            // while a parameter taken by value is moved out of it.
            m_function(static_cast<Parameters&&>(std::get<I>(held))...);
            return {};
        } else {
            return {Value(m_function(static_cast<Parameters&&>(std::get<I>(held))...))};
        }
    }

    Wrapped m_function;
};

template <class Signature>
struct Convert<Function<Signature>> {
    // A script function goes back as itself and not inside a wrapper, so that passing it to and
    // fro adds no layers.
    static Value To(const Function<Signature>& value) {
        if (!value) return {};
        if (std::shared_ptr<ScriptValue> script = value.GetScript())
            return Value::OfScript(std::move(script));
        return Value::OfScript(std::make_shared<ClientFunction<Signature>>(value));
    }
    static Function<Signature> From(const Value& value) {
        if (!Match(value)) value.BadCast("a function");
        // A client function of this signature is unwrapped to the original. One of another
        // signature is kept as a script value and called through converted arguments.
        if (auto* own = dynamic_cast<ClientFunction<Signature>*>(value.RawScript())) return own->Unwrapped();
        return Function<Signature>::Of(value.ScriptShared());
    }
    // Tells how well a value fits: 0 is refused by From, none passes with 1 as an empty function,
    // and a real function gets 3.
    static int Match(const Value& value) {
        if (value.IsNone()) return 1;
        return value.RawScript() && value.RawScript()->IsFunction() ? 3 : 0;
    }
};

// A list of callbacks that are called together.
template <class... Parameters>
class Event {
  public:
    using Listener = Function<void(Parameters...)>;

    // Empty functions are left out, so Set with an empty one leaves the event without listeners.
    void Add(Listener listener) {
        if (listener) m_listeners.Add(std::move(listener));
    }
    void Remove(const Listener& listener) { m_listeners.RemoveLatest(listener); }
    void Set(Listener listener) {
        m_listeners.Clear();
        Add(std::move(listener));
    }
    void Clear() { m_listeners.Clear(); }
    // What a script reads back, so that it can put a listener of its own around what is there.
    Listener AsOne() const {
        // A single listener is returned as it is and still equals the one that was added. For two
        // or more, All holds an Event by value, not a reference to this one, so a script can wrap
        // it and put it back with Set without the event calling itself.
        if (m_listeners.Size() < 2) return Empty() ? Listener() : m_listeners.Front();
        return All{*this};
    }
    template <class Visit>
    void Look(Visit visit) const {
        m_listeners.Look(std::move(visit));
    }
    bool Empty() const { return m_listeners.Empty(); }

    void operator()(Parameters... parameters) const {
        m_listeners.ForEach([&](const Listener& listener) {
            // The parameters are passed on without moving them, because the next listener needs
            // them as well.
            if (IsThere(listener)) listener(parameters...);
        });
    }

    // Calls all listeners: one's failure is logged, and the others are still called.
    void Guarded(std::string_view where, Parameters... parameters) const {
        m_listeners.ForEach([&](const Listener& listener) {
            // The qualified name is needed, since this member function hides the free one.
            if (IsThere(listener)) engine::Guarded(where, [&] { listener(parameters...); });
        });
    }

  private:
    struct All {
        void operator()(Parameters... parameters) const { event(parameters...); }
        // Makes the callable comparable, so two results of AsOne are equal when they hold equal
        // listeners in the same order.
        bool operator==(const All& other) const { return event.Everybody() == other.event.Everybody(); }
        Event event;
    };
    struct HashOf {
        size_t operator()(const Listener& listener) const { return listener.Hash(); }
    };

    // Removes the listener if its owner is gone.
    bool IsThere(const Listener& listener) const {
        if (!listener.IsOver()) return true;
        m_listeners.RemoveFirst(listener);
        return false;
    }
    // Takes the listeners as they stand, including those whose owner is gone, since only a call
    // removes these.
    std::vector<Listener> Everybody() const {
        std::vector<Listener> all;
        Look([&all](const Listener& listener) { all.push_back(listener); });
        return all;
    }

    // Mutable because calling an event is const and yet drops listeners that are over.
    mutable Listeners<Listener, HashOf> m_listeners;
};

}  // namespace engine
