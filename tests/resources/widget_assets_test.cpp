/*
 * Checks that views, icons, sprites and scenes end up with the right assets, whether these are
 * builtin, already installed or still to be fetched. The tests call ResMgr and then look at two
 * places: the component that shows the asset, and the pool that owns it. Two rules run through
 * them: an asset on display survives unloading and clearing of its pool, and a slow load never
 * replaces a picture asked for later. Pictures of different sizes or names tell which load won.
 * Device facts are changed before Start() where the choice depends on the hardware.
 */
#include "loader_test.h"
#include "platform/drawing/particle_system.h"
#include "platform/engine/animator.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_picture.h"
#include "resources/icon_holder.h"
#include "resources/tier_components.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Texture;
using engine::UITexture;

// Lets a test set directly which icon the widget wants, apart from what is being loaded for it.
struct Icon : IconHolder {
    std::string name;
    const std::string& IconName() const override { return name; }
};
void Describe(engine::Class<Icon>& c) {
    c.Base<engine::Component>().Field("name", &Icon::name);
}

class WidgetAssetsTest : public LoaderTest {
  protected:
    WidgetAssetsTest() { engine::DescribeAll<Icon>(); }

    void Show(const std::string& icon, bool synchronous = true) const {
        // The name is set before the load begins, because a picture that arrives late is judged by
        // what the holder wants at that moment.
        m_place->GetOrAdd<Icon>()->name = icon;
        ResMgr::LoadIcon(&m_place->GetTransform(), icon, "", false, {}, synchronous);
    }
    void StandIn(const std::string& icon) const {
        ResMgr::LoadIcon(&m_place->GetTransform(), icon, "", true, {}, false);
    }
    // Gives an empty string both when there is no widget and when the widget has no texture.
    std::string Shown() const {
        const auto* widget = m_place->Get<UITexture>();
        return widget && widget->mainTexture ? widget->mainTexture->name : "";
    }
};

TEST_F(WidgetAssetsTest, ViewsGetTheRealFontsAndAtlases) {
    const std::string font = R"({"class": "Font"})";
    WriteBuiltin("font/plain.asset.json", font);
    WriteBuiltin("font/fat.asset.json", font);
    WriteBuiltin("prefab/ui/label_font.template.json", R"({"children": [
        {"name": "label", "components": {"UILabel": {"trueTypeFont": {"$asset": "font/plain"}}}},
        {"name": "label_bold", "components": {"UILabel": {"trueTypeFont": {"$asset": "font/fat"}}}}]})");
    WriteBuiltin("ref/main_ref.template.json", R"({"components": {"UIAtlas": {}}})");
    WriteBuiltin("atlas/main.template.json",
                 R"({"children": [{"name": "main", "components": {"UIAtlas": {}}}]})");
    WriteBuiltin("prefab/ui/shop.template.json", R"({"children": [
        {"name": "title", "components": {"UILabel": {"fontStyle": 1}}},
        {"name": "text", "active": false, "components": {"UILabel": {}}},
        {"name": "picture", "components": {"UISprite": {"atlas": {"$asset": "ref/main_ref:UIAtlas"}}}}]})");
    // A new start has other pools, and needs the fonts again.
    for (int start = 0; start < 2; ++start) {
        Start();
        // The mixed-case path must find the file written in lower case. The labels name no font of
        // their own: fontStyle 1 gets the font of label_bold, the other label that of label, even
        // though its object is inactive.
        ResMgr::LoadView("Prefab/UI/Shop", NoteCopy(), nullptr, m_place);
        // m_copies is not emptied between rounds, so it holds one copy after the first and two
        // after the second.
        ASSERT_EQ(m_copies.size(), start + 1U);
        const engine::Transform& view = m_copies.back()->GetTransform();
        const auto font_of = [&](const char* label) {
            return view.Find(label)->Owner().Get<engine::UILabel>()->trueTypeFont->name;
        };
        EXPECT_EQ(font_of("title"), "fat");
        EXPECT_EQ(font_of("text"), "plain");
        // The view refers to the atlas in ref/main_ref, which loading replaces with the one named
        // main.
        EXPECT_EQ(view.Find("picture")->Owner().Get<engine::UISprite>()->atlas->Name(), "main");
        engine::Scene::DestroyNow(m_copies.back().Get());
        ResMgr::UnInit();
    }
}

TEST_F(WidgetAssetsTest, IconsComeFromThePackageOrTheApplication) {
    WriteBuiltin("texture/1000-1.png", Png(8, 8));
    WriteBuiltin("texture/Hat.png", Png(8, 8));
    m_server.Publish("dyn_resource_icon", {Bundle("icon_sword", {{"icon_sword.png", Png(9, 9)}}),
                                           Bundle("bg_sea", {{"bg_sea.png", Png(9, 9)}}, false)});
    ASSERT_TRUE(Update());
    Start();
    EXPECT_EQ(ResMgr::GetPreDownloadDynIconList(), (Names{"icon_sword", "bg_sea"}));
    Show("icon_sword");
    // A texture from a package carries the prefix dyn_ in its name, a builtin one does not; this
    // tells the two sources apart.
    EXPECT_EQ(Shown(), "dyn_icon_sword");
    ResMgr::UnLoadIcon("icon_sword");
    EXPECT_EQ(Shown(), "dyn_icon_sword") << "it is on the screen";
    // Another picture takes over the widget, so nothing shows icon_sword from here on and the next
    // unloading can release it.
    Show("1000-1");
    EXPECT_EQ(Shown(), "1000-1");
    EXPECT_EQ(m_place->Get<UITexture>()->type, UITexture::Type::Focus);

    const engine::Ref<engine::Object> sword = ResMgr::Pool("Texture")->GetObject("icon_sword");
    ResMgr::AsynUnloadIcon("icon_sword");
    Frames(10);
    EXPECT_FALSE(sword) << "nobody shows it any more";

    Show("Hat");
    ResMgr::UnLoadIcon("Hat");
    // Builtin pictures are pooled under their path, those from packages under the bare icon name.
    EXPECT_TRUE(ResMgr::Pool("Texture")->ContainsObj("texture/Hat")) << "capitals or not";

    // What was asked for last is shown, whatever comes last.
    Show("bg_sea", false);
    // Hat is still pooled, so it appears at once even without the synchronous flag, while bg_sea
    // is on its way.
    Show("Hat", false);
    EXPECT_EQ(Shown(), "Hat");
    ASSERT_TRUE(Until([] { return ResMgr::Pool("Texture")->ContainsObj("bg_sea"); }));
    EXPECT_EQ(Shown(), "Hat");

    // A picture that stands in for an icon comes late: it replaces no other, nor appears on an emptied
    // widget.
    const auto arrives = [&](const char* name) {
        return Until([=] { return ResMgr::Pool("Texture")->ContainsObj(name); });
    };
    // With the pool emptied, icon_sword has to be loaded anew and arrives after Hat is on the
    // widget.
    ResMgr::ClearObjList("Texture");
    m_place->Get<Icon>()->name = "missing";
    StandIn("icon_sword");
    Show("Hat");
    ASSERT_TRUE(arrives("icon_sword"));
    EXPECT_EQ(Shown(), "Hat");
    StandIn("bg_sea");
    // The name is emptied after the request for bg_sea, so the picture arrives at a widget that no
    // longer wants one.
    m_place->Get<Icon>()->name = "";
    ResMgr::ClearObjList("Texture");
    ASSERT_TRUE(arrives("bg_sea"));
    EXPECT_EQ(Shown(), "");
}

TEST_F(WidgetAssetsTest, PicturesInTheSceneHoldTheirBundles) {
    // The sizes differ so that the sprite's width tells the pictures apart: 5 for corn, 6 for
    // fish.
    m_server.Publish("ui", {Bundle("bubble/food", {{"corn.png", Png(5, 5)}, {"fish.png", Png(6, 6)}})});
    m_server.Publish("dyn_resource_icon", {Bundle("icon_sword", {{"icon_sword.png", Png(9, 9)}}),
                                           Bundle("icon_axe", {{"icon_axe.png", Png(9, 9)}})});
    ASSERT_TRUE(Update());
    Start();
    auto* bubble = m_place->Add<engine::SpriteRenderer>();
    auto* icon = SceneObject::Create("icon")->Add<engine::CanvasRawImage>();
    for (const bool synchronous : {true, false}) {
        ResMgr::LoadCityBubbleIcon("bubble/food", synchronous ? "corn" : "fish", m_place, {}, synchronous);
        Frames(3);
        ASSERT_TRUE(bubble->sprite);
        EXPECT_EQ(bubble->sprite->rect.width, synchronous ? 5 : 6);
    }
    ResMgr::LoadWexiIcon("icon_sword", &icon->Owner(), {}, true);
    // Both pools are cleared while their pictures are on display, so neither may be destroyed.
    ResMgr::ClearObjList("CityBubble");
    ResMgr::ClearObjList("Texture");
    EXPECT_TRUE(bubble->sprite && icon->texture);
    ResMgr::LoadWexiIcon("icon_axe", &icon->Owner(), {}, true);
    ResMgr::ClearObjList("Texture");
    EXPECT_FALSE(ResMgr::Pool("Texture")->ContainsObj("icon_sword")) << "it is shown no more";
    EXPECT_TRUE(icon->texture);

    // The picture that was asked for last is shown, however long another takes.
    ResMgr::LoadWexiIcon("icon_sword", &icon->Owner(), {}, false);
    ResMgr::LoadWexiIcon("icon_axe", &icon->Owner(), {}, true);
    ResMgr::LoadCityBubbleIcon("bubble/food", "fish", m_place, {}, false);
    ResMgr::LoadCityBubbleIcon("bubble/food", "corn", m_place, {}, true);
    // Gives the overtaken loads frames in which they could wrongly replace the newer pictures.
    Frames(5);
    EXPECT_EQ(icon->texture.Get(), ResMgr::Pool("Texture")->GetObject("icon_axe"));
    EXPECT_EQ(bubble->sprite->rect.width, 5);
}

TEST_F(WidgetAssetsTest, SpritesGetTheirAtlasAlsoWhenItMustBeFetched) {
    // Without ETC2 support the low_quality coats must be chosen although high_quality ones are
    // installed, too. The hats exist in high_quality only and are still found.
    engine::Device::Change([](engine::DeviceFacts& facts) { facts.supports_etc2 = false; });
    const std::string atlas = R"({"class": "SpriteAtlas"})";
    m_server.Publish("spriteatlas",
                     {Bundle("spriteatlas/high_quality/hats", {{"hats.asset.json", atlas}}, false),
                      Bundle("spriteatlas/low_quality/coats", {{"coats.asset.json", atlas}}),
                      Bundle("spriteatlas/high_quality/coats", {{"coats.asset.json", atlas}})});
    ASSERT_TRUE(Update());
    Start();
    Start();
    int answers = 0;
    // Counts answers that bring an atlas; a null answer leaves the number as it is.
    const auto count = [&](const engine::SpriteAtlas* found) { answers += found != nullptr; };
    engine::SpriteAtlas::requested("coats", count);
    EXPECT_EQ(answers, 1) << "one answer, however often the client has started";
    EXPECT_TRUE(ResMgr::Pool("SpriteAtlas")->HasAssetBundle("spriteatlas/low_quality/coats"));
    engine::SpriteAtlas::requested("hats", count);
    EXPECT_EQ(answers, 1);
    EXPECT_TRUE(Until([&] { return answers == 2; }));

    int none = 0;
    // An unknown atlas is answered with null at once, without a frame passing; this callback
    // counts just such answers.
    engine::SpriteAtlas::requested("nowhere", [&](const engine::SpriteAtlas* found) { none += !found; });
    EXPECT_EQ(none, 1) << "nobody waits for ever";
}

TEST_F(WidgetAssetsTest, WeakDevicesGetLess) {
    WriteBuiltin("ui/scene/hall.template.json", "{}");
    WriteBuiltin("3dui/high/scene/field.template.json",
                 R"({"components": {"Animator": {}}, "children": [
                     {"name": "fire", "active": false, "components": {"ParticleSystem": {}}}]})");
    WriteBuiltin(
        "prefab/tree.template.json",
        R"({"components": {"LeveledAsset": {}}, "children": [{"name": "h"}, {"name": "m"}, {"name": "l"}]})");
    // Each case pairs a processor frequency with its effects: is_stripped means no particle
    // systems and a disabled animator, and details is how many of the children h, m and l remain.
    // At 1800, for example, the scene stays whole but the tree keeps two of its three children.
    struct {
        int frequency;
        bool is_stripped;
        int details;
    } cases[] = {{1400, true, 1}, {1800, false, 2}, {3000, false, 3}};
    for (const auto& one : cases) {
        engine::Device::Change(
            [&](engine::DeviceFacts& facts) { facts.processor_frequency = one.frequency; });
        Start();
        SceneObject* scene = ResMgr::GetBattleScene("Field", {}, nullptr, false);
        ASSERT_TRUE(scene);
        // The argument true takes in inactive objects; fire is inactive and would otherwise be
        // overlooked.
        EXPECT_EQ(scene->GetAllBelow<engine::ParticleSystem>(true).empty(), one.is_stripped);
        EXPECT_EQ(scene->Get<engine::Animator>()->IsEnabled(), !one.is_stripped);
        ResMgr::LoadPrefab("prefab/tree", NoteCopy(), nullptr, m_place);
        // LeveledAsset needs a frame to drop the surplus children and then itself.
        Frames(1);
        EXPECT_EQ(m_copies.back()->GetTransform().ChildCount(), one.details);
        EXPECT_FALSE(m_copies.back()->Get<LeveledAsset>());
    }
}

}  // namespace
}  // namespace game
