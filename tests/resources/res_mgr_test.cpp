/*
 * Loads objects, copies and controllers through ResMgr and watches what is delivered, when, and
 * what its pools give up. What is on the device can arrive within the call, while background loads
 * and missing bundles need frames to pass. A full pool looks at what is still in use before it
 * lets something go, so tests put some of the content to use, load more and see what is left. They
 * watch through engine::Ref, which turns empty once its object is gone. Tickets and script
 * handlers go through the same pools.
 */
#include "resources/res_mgr.h"

#include "loader_test.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene.h"
#include "platform/script/script_state.h"
#include "resources/safe_load.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Value;

TEST_F(LoaderTest, DeviceDecidesTierAndPools) {
    struct {
        int frequency, memory;
        bool supports_etc2;
        RESOURCE_LEVEL level;
        int quality, icons;
        bool is_map_trimmed;
    } cases[] = {
        {1400, 8000, true, RESOURCE_LEVEL::low, 2, 50, false},
        {1800, 8000, true, RESOURCE_LEVEL::medium, 1, 70, false},
        {3000, 8000, true, RESOURCE_LEVEL::high, 0, 70, false},
        {3000, 8000, false, RESOURCE_LEVEL::high, 0, 20, true},
    };
    for (const auto& one : cases) {
        engine::Device::Change([&](engine::DeviceFacts& facts) {
            facts.processor_frequency = one.frequency;
            facts.system_memory = one.memory;
            facts.supports_etc2 = one.supports_etc2;
        });
        // Start sets tier and pools again for the new facts. 1400 gives the low tier with 50
        // icons, 1800 the medium and 3000 the high one, both with 70. Without ETC2 the icons fall
        // to 20 and Map is trimmed, though the tier stays high.
        Start();
        EXPECT_EQ(ResMgr::GetResourceLevel(), one.level);
        EXPECT_EQ(engine::Quality::level, one.quality);
        EXPECT_EQ(ResMgr::Pool("Texture")->MaxSize(), one.icons);
        EXPECT_EQ(ResMgr::Pool("Map")->IsTrimmed(), one.is_map_trimmed);
        EXPECT_EQ(ResMgr::GetResourceLevelPath(), "high");
    }
    ASSERT_EQ(ResMgr::PoolKeys().size(), 30U);
    EXPECT_EQ(ResMgr::PoolKeys()[29], "RTSBattleEffect");
}

TEST_F(LoaderTest, LoadsAtOnceWhatIsOnTheDevice) {
    WriteBuiltin("prefab/ui/shop.template.json");
    m_server.Publish(
        "ui", {Bundle("prefab/ui/login", {{"login.template.json", "{}"}, {"door.template.json", "{}"}})});
    ASSERT_TRUE(Update());
    Start();

    ResMgr::LoadObject("Prefab/UI/Shop", Note(), "");
    // An empty name takes the object called like the bundle, here login. The next call picks door
    // out of the same bundle, whatever the case of the letters.
    ResMgr::LoadObject("Prefab/UI/Login", Note(), "");
    ResMgr::LoadObject("prefab/ui/login", Note(), "Door");
    {
        engine::LogCapture log;
        ResMgr::LoadObject("prefab/ui/login", Note(), "window");
        EXPECT_TRUE(log.Contains("\"prefab/ui/login\" holds no \"window\""));
    }
    ResMgr::LoadObject("prefab/ui/none", Note(), "");
    ResMgr::LoadPrefab("prefab/ui/shop", NoteCopy(), " 5", m_place);
    // Neither window nor none has left a note: these failed loads do not call their handler,
    // unlike LoadWalkPeople below, which hands over null.
    EXPECT_EQ(m_notes, (Names{"shop", "login", "door", "shop 5"}));
    EXPECT_EQ(m_copies.at(0)->GetTransform().Parent(), &m_place->GetTransform());

    engine::LogCapture log;
    EXPECT_FALSE(ResMgr::Load("Unknown", "ui", "prefab/ui/shop", Note(), true, ""));
    EXPECT_TRUE(log.Contains("load asset has not init !!"));
    ResMgr::LoadWalkPeople("none", Note());
    EXPECT_EQ(m_notes.back(), "none");
}

TEST_F(LoaderTest, MissingBundlesAreFetchedAndDeliveredOnce) {
    m_server.Publish("ui", {Template("prefab/ui/login"), Template("prefab/ui/map", false)});
    ASSERT_TRUE(Update());
    Start();
    // Has to come after Start, which sets it to true.
    BinDatabase::SetLoginOver(false);
    ResMgr::LoadObject("prefab/ui/map", Note(), "");
    ResMgr::LoadPrefab("prefab/ui/map", NoteCopy(), nullptr, m_place);
    auto* other_place = SceneObject::Create("other");
    ResMgr::LoadPrefab("prefab/ui/map", NoteCopy(), nullptr, other_place);
    // The place of the third load is gone before the bundle arrives, so no copy is delivered for
    // it: three loads leave two notes.
    engine::Scene::DestroyNow(other_place);
    ASSERT_TRUE(Until(
        [] { return AssetUpdateManager::IsAssetDownloaded("ui", "prefab%ui%map.assetbundle", false, 10); }));
    Frames(10);
    EXPECT_EQ(m_notes, Names{}) << "the player is not in the game yet";
    BinDatabase::SetLoginOver(true);
    Frames(10);
    EXPECT_EQ(m_notes, (Names{"map", "map"}));
}

// A copy that does not open is fetched again. When the server has nothing better, the load is given up.
TEST_F(LoaderTest, BadBundlesAreFetchedAgainOnce) {
    const std::string file = "prefab%ui%login.assetbundle";
    for (const bool in_background : {false, true}) {
        for (const bool is_server_bad : {false, true}) {
            SCOPED_TRACE(testing::Message() << in_background << is_server_bad);
            m_notes.clear();
            standin::ContentFile content = Template("prefab/ui/login");
            if (is_server_bad) content.bytes = in_background ? "rubbish" : "rubbish too";
            m_server.Publish("ui", {content});
            ASSERT_TRUE(Update());
            Start();
            // Damaged after the update has installed it, so the fault shows up when the bundle is
            // opened.
            engine::ReplaceWholeFile(m_root + "/ui/" + file, "damaged");
            const size_t before = Requests("login");
            if (in_background)
                ResMgr::LoadObjectAsyn("prefab/ui/login", Note());
            else
                ResMgr::LoadObject("prefab/ui/login", Note(), "");
            EXPECT_EQ(m_notes, Names{});
            // With a bad server nothing can arrive, so a short wait has to do. Either way login is
            // requested exactly once more, not over and over.
            Until([&] { return !m_notes.empty(); }, is_server_bad ? 1 : 60);
            EXPECT_EQ(m_notes, is_server_bad ? Names{} : Names{"login"});
            EXPECT_EQ(Requests("login"), before + 1);
            ResMgr::UnInit();
            AssetUpdateManager::UnInit();
        }
    }
}

// Whoever waits for the good ones gets them.
TEST_F(LoaderTest, OneDamagedObjectHarmsNoOthersInItsBundle) {
    constexpr size_t kGood = 14;  // more than are read at once
    // Object 0 is damaged and is asked for first, so a load that got stuck there could hold up
    // those behind it. The 14 good ones must still arrive.
    std::map<std::string, std::string> files = {{"0.template.json", "damaged"}};
    for (size_t i = 1; i <= kGood; ++i)
        files[std::to_string(i) + ".template.json"] = "{}";
    m_server.Publish("ui", {Bundle("prefab/row", files)});
    ASSERT_TRUE(Update());
    Start();
    for (size_t i = 0; i <= kGood; ++i)
        ResMgr::Load("Prefab", "ui", "prefab/row", Note(), false, std::to_string(i));
    EXPECT_TRUE(Until([&] { return m_notes.size() == kGood; }, 5));
}

TEST_F(LoaderTest, ScriptsReplacingTextDoNotMisleadLoads) {
    m_server.Publish("ui", {Template("prefab/login")});
    ASSERT_TRUE(Update());
    Start();
    // The same path goes through another replacement first. Loading needs it with % for the slash,
    // as in the names of installed files, and must not be given this prefab_login instead.
    EXPECT_EQ(ResMgr::ReplaceString("prefab/login", "/", "_"), "prefab_login");
    ResMgr::LoadObject("prefab/login", Note(), "");
    EXPECT_EQ(m_notes, Names{"login"});
}

TEST_F(LoaderTest, BackgroundLoadsTakeTurnsAndShareTheirWork) {
    for (int i = 0; i < 7; ++i)
        WriteBuiltin("prefab/" + std::to_string(i) + ".template.json");
    Start();
    for (int i = 0; i < 7; ++i)
        ResMgr::LoadObjectAsyn("prefab/" + std::to_string(i), Note());
    ResMgr::LoadPrefabAsyn("prefab/0", NoteCopy(), " a", m_place);
    ResMgr::LoadPrefabAsyn("prefab/0", NoteCopy(), " b", m_place);
    ResMgr::LoadObjectAsyn("prefab/missing", Note());
    EXPECT_EQ(m_notes, Names{});
    Frames(2);
    // Five paths are served in the first turn, and the three requests for prefab/0 share one of
    // these places. Later frames add 5 and 6, which makes nine notes; the missing one adds none.
    EXPECT_EQ(m_notes, (Names{"0", "0 a", "0 b", "1", "2", "3", "4"}));
    engine::LogCapture log;
    Frames(20);
    EXPECT_EQ(m_notes.size(), 9U);
    EXPECT_FALSE(ResMgr::Pool("Prefab")->ObjInRequest("prefab/missing")) << "given up after some attempts";
}

TEST_F(LoaderTest, FullPoolsKeepWhatIsOnTheScreen) {
    std::vector<standin::ContentFile> effects;
    for (int i = 0; i < 8; ++i)
        effects.push_back(Template("3dui/high/effects/" + std::to_string(i)));
    m_server.Publish("3dui", effects);
    ASSERT_TRUE(Update());
    Start();
    Names deleted;
    // Cuts off 3dui/high/effects/, which is 18 characters long, so that the bare number is noted.
    ResMgr::AddDeleteCallback("Effect", [&](const std::string& path) { deleted.push_back(path.substr(18)); });
    const auto load = [&](int i) { ResMgr::LoadEffect(std::to_string(i), NoteCopy(), nullptr, m_place); };
    for (int i = 0; i < 5; ++i)
        load(i);
    m_copies[1]->SetActive(false);
    engine::Scene::DestroyNow(m_copies[3].Get());
    for (int i = 5; i < 8; ++i)
        load(i);
    // Copy 1 is switched off and copy 3 destroyed, so their effects may go when room is needed.
    // The other six have copies on show and stay: 8 - 2 = 6.
    EXPECT_EQ(deleted, (Names{"1", "3"}));
    EXPECT_EQ(ResMgr::Pool("Effect")->GetUsedSize(), 6);
    EXPECT_EQ(m_copies[1]->tag, "ToDestroyed");
    EXPECT_TRUE(m_copies[0]->IsActive());

    ResMgr::UnLoadEffect("0");
    EXPECT_EQ(deleted.size(), 2U) << "in use";
    m_copies[0]->SetActive(false);
    ResMgr::SetEffectWhiteList("0", true);
    ResMgr::UnLoadEffect("0");
    EXPECT_EQ(deleted.size(), 2U) << "on the white list";
    ResMgr::SetEffectWhiteList("0", false);
    // This reference does not keep the object alive. It shows that unloading destroys what came
    // out of the bundle and does not just forget the pool's entry.
    const engine::Ref<engine::Object> loaded = ResMgr::Pool("Effect")->GetObject("3dui/high/effects/0");
    ResMgr::UnLoadEffect("0");
    EXPECT_EQ(deleted.back(), "0");
    EXPECT_FALSE(loaded) << "its bundle is closed";
}

// Copies that the pool made itself are not all that needs its bundles.
TEST_F(LoaderTest, FullPoolsKeepWhatAnythingLivingUses) {
    std::vector<standin::ContentFile> content;
    const auto path = [](int i) { return "3dui/high/controller/moves" + std::to_string(i); };
    for (int i = 0; i < 40; ++i)
        content.push_back(
            Bundle(path(i), {{"moves" + std::to_string(i) + ".asset.json",
                              R"({"class": "AnimatorController", "states": [{"name": "go"}]})"}}));
    m_server.Publish("3dui", content);
    ASSERT_TRUE(Update());
    Start();
    int next = 0;
    const auto load = [&] {
        return engine::Ref(dynamic_cast<engine::AnimatorController*>(
            ResMgr::GetController("moves" + std::to_string(next++), {}, {})));
    };
    // Pushes ten more controllers through the Effect pool, a frame apart, so that what nothing
    // uses has to go.
    const auto fill = [&] {
        for (int i = 0; i < 10; ++i) {
            load();
            Frames(1);
        }
    };
    auto* seen = SceneObject::Create("seen", &m_place->GetTransform())->Add<engine::Animator>();
    auto* hidden = SceneObject::Create("hidden", &m_place->GetTransform())->Add<engine::Animator>();
    hidden->Owner().SetActive(false);
    // Initialised from left to right, so used is moves0 and used_hidden is moves1. The two UnLoad
    // calls further down rely on that.
    const auto used = load(), used_hidden = load(), unused = load(), held = load();
    seen->SetController(used.Get());
    hidden->SetController(used_hidden.Get());
    auto scripts = std::make_unique<engine::ScriptState>(engine::ScriptLoader{});
    scripts->BindClasses();
    scripts->SetGlobal("held", held.Get());
    fill();
    // When the pool makes room by itself, even an animator that is switched off keeps its
    // controller.
    EXPECT_TRUE(used && used_hidden);
    EXPECT_FALSE(unused);
    EXPECT_FALSE(held) << "a script's variable is no use";
    EXPECT_EQ(ResMgr::Pool("Effect")->GetUsedSize(), 5);

    // A copy that is switched off holds nothing, whoever refers to it.
    for (const char* name : {"a", "b"}) {
        WriteBuiltin(std::string("3dui/high/effects/") + name + ".template.json");
        ResMgr::LoadEffect(name, NoteCopy(), nullptr, m_place);
        m_copies.back()->SetActive(false);
    }
    scripts->SetGlobal("popup", &m_copies[0]->GetTransform());
    fill();
    EXPECT_FALSE(m_copies[0]);
    EXPECT_FALSE(m_copies[1]);

    // Unloading by name is stricter: the controller of the visible animator stays, the one of the
    // switched-off animator goes.
    ResMgr::UnLoad("Effect", path(0));
    ResMgr::UnLoad("Effect", path(1));
    EXPECT_TRUE(used);
    EXPECT_FALSE(used_hidden) << "asked for by name, and not to be seen";

    // In one frame too, what has just been put to use stays, and so does it where the rest has gone.
    seen->SetController(nullptr);
    scripts.reset();
    std::vector<engine::Ref<engine::AnimatorController>> many;
    // No frame passes between these loads, and each controller is put to use at once. All ten must
    // last, twice the five to which the pool shrinks otherwise.
    for (int i = 0; i < 10; ++i) {
        many.push_back(load());
        m_place->Add<engine::Animator>()->SetController(many.back().Get());
    }
    EXPECT_TRUE(std::ranges::all_of(many, [](const auto& one) { return static_cast<bool>(one); }));
    // Destroys the animators along with their parent, seen and hidden included, so the next fill
    // can bring the pool back to five.
    engine::Scene::DestroyNow(m_place);
    fill();
    EXPECT_FALSE(used || held || many[0] || many[9]);
    EXPECT_EQ(ResMgr::Pool("Effect")->GetUsedSize(), 5);
}

TEST_F(LoaderTest, ANewStartClosesWhatTheLastOneHadOpen) {
    m_server.Publish("ui", {Template("prefab/login")});
    ASSERT_TRUE(Update());
    Start();
    ResMgr::LoadPrefab("prefab/login", NoteCopy(), nullptr, m_place);
    const engine::Ref<engine::Bundle> opened = ResMgr::Pool("Prefab")->GetAssetBundle("prefab/login");
    // UnInit leaves the bundle open for the sake of the copy. The next start closes it, and the
    // copy outlives its bundle.
    ResMgr::UnInit();
    EXPECT_TRUE(opened) << "a copy is on the screen";
    Start();
    Frames(1);
    EXPECT_FALSE(opened);
    EXPECT_TRUE(m_copies.at(0));
}

TEST_F(LoaderTest, ParkedCopiesDoNotCount) {
    Start();
    const engine::Vector3 parked = ResMgr::hide_pos;
    struct {
        bool is_active;
        engine::Vector3 position;
        bool building, map;
    } cases[] = {{true, {}, false, false}, {true, parked, true, true}, {false, {}, true, false}};
    // The first check lets a copy go when it is switched off or stands at hide_pos. The one for
    // maps goes by the position: a copy that is switched off elsewhere still counts as in use.
    for (const auto& one : cases) {
        auto* copy = SceneObject::Create("copy");
        copy->GetTransform().SetLocalPosition(one.position);
        copy->SetActive(one.is_active);
        EXPECT_EQ(ResMgr::CheckPoolTransCanRemove("", {copy}), one.building);
        EXPECT_EQ(ResMgr::CheckMapPoolTransCanRemove("", {copy}), one.map);
    }
}

TEST_F(LoaderTest, TicketsTakeLoadsBack) {
    for (const char* name : {"a", "b", "c"})
        WriteBuiltin("prefab/" + std::string(name) + ".template.json");
    Start();
    const ResMgr::Ticket first =
        ResMgr::SafeLoadPrefab("Prefab/a", NoteCopy(), nullptr, m_place, nullptr, "");
    // Passing first as the earlier ticket cancels it, so a is not delivered. The unload below
    // takes c back and finds it although the case of its path differs.
    const ResMgr::Ticket second = ResMgr::SafeLoadPrefab("prefab/b", NoteCopy(), nullptr, m_place, first, "");
    const ResMgr::Ticket third =
        ResMgr::SafeLoadPrefab("Prefab/c", NoteCopy(), nullptr, m_place, nullptr, "");
    EXPECT_EQ(second->Sequence(), first->Sequence() + 1);
    ResMgr::SafeUnload("Prefab", "Prefab/C");
    Frames(3);
    EXPECT_EQ(m_notes, Names{"b"});
    second->Cancel();
    EXPECT_TRUE(second->IsDone());
    // Cancelled tickets do not count as done, while cancelling one after its delivery leaves it
    // done.
    EXPECT_FALSE(first->IsDone() || third->IsDone());

    const ResMgr::Ticket at_once = ResMgr::SafeLoad("Prefab", "ui", "prefab/a", Note(), true, "", nullptr);
    EXPECT_TRUE(at_once->IsDone()) << "the load itself went on";
    // There is a single a, from the new ticket. The cancelled one stays silent although its object
    // was loaded.
    EXPECT_EQ(m_notes, (Names{"b", "a"}));

    // What the handler holds may hold the ticket.
    auto held = std::make_shared<int>();
    const std::weak_ptr<int> left = held;
    // The handler becomes the sole owner of held. It has to be released once the load is given up,
    // or a handler that holds its own ticket would keep both alive for ever.
    const ResMgr::Ticket none = ResMgr::SafeLoadPrefab(
        "prefab/none", [held = std::move(held)](auto&&...) {}, nullptr, m_place, nullptr, "");
    EXPECT_TRUE(Until([&] { return left.expired(); }));

    // Where one ticket's handler is the last to hold another, both end.
    auto slot = std::make_shared<ResMgr::Ticket>();
    const std::weak_ptr<ResMgr::Ticket> seen = slot;
    // After slot.reset() this handler alone owns slot, which owns the other ticket for the same
    // path. Unloading that path drops the handler, so the second ticket can end while SafeUnload
    // is still at work.
    ResMgr::SafeLoadParam holder("Prefab", "prefab/a", [slot](engine::Object*) {});
    *slot = std::make_shared<ResMgr::SafeLoadParam>("Prefab", "prefab/a", nullptr);
    slot.reset();
    ResMgr::SafeUnload("Prefab", "prefab/a");
    EXPECT_TRUE(seen.expired());
}

TEST_F(LoaderTest, PreDownloadTellsWhatIsMissing) {
    m_server.Publish("ui", {Template("prefab/ui/login"), Template("prefab/ui/map", false)});
    ASSERT_TRUE(Update());
    Start();
    ResMgr::BeginDownLoadAssetList("ui", {"prefab/ui/login"});
    EXPECT_EQ(ResMgr::GetDownLoadSize(), 0);
    EXPECT_EQ(ResMgr::GetPreDownLoadProgress(), 1);
    ResMgr::BeginDownLoadAssetList("ui", {"prefab/ui/login", "prefab/ui/map", "prefab/ui/unknown"});
    // Of the three, login is installed and unknown is not in the package, so the size is that of
    // map alone.
    EXPECT_EQ(ResMgr::GetDownLoadSize(), std::ssize(Template("prefab/ui/map").bytes));
    EXPECT_EQ(ResMgr::GetPreDownLoadProgress(), 0);
    EXPECT_TRUE(Until([] { return ResMgr::GetPreDownLoadProgress() == 1; }));
}

TEST_F(LoaderTest, ScriptsLoadThroughTheSamePools) {
    WriteBuiltin("prefab/ui/shop.template.json");
    Start();
    // Held by pointer so that the scripts can end while a load of theirs is still under way.
    auto scripts = std::make_unique<engine::ScriptState>(engine::ScriptLoader{});
    scripts->BindClasses();
    scripts->SetGlobal("place", m_place);
    scripts->RunText(R"(
        ResMgr.LoadPrefab("prefab/ui/shop", function(name, copy) copy.object.name = name end, "mine", place)
        assert(place.transform:Find("mine"))
        assert(ResMgr.GetResourceLevel() == RESOURCE_LEVEL.high and ResMgr.pool_dic.Prefab:GetUsedSize() == 1)
        seen = 0
        ResMgr.GetPrefab("prefab/ui/shop", function(object) seen = seen + 1 end)
        ticket = ResMgr.SafeLoadPrefab("prefab/ui/shop", function() seen = seen + 1 end, nil, place)
        assert(seen == 2 and ticket.isDone)
        ResMgr.UpdateObjPool(ResMgr.pool_dic.Prefab, "ui", "prefab/ui/shop", "prefab/ui/shop",
                             function() seen = seen + 1 end, true)
        assert(seen == 3)
        assert(Load("ui", "none.txt").error == "asset not exist, package :[ui]none.txt")
        ResMgr.LoadObjectAsyn("prefab/ui/shop2", function() error("too late") end)
    )",
                     "test");
    // Written after the script has asked for it, so the load can succeed once the scripts are
    // gone. The handler must then be reported as disposed and not run.
    WriteBuiltin("prefab/ui/shop2.template.json");
    scripts.reset();
    engine::LogCapture log;
    Frames(5);
    EXPECT_TRUE(log.Contains("func has been disposed"));

    ResMgr::GetPrefab("prefab/ui/shop", Note(), "");
    EXPECT_EQ(m_notes, Names{}) << "only scripts are told";
}

}  // namespace
}  // namespace game
