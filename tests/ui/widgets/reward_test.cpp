/*
 * Checks that reward views are built from a JSON template, fitted to the place that asks for them
 * and handed on once they are given back. One test drives several places through UpdateView and
 * notes in a shared list which object each callback receives. The steps build on each other: a
 * later place gets what the first one released.
 */
#include "ui/widgets/zr_reward.h"

#include "client_test.h"
#include "platform/engine/collider.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_draggable_camera.h"
#include "ui/describe_ui.h"
#include "ui/layout/render_container.h"

namespace game {
namespace {

using engine::Transform;

TEST_F(ClientTest, RewardsComeFromOnePool) {
    engine::DescribeToolkit();
    DescribeUi();
    Write("builtin/UI/Reward/reward_root.template.json", R"({"children": [
        {"name": "item", "components": {"BoxCollider": {}}, "children": [
            {"name": "bg", "components": {"UISprite": {"width": 100, "height": 50}}}]},
        {"name": "hero"}]})");
    const auto make = [] {
        auto* place = engine::SceneObject::Create("place")->Add<ZRReward>();
        place->Owner().Add<RenderContainer>()->m_size = {150, 150};
        return place;
    };
    ZRReward *one = make(), *two = make();
    one->scale = 2;
    // A child that was there before must be gone once the view is in, which the exact list of
    // children below proves.
    engine::SceneObject::Create("old", &one->GetTransform());
    std::vector<Transform*> shown;
    const auto see = [&](Transform* object) { shown.push_back(object); };
    one->UpdateView("item", see, see);
    two->UpdateView("item", see, {});
    Frames(1);
    ASSERT_EQ(shown.size(), 2u);
    EXPECT_NE(shown[0], shown[1]);
    EXPECT_EQ(one->GetTransform().Children(), std::vector<Transform*>{shown[0]});
    // The container of 150 by 150 over the bg of 100 by 50 gives 1.5 and 3. The collider gets 150
    // / 2 = 75 a side, from the scale of 2 set above.
    EXPECT_EQ(one->GetTransform().LocalScale(), (engine::Vector3{1.5f, 3, 0}));
    EXPECT_EQ(shown[0]->Owner().Get<engine::BoxCollider>()->size, (engine::Vector3{75, 75, 0}));
    shown[0]->Owner().SendMessage("OnClick");
    ASSERT_EQ(shown.size(), 3u);
    EXPECT_EQ(shown.back(), shown[0]);

    // What one place gives back goes to the next, and no longer scrolls the list of the first.
    auto* relay = shown[0]->Owner().Get<engine::UIDragRelay>();
    relay->draggableCamera = engine::SceneObject::Create("list")->Add<engine::UIDraggableCamera>();
    auto* background = shown[0]->Find("bg")->Owner().Get<engine::UIWidget>();
    background->SetAlpha(0);  // it was collected
    one->UpdateView("hero", {}, {});
    ZRReward* three = make();
    three->UpdateView("item", see, {});
    EXPECT_EQ(shown.back(), shown[0]);
    EXPECT_FALSE(relay->draggableCamera);
    EXPECT_EQ(background->color.a, 1);
    EXPECT_EQ(ZRReward::GetRewardSizeByType("hero").x, 100);

    // The callback destroys the place whose UpdateView is still running, so UpdateView has to cope
    // with losing its owner. The pointer three dangles from here on.
    three->UpdateView("item", [&](Transform*) { engine::Scene::DestroyNow(&three->Owner()); }, {});
    // A type that the template lacks still clears away the hero and leaves the place empty.
    one->UpdateView("unknown", see, {});
    EXPECT_EQ(one->GetTransform().ChildCount(), 0);
}

}  // namespace
}  // namespace game
