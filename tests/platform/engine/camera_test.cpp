/*
 * Checks how cameras map world points to screen pixels and back, which camera is responsible for a
 * layer, and what rays hit. The screen is set to 800 by 400, so the expected pixels can be worked
 * out by hand. Screen positions carry the distance ahead of the camera as z, which lets
 * ScreenToWorld undo WorldToScreen. Colliders are moved between casts without a frame passing, so
 * a cast has to use their present places.
 */
#include "platform/engine/camera.h"

#include "engine_test.h"
#include "platform/engine/physics.h"
#include "platform/engine/screen.h"
#include "platform/system/device.h"

namespace engine {
namespace {

class CameraTest : public EngineTest {
  protected:
    CameraTest() {
        Device::Load("");
        Screen::SetResolution(800, 400, true);
    }
    ~CameraTest() override { Device::Load(""); }
    Camera* Make(Vector3 position, float depth = 0) {
        auto* camera = SceneObject::Create("camera")->Add<Camera>();
        camera->GetTransform().SetLocalPosition(position);
        camera->depth = depth;
        return camera;
    }
};

// Allows a distance of 0.001 between the points, for rounding.
void ExpectNear(Vector3 a, Vector3 b) {
    EXPECT_LT((a - b).Length(), 1e-3f)
        << a.x << " " << a.y << " " << a.z << " is not " << b.x << " " << b.y << " " << b.z;
}

TEST_F(CameraTest, ProjectsBothWays) {
    Camera* camera = Make({10, 0, 0});
    // Second case: the point is 10 right of and 5 above the camera. At distance 10 the view
    // reaches 20 to the side and 10 up, so it lies half way to both edges: 400 + 200 and 200 +
    // 100. At distance 20 the offsets halve; without perspective the distance changes nothing, not
    // even behind the camera.
    struct {
        bool orthographic;
        Rectangle viewport;
        Vector3 world, screen;
    } cases[] = {
        // The view is 2 by 1 and, at distance 10 with 90 degrees, 20 high.
        {false, {0, 0, 1, 1}, {10, 0, 10}, {400, 200, 10}},
        {false, {0, 0, 1, 1}, {20, 5, 10}, {600, 300, 10}},
        {false, {0, 0, 1, 1}, {20, 5, 20}, {500, 250, 20}},
        {true, {0, 0, 1, 1}, {20, 5, 20}, {800, 400, 20}},
        {true, {0, 0, 1, 1}, {10, -2.5f, -3}, {400, 100, -3}},
        {true, {0.5f, 0, 0.5f, 1}, {15, 5, 1}, {800, 400, 1}},  // half the screen: square
        {false, {0.5f, 0, 0.5f, 0.5f}, {20, 0, 10}, {700, 100, 10}},
    };
    camera->fieldOfView = 90;
    for (const auto& item : cases) {
        camera->orthographic = item.orthographic;
        camera->viewport = item.viewport;
        ExpectNear(camera->WorldToScreen(item.world), item.screen);
        ExpectNear(camera->ScreenToWorld(item.screen), item.world);
        // The ray is compared just for points that aren't nearer than the near plane.
        if (item.world.z < camera->nearClip) continue;
        Ray ray = camera->ScreenRay(item.screen);
        // The cross product of two parallel directions is zero, so the point lies on the ray's
        // line.
        ExpectNear(Vector3::Cross((item.world - ray.origin).Normalized(), ray.direction), {});
    }
    camera->GetTransform().SetAngles({0, 90, 0});
    camera->viewport = {0, 0, 1, 1};
    // Turned by 90 degrees the camera looks along x, and its right side is towards negative z. The
    // point is thus 10 ahead and 10 to the right.
    ExpectNear(camera->WorldToScreen({20, 0, -10}), {600, 200, 10});
    auto* picture = Scene::Make<Texture>();
    picture->width = picture->height = 100;
    // The picture's size replaces the screen's. The view is now square, 10 to each side at this
    // distance, so the point moves to the right edge.
    camera->targetTexture = picture;
    ExpectNear(camera->WorldToScreen({20, 0, -10}), {100, 50, 10});
}

TEST_F(CameraTest, ListsThoseSwitchedOnByDepth) {
    Camera* high = Make({}, 5);
    Camera* low = Make({}, -1);
    Camera* middle = Make({}, 2);
    high->cullingMask = 1 << 3;
    low->cullingMask = 1 << 4;
    middle->cullingMask = 1 << 3;
    EXPECT_EQ(Camera::All(), (std::vector{low, middle, high}));
    EXPECT_EQ(Camera::ForLayer(3), middle);
    // Layers wrap around at 32, so 35 means 3. Of the two cameras that show it, the one with the
    // lower depth is chosen.
    EXPECT_EQ(Camera::ForLayer(35), middle);
    middle->SetEnabled(false);
    EXPECT_EQ(Camera::ForLayer(3), high);
    Scene::DestroyNow(&high->Owner());
    // The middle camera is still switched off and the low one doesn't show this layer, so nobody
    // is left.
    EXPECT_EQ(Camera::ForLayer(3), nullptr);
    EXPECT_EQ(Camera::All(), std::vector{low});
}

TEST_F(CameraTest, RaysMeetShapesWhereTheyAreNow) {
    auto make = [](const char* name, float z) {
        SceneObject* object = SceneObject::Create(name);
        object->GetTransform().SetLocalPosition({0, 0, z});
        return object;
    };
    SceneObject* far = make("far", 30);
    far->Add<BoxCollider>()->size = {4, 4, 0};
    SceneObject* near = make("near", 10);
    near->Add<CapsuleCollider>()->radius = 2;
    SceneObject* ground = make("ground", 20);
    auto* mesh = ground->Add<MeshCollider>();
    mesh->vertices = {{-9, -9, 0}, {-9, 9, 0}, {9, 9, 0}, {9, -9, 0}};
    // The two triangles share the diagonal through the middle. The ray straight ahead meets
    // exactly that edge and must still report the ground once.
    mesh->triangles = {0, 1, 2, 0, 2, 3};
    ground->layer = 5;

    auto names = [](const Ray& ray, int layers = -1) {
        std::string all;
        for (const RayHit& hit : Physics::RayCastAll(ray, 100, layers))
            all += hit.GetTransform()->Name() + std::to_string(std::lround(hit.distance)) + " ";
        return all;
    };
    Ray ahead{{0, 0, 0}, {0, 0, 2}};
    // The direction has length 2, yet distances are in world units. The capsule's radius of 2
    // brings its front from 10 to 8.
    EXPECT_EQ(names(ahead), "near8 ground20 far30 ");
    EXPECT_EQ(names(ahead, 1 << 5), "ground20 ");
    EXPECT_EQ(names({{0, 0, 50}, {0, 0, -1}}), "far20 near38 ");  // the ground from behind
    EXPECT_EQ(names({{5, -5, 0}, {0, 0, 1}}), "ground20 ");
    ExpectNear(Physics::RayCast(ahead).normal, {0, 0, -1});
    EXPECT_FALSE(Physics::RayCast(ahead, 5).collider);
    EXPECT_FALSE(Physics::RayCast({{}, {}}).collider);

    near->GetTransform().SetLocalX(50);
    // A collider scaled to nothing can't be hit. The box is flat anyway, so losing just its depth
    // leaves it hittable.
    far->GetTransform().SetLocalScale({});
    EXPECT_EQ(names(ahead), "ground20 ");
    far->GetTransform().SetLocalScale({1, 1, 0});
    EXPECT_EQ(names(ahead), "ground20 far30 ");
    far->SetActive(false);
    EXPECT_EQ(names(ahead), "ground20 ");
}

}  // namespace
}  // namespace engine
