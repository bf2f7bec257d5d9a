#include "platform/toolkit/ui_play_tween.h"

#include "platform/engine/scene_object.h"
#include "platform/toolkit/spring_position.h"
#include "platform/toolkit/ui_tweener.h"

namespace engine {

void UIPlayTween::Play(bool forward) {
    m_running = 0;
    // Not by reference: callbacks may end it, and then there is just nothing to do with it.
    SceneObject* target = tweenTarget ? tweenTarget.Get() : &Owner();
    if (!target->IsActive() && ifDisabledOnPlay != IfDisabled::EnableThenPlay) return;
    if (forward) target->SetActive(true);
    for (auto* spring : target->GetAllBelow<SpringPosition>())
        if (spring->IsEnabled()) spring->SetEnabled(false);

    std::vector<Ref<UITweener>> tweeners;
    for (auto* tweener : target->GetAllBelow<UITweener>(true))
        if (includeChildren || &tweener->Owner() == target) tweeners.emplace_back(tweener);
    if (tweeners.empty()) {
        if (disableWhenFinished != Disable::DoNot) target->SetTreeActive(false);
        return;
    }
    if (playDirection == Direction::Reverse) forward = !forward;
    m_played_forward = forward;
    m_played_last = LastAsked::For(target, "tweeners " + std::to_string(tweenGroup));
    const Function<void()> finished(this, &UIPlayTween::TweenerFinished);
    for (const Ref<UITweener>& tweener : tweeners) {
        if (!tweener || tweener->tweenGroup != tweenGroup) continue;
        if (!target->IsActive()) target->SetTreeActive(true);
        ++m_running;
        bool resets = resetOnPlay || (resetIfDisabled && !tweener->IsEnabled());
        if (playDirection == Direction::Toggle) {
            tweener->Toggle();
            m_played_forward = tweener->IsForward();
        } else {
            tweener->Play(forward);
            if (resets) tweener->ResetToBeginning();
        }
        tweener->onFinished.Remove(finished);
        tweener->onFinished.Add(finished);
        tweener->EndIfHidden();
    }
}

void UIPlayTween::TweenerFinished() {
    if (m_running == 0 || --m_running > 0) return;
    SceneObject* target = tweenTarget ? tweenTarget.Get() : &Owner();
    auto end = m_played_forward ? Disable::AfterForward : Disable::AfterReverse;
    // Switches off the target only, not its children, which must be active when it opens again. And not if
    // another button has played the tweeners since.
    if (disableWhenFinished == end && m_played_last) target->SetActive(false);
    onFinished.Guarded("onFinished");
}

}  // namespace engine
