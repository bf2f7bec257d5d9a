/*
 * Relays touch messages one to one: each method calls the callback field of the matching name at
 * once and puts the owner in front. No state is kept between calls, so the order of events is that
 * of the incoming messages.
 */
#pragma once

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/engine/scene_object.h"

namespace game {

// Calls a script's callback for each kind of touch on its object. The object is the first argument.
class OnUIEventHandle : public engine::Component {
  public:
    using Object = engine::SceneObject*;
    using VoidDelegate = engine::Function<void(Object)>;
    using BoolDelegate = engine::Function<void(Object, bool)>;
    using FloatDelegate = engine::Function<void(Object, float)>;
    using VectorDelegate = engine::Function<void(Object, engine::Vector2)>;
    using ObjectDelegate = engine::Function<void(Object, Object)>;

    // One function can serve many objects, since the first argument tells them apart.
    VoidDelegate onClick;
    BoolDelegate onPress;
    FloatDelegate onScroll;
    VectorDelegate onDrag;
    VoidDelegate onDragStart;
    // The second argument is the object that came with the message, passed on unchanged.
    ObjectDelegate onDragOver, onDragOut;
    VoidDelegate onDragEnd;

    void OnClick() { onClick(&Owner()); }
    // Runs for the press and for the release; the flag tells which.
    void OnPress(bool pressed) { onPress(&Owner(), pressed); }
    void OnScroll(float delta) { onScroll(&Owner(), delta); }
    void OnDrag(engine::Vector2 delta) { onDrag(&Owner(), delta); }
    void OnDragStart() { onDragStart(&Owner()); }
    void OnDragOver(Object other) { onDragOver(&Owner(), other); }
    void OnDragOut(Object other) { onDragOut(&Owner(), other); }
    void OnDragEnd() { onDragEnd(&Owner()); }
};

}  // namespace game
