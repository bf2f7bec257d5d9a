#pragma once

#include "battle/show/parked_list.h"

#include "platform/engine/component.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_slider.h"

namespace game {

// A unit's hit points: coloured by how many are left, with a shield on top.
class BloodBar : public engine::Component {
  public:
    void SetValue(float value);
    void SetShieldValue(float value);
    void Reset();

    void Created() override;

  private:
    engine::Ref<engine::UISlider> m_blood_slider;
    engine::Ref<engine::UISlider> m_right_to_left_slider;
    engine::Ref<engine::UISlider> m_shield_slider;
    engine::Ref<engine::UISprite> m_foreground;
};

// All bars lie below its object. The first child there is not one of them.
class BloodBarMgr : public engine::Component {
  public:
    engine::Ref<engine::SceneObject> blood_prefab;

    // Switched off: the caller places it first.
    BloodBar* GetBloodBar();
    void FreeBloodBar(BloodBar* blood_bar);
    void SetScale(float scale);
    void Clear();

  private:
    ParkedList<BloodBar> m_unused_blood_bar_list;
    float m_scale = 0;
};

}  // namespace game
