/*
 * Lowers a wreck with a tween and lets its shadow fade meanwhile. SinkWreck hands the list of
 * parts over to the tween's update step, which looks up the materials anew through MaterialOf, so
 * a part without a renderer or material is passed over. The wreck is held by a Ref until the end,
 * where it is switched off if it still exists.
 */
#include "battle/reserve/wreck.h"

#include "platform/engine/scene_object.h"
#include "platform/tween/tween.h"
#include "ui/api/zrui.h"

namespace game {

engine::Material* MaterialOf(const engine::Ref<engine::Renderer>& part) {
    return part ? part->GetMaterial() : nullptr;
}

engine::Renderer* FindRenderer(engine::SceneObject* model, std::string_view name) {
    engine::Transform* part = model ? ZRUI::FindTrans(&model->GetTransform(), name) : nullptr;
    return part ? part->Owner().Get<engine::Renderer>() : nullptr;
}

void SinkWreck(engine::SceneObject* wreck, engine::Vector3 place,
               std::vector<engine::Ref<engine::Renderer>> parts, float fading) {
    constexpr float kTime = 10;
    constexpr float kDepth = 10;
    constexpr const char* kShadow = "_ShadowAlpha";
    if (!wreck) return;
    engine::Tween::Move(&wreck->GetTransform(), place - engine::Vector3::Up() * kDepth, kTime)
        .OnUpdate([parts = std::move(parts), fading] {
            // The value is read back from the first part at each update and lowered once, so the
            // speed follows the number of updates: 1 with a fading of 0.25 goes to 0.75, then 0.5.
            const engine::Material* first = MaterialOf(parts.front());
            const float alpha = (first ? first->Get<float>(kShadow) : 0) - fading;
            for (const auto& part : parts)
                if (engine::Material* material = MaterialOf(part)) material->Set(kShadow, alpha);
        })
        .OnComplete([model = engine::Ref<engine::SceneObject>(wreck)] {
            if (model) model->SetActive(false);
        });
}

}  // namespace game
