/*
 * Builds by hand the object tree that a list needs, for tests without a real screen. The
 * constructor makes the window, its camera, the node of the list and the content below it. Cell
 * then adds templates to the content, and AddCameraView or AddPanelList puts one kind of list on
 * the node and fills its fields. Templates should be there before the list is filled. The screen's
 * resolution has to be set before a scene is made, as the cameras take their size from it.
 */
#pragma once

#include <memory>
#include <string>

#include "platform/engine/scene.h"
#include "platform/engine/screen.h"
#include "platform/toolkit/ui_scroll_bar.h"
#include "ui/layout/render_container.h"
#include "ui/lists/zr_list_view.h"
#include "ui/lists/zr_list_view2.h"

namespace game {

// A window of 400 by 500 units, one a pixel, with the parts that a screen brings for its lists.
struct ListScene {
    using Transform = engine::Transform;

    ListScene() {
        window = Make("Test_uiwindow");
        auto* camera = Make("UICamera", window)->Owner().Add<engine::Camera>();
        camera->orthographic = true;
        // An orthographic size is half the height that is seen. At a screen height of 500 it is
        // 250, which makes one unit a pixel.
        camera->orthographicSize = static_cast<float>(engine::Screen::Height()) / 2;
        window_camera = camera;
        node = Make("scroll_view", window);
        Box(*node, {400, 500});
        content = Make("objects", node);
        Box(*content, {400, 500});
    }

    static Transform* Make(std::string_view name, Transform* parent = nullptr) {
        return &engine::SceneObject::Create(name, parent)->GetTransform();
    }
    static RenderContainer* Box(const Transform& at, engine::Vector2 size) {
        // An existing container is used again, so a second call changes the size and adds nothing.
        auto* box = at.Owner().GetOrAdd<RenderContainer>();
        box->m_size = size;
        box->m_pivot = engine::UIWidget::Pivot::Center;
        // The size stays as given, whatever children are added. A test that wants the size from
        // the parts has to switch this off.
        box->m_is_child_ignore = true;
        return box;
    }
    // Something to show, with a size that its container keeps.
    static Transform* Cell(const std::string& name, Transform* parent, engine::Vector2 size,
                           engine::Vector2 margin = {}) {
        Transform* cell = Make(name, parent);
        Box(*cell, size)->m_margin = margin;
        // The widget takes whole units, so a fraction of the size is cut off here but kept in the
        // container.
        cell->Owner().Add<engine::UIWidget>()->SetSize(static_cast<int>(size.x), static_cast<int>(size.y));
        return cell;
    }

    // The parts of a view whose camera moves.
    template <class View>
    View* AddCameraView(ZRScrollView::ScrollDirction direction) {
        // The view's camera looks at the content and moves over it, while the entries keep their
        // places. Its viewport is cut out of the window camera's picture.
        auto* view = node->Owner().Add<View>();
        view->m_dirction = direction;
        view->m_objects_panel_trans = content;
        Transform* camera = Make("view_camera", node);
        view->m_camera_trans = camera;
        camera->Owner().Add<engine::Camera>()->orthographic = true;
        camera->Owner().Add<engine::BoxCollider>();
        camera->Owner().Add<engine::UIDraggableCamera>();
        auto* viewport = camera->Owner().Add<ZRViewport>();
        viewport->sourceCamera = window_camera;
        viewport->topLeft = Make("top_left", node);
        viewport->bottomRight = Make("bottom_right", node);
        // This is the same half height as the window camera's, so both show things at the same
        // scale.
        viewport->fullSize = static_cast<float>(engine::Screen::Height()) / 2;
        auto* bar = Make("scroll_bar", node)->Owner().Add<engine::UIScrollBar>();
        bar->backgroundWidget = Make("bar_bg", &bar->GetTransform())->Owner().Add<engine::UIWidget>();
        view->m_scroll_bar = bar;
        // Comes last, when the camera, viewport and bar are in place. The two corners span 400 by
        // 500 around the middle.
        view->UpdateViewPort({-200, 250, 0}, {200, -250, 0});
        return view;
    }
    // Of one whose entries move under a panel.
    ZRListView2* AddPanelList(engine::UIScrollView::Movement direction) const {
        // Here the content itself moves, and its panel clips what lies outside. The collider and
        // the clip region have the same 400 by 500 as the node.
        auto* list = node->Owner().Add<ZRListView2>();
        list->m_direction = direction;
        list->m_objects_panel_trans = content;
        list->m_box_collider = node->Owner().Add<engine::BoxCollider>();
        list->m_box_collider->size = {400, 500, 0};
        list->m_scroll_panel = content->Owner().Add<engine::UIPanel>();
        list->m_scroll_panel->clipping = engine::UIPanel::Clipping::Soft;
        list->m_scroll_panel->baseClipRegion = {0, 0, 400, 500};
        list->m_scroll_view = content->Owner().Add<engine::UIScrollView>();
        list->m_scroll_view->movement = direction;
        return list;
    }

    Transform* window;
    // A Ref, as a test may end the window and its camera. The plain pointers beside it aren't
    // cleared then and must not be used any more.
    engine::Ref<engine::Camera> window_camera;
    Transform* node;
    Transform* content;
};

}  // namespace game
