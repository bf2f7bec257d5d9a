/*
 * Checks the order of the collider list, the messages of triggers and the fall of bodies. Objects
 * are set up first, then frames move time on, and the outcome is read from a text record or from
 * positions. The expected heights count a frame as 0.1 seconds.
 */
#include "platform/engine/physics.h"

#include "engine_test.h"
#include "platform/engine/rigid_body.h"

namespace engine {
namespace {

struct Gate : Component {
    std::string heard;
    void TriggerEntered(Collider& other) override {
        heard += "+" + other.Name();
        // Destroys the newcomer in the middle of the message about it; the walkers after it must
        // still be announced. Its name has to be read before this.
        if (heard == "+a") Scene::DestroyNow(&other.Owner());
    }
    void TriggerLeft(Collider& other) override { heard += "-" + other.Name(); }
};

using PhysicsTest = EngineTest;

TEST_F(PhysicsTest, CollidersComeAndGoInAnyOrder) {
    std::vector<Collider*> all;
    for (const char* name : {"a", "b", "c", "d"})
        all.push_back(SceneObject::Create(name)->Add<BoxCollider>());
    // Each case builds on the one before. Whoever leaves must not disturb the order of the rest,
    // and whoever returns goes to the end: b comes back behind d.
    const struct {
        size_t changed;
        bool on;
        const char* left;
    } cases[] = {{1, false, "acd"}, {2, false, "ad"}, {1, true, "adb"}, {3, false, "ab"}, {0, false, "b"}};
    for (const auto& test : cases) {
        all[test.changed]->SetEnabled(test.on);
        std::string left;
        for (const Collider* collider : Collider::All())
            left += collider->Name();
        EXPECT_EQ(left, test.left);
    }
}

TEST_F(PhysicsTest, TriggersTellWhoComesAndGoes) {
    SceneObject* door = SceneObject::Create("door");
    door->Add<BoxCollider>()->isTrigger = true;
    auto* gate = door->Add<Gate>();
    SceneObject* walkers[] = {SceneObject::Create("a"), SceneObject::Create("b"), SceneObject::Create("c")};
    for (SceneObject* walker : walkers) {
        walker->GetTransform().SetPosition({5, 0, 0});
        walker->Add<BoxCollider>();
    }
    Frames(2);
    EXPECT_EQ(gate->heard, "");
    // All three move before the next frame, because the first is destroyed during it and its
    // pointer must not be used again.
    for (SceneObject* walker : walkers)
        walker->GetTransform().SetPosition({0.5f, 0, 0});
    Frames(3);
    EXPECT_EQ(gate->heard, "+a+b+c");  // who stays is told of once, and one that ends there harms nobody
    walkers[1]->GetTransform().SetPosition({5, 0, 0});
    Frames(1);
    EXPECT_EQ(gate->heard, "+a+b+c-b");
}

TEST_F(PhysicsTest, BodiesFallToTheGroundUnlessTheyAreHeld) {
    auto make = [](float height) {
        auto* body = SceneObject::Create()->Add<RigidBody>();
        body->GetTransform().SetPosition({0, height, 0});
        return body;
    };
    RigidBody* falling = make(5);
    RigidBody* kinematic = make(5);
    kinematic->isKinematic = true;
    RigidBody* held = make(5);
    held->constraints = 4;
    RigidBody* thrown = make(0);
    thrown->AddForce({0, 10, 0}, RigidBody::ForceMode::VelocityChange);
    Frames(5);
    // Five frames are 0.5 seconds: 9.81 * 0.25 / 2 is about 1.23, which leaves a height near 3.77.
    // The margin allows for a fall computed in steps.
    EXPECT_NEAR(falling->GetTransform().Position().y, 5 - 9.81 * 0.5 * 0.5 / 2, 0.1);
    EXPECT_GT(thrown->GetTransform().Position().y, 2);
    Frames(50);
    // Both come to rest at height 0, though this test sets up no ground.
    EXPECT_EQ(falling->GetTransform().Position().y, 0);
    EXPECT_EQ(thrown->GetTransform().Position().y, 0);
    EXPECT_EQ(kinematic->GetTransform().Position().y, 5);
    EXPECT_EQ(held->GetTransform().Position().y, 5);
}

}  // namespace
}  // namespace engine
