/*
 * Checks how the list of server lines comes about and how it is used: from the configuration, from
 * the saved result file, and from measuring real servers on the loopback address. Most tests call
 * Init for a region, hand the configuration to CheckAndUpdateNetWorkSelection, and read the
 * outcome as one string of names. The manager's state is static, so the fixture clears it around
 * each test, and a test clears it in between to play a restart. The last test runs LineProbe alone
 * and counts the threads and descriptors it leaves behind.
 */
#include "net/net_selection.h"

#include "core/settings/url_replace_model.h"
#include "net/line_probe.h"
#include "net/net_services_test.h"
#include "platform/script/script_state.h"
#include "platform/system/dispatcher.h"
#include "standin/game_server.h"

namespace game {
namespace {

using Mgr = NetSelectionMgr;
using nlohmann::json;

constexpr const char* kResultFile = "data/NetSelectionResult/dev/net_selection_result.json";

// Resets on the way in and on the way out, because the manager's static members outlive a test and
// would hand its lines to the next one.
class NetSelectionTest : public NetServicesTest {
  protected:
    NetSelectionTest() { Reset(); }
    ~NetSelectionTest() override { Reset(); }

    // As a new process would find it.
    static void Reset() {
        // Stops the measuring before the members are cleared, so that a measurement under way has
        // no say in the fresh state. The result file is left where it is.
        Mgr::StopMeasuring();
        Mgr::m_result_obj = nullptr;
        Mgr::m_config = {};
        Mgr::has_init_config = false;
    }
    static std::string Names() {
        std::string names;
        for (const NetSelectionResult& line : Mgr::GetNetSelectionResultList())
            names += line.m_net_name + " ";
        return names;
    }
    static json Line(const std::string& domain, int port) {
        return {{"domain", domain}, {"port", std::to_string(port)}};
    }
    // Steps to the next line and shows it as name=host:port. The step has to come before
    // CurNetName is asked. With no lines at all the presets stay, which gives "=:0".
    static std::string Next() {
        std::string host;
        int port = 0;
        Mgr::GetNextEndPoint(host, port);
        return Mgr::CurNetName() + "=" + host + ":" + std::to_string(port);
    }

    // Three lines are usable. "bad" has a port above 65535, "empty" has neither domain nor port,
    // and "unknown" is listed for the default region without being defined, so the default list
    // must come out as c, b, a. Ports are text here.
    json config = {
        {"online",
         {{"net_group",
           {{"a", Line("a.test", 1)},
            {"b", Line("b.test", 2)},
            {"c", Line("c.test", 3)},
            {"bad", Line("d.test", 70000)},
            {"empty", json::object()}}},
          {"country_conf",
           {{"default", {"c", "b", "a", "unknown", "bad", "empty"}},
            {"DE", {"a", "b"}},
            {"XX", json::array()}}},
          {"net_refresh", {{"interval", 0}, {"req_count", 1}}}}},
        {"dev", {{"net_group", {{"d", Line("dev.test", 9)}}}, {"country_conf", {{"default", {"d"}}}}}}};
};

TEST_F(NetSelectionTest, TheConfigurationNamesTheLinesOfARegion) {
    // A release build uses the online part whatever environment is selected, hence "a b " for DE
    // with dev. FR has no entry and falls back to the default list, whereas the empty list of XX
    // counts as an answer and is not replaced. Otherwise only the dev environment yields lines.
    static const struct {
        const char* region;
        bool is_release;
        BACKSTAGE_SELECT_TYPE environment;
        const char* names;
    } kCases[] = {
        {"DE", true, BACKSTAGE_SELECT_TYPE::dev, "a b "}, {"FR", true, BACKSTAGE_SELECT_TYPE::dev, "c b a "},
        {"XX", true, BACKSTAGE_SELECT_TYPE::dev, ""},     {"DE", false, BACKSTAGE_SELECT_TYPE::dev, "d "},
        {"DE", false, BACKSTAGE_SELECT_TYPE::online, ""}, {"DE", false, BACKSTAGE_SELECT_TYPE::num, ""},
    };
    for (const auto& test : kCases) {
        Reset();
        Const::IS_RELEASE = test.is_release;
        UrlReplaceModel::BACKSTAGE_SELECT = test.environment;
        Mgr::Init(test.region);
        Mgr::CheckAndUpdateNetWorkSelection(test.region, config.dump());
        EXPECT_EQ(Names(), test.names) << test.region << static_cast<int>(test.environment);
    }
    // Unreadable text must leave the interval at 0. The 600 seconds and 10 requests further down
    // apply only when a readable configuration has no net_refresh.
    Mgr::InitConfig("{damaged");
    EXPECT_EQ(Mgr::m_config.m_interval, 0);
    Const::IS_RELEASE = true;
    config["online"].erase("net_refresh");
    Mgr::InitConfig(config.dump());
    EXPECT_EQ(Mgr::m_config.m_interval, 600);
    EXPECT_EQ(Mgr::m_config.m_req_count, 10);
}

TEST_F(NetSelectionTest, SavedLinesStayWhileTheConfigurationNamesTheSame) {
    Mgr::Init("FR");
    Mgr::SaveResultToFile({{{"b", "b.test", 2, 3, 4}, {"a", "a.test", 1, 5, 6}}});
    EXPECT_EQ(json::parse(Read(kResultFile))["result_list"][1], (json{{"m_net_name", "a"},
                                                                      {"m_domain", "a.test"},
                                                                      {"m_port", 1},
                                                                      {"m_socket_connect_time", 5},
                                                                      {"m_socket_send_time", 6}}));
    // Forgets the members but not the file, so the next Init has only the saved result to go by.
    // It yields b before a, although the configuration lists them the other way round.
    Reset();
    Mgr::Init("DE");
    EXPECT_EQ(Names(), "b a ");
    Mgr::CheckAndUpdateNetWorkSelection("DE", config.dump());
    EXPECT_EQ(Names(), "b a ");
    // The saved times survive along with the order: 3 to connect and 4 to send make 7.
    EXPECT_EQ(Mgr::GetTopSelectResult().total_time(), 7);

    // The same names with another port are no longer the same lines. The saved order and times are
    // dropped, and the list follows the configuration again, unmeasured.
    config["online"]["net_group"]["a"]["port"] = "11";
    Mgr::CheckAndUpdateNetWorkSelection("DE", config.dump());
    EXPECT_EQ(Names(), "a b ");
    EXPECT_FALSE(Mgr::GetTopSelectResult().is_available());

    // An empty file, one that is cut off, one without lines, and one whose line lacks most fields
    // must each leave the list empty instead of failing Init.
    for (const char* damaged : {"", "{", R"({"result_list":[]})", R"({"result_list":[{"m_domain":"x"}]})"}) {
        Reset();
        Write(kResultFile, damaged);
        Mgr::Init("DE");
        EXPECT_EQ(Names(), "") << damaged;
    }
    EXPECT_EQ(Next(), "=:0");
}

TEST_F(NetSelectionTest, EachReconnectionTakesTheNextLine) {
    Mgr::Init("FR");
    Mgr::CheckAndUpdateNetWorkSelection("FR", config.dump());
    // Walks on to the last of c, b, a, so that the next step has to wrap round. It relies on the
    // steps reaching a, since nothing else ends the loop.
    while (Next()[0] != 'a') {
    }
    std::string host;
    int port = 0;
    // Asks for the top line without moving the position: the four steps below still begin with c,
    // the one after a.
    Mgr::GetServerEndPoint(host, port);
    EXPECT_EQ(host + std::to_string(port), "c.test3");
    std::string order;
    for (int i = 0; i < 4; ++i)
        order += Next() + " ";
    EXPECT_EQ(order, "c=c.test:3 b=b.test:2 a=a.test:1 c=c.test:3 ");
}

TEST_F(NetSelectionTest, ScriptsSayWhichLinesThereAre) {
    engine::ScriptState lua(engine::ScriptLoader{});
    lua.BindClasses();
    lua.SetGlobal("config", config.dump());
    // The host must match the current line's name, as in a and a.test, which ties the two returned
    // values to CurNetName. The second result checks that the nested name and the global one are
    // the same class.
    const engine::List results = lua.RunText(
        "local lines = ZR.NetSelection.NetSelectionMgr\n"
        "lines.Init('DE') lines.CheckAndUpdateNetWorkSelection('DE', config)\n"
        "local host, port = lines.GetServerEndPoint()\n"
        "return host == lines.CurNetName .. '.test' and port > 0 and\n"
        "    lines.GetPackageRequest().cmd == 'ping_network', lines == NetSelectionMgr",
        "test");
    EXPECT_EQ(results[0].Describe() + results[1].Describe(), "truetrue");
}

TEST_F(NetSelectionTest, MeasuresTheLinesAndPutsTheBestFirst) {
    standin::GameServer fast, slow;
    slow.SetAnswer("ping_network", {.delay = 0.2});
    // The temporary server is gone by the end of this statement, which leaves a port number where
    // nobody listens.
    const int closed_port = test::LoopbackServer().Port();
    config["online"] = {{"net_group",
                         {{"closed", Line("127.0.0.1", closed_port)},
                          {"slow", Line("localhost", slow.Port())},
                          {"fast", Line("127.0.0.1", fast.Port())},
                          {"lost", Line("no.such.host.invalid", 1)}}},
                        {"country_conf", {{"default", {"lost", "closed", "slow", "fast"}}}},
                        {"net_refresh", {{"interval", 100}, {"req_count", 1}}}};
    Mgr::Init("DE");
    // Moves along the list before the measurement, so that the later step to "fast" shows that a
    // finished measurement starts again from the top.
    Next();
    Mgr::CheckAndUpdateNetWorkSelection("DE", config.dump());
    Mgr::CheckAndUpdateNetWorkSelection("DE", config.dump());  // measures no more often for it
    EXPECT_FALSE(Mgr::has_finish);
    ASSERT_TRUE(Until([] { return Mgr::has_finish; }));
    // Measured lines come first, the quicker one ahead. The two without a time follow in the order
    // of the configuration, where lost stands before closed.
    EXPECT_EQ(Names(), "fast slow lost closed ");
    // The slow server holds its answer for 0.2 seconds, which is 200 in these units; 190 leaves a
    // little slack.
    EXPECT_GT(Mgr::GetNetSelectionResultList()[1].m_socket_send_time, 190);
    EXPECT_EQ(Next().substr(0, 5), "fast=");
    EXPECT_EQ(json::parse(Read(kResultFile))["result_list"][0]["m_net_name"], "fast");
    EXPECT_EQ(fast.Requests().Size(), 1u);
    EXPECT_EQ(fast.Requests().All()[0].command, "ping_network");
    EXPECT_EQ(fast.Complaints().All(), std::vector<std::string>{});

    // One frame of 101 seconds passes the interval of 100, so a new measurement begins and the
    // finished mark is taken back.
    Frames(1, 101);
    EXPECT_FALSE(Mgr::has_finish);
}

TEST(LineProbeTest, NoServerHoldsItForLong) {
    const int threads = test::ThreadCount();
    const int descriptors = test::DescriptorCount();
    {
        test::LoopbackServer silent;
        bool done = false;
        // The server takes the connection and stays mute, so the outcome has an address but no
        // times. The callback runs from RunPosted, which is why the loop below has to keep calling
        // it.
        LineProbe probe({.lines = {{"127.0.0.1", silent.Port()}}, .frame = {1}, .count = 3, .limit = 50},
                        [&](const std::vector<LineProbe::Outcome>& outcomes) {
                            done = true;
                            EXPECT_TRUE(outcomes[0].has_address);
                            EXPECT_FALSE(outcomes[0].times);
                        });
        EXPECT_TRUE(test::Eventually([&] {
            engine::Dispatcher::RunPosted();
            return done;
        }));
        // Given up while it waits.
        LineProbe({.lines = {{"127.0.0.1", silent.Port()}}, .frame = {1}, .count = 3},
                  [](const auto&) { ADD_FAILURE(); });
        EXPECT_TRUE(test::Eventually([&] { return test::ThreadCount() <= threads; }));
        // Runs whatever was posted, and only after the threads are gone. Run earlier, it could
        // miss a late call of the callback that must not be called.
        engine::Dispatcher::RunPosted();
    }
    // Threads of earlier tests may open and close some meanwhile.
    EXPECT_TRUE(test::Eventually([&] { return test::DescriptorCount() <= descriptors; }));
}

}  // namespace
}  // namespace game
