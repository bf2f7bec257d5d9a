/*
 * Drives the fog components and reads back the bytes, pixels and material values they leave
 * behind. The fixture makes objects with a material; a component puts its texture into the
 * material of its own object or of a child, so a test looks the texture up after adding the
 * component. Cell changes in WorldMapFog and RhombusGridFog are checked a frame or more later,
 * whereas FogExploreRange and Reset show their effect at once. The mask behind the rhombus fog is
 * also compared with a plain painter that starts anew from the whole list of cells, and the fog is
 * run with a worker thread that finishes late.
 */
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine_test.h"
#include "platform/drawing/pixel_texture.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/scene_object.h"
#include "platform/system/random.h"
#include "platform/tween/tween.h"
#include "world/fog/fog_explore_range.h"
#include "world/fog/fog_near_twinkle.h"
#include "world/fog/rhombus_grid_fog.h"
#include "world/fog/world_map_fog.h"

namespace game {
namespace {

using engine::Color;
using engine::PixelTexture;
using engine::SceneObject;

class FogTest : public EngineTest {
  protected:
    FogTest() { engine::DescribeTween(); }

    // An object with a material, inside the given one.
    static SceneObject* MakePicture(const char* name, SceneObject* parent = nullptr) {
        SceneObject* object = SceneObject::Create(name, parent ? &parent->GetTransform() : nullptr);
        object->Add<engine::MeshRenderer>()->SetMaterial(engine::Material::Create(nullptr));
        return object;
    }
    static engine::Material* MaterialOf(SceneObject* object) {
        return object->Get<engine::Renderer>()->GetMaterial();
    }
    // Null when the property holds no PixelTexture, which a test can use to show that a component
    // left a material alone.
    static PixelTexture* TextureOf(SceneObject* object, const char* property) {
        return dynamic_cast<PixelTexture*>(
            MaterialOf(object)->Get<engine::Ref<engine::Texture>>(property).Get());
    }
    // The index counts bytes along the row, so x is a pixel only in a mask with one byte per
    // pixel. Colours are read with GetPixel instead.
    static int Byte(PixelTexture* texture, int x, int y) { return texture->Row(y)[static_cast<size_t>(x)]; }
};

TEST_F(FogTest, WorldFogLiftsAndFalls) {
    SceneObject* object = MakePicture("fog");
    auto* fog = object->Add<WorldMapFog>();
    PixelTexture* mask = TextureOf(object, "_MaskTex");
    ASSERT_TRUE(mask);
    // The last cell, and one that would come out in the next row.
    fog->SetGridXYListVisible({399, 400, 5, 6, -1}, {399, 0, 7, 7, 3}, true, false, 0);
    // Covers (6, 7) again before any frame has passed, so the later of the two calls has to win.
    fog->SetGridXYListVisible({6}, {7}, false, false, 0);
    EXPECT_EQ(Byte(mask, 10, 14), 128) << "it shows in the next frame";
    Frames(1);
    int clear = 0;
    for (int y = 0; y < 800; ++y)
        for (int x = 0; x < 800; ++x) {
            // A cell is 2 by 2 bytes: (5, 7) fills columns 10 and 11 of rows 14 and 15. Taken as
            // plain indices in rows of 400, (400, 0) would clear (0, 1) and (-1, 3) would clear
            // (399, 2).
            bool is_clear = (x >= 798 && y >= 798) || (x / 2 == 5 && y / 2 == 7);
            EXPECT_EQ(Byte(mask, x, y), is_clear ? 0 : 128) << x << "," << y;
            clear += is_clear;
        }
    EXPECT_EQ(clear, 8);
    fog->Reset();
    EXPECT_EQ(Byte(mask, 10, 14), 128);
    engine::LogCapture log;
    // Two x values with a single y can't be paired, so the call is refused with a log line.
    fog->SetGridXYListVisible({1, 2}, {1}, true, false, 0);
    EXPECT_TRUE(log.Contains("fog cells refused"));
}

TEST_F(FogTest, MembersWorkBeforeTheFirstActivation) {
    SceneObject* object = MakePicture("fog");
    SceneObject* child = MakePicture("child", object);
    // The components are added while the object is inactive, so the calls reach them before their
    // first activation. What was asked for then must still show afterwards.
    object->SetActive(false);
    object->Add<WorldMapFog>()->SetGridXYListVisible({0}, {0}, true, false, 0);
    object->SetActive(true);
    Frames(1);
    EXPECT_EQ(Byte(TextureOf(object, "_MaskTex"), 0, 0), 0);
    object->SetActive(false);
    object->Add<FogExploreRange>()->SetGridXYListVisible(2, {0}, {0});
    object->SetActive(true);
    EXPECT_EQ(Byte(TextureOf(child, "_MaskTex"), 0, 0), 0);
    // A cell of the explore range is 5 bytes wide, so byte 5 already belongs to cell (1, 0), which
    // wasn't listed.
    EXPECT_EQ(Byte(TextureOf(child, "_MaskTex"), 5, 0), 255);
}

TEST_F(FogTest, CellsAndObjectsFlashTogether) {
    SceneObject* object = SceneObject::Create("fog");
    SceneObject* picture = MakePicture("picture", object);
    object->SetActive(false);
    auto* fog = object->Add<WorldMapFog>();
    fog->curve = engine::AnimationCurve::Linear(0, 0, 1, 1);
    // Each entry goes from its first colour to its second within its number of seconds. After one
    // second type 0 has green at 1/2, while type 1 has red at 1/4 and green at 0, so the checks
    // below can tell the two apart.
    fog->color_list = {{Color{0, 0, 0, 0}, Color{1, 1, 1, 1}, 2}, {Color{0, 0, 0, 0}, Color{1, 0, 0, 1}, 4}};
    object->SetActive(true);
    PixelTexture* flashes = TextureOf(picture, "_FlashTex1");
    SceneObject* marker = MakePicture("marker");
    auto* near_fog = SceneObject::Create("near")->Add<FogNearTwinkle>();

    auto now = static_cast<float>(engine::Time::RealSinceStart());
    fog->SetGridXYListTwinkle({1, 400}, {0, 0}, 1, now, true);
    near_fog->SetGridTwinkle({&marker->GetTransform()}, 9, {now}, {0.25f}, {0.5f}, true);
    Frames(1, 1);
    // Pixel (0, 0) lies in no flashing cell and gives the colour at rest. Cell (1, 0) covers
    // pixels 2 and 3 of rows 0 and 1. Cell (400, 0) would begin just past the end of row 0, which
    // in memory is pixel (0, 1).
    const Color kRest = flashes->GetPixel(0, 0);
    EXPECT_NEAR(kRest.r, 0.5, 0.01);
    EXPECT_NEAR(flashes->GetPixel(2, 1).r, 0.25, 0.01);
    EXPECT_EQ(flashes->GetPixel(0, 1), kRest) << "a cell outside doesn't come back in on the other side";
    EXPECT_NEAR(MaterialOf(marker)->Get<Color>("_Color").g, 0.5, 0.01) << "unknown types flash like type 0";
    EXPECT_EQ(MaterialOf(marker)->Get<engine::Vector4>("_FlashOffset"), (engine::Vector4{0.25f, 0.5f, 0, 0}));

    fog->ClearTwink(1);
    near_fog->ClearTwink(&marker->GetTransform());
    Frames(1);
    EXPECT_EQ(flashes->GetPixel(2, 1), kRest);
    EXPECT_EQ(MaterialOf(marker)->Get<Color>("_Color"), WorldMapFog::kNoTwinkleColor);

    near_fog->SetGridTwinkle({&marker->GetTransform()}, 9, {now}, {0}, {0}, true);
    Frames(1, 0.5);
    near_fog->Owner().SetActive(false);
    // Clearing must also work while the component is inactive. If the marker stayed in its list,
    // the next active frame would write over the red set below.
    near_fog->ClearTwink(&marker->GetTransform());
    MaterialOf(marker)->Set("_Color", Color{1, 0, 0, 1});  // it is something else now
    near_fog->Owner().SetActive(true);
    Frames(1);
    EXPECT_EQ(MaterialOf(marker)->Get<Color>("_Color"), (Color{1, 0, 0, 1}));
}

// The whole picture again from the list of cells, as plainly as possible.
class PlainRhombusMask {
  public:
    // Stamps the cells in list order and then smooths the picture. Stamps of neighbouring cells
    // overlap and the later one overwrites, so the list must keep the order in which the mask
    // first saw the cells.
    std::vector<float> Paint(const std::vector<RhombusMask::Change>& cells) const {
        constexpr int kWidth = 513, kHeight = 321;
        constexpr float kCell = 4.251554f;
        std::vector<float> alpha(size_t{kWidth} * kHeight, 1);
        auto at = [&](int x, int y) -> float& {
            return alpha[static_cast<size_t>(std::clamp(y, 0, kHeight - 1) * kWidth +
                                             std::clamp(x, 0, kWidth - 1))];
        };
        for (const auto& cell : cells) {
            auto x = static_cast<float>(cell.x), y = static_cast<float>(cell.y);
            // Cell (45, 45) gives (22.5 + 22) * 4.2516 - 191.32 = -2.13, rounded to -2, so column
            // 254; its row term is 0, so row 160. The tests of RhombusGridFog look at these
            // pixels.
            int middle = static_cast<int>(std::nearbyint((x / 2 + (y - 1) / 2) * kCell - 45 * kCell)) + 256;
            int row = static_cast<int>(std::nearbyint(((y - 1) / 2 - (x - 1) / 2) * kCell / 2)) + 160;
            // The stamp has three pixels in its upper and lower rows and four in the middle one,
            // which reaches two to the left. Pixels off the picture are skipped, since clamping
            // would pile them up on the border.
            for (int i = -1; i <= 1; ++i)
                for (int j = i == 0 ? -2 : -1; j <= 1; ++j)
                    if (middle + j >= 0 && middle + j < kWidth && row + i >= 0 && row + i < kHeight)
                        at(middle + j, row + i) = cell.alpha;
        }
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x) {
                // The smoothing works in place: neighbours above and to the left are smoothed
                // already, those to the right and below aren't. A second buffer would give other
                // numbers. Neighbours of 0.5 or less count 0.2 less than they are, so the sum can
                // fall below 0 and is cut off there.
                float sum = at(x, y);
                for (int i = -1; i <= 1; ++i)
                    for (int j = -1; j <= 1; ++j)
                        if (i != 0 || j != 0)
                            sum += at(x + j, y + i) > 0.5f ? at(x + j, y + i) : at(x + j, y + i) - 0.2f;
                at(x, y) = std::max(0.0f, sum) / 9;
            }
        return alpha;
    }
};

TEST_F(FogTest, RhombusMaskIsTheSameHoweverItCameAbout) {
    RhombusMask mask;
    std::vector<RhombusMask::Change> cells;  // in the order in which they were first set
    for (int round = 0; round < 30; ++round) {
        std::vector<RhombusMask::Change> changes;
        // Blocks seven cells wide, from 1 cell in the first round to 146 in the last, may start at
        // negative coordinates and overlap those of earlier rounds.
        int x = engine::Random::Range(-5, 95), y = engine::Random::Range(-5, 95);
        for (int i = 0; i < 1 + round * 5; ++i)
            changes.push_back({x + i % 7, y + i / 7, engine::Random::Range(0.0f, 1.0f)});
        for (const auto& change : changes) {
            // A known cell takes the new alpha but keeps its place in the list, because the place
            // decides which stamp lies on top.
            auto known = std::ranges::find_if(
                cells, [&](const auto& cell) { return cell.x == change.x && cell.y == change.y; });
            if (known == cells.end())
                cells.push_back(change);
            else
                known->alpha = change.alpha;
        }
        // The list of cells isn't emptied along with the mask: the next Apply has to bring the
        // earlier cells back.
        if (round == 20) mask.Reset();
        mask.Apply(changes);
        std::vector<float> expected = PlainRhombusMask().Paint(cells);
        int wrong = 0;
        for (int row = 0; row < RhombusMask::kHeight; ++row)
            for (int column = 0; column < RhombusMask::kWidth; ++column)
                wrong +=
                    std::abs(mask.Row(row)[static_cast<size_t>(column)] -
                             expected[static_cast<size_t>(row * RhombusMask::kWidth + column)] * 255) > 0.51;
        ASSERT_EQ(wrong, 0) << "round " << round;
    }
}

TEST_F(FogTest, RhombusFogSpreadsFromItsStart) {
    SceneObject* object = MakePicture("fog");
    auto* fog = object->Add<RhombusGridFog>();
    PixelTexture* mask = TextureOf(object, "_MaskTex");
    fog->SetGridXYListVisible({45}, {45}, true, false, -1);
    Frames(2);
    EXPECT_EQ(Byte(mask, 254, 160), 0);
    // One pixel left of the stamp's middle the smoothing leaves a sum of about 1.10, and 1.10 / 9
    // * 255 is 31. At the middle itself the sum is negative and becomes 0.
    EXPECT_EQ(Byte(mask, 253, 160), 31);
    EXPECT_EQ(Byte(mask, 251, 158), 255);

    fog->Reset();
    EXPECT_EQ(Byte(mask, 254, 160), 255);
    // This cell is painted about 75 columns further left, so it can't be what clears column 254
    // again.
    fog->SetGridXYListVisible({10}, {45}, true, false, -1);
    Frames(2);
    EXPECT_EQ(Byte(mask, 254, 160), 0) << "what was clear before comes back with the next change";

    // A field of cells, from its middle.
    std::vector<int32_t> x, y;
    for (int i = 0; i < 15 * 15; ++i) {
        x.push_back(60 + i % 15);
        y.push_back(38 + i / 15);
    }
    auto brightness = [&](int cell_x, int cell_y) {
        // The painter's formula multiplied out: 2.1258 is half of 4.2516, 1.0629 a quarter and
        // 191.32 is 45 times it. Cell (67, 45) gives column 300 and row 136. The cast cuts off
        // where the painter rounds to 301 and 137, but the pixel is still in the stamp.
        return Byte(mask, static_cast<int>(256 + (cell_x + cell_y - 1) * 2.1258f - 191.32f),
                    static_cast<int>(160 + (cell_y - cell_x) * 1.0629f));
    };
    // The start is packed as x * 10000 + y, so 670045 is the middle of the field. After 0.4
    // seconds the middle is nearly clear and the cell six steps away both ways still lags behind;
    // after 1.3 seconds that one is clear too.
    fog->SetGridXYListVisible(x, y, true, true, 67 * 10000 + 45);
    Frames(4, 0.1);
    EXPECT_LT(brightness(67, 45), 60);
    EXPECT_GT(brightness(61, 39), 100);
    Frames(9, 0.1);
    EXPECT_EQ(brightness(61, 39), 0);
    fog->SetGridXYListVisible(x, y, false, true, 67 * 10000 + 45);
    Frames(3, 0.1);
    // Stopped after 0.3 seconds, the spread must not leave the middle half covered.
    fog->StopTween();
    Frames(2, 0.1);
    EXPECT_EQ(brightness(67, 45), 255) << "hidden for good";

    fog->SetGridXYListVisible(x, y, true, true, 67 * 10000 + 45);
    Frames(3, 0.1);
    // The first 90 entries are six rows of 15, y from 38 to 43. So (67, 40) is closed at once in
    // the midst of the spread, and (67, 49) has to go on opening.
    std::vector<int32_t> closed_x(x.begin(), x.begin() + 90), closed_y(y.begin(), y.begin() + 90);
    fog->SetGridXYListVisible(closed_x, closed_y, false, false, -1);
    Frames(13, 0.1);
    EXPECT_EQ(brightness(67, 40), 255) << "closed while the others opened";
    EXPECT_EQ(brightness(67, 49), 0);
}

// Until all threads but this one wait for work.
void WaitForOtherThreads() {
    for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
        if (thread.path().filename() == std::to_string(gettid())) continue;
        const auto works = [&] {
            std::string state;
            // The state letter follows the thread's name, which stands in parentheses; S means
            // that it sleeps. The calling thread is left out above, since it is running and the
            // loop would wait for itself.
            std::getline(std::ifstream(thread.path() / "stat"), state);
            return state.find(") S ") == std::string::npos;
        };
        while (works())
            std::this_thread::yield();
    }
}

TEST_F(FogTest, RhombusFogSpreadsAlsoWhenItsThreadTakesTime) {
    struct RunningClock : engine::ManualClock {
        bool IsStepped() const override { return false; }
    } running;  // takes over from the stepped one
    SceneObject* object = MakePicture("fog");
    auto* fog = object->Add<RhombusGridFog>();
    PixelTexture* mask = TextureOf(object, "_MaskTex");
    std::vector<int32_t> x, y;  // enough work to outlast the frame that posts it
    for (int i = 0; i < 90 * 90; ++i) {
        x.push_back(i % 90);
        y.push_back(i / 90);
    }
    fog->SetGridXYListVisible(x, y, true, true, 45 * 10000 + 45);
    int steps = 0;
    for (int i = 0; i < 12; ++i) {
        const int before = Byte(mask, 254, 160);
        running.Advance(0.03);
        engine::Loop::RunFrame();
        steps += Byte(mask, 254, 160) < before;
        // The wait comes after the mask was read: the frame has run while the worker could still
        // be busy, and the next frame finds the result ready.
        WaitForOtherThreads();
    }
    // One in each frame but the first two, or two at once where the thread was quick.
    EXPECT_GE(steps, 5);
}

TEST_F(FogTest, ExploreRangeLeavesItsCellsOut) {
    SceneObject* object = SceneObject::Create("range");
    SceneObject* picture = MakePicture("picture", object);
    SceneObject* background = MakePicture("background", object);
    auto* range = object->Add<FogExploreRange>();
    // With 4 cells a side, (4, 0) lies just outside and would come out as (0, 1) if it were turned
    // into an index unchecked.
    range->SetGridXYListVisible(4, {1, 4}, {2, 0});
    PixelTexture* mask = TextureOf(picture, "_MaskTex");
    EXPECT_FALSE(TextureOf(background, "_MaskTex"));
    EXPECT_EQ(mask->width, 20);
    for (int y = 0; y < 20; ++y)
        for (int x = 0; x < 20; ++x)
            EXPECT_EQ(Byte(mask, x, y), x / 5 == 1 && y / 5 == 2 ? 0 : 255);
    // The same size keeps the texture, but the cells left out before must be covered again.
    range->SetGridXYListVisible(4, {}, {});
    EXPECT_EQ(TextureOf(picture, "_MaskTex"), mask);
    EXPECT_EQ(Byte(mask, 5, 10), 255);
    engine::LogCapture log;
    // Five bytes for each of 2^30 cells don't fit an int, so the size has to be refused before a
    // texture is made.
    range->SetGridXYListVisible(1 << 30, {}, {});
    EXPECT_TRUE(log.Contains("explore range refused"));
    range->SetGridXYListVisible(3, {}, {});
    EXPECT_EQ(TextureOf(picture, "_MaskTex")->width, 15);
}

}  // namespace
}  // namespace game
