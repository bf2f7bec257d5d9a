/*
 * Helpers that convert colours to and from text, and that change labels, sliders, picture sizes,
 * camera layers and parents of window objects. They find the component on or below the given
 * object and mostly do nothing when it is missing, but a missing slider is logged as an error.
 */
#include "ui/api/ui_util.h"

#include <algorithm>
#include <cstdio>

#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "platform/engine/camera.h"
#include "platform/script/script_state.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_slider.h"

namespace game {

using engine::SceneObject;
using engine::Transform;

// Text that can't be parsed gives a warning and a fully transparent black, so the caller gets a
// usable colour but may show nothing.
engine::Color UiUtil::IntToColor(const std::string& c) {
    engine::Color color;
    if (engine::ParseColor(c.c_str(), color)) return color;
    engine::ScriptState::Warn("\"" + c + "\" is no colour, as \"#FF8000\" and \"red\" are");
    return {0, 0, 0, 0};
}

std::string UiUtil::ColorToString(float r, float g, float b, float) {
    // Clamping comes first because converting a negative float to unsigned is undefined. The cast
    // cuts off the fraction, so 0.5 becomes 127, and (1, 0.5, 0) gives "[FF7F00]". Alpha is
    // ignored.
    auto byte = [](float part) { return static_cast<unsigned>(std::clamp(part, 0.0f, 1.0f) * 255); };
    char text[16];
    std::snprintf(text, sizeof text, "[%02X%02X%02X]", byte(r), byte(g), byte(b));
    return text;
}

void UiUtil::SetLabel(Transform* trans, const std::string& text) {
    if (!trans) return;
    if (auto* label = Util::GetOneWidget<engine::UILabel>(trans)) label->SetText(text);
}

std::string UiUtil::GetLabel(Transform* trans) {
    auto* label = trans ? Util::GetOneWidget<engine::UILabel>(trans) : nullptr;
    return label ? label->Text() : std::string();
}

void UiUtil::SetSlider(Transform* root, float val) {
    if (!root) return;
    if (auto* slider = Util::GetOneWidget<engine::UIProgressBar>(root))
        slider->SetValue(val);
    else
        Debuger::LogError("[SetSliderValue]: slider not exist.");
}

float UiUtil::GetSlider(Transform* root) {
    if (!root) return 0;
    if (auto* slider = Util::GetOneWidget<engine::UIProgressBar>(root)) return slider->Value();
    Debuger::LogError("[GetSliderValue]: slider not exist.");
    return 0;
}

// Scales the picture so that its longer side is max_size and the proportions stay: with 64, a
// 256x128 texture gives 64x32. Smaller textures are enlarged, so 32x16 gives 64x32 as well.
void UiUtil::AdjustToMaxSize(Transform* icon_tran, float max_size) {
    auto* picture = icon_tran ? icon_tran->Owner().Get<engine::UIPicture>() : nullptr;
    engine::Texture* texture = picture ? picture->GetTexture() : nullptr;
    const int longer = texture ? std::max(texture->width, texture->height) : 0;
    // Covers a missing picture or texture, and keeps the division below from dividing by zero.
    if (longer <= 0) return;
    const float scale = max_size / static_cast<float>(longer);
    picture->SetSize(static_cast<int>(scale * static_cast<float>(texture->width)),
                     static_cast<int>(scale * static_cast<float>(texture->height)));
}

void UiUtil::MakePixelPerfect(Transform* icon_tran) {
    auto* picture = icon_tran ? icon_tran->Owner().Get<engine::UIPicture>() : nullptr;
    if (engine::Texture* texture = picture ? picture->GetTexture() : nullptr)
        picture->SetSize(texture->width, texture->height);
}

// Here size is a factor and not a length in pixels: 0.5 shows a 200x100 texture at 100x50. Unlike
// the two methods above, this also searches below the object.
void UiUtil::SetObjAdaptTexture(SceneObject* go, float size) {
    auto* widget = go ? go->GetBelow<engine::UITexture>(true) : nullptr;
    if (engine::Texture* texture = widget ? widget->GetTexture() : nullptr)
        widget->SetSize(static_cast<int>(static_cast<float>(texture->width) * size),
                        static_cast<int>(static_cast<float>(texture->height) * size));
}

// The object must not be null. Camera and event mask get the same single bit, so what is drawn and
// what receives input stay on one layer.
void UiUtil::SetUICameraLayer(SceneObject* scroll_view_camera, int layer) {
    scroll_view_camera->SetLayer(layer);
    // Layer 5 gives 32. The & 31 keeps the shift within the width of the type, and the unsigned 1
    // allows layer 31.
    const int mask = static_cast<int>(1u << (layer & 31));
    if (auto* camera = scroll_view_camera->Get<engine::Camera>()) camera->cullingMask = mask;
    if (auto* events = scroll_view_camera->Get<engine::UICamera>()) events->eventReceiverMask = mask;
}

void UiUtil::SetParent(Transform* obj, Transform* parent) {
    if (!obj || !parent) return;
    obj->SetParent(parent);
    // Must follow the move, since local values are relative to the new parent.
    obj->ResetLocal();
}

}  // namespace game
