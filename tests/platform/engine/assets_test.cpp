/*
 * Writes small content files and bundles into a temporary folder, loads them through Assets and
 * Bundle, and checks the objects, references and error reports that come out. The fixture makes
 * that folder the device's built-in content, so Write puts a file where Assets looks, while
 * WriteBundle packs a zip beside it. Loaded templates are objects that stay outside the scene;
 * Scene::Instantiate turns them into live copies. Expected mistakes are read back from a
 * LogCapture or from ContentFault::Told.
 */
#include "platform/engine/assets.h"

#include <algorithm>
#include <filesystem>

#include "engine_test.h"
#include "platform/drawing/material.h"
#include "platform/engine/animation.h"
#include "platform/engine/bundle.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/content_fault.h"
#include "platform/engine/curve.h"
#include "platform/system/device.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"
#include "temporary_folder.h"

namespace engine {
namespace {

// Has one field of each kind a template can fill: number, color, reference to a component, list of
// objects, asset and curve. The count of Created calls is left out of the description below, so no
// template sets it.
struct Lamp : Component {
    float power = 1;
    Color color;
    Ref<Lamp> next;
    std::vector<Ref<SceneObject>> lit;
    Ref<Sprite> glow;
    AnimationCurve flicker;
    int created = 0;
    void Created() override { created++; }
};

void Describe(Class<Lamp>& c) {
    c.Base<Component>()
        .Field("power", &Lamp::power)
        .Field("color", &Lamp::color)
        .Field("next", &Lamp::next)
        .Field("lit", &Lamp::lit)
        .Field("glow", &Lamp::glow)
        .Field("flicker", &Lamp::flicker);
}

// Makes the signature and the start of the header, enough for a size but without any pixels. The
// explicit length keeps the zero bytes, at which a plain C string would end. Width and height are
// big-endian numbers of four bytes; just their last bytes, 19 and 23, are filled, so sizes must
// stay below 256.
std::string Png(int width, int height) {
    std::string bytes("\x89PNG\r\n\x1A\n\0\0\0\x0DIHDR\0\0\0\0\0\0\0\0", 24);
    bytes[19] = static_cast<char>(width);
    bytes[23] = static_cast<char>(height);
    return bytes;
}

class AssetsTest : public EngineTest {
  protected:
    AssetsTest() {
        DescribeAll<Lamp>();
        // The described classes and the content folder must be in place before a test loads its
        // first asset.
        Device::Change([&](DeviceFacts& facts) { facts.builtin_folder = m_folder / "content"; });
    }
    // The device facts are reached through static calls and still name this test's folder, which
    // goes away with the fixture, so they are loaded anew.
    ~AssetsTest() override { Device::Load(""); }

    void Write(const std::string& file, const std::string& bytes) {
        std::filesystem::path path = m_folder / ("content/" + file);
        std::filesystem::create_directories(path.parent_path());
        ReplaceWholeFile(path, bytes);
    }
    // The map hands its entries over sorted by name, so a bundle has the same order on each run.
    // Returns the full path, ready for Bundle::Open.
    std::string WriteBundle(const std::string& file, const std::map<std::string, std::string>& assets) {
        ZipWriter writer(6);
        for (const auto& [name, bytes] : assets)
            writer.AddBytes(name, bytes);
        writer.MakeFile(m_folder / file);
        return m_folder / file;
    }

    TemporaryFolder m_folder;
};

TEST_F(AssetsTest, PathsLeaveOutExtensionAndLetterCase) {
    // The file begins with a UTF-8 byte order mark, which Text() is expected to leave out.
    Write("Config/game_config.json", "\xEF\xBB\xBF{}");
    Write("Lua/Main.lua", "return 1");
    Write("texture/icon.png", Png(8, 6));
    // Shares its path with the picture once the extension is gone. The type asked for decides:
    // Texture and Sprite find the png, SceneObject finds the template.
    Write("texture/icon.template.json", "{}");

    auto* config = Assets::Load<TextAsset>("config/Game_Config");
    ASSERT_TRUE(config);
    EXPECT_EQ(config->name, "game_config");
    EXPECT_EQ(config->Text(), "{}");
    EXPECT_EQ(Assets::Load<TextAsset>("Config/game_config"), config) << "the same object";
    EXPECT_EQ(Assets::Load<TextAsset>("Lua/Main.lua")->bytes, "return 1");

    EXPECT_EQ(Assets::Load<Texture>("texture/icon")->width, 8);
    EXPECT_EQ(Assets::Load<Sprite>("texture/icon")->rect, (Rectangle{0, 0, 8, 6}));
    EXPECT_EQ(Assets::Load<SceneObject>("texture/icon")->name, "icon");
    // A path must be complete and start inside the content folder: a bare file name, an empty
    // path, a leading slash, a way through the parent folder and the name of a folder all give
    // null.
    for (const char* missing :
         {"texture/none", "icon", "", "/texture/icon", "../content/texture/icon", "texture"})
        EXPECT_EQ(Assets::Load(missing, ClassOf<Object>()), nullptr) << missing;
    EXPECT_EQ(Assets::Load<AudioClip>("texture/icon"), nullptr);

    // Release destroys the shared object, so the reference to it turns empty and config must not
    // be used any more. The next Load reads the file again.
    Ref<TextAsset> held = config;
    Assets::Release(config);
    EXPECT_FALSE(held);
    EXPECT_EQ(Assets::Load<TextAsset>("config/game_config")->Text(), "{}");
}

TEST_F(AssetsTest, FoldersLoadInOrderAndDamageIsReported) {
    // Two folders on a file system that tells capitals apart, but one folder to LoadAll. The full
    // paths sort as Skill/b, Skill/more/c, skill/a, which gives "231"; folders further down are
    // included.
    Write("Skill/b.txt", "2");
    Write("skill/a.txt", "1");
    Write("Skill/more/c.txt", "3");
    Write("Skill/d.template.json", "{]");
    std::string texts;
    for (TextAsset* text : Assets::LoadAll<TextAsset>("skill"))
        texts += text->bytes;
    EXPECT_EQ(texts, "231") << "by path, capitals first";

    LogCapture log;
    EXPECT_TRUE(Assets::LoadAll<SceneObject>("Skill").empty());
    EXPECT_EQ(Assets::Load<SceneObject>("Skill/d"), nullptr);
    // One report comes from LoadAll, which leaves the damaged template out, and one from Load,
    // which returns null. A failed load isn't remembered as done.
    EXPECT_EQ(log.Count("asset Skill/d.template.json: "), 2);
}

TEST_F(AssetsTest, AssetsAreRecordsOrMedia) {
    // The length is given because the header contains zero bytes. The 4000 bytes of sound appended
    // to it make up the clip's 0.5 seconds.
    std::string wav(
        "RIFF\0\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1F\0\0\x40\x1F\0\0\1\0\x08\0data\xA0\x0F\0\0", 44);
    Write("music/ring.wav", wav + std::string(4000, '\x80'));
    Write("Shader/glow.asset.json",
          R"({"class": "Shader", "name": "Eff/Glow", "properties": {"_Power": 2}})");
    Write("materials/hot.asset.json",
          R"({"class": "Material", "shader": {"$asset": "shader/GLOW"}, "values": {"_Time": 3}})");
    Write(
        "animation/open.asset.json",
        R"({"class": "AnimationClip", "length": 1.5, "events": [{"time": 1, "method": "Ring", "text": "x"}]})");

    EXPECT_EQ(Assets::Load<AudioClip>("Music/ring")->length, 0.5F);
    auto* material = Assets::Load<Material>("materials/hot");
    // The material refers to its shader by file path, in which case doesn't matter, while
    // Shader::Find goes by the name inside the record.
    EXPECT_EQ(material->shader, Shader::Find("Eff/Glow"));
    EXPECT_EQ(material->Get<float>("_Power"), 2);
    Material* copy = material->Copy();
    copy->Set("_Power", 5);
    EXPECT_EQ(material->Get<float>("_Power"), 2);
    // 5 was set on the copy, 3 came along from the material's own values, and a property that
    // nobody declares reads as 0. The original keeps the shader's default of 2, so copies share no
    // values.
    EXPECT_EQ(copy->Get<float>("_Power") + copy->Get<float>("_Time") + copy->Get<float>("_None"), 8);
    EXPECT_EQ(Assets::Load<AnimationClip>("animation/open")->events.at(0).method, "Ring");
}

TEST_F(AssetsTest, SpritesAskForTheirAtlas) {
    Write("texture/sheet.png", Png(9, 9));
    Write("sprite/hat.asset.json", R"({"class": "Sprite", "atlas": "clothes"})");
    Write("atlas/clothes.asset.json",
          R"({"class": "SpriteAtlas", "sprites": [{"$asset": "atlas/pieces/hat"}]})");
    Write("atlas/pieces/hat.asset.json",
          R"({"class": "Sprite", "texture": {"$asset": "texture/sheet:Texture"}, "rect": [1, 2, 3, 4]})");
    // Keeps the callback beyond the request, so the test can answer late, with null, and more than
    // once.
    Function<void(SpriteAtlas*)> answer;
    SpriteAtlas::requested.Set([&](const std::string& name, const Function<void(SpriteAtlas*)>& callback) {
        EXPECT_EQ(name, "clothes");
        answer = callback;
    });
    auto* hat = Assets::Load<Sprite>("sprite/hat");
    // The sprite exists before its atlas does and stays without a picture until an answer brings
    // one.
    EXPECT_FALSE(hat->texture);
    // A null answer leaves the sprite waiting. The atlas then supplies its piece called "hat", and
    // the sprite takes over that piece's rectangle.
    answer(nullptr);
    answer(Assets::Load<SpriteAtlas>("atlas/clothes"));
    EXPECT_EQ(hat->rect, (Rectangle{1, 2, 3, 4}));
    Assets::Release(hat);
    // The callback outlives the sprite it was made for, and an answer after the release must do no
    // harm.
    answer(nullptr);
    // The handler refers to local variables of this test and must be gone before they are.
    SpriteAtlas::requested.Clear();
}

TEST_F(AssetsTest, TemplatesBecomeTreesWithTheirOwnReferences) {
    Write("texture/glow.png", Png(4, 4));
    // A component given as null is added with its default values, and null children count as none.
    // "arm:Lamp" means the Lamp on the child called arm.
    Write("prefab/lamp.template.json",
          R"({"components": {"Lamp": {"power": 3, "next": {"$object": "arm:Lamp"}}},
        "children": [{"name": "arm", "components": {"Lamp": null}, "children": null}]})");
    // Comments are accepted in templates. A list under a class name adds one component for each
    // entry, and an empty object path means the top of the template itself. The child comes from
    // another template, whose values stay unless they are given here: its power becomes 9.
    Write("prefab/street.template.json", R"({
        "position": [1, 2, 3], "scale": [2, 2, 2], "layer": 5, // a person may say why
        "components": {"Lamp": [{"power": 1}, {
            "power": 2, "enabled": false, "color": [1, 0.5, 0, 1], "next": {"$object": "first:Lamp"},
            "lit": [{"$object": "first/arm"}, {"$object": ""}], "glow": {"$asset": "texture/glow:Sprite"},
            "flicker": {"keys": [{"time": 0, "value": 0, "outTangent": 1}, {"time": 1, "value": 1, "inTangent": 1}]}}]},
        "children": [{"name": "first", "template": "prefab/lamp", "active": false,
                      "components": {"Lamp": {"power": 9}}}]})");

    auto* original = Assets::Load<SceneObject>("prefab/street");
    ASSERT_TRUE(original);
    SceneObject* street = Scene::Instantiate(*original);
    EXPECT_EQ(street->name, "street");
    EXPECT_EQ(street->GetTransform().LocalPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(street->layer, 5);
    std::vector<Component*> lamps = street->Components();
    ASSERT_EQ(lamps.size(), 2);
    auto* lamp = dynamic_cast<Lamp*>(lamps[1]);
    // Created runs for a component that is switched off, as long as its object is active.
    EXPECT_EQ(lamp->created, 1);
    EXPECT_FALSE(lamp->IsEnabled());
    EXPECT_EQ(lamp->color, (Color{1, 0.5F, 0, 1}));
    EXPECT_EQ(lamp->glow->texture->name, "glow");
    // Both tangents are 1 between (0, 0) and (1, 1), so the curve is a straight line and 0.25
    // gives 0.25.
    EXPECT_FLOAT_EQ(lamp->flicker.Evaluate(0.25F), 0.25F);

    SceneObject& first = street->GetTransform().GetChild(0)->Owner();
    EXPECT_EQ(lamp->next, first.Get<Lamp>()) << "in the copy, not in the template";
    EXPECT_EQ(lamp->lit.at(0), &first.GetTransform().GetChild(0)->Owner());
    EXPECT_EQ(lamp->lit.at(1), street);
    EXPECT_EQ(first.Get<Lamp>()->power, 9);
    // "arm:Lamp" was written in prefab/lamp and still means that file's own child, though its tree
    // now hangs below "street/first".
    EXPECT_EQ(first.Get<Lamp>()->next, first.GetTransform().GetChild(0)->Owner().Get<Lamp>())
        << "paths start at the file's own top";
    // The child is inactive from the start, so its component hasn't been created yet.
    EXPECT_EQ(first.Get<Lamp>()->created, 0);
    // The 9 was set on the nested copy; the template it came from keeps its 3.
    EXPECT_EQ(Assets::Load<Lamp>("prefab/lamp")->power, 3);
}

TEST_F(AssetsTest, MistakesInTemplatesAreNamedAndEndlessOnesRefused) {
    Write("a.template.json",
          R"({"colour": 1, "components": {"Lmap": {}, "Lamp": {"pwer": 1, "next": {"$object": "x"}}}})");
    Write("loop.template.json", R"({"children": [{"template": "loop"}]})");
    Write("window.template.json",
          R"({"children": [{"name": "row", "children": [{"name": "lamp", "positon": 1, "angles": "up"}]}]})");
    Write("shapes.template.json",
          R"({"children": [5, {"name": "lamp", "components": {"Lamp": 7}}, {"name": 3, "children": {}}]})");
    // The comma before the closing brace is the mistake, and it is noticed on the second line. The
    // report for "outer" has to lead there through the template it includes.
    Write("comma.template.json", "{\"tag\": \"x\",\n }");
    Write("outer.template.json", R"({"children": [{"template": "comma"}]})");
    // The callback captures nothing, so it writes to a static string. That string outlasts a run
    // of the test and is emptied for the next.
    static std::string s_told;
    s_told.clear();
    ContentFault::Told = [](const char* text) { s_told += std::string(text) + "\n"; };
    LogCapture log;
    auto* made = Assets::Load<SceneObject>("a");
    ASSERT_TRUE(made && made->Get<Lamp>()) << "the rest is there";
    for (const char* part : {"colour", "Lmap", "pwer", "no object \"x\""})
        EXPECT_TRUE(log.Contains(part)) << part;
    // A template that contains itself would have no end, so loading stops at a depth limit and
    // returns null, not a partial tree.
    EXPECT_EQ(Assets::Load("loop", ClassOf<Object>()), nullptr);
    EXPECT_TRUE(log.Contains("too deep"));
    s_told.clear();
    // The second round adds no line to the reports: there is one for outer, two for window and
    // four for shapes, seven in all. A child whose name is no text is listed as "object".
    for (int again = 0; again < 2; ++again) {
        EXPECT_FALSE(Assets::Load("outer", ClassOf<Object>()));
        EXPECT_TRUE(Assets::Load("window", ClassOf<Object>())) << "the rest is there";
        EXPECT_TRUE(Assets::Load("shapes", ClassOf<Object>()));
    }
    ContentFault::Told = nullptr;
    EXPECT_EQ(std::ranges::count(s_told, '\n'), 7) << s_told;
    for (const char* part :
         {"outer.template.json: comma: line 2",
          "window.template.json: \"window/row/lamp\": unknown entry \"positon\"",
          "\"window/row/lamp\": angles: ", "\"shapes\": a child that is no object",
          "\"shapes/lamp\": Lamp: its fields", "\"shapes/object\": name: ", "\"shapes/object\": children: "})
        EXPECT_NE(s_told.find(part), std::string::npos) << part << " in\n" << s_told;
}

TEST_F(AssetsTest, AssetsThatLeadBackToThemselvesLoadWithoutThat) {
    const char* scene =
        R"({"components": {"Lamp": {"power": 3, "next": {"$asset": "b:Lamp"}, "lit": [{"$asset": "b"}]}}})";
    Write("a.template.json", scene);
    Write("b.template.json", R"({"components": {"Lamp": {"power": 4, "next": {"$asset": "a:Lamp"}}}})");
    LogCapture log;
    auto* first = Assets::Load<SceneObject>("a")->Get<Lamp>();
    ASSERT_TRUE(first->next);
    EXPECT_EQ(first->next->power, 4);
    // The list asks for b again, but b is loaded by then, so the circle is reported once.
    EXPECT_EQ(first->lit.size(), 1u);
    // b is loaded while a is still unfinished, so its way back to a stays empty. Everything else
    // in both templates is kept.
    EXPECT_FALSE(first->next->next);
    EXPECT_EQ(log.Count("b.template.json: \"b\": Lamp.next: "), 1);
}

TEST_F(AssetsTest, BackgroundLoadsEndInALaterFrame) {
    Write("a.txt", "text");
    AssetRequest found = Assets::LoadInBackground("a");
    AssetRequest missing = Assets::LoadInBackground("b");
    // Even a missing asset isn't done at once; callers can rely on nothing happening before the
    // next frame. It then ends as done with null, which is how a failure shows.
    EXPECT_FALSE(found.IsDone() || missing.IsDone());
    EXPECT_EQ(found.Get(), nullptr);
    Frames(1);
    EXPECT_TRUE(found.IsDone() && missing.IsDone());
    EXPECT_EQ(found.Get(), Assets::Load<TextAsset>("a"));
    EXPECT_EQ(missing.Get(), nullptr);
}

TEST_F(AssetsTest, BundlesLoadByNameAndUnload) {
    Write("texture/shared.png", Png(2, 2));
    std::string path =
        WriteBundle("ui%login.assetbundle", {{"Login.template.json", R"({"components": {"Lamp": {
                                        "glow": {"$asset": "texture/shared:Sprite"}}}})"},
                                             {"icons/star.png", Png(3, 3)}});
    Bundle* bundle = Bundle::Open(path);
    Bundle* second = Bundle::Open(path);
    EXPECT_EQ(bundle->name, "ui%login");
    // Unlike Assets, a bundle finds an asset by its file name alone as well as by its path inside
    // the bundle. The name of a folder is no asset.
    EXPECT_TRUE(bundle->Contains("login") && bundle->Contains("star") && bundle->Contains("icons/star"));
    EXPECT_FALSE(bundle->Contains("icons"));
    EXPECT_EQ(bundle->Load("none", ClassOf<Object>()), nullptr);
    // The sprite lies outside the bundle; references in a bundle reach the built-in content.
    EXPECT_TRUE(bundle->Load<Lamp>("login")->glow);

    Ref<Texture> star = bundle->Load<Texture>("star");
    Ref<Texture> other = second->Load<Texture>("star");
    // Opening the same file twice gives two bundles, each with assets of its own, so one can be
    // unloaded without touching the other's.
    EXPECT_NE(star, other);
    AssetRequest late = bundle->LoadInBackground("star");
    Ref<Bundle> closed = bundle;
    // With true the loaded assets go together with the bundle, with false they stay. A background
    // load still under way at that moment ends with null.
    bundle->Unload(true);
    second->Unload(false);
    Frames(1);
    EXPECT_FALSE(closed || star || late.Get());
    EXPECT_TRUE(other);
}

TEST_F(AssetsTest, ShippedAndDamagedBundles) {
    std::string path = WriteBundle("a@b.assetbundle", {{"b.txt", std::string(1000, 'b')}});
    std::string bytes = ReadWholeFile(path);
    std::string scrambled = bytes;
    // Changes the first 50 bytes, the zip's beginning among them. Bundles in this form must open
    // like plain ones, from a file and from inside an application package.
    for (size_t i = 0; i < 50; ++i)
        scrambled[i] ^= 0x5D;
    ReplaceWholeFile(path, scrambled);
    ZipWriter application(6);
    application.AddBytes("assets/a.assetbundle", ReadWholeFile(path));
    application.MakeFile(m_folder / "app.apk");
    Bundle* packed = Bundle::Open("jar:file://" + m_folder / "app.apk" + "!/assets/a.assetbundle");
    EXPECT_EQ(packed->Load<TextAsset>("b")->bytes.size(), 1000u);

    Bundle* shipped = Bundle::Open(path);
    // An @ in the file name becomes % in the bundle's name.
    EXPECT_EQ(shipped->name, "a%b");
    EXPECT_EQ(shipped->Load<TextAsset>("b")->bytes.size(), 1000);

    // 30 bytes of entry header and the five of "b.txt" come first, so one flipped bit here damages
    // the packed data and not the name.
    bytes[36] ^= 1;  // in the packed text
    ReplaceWholeFile(path, bytes);
    EXPECT_THROW(Bundle::Open(path)->Load<TextAsset>("b"), InputOutputError);
    ReplaceWholeFile(path, "PK is not all");
    // A file cut short, a missing one and a folder. Open throws for each, while OpenInBackground
    // throws nothing and ends with null.
    for (const std::string& bad : {path, m_folder / "missing", m_folder.Path()}) {
        EXPECT_THROW(Bundle::Open(bad), InputOutputError);
        AssetRequest request = Bundle::OpenInBackground(bad);
        Frames(1);
        EXPECT_TRUE(request.IsDone());
        EXPECT_EQ(request.Get(), nullptr);
    }
}

}  // namespace
}  // namespace engine
