/*
 * Checks which way rotations turn and how points travel between parents and children. The first
 * test needs only the math types, the others build objects in a scene. The last one compares
 * positions read from the tree with positions worked out afresh from local values, over many
 * random changes.
 */
#include "engine_test.h"
#include "platform/system/random.h"

namespace engine {
namespace {

TEST(MathTest, TurnsAreLeftHanded) {
    EXPECT_EQ(Quaternion::Euler(0, 90, 0) * Vector3::Forward(), Vector3::Right());
    EXPECT_EQ(Quaternion::Euler(90, 0, 0) * Vector3::Forward(), -Vector3::Up());
    // The angles after one trip are compared with those after a second, not with the input, since
    // several triples can name the same turn.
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
    // The child's (0, 0, 1) is doubled to (0, 0, 2), turned to (2, 0, 0) and moved by (1, 2, 3).
    EXPECT_LT(Vector3::Distance(child.Position(), {3, 2, 3}), 1e-4f);
    // Below a parent without extent, places still find each other.
    Transform& beside = SceneObject::Create("beside", &top->GetTransform())->GetTransform();
    beside.SetLocalPosition({3, 4, 5});
    top->GetTransform().SetLocalScale({});
    // In the parent the point is (1, 0, 1), and less (3, 4, 5) that is (-2, -4, -4). A way through
    // the world would have to undo a scale of zero.
    EXPECT_EQ(child.ToSpaceOf(&beside).Point({1, 0, 0}), Vector3(-2, -4, -4));
    top->GetTransform().SetLocalScale({2, 2, 2});
    child.SetParent(nullptr, true);
    EXPECT_LT(Vector3::Distance(child.LocalPosition(), {3, 2, 3}), 1e-4f);
    EXPECT_LT(Vector3::Distance(child.LocalScale(), {2, 2, 2}), 1e-4f);
    // A height scaled to zero cannot be recovered, so the point tried here has none.
    top->GetTransform().SetLocalScale({2, 0, 2});
    EXPECT_LT(Vector3::Distance(top->GetTransform().PointToLocal(top->GetTransform().PointToWorld({1, 0, 1})),
                                {1, 0, 1}),
              1e-4f);
}

// Places in the world are remembered: whatever moves above must show below.
TEST_F(EngineTest, PlacesFollowEveryMoveAbove) {
    std::vector<Transform*> all;
    for (int i = 0; i < 8; ++i)
        all.push_back(&SceneObject::Create(std::to_string(i), i ? all[static_cast<size_t>(i) / 2] : nullptr)
                           ->GetTransform());
    Random::Seed(5);
    // Climbs from parent to parent by local values alone, so it does not depend on any remembered
    // place.
    auto place = [](const Transform& at) {
        Vector3 point = at.LocalPosition();
        for (const Transform* above = at.Parent(); above; above = above->Parent())
            point = above->ToParent().Point(point);
        return point;
    };
    for (int round = 0; round < 500; ++round) {
        Transform& moved = *all[static_cast<size_t>(Random::Range(0, 8))];
        Transform& other = *all[static_cast<size_t>(Random::Range(0, 8))];
        const Vector3 amount{Random::Range(-2.0f, 2.0f), Random::Range(0.5f, 1.5f), 1};
        switch (Random::Range(0, 4)) {
            case 0:
                moved.SetLocalPosition(amount);
                break;
            case 1:
                moved.SetLocalAngles(amount * 40);
                break;
            case 2:
                moved.SetLocalScale(amount);
                break;
            default:
                // A parent taken from below the moved object would close a ring, and the climb in
                // place would not end.
                if (!other.IsChildOf(moved)) moved.SetParent(&other, false);
        }
        // One place is read in each round, so others go unread through several moves and a stale
        // one can still show later.
        const Transform& read = *all[static_cast<size_t>(Random::Range(0, 8))];
        ASSERT_LT(Vector3::Distance(read.Position(), place(read)), 1e-2f) << round;
    }
}

}  // namespace
}  // namespace engine
