#pragma once

#include <vector>

#include "platform/engine/camera.h"
#include "platform/engine/transform.h"

namespace game {

// Places marching troops and their markers.
class WorldMarchRoadUtil {
  public:
    using Transform = engine::Transform;
    using Vector3 = engine::Vector3;

    // Moves a soldier towards its place in the formation; true when it stands there. The further
    // a soldier is behind, the faster it moves.
    static bool UpdateSoldierPos(Vector3 layout_pos, Transform* center_trans, Transform* soldier_trans,
                                 bool IsMoving, float speed, float delta_time);
    static engine::Quaternion LookRotationBetween(Vector3 pos1, Vector3 pos2) {
        return engine::Quaternion::LookRotation(pos1 - pos2);
    }
    static engine::Quaternion LookRotation(Vector3 pos) { return engine::Quaternion::LookRotation(pos); }
    // An avatar beside a battle, on the side away from the target, and the line that ties it to the battle.
    static void UpdateBattleAvatarPosition(engine::Camera* scene_camera, Vector3 center_pos,
                                           Vector3 target_pos, Transform* avatar_trans, Transform* line_trans,
                                           float view_line_length);
    static void UpdateItem2ScreenPos(const std::vector<Transform*>& trans_list, engine::Camera* scene_camera,
                                     Transform* root);
};

}  // namespace game
