/*
 * Checks how borders are traced around the blocks of a tile and how a generator shows them in a
 * scene. The first tests call the tracing directly and compare its turns as text, by filling the
 * borders in again, or as a mesh band. The fixture tests hand data to the generator, run frames,
 * and let Shown sum up what then hangs under item_root. The last fixture lets frames run while
 * borders are still being worked out, so its tests check the state that settles or simply that the
 * run survives.
 */
#include "world/territory/alliance_territory_border_generator.h"

#include <set>

#include "engine_test.h"
#include "platform/drawing/line_renderer.h"
#include "platform/drawing/mesh.h"
#include "platform/engine/scene_object.h"
#include "platform/system/random.h"

namespace game {
namespace {

using engine::Color;
using engine::Vector3;
using Generator = AllianceTerritoryBorderGenerator;

constexpr DisplayType kOccupied = DisplayType::Occupied;

// From a picture, the highest row first: a letter is an alliance, in capitals with invalid blocks.
BlockDict Draw(const std::vector<std::string>& picture, int left = 0) {
    BlockDict blocks;
    // The rows are turned over so that y grows upwards: in {"..", ".a"} the letter stands in row 1
    // of 2, so its block is (1, 2 - 1 - 1) = (1, 0).
    for (size_t row = 0; row < picture.size(); ++row)
        for (size_t x = 0; x < picture[row].size(); ++x)
            if (char name = picture[row][x]; name != '.')
                blocks.Set(left + static_cast<int>(x), static_cast<int>(picture.size() - 1 - row),
                           {std::tolower(name), std::islower(name) ? kOccupied : DisplayType::Invalid}, 1);
    return blocks;
}

std::string Borders(const BlockDict& blocks) {
    std::string text;
    TraceBorders(
        blocks, [](const BlockOwner&) { return true; },
        [&](const BlockOwner& owner, std::span<const BorderTurn> turns) {
            text += static_cast<char>(owner.aid);
            for (const BorderTurn& turn : turns)
                text += " " + std::to_string(turn.x) + "," + std::to_string(turn.y);
            text += "; ";
        });
    return text;
}

TEST(TerritoryBorders, TurnWhereTheAreasDo) {
    // With y upwards an outer border runs clockwise and a hole the other way round, so the owner's
    // blocks lie to the right of each side. Where blocks touch at a corner only, the border turns
    // around its own block: that keeps two areas apart but joins a hole to the outside. Valid and
    // invalid blocks of one alliance are bordered separately. In the last case the block in column
    // 399 has its right side at 400.
    struct Case {
        std::vector<std::string> picture;
        std::string borders;
        int left = 0;
    } cases[] = {
        {{"..", ".a"}, "a 1,1 2,1 2,0 1,0; "},
        {{"aaaaa"}, "a 0,1 5,1 5,0 0,0; "},
        {{"aaa", "a.a", "aaa"}, "a 0,3 3,3 3,0 0,0; a 2,2 1,2 1,1 2,1; "},
        {{"ab"}, "a 0,1 1,1 1,0 0,0; b 1,1 2,1 2,0 1,0; "},
        {{"aA"}, "a 0,1 1,1 1,0 0,0; a 1,1 2,1 2,0 1,0; "},
        // Two areas of one alliance that meet at a corner only.
        {{".a", "a."}, "a 0,1 1,1 1,0 0,0; a 1,2 2,2 2,1 1,1; "},
        // The hole opens to the outside at a corner.
        {{"aaa", "a.a", "aa."}, "a 0,3 3,3 3,1 2,1 2,2 1,2 1,1 2,1 2,0 0,0; "},
        {{"a"}, "a 399,1 400,1 400,0 399,0; ", 399},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.picture.front());
        EXPECT_EQ(Borders(Draw(c.picture, c.left)), c.borders);
    }
}

// Filling in between the borders of a crowded tile gives its blocks again.
TEST(TerritoryBorders, EncloseExactlyTheirBlocks) {
    BlockDict blocks;
    for (int y = 0; y < BlockDict::kSide; ++y)
        for (int x = 0; x < BlockDict::kSide; ++x)
            if (int aid = engine::Random::Range(0, 4)) blocks.Set(x, y, {aid, kOccupied}, 1);
    // For each alliance and block, how often a border goes up or down on its left.
    std::map<int64_t, std::vector<uint8_t>> sides;
    auto side = [&](int64_t aid, int x, int y) -> uint8_t& {
        auto& found = sides[aid];
        // Allocates on an alliance's first use and changes nothing later. A row has 401 places
        // because borders reach x = 400.
        found.resize(size_t{401} * 401);
        return found[static_cast<size_t>(y * 401 + x)];
    };
    TraceBorders(
        blocks, [](const BlockOwner&) { return true; },
        [&](const BlockOwner& owner, std::span<const BorderTurn> turns) {
            for (size_t i = 0; i < turns.size(); ++i) {
                const BorderTurn &from = turns[i], &to = turns[(i + 1) % turns.size()];
                ASSERT_TRUE((from.x == to.x) != (from.y == to.y));
                ASSERT_EQ(from.to, to.from);
                // A level side has equal y values and adds nothing; an upright one from y = 2 to 5
                // counts in rows 2, 3 and 4.
                for (int y = std::min(from.y, to.y); y < std::max(from.y, to.y); ++y)
                    ++side(owner.aid, from.x, y);
            }
        });
    // Along each row the upright sides passed so far are added up, and an odd sum means inside.
    // With sides at 2 and 5 the sum is 1 for blocks 2 to 4 and 2 from block 5 on.
    int wrong = 0;
    for (int64_t aid = 1; aid < 4; ++aid)
        for (int y = 0; y < BlockDict::kSide; ++y)
            for (int x = 0, crossed = 0; x < BlockDict::kSide; ++x)
                wrong += ((crossed += side(aid, x, y)) % 2 == 1) != (blocks.At(x, y).aid == aid);
    EXPECT_EQ(wrong, 0);
}

TEST(TerritoryBorders, BandsLieInside) {
    OverviewMeshData band;
    TraceBorders(
        Draw({"..", ".a"}), [](const BlockOwner&) { return true; },
        [&](const BlockOwner&, std::span<const BorderTurn> turns) {
            band = MakeBorderBand(turns, 0.05f, TilePlace{1, 2});
        });
    // A block is 0.3 wide and a tile 120. TilePlace{1, 2} shifts by one tile in z and two in x, so
    // turn (1, 1) lands at x = 240 + 0.3 and z = 120 + 0.3.
    std::vector<Vector3> corners{
        {240.3f, 0, 120.3f}, {240.6f, 0, 120.3f}, {240.6f, 0, 120}, {240.3f, 0, 120}};
    std::vector<Vector3> inner{
        {240.35f, 0, 120.25f}, {240.55f, 0, 120.25f}, {240.55f, 0, 120.05f}, {240.35f, 0, 120.05f}};
    // One outer and inner pair for the first turn, then four vertices for each of the first three
    // sides: 2 + 3 * 4 = 14.
    std::vector<Vector3> expected{corners[0], inner[0]};
    for (size_t i = 1; i < 4; ++i)
        expected.insert(expected.end(), {corners[i - 1], inner[i - 1], corners[i], inner[i]});
    ASSERT_EQ(band.vertices.size(), 14U);
    for (size_t i = 0; i < expected.size(); ++i)
        EXPECT_LT(Vector3::Distance(band.vertices[i], expected[i]), 1e-4f) << i;
    // Two triangles a side. The closing side has no vertices of its own: it joins the last pair,
    // 12 and 13, to the first, 0 and 1.
    EXPECT_EQ(band.triangles, (std::vector<int>{4,  3,  2,  5,  3,  4,  8, 7,  6,  9, 7,  8,
                                                12, 11, 10, 13, 11, 12, 0, 13, 12, 1, 13, 0}));
    EXPECT_EQ(band.uv.size(), 14U);
    EXPECT_EQ(band.uv[2], (engine::Vector2{0, 0}));
    EXPECT_EQ(band.uv[13], (engine::Vector2{1, 1}));
}

class TerritoryTest : public EngineTest {
  protected:
    TerritoryTest() {
        auto* map = engine::SceneObject::Create("map");
        auto* pool = engine::SceneObject::Create("item_pool", &map->GetTransform());
        for (const char* name : {"alliance_territory_border", "alliance_territory_invalid_border"}) {
            auto* item = engine::SceneObject::Create(name, &pool->GetTransform());
            item->Add<engine::LineRenderer>();
            item->Add<engine::MeshFilter>();
        }
        items = &engine::SceneObject::Create("item_root", &map->GetTransform())->GetTransform();
        borders = map->Add<Generator>();
    }

    // What lies on the map, by colour: the number of borders, and their points or triangles.
    std::map<std::string, int> Shown() const {
        std::map<std::string, int> shown;
        for (const engine::Transform* item : items->Children()) {
            auto* line = item->Owner().Get<engine::LineRenderer>();
            Color color = line->GetPropertyBlock().Get<Color>("_Color");
            std::string name = color == Color{1, 0, 0, 1}   ? "red "
                               : color == Color{0, 0, 1, 1} ? "blue "
                                                            : "white ";
            name += item->Name() == "alliance_territory_border" ? "valid" : "invalid";
            shown[name + " points"] += static_cast<int>(line->positions.size());
            shown[name + " triangles"] +=
                static_cast<int>(item->Owner().Get<engine::MeshFilter>()->OwnMesh().triangles.size()) / 3;
        }
        // Points and triangles are entered for each item, so the kind not in use leaves a zero
        // that has to go.
        std::erase_if(shown, [](const auto& entry) { return entry.second == 0; });
        return shown;
    }
    using Expected = std::map<std::string, int>;

    // One block each of the red and the blue alliance, an invalid one and one under construction.
    void SetFour() {
        // The lists run in parallel: x, y, alliance, sequence number, status. The blocks do not
        // touch, so each has a border of four turns. In the base view status 2 shows as valid in
        // the alliance's colour, 1 as invalid in white, and 3 as invalid in the alliance's colour.
        borders->SetData(0, 0, {1, 3, 5, 7}, {1, 1, 1, 1}, {10, 20, 10, 20}, {5, 5, 5, 5}, {2, 2, 1, 3},
                         {10, 20}, {"#FF0000FF", "#0000FFFF"});
    }

    Generator* borders;
    engine::Transform* items;
};

TEST_F(TerritoryTest, EachViewShowsItsBorders) {
    const Expected base{{"red valid points", 4},
                        {"blue valid points", 4},
                        {"white invalid points", 4},
                        {"blue invalid points", 4}};
    const Expected overview{
        {"red valid triangles", 8}, {"blue valid triangles", 8}, {"white valid triangles", 8}};
    borders->SetBaseView(true);
    SetFour();
    Frames(1);
    EXPECT_EQ(Shown(), base);
    borders->SetLineWidth(0.1f, 0, 0);
    Frames(2);
    EXPECT_EQ(Shown(), base) << "the overview's bands wait for their view";
    borders->SetBaseView(false);
    Frames(1);
    EXPECT_EQ(Shown(), overview);

    // Sequence number 4 is below the 5 that SetFour gave this block, so nothing changes.
    borders->SetIncData(0, 0, {3}, {1}, {10}, {4}, {2}, {}, {}, {}, {});
    Frames(1);
    EXPECT_EQ(Shown(), overview) << "older news";
    // With 6 the block at x = 3 goes to alliance 10, and the last two lists remove the blocks at x
    // = 1 and 5. No colours are sent, so red must be remembered.
    borders->SetIncData(0, 0, {3}, {1}, {10}, {6}, {2}, {}, {}, {1, 5}, {1, 1});
    Frames(1);
    EXPECT_EQ(Shown(), (Expected{{"red valid triangles", 8}}));
    borders->SetData(0, 0, {}, {}, {}, {}, {}, {}, {});
    Frames(1);
    EXPECT_EQ(Shown(), Expected()) << "an empty tile has no borders";

    // The player zooms out before the worker gets to the data, and in again.
    borders->SetBaseView(true);
    SetFour();
    borders->SetBaseView(false);
    Frames(1);
    EXPECT_EQ(Shown(), overview);
    borders->SetBaseView(true);
    Frames(1);
    EXPECT_EQ(Shown(), base);
}

TEST_F(TerritoryTest, BuildingsClaimTheirSurroundings) {
    borders->SetBaseView(true);
    // Equal claims: the older building keeps the overlap. The next one lies in a corner of the tile, and the
    // last one, an invalid one, in the tile before, from where it reaches in.
    borders->SetBuildingData(0, 0, {12, 10, 0, -1}, {10, 10, 0, 20}, {3, 2, 3, 3}, {20, 10, 10, 10},
                             {5, 5, 5, 5}, {9, 8, 7, 6}, {2, 2, 2, 1}, {10, 20}, {"#FF0000FF", "#0000FFFF"});
    Frames(1);
    EXPECT_EQ(Shown(),
              (Expected{{"red valid points", 8}, {"blue valid points", 4}, {"white invalid points", 4}}));
    // Sizes 2 and 3 both reach one block to each side. Divided by 0.3 the values are corners: 9 to
    // 12 for the second building, 12 to 14 for the first, which loses column 11 because 8 is older
    // than 9, 0 to 2 for the one in the corner, and 0 to 1 for the one reaching in.
    std::set<float> blue;
    for (const engine::Transform* item : items->Children())
        for (Vector3 point : item->Owner().Get<engine::LineRenderer>()->positions)
            blue.insert(point.x);
    EXPECT_EQ(blue, (std::set<float>{0, 0.3f, 0.6f, 2.7f, 3.6f, 4.2f}));

    borders->SetData(0, 0, {1, -1}, {1, 1}, {10, 10}, {9, 9}, {2, 2}, {10}, {"#FF0000FF"});
    Frames(1);
    EXPECT_EQ(Shown(), (Expected{{"red valid points", 4}})) << "a block beside the map is left out";
}

TEST_F(TerritoryTest, ManyBordersTakeSeveralFrames) {
    borders->SetBaseView(true);
    Generator::Ints x, y, status(250, 2);
    Generator::Longs aid(250, 10), seq(250, 1);
    for (int i = 0; i < 250; ++i) {
        x.push_back(i % 100 * 2);
        y.push_back(i / 100 * 2);
    }
    borders->SetData(0, 0, x, y, aid, seq, status, {}, {});
    // The 250 blocks do not touch, and at most 100 borders are added in a frame.
    for (int count : {100, 200, 250, 250}) {
        Frames(1);
        EXPECT_EQ(items->ChildCount(), count);
    }
}

TEST_F(TerritoryTest, ImpossibleDataIsRefused) {
    borders->SetBaseView(true);
    SetFour();
    Frames(1);
    const Expected before = Shown();
    engine::LogCapture log;
    // Five refusals with one log line each: lists of unequal length, a tile number of 3, unequal
    // lists of removals, a building of size 1 << 30, and 160001 blocks, one more than 400 * 400.
    borders->SetData(0, 0, {1, 2}, {1}, {10}, {9}, {2}, {}, {});
    borders->SetData(3, 0, {1}, {1}, {10}, {9}, {2}, {}, {});
    borders->SetIncData(0, 0, {}, {}, {}, {}, {}, {}, {}, {1, 1}, {1});
    borders->SetBuildingData(0, 0, {1}, {1}, {1 << 30}, {10}, {9}, {1}, {2}, {}, {});
    Generator::Ints many(160001);
    Generator::Longs long_many(160001);
    borders->SetData(0, 0, many, many, long_many, long_many, many, {}, {});
    EXPECT_EQ(log.Count("territory data refused"), 5);
    Frames(2);
    EXPECT_EQ(Shown(), before);
}

// Real threads: frames go on while borders are looked for.
struct RunningClock : engine::ManualClock {
    bool IsStepped() const override { return waits_for_threads; }
    bool waits_for_threads = false;
};

class BusyTerritoryTest : public TerritoryTest {
  protected:
    // A chequerboard: 20,000 borders.
    void SetMany() {
        Generator::Ints x, y, status;
        Generator::Longs aid, seq;
        for (int i = 0; i < 40000; i += 2) {
            // Odd rows are shifted by one: i = 202 gives x = 2 + 1 = 3 and y = 1. Blocks then meet
            // at corners only and keep separate borders.
            x.push_back(i % 200 + i / 200 % 2);
            y.push_back(i / 200);
            aid.push_back(10);
            seq.push_back(1);
            status.push_back(2);
        }
        borders->SetData(0, 0, x, y, aid, seq, status, {10}, {"#FF0000FF"});
    }
    RunningClock m_running;  // takes over from the stepped one
};

TEST_F(BusyTerritoryTest, ViewsMaySwitchMeanwhile) {
    for (int i = 0; i < 100; ++i) {
        borders->SetBaseView(i % 2 == 0);
        if (i % 10 == 0) SetMany();
        if (i % 3 == 0) borders->SetLineWidth(0.1f, 0, 0);
        Frames(1);
    }
    SetFour();
    borders->SetLineWidth(0.1f, 0, 0);
    borders->SetBaseView(false);
    const Expected overview{
        {"red valid triangles", 8}, {"blue valid triangles", 8}, {"white valid triangles", 8}};
    // Late results for the chequerboard must not stay on the map beside the four blocks.
    m_running.waits_for_threads = true;
    EXPECT_TRUE(FramesUntil([&] { return Shown() == overview; }));
}

TEST_F(BusyTerritoryTest, TheSceneMayEndMeanwhile) {
    // The second set arrives when the first may still be in work. Nothing is compared at the end:
    // the last frame just has to run without the destroyed generator.
    SetMany();
    SetMany();
    Frames(1);
    engine::Scene::DestroyNow(&borders->Owner());
    Frames(1);
}

}  // namespace
}  // namespace game
