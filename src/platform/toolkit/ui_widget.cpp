/*
 * Works out where a widget's rectangle lies and fits colliders to it. LocalRect derives the
 * rectangle from size and pivot, and corners, placement, bounds and colliders all build on it.
 * Nothing derived is stored, so a new size or pivot counts from the next call on; only the
 * collider has to be refitted. Bounds of a whole subtree come from a walk that carries a matrix
 * into the target space down to each child.
 */
#include "platform/toolkit/ui_widget.h"

#include <algorithm>

#include "platform/engine/collider.h"
#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_panel.h"

namespace engine {
namespace {

constexpr int kMostSize = 1 << 24;  // corners are reckoned in floats, which hold whole numbers up to here

// What an edge adds on the low and on the high side of its corner.
Vector3 Lower(Vector3 edge) {
    // An edge turned to (3, -4, 0) adds (0, -4, 0) to the low corner and (3, 0, 0) to the high
    // one.
    return {std::min(edge.x, 0.0f), std::min(edge.y, 0.0f), std::min(edge.z, 0.0f)};
}
Vector3 Upper(Vector3 edge) {
    return {std::max(edge.x, 0.0f), std::max(edge.y, 0.0f), std::max(edge.z, 0.0f)};
}

// A hidden window's content is measured as if the window were shown.
void AddBelow(const Transform& content, const Matrix& to_target, bool inactive, Bounds& bounds) {
    const SceneObject& object = content.Owner();
    // Leaves out everything below a switched-off object, while a disabled widget further down
    // leaves out only itself.
    if (!inactive && !object.IsActiveSelf()) return;
    const auto* widget = object.Get<UIWidget>();
    if (widget && (inactive || widget->IsEnabled())) {
        Rectangle rect = widget->LocalRect();
        Vector3 corner = to_target.Point({rect.x, rect.y});
        // The matrix's x and y are the widget's axes as seen in the target space, so these are the
        // turned and scaled edges.
        Vector3 across = to_target.x * rect.width, up = to_target.y * rect.height;
        // These two points span the same upright box as all four corners, however the widget is
        // turned.
        bounds.Add(corner + Lower(across) + Lower(up));
        bounds.Add(corner + Upper(across) + Upper(up));
    }
    for (const Transform* child : content.Children())
        AddBelow(*child,
                 to_target * Matrix::Of(child->LocalPosition(), child->LocalRotation(), child->LocalScale()),
                 inactive, bounds);
}

}  // namespace

void UIWidget::SetSize(int width, int height) {
    m_width = std::clamp(width, 0, kMostSize);
    m_height = std::clamp(height, 0, kMostSize);
    ResizeCollider();
}

void UIWidget::ResizeCollider() {
    auto* collider = autoResizeBoxCollider ? Owner().Get<BoxCollider>() : nullptr;
    if (!collider) return;
    // Its depth lays it before or behind others. One that was never given a size is flat like its widget.
    const float place = collider->center.z;
    // A size of exactly one in each direction is taken as never set.
    const float depth = collider->size == Vector3::One() ? 0 : collider->size.z;
    // Overwrites centre and size including z, hence the two values saved above.
    FitCollider(Owner());
    collider->center.z = place;
    collider->size.z = depth;
}

Rectangle UIWidget::LocalRect() const {
    int place = std::clamp(static_cast<int>(pivot), 0, 8);
    auto width = static_cast<float>(Width()), height = static_cast<float>(Height());
    // The pivot's number gives the column by its remainder and the row, from the top, by the
    // quotient. TopRight is 2: column 2, row 0, so a widget of 100 by 40 starts at (-100, -40) and
    // ends at the transform. Width() and Height() are virtual, so a subclass that overrides them
    // changes everything built on this.
    return {-width * static_cast<float>(place % 3) / 2, -height * static_cast<float>(2 - place / 3) / 2,
            width, height};
}

std::array<Vector3, 4> UIWidget::LocalCorners() const {
    Rectangle r = LocalRect();
    return {Vector3(r.x, r.y), Vector3(r.x, r.Top()), Vector3(r.Right(), r.Top()), Vector3(r.Right(), r.y)};
}

std::array<Vector3, 4> UIWidget::WorldCorners() const {
    Matrix to_world = GetTransform().ToWorld();
    std::array<Vector3, 4> corners = LocalCorners();
    for (Vector3& corner : corners)
        corner = to_world.Point(corner);
    return corners;
}

void UIWidget::MovePivot(Pivot to) {
    Vector3 before = LocalCorners()[0];
    pivot = to;
    Transform& place = GetTransform();
    // Moves the transform by as much as the corner shifted, brought into the parent's space. From
    // Center to TopLeft at 100 by 40 the corner goes from (-50, -20) to (0, -40), so an unturned,
    // unscaled transform moves by (-50, 20).
    place.MoveLocal(place.LocalRotation() * Vector3::Scale(before - LocalCorners()[0], place.LocalScale()));
}

void UIWidget::SetRect(float x, float y, float width, float height) {
    SetSize(static_cast<int>(std::lround(width)), static_cast<int>(std::lround(height)));
    // Read after SetSize, since the offset depends on the rounded size. For a centred widget 100
    // wide, x = 10 puts the transform at 60.
    Rectangle rect = LocalRect();
    GetTransform().SetLocalPosition({x - rect.x, y - rect.y, GetTransform().LocalPosition().z});
}

UIPanel* UIWidget::Panel() const {
    if (auto* panel = Owner().GetAbove<UIPanel>()) return panel;
    const Transform* top = &GetTransform();
    while (top->Parent())
        top = top->Parent();
    // A mere query can thus change the scene; later calls find this panel.
    return top->Owner().Add<UIPanel>();
}

Bounds UIWidget::RelativeBounds(const Transform* seen_from, const Transform& content, bool inactive) {
    Bounds bounds;
    AddBelow(content, content.ToSpaceOf(seen_from), inactive, bounds);
    return bounds;
}

void UIWidget::FitCollider(SceneObject& object) {
    auto* collider = object.Get<BoxCollider>();
    if (!collider) return;
    Bounds box;
    // The object's own widget decides alone; content below counts only where there is none.
    if (const auto* widget = object.Get<UIWidget>())
        for (Vector3 corner : widget->LocalCorners())
            box.Add(corner);
    else
        box = RelativeBounds(object.GetTransform());
    collider->center = box.Center();
    collider->size = box.Size();
}

}  // namespace engine
