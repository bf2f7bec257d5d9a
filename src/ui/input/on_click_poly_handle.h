#pragma once

#include <array>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_button.h"

namespace game {

// A polygon in the plane of the screen.
class PolygonArea : public engine::Component {
  public:
    std::vector<engine::Vector2> points;  // in the object's own space

    bool Contains(engine::Vector2 world) const;
};

// One widget with several touchable shapes. A press or a click inside a shape goes to the shape's parent.
class OnClickPolyHandle : public engine::Component {
  public:
    std::vector<engine::Ref<PolygonArea>> pc2ds;

    void Created() override;
    void OnPress(bool pressed);
    void OnClick();

  private:
    template <class Visit>
    void VisitTouched(Visit visit);

    // For each shape, the pictures beside it that change colour while it is pressed.
    std::vector<std::array<engine::Ref<engine::UIButtonColor>, 2>> buttons;
    engine::Ref<engine::Transform> effect_trans;  // the pressed shape's parent
};

}  // namespace game
