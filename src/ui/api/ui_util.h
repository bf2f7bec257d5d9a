#pragma once

#include <string>
#include <string_view>

#include "platform/engine/math.h"
#include "platform/engine/scene_object.h"

namespace game {

class UiUtil {
  public:
    static engine::Color IntToColor(const std::string& c);  // transparent black for what is no colour
    static std::string ColorToString(float r, float g, float b, float a);

    // These reach the first label or slider on the object or below it.
    static void SetLabel(engine::Transform* trans, const std::string& text);
    static std::string GetLabel(engine::Transform* trans);
    static void SetSlider(engine::Transform* root, float val);
    static float GetSlider(engine::Transform* root);

    // The longer side gets the size; the shape stays.
    static void AdjustToMaxSize(engine::Transform* icon_tran, float max_size);
    static void MakePixelPerfect(engine::Transform* icon_tran);
    static void SetObjAdaptTexture(engine::SceneObject* go, float size);

    // The camera draws, and takes events for, that layer alone.
    static void SetUICameraLayer(engine::SceneObject* scroll_view_camera, int layer);
    static void SetParent(engine::Transform* obj, engine::Transform* parent);
};

}  // namespace game
