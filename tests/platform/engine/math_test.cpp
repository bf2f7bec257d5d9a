#include "engine_test.h"

namespace engine {
namespace {

TEST(MathTest, TurnsAreLeftHanded) {
    EXPECT_EQ(Quaternion::Euler(0, 90, 0) * Vector3::Forward(), Vector3::Right());
    EXPECT_EQ(Quaternion::Euler(90, 0, 0) * Vector3::Forward(), -Vector3::Up());
    for (Vector3 angles : {Vector3(10, 20, 30), Vector3(300, 200, 100), Vector3(0, 350, 0)})
        EXPECT_LT((Quaternion::Euler(angles).ToEuler() -
                   Quaternion::Euler(Quaternion::Euler(angles).ToEuler()).ToEuler())
                      .Length(),
                  0.01f);
    EXPECT_EQ(Quaternion::LookRotation(Vector3(1, 0, 0)) * Vector3::Forward(), Vector3::Right());
    EXPECT_EQ(Quaternion::LookRotation({}), Quaternion());
}

TEST_F(EngineTest, PlacesSurviveTheWayThroughTheTree) {
    SceneObject* top = SceneObject::Create("top");
    top->GetTransform().SetLocalPosition({1, 2, 3});
    top->GetTransform().SetAngles({0, 90, 0});
    top->GetTransform().SetLocalScale({2, 2, 2});
    Transform& child = SceneObject::Create("child", &top->GetTransform())->GetTransform();
    child.SetLocalPosition({0, 0, 1});
    EXPECT_LT(Vector3::Distance(child.Position(), {3, 2, 3}), 1e-4f);
    child.SetParent(nullptr, true);
    EXPECT_LT(Vector3::Distance(child.LocalPosition(), {3, 2, 3}), 1e-4f);
    EXPECT_LT(Vector3::Distance(child.LocalScale(), {2, 2, 2}), 1e-4f);
    top->GetTransform().SetLocalScale({2, 0, 2});
    EXPECT_LT(Vector3::Distance(top->GetTransform().PointToLocal(top->GetTransform().PointToWorld({1, 0, 1})),
                                {1, 0, 1}),
              1e-4f);
}

}  // namespace
}  // namespace engine
