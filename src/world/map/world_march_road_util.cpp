/*
 * Works out where marching soldiers, battle avatars and screen markers belong, and moves their
 * transforms there. No state is kept between calls: a soldier advances one step a call, so its
 * caller repeats the call until it returns true, while avatars and markers are set outright.
 */
#include "world/map/world_march_road_util.h"

#include <cmath>

namespace game {

bool WorldMarchRoadUtil::UpdateSoldierPos(Vector3 layout_pos, Transform* center_trans,
                                          Transform* soldier_trans, bool IsMoving, float speed,
                                          float delta_time) {
    if (!center_trans || !soldier_trans) return true;
    Vector3 target = center_trans->Rotation() * layout_pos + center_trans->Position();
    Vector3 place = soldier_trans->Position();
    // Height is left out of this test. A step that reaches the target still returns false, and the
    // next call reports the arrival.
    if (!IsMoving && std::fabs(place.x - target.x) < 0.001f && std::fabs(place.z - target.z) < 0.001f)
        return true;
    double behind = (target - place).SquaredLength();
    // The limits are squared distances, so 0.01 stands for 0.1 of a unit. At speed 2, a soldier
    // 0.5 behind has 0.25 here and moves at 10.
    float hurry = behind >= 0.01 ? 5 : behind > 0.00001 ? 1.8f : 1;
    soldier_trans->SetPosition(Vector3::MoveTowards(place, target, speed * hurry * delta_time));
    return false;
}

void WorldMarchRoadUtil::UpdateBattleAvatarPosition(engine::Camera* scene_camera, Vector3 center_pos,
                                                    Vector3 target_pos, Transform* avatar_trans,
                                                    Transform* line_trans, float view_line_length) {
    if (!scene_camera || !avatar_trans || !line_trans) return;
    Vector3 way = scene_camera->WorldToScreen(center_pos) - scene_camera->WorldToScreen(target_pos);
    Vector3 offset = Vector3{way.x, way.y, 0}.Normalized() * view_line_length;
    avatar_trans->SetLocalPosition(offset);
    // The avatar has to be placed first, because its new world position sets the middle of the
    // line.
    line_trans->SetPosition((avatar_trans->Position() + center_pos) / 2);
    float angle = Vector3::Angle(Vector3::Right(), offset);
    // The angle to the right-hand axis is the same above and below it, so an offset straight down
    // measures 90 and becomes 270 here.
    if (offset.y < 0) angle = 360 - angle;
    line_trans->SetLocalAngles({0, 0, angle + 180});
}

void WorldMarchRoadUtil::UpdateItem2ScreenPos(const std::vector<Transform*>& trans_list,
                                              engine::Camera* scene_camera, Transform* root) {
    if (!scene_camera || !root) return;
    // The screen point is used as a world position, which suits markers whose world space is that
    // of the screen.
    Vector3 place = scene_camera->WorldToScreen(root->Position());
    for (Transform* trans : trans_list)
        if (trans) trans->SetPosition(place);
}

}  // namespace game
