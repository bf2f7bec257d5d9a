/*
 * Checks the lookup, switching and copying helpers of Util on a small tree of transforms. The
 * fixture builds the tree anew for every test, and several objects share the name "x" at different
 * depths, so a result shows which order a search took. Tests change the tree through its objects
 * and then ask the helpers again.
 */
#include "core/scene/scene_graph.h"

#include "core/settings/const.h"
#include "engine_test.h"
#include "platform/engine/class_builder.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Transform;

class UIBadge : public engine::Component {};
void Describe(engine::Class<UIBadge>& c) {
    c.Base<engine::Component>();
}

// root ─┬─ a ── x(1) ── x(2)
//       └─ x(3) ── b
class SceneGraph : public EngineTest {
  protected:
    SceneGraph() {
        engine::DescribeAll<UIBadge>();
        root = Make("root", nullptr);
        a = Make("a", root);
        deep = Make("x", a);
        deepest = Make("x", deep);
        near = Make("x", root);
        b = Make("b", near);
    }
    static Transform* Make(const char* name, Transform* parent) {
        return &SceneObject::Create(name, parent)->GetTransform();
    }

    Transform *root, *a, *deep, *deepest, *near, *b;
};

TEST_F(SceneGraph, SearchesHaveTheirOrders) {
    using All = std::vector<Transform*>;
    // The nearest level wins: near is one step below root, so it is found before deep, although a
    // comes first among root's children. The next lines show that the start itself counts and that
    // case matters.
    EXPECT_EQ(Util::GetTrans(root, "x"), near);
    EXPECT_EQ(Util::GetTrans(near, "x"), near);
    EXPECT_EQ(Util::GetTrans(root, "X"), nullptr);
    EXPECT_EQ(Util::GetAllTransContains(root, "x"), (All{near, deep, deepest}));
    // Unlike the search above, this one goes down branch by branch, so deep comes before near. It
    // does not look below a match, which leaves deepest out, and it skips the start.
    EXPECT_EQ(Util::GetAllTrans(root, "x"), (All{deep, near}));
    EXPECT_EQ(Util::GetAllTrans(near, "x"), All{});

    std::set<std::string, std::less<>> needed{"x", "b", "missing"};
    Util::NamedTrans found;
    // Names that are found are taken out of needed, so what remains there is what the tree lacks.
    Util::GetAllNeedTrans(root, needed, found);
    EXPECT_EQ(found["x"], near);
    EXPECT_EQ(found["b"], b);
    EXPECT_EQ(needed, (std::set<std::string, std::less<>>{"missing"}));

    EXPECT_EQ(Util::GetHierarchy(b->Owner()), "\"root/x/b\"");
    // The six include root itself.
    EXPECT_EQ(Util::GetChildCount(root), 6);
    EXPECT_TRUE(Util::IsChild(a, deepest));
    EXPECT_FALSE(Util::IsChild(near, a));

    const engine::LogCapture log;
    EXPECT_EQ(Util::GetTrans(nullptr, "who"), nullptr);
    EXPECT_TRUE(log.Contains("[GetTrans error.]: who"));
}

TEST_F(SceneGraph, WidgetsAreFoundBelowAboveAndBeside) {
    auto* badge = b->Owner().Add<UIBadge>();
    // Switching near off makes b inactive with it; the searches must still find the badge there.
    near->Owner().SetActive(false);
    EXPECT_EQ(Util::GetOneWidget<UIBadge>(root), badge);
    EXPECT_EQ(Util::FindInParents<UIBadge>(&deepest->Owner()), nullptr);
    // deepest has no brother of its own, so the badge is reached by climbing until an ancestor's
    // brother, here near, has it below.
    EXPECT_EQ(Util::FindInBrother<UIBadge>(&deepest->Owner()), badge);
    std::vector<UIBadge*> all;
    Util::GetAllWidget(root, all);
    EXPECT_EQ(all, std::vector<UIBadge*>{badge});
    EXPECT_EQ(Util::AddChild<UIBadge>(&a->Owner())->Name(), "Badge");
}

TEST_F(SceneGraph, SwitchingReachesTheWholeSubtree) {
    // deep itself must be switched on again, or deepest would stay inactive although root is on.
    deep->Owner().SetActive(false);
    Util::SetActive(root, true);
    EXPECT_TRUE(deepest->Owner().IsActive());
    Util::SetActiveChildren(root->Owner(), false);
    EXPECT_TRUE(root->Owner().IsActiveSelf());
    EXPECT_FALSE(deepest->Owner().IsActiveSelf());
}

TEST_F(SceneGraph, ChildrenTakeLayerAndRest) {
    SceneObject* original = engine::Scene::CreateTemplate("copy");
    // The part is off in the template, so the copy shows that AddChild switches parts on.
    engine::Scene::CreateTemplate("part", &original->GetTransform())->SetActive(false);
    original->GetTransform().SetLocalPosition({1, 2, 3});
    // Without a parent the copy keeps the template's position; under a parent it is moved to the
    // origin and takes over the parent's layer, parts included.
    SceneObject* alone = Util::AddChild(nullptr, original);
    EXPECT_EQ(alone->GetTransform().LocalPosition(), engine::Vector3(1, 2, 3));
    a->Owner().layer = 9;
    SceneObject* child = Util::AddChild(&a->Owner(), original);
    EXPECT_EQ(child->name, "copy");
    EXPECT_EQ(child->GetTransform().LocalPosition(), engine::Vector3());
    const SceneObject& part = child->GetTransform().GetChild(0)->Owner();
    EXPECT_EQ(part.layer, 9);
    EXPECT_TRUE(part.IsActive());
    engine::Scene::DestroyNow(original);
}

TEST_F(SceneGraph, WhatIsAboutToGoCountsAsGone) {
    EXPECT_FALSE(Util::IsTransNull(a));
    a->Owner().tag = Const::TagToDestroyed;
    engine::Scene::Destroy(&a->Owner());
    EXPECT_TRUE(Util::IsTransNull(a));
    EXPECT_TRUE(Util::IsTransNull(nullptr));

    SceneObject* ui = SceneObject::Create("UI_root");
    EXPECT_EQ(Util::UI_root(), ui);
    // The lookup by name must not return the object it found before, once that is destroyed.
    engine::Scene::DestroyNow(ui);
    EXPECT_EQ(Util::UI_root(), nullptr);
}

}  // namespace
}  // namespace game
