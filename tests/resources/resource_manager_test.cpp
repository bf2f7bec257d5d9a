/*
 * Exercises loading, unloading and late delivery of resources: builtin files and published
 * packages go in, Update() and Start() make them available, and the loaders are then called
 * directly. Callbacks append names to the shared m_notes, whose order and length show who was
 * answered and when. Entries published with false are missing at first, so their loads return
 * nothing and finish during later frames, which Until and Frames let pass. The icon test puts its
 * own loader into ResourceManager::HandedIn() to watch how DynamicLoadIcon waits.
 */
#include "resources/resource_manager.h"

#include "loader_test.h"
#include "platform/engine/scene.h"
#include "resources/dynamic_load_icon.h"
#include "resources/prefab_ctrl.h"

namespace game {
namespace {

using engine::SceneObject;

TEST_F(LoaderTest, WindowsAreKeptUntilTheyAreUnloaded) {
    WriteBuiltin("ui/shop.template.json");
    WriteBuiltin("music/ring.txt", "la");
    m_server.Publish(
        "ui", {Template("ui/login"), Template("ui/map", false), Bundle("ui/odd", {{"other.txt", ""}})});
    ASSERT_TRUE(Update());
    Start();
    // The Ref does not keep the object alive: it turns false once UnLoad destroys the object,
    // which is how the release is seen below.
    const engine::Ref<engine::Object> login = ResourceManager::Load("ui/login", Note());
    EXPECT_EQ(ResourceManager::Load("ui/login", Note()), login.Get());
    EXPECT_EQ(ResourceManager::LoadInstantiate("ui/shop")->name, "shop");
    // The bundle holds only other.txt and so no template; the callback still runs and notes
    // "none".
    EXPECT_FALSE(ResourceManager::Load("ui/odd", Note()));
    EXPECT_EQ(m_notes, (Names{"login", "login", "none"}));
    ResourceManager::UnLoad("ui/login");
    EXPECT_FALSE(login);

    const engine::Ref<engine::Object> shop = ResourceManager::Load("ui/shop");
    const engine::Ref<engine::Object> ring = ResourceManager::Load("music/ring");
    ResourceManager::UnLoad("ui/shop");
    ResourceManager::UnLoad("music/ring");
    EXPECT_TRUE(shop) << "templates go with their bundles only";
    EXPECT_FALSE(ring);
    EXPECT_TRUE(ResourceManager::Load("music/ring"));

    m_notes.clear();
    EXPECT_FALSE(ResourceManager::Load("ui/map", Note()));
    EXPECT_FALSE(ResourceManager::Load("ui/map", Note()));
    EXPECT_TRUE(Until([&] { return !m_notes.empty(); }));
    // Until stops at the first note, so these extra frames give a second, unwanted answer time to
    // show up.
    Frames(10);
    EXPECT_EQ(m_notes, Names{"map"}) << "the latest caller only";
}

TEST_F(LoaderTest, TemplatesArePlacedOnceTheyAreThere) {
    m_server.Publish("asset_bundle", {Template("prefab/tree"), Template("prefab/house", false)});
    ASSERT_TRUE(Update());
    Start();
    const auto count = [&](SceneObject* object) { m_notes.push_back(object->name); };
    EXPECT_TRUE(PrefabCtrl::LoadPrefab(&m_place->GetTransform(), "prefab/tree", count));
    EXPECT_FALSE(PrefabCtrl::LoadPrefab(&m_place->GetTransform(), "prefab/none", count));
    EXPECT_FALSE(PrefabCtrl::LoadPrefab(&m_place->GetTransform(), "prefab/house", count));
    PrefabCtrl::DownloadPrefab("prefab/house", count);
    // Nothing is published as prefab/none, and count would dereference a null object, so such a
    // request has to stay silent. The three notes expected below come from tree and the two
    // requests for house; DownloadPrefab gets no parent, hence two children.
    PrefabCtrl::DownloadPrefab("prefab/none", count);
    EXPECT_EQ(m_notes, Names{"tree"});
    EXPECT_TRUE(Until([&] { return m_notes.size() == 3; }));
    EXPECT_EQ(m_place->GetTransform().ChildCount(), 2);
    EXPECT_FALSE(m_place->Get<DynamicLoadPrefab>());
}

TEST_F(LoaderTest, TemplatesCanBeAskedForAgainAfterANewStart) {
    m_server.Publish("asset_bundle", {Template("prefab/house", false)});
    ASSERT_TRUE(Update());
    const auto count = [&](SceneObject* object) { m_notes.push_back(object->name); };
    for (int start = 0; start < 2; ++start) {
        Start();
        // The first round's request may still be open when Start() runs again; it must not block
        // the second.
        PrefabCtrl::DownloadPrefab("prefab/house", count);
    }
    EXPECT_TRUE(Until([&] { return !m_notes.empty(); }, 5));
}

TEST_F(LoaderTest, WidgetsWaitForTheirIcons) {
    m_server.Publish("dyn_resource_icon", {Bundle("hat", {{"hat.png", Png(20, 10)}}, false)});
    ASSERT_TRUE(Update());
    ResourceManager::HandedIn().load_icon = [](engine::Transform* widget, const std::string& icon, bool) {
        auto* texture = engine::Scene::Make<engine::Texture>();
        texture->name = icon;
        texture->width = 20;
        texture->height = 10;
        widget->Owner().Get<engine::UITexture>()->mainTexture = texture;
        return true;
    };
    auto* widget = m_place->Add<engine::UITexture>();
    auto* waiting = m_place->Add<DynamicLoadIcon>();
    waiting->SetIconRelativeSize(3);
    waiting->SetIcon("hat");
    waiting->SetIconLimitSize(100);
    waiting->CacheTexInfo();
    Frames(3);
    EXPECT_EQ(widget->type, engine::UITexture::Type::Focus);
    EXPECT_FALSE(widget->mainTexture);
    engine::Time::SetScale(0);  // a paused game has windows, too
    AssetUpdateManager::IsAssetDownloaded("dyn_resource_icon", "hat.assetbundle", true, 10);
    ASSERT_TRUE(Until([&] { return static_cast<bool>(widget->mainTexture); }));
    engine::Time::SetScale(1);
    // The limit of 100 applies to the longer side: 20 by 10 grows five times to 100 by 50.
    EXPECT_EQ(widget->Width(), 100);
    EXPECT_EQ(widget->Height(), 50);
    EXPECT_EQ(widget->type, engine::UITexture::Type::Simple);
    EXPECT_FALSE(m_place->Get<DynamicLoadIcon>());

    // The file turns out bad, and the widget is told to wait for another.
    int tries = 0;
    ResourceManager::HandedIn().load_icon = [&](engine::Transform* place, const std::string& icon, bool) {
        // SetIcon is called from inside the load it belongs to, which then returns false. The new
        // wait must survive that, so that a second try follows and returns true.
        if (++tries == 1) place->Owner().Get<DynamicLoadIcon>()->SetIcon(icon);
        return tries > 1;
    };
    m_place->Add<DynamicLoadIcon>()->SetIcon("hat");
    EXPECT_TRUE(Until([&] { return tries == 2; }, 5));
}

}  // namespace
}  // namespace game
