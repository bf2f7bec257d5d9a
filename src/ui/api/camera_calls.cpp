// Cameras, and what lies at the same place on the screen for two of them.
#include "ui/api/camera_calls.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "platform/engine/class_builder.h"
#include "platform/engine/motion.h"
#include "platform/engine/physics.h"
#include "platform/toolkit/ui_widget.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/input/scene_camera.h"
#include "ui/lists/zr_viewport.h"

namespace game {
namespace {

using engine::Bounds;
using engine::Camera;
using engine::RayHit;
using engine::Transform;
using engine::Vector2;
using engine::Vector3;
using Path = ZRUI::Path;

// ---- The same place for two cameras

Vector3 Transfer(Vector3 world, const Camera& from, const Camera& to) {
    // The whole screen point, z included, goes from one camera to the other. Callers that need a
    // fixed depth have to overwrite z afterwards, as FollowTarget does.
    return to.ScreenToWorld(from.WorldToScreen(world));
}

// The kinds are tried in the order given, and once one is found the later ones are not looked up.
// With box before capsule, a box collider further down wins over a capsule nearer the root.
// Without a collider the result is an empty box at the world's origin.
template <class... Kinds>
Bounds FirstColliderBounds(const Transform& root) {
    const engine::Collider* found = nullptr;
    ((found = found ? found : root.Owner().GetBelow<Kinds>()), ...);
    return found ? found->WorldBounds() : Bounds{{}, {}};
}

// The screen points of the lowest and the highest corner of what an object covers.
Bounds ScreenBounds(const Camera& camera, const Transform& shown) {
    const bool is_widget = shown.Owner().GetBelow<engine::UIWidget>() != nullptr;
    const Bounds box =
        is_widget
            ? engine::UIWidget::AbsoluteBounds(shown)
            : FirstColliderBounds<engine::BoxCollider, engine::CapsuleCollider, engine::MeshCollider>(shown);
    // Only two opposite corners are projected here, so low can end up above high on an axis.
    // SetEqualScreenView allows for that by taking the absolute difference.
    if (is_widget || camera.orthographic)
        return {camera.WorldToScreen(box.low), camera.WorldToScreen(box.high)};
    // In perspective, the nearer corners spread further apart than the far ones, so two corners
    // would not give the outline. The box therefore starts around the projected centre, one unit
    // wide, and grows by the corners.
    const Vector3 center = camera.WorldToScreen(box.Center());
    const Vector3 half = Vector3::One() * 0.5f;
    Bounds screen{center - half, center + half};
    // The three bits of the number choose low or high for x, y and z. Corner 5, binary 101, is
    // high x, low y and high z.
    for (int corner = 0; corner < 8; ++corner)
        screen.Add(
            camera.WorldToScreen({corner & 1 ? box.high.x : box.low.x, corner & 2 ? box.high.y : box.low.y,
                                  corner & 4 ? box.high.z : box.low.z}));
    return screen;
}

// Moves src_trans to where its camera shows the same place as dest_camera shows dest_trans, and
// returns the covered box in the local space of the parent of src_trans.
Bounds SetEqualScreenView(const Camera& dest_camera, const Transform& dest_trans, const Camera& src_camera,
                          Transform& src_trans, Vector2 src_center) {
    const Bounds screen = ScreenBounds(dest_camera, dest_trans);
    // Has to be read before the first use of local, which overwrites the local z.
    const float depth = src_trans.LocalPosition().z;
    // Converts by moving src_trans itself to the point and reading back its local position. The
    // object is left there, so the final position must be set after the last conversion.
    const auto local = [&](Vector3 screen_point) {
        src_trans.SetPosition(src_camera.ScreenToWorld(screen_point));
        return src_trans.LocalPosition();
    };
    const Vector3 low = local(screen.low);
    const Vector3 high = local(screen.high);
    // With local x of 40 and -60, the centre is -10 and the half width 50, so the box runs from
    // -60 to 40 whichever corner came first.
    const Vector3 center{(low.x + high.x) / 2, (low.y + high.y) / 2, depth};
    const Vector3 half = Vector3{std::fabs(high.x - low.x), std::fabs(high.y - low.y), depth} * 0.5f;
    // The extra offset moves the object only; the returned box stays centred on what was measured.
    src_trans.SetLocalPosition(center + src_center);
    return {center - half, center + half};
}

// Matches the object's position alone, not its extent, and keeps the depth that the transfer
// yields. The world position is returned as read back after the move.
Vector3 SetEqualScreenPosition(const Camera& dest_camera, const Transform& dest_trans,
                               const Camera& src_camera, Transform& src_trans) {
    src_trans.SetPosition(Transfer(dest_trans.Position(), dest_camera, src_camera));
    return src_trans.Position();
}

// ---- Cameras of screens

Camera* GetTargetCamera(Transform* trans, const Path& path) {
    // A missing target is reported, whereas a target with no fitting parent gives null without a
    // report.
    if (const Transform* target = ZRUI::GetTrans(trans, path)) return GetTransCamera(*target);
    ZRUI::ReportError("GetTransCamera trans null");
    return nullptr;
}

void SetViewport(Transform* source_root, const Path& source_path, Transform* top_left,
                 Transform* bottom_right, Transform* trans, const Path& path) {
    auto* viewport = FindOnTarget<ZRViewport>(trans, path, "", "");
    if (!viewport) return;
    // Without a source object the viewport keeps its earlier camera, but a source object that has
    // no Camera clears it. The two corners are overwritten in either case.
    if (const Transform* source = ZRUI::GetTrans(source_root, source_path))
        viewport->sourceCamera = source->Owner().Get<Camera>();
    viewport->topLeft = top_left;
    viewport->bottomRight = bottom_right;
}

// A mask of 20, binary 10100, gives layer 2. An empty mask gives 0 as well, because countr_zero
// would return 32, which is no layer; callers can't tell it from layer 0.
int LowestLayer(const Camera& camera) {
    const auto mask = static_cast<unsigned>(camera.cullingMask);
    return mask ? std::countr_zero(mask) : 0;
}

// ---- Widgets that follow things of the scene

void FollowTarget(Transform& ui_trans, const Transform& target_trans, float z, const Camera& ui_camera,
                  const Camera& scene_camera) {
    // Only x and y of the transfer are used. The caller's z keeps the widget at its depth, however
    // far the target is from the scene camera.
    const Vector3 place = Transfer(target_trans.Position(), scene_camera, ui_camera);
    ui_trans.SetPosition({place.x, place.y, z});
}

// The offsets are added on the screen, before the conversion to the UI camera's world, so they
// keep their size there however far away root is.
void UpdateObjectsScreenPos(const std::vector<Transform*>& trans_list, const std::vector<Vector3>& offsets,
                            const Transform& root, const Camera& scene_camera, const Camera& ui_camera,
                            Transform& ui_follow_root, Transform* panel_follow_root) {
    const Vector3 screen = scene_camera.WorldToScreen(root.Position());
    for (size_t i = 0; i < trans_list.size(); ++i) {
        // The check runs object by object. With three objects and two offsets, the first two are
        // moved, then the third throws and the follow roots stay where they were. Surplus offsets
        // are ignored.
        if (!trans_list[i] || i >= offsets.size())
            throw engine::ArgumentError("UpdateObjectsScreenPos: no object or offset " + std::to_string(i));
        const Vector3 place = ui_camera.ScreenToWorld(screen + offsets[i]);
        trans_list[i]->SetPosition({place.x, place.y, 0});
    }
    // The follow roots take the plain world position of root, without the way through the two
    // cameras.
    ui_follow_root.SetPosition(root.Position());
    if (panel_follow_root) panel_follow_root->SetPosition(root.Position());
}

// The mark stands beside the centre, away from the target, with a line from one to the other.
void UpdateBattleAvatarPosition(const Transform& center_trans, Vector3 target_pos, Transform& avatar_trans,
                                Transform& line_trans, const Camera& scene_camera, const Camera& ui_camera) {
    constexpr float kDistance = 0.1f;
    constexpr int kLineHeight = 4;
    constexpr float kLongestLine = 100000;
    const Vector3 center = center_trans.Position();
    // With the centre at 0 and the target at x = 5, the mark goes to x = -0.1, on the far side
    // from the target. The distance is in units of the scene, before the transfer to the UI.
    const Vector3 beside = center + (center - target_pos).Normalized() * kDistance;
    const Vector3 avatar = Transfer(beside, scene_camera, ui_camera);
    // The line is placed by its middle, halfway between the mark and the centre as the UI camera
    // sees them.
    const Vector3 middle = (avatar + Transfer(center, scene_camera, ui_camera)) * 0.5f;
    avatar_trans.SetPosition({avatar.x, avatar.y, 0});
    line_trans.SetPosition({middle.x, middle.y, 0});

    // The local position serves as direction and as half the length, which holds as long as the
    // line's parent stands where the centre appears.
    const Vector3 way = line_trans.LocalPosition();
    const float angle = Vector3::Angle(Vector3::Right(), way);
    // The angle from the right is the same for up and down, so a downward way is mirrored: 90
    // straight up stays 90, straight down becomes 270.
    line_trans.SetAngles({0, 0, way.y < 0 ? 360 - angle : angle});
    // The limit is applied before the cast, so that the length fits an int.
    if (auto* line = line_trans.Owner().Get<engine::UIWidget>())
        line->SetSize(static_cast<int>(std::min(2 * way.Length(), kLongestLine)), kLineHeight);
}

// ---- Rays

Vector3 GetRayCastPoint(const Camera& cam, Vector2 screen_point) {
    // A miss is not told apart from a hit here; the caller gets the point of the hit record either
    // way.
    return engine::Physics::RayCast(cam.ScreenRay(screen_point)).point;
}

// The result is in the space of the camera's parent, the same one that the camera's own local
// position is given in, so the two can be compared directly.
Vector3 GetRayCastLocalPoint(const Camera& cam, Vector2 screen_point) {
    const Transform* parent = cam.GetTransform().Parent();
    if (!parent) throw engine::ArgumentError("GetRayCastLocalPoint: the camera has no parent");
    return parent->PointToLocal(GetRayCastPoint(cam, screen_point));
}

// Where the camera has to be for the ground to stay under the finger.
Vector3 UpdateSceneCameraPosition(Transform& camera_trans) {
    const auto* camera = camera_trans.Owner().Get<Camera>();
    const auto* input = camera_trans.Owner().Get<SceneCamera>();
    if (!camera || !input) throw engine::ArgumentError("UpdateSceneCameraPosition: no scene camera");
    // Both rays start from the camera as it stands now, so the difference of the hits is the way
    // of the finger over the ground. Dragging from ground x = 3 to x = 5 gives -2: the camera
    // moves against the finger.
    const RayHit before = engine::Physics::RayCast(camera->ScreenRay(input->lastTouchPosition));
    const RayHit now = engine::Physics::RayCast(camera->ScreenRay(input->curTouchPosition));
    // No movement when either ray misses the ground.
    const Vector3 way = before.collider && now.collider ? before.point - now.point : Vector3();
    // From degrees to radians, for the trigonometry below.
    const Vector3 angles = camera_trans.LocalAngles() / engine::kDegrees;
    const float slope = std::tan(angles.x);
    // The camera keeps its height, so a height difference between the hits becomes a way along the
    // view instead. At a pitch of 45 degrees, a difference of 2 gives 2 ahead; a yaw of 90 degrees
    // puts that wholly on x. A level view has slope 0 and must not divide.
    const float ahead = slope != 0 ? way.y / slope : 0;
    // From the camera's position without a running shake.
    return engine::Uncovered(camera_trans, engine::kLocalPosition) +
           Vector3{way.x + ahead * std::sin(angles.y), 0, way.z + ahead * std::cos(angles.y)};
}

}  // namespace

// Climbs from the parent, so the object's own name is not tested, and the first fitting name
// decides. An item in a "_list_view" inside a "_uiwindow" gets the camera of the list.
Camera* GetTransCamera(const Transform& target) {
    // A missing child throws, but a child without a Camera yields null.
    const auto camera_of = [](const Transform& holder, const char* child) {
        const Transform* found = holder.Find(child);
        if (!found) throw engine::ArgumentError(holder.Name() + " has no " + child);
        return found->Owner().Get<Camera>();
    };
    for (const Transform* at = target.Parent(); at; at = at->Parent()) {
        const std::string& name = at->Name();
        // A name ending in "sub_scene" also ends in "_scene" when it is "left_sub_scene"; it is
        // passed over so that the climb goes on to what encloses it.
        if (name.ends_with("_uiwindow") || (name.ends_with("_scene") && !name.ends_with("sub_scene")))
            return camera_of(*at, "UICamera");
        if (name.ends_with("_scroll_view") || name.ends_with("_list_view"))
            return camera_of(*at, "view_camera");
    }
    return nullptr;
}

void DescribeCameraCalls(engine::Class<ZRUI>& c) {
    c.Static("SetEqualScreenView", SetEqualScreenView)
        .Static("SetEqualScreenPosition", SetEqualScreenPosition)
        .Static("GetTransCamera", GetTargetCamera, NoPath())
        .Static("SetCameraDepth", OnComponent<Camera, "">([](Camera& camera, int depth) {
                    camera.depth = static_cast<float>(depth);
                }),
                NoPath())
        .Static("SetZRViewPortRect", SetViewport, NoPath())
        .Static("UpdateViewPort",
                OnComponent<ZRViewport, "trans null", "ZRViewport component null">(
                    [](ZRViewport& viewport) { viewport.UpdateCam(); }),
                NoPath())
        .Static("GetCameraLayer",
                OnComponent<Camera, "GetTrans trans null", "GetCameraLayer camera null">(
                    [](Camera& camera) { return LowestLayer(camera); }),
                NoPath());

    // The two forms differ in the third argument, a number or an object. The object's z is read
    // once per call.
    c.Static("UIFollowTarget", FollowTarget)
        .Static("UIFollowTarget",
                [](Transform& ui_trans, const Transform& target_trans, const Transform& z_trans,
                   const Camera& ui_camera, const Camera& scene_camera) {
                    FollowTarget(ui_trans, target_trans, z_trans.Position().z, ui_camera, scene_camera);
                })
        .Static("UpdateObjectsScreenPos", UpdateObjectsScreenPos)
        .Static("UpdateBattleAvatarPosition", UpdateBattleAvatarPosition)
        .Static("UpdateSceneCameraPosition", UpdateSceneCameraPosition);

    c.Static("GetRayCastPoint", GetRayCastPoint)
        .Static("GetRayCastLocalPoint", GetRayCastLocalPoint)
        .Static("GetRaycastHitList",
                [](const Camera& cam, Vector3 screen_point) {
                    return engine::Physics::RayCastAll(cam.ScreenRay(screen_point));
                })
        .Static("GetRayCastHitListVector", [](Vector3 origin, Vector3 direction) {
            // Takes a ray in world space and returns a single hit, unlike the list above.
            return engine::Physics::RayCast({origin, direction});
        });
}

}  // namespace game
