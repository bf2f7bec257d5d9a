#pragma once

#include <array>

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {

class UIPanel;

// A rectangle on the screen: the base of everything that a window shows, and useful without a picture, too.
// Its size is in units of its transform, x to the right and y up.
class UIWidget : public Component {
  public:
    // Which point of the rectangle lies at the transform's position.
    enum class Pivot { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };

    Pivot pivot = Pivot::Center;
    int depth = 0;  // among the widgets of its panel; higher is in front
    Color color = Color::White();
    bool autoResizeBoxCollider = false;

    virtual int Width() const { return m_width; }
    virtual int Height() const { return m_height; }
    void SetWidth(int width) { SetSize(width, Height()); }
    void SetHeight(int height) { SetSize(Width(), height); }
    virtual void SetSize(int width, int height);
    float Alpha() const { return color.a; }
    void SetAlpha(float alpha) { color.a = alpha; }

    // Another pivot, with the picture staying where it is.
    void MovePivot(Pivot to);
    // Places the lower left corner in the parent's space.
    void SetRect(float x, float y, float width, float height);
    // The size of what is drawn, where something is drawn.
    virtual void MakePixelPerfect() {}

    Rectangle LocalRect() const;
    // From the lower left one on, clockwise.
    std::array<Vector3, 4> LocalCorners() const;
    std::array<Vector3, 4> WorldCorners() const;

    // The nearest panel above; when there is none, one is added to the topmost object.
    UIPanel* Panel() const;

    // The box around all widgets at and below some content, seen from a transform or, for none, from the
    // world.
    static Bounds RelativeBounds(const Transform* seen_from, const Transform& content, bool inactive = false);
    static Bounds RelativeBounds(const Transform& content, bool inactive = false) {
        return RelativeBounds(&content, content, inactive);
    }
    static Bounds AbsoluteBounds(const Transform& content, bool inactive = false) {
        return RelativeBounds(nullptr, content, inactive);
    }

    // Gives the object's box collider the box of its widget, or of those below it.
    static void FitCollider(SceneObject& object);

  protected:
    // For autoResizeBoxCollider. The collider keeps its depth, which may lay it in front of others.
    void ResizeCollider();

  private:
    int m_width = 100;
    int m_height = 100;
};

}  // namespace engine
