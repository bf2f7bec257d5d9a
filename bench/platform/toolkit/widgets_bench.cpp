/*
 * Times three toolkit operations against simpler or smaller work: the bounds of a widget tree, the
 * search for what a touch hits, and the printing of a text. RunWidgets builds one scene under a
 * single root and goes on adding to it, so the cameras and the label come only after the
 * measurements that should not contain them. The positions of the widgets are mirrored in a tree
 * of Node, which Walk goes through as the plain counterpart.
 */
#include "platform/engine/camera.h"
#include "platform/engine/collider.h"
#include "platform/engine/describe.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_root.h"
#include "ratio.h"

using namespace engine;

namespace {

template <class T>
void Use(const T& value) {
    // The empty assembly takes the value as an input, so the compiler has to compute it although
    // nothing else reads it.
    asm volatile("" : : "r,m"(value) : "memory");
}

// What a window is at least: places in a tree.
struct Node {
    Matrix place;
    std::vector<Node> children;
};

// Gives the highest y in the subtree, measured in the space of above. Each node multiplies its own
// matrix onto its parent's, then tries its origin and four fixed corners.
float Walk(const Node& node, const Matrix& above) {
    Matrix place = above * node.place;
    float highest = place.move.y;
    for (Vector3 corner : {Vector3(-50, -50), Vector3(-50, 50), Vector3(50, 50), Vector3(50, -50)})
        highest = std::max(highest, place.Point(corner).y);
    for (const Node& child : node.children)
        highest = std::max(highest, Walk(child, place));
    return highest;
}

void RunWidgets() {
    DescribeEngine();
    DescribeToolkit();
    ManualClock clock;
    Transform& root = SceneObject::Create("root")->Add<UIRoot>()->GetTransform();
    Node plain{Matrix(), {}};
    // Each of the 100 rows counts itself and 19 widgets, which makes 2,000 places under the root.
    // Row 3 lies at y = -300, and its widget 2 at x = 80 within it.
    for (int i = 0; i < 100; ++i) {
        Transform& row = SceneObject::Create("row", &root)->GetTransform();
        row.SetLocalPosition({0, static_cast<float>(i * -100)});
        plain.children.push_back({Matrix::Of(row.LocalPosition(), {}, Vector3::One()), {}});
        for (int j = 0; j < 19; ++j) {
            auto* widget = SceneObject::Create("widget", &row)->Add<UIWidget>();
            widget->GetTransform().SetLocalPosition({static_cast<float>(j * 40), 0});
            plain.children.back().children.push_back(
                {Matrix::Of(widget->GetTransform().LocalPosition(), {}, Vector3::One()), {}});
            // The comma adds the collider first and then hands over the owner, so FitCollider
            // finds one to fit.
            if (j < 2) UIWidget::FitCollider((widget->Owner().Add<BoxCollider>(), widget->Owner()));
        }
    }
    bench::Time(
        "bounds of 2,000 widgets / walk over as many matrices", 7,
        [&] { Use(UIWidget::RelativeBounds(root)); }, [&] { Use(Walk(plain, Matrix())); });

    std::vector<UICamera*> cameras;
    for (int i = 0; i < 19; ++i) {
        auto* camera = SceneObject::Create("camera", &root)->Add<Camera>();
        camera->orthographic = true;
        camera->orthographicSize = 1;
        camera->nearClip = -10;
        // Every camera sees one layer of its own, from bit 13 to bit 31, so 19 cameras use up a
        // 32-bit mask.
        camera->cullingMask = 1 << (13 + i);
        cameras.push_back(camera->Owner().Add<UICamera>());
    }
    root.Owner().SetLayer(13);
    bench::Time(
        "touch through 19 windows / through one", 3,
        [&] {
            Use(UICamera::Find({10, 10}).point);
        },
        [&] {
            // Camera 0 stays on. The others are switched on again below, since the next round's
            // first work needs all 19; the switching counts in the measured time.
            for (size_t i = 1; i < cameras.size(); ++i)
                cameras[i]->SetEnabled(false);
            Use(UICamera::Find({10, 10}).point);
            for (size_t i = 1; i < cameras.size(); ++i)
                cameras[i]->SetEnabled(true);
        });

    auto* label = SceneObject::Create("label", &root)->Add<UILabel>();
    label->SetSize(500, 100000);
    std::string text, longer;
    // Five characters a thousand times give 5,000, and four copies of that give 20,000. A goal of
    // 5 thus allows little more than growth in step with the length.
    for (int i = 0; i < 1000; ++i)
        text += "word ";
    for (int i = 0; i < 4; ++i)
        longer += text;
    auto print = [&](const std::string& what) {
        label->SetText("");
        label->SetText(what);
        Use(label->LineCount());
    };
    bench::Time(
        "printing 20,000 characters / 5,000", 5, [&] { print(longer); }, [&] { print(text); });
    Scene::Clear();
}

bench::Suite s_widgets(RunWidgets);

}  // namespace
