#pragma once

#include <memory>
#include <utility>
#include <vector>

namespace game {

// From one start of the client to the next reload. State that a reload must renew is a part of the session:
//
//     SessionPart<State> s_state;  // beside the functions that use it
//     ... s_state->windows ...
//
// It is made when first used, destroyed with the session, and made anew by the next one, so that nobody has
// to reset fields by hand. Parts end newest first. Main thread only.
//
// Every other mutable static survives the reload, and is one of these:
// - a setting that the build, the player or the scripts choose (`Const`, the sound switches, the error
//   level);
// - state of the process: hooks from higher layers, facts of device, player and time, queues of threads,
//   caches;
// - a reference into the scene, which is cleared first;
// - a manager's table, which its UnInit clears in an order of its own.
class Session {
  public:
    // What a part's destructor asks of another one that has ended gives a new one, which ends here too.
    static void End();

  private:
    template <class State>
    friend class SessionPart;
    template <class T>
    friend class SessionVariable;
    class Part {
      protected:
        constexpr Part() = default;
        ~Part() = default;

      private:
        friend Session;
        virtual void Drop() = 0;
    };
    static void Keep(Part& part);
    static std::vector<Part*>& Parts();
};

// A static variable whose value belongs to the session.
template <class State>
class SessionPart final : private Session::Part {
  public:
    constexpr SessionPart() = default;

    State& operator*() {
        if (!m_state) {
            m_state = new State;
            Session::Keep(*this);
        }
        return *m_state;
    }
    State* operator->() { return &**this; }

  private:
    void Drop() override { std::unique_ptr<State>(std::exchange(m_state, nullptr)); }

    State* m_state = nullptr;
};

// The same for one plain value: `SessionVariable<bool> IsSimulator{false};` is used like a bool, and each
// session begins with the initial value.
template <class T>
class SessionVariable final : private Session::Part {
  public:
    using Held = T;
    constexpr explicit SessionVariable(T first) : m_first(first), m_value(first) {}

    operator const T&() const { return m_value; }
    const T& operator*() const { return m_value; }
    // Calls the value, where that is a function.
    template <class... Arguments>
    auto operator()(Arguments&&... arguments) const -> decltype(std::declval<const T&>()(arguments...)) {
        return m_value(std::forward<Arguments>(arguments)...);
    }
    SessionVariable& operator=(T value) {
        if (!std::exchange(m_kept, true)) Session::Keep(*this);
        m_value = std::move(value);
        return *this;
    }

  private:
    void Drop() override {
        m_kept = false;
        m_value = m_first;
    }

    const T m_first;
    T m_value;
    bool m_kept = false;
};

}  // namespace game
