/*
 * Lays out marches on the map: footprints along a road, the moving march, its soldiers and the
 * battle avatars. SetMoveFootprint shows the short or the long form of a road and hands one or two
 * strips to DrawStrip, which uses a ready material where GetMoveFootMaterial has one and otherwise
 * sets the values on the strip's own renderer. The remaining functions stand alone and compute a
 * place from their arguments.
 */
#include "world/map/march_roads.h"

#include <cmath>

#include "platform/tween/tween.h"
#include "world/map/zr_map_util.h"

namespace game {
namespace {

using engine::Transform;
using engine::Vector3;

// One strip of footprints.
struct Strip {
    Transform* place;
    Vector3 position;
    float angle;   // about the upward axis
    float length;  // in the world
    int speed;
    int fade_dir;
    bool single;  // the whole road
};

int SpeedCode(float speed) {
    // The fraction is cut off, so -1.5 counts as -1. Huge values and NaN become 0, since
    // converting them to int could be undefined; 0 matches no ready material.
    return std::fabs(speed) < 1000 ? static_cast<int>(speed) : 0;
}

void DrawStrip(const Strip& strip, const std::string& sp_name, float speed) {
    if (!strip.place) return;
    // The sprite is set first because its width decides the scale below.
    ZRMapUtil::SetMapSprite(strip.place, sp_name, {});
    strip.place->SetLocalPosition(strip.position);
    // The 90 degrees lay the upright sprite flat on the ground before the road's direction is
    // applied.
    strip.place->SetLocalAngles({90, strip.angle, 0});
    auto* renderer = strip.place->Owner().Get<engine::SpriteRenderer>();
    if (!renderer) return;
    float width = renderer->sprite ? renderer->sprite->rect.width : 0;
    // How many sprite widths fit into the strip: a length of 12 and a width of 4 give 3. Without a
    // usable sprite the scale stays 1.
    float scale = width > 0 ? strip.length / width : 1;
    engine::Material* ready =
        MarchMoveFootMaterials::GetMoveFootMaterial(strip.single, strip.speed, strip.fade_dir);
    // A ready material is shared and cannot hold the repeat count of one road. A whole road
    // therefore repeats by tiling to its length at scale 1, while other strips are stretched.
    bool tiled = strip.single && ready;
    strip.place->SetLocalScale({tiled ? 1 : scale, 1, 1});
    renderer->drawMode =
        tiled ? engine::SpriteRenderer::DrawMode::Tiled : engine::SpriteRenderer::DrawMode::Simple;
    if (tiled) renderer->size.x = strip.length;
    // Nothing is written to a ready material, as that would change the other roads drawn with it.
    if (ready) {
        renderer->SetMaterial(ready);
    } else if (engine::Material* material = renderer->GetMaterial()) {
        material->Set("_Repeat", scale);
        material->Set("_Speed", speed);
        if (!strip.single) material->Set("_FadeDir", static_cast<float>(strip.fade_dir));
    }
}

// Shows one of the two kinds of road.
Transform* ShowTab(const Transform& road, const char* shown) {
    Transform* result = nullptr;
    for (const char* name : {"short_tab_status", "long_tab_status"}) {
        Transform* tab = road.Find(name);
        // The other form is switched off as well, since the road may have shown it before. If the
        // wanted child is missing, the result stays null and the caller draws nothing.
        if (tab) tab->Owner().SetActive(tab->Name() == shown);
        if (tab && tab->Name() == shown) result = tab;
    }
    return result;
}

}  // namespace

engine::Material* MarchMoveFootMaterials::GetMoveFootMaterial(bool single, int speed, int fade_dir) {
    // Null tells DrawStrip to set repeat, speed and fade on the renderer's material instead. The
    // direction matters only for the ends of a long road.
    if (!Instance || (speed != -1 && speed != -3) || (!single && fade_dir != 0 && fade_dir != 1))
        return nullptr;
    // Pairs of speeds, -1 before -3: 0 and 1 for single strips, 2 and 3 for direction 0, 4 and 5
    // for direction 1. A list that is too short yields null.
    size_t index = (single ? 0 : 2 + 2 * static_cast<size_t>(fade_dir)) + (speed == -3);
    return index < Instance->Materials.size() ? Instance->Materials[index].Get() : nullptr;
}

void ZRMapUtil::SetMoveFootprint(Transform* trans, float source_pos_x, float source_pos_y, float source_pos_z,
                                 float target_pos_x, float target_pos_y, float target_pos_z,
                                 const std::string& sp_name, float rotation_angle, float distance,
                                 float speed, float fade_dis) {
    if (!trans) return;
    Vector3 source{source_pos_x, source_pos_y, source_pos_z},
        target{target_pos_x, target_pos_y, target_pos_z};
    int code = SpeedCode(speed);
    // Below twice the fade distance the two end strips would overlap, so one strip covers the
    // road. With a fade distance of 3, a distance of 5 is short and 6 is long. The distance is not
    // measured here and must fit the two points.
    bool is_short = distance < 2 * fade_dis;
    Transform* tab = ShowTab(*trans, is_short ? "short_tab_status" : "long_tab_status");
    if (!tab) return;
    if (is_short) {
        DrawStrip({tab->Find("footprint_sp"), (source + target) / 2, rotation_angle, distance, code, 0, true},
                  sp_name, speed);
        return;
    }
    // Puts the middle of an end strip half a fade distance from its end. For a fade distance of 4
    // on a road of 20 the part is 0.1, which is 2 from the source. The test avoids dividing by
    // zero when both distances are 0.
    float part = distance > 0 ? fade_dis * 0.5f / distance : 0;
    DrawStrip(
        {tab->Find("left_sp"), Vector3::Lerp(source, target, part), rotation_angle, fade_dis, code, 1, false},
        sp_name, speed);
    // Swapping the two points measures the same part from the target.
    DrawStrip({tab->Find("right_sp"), Vector3::Lerp(target, source, part), rotation_angle, fade_dis, code, 0,
               false},
              sp_name, speed);
}

void ZRMapUtil::SetActionMove(Transform* trans, float source_x, float source_y, float source_z,
                              float target_x, float target_y, float target_z, bool change_pos,
                              float time_left, float cost_time) {
    if (!trans) return;
    Vector3 target{target_x, target_y, target_z};
    if (change_pos) {
        // With 3 of 10 seconds left, the march starts at 0.7 of the way. A cost of zero puts it at
        // the target at once.
        float done = cost_time > 0 ? 1 - time_left / cost_time : 1;
        trans->SetLocalPosition(Vector3::Lerp({source_x, source_y, source_z}, target, done));
    }
    // Even speed matches the fraction above, so a later call with less time left finds the march
    // where it already is. Without change_pos the move starts from the present place.
    engine::Tween::MoveLocal(trans, target, time_left).SetEase(engine::Ease::Linear);
}

bool WorldMarchRoadUtil::UpdateSoldierPos(Vector3 layout_pos, Transform* center_trans,
                                          Transform* soldier_trans, bool IsMoving, float speed,
                                          float delta_time) {
    if (!center_trans || !soldier_trans) return true;
    // The place in the formation turns with the centre.
    Vector3 target = center_trans->Rotation() * layout_pos + center_trans->Position();
    Vector3 place = soldier_trans->Position();
    // True means there is nothing left to do. Height is ignored here, and while the march moves
    // the answer stays false even for a soldier in place.
    if (!IsMoving && std::fabs(place.x - target.x) < 0.001f && std::fabs(place.z - target.z) < 0.001f)
        return true;
    double behind = (target - place).SquaredLength();
    // The limits are squared distances: from 0.1 behind, a soldier goes five times as fast, and
    // from about 0.003 on 1.8 times, so stragglers catch up and then ease into place.
    float hurry = behind >= 0.01 ? 5 : behind > 0.00001 ? 1.8f : 1;
    soldier_trans->SetPosition(Vector3::MoveTowards(place, target, speed * hurry * delta_time));
    return false;
}

void WorldMarchRoadUtil::UpdateBattleAvatarPosition(engine::Camera* scene_camera, Vector3 center_pos,
                                                    Vector3 target_pos, Transform* avatar_trans,
                                                    Transform* line_trans, float view_line_length) {
    if (!scene_camera || !avatar_trans || !line_trans) return;
    // Pointing from the target to the centre puts the avatar on the side away from the target.
    // Depth is dropped below, so only the direction on the screen counts.
    Vector3 way = scene_camera->WorldToScreen(center_pos) - scene_camera->WorldToScreen(target_pos);
    Vector3 offset = Vector3{way.x, way.y, 0}.Normalized() * view_line_length;
    // The avatar moves first, because the middle of the line is taken from its new world position.
    avatar_trans->SetLocalPosition(offset);
    line_trans->SetPosition((avatar_trans->Position() + center_pos) / 2);
    float angle = Vector3::Angle(Vector3::Right(), offset);
    // The angle between two vectors has no sign and ends at 180, so directions below the axis are
    // mirrored: straight down gives 90, then 270. The added half turn makes the line point from
    // the avatar back to the centre.
    if (offset.y < 0) angle = 360 - angle;
    line_trans->SetLocalAngles({0, 0, angle + 180});
}

void WorldMarchRoadUtil::UpdateItem2ScreenPos(const std::vector<Transform*>& trans_list,
                                              engine::Camera* scene_camera, Transform* root) {
    if (!scene_camera || !root) return;
    // Projected once, as the whole list goes to the same point.
    Vector3 place = scene_camera->WorldToScreen(root->Position());
    for (Transform* trans : trans_list)
        if (trans) trans->SetPosition(place);
}

}  // namespace game
