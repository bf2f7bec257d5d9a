/*
 * Checks a widget's geometry: the bounds of a tree of widgets, pivots, the collider that follows
 * the size, and the root's scale on different screens. Widgets are made under the toolkit's root,
 * changed through their setters and compared in the space of a parent, the root or the world.
 */
#include "platform/toolkit/ui_widget.h"

#include "toolkit_test.h"

#include "platform/engine/collider.h"

namespace engine {
namespace {

using WidgetTest = ToolkitTest;

TEST_F(WidgetTest, BoundsHoldAllThatIsShown) {
    Transform& content = *MakeTransform("content", root);
    auto* left = Make<UIWidget>("left", &content, {-100, 0});
    auto* right = Make<UIWidget>("right", &content, {100, 50});
    left->SetSize(20, 10);
    right->SetSize(40, 20);
    // The position is now the upper left corner. Doubled in x, the widget spans 100 to 180 and 30
    // to 50, which sets the upper bound; the left one spans -110 to -90 and -5 to 5.
    right->pivot = UIWidget::Pivot::TopLeft;
    right->GetTransform().SetLocalScale({2, 1, 1});
    Bounds bounds = UIWidget::RelativeBounds(content);
    EXPECT_EQ(bounds.low, Vector3(-110, -5));
    EXPECT_EQ(bounds.high, Vector3(180, 50));

    // Inactive widgets are left out unless the second argument asks for them.
    right->Owner().SetActive(false);
    EXPECT_EQ(UIWidget::RelativeBounds(content).Size(), Vector3(20, 10));
    EXPECT_EQ(UIWidget::RelativeBounds(content, true).Size(), Vector3(290, 55));
    // Moving the content shifts its bounds as the root sees them: -110 + 7 = -103.
    content.SetLocalPosition({7, 0});
    EXPECT_EQ(UIWidget::RelativeBounds(root, content).low, Vector3(-103, -5));
    // The root makes 1334 units of the screen's two.
    EXPECT_NEAR(UIWidget::AbsoluteBounds(content).Size().x, 20 * 2 / 1334.0, 1e-6);
    EXPECT_EQ(UIWidget::RelativeBounds(*MakeTransform("empty", root)).Size(), Vector3());
}

TEST_F(WidgetTest, APivotMovesWithoutThePicture) {
    auto* widget = Make<UIWidget>("box", root, {10, 20});
    widget->SetSize(40, 60);
    widget->GetTransform().SetLocalScale({2, 1, 1});
    auto before = widget->WorldCorners();
    for (auto pivot : {UIWidget::Pivot::TopLeft, UIWidget::Pivot::Right, UIWidget::Pivot::Bottom}) {
        // The position makes up for the new pivot. The box spans x -30 to 50 and y -10 to 50, so
        // the bottom pivot ends at 10, -10.
        widget->MovePivot(pivot);
        for (size_t i = 0; i < 4; ++i)
            EXPECT_EQ(widget->WorldCorners()[i], before[i]);
    }
    EXPECT_EQ(widget->GetTransform().LocalPosition(), Vector3(10, -10));
    // The rectangle is given by its lower left corner in the parent. With the pivot at the bottom,
    // x becomes -5 + 11 / 2 = 0.5.
    widget->SetRect(-5, 3, 11, 7);
    EXPECT_EQ(widget->LocalRect().x, -5.5f);
    EXPECT_EQ(widget->GetTransform().LocalPosition(), Vector3(0.5f, 3));
}

TEST_F(WidgetTest, CollidersFollowTheSizeWhenAsked) {
    auto* widget = Make<UIWidget>("box", root);
    auto* collider = widget->Owner().Add<BoxCollider>();
    widget->SetSize(10, 20);
    EXPECT_EQ(collider->size, Vector3::One());
    collider->center.z = -10;
    widget->autoResizeBoxCollider = true;
    widget->pivot = UIWidget::Pivot::BottomLeft;
    widget->SetSize(30, 40);
    EXPECT_EQ(collider->size, Vector3(30, 40));
    // Depth and z offset of the collider belong to whoever set them, and resizing keeps both.
    collider->size.z = 5;
    widget->SetSize(50, 40);
    EXPECT_EQ(collider->size, Vector3(50, 40, 5));
    EXPECT_EQ(collider->center, Vector3(25, 20, -10)) << "in front of its card";
}

TEST_F(WidgetTest, TheRootFitsTheDesignIntoAnyScreen) {
    struct {
        // The height is 1334 or, on narrower screens, what keeps 750 units across: 1000 * 750 /
        // 375 = 2000.
        int width, height, active;
    } cases[] = {{750, 1334, 1334}, {1000, 1000, 1334}, {750, 2000, 2000}, {375, 1000, 2000}};
    for (const auto& item : cases) {
        Screen::SetResolution(item.width, item.height, true);
        Frames(1);
        EXPECT_EQ(ui_root->ActiveHeight(), item.active);
        EXPECT_FLOAT_EQ(root->LocalScale().x, 2.0f / static_cast<float>(item.active));
    }
}

}  // namespace
}  // namespace engine
