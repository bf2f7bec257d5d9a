/*
 * Shows hit points and shield on sliders and keeps bars for later use. A bar finds its parts in
 * Created and then takes fractions, where 1 is full; parts that were not found are passed over.
 * The manager hands out a parked bar before it makes one from the prefab. A returned bar is reset
 * before it is parked, so its next user starts with full hit points and no shield.
 */
#include "battle/show/blood_bar.h"

#include "platform/engine/scene.h"
#include "resources/res_mgr.h"

namespace game {

namespace {

constexpr float GreenLine = 0.7f;
constexpr float OrangeLine = 0.2f;

template <class T>
T* PartOf(engine::Transform& bar, const char* name) {
    engine::Transform* part = bar.Find(name);
    return part ? part->Owner().Get<T>() : nullptr;
}

void SetSlider(const engine::Ref<engine::UISlider>& slider, float value) {
    if (slider) slider->SetValue(value);
}

}  // namespace

void BloodBar::Created() {
    m_blood_slider = Owner().Get<engine::UISlider>();
    m_right_to_left_slider = PartOf<engine::UISlider>(GetTransform(), "right_to_left_bar");
    m_shield_slider = PartOf<engine::UISlider>(GetTransform(), "shield_bar");
    m_foreground = PartOf<engine::UISprite>(GetTransform(), "Overlay");
}

void BloodBar::SetValue(float value) {
    SetSlider(m_blood_slider, value);
    SetSlider(m_right_to_left_slider, 1 - value);
    // Only NaN differs from itself. It would fail both comparisons below and turn the bar red, so
    // the colour stays as it was. Otherwise 0.7 is still green, 0.5 yellow and 0.1 red.
    if (!m_foreground || value != value) return;
    const char* color = value >= GreenLine ? "green" : value >= OrangeLine ? "yellow" : "red";
    m_foreground->spriteName = std::string("bg_tib_battle_progress_") + color;
}

void BloodBar::SetShieldValue(float value) {
    SetSlider(m_shield_slider, value);
}

void BloodBar::Reset() {
    SetValue(1);
    SetShieldValue(0);
}

BloodBar* BloodBarMgr::GetBloodBar() {
    if (BloodBar* free = m_unused_blood_bar_list.Take()) return free;
    if (!blood_prefab) return nullptr;
    engine::SceneObject* made = engine::Scene::Instantiate(*blood_prefab, &GetTransform());
    ResMgr::ProcessAssetAltas(made);
    made->SetActive(false);
    // SetScale reaches only bars that exist already, so a new one takes the stored scale here.
    // That is 0 until SetScale has been called.
    made->GetTransform().SetLocalScale(engine::Vector3::One() * m_scale);
    return made->Get<BloodBar>();
}

void BloodBarMgr::FreeBloodBar(BloodBar* blood_bar) {
    if (!blood_bar) return;
    blood_bar->Reset();
    m_unused_blood_bar_list.Park(*blood_bar);
}

void BloodBarMgr::SetScale(float scale) {
    m_scale = scale;
    for (int i = GetTransform().ChildCount() - 1; i > 0; --i)
        GetTransform().GetChild(i)->SetLocalScale(engine::Vector3::One() * scale);
}

void BloodBarMgr::Clear() {
    m_unused_blood_bar_list.Clear(GetTransform());
}

}  // namespace game
