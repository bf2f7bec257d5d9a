/*
 * Helpers for test scenes and for editing levels: sample records to begin a level with, cubes that
 * mark a patrol route, buttons that command a battle, and the outline of a camera's view. A click
 * on a test button goes through the shared OnClick, which finds the battle's manager on root, and
 * then to the Click of the kind of button; skills are all released through one common function.
 * The camera helper works in two stages: Update stores two distances, and FindCorners later turns
 * them into four points.
 */
#include "battle/control/editor_aids.h"

#include "battle/control/battle.h"
#include "battle/control/battle_scene_mgr.h"
#include "battle/data/rts_battle_util.h"
#include "battle/skills/ai_skill.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene.h"
#include "platform/system/device.h"
#include "platform/toolkit/ui_button.h"

namespace game {

using engine::SceneObject;
using engine::Vector3;

// The flag is static and belongs to no scene. Nothing here resets it, so it stays set after this
// object is gone until other code writes it.
void RTSSimulator::SwitchedOn() {
    BattleSceneMgr::IsSimulator = true;
}

// Keeps a copy of the route and adds a cube for each of its points, so a point listed twice gets
// two cubes. Children that are already there remain.
void RTSBattleRTSPatrolRoutineEditor::Show(const RTSPatrolRoutine& routine) {
    PatrolRoutine = routine;
    for (int point : routine.points)
        ShowPoint(point);
}

// The cube is created as a child of this object, which is how PointTransList finds it again. The
// scene owns it; the caller gets a pointer only to adjust it.
engine::Transform* RTSBattleRTSPatrolRoutineEditor::ShowPoint(int pos_id) {
    engine::Transform& point = SceneObject::Create("Cube", &GetTransform())->GetTransform();
    point.SetLocalScale(RTSBattleUtil::GetBaseScale());
    point.SetPosition(RTSBattleUtil::GetPosition(pos_id));
    return &point;
}

template <>
RTSBattleBuilding CreateEditorInstance() {
    // Fields that are not set here keep the defaults of the record. The same goes for the other
    // samples.
    RTSBattleBuilding building;
    building.id = 8;
    building.posId = 32016;
    building.direction = EnumRTSBattleDirection::Left;
    building.level = 1;
    building.attack = building.defence = building.hp = 100;
    return building;
}

template <>
RTSBattleTroop CreateEditorInstance() {
    RTSBattleTroop troop;
    troop.level = 1;
    troop.posId = 40012;
    troop.attack = troop.defence = troop.hp = 100;
    return troop;
}

template <>
RTSPatrolRoutine CreateEditorInstance() {
    // The outer braces make the route, the inner ones its list of three points.
    return {{3205, 3206, 3207}};
}

template <>
RTSDispatchArea CreateEditorInstance() {
    RTSDispatchArea area;
    area.id = 1;
    area.posId = 32024;
    return area;
}

template <>
RTSBattleLevel CreateEditorInstance() {
    RTSBattleLevel level;
    level.levelId = level.terrainId = 1;
    // The level holds one sample of each part. The specializations for the parts have to stand
    // above this one, because C++ requires a specialization to be declared before its first use.
    level.battleBuildingList = {CreateEditorInstance<RTSBattleBuilding>()};
    level.battleTroopList = {CreateEditorInstance<RTSBattleTroop>()};
    level.patrolRoutineList = {CreateEditorInstance<RTSPatrolRoutine>()};
    level.dispatchAreaList = {CreateEditorInstance<RTSDispatchArea>()};
    return level;
}

template <>
RTSBattleLevelConfig CreateEditorInstance() {
    // A configuration with a single level in its list.
    return {{CreateEditorInstance<RTSBattleLevel>()}};
}

// Without a button there is nothing to listen to, and Click is never reached.
void BattleTestButton::Started() {
    if (button) button->onClick.Add({this, &BattleTestButton::OnClick});
}

// The manager is looked up at each click and not once at the start, so root may be filled in or
// replaced later. Click gets a reference and can rely on there being a manager, though not on a
// current battle.
void BattleTestButton::OnClick() {
    if (auto* battle = root ? root->Get<BattleSceneMgr>() : nullptr) Click(*battle);
}

// Each release makes a new object to carry the skill. It is moved before InitSkill is called, so
// the skill starts out at the right place; without a place it stays where new objects are created.
void BattleTestButton::Release(BattleSceneMgr& battle, int skill_type, const SceneObject* place) {
    SceneObject* skill = SceneObject::Create();
    if (place) skill->GetTransform().SetPosition(place->GetTransform().Position());
    if (battle.Current()) battle.Current()->skills.InitSkill(*skill, skill_type, -1);
}

// The name of the button's object selects the skill and must match exactly, so "heal" works and
// "Heal" does nothing. The button itself needs no check, as this runs in answer to its own click.
void CmdButton::Click(BattleSceneMgr& battle) {
    constexpr std::pair<const char*, EnumAISkillType> kSkills[] = {{"cannon", EnumAISkillType::Cannon},
                                                                   {"palsy", EnumAISkillType::Palsy},
                                                                   {"heal", EnumAISkillType::Heal},
                                                                   {"shield", EnumAISkillType::Shield}};
    for (const auto& [name, type] : kSkills)
        if (button->Name() == name) Release(battle, static_cast<int>(type), target.Get());
}

void ReTreatButton::Click(BattleSceneMgr& battle) {
    if (battle.Current()) battle.Current()->SetBattleState(EnumBattleState::Retreat);
}

void SignalToGroundButton::Click(BattleSceneMgr& battle) {
    Release(battle, static_cast<int>(EnumAISkillType::Signal), signal.Get());
}

// On a platform with a name of its own only this component is given to Destroy, not the object it
// sits on. The return keeps the rest from running on a component that is about to go.
void CameraViewportEditor::Started() {
    if (engine::Device::Facts()->platform != engine::PlatformKind::Other) {
        engine::Scene::Destroy(this);
        return;
    }
    // A camera chosen in the scene takes precedence; otherwise the one on the same object is used,
    // if there is any.
    if (!theCamera) theCamera = Owner().Get<engine::Camera>();
}

void CameraViewportEditor::Update() {
    if (!theCamera) return;
    const float height = GetTransform().Position().y;
    const float pitch = GetTransform().LocalAngles().x;
    const float half_view = theCamera->fieldOfView / 2;
    // Gives the length of a ray from the camera down to height 0. 90 - pitch is the angle between
    // the view direction and straight down, and the edges of the view lie half the field of view
    // to either side. At height 10 with pitch 60 and a field of view of 60, the lower edge has
    // angle 0 and length 10, the upper one angle 60 and length 20. This needs a pitch greater than
    // half the field of view, or the upper ray never comes down.
    const auto distance = [&](float angle) {
        return height / std::cos((90 - pitch + angle) / engine::kDegrees);
    };
    lowerDistance = distance(-half_view);
    upperDistance = distance(half_view);
}

// Cuts the view at the given depth along its axis. The field of view is vertical, and the width
// follows from the aspect: at depth 10 with 90 degrees and an aspect of 2, the cut is 20 high and
// 40 wide. Without a camera all four corners are default vectors.
CameraViewportEditor::Corners CameraViewportEditor::GetCorners(float distance) const {
    if (!theCamera) return {};
    const engine::Transform& view = theCamera->GetTransform();
    const float half_height = distance * std::tan(theCamera->fieldOfView / 2 / engine::kDegrees);
    const Vector3 up = view.Up() * half_height;
    const Vector3 right = view.Right() * (half_height * theCamera->Aspect());
    const Vector3 middle = view.Position() + view.Forward() * distance;
    return {middle - right + up, middle + right + up, middle - right - up, middle + right - up};
}

CameraViewportEditor::Corners CameraViewportEditor::FindCorners() const {
    const Corners upper = GetCorners(upperDistance);
    const Corners lower = GetCorners(lowerDistance);
    // The lower corners swap places, right before left, so that joining the points in order goes
    // around the area instead of crossing it.
    return {upper[0], upper[1], lower[3], lower[2]};
}

}  // namespace game
