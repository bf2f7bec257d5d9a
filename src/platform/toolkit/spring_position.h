#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"

namespace engine {

// Draws its object to a place, fast at first. It ends exactly there, switches itself off and tells it.
class SpringPosition : public Component {
  public:
    Vector3 target;
    float strength = 10;
    bool worldSpace = false;
    bool ignoreTimeScale = false;
    Function<void()> onFinished;

    // In the parent's space and on game time until told otherwise. A spring that runs already gets the new
    // target, and no callback.
    static SpringPosition* Begin(SceneObject& object, Vector3 target, float strength);

    void Update() override;

  protected:
    void Start(Vector3 to, float with_strength);
    virtual void MoveTo(Vector3 place);
    Vector3 Place() const;
};

// A spring for a panel that cuts off: what it shows moves, the cut stays where it is.
class SpringPanel : public SpringPosition {
  public:
    static SpringPanel* Begin(SceneObject& object, Vector3 target, float strength);

  protected:
    void MoveTo(Vector3 place) override;
};

}  // namespace engine
