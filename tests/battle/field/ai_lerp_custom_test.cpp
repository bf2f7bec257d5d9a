/*
 * Moves walkers, shots and cars over a test field and checks where they end, when they turn and
 * which callbacks they make. Walk sets a destination and asks for a path; the path arrives in a
 * later frame, its callback allows movement, and the walker then reports its start and its
 * arrival. These calls are appended to the shared events string, so most tests compare the order
 * of calls as plain text. Time passes only through Frames, which makes distances and frame counts
 * predictable.
 */
#include "battle/field/ai_lerp_custom.h"

#include "battle/field/ai_path_custom.h"
#include "battle/reserve/curve_movers.h"
#include "field_test.h"
#include "platform/system/error.h"
#include "platform/system/random.h"

namespace game {
namespace {

using engine::Quaternion;
using engine::Vector3;

class Followers : public FieldTest {
  protected:
    // The walker comes with its own searching switched off and may not move until its path
    // callback allows it, so "path" comes before "starts" in the events. The seeker and the
    // straightener are added ahead of the follower, and the one frame at the end lets them all
    // start before the test uses them.
    AILerpCustom& NewFollower(Vector3 place = {10, 0, 10}) {
        engine::SceneObject* object = engine::SceneObject::Create("walker");
        object->GetTransform().SetPosition(place);
        object->Add<engine::Seeker>();
        object->Add<engine::PathStraightener>();
        auto* follower = object->Add<AILerpCustom>();
        follower->canSearch = false;
        follower->rotateWhileMove = true;
        follower->SetCanMove(false);
        follower->endReachedDistance = 0.2f;
        follower->targetReachedCallback = [this] { events += "reached "; };
        follower->accelerateStartCallback = [this] { events += "starts "; };
        follower->pathCompleteCallback = [this, follower](const std::vector<Vector3>&) {
            events += "path ";
            follower->SetCanMove(true);
        };
        Frames(1);
        return *follower;
    }
    // The search uses the stored destination, so that is set first.
    static void Walk(AILerpCustom& follower, Vector3 to) {
        follower.destination = to;
        follower.SearchPath();
    }

    std::shared_ptr<AStarMap> map = NewField();
    std::string events;
};

TEST_F(Followers, WalkAtAnEvenSpeedUntilNearTheEnd) {
    AILerpCustom& follower = NewFollower();
    follower.maxSpeed = 2;
    Walk(follower, {10, 0, 20});
    EXPECT_TRUE(follower.PathPending());
    // Eleven frames of a tenth of a second at speed 2 make 2.2, from 10 to 12.2.
    Frames(11);  // the path comes at the beginning of the first, and it walks in that frame
    EXPECT_NEAR(follower.Position().z, 12.2f, 1e-3f);
    EXPECT_NEAR(follower.Velocity().z, 2, 1e-2f);
    EXPECT_EQ(events, "path starts ");
    EXPECT_FALSE(follower.ReachedDestination());
    // With these, 51 frames would cover 10.2, more than the 9.8 needed to come within 0.2 of the
    // end.
    Frames(40);
    EXPECT_EQ(events, "path starts reached ");
    EXPECT_TRUE(follower.ReachedDestination());
    EXPECT_NEAR(follower.Position().z, 20, 0.2f);
    // Near enough already: told at once, without a step.
    events.clear();
    Walk(follower, {10, 0, 20.1f});
    Frames(1);
    // Arrival is told even before the path callback, and no start follows.
    EXPECT_EQ(events, "reached path ");
}

TEST_F(Followers, StandAndTurnBeforeTheyWalk) {
    AILerpCustom& follower = NewFollower();
    follower.rotateWhileMove = false;
    follower.rotationSpeed = 180;
    follower.maxSpeed = 3;
    Walk(follower, {20, 0, 10});  // a quarter turn
    int standing = 0;
    // The place is compared exactly, so even a tiny drift while turning would end the count. The
    // limit of 100 stops the loop if the walker never sets off.
    while (follower.Position() == Vector3(10, 0, 10) && standing < 100) {
        Frames(1, 1.0 / 30);
        ++standing;
    }
    // A quarter turn at 180 degrees a second takes half a second, 15 frames of 6 degrees each. The
    // sixteenth frame walks 3 / 30 = 0.1, which is the 10.1 expected below.
    EXPECT_EQ(standing, 16);  // the last of them moved
    EXPECT_NEAR(follower.Position().x, 10.1f, 0.11f);
    EXPECT_NEAR(follower.GetTransform().Forward().x, 1, 0.01f);
}

TEST_F(Followers, StartNoWalkWithoutADestination) {
    AILerpCustom& follower = NewFollower();
    // Even a follower that may search by itself must not do so for these places.
    follower.canSearch = true;
    for (Vector3 place : {AILerpCustom::kNoDestination, FieldUnit::InvalidPos, Vector3(NAN, 0, 0)}) {
        Walk(follower, place);
        EXPECT_FALSE(follower.PathPending());
        EXPECT_FALSE(follower.ShouldRecalculatePath());
    }
    // Gives a search started by mistake time to show up in the events.
    Frames(20);
    EXPECT_EQ(events, "");
    // Any other place off the field is the nearest on it.
    follower.canSearch = false;
    Walk(follower, {10, 0, 130});
    Frames(1);
    EXPECT_EQ(events, "path starts ");
    EXPECT_NEAR(follower.interpolator.EndPoint().z, 99.2f, 1);
}

TEST_F(Followers, KeepTheirPathWhenTheNextOneFails) {
    map->GetGrid(50, 50)->IsObstacle = true;
    // Blocks the eight cells around 50, 50, so the middle can be walked on but not reached from
    // outside.
    for (int x = 49; x <= 51; ++x)
        for (int y = 49; y <= 51; ++y)
            if (x != 50 || y != 50) map->GetGrid(x, y)->IsObstacle = true;
    map->GetGrid(50, 50)->IsObstacle = false;  // an island
    // Lets the change of the map take effect before a path is asked for.
    Frames(1);
    AILerpCustom& follower = NewFollower();
    follower.GetTransform().Owner().Get<engine::Seeker>()->traversableTags = 1;
    Walk(follower, {10, 0, 20});
    Frames(1);
    Walk(follower, map->GetGrid(50, 50)->Pos);
    Frames(2);
    // The failed search makes no second "path" call and is no longer pending, and the walker still
    // heads for the old end.
    EXPECT_EQ(events, "path starts ");
    EXPECT_FALSE(follower.PathPending());
    EXPECT_EQ(follower.interpolator.EndPoint(), Vector3(10, 0, 20));

    follower.Owner().SetActive(false);
    EXPECT_FALSE(follower.HasPath());
}

TEST_F(Followers, GoOnAfterTheyWereHidden) {
    AILerpCustom& follower = NewFollower();
    Walk(follower, {10, 0, 20});
    Frames(2);
    // One screen above them closes, the next one opens.
    for (const bool shown : {false, true, false, true})
        follower.Owner().SetActive(shown);
    Frames(2);
    EXPECT_EQ(follower.interpolator.EndPoint(), Vector3(10, 0, 20));
}

TEST_F(Followers, TakeReadyMadePaths) {
    AILerpCustom& follower = NewFollower();
    auto path = std::make_shared<engine::Path>(Vector3(), Vector3());
    // A path already marked as returned is taken over at once, which is why "path" is there before
    // a frame has run. Its single point at 14 is 4 away from the walker at 10.
    path->state = engine::Path::State::Returned;
    path->points = {{14, 0, 10}};
    follower.SetPath(path);
    EXPECT_EQ(events, "path ");
    EXPECT_FLOAT_EQ(follower.RemainingDistance(), 4);  // from where it stands
    auto asked = std::make_shared<engine::Path>(Vector3(10, 0, 10), Vector3(12, 0, 10));
    follower.SetPath(asked);
    // The same path may not be given twice, neither while it is still being searched nor after it
    // has arrived. The refusals leave the first request alone, so the walker ends up with the end
    // at 12.
    EXPECT_THROW(follower.SetPath(asked), engine::ArgumentError);
    Frames(1);
    EXPECT_THROW(follower.SetPath(asked), engine::ArgumentError);
    EXPECT_FLOAT_EQ(follower.interpolator.EndPoint().x, 12);
}

TEST_F(Followers, WithWeightSpeedUpAndSlowDown) {
    engine::SceneObject* object = engine::SceneObject::Create("walker");
    object->GetTransform().SetPosition({10, 0, 10});
    object->Add<engine::Seeker>();
    auto* follower = object->Add<AIPathCustom>();
    follower->SetTargetReachedCallback([this] { events += "there "; });
    follower->canSearch = false;
    Frames(1);
    Walk(*follower, {10, 0, 30});
    float fastest = 0, first = 0;
    for (int i = 0; i < 200; ++i) {
        Frames(1, 0.05);
        fastest = std::max(fastest, follower->Velocity().Length());
        // Keeps the first speed that is not zero. Being below 1, against a top speed of 3, it
        // shows that the walker gathers speed gradually.
        if (first == 0) first = fastest;
    }
    EXPECT_LT(first, 1);
    EXPECT_NEAR(fastest, 3, 0.01f);
    // Exactly zero, so the walker has come to rest rather than creeping on. Ten seconds are enough
    // for the 20 units at a top speed of 3.
    EXPECT_EQ(follower->Velocity(), Vector3());
    EXPECT_NEAR(follower->Position().z, 30, 0.6f);
    EXPECT_EQ(events, "there ");
}

TEST_F(Followers, SurviveWhatTheirCallbacksDo) {
    AILerpCustom& follower = NewFollower();
    // The callback clears itself while it runs and then destroys its own follower. The follower
    // therefore must not depend on the stored function or on its own object after the call.
    follower.targetReachedCallback = [&] {
        events += "reached ";
        follower.targetReachedCallback = nullptr;
        engine::Scene::DestroyNow(&follower.Owner());
    };
    Walk(follower, {10, 0, 11});
    Frames(20);
    EXPECT_EQ(events, "path starts reached ");
}

// A battle can be played again from its seed.
TEST_F(Followers, GoTheSameWaysAgain) {
    // Each run notes which walker got its path in which frame and with how many points, and
    // finally where each one stands.
    std::string runs[2];
    for (std::string& run : runs) {
        engine::Random::Seed(77);
        std::vector<AILerpCustom*> crowd;
        int frame = 0;
        for (int i = 0; i < 30; ++i) {
            crowd.push_back(&NewFollower({static_cast<float>(i) * 3 + 1, 0, 1}));
            // Replaces the callback from NewFollower, so it has to allow the movement itself. The
            // index is captured by value, because the loop variable is gone when the path arrives.
            crowd.back()->pathCompleteCallback = [&, i](const std::vector<Vector3>& points) {
                run += std::to_string(i) + ":" + std::to_string(frame) + "x" + std::to_string(points.size()) +
                       " ";
                crowd[static_cast<size_t>(i)]->SetCanMove(true);
            };
        }
        for (; frame < 100; ++frame) {
            // Ten times in a run all walkers get new destinations, often while still on their way.
            // Braces evaluate from left to right, so x is always drawn before z and the sequence
            // of random numbers is fixed.
            if (frame % 10 == 0)
                for (AILerpCustom* follower : crowd)
                    Walk(*follower,
                         {engine::Random::Range(0.0f, 99.0f), 0, engine::Random::Range(0.0f, 99.0f)});
            Frames(1);
        }
        for (AILerpCustom* follower : crowd) {
            run +=
                std::to_string(follower->Position().x) + "," + std::to_string(follower->Position().z) + " ";
            // The walkers go before the next run starts, so they cannot get in its way, and before
            // the crowd that their callbacks refer to.
            engine::Scene::DestroyNow(&follower->Owner());
        }
    }
    EXPECT_EQ(runs[0], runs[1]);
}

TEST_F(Followers, CurvesEndWhereTheyShould) {
    auto* shot = engine::SceneObject::Create("shot")->Add<RTSBattleCurveMgr>();
    shot->Init({0, 0, 0}, {8, 0, 0}, {4, 4, 0}, 0.5f, 8);
    shot->FinishAction = [this] { events += "hit "; };
    // Eight pieces have nine ends.
    EXPECT_EQ(shot->GetPointList().size(), 9u);
    const engine::Ref<RTSBattleCurveMgr> reference = shot;
    engine::Transform& place = shot->GetTransform();
    Frames(2, 0.125);
    // Half the time has passed. The curve bends toward the point at height 4, of which the middle
    // gets half: 0.5 * 4 = 2.
    EXPECT_EQ(place.Position(), Vector3(4, 2, 0));
    EXPECT_GT(place.Forward().x, 0.9f);
    Frames(1, 0.125);
    EXPECT_EQ(events, "");
    // Four frames of 0.125 make exactly 0.5, with no rounding. The shot reports its hit in this
    // frame, not earlier, and the reference to it becomes empty.
    Frames(1, 0.125);
    EXPECT_EQ(events, "hit ");
    EXPECT_EQ(place.Position(), Vector3(8, 0, 0));
    EXPECT_FALSE(reference);

    // No time to fly in: there at once.
    auto* sudden = engine::SceneObject::Create("shot")->Add<RTSBattleCurveMgr>();
    sudden->Init({0, 0, 0}, {8, 0, 0}, {4, 4, 0}, 0, 0);
    Frames(1);
    EXPECT_EQ(place.Position(), Vector3(8, 0, 0));
}

TEST_F(Followers, CarsBackUpAtAnyPace) {
    // The zeros and the 0.001 are the values at which a division by a pace would give infinity or
    // NaN. Each case has its own number of frames in which to finish.
    const struct {
        RTSBackCarCurve::Pace pace;
        int frames;  // of a tenth of a second
    } cases[] = {
        {{4, 0.5f, 0.3f}, 60},
        {{4, 0, 0}, 30},
        {{4, 0.001f, 1}, 120},
    };
    for (const auto& [pace, frames] : cases) {
        events.clear();
        auto* car = engine::SceneObject::Create("car")->Add<RTSBackCarCurveComponent>();
        engine::Transform& place = car->GetTransform();
        // The car moves toward larger x but faces the other way, so its forward direction at the
        // end is close to -1.
        car->RotationInverse = true;
        car->FinishAction = [this] { events += "drives on "; };
        car->Init({0, 0, 0}, {10, 0, 0}, {5, 0, 0}, pace, 720, 60);
        // A frame in which no time passes must leave the car at its start.
        Frames(1, 0);
        EXPECT_EQ(place.Position(), Vector3());
        Frames(frames);
        EXPECT_EQ(events, "drives on ") << pace.accelerate_time;
        EXPECT_NEAR(place.Position().x, 10, 0.32f);
        EXPECT_LT(place.Forward().x, -0.9f);
    }
}

}  // namespace
}  // namespace game
