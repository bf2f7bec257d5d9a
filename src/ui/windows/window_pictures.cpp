/*
 * Tools that rework the pictures of a window in place: they walk the widgets below it, link bars
 * to their pictures and turn sprites into textures. AddSlide only looks at texture widgets, so
 * pictures that are still sprites have to go through TransformSPToTex first.
 */
#include <algorithm>
#include <array>

#include "platform/drawing/material.h"
#include "platform/engine/assets.h"
#include "platform/engine/scene.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_slider.h"
#include "resources/resource_manager.h"
#include "ui/windows/window_views.h"

// What people who make windows use; the game itself doesn't.
namespace game {

using engine::UISprite;
using engine::UITexture;

void WindowBaseView::AddSlide() {
    constexpr std::array<std::string_view, 4> kForeground{"fg_sp", "Foreground", "foreground",
                                                          "hero_energy_fg"};
    constexpr std::array<std::string_view, 4> kBackground{"bg_sp", "Background", "backround",
                                                          "hero_energy_bg"};
    for (auto* slider : Owner().GetAllBelow<engine::UISlider>(true)) {
        for (auto* texture : slider->Owner().GetAllBelow<UITexture>(true)) {
            // Names must match exactly, including case. When several textures below a bar match,
            // the last one found is kept.
            if (std::ranges::count(kForeground, texture->Name()) > 0) slider->foregroundWidget = texture;
            if (std::ranges::count(kBackground, texture->Name()) > 0) slider->backgroundWidget = texture;
        }
    }
}

void WindowBaseView::TransformSPToTex() {
    for (auto* sprite : Owner().GetAllBelow<UISprite>(true)) {
        // A sprite without a picture is left as it is.
        if (!sprite->GetSprite()) continue;
        auto* texture = sprite->Owner().Add<UITexture>();
        texture->pivot = sprite->pivot;
        texture->depth = sprite->depth;
        texture->SetSize(sprite->Width(), sprite->Height());
        texture->color = sprite->color;
        // Types beyond Filled aren't carried over; the texture then keeps its default type.
        if (sprite->type <= engine::UIPicture::Type::Filled) texture->type = sprite->type;
        texture->border = sprite->Border();
        // Copied because the sprite is destroyed before its name is used for loading.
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
        const std::string name = texture->mainTexture ? texture->mainTexture->name : std::string();
        // Textures without a picture or a name are skipped, as is this one name; the others are
        // loaded again by name through the resource manager's hook.
        if (!name.empty() && name != "1001-31")
            ResourceManager::HandedIn().load_icon(&texture->GetTransform(), name, false);
    }
}

}  // namespace game
