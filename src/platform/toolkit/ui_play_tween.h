#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/last_asked.h"

namespace engine {

class UITweener;

// Plays the tweeners of a whole target together.
class UIPlayTween : public Component {
  public:
    enum class Direction { Reverse = -1, Toggle = 0, Forward = 1 };
    enum class IfDisabled { DoNothing, EnableThenPlay };
    enum class Disable { AfterReverse = -1, DoNot = 0, AfterForward = 1 };

    Ref<SceneObject> tweenTarget;  // none: the own object
    int tweenGroup = 0;            // which of its tweeners
    bool includeChildren = false;
    Direction playDirection = Direction::Forward;
    bool resetOnPlay = false;
    bool resetIfDisabled = false;
    IfDisabled ifDisabledOnPlay = IfDisabled::EnableThenPlay;
    Disable disableWhenFinished = Disable::DoNot;
    Event<> onFinished;  // when the last tweener is through

    void Play(bool forward);

  private:
    void TweenerFinished();

    LastAsked::Ticket m_played_last;
    int m_running = 0;
    bool m_played_forward = true;
};

}  // namespace engine
