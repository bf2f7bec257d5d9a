/*
 * Exercises window views built in code, without templates or messages: how they fit the screen,
 * stretch full pages, share out camera depths and layers, and report touches. MakeWindow puts a
 * box, a camera and the view under the root, and each test then calls the view directly or lets
 * frames run. Layers come from the one UICameraManeger that the fixture initialises, so a layer
 * held by one window is missing for the others until that window is hidden or destroyed.
 */
#include "ui/windows/view_base.h"

#include "core/bus/manager.h"
#include "folders.h"
#include "platform/engine/input.h"
#include "platform/engine/loop.h"
#include "platform/system/device.h"
#include "resources/res_mgr.h"
#include "resources/resource_manager.h"
#include "toolkit_test.h"
#include "ui/describe_ui.h"
#include "ui/lists/list_scene.h"
#include "ui/windows/ui_camera_maneger.h"

namespace game {
namespace {

using engine::Camera;
using engine::Transform;
using engine::Vector2;

class ViewBaseTest : public ToolkitTest {
  protected:
    ViewBaseTest() {
        DescribeUi();
        engine::Device::Change([](engine::DeviceFacts& facts) {
            facts.builtin_folder = SOURCE_FOLDER "/tests/ui/windows/builtin";
        });
        Manager::CreateManagerObj();
        ResourceManager::Init();
        ResMgr::Init();
        UICameraManeger::GetInstance().Init(root);
    }
    // The scene goes first, so that views which end here still find the managers running.
    ~ViewBaseTest() override {
        engine::Scene::Clear();
        ResMgr::UnInit();
        ResourceManager::UnInit();
    }
    // The view is added last, when the box and the camera it works with are already there.
    ViewBaseLua* MakeWindow(const char* name, Vector2 size = {750, 1334}) {
        Transform* window = MakeTransform(name, root);
        ListScene::Box(*window, size);
        auto* camera = Make<Camera>("UICamera", window);
        camera->orthographic = true;
        camera->orthographicSize = 1;
        camera->nearClip = -10;
        camera->Owner().Add<engine::UICamera>();
        return window->Owner().Add<ViewBaseLua>();
    }
    static int Depth(const Transform* camera) {
        return static_cast<int>(camera->Owner().Get<Camera>()->depth);
    }
};

TEST_F(ViewBaseTest, FitsItselfToTheScreenOnce) {
    struct Case {
        int width, height;
        Vector2 designed, fitted;
    };
    // A width of 720 on 1080x1920 gives a height of 720 * 1920 / 1080 = 1280. A height of 1280 on
    // 2400x1080 gives a width of 1280 * 2400 / 1080 = 2844.444. The third window keeps its
    // designed size.
    for (const auto& [width, height, designed, fitted] : {Case{1080, 1920, {720, 1334}, {720, 1280}},
                                                          {2400, 1080, {750, 1280}, {2844.444f, 1280}},
                                                          {1750, 1000, {750, 1334}, {750, 1334}}}) {
        engine::Screen::SetResolution(width, height, true);
        ViewBaseLua* view = MakeWindow("Probe_uiwindow", designed);
        int finished = 0;
        view->InitFinishCallback = [&] { ++finished; };
        // Two frames, so that a second fitting would show as a second call of the callback.
        Frames(2);
        const Vector2 size = view->Owner().Get<RenderContainer>()->m_size;
        EXPECT_NEAR(size.x, fitted.x, 0.01f);
        EXPECT_NEAR(size.y, fitted.y, 0.01f);
        EXPECT_EQ(finished, 1);
        EXPECT_FALSE(view->IsFullView());
    }
}

TEST_F(ViewBaseTest, FullPagesHaveHeadBodyAndFoot) {
    // Both pages get the same sections, so the name alone makes one of them a full view.
    for (const auto& [page_name, is_full] : {std::pair{"main_page", true}, {"gift_pop_page", false}}) {
        ViewBaseLua* view = MakeWindow("Probe_uiwindow");
        Transform* page = MakeTransform(page_name, &view->GetTransform());
        for (const char* section : {"head", "body", "foot"})
            ListScene::Box(*MakeTransform(section, page), {10, 200});
        ListScene::Box(*MakeTransform("foot_extra_height_root", page->Find("foot")), {10, 5});
        view->Init();
        EXPECT_EQ(view->IsFullView(), is_full);
        // The full page stretches its body from 10 to the window's width of 750; the height of 200
        // stays as it is.
        EXPECT_EQ(page->Find("body")->Owner().Get<RenderContainer>()->m_size,
                  Vector2({is_full ? 750.0f : 10.0f, 200}));
        // A page that isn't full ignores the extra height and goes on reporting 0.
        view->SetFootExtra(60);
        EXPECT_EQ(view->GetFootExtra(), is_full ? 60 : 0);
    }
}

TEST_F(ViewBaseTest, ScrollViewsShareTheBandOfTheirWindow) {
    ViewBaseLua* view = MakeWindow("Probe_uiwindow");
    std::vector<Transform*> cameras;
    for (int i = 0; i < 8; ++i) {
        auto* scroll = Make<ZRScrollView>("view" + std::to_string(i), &view->GetTransform());
        cameras.push_back(MakeTransform("view_camera", &scroll->GetTransform()));
        cameras.back()->Owner().Add<Camera>();
        scroll->m_camera_trans = cameras.back();
    }
    std::string told;
    // Called once for each of the three depth calls below and once more when the window is hidden.
    ViewBase::SetCameraCallback([&](Transform* window, ViewBase*, bool shown) {
        told += window->Name() + (shown ? " on " : " off ");
    });
    view->SetCameraDepth(40);
    const auto depths = [&] {
        std::string text = std::to_string(view->GetCameraDepth());
        for (const Transform* camera : cameras)
            text += " " + std::to_string(Depth(camera));
        return text;
    };
    // The cameras go up in steps of 2 from the window's 40, but no further than 12 above it: the
    // sixth reaches 52, and the last two share that depth.
    EXPECT_EQ(depths(), "40 42 44 46 48 50 52 52 52");
    // Without a new depth the count goes on from 52 and ends at 64, again 12 higher; the window
    // itself stays at 40.
    view->ProcessCamera(true);
    EXPECT_EQ(depths(), "40 54 56 58 60 62 64 64 64") << "goes on counting";
    // Setting the depth starts the count afresh, even when the depth is the same.
    view->SetCameraDepth(40);
    EXPECT_EQ(depths(), "40 42 44 46 48 50 52 52 52");
    view->Owner().SetActive(false);
    EXPECT_EQ(told, "Probe_uiwindow on Probe_uiwindow on Probe_uiwindow on Probe_uiwindow off ");
    // The callback writes to a local string but is kept by the class, so it has to go before the
    // test ends.
    ViewBase::SetCameraCallback(nullptr);
    for (int opening = 0; opening < 3; ++opening) {
        view->Owner().SetActive(true);
        // Hiding has ended the count, so each opening begins at 42 again although no depth is set.
        view->ProcessCamera(true);
        EXPECT_EQ(depths(), "40 42 44 46 48 50 52 52 52") << "not from one opening to the next";
        view->Owner().SetActive(false);
    }
}

// Glowing objects and windows share the layers: no layer in use is taken, and hiding a window frees its own.
TEST_F(ViewBaseTest, ThreeObjectsMayGlowAtOnce) {
    ViewBaseLua* view = MakeWindow("Probe_uiwindow");
    ViewBaseLua* other = MakeWindow("Other_uiwindow");
    // Setting a depth gives this window a layer, which the glowing objects must then avoid.
    other->SetCameraDepth(0);
    const int taken = other->Owner().layer;
    std::vector<Transform*> objects;
    const auto glow = [&] {
        std::set<int> layers;
        for (Transform* object : objects) {
            // An object that is refused stays on layer 0 and isn't counted. The set holds
            // different layers, so two objects on the same one would count once.
            view->SetBloom(object);
            if (object->Owner().layer != 0) layers.insert(object->Owner().layer);
        }
        EXPECT_FALSE(layers.contains(taken));
        return layers.size();
    };
    for (int i = 0; i < 4; ++i) {
        objects.push_back(MakeTransform("glowing", &view->GetTransform()));
        auto* camera = Make<Camera>("BloomCamera", objects.back());
        camera->orthographic = true;
    }
    EXPECT_EQ(glow(), 3u);
    EXPECT_EQ(glow(), 3u) << "those that glow keep their layer";
    // Giving back twice must do no harm. The layers are then cleared by hand, so that the next
    // count shows layers newly given and not ones left over.
    view->ProcessCamera(false);
    view->ProcessCamera(false);
    for (const Transform* object : objects)
        object->Owner().SetLayer(0);
    EXPECT_EQ(glow(), 3u);
    view->ProcessCamera(false);
}

// There are 19 layers for all windows. Whatever a window was asked for while it couldn't be seen, and however
// it ended, the next one gets a layer of its own.
TEST_F(ViewBaseTest, WindowsNobodySeesHoldNoLayers) {
    Transform* closed = MakeTransform("closed", root);
    closed->Owner().SetActive(false);
    // The first four ways leave a window that exists but isn't seen. The last two work on a
    // visible window, which is destroyed afterwards.
    const std::function<void(ViewBaseLua&)> ways[] = {
        [&](ViewBaseLua& view) {
            view.GetTransform().SetParent(closed);
            view.SetCameraDepth(0);
        },
        [](ViewBaseLua& view) {
            view.Init();
            view.Owner().SetActive(false);
            view.ProcessCamera(true);
        },
        [](ViewBaseLua& view) {
            // Here the object stays active and just the view is disabled.
            view.SetEnabled(false);
            view.SetCameraDepth(0);
        },
        [](ViewBaseLua& view) {
            view.Owner().SetActive(false);
            view.SetBloom(&view.GetTransform());
        },
        [](ViewBaseLua& view) {  // what glows ends before its window
            Transform* lamp = MakeTransform("lamp", &view.GetTransform());
            MakeTransform("BloomCamera", lamp)->Owner().Add<Camera>();
            view.SetBloom(lamp);
            engine::Scene::DestroyNow(&lamp->Owner());
        },
        [](ViewBaseLua& view) { view.SetCameraDepth(0); },
    };
    std::vector<engine::Ref<Transform>> open;
    for (size_t way = 0; way < std::size(ways); ++way) {
        // 25 is more than the 19 layers, so one layer lost per window would leave none for the
        // next.
        for (int i = 0; i < 25; ++i) {
            ViewBaseLua* view = MakeWindow("Probe_uiwindow");
            ways[way](*view);
            if (way < 4) {
                open.emplace_back(&view->GetTransform());  // still there, and still not seen
            } else {
                engine::Scene::DestroyNow(&view->Owner());
            }
        }
        ViewBaseLua* next = MakeWindow("Next_uiwindow");
        next->SetCameraDepth(0);
        // UI_TEMP_LAYER is what the camera manager gives out when no layer is free.
        EXPECT_NE(next->Owner().layer, UICameraManeger::UI_TEMP_LAYER) << way;
        Transform* lamp = MakeTransform("lamp", &next->GetTransform());
        MakeTransform("BloomCamera", lamp)->Owner().Add<Camera>();
        next->SetBloom(lamp);
        EXPECT_GT(lamp->Owner().layer, UICameraManeger::UI_TEMP_LAYER) << way << ": nothing glows any more";
        // Destroyed at once, so that the next way starts with these layers given back.
        engine::Scene::DestroyNow(&next->Owner());
    }

    // What was asked for comes with the window.
    ViewBaseLua* late = MakeWindow("Late_uiwindow");
    late->Init();
    late->Owner().SetActive(false);
    // Both calls come while the window is hidden; the depth has to be kept and put to use when it
    // is shown.
    late->SetCameraDepth(40);
    late->ProcessCamera(true);
    late->Owner().SetActive(true);
    EXPECT_EQ(late->GetCameraDepth(), 40);
    EXPECT_GT(late->Owner().layer, UICameraManeger::UI_TEMP_LAYER);
}

TEST_F(ViewBaseTest, TellsOfTouchesInsideAndOutside) {
    const auto make_button = [&](ViewBase* view, float y) {
        Transform* button = MakeTransform("button", &view->GetTransform());
        button->SetLocalPosition({0, y, 0});
        button->Owner().Add<engine::BoxCollider>()->size = {300, 200, 1};
        button->Owner().SetLayer(view->Owner().layer);
    };
    ViewBaseLua* view = MakeWindow("Probe_uiwindow");
    // This comes before the button is made, because the button copies the window's layer at that
    // moment.
    view->SetCameraDepth(0);
    std::string told;
    const auto note = [&](const char* who) {
        // who is copied, since this function outlives the call that makes it; told belongs to the
        // test and is shared by both callbacks. A touch on nothing arrives as null.
        return [&, who](Transform* touched) {
            told += who + (touched ? touched->Parent()->Name() : "none") + " ";
        };
    };
    view->SetTouchOtherCallback(note("other:"));
    view->SetTouchSelfCallback(note("self:"));
    make_button(view, 0);
    Frames(2);
    const auto touch = [&](Vector2 at) {
        // The finger goes down and up before the frames run, like a quick tap; the frames then
        // deliver it to the callbacks.
        engine::Input::Release(engine::Input::Press(at));
        Frames(3);
        return std::exchange(told, {});
    };
    const Vector2 middle = engine::Screen::Size() * 0.5f;
    EXPECT_EQ(touch(middle), "self:Probe_uiwindow ");
    // The button covers 300 by 200 around the middle, so a touch in the corner meets nothing.
    EXPECT_EQ(touch({2, 2}), "other:none ");
}

}  // namespace
}  // namespace game
