/*
 * Makes a new label for each text and starts two tweeners on it with the same duration, one for
 * its place and one that fades it to 0.
 */
#include "platform/toolkit/hud_text.h"

#include "platform/engine/scene.h"
#include "platform/toolkit/ui_tweener.h"

namespace engine {

UILabel* HudText::Add(const std::string& text, Color color) {
    SceneObject* object = SceneObject::Create("text", &GetTransform());
    object->layer = Owner().layer;
    auto* label = object->Add<UILabel>();
    label->trueTypeFont = trueTypeFont;
    label->effectStyle = effectStyle;
    label->color = color;
    label->SetFontSize(fontSize);
    label->SetOverflow(UILabel::Overflow::ResizeFreely);
    label->SetText(text);
    BeginTweener<UITweenPosition>(*object, duration, Vector3(0, height));
    // The end of the fade destroys the object, so the label that Add returns must not be used
    // after that.
    BeginTweener<UITweenAlpha>(*object, duration, 0.0f)->onFinished.Set([object = Ref<SceneObject>(object)] {
        Scene::Destroy(object.Get());
    });
    return label;
}

}  // namespace engine
