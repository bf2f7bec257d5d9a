#pragma once

#include <array>
#include <vector>

#include "battle/data/rts_battle_level.h"
#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {
class Camera;
class UIButton;
}  // namespace engine

namespace game {

class BattleSceneMgr;

// A test scene carries one: the battle then works without the scripts' screens.
class RTSSimulator : public engine::Component {
  public:
    void SwitchedOn() override;
};

// Tie what stands in the scene to what the level file says of it.
class RTSBattleBuildingEditor : public engine::Component {
  public:
    RTSBattleBuilding BattleBuilding;
};
class RTSBattleTroopEditor : public engine::Component {
  public:
    RTSBattleTroop BattleTroop;
};
class RTSBattleDispatchAreaEditor : public engine::Component {
  public:
    RTSDispatchArea DispatchArea;
};
class RTSBattlExtraItemEditor : public engine::Component {
  public:
    RTSExtraItem ExtraItem;
};

// Shows a patrol route: one child for each point.
class RTSBattleRTSPatrolRoutineEditor : public engine::Component {
  public:
    RTSPatrolRoutine PatrolRoutine;

    void Show(const RTSPatrolRoutine& routine);
    engine::Transform* ShowPoint(int pos_id);
    std::vector<engine::Transform*> PointTransList() const { return GetTransform().Children(); }
};

// A new level as the editor begins with it, or a part of one.
template <class Record>
Record CreateEditorInstance();

// A button on a test scene that commands the battle beside it.
class BattleTestButton : public engine::Component {
  public:
    engine::Ref<engine::SceneObject> root;  // of the battle
    engine::Ref<engine::UIButton> button;

    void Started() override;

  protected:
    virtual void Click(BattleSceneMgr& battle) = 0;
    static void Release(BattleSceneMgr& battle, int skill_type, const engine::SceneObject* place);

  private:
    void OnClick();
};

// Releases the skill that the button is named after.
class CmdButton : public BattleTestButton {
  public:
    engine::Ref<engine::SceneObject> target;

  protected:
    void Click(BattleSceneMgr& battle) override;
};

class ReTreatButton : public BattleTestButton {
  protected:
    void Click(BattleSceneMgr& battle) override;
};

class SignalToGroundButton : public BattleTestButton {
  public:
    engine::Ref<engine::SceneObject> signal;

  protected:
    void Click(BattleSceneMgr& battle) override;
};

// Works out which part of the ground a camera sees. Not on phones: there it removes itself.
class CameraViewportEditor : public engine::Component {
  public:
    using Corners = std::array<engine::Vector3, 4>;  // upper left, upper right, lower left, lower right

    engine::Ref<engine::Camera> theCamera;
    float upperDistance = 8.5f;
    float lowerDistance = 12;

    Corners GetCorners(float distance) const;
    // The corners of the area, once around.
    Corners FindCorners() const;

    void Started() override;
    void Update() override;
};

}  // namespace game
