// Pictures, icons and the room that screens have.
#include <algorithm>

#include "platform/drawing/highlighter.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/last_asked.h"
#include "platform/engine/scene.h"
#include "platform/system/bounded.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_root.h"
#include "platform/tween/tween.h"
#include "resources/asset_places.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/icons/icon_util.h"
#include "ui/icons/zr_icon.h"

namespace game {
namespace {

using engine::Transform;
using engine::UIPicture;
using engine::UIRoot;
using engine::UISprite;
using engine::UITexture;
using engine::UIWidget;
using engine::Vector2;
using Path = ZRUI::Path;

constexpr int kKeep = -1;  // instead of a size

void SetIcon(ZRIcon& icon, const std::string& icon_name) {
    // An empty name means no icon, so it clears the picture instead of asking for an icon without
    // a name.
    if (icon_name.empty())
        icon.CleanIcon();
    else
        icon.SetIconName(icon_name, false, false);
}

// The sprite is tried first, so on an object that has both, the icon stays unchanged. An empty
// name gets no special treatment here, unlike in SetIcon.
void SetImg(Transform& target, const std::string& img) {
    const engine::SceneObject& object = target.Owner();
    if (auto* sprite = object.Get<UISprite>())
        sprite->spriteName = img;
    else if (auto* icon = object.Get<ZRIcon>())
        icon->SetIconName(img, false, false);
    else
        ZRUI::ReportError("component is null");
}

void SetImgUIRootSize(UIWidget& widget, int width, int height) {
    const auto* root = widget.Owner().GetAbove<UIRoot>();
    // Without a root there is nothing to measure against, and the widget keeps its size with no
    // report.
    if (!root) return;
    // The numbers are differences from the root's size, not sizes: at a root width of 750, 0 gives
    // the full 750 and -50 gives 700. A difference of exactly -1 can't be asked for, as it means
    // keep.
    if (width != kKeep) widget.SetWidth(engine::BoundedSum(width, root->manualWidth));
    // Height is measured against the active height, not the manual one, in line with what
    // GetUIRootSize returns.
    if (height != kKeep) widget.SetHeight(engine::BoundedSum(height, root->ActiveHeight()));
}

// Runs at once or, while the widget waits for its icon, when the icon has arrived.
void ResizeWhenShown(UIPicture& picture, const ZRIcon::WidgetHandler& resize) {
    // With an icon the resize is left to its callback. Without one it runs now, but only if there
    // is a texture to measure; otherwise nothing happens and nothing is reported.
    if (auto* icon = picture.Owner().Get<ZRIcon>())
        icon->SetLoadedCallback(resize);
    else if (picture.GetTexture())
        resize(&picture);
}

void SetImgLimitSize(UIPicture& picture, int width, int height) {
    // The limits are captured by value, because the handler may run long after this call has
    // returned.
    ResizeWhenShown(picture, [width, height](UIWidget* widget) {
        // The handler gets a plain widget, so it must find the picture and its texture again. If
        // either is missing, the size stays.
        const auto* shown = dynamic_cast<UIPicture*>(widget);
        if (const auto* texture = shown ? shown->GetTexture() : nullptr)
            IconUtil::Fit(*widget, *texture, width, height);
    });
}

void ShowFillAnimation(Transform* trans, const Path& path, float startValue, float endValue, float time) {
    auto* texture = FindOnTarget<UITexture>(trans, path, "ShowTextureFillAmountAnimation trans null", "");
    if (!texture) return;
    // Set before the tween is made, since the tween is given only the end value and reads its
    // start through the getter below.
    texture->fillAmount = startValue;
    texture->invertFill = true;
    // The setter also switches the type to Filled on each step, because the fill amount has no
    // visible effect on other types. The texture therefore stays filled after the tween.
    constexpr engine::Member<UITexture, float> kFilled{"fillAmount",
                                                       [](UITexture& shown) { return shown.fillAmount; },
                                                       [](UITexture& shown, float amount) {
                                                           shown.type = UIPicture::Type::Filled;
                                                           shown.fillAmount = amount;
                                                       }};
    // On game time, unlike other tweens of widgets: it shades a skill in battle until the skill is ready
    // again.
    engine::Tween::To(texture, kFilled, endValue, time);
}

// The sprite may arrive after this call has returned, so the handler takes nothing for granted: a
// wrong type, a failed load or a target without an image leaves the present picture in place.
void SetCanvasImage(Transform& target, const std::string& atlas_bundle_path, const std::string& image_name) {
    ResMgr::LoadObject(
        atlas_bundle_path,
        [kept = engine::Ref<Transform>(&target),
         ticket = engine::LastAsked::For(&target.Owner(), kPicture)](engine::Object* object) {
            // The Ref covers a target destroyed during the load. The ticket covers a newer request
            // for the same object: if A is asked for, then B, and A arrives last, A is dropped and
            // B stays.
            auto* image = kept && ticket ? kept->Owner().Get<engine::CanvasImage>() : nullptr;
            auto* sprite = dynamic_cast<engine::Sprite*>(object);
            if (image && sprite) image->sprite = sprite;
        },
        image_name);
}

void SetUIRootSize(int width, int height) {
    // Looked up by name on each call, so no pointer to the root is kept between screens. Without a
    // root the call does nothing.
    const auto* object = engine::Scene::Find("UI_root");
    auto* root = object ? object->Get<UIRoot>() : nullptr;
    if (!root) return;
    // Only stores the two values; UpdateUIRootScale is the separate call that asks a root to
    // rescale.
    root->manualWidth = width;
    root->manualHeight = height;
}

void SetDungeonLockStatus(Transform* obj, bool is_lock) {
    if (!obj) return;
    // Found once for all renderers. If there is no shader of that name, the materials keep the one
    // they have.
    engine::Shader* shader = engine::Shader::Find(is_lock ? "Eff/MainTex-Gray" : "Diffuse");
    for (auto* renderer : obj->Owner().GetAllBelow<engine::MeshRenderer>()) {
        engine::Material* material = renderer->GetMaterial();
        if (!material) continue;
        if (shader) material->shader = shader;
        // Set after the shader, so that it goes to the grey one. Unlocking leaves this value alone
        // and relies on the change of shader.
        if (is_lock) material->Set("_IsGray", 1);
    }
}

void SetDungeonSelected(Transform* obj, int status) {
    enum DungeonSelectStatus { None, ConstantOn, Flash };
    // The select colour is 206 and 35 of 255 in green and blue, an amber. The end colour has alpha
    // 0, so a flash fades out completely between its peaks.
    constexpr engine::Color kSelectColor{1, 0.80784315f, 0.13725491f, 1}, kEndColor{1, 1, 1, 0};
    auto* light = obj ? obj->Owner().Get<engine::Highlighter>() : nullptr;
    if (!light) return;
    // Status 2 flashes and 1 lights steadily; 0 and any unknown number switch the light off.
    if (status == Flash)
        light->Flash(kSelectColor, kEndColor, 0.5f);
    else if (status == ConstantOn)
        light->Constant(kSelectColor);
    else
        light->Off();
}

}  // namespace

void DescribePictureCalls(engine::Class<ZRUI>& c) {
    c.Static("SetSprite",
             OnComponent<UISprite, "SetSprite trans null">(
                 [](UISprite& sprite, const std::string& name) { sprite.spriteName = name; }),
             NoPath())
        .Static("SetIcon",
                OnComponent<ZRIcon, "SetIcon trans null">(
                    [](ZRIcon& icon, const std::string& name) { SetIcon(icon, name); }),
                NoPath())
        .Static("SetImg", OnTarget<"Img trans null">([](Transform& target, const std::string& img) {
                    SetImg(target, img);
                }),
                NoPath())
        .Static("SetImgSize",
                OnComponent<UIPicture, "SetImgSize trans null">([](UIPicture& widget, int width, int height) {
                    // An explicit size wins over fitting an icon that is still loading.
                    if (auto* icon = widget.Owner().Get<ZRIcon>()) icon->SetLoadedCallback({});
                    // SetSize needs both sides, so a kept one is filled in with the present value:
                    // -1 and 80 on a widget 120 wide gives 120 by 80.
                    widget.SetSize(width == kKeep ? widget.Width() : width,
                                   height == kKeep ? widget.Height() : height);
                }),
                NoPath())
        .Static("SetSpriteRendererSize",
                OnComponent<engine::SpriteRenderer, "SetSpriteRendererSize trans null">(
                    [](engine::SpriteRenderer& renderer, int width, int height) {
                        // The sides are separate fields here, so a kept one is simply not written.
                        if (width != kKeep) renderer.size.x = static_cast<float>(width);
                        if (height != kKeep) renderer.size.y = static_cast<float>(height);
                    }),
                NoPath())
        .Static(
            "SetImgUIRootSize",
            OnComponent<UIPicture, "SetImgUIRootSize trans null">(
                [](UIPicture& widget, int width, int height) { SetImgUIRootSize(widget, width, height); }),
            NoPath())
        .Static("GetUIRootSize", OnTarget<"GetUIRootSize trans null">([](Transform& target) {
                    const auto* root = target.Owner().GetAbove<UIRoot>();
                    // Without a root the result is 0 by 0, so a caller should test it before
                    // dividing by it.
                    return root ? Vector2{static_cast<float>(root->manualWidth),
                                          static_cast<float>(root->ActiveHeight())}
                                : Vector2();
                }),
                NoPath())
        .Static("SetImgLimitSize",
                OnComponent<UIPicture, "SetImgLimitSize trans null">(
                    [](UIPicture& widget, int width, int height) { SetImgLimitSize(widget, width, height); }),
                NoPath())
        .Static("SetImgPixelPerfect",
                OnComponent<UIPicture, "SetImgPixelPerfect trans null">([](UIPicture& widget) {
                    // Waits for a loading icon just as SetImgLimitSize does. Both use the icon's
                    // loaded callback, which SetImgSize empties, so the order of these calls on
                    // one icon matters.
                    ResizeWhenShown(widget, [](UIWidget* shown) { shown->MakePixelPerfect(); });
                }),
                NoPath())
        .Static("SetTextureTypeFilled",
                OnComponent<UITexture, "SetTextureTypeFilled trans null">(
                    [](UITexture& texture) { texture.type = UIPicture::Type::Filled; }))
        .Static("SetTextureFillDirRadial360",
                OnComponent<UITexture, "SetTextureFillDirRadial360 trans null">(
                    [](UITexture& texture) { texture.fillDirection = UIPicture::FillDirection::Radial360; }))
        .Static("SetTextureFillDirVertical",
                OnComponent<UITexture, "SetTextureVertical trans null">(
                    [](UITexture& texture) { texture.fillDirection = UIPicture::FillDirection::Vertical; }))
        .Static("SetTextureFillAmount",
                OnComponent<UITexture, "SetTextureFillAmount trans null">(
                    [](UITexture& texture, float amount) { texture.fillAmount = engine::Clamp01(amount); }))
        .Static("SetTextureInvertFill",
                OnComponent<UITexture, "SetTextureInvertFill trans null">(
                    [](UITexture& texture, bool invert) { texture.invertFill = invert; }))
        .Static("ShowTextureFillAmountAnimation", ShowFillAnimation)
        .Static("SetCanvasImage",
                OnTarget<"">([](Transform& target, const std::string& atlas, const std::string& image) {
                    SetCanvasImage(target, atlas, image);
                }),
                NoPath())
        .Static("SetRectTransformSize",
                OnComponent<engine::CanvasRectangle, "">(
                    [](engine::CanvasRectangle& rectangle, float width, float height) {
                        rectangle.sizeDelta = {width, height};
                    }),
                NoPath())
        .Static("SetUIRootSize", SetUIRootSize)
        .Static("ResetUIRootSize", [] { SetUIRootSize(750, 1334); })
        .Static("UpdateUIRootScale",
                OnComponent<UIRoot, "UpdataUIRootScale trans null", "UIRoot component null">(
                    [](UIRoot& root) { root.UpdateScale(); }))
        .Static("SetDungeonLockStatus", SetDungeonLockStatus)
        .Static("SetDungeonSelected", SetDungeonSelected);
}

}  // namespace game
