/*
 * Splits one widget into several polygonal touch areas. The last UI hit point is tested against
 * the shapes, and a shape that contains it passes the press or click to its parent item. A press
 * also lights the pictures remembered at creation and stores the item, so that the release goes
 * back there wherever the finger is by then.
 */
#include "ui/input/on_click_poly_handle.h"

#include "platform/toolkit/ui_camera.h"

namespace game {

using engine::Transform;
using engine::Vector2;

// Even-odd rule: each edge that crosses the point's height to its right flips the result. In a
// square from (0,0) to (2,2), the point (1,1) has one crossing, at x = 2, and is inside. With no
// points the loop does not run and the result is false.
bool PolygonArea::Contains(Vector2 world) const {
    const engine::Matrix to_world = GetTransform().ToWorld();
    auto corner = [&](size_t index) { return to_world.Point({points[index].x, points[index].y, 0}); };
    bool inside = false;
    for (size_t i = 0, before = points.size() - 1; i < points.size(); before = i++) {
        const engine::Vector3 a = corner(i), b = corner(before);
        // The first test is false for a level edge, so the division by b.y - a.y is not reached
        // with zero.
        if ((a.y > world.y) != (b.y > world.y) && world.x < (b.x - a.x) * (world.y - a.y) / (b.y - a.y) + a.x)
            inside = !inside;
    }
    return inside;
}

namespace {

engine::UIButtonColor* Lighting(engine::SceneObject& picture) {
    auto* color = picture.GetOrAdd<engine::UIButtonColor>();
    if (!color->tweenTarget) color->tweenTarget = &picture;
    return color;
}

}  // namespace

void OnClickPolyHandle::Created() {
    buttons.resize(pc2ds.size());
    if (Name() != "totem_inlay_bg") return;
    for (size_t i = 0; i < pc2ds.size(); ++i) {
        const Transform* item = pc2ds[i] ? pc2ds[i]->GetTransform().Parent() : nullptr;
        if (!item) continue;
        if (Transform* picture = item->Find("pos_icon")) buttons[i][0] = Lighting(picture->Owner());
        if (Transform* picture = item->Find("quality_icon")) buttons[i][1] = Lighting(picture->Owner());
    }
}

template <class Visit>
void OnClickPolyHandle::VisitTouched(Visit visit) {
    const engine::Vector3 point = engine::UICamera::lastHit.point;
    for (size_t i = 0; i < pc2ds.size(); ++i) {
        if (!pc2ds[i] || !pc2ds[i]->Contains({point.x, point.y})) continue;
        Transform* item = pc2ds[i]->GetTransform().Parent();
        // A shape directly under this widget has the widget itself as parent, and a message to it
        // would come back to this handler.
        if (item && item != &GetTransform()) visit(*item, i);
    }
}

void OnClickPolyHandle::OnPress(bool pressed) {
    const engine::Value state(pressed);
    if (pressed) {
        VisitTouched([&](Transform& item, size_t index) {
            effect_trans = &item;
            item.Owner().SendMessage("OnPress", &state);
            if (index >= buttons.size()) return;
            for (const auto& button : buttons[index])
                if (button) button->OnPress(true);
        });
        return;
    }
    // All pictures are switched back, since the finger may have left the pressed shape.
    for (const auto& pair : buttons)
        for (const auto& button : pair)
            if (button) button->OnPress(false);
    if (const auto item = std::exchange(effect_trans, nullptr)) item->Owner().SendMessage("OnPress", &state);
}

void OnClickPolyHandle::OnClick() {
    VisitTouched([](Transform& item, size_t) { item.Owner().SendMessage("OnClick"); });
}

}  // namespace game
