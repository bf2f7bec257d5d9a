#pragma once

#include <string>

#include "platform/engine/camera.h"
#include "platform/engine/math.h"
#include "platform/engine/scene_object.h"

// What the battle tells the scripts. The keys and texts are known to them.
namespace game::BattleUtil {

inline const engine::Vector3 CameraShakeDefaultStrength{15, 5, 0};

void NotifyAddCommandPoint(int points, engine::Vector3 screen_pos, float fly_time);
void NotifyAliveTroopNum(int troop_id, int alive_num);
void NotifyConfirmTroop(int troop_id);
void NotifyConfirmSkill(int skill_id);
void NotifyConfirmDungeonRpgEnter(int floor_id, const std::string& battle_key);
void NotifyClickSendTroopArea();
void NotifyClickSendSkillArea();
void NotifyOnlyMainBuildingAlive();
void ShakeCamera(engine::Vector3 strength, int vibrato, float duration);
// Shown where the structure's hit-point bar would be; nothing without such a place.
void NotifyOpenInvestigatePopView(engine::Transform* target, int id, int level, int hp,
                                  const engine::Camera& camera, float attack);
void NotifyCloseInvestigatePopView();

// When a kind of attackers has its first target. No script asks for that yet.
inline void NotifyPlayFirstSelectTargetEffect(const engine::SceneObject*) {}

// The names from below the top object down to this one, joined with "/".
std::string FullPath(const engine::SceneObject& object);

}  // namespace game::BattleUtil
