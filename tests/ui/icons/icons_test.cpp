/*
 * Checks how icons get from built-in files or published bundles onto widgets. A built-in icon is
 * set at once and the loader returns true; one from a bundle arrives some frames later under a
 * name with dyn_ in front, so the tests poll with Until. They cover what the cache may drop, which
 * of several requests wins on one widget, and how an arrived icon is sized. IconCtrl works through
 * static functions, so the fixture hooks it into ResourceManager and shuts it down after each
 * test.
 */
#include "platform/engine/scene.h"
#include "platform/toolkit/ui_picture.h"
#include "resources/loader_test.h"
#include "ui/describe_ui.h"
#include "ui/icons/icon_ctrl.h"
#include "ui/icons/icon_util.h"
#include "ui/icons/zr_icon.h"
#include "ui/widgets/zr_reward.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::UITexture;

class IconsTest : public LoaderTest {
  protected:
    IconsTest() {
        DescribeUi();
        ResourceManager::HandedIn().load_icon = IconCtrl::LoadIcon;
        WriteBuiltin("texture/1000-1.png", Png(10, 10));
    }
    ~IconsTest() override { IconCtrl::UnInit(); }
    UITexture* MakeWidget() {
        // Widgets hang below m_place, so switching that off hides them all.
        return SceneObject::Create("widget", &m_place->GetTransform())->Add<UITexture>();
    }
    static std::string Shown(const UITexture* widget) {
        return widget->mainTexture ? widget->mainTexture->name : "";
    }
};

TEST_F(IconsTest, WhatCanBeSeenNeverLeavesTheCache) {
    std::vector<UITexture*> widgets;
    const auto show = [&](const std::string& name) {
        WriteBuiltin("texture/" + name + ".png", Png(4, 4));
        widgets.push_back(MakeWidget());
        EXPECT_TRUE(IconCtrl::LoadIcon(&widgets.back()->GetTransform(), name, false));
        // A Ref doesn't keep its texture alive: it turns false once the texture is destroyed,
        // which is how the test sees what the cache dropped.
        return engine::Ref<engine::Texture>(widgets.back()->mainTexture);
    };
    Start();
    const auto background = show("1001-31"), first = show("first");
    // With the two above that makes 72 icons, all of them on widgets, so none may be dropped yet.
    for (int i = 0; i < 70; ++i)
        show("icon" + std::to_string(i));
    EXPECT_TRUE(background);
    EXPECT_TRUE(first);

    // Two too many. Of those that nobody has, the background of windows stays all the same.
    engine::Scene::DestroyNow(&widgets[0]->Owner());
    // Without its texture this widget no longer protects first, though the widget itself lives on.
    widgets[1]->mainTexture = nullptr;
    show("last");
    EXPECT_TRUE(background);
    EXPECT_FALSE(first);

    // Nothing loads the icons of what is hidden again, so they stay.
    widgets[2]->Owner().SetActive(false);
    m_place->SetActive(false);
    show("other");
    EXPECT_EQ(Shown(widgets[2]), "icon0");
}

TEST_F(IconsTest, TheNewestIconStaysWheneverOthersArrive) {
    m_server.Publish("dyn_resource_icon", {Bundle("late", {{"late.png", Png(20, 10)}}, false),
                                           Bundle("next", {{"next.png", Png(20, 10)}}, false)});
    WriteBuiltin("texture/here.png", Png(4, 4));
    ASSERT_TRUE(Update());
    Start();
    UITexture* changed = MakeWidget();
    UITexture* waiting = MakeWidget();
    waiting->type = UITexture::Type::Sliced;
    // Returns false because the bundle has to be fetched first; both widgets now wait for the same
    // icon.
    for (UITexture* widget : {changed, waiting})
        EXPECT_FALSE(ResourceManager::LoadIcon(&widget->GetTransform(), "late", "", false));
    EXPECT_TRUE(ResourceManager::LoadIcon(&changed->GetTransform(), "here", "", false));
    auto* icon = MakeWidget()->Owner().Add<ZRIcon>();
    icon->SetIconName("late", false, false);
    icon->SetIconName("next", false, false);

    ASSERT_TRUE(Until([&] { return Shown(waiting) == "dyn_late"; }));
    ASSERT_TRUE(Until([&] { return Shown(icon->Owner().Get<UITexture>()) == "dyn_next"; }));
    // Time enough for an older request to overwrite the newer icon, if it were going to.
    Frames(10);
    EXPECT_EQ(Shown(changed), "here");
    EXPECT_EQ(Shown(icon->Owner().Get<UITexture>()), "dyn_next");
    EXPECT_EQ(waiting->type, UITexture::Type::Sliced);
}

TEST_F(IconsTest, IconsAreFittedWhenTheyArrive) {
    m_server.Publish("dyn_resource_icon", {Bundle("1-1", {{"1-1.png", Png(80, 20)}}, false)});
    WriteBuiltin("texture/1001-1.png", Png(4, 4));
    ASSERT_TRUE(Update());
    Start();
    UITexture* widget = MakeWidget();
    widget->border = {1, 2, 3, 4};
    auto* icon = widget->Owner().Add<ZRIcon>();
    icon->SetIconName("1001-1", false, false);
    icon->SetIconName("1-1", false, false);  // the one before ends with the same letters
    int calls = 0;
    // The next callback replaces this one; were both kept, calls would go past 100.
    icon->SetLoadedCallback([&](engine::UIWidget*) { calls += 100; });
    icon->SetLoadedCallback([&](engine::UIWidget* shown) {
        ++calls;
        // The picture is 80 by 20, so the smaller of 100 / 80 and 100 / 20, which is 1.25, scales
        // it to 100 by 25.
        IconUtil::Fit(*shown, *dynamic_cast<UITexture*>(shown)->mainTexture, 100, 100);
    });
    Frames(2);
    EXPECT_EQ(calls, 0);
    widget->Owner().SetActive(false);  // the icon arrives while the widget is hidden
    ASSERT_TRUE(Until([&] { return Shown(widget) == "dyn_1-1"; }));
    widget->Owner().SetActive(true);
    Frames(3);
    // An arrival while hidden isn't lost: the callback runs, and runs once, by the time the widget
    // has been shown again.
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(widget->Width(), 100);
    EXPECT_EQ(widget->Height(), 25);
    EXPECT_EQ(widget->border, (engine::Vector4{1, 2, 3, 4}));

    // An icon that is loaded again when it is shown again is also fitted again.
    icon->m_is_static = true;
    widget->Owner().SetActive(false);
    widget->SetSize(7, 7);
    widget->Owner().SetActive(true);
    Frames(3);
    EXPECT_EQ(widget->Width(), 100);

    // An empty name leaves the present icon alone; CleanIcon is what removes it.
    icon->SetIconName("", false, false);
    EXPECT_EQ(Shown(widget), "dyn_1-1");
    icon->CleanIcon();
    EXPECT_EQ(Shown(widget), "");
}

TEST_F(IconsTest, RewardsTakeAnotherIcon) {
    WriteBuiltin("UI/Reward/reward_root.template.json", R"({"children": [{"name": "item"}]})");
    for (const char* name : {"sword", "shield"})
        WriteBuiltin(std::string("texture/") + name + ".png", Png(4, 4));
    Start();
    auto* reward = MakeWidget()->Owner().Add<ZRReward>();
    engine::Transform* shown = nullptr;
    // The callback runs before UpdateView returns and hands out the object made for "item", on
    // which both later calls put their icon.
    reward->UpdateView("item", [&](engine::Transform* object) { shown = object; }, {});
    ASSERT_TRUE(shown);
    for (const char* name : {"sword", "shield"}) {
        reward->UpdateView(name);
        EXPECT_TRUE(Until([&] { return Shown(shown->Owner().Get<UITexture>()) == name; })) << name;
    }
}

}  // namespace
}  // namespace game
