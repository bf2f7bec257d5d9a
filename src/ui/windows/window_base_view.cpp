/*
 * Gives a client window its pooled camera, its depth and its background pictures, and carries out
 * the view's side of the controller's steps. SwitchedOn loads the pictures and fetches a camera
 * through SetCamera; SwitchedOff lets the camera record go. A depth set while the window is closed
 * is stored and used at the next switching on. The tools at the end work on the sliders, sprites
 * and textures below the window.
 */
#include "ui/windows/window_base_view.h"

#include <algorithm>
#include <array>
#include <limits>

#include "core/bus/msg_manager.h"
#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "core/settings/const.h"
#include "platform/drawing/material.h"
#include "platform/engine/assets.h"
#include "platform/engine/scene.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_slider.h"
#include "ui/icons/icon_ctrl.h"
#include "ui/lists/zr_scroll_view.h"
#include "ui/windows/view_base.h"

namespace game {

using engine::Table;
using engine::Transform;
using engine::UISprite;
using engine::UITexture;

engine::Step WindowBaseView::view_open(Table map) {
    // Fetches the camera anew, this time without considering whether the window is active. A
    // missing key counts as false.
    if (map.Has("top") && map.Get<bool>("top")) SetCamera(false);
    co_return;
}

engine::Step WindowBaseView::view_close(Table) {
    co_return;
}

void WindowBaseView::view_gem_btn(const Table&) {
    MsgManager::Broadcast("Iap:action_open", Table());
}

void WindowBaseView::view_refresh_adv_window(const Table& map) {
    Transform* root = Find("adv_info_content_root");
    // Nothing is sent while the content is missing or switched off.
    if (!root || !root->Owner().IsActiveSelf()) return;
    const std::string plugin = map.Get<std::string>("cur_plugin");
    Debuger::Log(plugin);
    // The refresh goes through the plugin's own open action, with a flag in the table that the
    // receiver can read.
    MsgManager::Broadcast(MsgHelper::Action(plugin, "action_open"), Table{{"refresh_adv", false}});
}

Transform* WindowBaseView::Find(std::string_view name) const {
    return Util::GetTrans(&GetTransform(), name);
}

void WindowBaseView::SwitchedOn() {
    SetBackground();
    SetFrameFrontBg();
    GetTransform().SetLocalPosition({});
    SetCamera(true);
    // Calls left from an earlier opening are cancelled first, so that quick closing and opening
    // doesn't leave two sets running.
    CancelCalls("SetGems");
    CallLater("SetGems", 0.01, 1);
}

void WindowBaseView::SwitchedOff() {
    m_camera_obj = nullptr;
    m_total_node = Util::GetChildCount(&GetTransform());
    // Reports large windows outside release builds: 500 nodes pass silently, 501 are logged.
    if (!Const::IS_RELEASE && m_total_node > 500)
        UICameraManeger::HandedIn().operate_log("PREFAB_NODE_STAT:" + Name() +
                                                ", node:" + std::to_string(m_total_node));
}

void WindowBaseView::SetWindowDepth(int depth) {
    m_window_depth = depth;
    SetCamera(true);
}

void WindowBaseView::SetDepthAboveBasic(int places) {
    constexpr int kHighest = std::numeric_limits<int>::max();
    // Lowers the base before adding, so the sum can't pass the highest int, where signed overflow
    // would be undefined. With places at 5, the base is held to the highest int minus 5. places
    // must not be negative, or the subtraction itself would overflow.
    SetWindowDepth(std::min(Const::LAYER_BASIC, kHighest - places) + places);
}

void WindowBaseView::SetCamera(bool consider_active) {
    if (!IsRunning()) return;  // a closed window holds no camera; it gets one when it is switched on
    UICameraManeger& cameras = UICameraManeger::GetInstance();
    // The old record goes back before a new one is asked for, so the window doesn't hold two.
    cameras.ReturnWindowCamera(m_camera_obj, consider_active);
    m_camera_obj = cameras.GetCamera(&GetTransform(), true, m_window_depth);
    Owner().SetLayer(m_camera_obj->m_layer);
    const auto views = Owner().GetAllBelow<ZRScrollView>(true);
    // The scroll cameras start from the pooled camera's depth: at 200 the first two get 202 and
    // 204.
    ViewBase::LiftScrollCameras({views.begin(), views.end()}, m_camera_obj->m_camera_depth);
}

void WindowBaseView::SetBackground() {
    for (Transform* root : Util::GetAllTransContains(&GetTransform(), "window_bg_root")) {
        Transform* background = Util::GetTrans(root, "bg");
        if (!background) continue;
        // Just sprites have their pivot moved; the picture is loaded for other backgrounds as
        // well.
        if (auto* sprite = background->Owner().Get<UISprite>())
            sprite->MovePivot(engine::UIWidget::Pivot::Center);
        IconCtrl::LoadIcon(background, "1001-31", false);
    }
}

void WindowBaseView::SetFrameFrontBg() {
    for (Transform* root : Util::GetAllTransContains(&GetTransform(), "frame_front_bg_root"))
        if (root->Owner().Get<UITexture>()) IconCtrl::LoadIcon(root, "1001-32", false);
}

void WindowBaseView::SetGems() {
    // Called by the timer that SwitchedOn starts, and ends that timer once the window is no longer
    // active.
    if (!Owner().IsActive()) CancelCalls("SetGems");
}

// ---- Tools for designers

void WindowBaseView::AddSlide() {
    constexpr std::array<std::string_view, 4> kForeground{"fg_sp", "Foreground", "foreground",
                                                          "hero_energy_fg"};
    constexpr std::array<std::string_view, 4> kBackground{"bg_sp", "Background", "backround",
                                                          "hero_energy_bg"};
    // Names must match exactly, including upper and lower case. If several textures below a slider
    // match, the last one found is kept.
    for (auto* slider : Owner().GetAllBelow<engine::UISlider>(true)) {
        for (auto* texture : slider->Owner().GetAllBelow<UITexture>(true)) {
            if (std::ranges::count(kForeground, texture->Name()) > 0) slider->foregroundWidget = texture;
            if (std::ranges::count(kBackground, texture->Name()) > 0) slider->backgroundWidget = texture;
        }
    }
}

void WindowBaseView::TransformSPToTex() {
    for (auto* sprite : Owner().GetAllBelow<UISprite>(true)) {
        // A sprite without a picture has nothing to convert and stays as it is.
        if (!sprite->GetSprite()) continue;
        auto* texture = sprite->Owner().Add<UITexture>();
        texture->pivot = sprite->pivot;
        texture->depth = sprite->depth;
        texture->SetSize(sprite->Width(), sprite->Height());
        texture->color = sprite->color;
        // Types beyond Filled aren't copied; the new texture then keeps the type it was created
        // with.
        if (sprite->type <= engine::UIPicture::Type::Filled) texture->type = sprite->type;
        texture->border = sprite->Border();
        // Copied because the sprite is destroyed before the texture is loaded by this name.
        // Anything else needed from the sprite must also be read above that point.
        const std::string name = sprite->spriteName;
        engine::Scene::DestroyNow(sprite);
        texture->mainTexture = LoadTexture(name);
    }
}

engine::Texture* WindowBaseView::LoadTexture(const std::string& sp_name) {
    return engine::Assets::Load<engine::Texture>("test_texture/" + sp_name);
}

void WindowBaseView::SetTexture() {
    for (auto* texture : Owner().GetAllBelow<UITexture>(true)) {
        // A widget without a texture gets an empty name and is skipped below, as is the picture
        // that SetBackground loads.
        const std::string name = texture->mainTexture ? texture->mainTexture->name : std::string();
        if (!name.empty() && name != "1001-31") IconCtrl::LoadIcon(&texture->GetTransform(), name, false);
    }
}

}  // namespace game
