/*
 * Checks the path search on a grid and the small figures that walk by it. On random grids the
 * search has to give the same cells as PlainSearch, a straightforward version of the same rules,
 * so even the choice between equally long ways is fixed. The figure tests talk to the manager
 * through broadcast messages: SendGrid must come first to lay out the cells, Open then changes
 * which ones can be walked on, and further messages add or remove figures, whose positions and
 * clips are read after some frames.
 */
#include <array>
#include <cmath>
#include <random>
#include <set>

#include "core/bus/msg_manager.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/asset.h"
#include "platform/tween/tween.h"
#include "toolkit_test.h"
#include "ui/widgets/zr_sprite_animation.h"
#include "world/describe_world.h"
#include "world/walks/npc_ctl.h"
#include "world/walks/npc_mgr.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Table;
using engine::Vector3;

using Cells = std::vector<std::optional<PathBlockNode>>;

// Each string is a column and cells are stored column after column, so the columns must have equal
// length. In {"#...", ".#..", "...#"} the sixth cell has index 5 and becomes x = 5 / 4 = 1, y = 5
// % 4 = 1, a wall.
Cells Draw(const std::vector<std::string>& columns) {
    Cells cells;
    for (const std::string& column : columns)
        for (const char mark : column)
            cells.push_back(PathBlockNode{static_cast<int>(cells.size() / column.size()),
                                          static_cast<int>(cells.size() % column.size()),
                                          mark == '#',
                                          {}});
    return cells;
}

using Places = std::vector<std::pair<int, int>>;
Places PlacesOf(const SpatialAStar::Path& path) {
    Places places;
    for (const PathBlockNode& cell : path)
        places.emplace_back(cell.x, cell.y);
    return places;
}

// The rules of the search word for word, with nothing saved.
class PlainSearch {
  public:
    // Keeps a reference to the cells, which must outlive the search. A node's number is x * side +
    // y.
    PlainSearch(int side, const Cells& cells) : m_side(side), m_cells(cells), m_nodes(cells.size()) {}

    // The result holds both ends and is empty when there is no way, and also when start and end
    // are equal, because the start has no predecessor.
    Places Search(int start, int end, bool ignore_diagonal) {
        for (Node& node : m_nodes)
            node = {};
        m_heap.clear();
        m_nodes[At(start)].f = Distance(start, end);
        m_nodes[At(start)].is_open = true;
        Push(start);
        while (!m_heap.empty()) {
            const int x = Pop();
            if (x == end) break;
            m_nodes[At(x)].is_open = false;
            m_nodes[At(x)].is_closed = true;
            // This order decides which of several equal neighbours enters the heap first, and so
            // which of several equally long ways comes out.
            constexpr std::array<std::pair<int, int>, 8> kSlots{
                {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}}};
            for (const auto& [dx, dy] : kSlots) {
                const int column = x / m_side + dx, row = x % m_side + dy;
                // Without the row check, row -1 would turn into the last cell of the column
                // before.
                if ((ignore_diagonal && dx != 0 && dy != 0) || column < 0 || row < 0 || column >= m_side ||
                    row >= m_side)
                    continue;
                Reach(x, column * m_side + row, end, dx != 0 && dy != 0 ? 1.4142135623730951 : 1);
            }
        }
        Places places;
        // Follows the predecessors back from the end. The start is closed as soon as it is taken
        // out, so its came_from stays -1 and stops the loop.
        if (m_nodes[At(end)].came_from >= 0)
            for (int at = end; at >= 0; at = m_nodes[At(at)].came_from)
                places.emplace(places.begin(), at / m_side, at % m_side);
        return places;
    }

  private:
    struct Node {
        double g = 0, f = 0;
        int came_from = -1;
        // Place in m_heap, kept up to date by Push and Exchange; Update relies on it.
        size_t index = 0;
        bool is_open = false, is_closed = false;
    };
    static size_t At(int node) { return static_cast<size_t>(node); }
    double Distance(int a, int b) const {
        return std::sqrt(std::pow(a / m_side - b / m_side, 2) + std::pow(a % m_side - b % m_side, 2));
    }
    void Reach(int x, int y, int end, double step) {
        Node& node = m_nodes[At(y)];
        // A closed node is never opened again. Walls are tested on entering a cell, so a search
        // may start on one.
        if (m_cells[At(y)]->IsWall || node.is_closed) return;
        const double tentative = m_nodes[At(x)].g + step;
        const bool is_new = !node.is_open;
        // At equal cost the earlier predecessor stays.
        if (!is_new && tentative >= node.g) return;
        node.is_open = true;
        node.came_from = x;
        node.g = tentative;
        node.f = tentative + Distance(y, end);
        if (is_new)
            Push(y);
        else
            Update(y);
    }
    double F(size_t place) const { return m_nodes[At(m_heap[place])].f; }
    void Exchange(size_t i, size_t j) {
        std::swap(m_heap[i], m_heap[j]);
        m_nodes[At(m_heap[i])].index = i;
        m_nodes[At(m_heap[j])].index = j;
    }
    void Push(int node) {
        size_t p = m_heap.size();
        m_heap.push_back(node);
        m_nodes[At(node)].index = p;
        // The comparison is strict, so a node stays below a parent with the same f.
        for (; p > 0 && F(p) < F((p - 1) / 2); p = (p - 1) / 2)
            Exchange(p, (p - 1) / 2);
    }
    int Pop() {
        const int result = m_heap[0];
        Exchange(0, m_heap.size() - 1);
        m_heap.pop_back();
        // The last node, now at the top, sinks below its smaller child; if both children are
        // equal, the left one moves up.
        for (size_t p = 0;;) {
            const size_t before = p;
            if (2 * before + 1 < m_heap.size() && F(p) > F(2 * before + 1)) p = 2 * before + 1;
            if (2 * before + 2 < m_heap.size() && F(p) > F(2 * before + 2)) p = 2 * before + 2;
            if (p == before) return result;
            Exchange(p, before);
        }
    }
    // Goes through the array place by place and compares direct neighbours, not parent and child.
    // The index is a reference, so each Exchange moves it along with the node. A different way of
    // moving could order equal nodes differently and change the path.
    void Update(int node) {
        const size_t& index = m_nodes[At(node)].index;
        while (index > 0 && F(index - 1) > F(index))
            Exchange(index - 1, index);
        while (index + 1 < m_heap.size() && F(index + 1) < F(index))
            Exchange(index + 1, index);
    }

    int m_side;
    const Cells& m_cells;
    std::vector<Node> m_nodes;
    std::vector<int> m_heap;
};

TEST(SpatialAStarTest, TakesTheWayThatTheRulesPrefer) {
    constexpr int kSide = 24;
    std::minstd_rand random(11);  // NOLINT: the same grids each time
    int found = 0;
    for (int round = 0; round < 300; ++round) {
        std::vector<std::string> columns(kSide, std::string(kSide, '.'));
        for (std::string& column : columns)
            for (char& mark : column)
                if (random() % 10 < 3) mark = '#';
        const Cells cells = Draw(columns);
        // One grid serves four searches, so anything left over from an earlier one would show up
        // as a difference.
        SpatialAStar grid(kSide, kSide, cells);
        PlainSearch plain(kSide, cells);
        for (int search = 0; search < 4; ++search) {
            const int start = static_cast<int>(random() % (kSide * kSide));
            const int end = static_cast<int>(random() % (kSide * kSide));
            // For equal ends PlainSearch gives an empty path, but the grid gives the one cell.
            if (start == end) continue;
            const auto place = [](int node) {
                return engine::Vector2{static_cast<float>(node / kSide), static_cast<float>(node % kSide)};
            };
            const Places expected = plain.Search(start, end, search % 2 == 0);
            ASSERT_EQ(PlacesOf(grid.Search(place(start), place(end), search % 2 == 0)), expected)
                << "grid " << round << ", from " << start << " to " << end;
            found += !expected.empty();
        }
    }
    // Guards against grids so crowded that the comparison would mostly be between empty paths.
    EXPECT_GT(found, 500);
}

TEST(SpatialAStarTest, Edges) {
    // The walls are (0, 0), (1, 1) and (2, 3). Fractions are cut off towards zero, so (0.9, -0.5)
    // is still cell (0, 0).
    SpatialAStar grid(3, 4, Draw({"#...", ".#..", "...#"}));
    EXPECT_EQ(PlacesOf(grid.Search({0, 0}, {0.9f, -0.5f}, false)), (Places{{0, 0}})) << "a wall, but its own";
    EXPECT_EQ(PlacesOf(grid.Search({0, 0}, {0, 2.9f}, false)), (Places{{0, 0}, {0, 1}, {0, 2}}));
    EXPECT_EQ(PlacesOf(grid.Search({1, 0}, {0, 1}, false)), (Places{{1, 0}, {0, 1}})) << "between two walls";
    // Without diagonals the direct step is ruled out; the way round by (2, 0), (2, 2) and (0, 2)
    // takes seven cells.
    EXPECT_TRUE(grid.Search({1, 0}, {0, 1}, true).size() > 2 || grid.Search({1, 0}, {0, 1}, true).empty());
    EXPECT_TRUE(grid.Search({0, 1}, {2, 3}, false).empty());
    EXPECT_TRUE(grid.TargetWalkable(1, 2));
    grid.ChangeNodeProperty(1, 2, {1, 2, true, {}});
    EXPECT_FALSE(grid.TargetWalkable(1, 2));
    EXPECT_THROW(grid.Search({0, 0}, {3, 0}, false), engine::OutOfRangeError);
    EXPECT_THROW(grid.Search({0, 0}, {NAN, 0}, false), engine::OutOfRangeError);
    EXPECT_THROW(SpatialAStar(1, 2, {PathBlockNode(), std::nullopt}), engine::ArgumentError);
}

// A square of ground with small figures on it.
class NpcTest : public ToolkitTest {
  protected:
    static constexpr int kSide = 8;

    NpcTest() {
        engine::DescribeTween();
        DescribeWalks();
        manager = Make<NpcMgr>("city", nullptr);
        manager->AddListener();
    }
    ~NpcTest() override { MsgManager::UnInit(); }

    static void Tell(const char* action, const std::string& text, engine::Transform* figure = nullptr) {
        MsgManager::Broadcast(MsgHelper::Action("MainCityNpc", action),
                              Table{{"str", text}, {"trans", figure}});
    }
    // Cell (x, y) has the id 10 x + y and lies at (x, 0, y).
    static void SendGrid() {
        std::string cells;
        for (int x = 0; x < kSide; ++x)
            for (int y = 0; y < kSide; ++y)
                cells += (cells.empty() ? "" : ",") + std::string(R"({"grid_id":)") +
                         std::to_string(x * 10 + y) + R"(,"x":)" + std::to_string(x) + R"(,"y":)" +
                         std::to_string(y) + R"(,"can_walk":1,"position":{"x":)" + std::to_string(x) +
                         R"(,"y":0,"z":)" + std::to_string(y) + "}}";
        Tell("action_init_grid_basic_info",
             R"({"size":)" + std::to_string(kSide) + R"(,"grid_id_2_coord_list":[)" + cells + "]}");
    }
    template <class Is>
    static void Open(Is is_open) {
        std::string cells;
        for (int x = 0; x < kSide; ++x)
            for (int y = 0; y < kSide; ++y)
                cells += (cells.empty() ? "" : ",") + std::string(R"({"id":)") + std::to_string(x * 10 + y) +
                         R"(,"status":)" + (is_open(x, y) ? "1}" : "0}");
        Tell("action_update_grid_info", R"({"grid_id_list":[)" + cells + "]}");
    }
    // The picture must be the first child, since Clip and the fade check look it up with
    // GetChild(0).
    static engine::Transform* Figure() {
        auto* object = SceneObject::Create("figure");
        auto* picture = SceneObject::Create("position_root", &object->GetTransform());
        auto* renderer = picture->Add<engine::SpriteRenderer>();
        renderer->SetMaterial(engine::Material::Create(nullptr));
        auto* animation = picture->Add<ZRSpriteAnimation>();
        SpriteArray clip;
        clip.sprites = {engine::Scene::Make<engine::Sprite>()};
        clip.loop = true;
        clip.fps = 10;
        for (const char* state : {"walk_", "idle_"}) {
            for (int i = 1; i <= 5; ++i) {
                animation->clipNames.push_back(state + std::to_string(i));
                animation->allSprites.push_back(clip);
            }
        }
        return &object->GetTransform();
    }
    static std::string Clip(const engine::Transform* figure) {
        const engine::Transform* picture = figure->GetChild(0);
        return picture->Owner().Get<ZRSpriteAnimation>()->GetPlayingAnimation() +
               (picture->LocalAngles().y > 90 ? " mirrored" : "");
    }

    NpcMgr* manager;
};

TEST_F(NpcTest, TrainedSoldiersWalkToTheirTargetAndFade) {
    SendGrid();
    // Covers the eight directions, with ids read as 10 x + y: 44 to 55 is a step of (1, 1). A step
    // (a, b) and the step (-b, -a) share a clip, one of them mirrored: (1, 0) plays walk_4 and (0,
    // -1) the same clip mirrored. The steps (1, -1) and (-1, 1) are their own mirror images and
    // have clips of their own.
    const struct {
        int target;
        const char* clip;
    } cases[] = {{55, "walk_3"}, {45, "walk_4"},          {34, "walk_2"},
                 {43, "walk_5"}, {33, "walk_4 mirrored"}, {24, "walk_2 mirrored"},
                 {35, "walk_2"}, {23, "walk_3 mirrored"}, {25, "walk_1"}};
    for (const auto& [target, clip] : cases) {
        const int start = target == 55 ? 44 : target == 45 ? 35 : target == 34 ? 33 : 34;
        // The Ref turns false when the figure is destroyed, which is checked at the end of the
        // round.
        const engine::Ref<engine::Transform> figure = Figure();
        Tell("action_soldier_train_end",
             R"({"ori_id":)" + std::to_string(start) + R"(,"target_id":)" + std::to_string(target) +
                 R"(,"speed":0.5})",
             figure.Get());
        Frames(4);
        EXPECT_EQ(Clip(figure.Get()), clip) << start << " to " << target;
        ASSERT_TRUE(FramesUntil(
            [&] {
                return figure->GetChild(0)
                           ->Owner()
                           .Get<engine::SpriteRenderer>()
                           ->GetPropertyBlock()
                           .Get<float>("_Opacity") > 0;
            },
            40));
        // The fade may begin only at the target: for 45 that is (4, 0, 5).
        EXPECT_EQ(figure->LocalPosition(),
                  (Vector3{static_cast<float>(target / 10), 0, static_cast<float>(target % 10)}));
        Frames(7);
        EXPECT_FALSE(figure);
    }
}

TEST_F(NpcTest, PassersByNeverStandStillForGood) {
    SendGrid();
    std::vector<engine::Transform*> figures;
    for (int i = 0; i < 20; ++i) {
        figures.push_back(Figure());
        Tell("action_add_random_npc",
             R"({"ori_id":)" + std::to_string(i % 8 * 11) + R"(,"speed":1.5,"ignore_diagonal":)" +
                 std::to_string(i % 3) + "}",
             figures.back());
    }
    const auto all_walk = [&] {
        // Figures stay in the set once they have been more than 0.9 from where they were at the
        // call, nearly a whole cell, so one that has walked back still counts.
        std::set<size_t> moved;
        std::vector<Vector3> places;
        for (const auto* figure : figures)
            places.push_back(figure->LocalPosition());
        return FramesUntil(
            [&] {
                for (size_t i = 0; i < figures.size(); ++i)
                    if (Vector3::Distance(places[i], figures[i]->LocalPosition()) > 0.9f) moved.insert(i);
                return moved.size() == figures.size();
            },
            600);
    };
    EXPECT_TRUE(all_walk());
    Open([](int, int) { return false; });
    Frames(200);
    // Column 3 is connected, while cells such as (0, 0) and (6, 3) have no open neighbour; figures
    // there must still get away.
    Open([](int x, int y) { return x == 3 || (x % 3 == 0 && y % 3 == 0); });
    EXPECT_TRUE(all_walk()) << "some cells were islands";
    manager->RemoveListener();
    Frames(300);
    manager->AddListener();
    Open([](int, int) { return true; });
    // 1800 frames of one second each.
    Frames(1800, 1);
    EXPECT_TRUE(all_walk()) << "half an hour later";

    Tell("action_remove_npc", "", figures[0]);
    // Gives the removed figure time to finish the step it was on; after that it must stay put.
    Frames(30);
    const Vector3 place = figures[0]->LocalPosition();
    Frames(30);
    EXPECT_EQ(figures[0]->LocalPosition(), place);
    for (const char* action : {"action_remove_npc", "action_add_random_npc"})
        Tell(action, R"({"ori_id":77,"speed":1.5})", figures[1]);
    Tell("action_remove_npc", "", figures[1]);
    figures[1]->SetLocalPosition({});
    Frames(3);
    EXPECT_EQ(figures[1]->LocalPosition(), Vector3()) << "its last step is over too";
    for (const char* action : {"action_add_random_npc", "action_remove_npc", "action_add_random_npc"})
        Tell(action, R"({"ori_id":77,"speed":1.5})", figures[1]);
    EXPECT_TRUE(FramesUntil([&] {
        return figures[1]->LocalPosition() != Vector3{7, 0, 7};
    })) << "sent again at once";

    // The first figure was removed above and would keep all_walk from ever succeeding. The indices
    // below move down by one.
    figures.erase(figures.begin());
    Open([](int x, int y) { return x == 0 && y == 0; });
    Tell("action_add_random_npc", R"({"ori_id":77,"speed":1.5})", figures[2]);
    Frames(100);
    Open([](int, int) { return true; });
    EXPECT_TRUE(all_walk()) << "there was no way at first";
}

TEST_F(NpcTest, ABadMessageChangesNothing) {
    engine::Transform* figure = Figure();
    engine::LogCapture log;
    Tell("action_update_grid_info", R"({"grid_id_list":[{"id":0,"status":0}]})");
    EXPECT_FALSE(log.Contains("MainCityNpc"));
    SendGrid();
    // In turn: one cell where size 2 needs four, a huge size without cells, text that is not JSON,
    // a target outside the 8 by 8 grid, and a message without target and speed.
    const std::pair<const char*, const char*> cases[] = {
        {"action_init_grid_basic_info", R"({"size":2,"grid_id_2_coord_list":[{"grid_id":1,"x":0,"y":0}]})"},
        {"action_init_grid_basic_info", R"({"size":1000000000})"},
        {"action_init_grid_basic_info", "none"},
        {"action_soldier_train_end", R"({"ori_id":0,"target_id":99,"speed":1})"},
        {"action_soldier_train_end", R"({"ori_id":0})"}};
    for (const auto& [action, text] : cases) {
        // A fresh capture for each case, so that a line logged for an earlier one cannot count.
        engine::LogCapture lines;
        Tell(action, text, figure);
        EXPECT_TRUE(lines.Contains(action)) << text;
    }
    EXPECT_FALSE(figure->Owner().Get<NpcCtl>());
    // The grid sent before is still in use: the diagonal from (0, 0) to (7, 7) has eight cells.
    EXPECT_EQ(manager->GenerateWalkPath({0, 0}, {7, 7}, false).size(), 8U);
}

}  // namespace
}  // namespace game
