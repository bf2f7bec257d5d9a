/*
 * Follows video adverts from loading through the show to the reward and the next advert. A Lua
 * script builds a manager over two networks, and its callbacks write what they are told into one
 * global string. Tests set how a network behaves through the device's facts, run a line of script
 * and read the string with Heard, which lets time pass and then empties it. Later tests use the
 * C++ classes directly, for generators that throw, for work posted to the next frame and for
 * adverts that share a placement.
 */
#include "client_test.h"
#include "platform/engine/describe.h"
#include "platform/script/script_state.h"
#include "services/adverts/advertisement_utils.h"
#include "services/adverts/describe_adverts.h"
#include "services/adverts/singleton_advertisement.h"
#include "services/adverts/video_advertisement_manager.h"

namespace game {
namespace {

using namespace Advertisement;

// A script with two networks, as the game sets them up.
class AdvertsTest : public ClientTest {
  protected:
    // DescribeAdverts comes before BindClasses, so that the script gets the classes it describes.
    // With can_init_audience_network false the first generator would make only invalid adverts.
    AdvertsTest() : state(engine::ScriptLoader{}) {
        DescribeAdverts();
        state.BindClasses();
        UtilUserData::can_init_audience_network = true;
        // hear builds callbacks that add their name and arguments to heard, so 'loaded' called
        // with 1 and 0 adds "loaded 1 0" and a newline. Trailing nils are counted too, thanks to
        // select('#'). The order of the generators is their priority: first is 0, second is 1.
        Run(R"(
            heard = ''
            local function hear(name)
                return function(...)
                    heard = heard .. name
                    for i = 1, select('#', ...) do heard = heard .. ' ' .. tostring((select(i, ...))) end
                    heard = heard .. '\n'
                end
            end
            first = FacebookVideoAdvertisementGenerator('a', '')
            second = GoogleVideoAdvertisementGenerator('b', '')
            manager = VideoAdvertisementManager({first, second})
                :SetOnLoadAdvertisementFailedListener(hear('failed'))
                :SetOnNoAdvertisementAvailableListener(hear('none'))
                :SetOnLoadAdvertisementSuccessfullyListener(hear('loaded'))
                :SetOnAdvertisementPerformCompleteListener(hear('complete'))
                :SetOnAdvertisementPerformFailedListener(hear('broken'))
                :SetOnAdvertisementClickListener(hear('click')))");
        Frames(1);
    }

    engine::Value Run(const std::string& chunk) {
        engine::List results = state.RunText(chunk, "test");
        return results.empty() ? engine::Value() : results.front();
    }
    bool Is(const std::string& expression) { return Run("return " + expression).As<bool>(); }
    // What the callbacks were told since the last question.
    std::string Heard(double seconds = 1) {
        // Ten frames make a second; the 0.5 rounds to the nearest frame.
        Frames(static_cast<int>(seconds * 10 + 0.5));
        const std::string heard = Run("return heard").As<std::string>();
        Run("heard = ''");
        return heard;
    }
    static void Set(const char* network, const char* manner) {
        engine::Device::Change([&](engine::DeviceFacts& facts) { facts.services[network] = manner; });
    }

    engine::ScriptState state;
};

TEST_F(AdvertsTest, AWatchedVideoIsRewardedAndReplaced) {
    for (const char* manner : {R"({"clicked": true})", R"({"clicked": true, "thread": true})",
                               R"({"clicked": true, "page_destroyed": true})"}) {
        SCOPED_TRACE(manner);
        Set("video_network_a", manner);
        Run("manager:Load()");
        EXPECT_EQ(Heard(), "loaded 1 0\n");
        // Showing takes the only loaded advert, which is why "none" is heard although Show
        // succeeds; the refused second call adds nothing. After the show a new advert is loaded
        // without another Load.
        EXPECT_TRUE(Is("manager:Show()"));
        EXPECT_FALSE(Is("manager:Show()"));
        EXPECT_EQ(Heard(), "none\nclick 0\ncomplete 0\nloaded 1 0\n");
        Run("manager:Stop()");
    }
    Run("manager:Load()");
    Heard();
    for (const char* manner : {R"({"watched": false})", R"({"show_fails": "no video"})"}) {
        SCOPED_TRACE(manner);
        Set("video_network_a", manner);
        EXPECT_TRUE(Is("manager:Show()"));
        EXPECT_EQ(Heard(), "none\nbroken 0\nloaded 1 0\n");
    }
}

TEST_F(AdvertsTest, AWindowThatIsHiddenMeanwhileHearsOfItsReward) {
    engine::SceneObject* window = engine::SceneObject::Create("window");
    const auto manager = std::make_shared<VideoAdvertisementManager>(
        std::vector{Run("return first").As<VideoAdvertisementManager::GeneratorPtr>()}, window);
    int rewards = 0;
    manager->mOnAdvertisementPerformCompleteListener = [&](int32_t) { ++rewards; };
    manager->Load();
    Frames(10);
    EXPECT_TRUE(manager->Show());
    // The window that the manager was given is switched off between the start of the show and its
    // end; the reward has to arrive all the same.
    window->SetActive(false);
    Frames(10);
    EXPECT_EQ(rewards, 1);
}

TEST_F(AdvertsTest, NetworksAreAskedInOrderAndAgainLater) {
    Set("video_network_a", R"({"fail": "empty"})");
    Run("manager:Load()");
    // A failure tells the retries left, whether it was the last of its round, the priority and the
    // reason. With generator 1 disabled the round ends at priority 2, one past the last.
    EXPECT_EQ(Heard(), "failed 0 false 0 empty\nloaded 1 1\n");
    Run("manager:DisableGeneratorByPriority(1)");
    EXPECT_EQ(Heard(),
              "failed 0 false 0 empty\nfailed 0 true 2 can not load next priority advertisement , "
              "because has no available generator\n");

    UtilUserData::can_init_audience_network = false;
    // Two growing waits, 10 and 20 seconds, come before three of 60 seconds, so 2 + 3 = 5 retries
    // are left at first.
    Run("manager:EnableGeneratorByPriority(1) manager:EnableRetry(3, 60000, 2, 10000)");
    Set("video_network_b", R"({"fail": "no"})");
    Run("manager:Load()");
    int left = 5;
    for (const double wait : {10, 20, 60, 60, 60}) {
        // Stops a second short of the next retry, so only the current failures are heard; the 11
        // frames, 1.1 seconds, then carry the clock past it.
        EXPECT_EQ(Heard(wait - 1), "failed " + std::to_string(left) +
                                       " false 0 invalid advertisement\nfailed " + std::to_string(left) +
                                       " true 1 no\n");
        Frames(11);
        --left;
    }
    EXPECT_EQ(Heard(200), "failed 0 false 0 invalid advertisement\nfailed 0 true 1 no\n");

    // As many retries as there can be, and fewer growing waits than none.
    for (const char* retries : {"2147483647, 1000, 2147483647, 2147483647", "2147483647, 2147483647, 0, 0",
                                "2147483647, 1000, -2147483648, -2147483648"}) {
        // Two counts of 2147483647 no longer fit an int32_t when added, and a count may be
        // negative. In each case the round must still get as far as the second network.
        Run("manager:EnableRetry(" + std::string(retries) + ") manager:Load()");
        EXPECT_TRUE(Heard(3).ends_with("true 1 no\n")) << retries;
    }
}

TEST_F(AdvertsTest, AnAdvertIsReplacedBeforeItExpires) {
    Run("manager:Load()");
    EXPECT_EQ(Heard(), "loaded 1 0\n");
    // Nothing is heard for 49 minutes, and by minute 51 a fresh advert has been loaded. When
    // neither network can replace it, the old one is given up instead of being kept.
    EXPECT_EQ(Heard(49 * 60), "");
    EXPECT_EQ(Heard(2 * 60), "loaded 1 0\n");
    Set("video_network_a", R"({"fail": "x"})");
    Set("video_network_b", R"({"fail": "y"})");
    EXPECT_EQ(Heard(51 * 60), "failed 0 false 0 x\nnone\nfailed 0 true 1 y\n");
    EXPECT_FALSE(Is("manager:IsLoaded()"));
}

TEST_F(AdvertsTest, NothingIsHeardAfterAStopOrOfScriptsThatAreGone) {
    Run("manager:Load() manager:Stop()");
    EXPECT_EQ(Heard(), "");
    Run("manager:Load()");
    EXPECT_EQ(Heard(), "loaded 1 0\n");
    const auto manager = Run("return manager").As<std::shared_ptr<VideoAdvertisementManager>>();
    manager->Show();
    Frames(2);
    const engine::LogCapture log;
    auto other = std::make_unique<engine::ScriptState>(engine::ScriptLoader{});
    // The callback belongs to another script state, which is destroyed before the call.
    // AvoidLuaException must notice and log that rather than enter the dead state.
    manager->mOnAdvertisementClickListener =
        other->RunText("return function() end", "x").front().As<engine::Function<void(int32_t)>>();
    other.reset();
    AdvertisementUtils::AvoidLuaException(manager->mOnAdvertisementClickListener, 1);
    EXPECT_TRUE(log.Contains("lua state is destroyed , execute callback failed"));

    Run("VideoAdvertisementManager.Instance = manager");
    EXPECT_TRUE(Is("VideoAdvertisementManager.Instance == manager"));
    // Instance is static and holds a manager made by a script, so the end of a session has to
    // clear it.
    Session::End();
    EXPECT_TRUE(Is("VideoAdvertisementManager.Instance == nil"));
}

TEST_F(AdvertsTest, ARewardDoesNotDependOnTheNextAdvert) {
    struct Single : GoogleVideoAdvertisementGenerator {
        using GoogleVideoAdvertisementGenerator::GoogleVideoAdvertisementGenerator;
        AdvertisementPtr Generate() override {
            // exchange returns the old value: the first advert is made, and the request for
            // another one throws. The reward must be given nonetheless.
            if (std::exchange(is_used, true)) throw std::runtime_error("no more");
            return GoogleVideoAdvertisementGenerator::Generate();
        }
        bool is_used = false;
    };
    const auto manager = std::make_shared<VideoAdvertisementManager>(
        std::vector<VideoAdvertisementManager::GeneratorPtr>{std::make_shared<Single>("p")});
    int rewards = 0;
    manager->mOnAdvertisementPerformCompleteListener = [&](int32_t) { ++rewards; };
    manager->Load();
    Frames(10);
    EXPECT_TRUE(manager->Show());
    Frames(10);
    EXPECT_EQ(rewards, 1);
}

TEST_F(AdvertsTest, GeneratorsRestAndTryOut) {
    const auto generator =
        Run("return first:SetAsTest():SetAsTest()").As<std::shared_ptr<IVideoAdvertisementGenerator>>();
    EXPECT_EQ(generator->GetPlacementId(), "VID_HD_16_9_15S_APP_INSTALL#a");
    Run("first:Disable(false)");
    EXPECT_FALSE(Is("first:IsEnable()"));
    // Disable(false) is a rest that is over after 301 seconds at the latest. If the clock is set
    // back behind its start, the rest ends too instead of lasting until the clock catches up.
    // Disable() without an argument still holds after 1000 seconds.
    clock.Advance(301);
    EXPECT_TRUE(Is("first:IsEnable()"));
    Run("first:Disable(false)");
    clock.SetUnixMicroseconds(0);
    EXPECT_TRUE(Is("first:IsEnable()"));
    Run("first:Disable()");
    clock.Advance(1000);
    EXPECT_FALSE(Is("first:IsEnable()"));
    EXPECT_FALSE(Is("pcall(GoogleVideoAdvertisementGenerator, '', '')"));
    EXPECT_TRUE(Is("first:Generate().Name == 'facebook' and second:Generate().Name == 'google'"));
    UtilUserData::can_init_audience_network = false;
    EXPECT_TRUE(Is("first:Generate().Name == 'Invalid Advertisement'"));
}

TEST_F(AdvertsTest, WorkOfOtherThreadsGoesOnBehindOneThatFails) {
    std::string done;
    // Work posted while a frame's work is running waits for the next frame, so "c" comes after
    // "b". The exception of the second piece must not lose it.
    AdvertisementHelper::Post([&] {
        AdvertisementHelper::Post([&] { done += "c"; });
        done += "a";
    });
    AdvertisementHelper::Post([&] {
        done += "b";
        throw std::runtime_error("odd");
    });
    Frames(1);
    EXPECT_EQ(done, "ab");
    Frames(1);
    EXPECT_EQ(done, "abc");
}

// A network that has one advert for each placement.
class Network : public SingletonAdvertisementAdapter {
  public:
    // Filled by the constructor, so that the test can reach the adapter after its unique_ptr has
    // been handed over.
    static inline Network* s_network = nullptr;
    Network() { s_network = this; }
    bool IsPlacementLoaded(const std::string&) const override { return is_loaded; }
    void LoadPlacement(const std::string&) override { ++loads; }
    void ShowPlacement(const std::string&) override {}
    bool is_loaded = false;
    int loads = 0;
};
class SharedAdvert : public SingletonAdvertisement {
  public:
    using SingletonAdvertisement::SingletonAdvertisement;
    std::string GetName() const override { return "shared"; }
    std::unique_ptr<SingletonAdvertisementAdapter> GetAdapter() const override {
        return std::make_unique<Network>();
    }
};

TEST_F(AdvertsTest, AdvertsOfOnePlacementShareWhatTheNetworkHas) {
    std::string heard;
    const auto make = [&](const char* name) {
        auto advert = std::make_shared<SharedAdvert>("p");
        for (const auto& [event, text] : {std::pair{AdvertisementEvent::LoadSuccessfully, " loaded"},
                                          {AdvertisementEvent::PerformFailed, " failed"},
                                          {AdvertisementEvent::PerformCompleted, " completed"}})
            advert->SetListener(event,
                                [&heard, name, text = text](const AdvertisementPtr&, const std::string&) {
                                    heard += std::string(name) + text + "\n";
                                });
        return advert;
    };
    const auto a = make("a"), b = make("b"), c = make("c");
    a->Load();
    b->Load();
    Network& network = *Network::s_network;
    EXPECT_EQ(std::exchange(heard, ""), "");
    network.is_loaded = true;
    // Waiting adverts are told in reverse order, the latest first.
    network.OnLoadSuccessfully("p");
    EXPECT_EQ(std::exchange(heard, ""), "b loaded\na loaded\n");
    a->Show();
    c->Load();  // waits for the end of the show
    // Showing b takes the placement from a, which fails at once; the end of the show then counts
    // for b alone. Only after that does c get the network's loaded advert.
    b->Show();
    EXPECT_EQ(std::exchange(heard, ""), "a failed\n");
    network.OnAdvertisementPerformCompleted("p");
    EXPECT_EQ(std::exchange(heard, ""), "b completed\n");
    Frames(2);
    EXPECT_EQ(heard, "c loaded\n");
}

}  // namespace
}  // namespace game
