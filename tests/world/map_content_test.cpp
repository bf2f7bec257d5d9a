/*
 * Publishes files and models on the loader fixture's server, or writes them as builtin ones, and
 * checks what the map helpers make of them. Data files must come through byte for byte, and
 * richness data becomes a mesh. Models go into slots that show one at a time, even when a model
 * arrives after its slot was given something else. ZRMapUtil and ZRSvrMapUtil keep state between
 * calls, so published content needs Update and Start first, and the order of calls in a test
 * matters.
 */
#include "platform/drawing/mesh.h"
#include "resources/loader_test.h"
#include "world/describe_world.h"
#include "world/map/resource_richness_renderer.h"
#include "world/map/zr_map_util.h"
#include "world/map/zr_svr_map_util.h"

namespace game {
namespace {

using engine::SceneObject;

class MapContentTest : public LoaderTest {
  protected:
    // Builds 40 values for each column: 9 throughout row 1, 5 in row 0 of column 39 and 2
    // elsewhere. With 39 columns the 5 is absent and the data is too short to be drawn.
    static std::string Richness(int columns) {
        std::string text = R"({"richness":[)";
        for (int column = 0; column < columns; ++column) {
            text += column ? ",[" : "[";
            for (int row = 0; row < 40; ++row)
                text += (row ? "," : "") + std::to_string(column == 39 && row == 0 ? 5 : row == 1 ? 9 : 2);
            text += "]";
        }
        return text + "]}";
    }
    // Gives the name of the single model in the slot, or the number of models when there isn't
    // exactly one, so an empty slot reads "0".
    std::string Slot() const {
        const auto& models = m_place->GetTransform().Children();
        return models.size() == 1 ? models[0]->Name() : std::to_string(models.size());
    }
};

TEST_F(MapContentTest, DataFilesArriveAsTheyAre) {
    // The files are asked for below without their extension and the "---.force" ending. The
    // explicit length of 3 keeps the zero byte inside the data, where a plain literal would end
    // after "a".
    m_server.Publish("static_files", {{"village_pos_data_7.txt---.force", "1,2;3,4"},
                                      {"mid_data_7.bytes---.force", std::string("a\0b", 3)},
                                      {"res_richness_1.txt---.force", Richness(40)},
                                      {"res_richness_2.txt---.force", Richness(39)}});
    m_server.Publish("blocksample", {{"blockdata12.bytes---.force", "twelve"}});
    ASSERT_TRUE(Update());
    Start();
    EXPECT_EQ(ZRMapUtil::GetMapDataText("village_pos_data_7"), "1,2;3,4");
    EXPECT_EQ(ZRMapUtil::GetLandData("mid_data_", 7), std::string("a\0b", 3));

    ZRMapUtil::InitSamples(R"(["BlockData12"])");
    // The result is the number in the sample's name, not the size of its data, which is 6 bytes.
    // The data itself is kept for SampleBytes.
    EXPECT_EQ(ZRMapUtil::GetSampleBytes(0), 12);
    EXPECT_EQ(ZRMapUtil::SampleBytes(), "twelve");
    // An index past the list gives -1 and also drops the data of the sample before, so SampleBytes
    // can't hand out stale data.
    EXPECT_EQ(ZRMapUtil::GetSampleBytes(1), -1);
    EXPECT_EQ(ZRMapUtil::SampleBytes(), std::nullopt);
    // The release takes the list of samples with it: index 0 worked before and is now out of
    // range.
    ZRMapUtil::ReleaseSampleBytes();
    EXPECT_EQ(ZRMapUtil::GetSampleBytes(0), -1);

    auto* carpet = m_place->Add<ResourceRichnessRenderer>();
    // The reference is taken before anything is drawn, so both calls to Draw have to fill this
    // same mesh.
    const engine::Mesh& mesh = m_place->Add<engine::MeshFilter>()->OwnMesh();
    carpet->Draw(1);
    // Row 1 has no colour. The last square of row 0 has its own.
    ASSERT_EQ(mesh.vertices.size(), 39U * 40 * 4);
    EXPECT_EQ(mesh.uv.size(), mesh.vertices.size());
    // Squares lie row by row, four corners each, so square 39 is the last of row 0. At 3 units a
    // square it begins at x = 117 and its opposite corner is at (120, 3).
    EXPECT_EQ(mesh.vertices[39 * 4], (engine::Vector3{117, 0, 0}));
    EXPECT_EQ(mesh.vertices[39 * 4 + 2], (engine::Vector3{120, 0, 3}));
    EXPECT_EQ(mesh.uv[39 * 4], (engine::Vector2{0.1f, 0.6f}));
    EXPECT_EQ(mesh.uv[2], (engine::Vector2{0.4f, 0.9f}));
    engine::LogCapture log;
    carpet->Draw(2);
    EXPECT_TRUE(log.Contains("richness of map 2 refused"));
    // Refused data must also clear the mesh, or the squares of map 1 would stay on show for map 2.
    EXPECT_TRUE(mesh.vertices.empty());
}

TEST_F(MapContentTest, SlotsShowOneModel) {
    for (const char* path :
         {"PrefabAction/dragon", "PrefabAction/horse", "PrefabWild/wolf", "Server/a", "Server/b"})
        WriteBuiltin("ui/scene/worldmap/" + LowerCase(path) + ".template.json");
    Start();
    engine::Transform* slot = &m_place->GetTransform();
    ZRMapUtil::InitPrefabRoot(&SceneObject::Create("old")->GetTransform());
    std::string told;
    auto note = [&](engine::Transform* model) { told += model->Name() + " "; };
    ZRMapUtil::SetActionPrefab(slot, "dragon", note, "");
    engine::Ref<engine::Transform> dragon = slot->GetChild(0);
    // Asking again for the model on show keeps the object but still calls back, which is why
    // "dragon" is told twice.
    ZRMapUtil::SetActionPrefab(slot, "dragon", note, "");
    EXPECT_EQ(dragon, slot->GetChild(0));
    // There is no griffin, so the default stands in, and the callback gets the horse.
    ZRMapUtil::SetActionPrefab(slot, "griffin", note, "horse");
    EXPECT_EQ(Slot(), "horse");
    EXPECT_EQ(told, "dragon dragon horse ");
    // The replaced dragon has left the slot already, but the object itself is gone only after a
    // frame.
    Frames(1);
    EXPECT_FALSE(dragon);
    ZRMapUtil::SetWildPrefab(slot, "Wolf", note, {});
    engine::Ref<engine::Transform> wolf = slot->GetChild(0);
    ZRMapUtil::SetWildPrefab(slot, "Wolf", note, {});
    EXPECT_EQ(Slot(), "Wolf");
    EXPECT_EQ(slot->GetChild(0), wolf.Get()) << "it was there already";
    // An empty name clears the slot and calls nobody, so the list of names told doesn't grow.
    ZRMapUtil::SetWildPrefab(slot, "", note, {});
    EXPECT_EQ(Slot(), "0");
    EXPECT_EQ(told, "dragon dragon horse Wolf Wolf ");

    ZRSvrMapUtil::InitPrefabRoot(&SceneObject::Create("models")->GetTransform());
    const std::string path = "UI/Scene/WorldMap/Server/";
    ZRSvrMapUtil::SetPrefab(slot, path, "a");
    engine::Ref<engine::Transform> first = slot->GetChild(0);
    EXPECT_EQ(Slot(), "a");
    ZRSvrMapUtil::SetPrefab(slot, path, "B");
    EXPECT_EQ(Slot(), "B");
    // Unlike the dragon above, a server model that was replaced isn't destroyed: going back to "a"
    // brings the very same object.
    ZRSvrMapUtil::SetPrefab(slot, path, "a");
    EXPECT_EQ(slot->GetChild(0), first.Get()) << "it was kept";
}

TEST_F(MapContentTest, SpritesOutliveTheirSamples) {
    DescribeWorldMap();
    const std::string samples = "ui/scene/worldmap/samples";
    m_server.Publish("ui", {Bundle(samples, {{"hill.asset.json", R"({"class": "Sprite"})"},
                                             {"samples.template.json", R"({"components": {"SpriteRenderer":
                                                 {"sprite": {"$asset": "hill"}}}})"}})});
    ASSERT_TRUE(Update());
    Start();
    ResMgr::LoadPrefab(samples, {}, {}, m_place, {});
    ZRMapUtil::InitMapUnder(&m_place->GetTransform());
    // The samples are destroyed and the pool is emptied before a sprite is asked for, so only what
    // InitMapUnder took from them can still supply "hill".
    engine::Scene::DestroyNow(&m_place->GetTransform().GetChild(0)->Owner());
    ResMgr::ClearObjList("Prefab");
    auto* renderer = m_place->Add<engine::SpriteRenderer>();
    ZRMapUtil::SetMapSprite(&m_place->GetTransform(), "hill", {});
    EXPECT_TRUE(renderer->sprite);
    // Two holders keep the sprite in use, the map's own collection and the renderer. Both have to
    // let go before the pool can drop to 0.
    ZRMapUtil::UnInit();
    renderer->sprite = nullptr;
    Frames(1);
    ResMgr::ClearObjList("Prefab");
    EXPECT_EQ(ResMgr::Pool("Prefab")->GetUsedSize(), 0) << "nobody needs them any more";
}

TEST_F(MapContentTest, LateModelsStandOnlyWhereTheyAreWanted) {
    const std::string folder = "ui/scene/worldmap/";
    // These three have to come from the server and arrive late, while the builtin bear, b and cart
    // can be shown at once. Each slot below gets another mix of the two.
    m_server.Publish("ui", {Template(folder + "prefabwild/wolf", false), Template(folder + "server/a", false),
                            Template(folder + "prefabaction/army", false)});
    for (const char* path : {"prefabwild/bear", "server/b", "prefabaction/cart"})
        WriteBuiltin(folder + path + ".template.json");
    ASSERT_TRUE(Update());
    Start();
    engine::Transform& models = SceneObject::Create("models")->GetTransform();
    ZRSvrMapUtil::InitPrefabRoot(&models);
    engine::Transform* slots[8];
    for (engine::Transform*& slot : slots)
        slot = &SceneObject::Create("slot")->GetTransform();
    const auto wild = [&](int slot, const char* name) {
        ZRMapUtil::SetWildPrefab(slots[slot], name, {}, {});
    };
    const auto server = [&](int slot, const char* name) {
        ZRSvrMapUtil::SetPrefab(slots[slot], folder + "server/", name);
    };
    // The late wolf must not replace the bear in slot 0 nor fill slot 1, which was cleared after
    // asking. In slot 2 the late "a" must not push out "b".
    for (const char* name : {"wolf", "bear"})
        wild(0, name);
    for (const char* name : {"wolf", ""})
        wild(1, name);
    for (const char* name : {"a", "b"})
        server(2, name);
    wild(3, "wolf");
    server(3, "");
    // A default that stands in stays. Without one the model is shown when it has come.
    std::string told;
    for (const auto& [slot, default_name] : {std::pair(4, "cart"), {7, ""}})
        ZRMapUtil::SetActionPrefab(
            slots[slot], "army", [&](engine::Transform* model) { told += model->Name() + " "; },
            default_name);
    // Here the caller's own callback puts the model in place. The bear stands in while the wolf is
    // on its way, and it must still be there when the wolf has come.
    for (int slot : {5, 6})
        ZRMapUtil::GetPrefab(
            slots[slot], "wolf",
            [place = &slots[slot]->Owner()](engine::Object* wolf) {
                ZRMapUtil::AddWildChild(place, wolf, "wolf");
            },
            "", "bear");
    wild(6, "bear");
    const auto shown = [&](int slot) {
        std::string names;
        for (const engine::Transform* model : slots[slot]->Children())
            names += model->Name() + " ";
        return names;
    };
    // Slot 3 asked for the wolf, was cleared through the other helper and asks again. The wolf
    // must appear once, not once for each request.
    wild(3, "wolf");
    EXPECT_EQ(shown(4) + "," + shown(5) + "," + shown(6), "cart ,bear ,bear ");
    // Waits for a sign of each late model: the wolf in slot 3, "a" under the root of the server
    // models, where it is kept though no slot wants it, and the army in slot 7.
    ASSERT_TRUE(Until([&] { return !shown(3).empty() && models.Find("a") && !shown(7).empty(); }));
    EXPECT_EQ(shown(0) + "," + shown(1) + "," + shown(2) + "," + shown(3), "bear ,,b ,wolf ");
    EXPECT_EQ(shown(4) + "," + shown(5) + "," + shown(6), "cart ,bear ,bear ");
    EXPECT_EQ(told, "cart army ");
}

}  // namespace
}  // namespace game
