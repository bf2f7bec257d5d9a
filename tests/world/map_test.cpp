/*
 * Checks the map's camera, item pool, sprites, roads, marches and small meshes on objects built by
 * hand, without loading content. Positions are small round numbers, so the expected values can be
 * worked out on paper. Movement is checked by letting frames pass, each a tenth of a second unless
 * a test says otherwise. ZRMapUtil keeps its sprites in shared state: InitMapUnder has to run
 * before a sprite can be set by name, and the fixture's destructor clears up after each test.
 */
#include "platform/drawing/mesh.h"
#include "platform/engine/collider.h"
#include "platform/engine/scene_object.h"
#include "platform/tween/tween.h"
#include "toolkit_test.h"
#include "ui/widgets/zr_tab_group.h"
#include "world/map/camera_shake.h"
#include "world/map/city_edit_cell.h"
#include "world/map/map_item_pool.h"
#include "world/map/march_move_foot_materials.h"
#include "world/map/mini_map_view_zone_renderer.h"
#include "world/map/world_map_camera.h"
#include "world/map/world_march_road_util.h"
#include "world/map/zr_map_util.h"

namespace game {
namespace {

using engine::Scene;
using engine::SceneObject;
using engine::SpriteRenderer;
using engine::Transform;
using engine::Vector3;

class MapTest : public ToolkitTest {
  protected:
    MapTest() {
        engine::DescribeTween();
        // Twice as wide as high, so an orthographic camera of size 5 sees 20 by 10 units.
        engine::Screen::SetResolution(1000, 500, true);
    }
    // The sprites that InitMapUnder collects are held outside the fixture and would otherwise
    // reach into the next test.
    ~MapTest() override { ZRMapUtil::UnInit(); }

    static engine::Sprite* MakeSprite(const char* name, float width = 100) {
        auto* sprite = Scene::Make<engine::Sprite>();
        sprite->name = name;
        sprite->rect = {0, 0, width, 50};
        return sprite;
    }
    static std::string SpriteOf(const Transform* place) {
        auto* renderer = place->Owner().Get<SpriteRenderer>();
        return renderer->sprite ? renderer->sprite->name : "";
    }
};

TEST_F(MapTest, CameraKnowsWhatItSees) {
    auto* lens = Make<engine::Camera>("camera", nullptr, {20, 10, 12});
    lens->GetTransform().SetLocalAngles({90, 0, 0});
    lens->orthographic = true;
    lens->orthographicSize = 5;  // x from 10 to 30, z from 7 to 17
    auto* camera = lens->Owner().Add<WorldMapCamera>();
    auto* ground = Make<engine::BoxCollider>("ground", nullptr, {180, 0, 180});
    ground->size = {360, 0, 360};
    // The hill lies between the camera and the ground and fills the whole view. With pressRoot set
    // to the ground, rays must pass through it and hit at height 0.
    camera->pressRoot = &ground->GetTransform();
    Make<engine::BoxCollider>("hill", nullptr, {20, 3, 12})->size = {30, 1, 30};

    // Map coordinates are tenths of a unit with a margin of one on each side: x from 10 to 30
    // becomes 99 with a width of 200 + 2, z from 7 to 17 becomes 69 with a height of 100 + 2.
    EXPECT_EQ(camera->ViewZoneMapCoordsRect(), (engine::Rectangle{99, 69, 202, 102}));
    engine::Rectangle world = camera->ViewZoneWorldPosRect();
    EXPECT_NEAR(world.x, 9.9, 1e-4);
    EXPECT_NEAR(world.width, 20.1, 1e-4);
    EXPECT_NEAR(world.height, 10.2, 1e-4);
    EXPECT_NEAR(camera->CameraConstrainOffsetXMin(), 10, 1e-4);
    EXPECT_NEAR(camera->CameraConstrainOffsetXMax(), -10, 1e-4);
    EXPECT_NEAR(camera->CameraConstrainOffsetZMin(), 2.5, 1e-4);
    EXPECT_NEAR(camera->CameraConstrainOffsetZMax(), -2.5, 1e-4);
    EXPECT_EQ(camera->GetRayCastHitPos({500, 250}), (Vector3{20, 0, 12}));

    lens->GetTransform().SetLocalPosition({355, 10, 355});
    // The view reaches to x = 365, past the ground's edge at 360, so the coordinate is held at the
    // last one, 3599.
    EXPECT_EQ(camera->ViewZoneMapCoordsXMax(), 3599);
    lens->GetTransform().SetLocalPosition({-500, 10, 0});
    // With no ground in view the whole map is given as the zone, and a ray that hits nothing gives
    // the zero vector.
    EXPECT_EQ(camera->ViewZoneMapCoordsRect(), (engine::Rectangle{0, 0, 3599, 3599}));
    EXPECT_EQ(camera->GetRayCastHitPos({500, 250}), Vector3());
}

TEST_F(MapTest, PoolHandsOutCopies) {
    Transform* parent = MakeTransform("pool", nullptr);
    Transform* original = MakeTransform("Tree", parent);
    MapItemPool pool;
    pool.Init(parent, 1, 2);
    EXPECT_FALSE(original->Owner().IsActive());
    Transform* copies[] = {pool.GetItem("tree", false), pool.GetItem("TREE", false),
                           pool.GetItem("tree", true)};
    EXPECT_EQ(copies[1]->Name(), "TREE");
    EXPECT_TRUE(copies[0]->Owner().IsActive());
    // A copy finds its way back to its kind even when a prefix in brackets was put before its
    // name. Upper and lower case don't matter either.
    copies[0]->Owner().name = "[12][3]tree";
    engine::LogCapture log;
    copies[1]->SetLocalAngles({0, 90, 0});
    engine::Tween::MoveLocal(copies[1], {9, 9, 9}, 1);
    for (Transform* copy : copies)
        pool.AddItem(copy, false, 0);
    // The second return has to be ignored. Were the copy listed twice, the pool would later hand
    // one object to two owners.
    pool.AddItem(copies[0], false, 0);
    EXPECT_TRUE(log.Contains("given back twice"));
    engine::Ref<Transform> third = copies[2];
    Frames(1);
    EXPECT_FALSE(third) << "two are enough to wait";
    // The copy returned last comes out first. Copy 0 would come here if its second return had
    // counted.
    EXPECT_EQ(pool.GetItem("tree", false), copies[1]);
    Frames(2);
    // The move begun before the return would run for a second. It must end with the return, or it
    // would drag the copy away from its next owner.
    EXPECT_EQ(copies[1]->LocalPosition(), Vector3()) << "it has forgotten its way";
    EXPECT_EQ(copies[1]->Forward(), Vector3::Forward());
    // Destroys a copy that still waits in the pool. The next request has to pass over it, and must
    // not give out the original in its place.
    Scene::DestroyNow(&copies[0]->Owner());
    EXPECT_NE(pool.GetItem("tree", false), original);
    EXPECT_FALSE(pool.GetItem("bush", false));
    EXPECT_TRUE(log.Contains("[Error, GetItem !m_item_dict.ContainsKey:bush"));
    // Takes a path, of which the last part names the kind, again whatever its case.
    pool.TransHasDestroyed("map/items/Tree");
    EXPECT_FALSE(pool.HasItem("tree"));
}

TEST_F(MapTest, SpritesComeWithTheirPlaces) {
    Transform* samples = MakeTransform("samples", nullptr);
    Make<SpriteRenderer>("a", samples, {1, 2, 3})->sprite = MakeSprite("hill");
    Make<SpriteRenderer>("b", samples)->sprite = MakeSprite("worldmap_hive_line");
    engine::LogCapture log;
    Make<SpriteRenderer>("bare", samples);
    // Sprites are collected under their own names, not those of the objects that carry them. A
    // renderer without a sprite is logged and passed over.
    ZRMapUtil::InitMapUnder(samples);
    EXPECT_TRUE(log.Contains("srs[i].transform:bare"));

    Transform* place = &Make<SpriteRenderer>("place", nullptr)->GetTransform();
    ZRMapUtil::SetMapSprite(place, "hill", {});
    EXPECT_EQ(SpriteOf(place), "hill");
    // The place takes over the sample's local position together with its sprite.
    EXPECT_EQ(place->LocalPosition(), (Vector3{1, 2, 3}));
    // This name is unknown too but isn't logged as an error. It has to be checked before "sea",
    // since the log keeps what was written.
    ZRMapUtil::SetMapSprite(place, "0-00-10-x", {});
    EXPECT_FALSE(log.Contains("SetSprite Error name:"));
    ZRMapUtil::SetMapSprite(place, "sea", {});
    EXPECT_TRUE(log.Contains("SetSprite Error name:sea"));
    EXPECT_EQ(SpriteOf(place), "hill");

    Transform* item = MakeTransform("item", nullptr);
    for (const char* edge : {"left_root", "right_root", "top_root", "bottom_root"})
        Make<SpriteRenderer>(edge, item);
    // The first letters of the edges that show a line, in the order of the children: left, right,
    // top, bottom. Arrow 1 gives "lt". Arrows 0 and 9 give none, and 9 comes right after an arrow
    // that had one, so old lines must be removed too.
    const char* expected[] = {"", "lt", "rb", "rt", "lb", "t", "r", "l", "b", ""};
    for (int arrow = 0; arrow < 10; ++arrow) {
        ZRMapUtil::SetListHiveSp({item}, {""}, {arrow});
        std::string shown;
        for (const Transform* edge : item->Children())
            if (!SpriteOf(edge).empty()) shown += edge->Name()[0];
        EXPECT_EQ(shown, expected[arrow]) << arrow;
    }
    ZRMapUtil::SetHiveSp(item, {}, 1, "worldmap_hive_line");
    // An unknown name empties the edge, whereas SetMapSprite leaves the old sprite in its place.
    ZRMapUtil::SetHiveSp(item, {}, 1, "unknown");
    EXPECT_EQ(SpriteOf(item->Find("left_root")), "") << "the line of before is gone";
}

TEST_F(MapTest, RoadsAreOneStripOrTwoEnds) {
    Transform* samples = MakeTransform("samples", nullptr);
    Make<SpriteRenderer>("a", samples)->sprite = MakeSprite("foot", 2);
    ZRMapUtil::InitMapUnder(samples);
    Transform* road = MakeTransform("road", nullptr);
    Transform* short_tab = MakeTransform("short_tab_status", road);
    Transform* long_tab = MakeTransform("long_tab_status", road);
    road->Owner().Add<ZRTabGroup>()->m_trans_list = {short_tab, long_tab};
    Transform* strip = &Make<SpriteRenderer>("footprint_sp", short_tab)->GetTransform();
    Transform* left = &Make<SpriteRenderer>("left_sp", long_tab)->GetTransform();
    Transform* right = &Make<SpriteRenderer>("right_sp", long_tab)->GetTransform();
    for (Transform* place : {strip, left, right})
        place->Owner().Get<SpriteRenderer>()->SetMaterial(engine::Material::Create(nullptr));

    // A road of 9 units is a single strip: it lies at the middle, 4.5, and its sprite, 2 wide, is
    // stretched by 9 / 2. The speed goes into the strip's own material.
    ZRMapUtil::SetMoveFootprint(road, 0, 0, 0, 9, 0, 0, "foot", 30, 9, 3, 5);
    EXPECT_TRUE(short_tab->Owner().IsActive());
    EXPECT_FALSE(long_tab->Owner().IsActive());
    EXPECT_EQ(strip->LocalPosition(), (Vector3{4.5f, 0, 0}));
    EXPECT_EQ(strip->LocalScale(), (Vector3{4.5f, 1, 1}));
    EXPECT_EQ(strip->Owner().Get<SpriteRenderer>()->GetMaterial()->Get<float>("_Speed"), 3);

    // From here on the roads find ready materials and share them, so no speed is set on a material
    // of their own.
    auto* ready = Make<MarchMoveFootMaterials>("materials", nullptr);
    for (int i = 0; i < 6; ++i)
        ready->Materials.emplace_back(engine::Material::Create(nullptr));
    // A road of 20 units shows only its ends, each 4 long: centred at 2 and at 18, with the 2 wide
    // sprite scaled by 2.
    ZRMapUtil::SetMoveFootprint(road, 0, 0, 0, 20, 0, 0, "foot", 0, 20, -1.5f, 4);
    EXPECT_TRUE(long_tab->Owner().IsActive());
    EXPECT_EQ(left->LocalPosition(), (Vector3{2, 0, 0}));
    EXPECT_EQ(right->LocalPosition(), (Vector3{18, 0, 0}));
    EXPECT_EQ(left->LocalScale(), (Vector3{2, 1, 1}));
    EXPECT_EQ(left->Owner().Get<SpriteRenderer>()->SharedMaterial(), ready->Materials[4].Get());
    EXPECT_EQ(right->Owner().Get<SpriteRenderer>()->SharedMaterial(), ready->Materials[2].Get());
    ZRMapUtil::SetMoveFootprint(road, 0, 0, 0, 9, 0, 0, "foot", 0, 9, -3, 5);
    // With a shared material the strip gets its length through the renderer's size and not through
    // its scale, which must go back to one after the first call.
    EXPECT_EQ(strip->LocalScale(), Vector3::One());
    EXPECT_EQ(strip->Owner().Get<SpriteRenderer>()->size.x, 9);
    EXPECT_EQ(strip->Owner().Get<SpriteRenderer>()->SharedMaterial(), ready->Materials[1].Get());

    Transform* army = MakeTransform("army", nullptr);
    // 3 of 12 seconds are left, so three quarters of the way are done: 12 * 9 / 12 = 9.
    ZRMapUtil::SetActionMove(army, 0, 0, 0, 12, 0, 0, true, 3, 12);
    EXPECT_EQ(army->LocalPosition(), (Vector3{9, 0, 0}));
    engine::Time::SetScale(0);  // a battle is paused
    // 32 frames are 3.2 seconds, enough for the 3 that are left. Marches follow real time, so a
    // time scale of 0 must not hold them up.
    Frames(32);
    engine::Time::SetScale(1);
    EXPECT_EQ(army->LocalPosition(), (Vector3{12, 0, 0}));
    ZRMapUtil::SetActionMove(army, 0, 0, 0, 12, 0, 0, true, 12, 12);
    engine::Loop::Pause(true);  // the game lies in the background
    clock.Advance(5);
    engine::Loop::Pause(false);
    Frames(10);
    // 5 seconds in the background and 1 second of frames make 6 of 12, so the army stands at 6.
    // Time spent paused counts.
    EXPECT_NEAR(army->LocalPosition().x, 6, 0.01);
    army->SetLocalPosition({12, 0, 0});
    // Turned back on its way, it doesn't come out at its first target.
    ZRMapUtil::SetActionMove(army, 12, 0, 0, 0, 0, 0, false, 2, 2);
    // After one of its two seconds the army is halfway back, at 6, and is sent out again from
    // there. The old march has to end, or both would pull at it.
    Frames(10);
    ZRMapUtil::SetActionMove(army, 6, 0, 0, 12, 0, 0, false, 4, 4);
    engine::Tween::ShakePosition(army, 0.3f, {1, 1, 1});
    Frames(12);
    // 1.2 of 4 seconds on the way from 6 to 12 come to 7.8. The shake must neither stop the march
    // nor hold it back.
    EXPECT_GT(army->LocalPosition().x, 7.5f) << "it has trembled on its way";
    army->MoveLocal({0, 0.001f, 0});
    Frames(30);
    // The comparison is exact, so the nudge in y must be gone as well: the march ends on its
    // target and doesn't merely add up steps.
    EXPECT_EQ(army->LocalPosition(), (Vector3{12, 0, 0})) << "a script has touched its position on the way";
    ZRMapUtil::SetActionMove(army, 2, 0, 0, 12, 0, 0, true, 4, 0);
    // With a total of 0 there is no share of the way to work out, so the army waits at the start
    // of its road.
    EXPECT_EQ(army->LocalPosition(), (Vector3{2, 0, 0})) << "how long it takes isn't known";
    engine::Tween::MoveLocal(army, {9, 9, 9}, 2).SetLoops(-1);
    Frames(5);
    engine::Tween::Move(army, {7, 7, 7}, 2);  // begins with the next frame
    // Both an endless move under way and one that hasn't begun yet have to be dropped. The 2.5
    // seconds below are long enough for either to show if it were still alive.
    ZRMapUtil::SetActionMove(army, 2, 0, 0, 12, 0, 0, false, 1, 4);
    Frames(25);
    EXPECT_EQ(army->LocalPosition(), (Vector3{12, 0, 0})) << "marches wherever else it was led";
}

TEST_F(MapTest, SoldiersCatchUp) {
    Transform* center = MakeTransform("center", nullptr);
    Transform* soldier = MakeTransform("soldier", nullptr);
    // The soldier starts at 0 and its goal lies at x = behind. One call should take it as far as
    // moved and return there.
    struct Case {
        float behind, moved;
        // The same tiny gap counts as arrived only when the march stands still; on the move it is
        // closed, but the soldier isn't there yet. The step doesn't grow in proportion to the gap:
        // 0.018 for 0.07, but only 0.05 for 1.
        bool moving, there;
    } cases[] = {{0.0005f, 0, false, true},
                 {0.0005f, 0.0005f, true, false},
                 {0.07f, 0.018f, true, false},
                 {1, 0.05f, false, false}};
    for (const Case& c : cases) {
        soldier->SetPosition({});
        EXPECT_EQ(
            WorldMarchRoadUtil::UpdateSoldierPos({c.behind, 0, 0}, center, soldier, c.moving, 0.1f, 0.1f),
            c.there);
        EXPECT_NEAR(soldier->Position().x, c.moved, 1e-6) << c.behind;
    }
}

TEST_F(MapTest, ShakenCameraComesToRestWhereItWas) {
    auto* shake = Make<CameraShake>("camera", nullptr, {1, 2, 3});
    engine::Time::SetScale(0);
    // Each shake lasts 0.5 seconds and the next begins after 0.3, while the camera is still out of
    // place. If a shake took its start as the place of rest, the camera would wander off a little
    // each time. The time scale of 0 shows that shaking follows real time.
    for (int i = 0; i < 5; ++i) {
        ZRMapUtil::ShakeCamera(&shake->GetTransform(), 0.5f, 1, 1, 0, 10);
        Frames(3);
        EXPECT_NE(shake->GetTransform().LocalPosition(), (Vector3{1, 2, 3}));
    }
    Frames(13);
    EXPECT_EQ(shake->GetTransform().LocalPosition(), (Vector3{1, 2, 3}));
    shake->Shake(1, {1, 1, 0}, 10);
    Frames(3);
    shake->StopShake();
    // No frame passes between the stop and this check, so StopShake itself has to put the camera
    // back.
    EXPECT_EQ(shake->GetTransform().LocalPosition(), (Vector3{1, 2, 3}));
    engine::Time::SetScale(1);

    // Starting and stopping a shake both end another movement of the camera, which would otherwise
    // go on pulling it away from its place.
    for (const bool shakes : {true, false}) {
        const auto flight = engine::Tween::MoveLocal(&shake->GetTransform(), {9, 2, 3}, 1);
        shakes ? shake->Shake(0.1f, {1, 1, 0}, 10) : shake->StopShake();
        EXPECT_FALSE(flight.IsPlaying()) << shakes;
    }
}

TEST_F(MapTest, SmallMapShowsTheView) {
    auto* frame = Make<MiniMapViewZoneRenderer>("frame", nullptr);
    auto* filter = frame->Owner().Add<engine::MeshFilter>();
    frame->TopLeft = {0, 10, 0};
    frame->TopRight = {20, 10, 0};
    frame->BotRight = {20, 0, 0};
    frame->LineWidth = 1;
    // Drawing twice must replace the mesh and not add to it: four bars with 4 corners and 6
    // indices each make 16 and 24.
    for (int i = 0; i < 2; ++i)
        frame->Draw();
    const engine::Mesh& mesh = filter->OwnMesh();
    ASSERT_EQ(mesh.vertices.size(), 16U);
    EXPECT_EQ(mesh.triangles.size(), 24U);
    // The bars come in the order left, right, top, bottom, and their width reaches inwards: the
    // left one ends at x = 1, the right one begins at 19, the top one goes down to y = 9 and the
    // bottom one up to 1.
    EXPECT_EQ(mesh.vertices[2], (Vector3{1, 0, 0}));
    EXPECT_EQ(mesh.vertices[5], (Vector3{19, 10, 0}));
    EXPECT_EQ(mesh.vertices[10], (Vector3{20, 9, 0}));
    EXPECT_EQ(mesh.vertices[12], (Vector3{0, 1, 0}));
}

TEST_F(MapTest, EditGridShowsStates) {
    auto* grid = Make<CityEditCell>("grid", nullptr);
    auto* filter = Make<engine::MeshFilter>("mesh", &grid->GetTransform());
    grid->InitEditCell(3, 2, 2, 0.9f);
    const engine::Mesh& mesh = filter->OwnMesh();
    ASSERT_EQ(mesh.vertices.size(), 24U);
    // A cell of 2 units is drawn at 0.9 of its size, 1.8 wide, so the first one, centred on -2,
    // goes from -2.9 to -1.1.
    EXPECT_EQ(mesh.vertices[0], (Vector3{-2.9f, 0, -2.9f}));
    EXPECT_EQ(mesh.vertices[2], (Vector3{-1.1f, 0, -1.1f}));
    // The last of the 36 indices returns to the first corner of cell 5, which is vertex 5 * 4 =
    // 20.
    EXPECT_EQ(mesh.triangles[35], 20);
    // The last one lies beside the grid, and not in its next row.
    grid->UpdateUV({10000, 1001 * 10000 + 1001, 2 * 10000 + 1001},
                   {CityEditCell::Valid, 7, CityEditCell::None});
    // Finds the state whose four corners match the cell's part of the texture, or -1 if none does.
    auto state = [&](int cell) {
        for (int type : {0, 1, 2, 3})
            if (std::equal(mesh.uv.begin() + cell * 4, mesh.uv.begin() + cell * 4 + 4,
                           CityEditCell::GetUvsByType(type).begin()))
                return type;
        return -1;
    };
    // Cells that weren't named stay in state 1, and the unknown type 7 is shown as state 3.
    int expected[] = {3, 1, 1, 1, 1, 2};
    for (int cell = 0; cell < 6; ++cell)
        EXPECT_EQ(state(cell), expected[cell]) << cell;
    engine::LogCapture log;
    // 65536 * 65536 is 2^32, which comes out as 0 in 32 bits, so a check on the wrapped product
    // alone would let this grid through.
    grid->InitEditCell(1 << 16, 1 << 16, 1, 1);
    EXPECT_TRUE(log.Contains("edit grid refused"));
}

}  // namespace
}  // namespace game
