/*
 * Checks how requests made through a Seeker are answered: in which frame and order, what drops
 * them, and which points the path holds. The fixture makes ground and seekers, a test asks with
 * StartPath, and Frames lets the game run so that answers arrive. Nothing is answered during the
 * call itself, so results and the collected text in answers are read after Frames. The later tests
 * cover straightening, work items, the spreading of searches over frames, and missing ground.
 */
#include "engine_test.h"
#include "platform/engine/scene_object.h"
#include "platform/paths/grid_graph.h"
#include "platform/paths/paths.h"
#include "platform/system/error.h"

namespace engine {
namespace {

class Seekers : public EngineTest {
  protected:
    Seekers() { DescribePaths(); }

    // The object sleeps while the source is filled in, so the graph is built from the finished
    // fields when it wakes. Rows may cover less than the grid; cells without a mark are free, so
    // an empty list gives open ground. The reference points to the graph held by the source.
    GridGraph& Ground(std::vector<std::string> rows, int size = 10) {
        SceneObject* ground = SceneObject::Create("ground");
        ground->SetActive(false);
        auto* source = ground->Add<GridGraphSource>();
        source->width = source->depth = size;
        source->rows = std::move(rows);
        ground->SetActive(true);
        return *source->Graph();
    }
    Seeker& NewSeeker() { return *SceneObject::Create("walker")->Add<Seeker>(); }
    // Adds the name to answers, with "! " after it for a failed path. It captures the fixture,
    // which must outlive the request.
    Seeker::Callback Note(const std::string& name) {
        return [this, name](const PathPointer& path) { answers += name + (path->error ? "! " : " "); };
    }

    std::string answers;
};

TEST_F(Seekers, HearInALaterFrameInTheOrderOfAsking) {
    Ground({});
    Seeker &first = NewSeeker(), &second = NewSeeker(), &third = NewSeeker();
    second.StartPath({1, 0, 1}, {5, 0, 5}, Note("old"));
    third.StartPath({1, 0, 1}, {5, 0, 5}, Note("third"));
    first.StartPath({1, 0, 1}, {5, 0, 5}, Note("first"));
    // Asking again replaces the request "old", whose callback stays silent, and moves this seeker
    // behind third and first. The request made inside the callback is answered one frame later.
    second.StartPath({1, 0, 1}, {5, 0, 5}, [&](const PathPointer& path) {
        Note("second")(path);
        first.StartPath({1, 0, 1}, {2, 0, 2}, Note("again"));
    });
    EXPECT_EQ(answers, "");
    Frames(1);
    EXPECT_EQ(answers, "third first second ");
    Frames(1);
    EXPECT_EQ(answers, "third first second again ");
}

TEST_F(Seekers, ForgetWhatWasCancelledOrIsGone) {
    Ground({});
    Seeker &cancels = NewSeeker(), &dies = NewSeeker(), &sleeps = NewSeeker();
    for (Seeker* seeker : {&cancels, &dies, &sleeps})
        seeker->StartPath({1, 0, 1}, {5, 0, 5}, Note("heard"));
    // Three ways to lose an answer: the request is cancelled, its seeker is destroyed, or its
    // object is switched off.
    cancels.CancelCurrentPathRequest();
    Scene::DestroyNow(&dies.Owner());
    sleeps.Owner().SetActive(false);
    Frames(2);
    EXPECT_EQ(answers, "");
    // A failing callback is its own affair.
    cancels.StartPath({1, 0, 1}, {5, 0, 5}, [](const PathPointer&) { throw ArgumentError("no"); });
    // Asked after the failing one, this seeker must still hear in the same frame.
    NewSeeker().StartPath({1, 0, 1}, {5, 0, 5}, Note("heard"));
    const LogCapture log;
    Frames(1);
    EXPECT_EQ(answers, "heard ");
    const PathPointer done = cancels.GetCurrentPath();
    // A path that has been answered can't be asked for a second time.
    EXPECT_THROW(cancels.StartPath(done, {}), ArgumentError);
}

TEST_F(Seekers, PathsEndWhereOneCanStand) {
    // The cell at column 7, row 1 is free but enclosed. A blocked target moves to the middle of
    // the nearest free cell: x 6.2 in row 1 becomes 5.5. A blocked start stays the first point,
    // followed by the middle of the free cell beside it.
    Ground({"......####", "......#.##", "......####"});
    const struct {
        Vector3 from, to;
        std::vector<Vector3> points;  // none: no way
    } cases[] = {
        {{1.2f, 0, 1.3f}, {1.4f, 0, 1.1f}, {{1.2f, 0, 1.3f}, {1.4f, 0, 1.1f}}},
        {{4.2f, 0, 1.5f}, {6.2f, 0, 1.5f}, {{4.2f, 0, 1.5f}, {5.5f, 0, 1.5f}}},
        {{8.7f, 0, 9.5f}, {1000, 0, 1000}, {{8.7f, 0, 9.5f}, {9.5f, 0, 9.5f}}},
        {{6.2f, 0, 0.5f}, {4.5f, 0, 0.5f}, {{6.2f, 0, 0.5f}, {5.5f, 0, 0.5f}, {4.5f, 0, 0.5f}}},
        {{1, 0, 1}, {7.5f, 0, 1.5f}, {}},  // walled in
        {{1, 0, 1}, {NAN, 0, 1}, {}},
    };
    Seeker& seeker = NewSeeker();
    for (const auto& asked : cases) {
        const PathPointer path = seeker.StartPath(asked.from, asked.to, {});
        Frames(1);
        EXPECT_EQ(path->error, asked.points.empty());
        EXPECT_EQ(path->points, asked.points) << asked.to.x;
    }
}

TEST_F(Seekers, StraightPathsLeaveOutWhatNobodyNeeds) {
    const GridGraph& graph = Ground({"..........", "....##....", "....##....", "....##....", "....##...."});
    Seeker& seeker = NewSeeker();
    const PathPointer bent = seeker.StartPath({0.5f, 0, 3.5f}, {9.5f, 0, 3.5f}, {});
    Frames(1);
    // Added to the seeker's own object, it changes the paths asked for from now on; the bent path
    // above is kept for comparison.
    seeker.Owner().Add<PathStraightener>();
    const PathPointer straight = seeker.StartPath({0.5f, 0, 3.5f}, {9.5f, 0, 3.5f}, {});
    Frames(1);
    // The wall blocks the direct line, so at least one point must remain between the ends.
    ASSERT_GE(straight->points.size(), 3u);
    EXPECT_LT(straight->points.size(), bent->points.size());
    EXPECT_EQ(straight->points.front(), bent->points.front());
    EXPECT_EQ(straight->points.back(), bent->points.back());
    for (size_t i = 1; i < straight->points.size(); ++i)
        EXPECT_FALSE(graph.Linecast(straight->points[i - 1], straight->points[i]));
}

TEST_F(Seekers, WorkItemsRunBeforeTheNextSearchUntilTheyAreFinished) {
    // In the first row just column 5 is free. The work item tags that whole column with 1, which
    // mask 1 doesn't admit, so the seeker faces a closed wall once the item has run.
    GridGraph& graph = Ground({"#####.####"}, 10);
    Seeker& seeker = NewSeeker();
    seeker.traversableTags = 1;
    int rounds = 0;
    Paths::AddWorkItem([&] {
        for (int z = 0; z < 10; ++z)
            graph.SetTag(graph.IndexOf(5, z), 1);
        // Returning true ends the item. It must run three times before the search and not again in
        // the remaining frames.
        return ++rounds == 3;
    });
    const PathPointer path = seeker.StartPath({1, 0, 5}, {8, 0, 5}, {});
    Frames(5);
    EXPECT_TRUE(path->error);
    EXPECT_EQ(rounds, 3);
}

TEST_F(Seekers, ManySearchesAreSpreadOverFramesByTheirSizeAlone) {
    std::vector<std::string> rows(200, std::string(200, '.'));
    for (size_t i = 0; i < 200; ++i)
        rows[198][i] = '#';  // what lies behind is out of reach: each search looks everywhere
    Ground(rows, 200);
    // Two equal runs, each noting after every frame how many of the 12 paths are back. Equal lists
    // mean that the split follows the amount of work and not the clock.
    std::vector<int> frames[2];
    for (auto& seen : frames) {
        std::vector<PathPointer> paths;
        for (int i = 0; i < 12; ++i)
            paths.push_back(NewSeeker().StartPath({1, 0, 1}, {1, 0, 199.5f}, {}));
        // The limit of 100 frames keeps a search that never returns from hanging the test.
        while (paths.back()->state != Path::State::Returned && seen.size() < 100) {
            Frames(1);
            seen.push_back(static_cast<int>(std::count_if(paths.begin(), paths.end(), [](const auto& path) {
                return path->state == Path::State::Returned;
            })));
        }
    }
    EXPECT_GT(frames[0].size(), 1u);
    EXPECT_EQ(frames[0].back(), 12);
    EXPECT_EQ(frames[0], frames[1]);
}

TEST_F(Seekers, WithoutGroundThereAreNoPaths) {
    const LogCapture log;
    SceneObject* ground = SceneObject::Create("ground");
    ground->SetActive(false);
    // The bad width fails on waking: it is logged under the object's name and leaves no graph, yet
    // a request still gets an answer, marked as an error.
    ground->Add<GridGraphSource>()->width = -5;
    ground->SetActive(true);
    EXPECT_TRUE(log.Contains("ground: "));
    EXPECT_EQ(Paths::Graph(0), nullptr);
    const PathPointer path = NewSeeker().StartPath({1, 0, 1}, {5, 0, 5}, {});
    Frames(1);
    EXPECT_TRUE(path->error);
}

}  // namespace
}  // namespace engine
