#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace game {

class AICharacterBase;
class Battle;
class Grid;

enum class EnumAISkillType : int32_t {
    Cannon = 0,
    Palsy = 1,
    Heal = 2,
    Shield = 3,
    Missle = 4,
    Signal = 5,
    TauntEnemy = 6,
    SoliderAddAtkSpeed = 7,
    TankAddAtkSpeed = 8,
    PlaneAddAtkSpeed = 9,
};

// How strong a released skill is. Times in seconds, distances in cells.
struct SkillValues {
    Grid* grid_location = nullptr;  // where it was released; none off the field
    int range = 0;
    float duration = 0;
    float rate = 0;  // between repeated effects; 0: none
    int value = 0;
    float scale = 1;                  // of its effect
    int associate_skill_value = 0;    // of the side effect
    float associate_skill_rate = 0;   // between side effects; 0: none
    std::vector<float> coefficients;  // of damage, by kind of target
};

// A running skill, on an object of its own at the place of its release. It acts at once, then periodically,
// and destroys its object when its time is over. It ends with its battle, wherever its object is.
class AISkillBase : public engine::Component {
  public:
    // None for a type that doesn't exist.
    static AISkillBase* Add(engine::SceneObject& go, EnumAISkillType type);
    // The others are released at once when their button is pressed.
    static bool IsSkillReleaseNeedClickGround(EnumAISkillType type);

    virtual void Init(Battle& battle, EnumAISkillType type, SkillValues values);
    virtual void Begin();
    void EndSkill();

    const Grid* GetLocation() const { return m_grid_location.get(); }
    int GetRange() const { return m_values.range; }
    EnumAISkillType GetSkillType() const { return m_type; }
    bool InSkillScope(const AICharacterBase& ai) const;

    void Destroyed() override;

  protected:
    virtual void StartEffect();
    virtual void TakeEffect() {}
    virtual void OnEndSkill();
    virtual void UnInit();

    // Initialised, not ended, and its battle still on. Check it again after every message to the scripts.
    bool IsAtWork() const;
    // Does something later, once or repeatedly, as long as it is at work.
    template <class Skill>
    void ActLater(const char* name, double delay, void (Skill::*act)(), double period = 0) {
        const auto work = [this, act] {
            if (IsAtWork())
                (static_cast<Skill*>(this)->*act)();
            else
                CancelCalls();
        };
        CallLater(name, delay, work, period);
    }

    // Nearer than the range; a unit exactly at the range is outside.
    bool IsWithin(const AICharacterBase& ai) const;
    engine::Vector3 Center() const;
    void ShowOwnEffect();

    engine::Ref<Battle> m_battle;
    std::shared_ptr<Grid> m_grid_location;
    EnumAISkillType m_type{};
    SkillValues m_values;
    std::string m_effect_name;
    engine::Ref<engine::SceneObject> m_effect;
};

}  // namespace game
