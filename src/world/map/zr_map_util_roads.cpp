// The footprints of marching troops, and their way along them.
#include <cmath>

#include "core/scripts/script_mistake.h"
#include "platform/engine/motion.h"
#include "platform/system/clock.h"
#include "ui/widgets/zr_tab_group.h"
#include "world/map/march_move_foot_materials.h"
#include "world/map/zr_map_util.h"

namespace game {
namespace {

using engine::Transform;
using engine::Vector3;

// One strip of footprints.
struct Strip {
    Transform* place;
    // In the space of the parent, as it is set as a local position.
    Vector3 position;
    float angle;   // about the upward axis
    float length;  // in the world
    int speed;
    // 1 for the strip at the source, 0 for the one at the target. The single strip passes 0 as
    // well, and its own material is not given the value.
    int fade_dir;
    bool single;  // the whole road
};

// Drops the fraction, so 2.9 gives 2. Speeds of 1000 and more, either way, give 0, which also
// keeps the cast within the range of an int.
int SpeedCode(float speed) {
    return std::fabs(speed) < 1000 ? static_cast<int>(speed) : 0;
}

void DrawStrip(const Strip& strip, const std::string& sp_name, float speed) {
    if (!strip.place) return;
    // This also moves the strip to the place of its sample, so the position has to be set
    // afterwards.
    ZRMapUtil::SetMapSprite(strip.place, sp_name, {});
    strip.place->SetLocalPosition(strip.position);
    // The 90 degrees about x lay the upright sprite flat on the ground.
    strip.place->SetLocalAngles({90, strip.angle, 0});
    auto* renderer = strip.place->Owner().Get<engine::SpriteRenderer>();
    if (!renderer) return;
    float width = renderer->sprite ? renderer->sprite->rect.width : 0;
    // A strip 50 long with a sprite 200 wide gets 0.25. Without a sprite or a width the scale
    // stays 1, which avoids a division by zero.
    float scale = width > 0 ? strip.length / width : 1;
    engine::Material* ready =
        MarchMoveFootMaterials::GetMoveFootMaterial(strip.single, strip.speed, strip.fade_dir);
    // A tiled strip repeats its sprite over size.x, so its scale has to stay 1 or the length would
    // count twice. The others stretch one sprite to the length.
    bool tiled = strip.single && ready;
    strip.place->SetLocalScale({tiled ? 1 : scale, 1, 1});
    renderer->drawMode =
        tiled ? engine::SpriteRenderer::DrawMode::Tiled : engine::SpriteRenderer::DrawMode::Simple;
    if (tiled) renderer->size.x = strip.length;
    if (ready) {
        renderer->SetMaterial(ready);
    } else if (engine::Material* material = renderer->GetMaterial()) {
        // Without a ready material the strip's own one is set up, with the exact speed and not the
        // whole number from SpeedCode.
        material->Set("_Repeat", scale);
        material->Set("_Speed", speed);
        if (!strip.single) material->Set("_FadeDir", static_cast<float>(strip.fade_dir));
    }
}

// Shows one of the two kinds of road.
Transform* ShowTab(const Transform& road, const char* name) {
    if (auto* tabs = road.Owner().Get<ZRTabGroup>()) tabs->Active(name);
    return road.Find(name);
}

}  // namespace

void ZRMapUtil::SetMoveFootprint(Transform* trans, float source_pos_x, float source_pos_y, float source_pos_z,
                                 float target_pos_x, float target_pos_y, float target_pos_z,
                                 const std::string& sp_name, float rotation_angle, float distance,
                                 float speed, float fade_dis) {
    if (!FindTarget(trans)) return;
    Vector3 source{source_pos_x, source_pos_y, source_pos_z},
        target{target_pos_x, target_pos_y, target_pos_z};
    int code = SpeedCode(speed);
    // With a fade_dis of 10, a road of 15 is one strip around its middle, while a road of 20 or
    // more gets a strip of 10 at each end.
    bool is_short = distance < 2 * fade_dis;
    Transform* tab = ShowTab(*trans, is_short ? "short_tab_status" : "long_tab_status");
    if (!tab) return LogScriptMistake("no road to draw on:" + trans->Name());
    if (is_short) {
        DrawStrip({tab->Find("footprint_sp"), (source + target) / 2, rotation_angle, distance, code, 0, true},
                  sp_name, speed);
        return;
    }
    // The centre of an end strip lies half its length inside the road: 5 / 40 = 0.125 for a
    // fade_dis of 10 and a distance of 40, so it covers 0 to 10. The right strip counts the same
    // part back from the target.
    float part = distance > 0 ? fade_dis * 0.5f / distance : 0;
    DrawStrip(
        {tab->Find("left_sp"), Vector3::Lerp(source, target, part), rotation_angle, fade_dis, code, 1, false},
        sp_name, speed);
    DrawStrip({tab->Find("right_sp"), Vector3::Lerp(target, source, part), rotation_angle, fade_dis, code, 0,
               false},
              sp_name, speed);
}

void ZRMapUtil::SetActionMove(Transform* trans, float source_x, float source_y, float source_z,
                              float target_x, float target_y, float target_z, bool change_pos,
                              float time_left, float cost_time) {
    if (!FindTarget(trans)) return;
    Vector3 target{target_x, target_y, target_z};
    if (change_pos) {
        // With 3 left of 10 the march starts at 0.7 of the way. A cost_time of 0 puts it at the
        // source. Without change_pos it goes on from where the transform stands.
        float done = cost_time > 0 ? 1 - time_left / cost_time : 0;
        trans->SetLocalPosition(Vector3::Lerp({source_x, source_y, source_z}, target, done));
    }
    // A march that is turned back leaves its earlier way.
    auto& marches = s_state->marches;
    // The limit starts at 0, so the first call sets it to 64. If a sweep leaves 40 marches, the
    // next one waits for 144, which keeps sweeps rare as the table grows. It runs before the entry
    // below is made, so that it cannot remove that entry while it is still empty.
    if (marches.size() >= s_state->sweep_marches_at) {
        std::erase_if(marches, [](const auto& march) { return !march.second.IsPlaying(); });
        s_state->sweep_marches_at = 2 * marches.size() + 64;
    }
    engine::Tween& march = marches[trans];
    march.Kill();
    engine::Motion::TakeOver(trans, engine::kLocalPosition.name);
    // On real time: the game server moves the troops also during a pause, and while the game is in the
    // background.
    march = engine::Tween::MoveLocal(trans, target, time_left)
                .SetEase(engine::Ease::Linear)
                .SetClock(engine::Time::RealSinceStart);
}

}  // namespace game
