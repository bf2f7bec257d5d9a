#pragma once

#include <string>
#include <vector>

#include "devtools/development_only.h"
#include "platform/drawing/renderer.h"
#include "platform/drawing/text_mesh.h"
#include "platform/engine/animator.h"
#include "platform/engine/transform.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/canvas_button.h"
#include "ui/widgets/zr_sprite_animation.h"

namespace game {

// Lets artists look through the animations of all units below its object, each under its name.
class AnimationPreview : public DevelopmentOnly<engine::Component> {
  public:
    bool isChangeTex = false;  // the other texture of the blue ones
    bool isname = true;        // whether the names are seen

    void Started() override;
    void Update() override;

    // A unit without the clip stands idle.
    void SwitchAnim(const std::string& clip);
    void Switch3DAnim(const std::string& state);

  private:
    void LabelModels();
    void LabelChildren();
    void ChangeTextures();
    void LogNames();
    void ShowNames();

    std::vector<engine::Ref<ZRSpriteAnimation>> list;
    std::vector<engine::Ref<engine::Animator>> list3D;
    std::vector<engine::Ref<engine::SkinnedMeshRenderer>> listMat;
    std::vector<engine::Ref<engine::TextMesh>> listText;
    bool _isChangeTex = false;
    bool _isname = true;
};

// Shows the effects of a folder of built-in assets, one at a time.
class EffectPlayHandle : public DevelopmentOnly<engine::Component> {
  public:
    engine::Ref<engine::CanvasText> skill_name;
    engine::Ref<engine::CanvasButton> next_btn, pre_btn;
    std::string SkillPath = "Skill";

    void Started() override;
    void PlayNextEffect() { Show(index + 1); }
    void PlayPreEffect() { Show(index - 1); }

  private:
    void Show(int number);  // past either end it begins at the other

    int index = 0;
    std::vector<engine::Ref<engine::SceneObject>> objs;
    engine::Ref<engine::SceneObject> CurSkill;
};

void DescribePreviews();

}  // namespace game
