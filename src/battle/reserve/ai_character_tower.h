#pragma once

#include "battle/reserve/ruinable_structure.h"
#include "platform/tween/tween.h"

namespace game {

// A defence that stays where it is: it aims at the nearest troop and fires in bursts.
class AICharacterTower : public RuinableStructure {
  public:
    bool BulletNeedCurve = false;

    EnumAIBuildingType GetTowerType() const { return m_tower_type; }
    void SetTowerType(EnumAIBuildingType type) { m_tower_type = type; }
    static EnumAttackType GetTowerAttackType(EnumAIBuildingType type);

    void Init() override;
    void InitGunMuzzle() override;
    void Update() override;

    void PreAttack();
    void AttackTarget();
    void PostAttack();
    void PreStop() override { PlayAttackIdleAnimation(); }
    void PreForceChangeState() override;
    void PlayAttackAnimation();

    // Each skill that paralyses it does so once. It still aims, but doesn't fire.
    void AddInPalsy();
    void ReduceInPalsy();

    // The third general tower is closed while nothing happens.
    void GeneralTower3Open(float speed) { PlayOpenClose(true, speed); }
    void GeneralTower3Close(float speed) { PlayOpenClose(false, speed); }

  private:
    struct Shot;

    bool IsAgainstPlane() const;
    std::string EffectSuffix() const;
    std::string AttackStateName() const;
    std::vector<Ref<Transform>> Muzzles() const;
    void PlayAttackIdleAnimation();
    void PlayOpenClose(bool open, float speed);

    void LookAround();
    void TowerIdleRotate();
    Vector3 WayFromGunbase(const Transform& target) const;
    engine::Tween RotateGunbase(const Transform& target);
    void RotateGunbase(float angle);
    void LerpRotateGunbase(Vector3 way);
    void RotateGun();
    void StartFiring();

    void Fire(Transform& muzzle, EnumAttackType attack_type, int order);
    void ShowFlash(Transform& muzzle);
    void Launch(const Shot& shot);
    static void UpdateLaserBullet(const Shot& shot);
    void BulletFlyFinish(const Shot& shot);

    int m_in_palsy = 0;
    EnumAIBuildingType m_tower_type{};
    Ref<Transform> m_gun_base;  // none where it can't turn
    Ref<Transform> m_gun;       // none where it can't tilt
    std::vector<Ref<Transform>> m_gun_muzzle_sky;
    bool m_can_attack = false;
    LastingEffect m_palsy_effect;
    int m_tower_rotate_search_range = 0;
    Ref<AICharacterBase> m_tower_rotate_search_target;
    double m_detect_next_time = 0;
    bool m_general_tower3_open = false;
};

}  // namespace game
