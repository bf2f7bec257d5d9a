#pragma once

#include <algorithm>
#include <concepts>
#include <string>
#include <string_view>

#include "platform/script/script_state.h"
#include "ui/api/zrui.h"

namespace game {

// Most calls on widgets are alike: find the target, find a component on it, read or change something. They
// are written as what they do with the component, and what is reported when one of the two is missing:
//
//   OnComponent<UIPanel, "SetPanelDepth trans null">([](UIPanel& panel, int depth) { panel.depth = depth; })
//
// is a function of (depth, trans, path). With an empty text nothing is logged, and there is only a script
// warning. The call then returns none, zero, or the value given after the texts.
struct CallText {
    template <size_t N>
    constexpr CallText(const char (&text)[N]) {
        static_assert(N <= sizeof value);
        std::copy_n(text, N, value);
    }
    char value[64] = {};
};

// The component on the target, or the target itself; none after a report.
template <class T>
T* FindOnTarget(engine::Transform* trans, const ZRUI::Path& path, const char* no_target,
                const char* no_component) {
    engine::Transform* target = ZRUI::GetTrans(trans, path);
    if (!target) {
        if (*no_target)
            ZRUI::ReportError(no_target);
        else if (trans)
            engine::ScriptState::Warn("nothing at \"" + path.value_or("") + "\" below " + trans->Name());
        return nullptr;
    }
    if constexpr (std::same_as<T, engine::Transform>) {
        return target;
    } else {
        T* component = target->Owner().Get<T>();
        if (!component && *no_component)
            ZRUI::ReportError(no_component);
        else if (!component)
            engine::ScriptState::Warn("no " + engine::ClassOf<T>().Name() + " on " + target->Name());
        return component;
    }
}

// For calls that take no path: gives a script warning when the target is missing.
inline bool IsGiven(const engine::Transform* target) {
    if (!target) engine::ScriptState::Warn("there is no transform: the call gets nil");
    return target;
}

namespace target_call {

template <class T, CallText kNoTarget, CallText kNoComponent, auto kNeutral, class Work, class R, class... A>
auto Make(R (Work::*)(T&, A...) const) {
    return +[](A... arguments, engine::Transform* trans, const ZRUI::Path& path) -> R {
        T* component = FindOnTarget<T>(trans, path, kNoTarget.value, kNoComponent.value);
        if (component) return Work()(*component, std::forward<A>(arguments)...);
        if constexpr (!std::is_void_v<R>) {
            if constexpr (std::is_null_pointer_v<decltype(kNeutral)>)
                return R();
            else
                return kNeutral;
        }
    };
}

}  // namespace target_call

template <class T, CallText kNoTarget, CallText kNoComponent = "", auto kNeutral = nullptr, class Work>
auto OnComponent(Work) {
    return target_call::Make<T, kNoTarget, kNoComponent, kNeutral, Work>(&Work::operator());
}
template <CallText kNoTarget, auto kNeutral = nullptr, class Work>
auto OnTarget(Work work) {
    return OnComponent<engine::Transform, kNoTarget, "", kNeutral>(work);
}

// For calls that may leave the path out.
inline engine::List NoPath() {
    return engine::List{engine::Value()};
}

}  // namespace game
