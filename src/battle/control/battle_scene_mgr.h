#pragma once

#include <memory>

#include "core/bus/session.h"
#include "platform/engine/component.h"

namespace engine {
class Camera;
}  // namespace engine

namespace game {

class Battle;
class BloodBarMgr;
class CommandNumMgr;
class RTSBattleSceneManager;

struct BattleBrief;
struct RTSBattleConfig;

// The scene of battles, one after the other. It obeys the commands of the scripts, holds what outlives a
// single battle, and knows which one is on: units, skills and queries speak to that one.
class BattleSceneMgr : public engine::Component {
  public:
    static constexpr int WallLayer = 13;
    static constexpr const char* Commander3DPath = "UI/Scene/RTSBattle/commander3d/";

    static inline engine::Ref<BattleSceneMgr> Instance;
    // On a test scene without the scripts' battle screens.
    static inline SessionVariable<bool> IsSimulator{false};

    BattleSceneMgr();
    ~BattleSceneMgr() override;

    // Set in the scene. The first four belong to the test panel.
    engine::Ref<engine::SceneObject> m_ui_root;
    engine::Ref<engine::Component> m_troop_drop_down;
    engine::Ref<engine::Component> m_skill_drop_down;
    engine::Ref<engine::Component> m_troop_num_input;
    engine::Ref<BloodBarMgr> BloodBarMgr_;
    engine::Ref<CommandNumMgr> CommandNumMgr_;
    std::shared_ptr<RTSBattleConfig> BattleConfig;  // the usual values until the scene is switched on

    // The battle that is on or being prepared, or none.
    Battle* Current() const;
    // The current battle; creates one if there is none. None on a scene that is not in use.
    Battle* Prepare();
    // Sets the current battle up. When it is set up already, the next one begins. None when a script has left
    // it meanwhile.
    Battle* Begin();
    void InitScene(int map_id);
    void Uninit();

    BattleBrief& Brief() const { return *m_brief; }
    engine::SceneObject* EffectRoot() const { return m_effect_root.Get(); }
    engine::SceneObject* BattleBulletRoot() const { return m_battle_bullet_effect.Get(); }
    const engine::Camera* Camera() const;
    void ShowDispatchAreas(bool shown) const;
    void AddCommandPoint(int command, engine::SceneObject& go) const;
    int GetAssignedID() { return m_ai_id++; }
    static int GetCommanderAiID(int pos_index, bool is_attacker);

    void Created() override;
    void Update() override;
    void LateUpdate() override;
    void Destroyed() override;

  private:
    // Leaves the battle and obeys no more: the scene ends, or another one has come.
    void StepDown();
    void TestStart();

    engine::Ref<Battle> m_battle;
    std::unique_ptr<BattleBrief> m_brief;
    int m_ai_id = 100000;  // away from the commanders' numbers, which come from their places
    bool m_is_listening = false;

    engine::Ref<engine::Camera> m_camera;
    engine::Ref<RTSBattleSceneManager> m_scene_mgr;
    engine::Ref<engine::SceneObject> m_effect_root;
    engine::Ref<engine::SceneObject> m_battle_bullet_effect;
};

}  // namespace game
