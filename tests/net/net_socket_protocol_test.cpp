/*
 * Drives NetSocketProtocol against a game server that can delay, drop or refuse, and follows
 * requests from AddRequest through sending and reply to their callbacks. Nothing moves unless a
 * frame runs, so the tests alternate between advancing the manual clock and running the loop. The
 * outcome collects in the string "ends", as "buy+ " for a success and "buy5 " for a failure with
 * code 5; code 10000 marks requests that were dropped, overdue or cut off. Queues, connections and
 * listeners are static, hence the clearing before and after each test.
 */
#include "net/net_socket_protocol.h"

#include <gtest/gtest.h>

#include <sstream>

#include "core/bus/bin_database.h"
#include "core/bus/msg_manager.h"
#include "core/bus/timer_manager.h"
#include "core/settings/const.h"
#include "core/settings/util_user_data.h"
#include "net/describe_net.h"
#include "net/game_requests.h"
#include "net/loopback_server.h"
#include "net/monitor_entry.h"
#include "net/net_selection.h"
#include "net_messages.pb.h"
#include "other_threads.h"
#include "platform/engine/describe.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene.h"
#include "platform/script/script_state.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/error.h"
#include "platform/system/log.h"

namespace game {
namespace {

using standin::Answer;
using standin::Fault;

// The request layer against the game server, on a clock that only the test moves.
class NetSocketProtocolTest : public testing::Test, protected test::GameRequests {
  protected:
    NetSocketProtocolTest() {
        BinDatabase::Init();
        // Empties the queues before Init, so that requests left over from elsewhere do not go out
        // on this test's connection.
        NetSocketProtocol::ClearRequest();
        NetSocketProtocol::Init();
        m_driver = engine::SceneObject::Create("driver");
        m_driver->Add<NetSocketProtocolHelper>();
        // Keeps each monitor entry as its type number and first parameter, such as "100:buy ". The
        // sink holds a pointer to this fixture, so the destructor must take it back first.
        SetMonitorSink([this](MonitorLogType type, const std::vector<std::string>& parameters) {
            monitor += std::to_string(static_cast<int>(type)) + ":" + parameters[0] + " ";
        });
    }
    ~NetSocketProtocolTest() override {
        SetMonitorSink(nullptr);
        engine::Scene::DestroyNow(m_driver);
        NetSocketProtocol::UnInit();
        NetSocketProtocol::ClearRequest();
        engine::Scene::Clear();  // the logs travel from an object of their own
    }

    // Each look costs 2 milliseconds on the manual clock and one frame. Waiting therefore also
    // uses up time-outs, at a rate set by the number of looks and not by real time.
    bool Until(const std::function<bool()>& condition) {
        return test::Eventually([&] {
            clock.Advance(0.002);
            engine::Loop::RunFrame();
            return condition();
        });
    }
    // A failed ASSERT_TRUE leaves only this function. The calling test is marked as failed but
    // goes on.
    void Connect() {
        NetSocketProtocol::Connect("127.0.0.1", server.Port());
        ASSERT_TRUE(Until([] { return NetSocketProtocol::IsConnected(); }));
    }

    // Creates a request that is watched but not yet queued, so a test can still change its fields.
    // The type picks the queue: requests of one type wait for each other, those of different types
    // do not.
    NetReqPtr Request(const std::string& command, int type = 0) {
        return Watched(std::make_shared<NetReq>(command, 2003, type));
    }
    NetReqPtr Send(const std::string& command, int type = 0) {
        NetReqPtr request = Request(command, type);
        NetSocketProtocol::AddRequest(request);
        return request;
    }

    engine::ManualClock clock;
    std::string monitor;

    // Sequence number of the latest "call" in the test that sends them one after another. At 0,
    // before the first, HasRequestFinish has to say yes or none would ever be sent.
    int m_last = 0;

  private:
    engine::SceneObject* m_driver;
};

TEST_F(NetSocketProtocolTest, ARequestSaysWhoAsksAndItsReplyIsStored) {
    BinDatabase::SetUserId(77);
    UtilUserData::SetAllianceId(5);
    // Text that looks like JSON and contains quotes. It has to arrive as a plain string, unbroken
    // and not taken for an object.
    UtilUserData::ip = "{\"not\":\"an address\"}";
    server.SetClockAhead(1000);
    server.SetAnswer("buy", {.tables = {{"bag", "[1]"}, {"gold", "2", 1}},
                             .service_type = 2004,
                             .uid = 123,
                             .sid = 9,
                             .packet_seq = 123'400'000'000'000'567});
    Connect();
    std::string seen;
    NetSocketProtocol::onDataTableUpdates.Add([&](std::vector<std::string> names) {
        for (const std::string& name : names)
            seen += name + " ";
        // Records what the request's callbacks had already reported at this moment. The expected
        // "after buy+ " therefore means that listeners hear of the tables once the callback has
        // run.
        seen += "after " + ends;
    });
    NetReqPtr request = Request("buy", 3);
    request->AddJsonParam(R"({"id":4})");
    // Replaces one header value and adds another; the ones not mentioned here, such as vs, must
    // still be sent.
    request->SetHeaderParam(R"({"rtype":6,"extra":[1]})");
    request->str_bids_list = "1,2";
    NetSocketProtocol::AddRequest(request);
    ASSERT_TRUE(Until([&] { return request->IsDone(); }));

    EXPECT_EQ(server.Complaints().All(), std::vector<std::string>{});
    standin::GameRequest sent = *server.Wait("buy");
    EXPECT_EQ(sent.Param("id"), "4");
    EXPECT_EQ(sent.Header("rtype"), "6");
    EXPECT_EQ(sent.Header("extra"), "[1]");
    EXPECT_EQ(sent.Header("vs"), "1.0");
    EXPECT_EQ(sent.Header("ip"), UtilUserData::ip);
    EXPECT_EQ(sent.Field("uid"), "77");
    EXPECT_EQ(sent.Field("aid"), "5");
    EXPECT_EQ(sent.Field("bid_list"), "1,2");

    EXPECT_EQ(ends, "buy+ ");
    EXPECT_EQ(seen, "bag gold after buy+ ");
    // The request went out under user 77, and the reply's own uid and sid take over from there.
    EXPECT_EQ(BinDatabase::UserId(), 123);
    EXPECT_EQ(BinDatabase::ServerId(), 9);
    // The bag has no number of its own and takes the reply's packet_seq, of which the last digits,
    // 567, remain and become 5670. The gold brings its own 1, which becomes 10.
    EXPECT_EQ(BinDatabase::GetSeqNo("bag"), 5670);  // the store counts in tens
    EXPECT_EQ(BinDatabase::GetSeqNo("gold"), 10);
    EXPECT_EQ(BinDatabase::GetTable("bag")->m_data, "[1]");
    // Cuts from the last "100:" to the end of the string, so the comparison also shows that no
    // other entry came after it.
    EXPECT_EQ(monitor.substr(monitor.rfind("100:")), "100:buy ");
    EXPECT_EQ(request->m_socket_response_list->size(), 1u);
}

TEST_F(NetSocketProtocolTest, AnErrorReplyFailsItsRequestAndStoresNothing) {
    server.SetAnswer("buy", {.return_code = 5, .error = "sold out", .tables = {{"bag", "[1]"}}});
    Connect();
    NetReqPtr request = Send("buy");
    ASSERT_TRUE(Until([&] { return request->IsDone(); }));
    EXPECT_EQ(ends, "buy5 ");
    EXPECT_EQ(request->m_err_msg, "sold out");
    // The table came with the error reply all the same; a number of 0 shows that it was not
    // stored.
    EXPECT_EQ(BinDatabase::GetSeqNo("bag"), 0);
}

TEST_F(NetSocketProtocolTest, SendsOneRequestOfATypeAtATime) {
    for (const char* command : {"a1", "a2", "a3"})
        Send(command, 1);
    Send("b", 2);
    Send("c", 3);
    // Without a connection the requests just wait, and none is failed for it.
    EXPECT_EQ(server.Requests().Size(), 0u);
    Connect();
    // Counts characters: "a1+ " and its two companions take four each, "b+ " and "c+ " three each,
    // which makes 18 when all five have succeeded.
    ASSERT_TRUE(Until([&] { return ends.size() == 18; })) << ends;
    // The first request of each type leaves at once, so b and c overtake a2 and a3, which have to
    // wait for the answers before them.
    EXPECT_EQ(Commands(), "a1 b c a2 a3 ");
}

// Marks behind a command: ? can be abandoned, * drops all others, = drops those of its command.
TEST_F(NetSocketProtocolTest, WaitingRequestsGiveWay) {
    // Nothing is connected, so all of these stay in the queue. A request that can be abandoned
    // gives way both to a later one, as a does to b, and to one already waiting, as d does to b.
    // With "a b a c a=" the two earlier a go, while b and c stay.
    const std::pair<const char*, const char*> cases[] = {
        {"a? b", "a"}, {"b d?", "d"}, {"a? e?", "a"}, {"a b c*", "a b"}, {"a b a c a=", "a a"},
    };
    for (const auto& [added, dropped] : cases) {
        // Comes before the string is emptied, so that requests of the previous case cannot report
        // into the next one.
        NetSocketProtocol::ClearRequest();
        ends.clear();
        std::istringstream commands(added);
        for (std::string word; commands >> word;) {
            NetReqPtr request = Request(word.substr(0, 1));
            request->m_can_abandon = word.ends_with('?');
            request->m_abandon_other = word.ends_with('*');
            request->m_abandon_by_commond = word.ends_with('=');
            NetSocketProtocol::AddRequest(request);
        }
        std::string expected;
        std::istringstream names(dropped);
        for (std::string name; names >> name;)
            expected += name + "10000 ";
        EXPECT_EQ(ends, expected) << added;
    }
}

TEST_F(NetSocketProtocolTest, TakesRequestsBack) {
    server.SetAnswer("slow", {.fault = Fault::Drop});
    Connect();
    NetReqPtr slow = Send("slow");
    Send("x");
    Send("x");
    NetReqPtr last = Send("y");
    ASSERT_TRUE(Until([&] { return slow->m_status == RequestStatus::SENT; }));
    // Once sent, a request is no longer a waiting one and cannot be found this way.
    EXPECT_EQ(NetSocketProtocol::GetWaitRequestByCommand("slow"), nullptr);
    // Hands back one x without ending it and drops the other, so neither is left to be sent before
    // y.
    EXPECT_NE(NetSocketProtocol::PopWaitRequestByCommand("x"), nullptr);
    EXPECT_EQ(ends, "x10000 ");  // only the one that nobody took
    // The queue does not wait for the answer to a request that is over.
    NetSocketProtocol::RemoveRequest(slow->m_seq_num);
    EXPECT_TRUE(NetSocketProtocol::HasRequestFinish(slow->m_seq_num));
    ASSERT_TRUE(Until([&] { return last->IsDone(); }));
    EXPECT_EQ(ends, "x10000 slow10000 y+ ");
}

TEST_F(NetSocketProtocolTest, AFailingCallbackHoldsUpNobody) {
    Connect();
    NetReqPtr first = Send("a");
    // Takes the place of the callback that would have written "a+ ", which is why a is missing
    // from the result although the server received it.
    first->m_suc_callback = [](NetReqPtr) { throw engine::ScriptError("in the callback"); };
    NetReqCallback anywhere = [](NetReqPtr) { throw engine::ScriptError("in the event"); };
    NetReq::onFinished.Add(anywhere);
    NetReqPtr second = Send("b");
    // It needs no answer, but its queue was made for requests that do.
    NetReqPtr silent = Request("c");
    silent->m_need_response = false;
    NetSocketProtocol::AddRequest(silent);
    NetReqPtr last = Send("d");
    EXPECT_TRUE(Until([&] { return last->IsDone(); }));
    // The event is static, so the throwing listener has to go before other tests finish requests.
    NetReq::onFinished.Remove(anywhere);
    EXPECT_EQ(ends, "b+ d+ ");
    EXPECT_EQ(Commands(), "a b c d ");
}

TEST_F(NetSocketProtocolTest, AFailingListenerCostsNobodyTheirTables) {
    server.SetAnswer("buy", {.tables = {{"a", "1"}, {"b", "2"}}});
    Connect();
    // Takes any arguments, so the one function can stand in every kind of listener. It is added
    // ahead of the listeners that take notes, so they are heard only if the exception stops at its
    // own listener.
    auto fail = [](auto...) { throw engine::ScriptError("in a listener"); };
    BinDatabase::m_set_table_seq_cbk = fail;
    BinDatabase::m_sync_precise_game_time_func = fail;
    BinDatabase::onDataTableUpdate.Add(fail);
    NetSocketProtocol::onDataTableUpdates.Add(fail);
    NetSocketProtocol::onReceivePushData.Add(fail);
    std::string heard;
    NetSocketProtocol::onDataTableUpdates.Add(
        [&](std::vector<std::string> names) { heard += names.at(0) + names.at(1) + " "; });
    NetSocketProtocol::onReceivePushData.Add([&](std::string names) { heard += names; });
    Send("buy");
    EXPECT_TRUE(Until([&] { return !heard.empty(); }));
    server.Push({{"c", "3"}, {"d", "4"}});
    // The first entry, "ab ", is three characters long; anything beyond that comes from the push,
    // whose names arrive joined by semicolons.
    EXPECT_TRUE(Until([&] { return heard.size() > 3; }));
    BinDatabase::UnInit();
    EXPECT_EQ(heard, "ab c;d;");
    EXPECT_EQ(ends, "buy+ ");
}

TEST_F(NetSocketProtocolTest, ListenersMayEndTheRequestWhoseAnswerTheyHear) {
    server.SetAnswer("*", {.tables = {{"a", "1"}, {"b", "2"}}});
    Connect();
    int number = 0;
    // Reads the number when it is called, so one function serves both requests. No frame runs
    // between Send and the assignment, so the number is in place before an answer can be heard.
    auto remove = [&](auto...) { NetSocketProtocol::RemoveRequest(number); };
    number = Send("clock")->m_seq_num;
    BinDatabase::m_sync_precise_game_time_func = remove;
    EXPECT_TRUE(Until([&] { return !ends.empty(); }));
    // Withdrawn, so that in the second half the request is ended while its tables are being stored
    // and not before.
    BinDatabase::m_sync_precise_game_time_func = nullptr;
    number = Send("table")->m_seq_num;
    BinDatabase::m_set_table_seq_cbk = remove;
    EXPECT_TRUE(Until([&] { return BinDatabase::GetSeqNo("b") != 0; }));
    BinDatabase::UnInit();
    // Each request ends once, as removed. The reply being worked on must not add a success
    // afterwards.
    EXPECT_EQ(ends, "clock10000 table10000 ");
}

// Told to leave by a push that arrives while the other channel is being given up.
TEST_F(NetSocketProtocolTest, WhoeverDisconnectsDuringAReconnectionStaysDisconnected) {
    bool left = false;
    NetSocketProtocol::onReceivePushData.Add([&](std::string) {
        NetSocketProtocol::Disconnect();
        left = true;
    });
    // Again, should the machine be too busy to have the push here in time.
    for (int attempt = 0; attempt < 20 && !left; ++attempt) {
        Connect();
        NetReqPtr hello = Send("hello");
        // An answered request proves that the connection works in both directions before the
        // server pushes over it.
        ASSERT_TRUE(Until([&] { return hello->IsDone(); }));
        server.Push({{"kicked", "1"}});
        // Gives the push real time to arrive. No frame runs in between, so it is still unread when
        // Reconnect starts.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        NetSocketProtocol::Reconnect();
    }
    ASSERT_TRUE(left);
    // Passes six seconds in steps of 0.3, with a little real time in each, so that a reconnection
    // still planned would have the chance to show itself.
    for (int i = 0; i < 20; ++i) {
        clock.Advance(0.3);
        engine::Loop::RunFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    EXPECT_FALSE(NetSocketProtocol::IsConnected());
}

TEST_F(NetSocketProtocolTest, AReplyWaitsForItsTime) {
    Connect();
    NetReqPtr request = Request("a");
    // The reply is in long before this has passed. It is held back in the state RECEIVED, in which
    // the time-out must no longer strike.
    request->m_wait_time = 1000;  // longer than its time-out
    NetSocketProtocol::AddRequest(request);
    ASSERT_TRUE(Until([&] { return request->m_status == RequestStatus::RECEIVED; }));
    // 800 seconds are too few; the 200 that follow complete the 1000 and let the callback run.
    clock.Advance(800);
    engine::Loop::RunFrame();
    EXPECT_EQ(ends, "");
    clock.Advance(200);
    engine::Loop::RunFrame();
    EXPECT_EQ(ends, "a+ ");
}

TEST_F(NetSocketProtocolTest, AnOverdueRequestRebuildsBothChannels) {
    server.SetAnswer("lost", {.fault = Fault::Drop});
    server.SetAnswer("again", {.fault = Fault::Drop});
    Connect();
    NetSocketProtocol::InitPush();
    ASSERT_TRUE(Until([&] { return server.Connections() == 2; }));
    engine::LogCapture log;
    NetReqPtr lost = Send("lost");
    ASSERT_TRUE(Until([&] { return server.Requests().Size() == 1; }));
    // Ended by the reconnection, and sent again from its own callback.
    NetReqPtr again = Request("again", 1);
    // Long enough that this request cannot become overdue by itself. If it fails, the reconnection
    // caused by the other one did it.
    again->m_time_out = 100;
    again->m_fail_callback = [&](NetReqPtr request) {
        ends += "retry ";
        request->m_fail_callback = nullptr;
        NetSocketProtocol::AddRequest(request);
    };
    NetSocketProtocol::AddRequest(again);

    // Moves the clock to exactly the start plus the time-out. That still counts as in time; the
    // extra millisecond below is what makes the request overdue.
    clock.Advance(lost->m_begin_time + lost->m_time_out - engine::Time::RealSinceStart());
    engine::Loop::RunFrame();
    EXPECT_EQ(ends, "");
    clock.Advance(0.001);
    engine::Loop::RunFrame();
    // The overdue request ends first and then takes down the one on the other queue, whose
    // callback puts it back in line for the new connection.
    EXPECT_EQ(ends, "lost10000 retry ");
    EXPECT_TRUE(lost->m_is_time_out);
    EXPECT_NE(monitor.find("102:lost "), std::string::npos);
    EXPECT_TRUE(log.Contains("Force Time out before reconnect, again request timeout"));
    server.SetAnswer("again", Answer{});
    // Two connections show that the push channel was rebuilt as well, though only a request was
    // overdue.
    ASSERT_TRUE(Until([&] { return again->IsDone() && server.Connections() == 2; }));
    EXPECT_EQ(ends, "lost10000 retry again+ ");
}

TEST_F(NetSocketProtocolTest, ALongFrameTimesOutNothingThatWasAnswered) {
    Connect();
    std::vector<NetReqPtr> requests;
    for (int type = 0; type < 12; ++type)
        requests.push_back(Send("r", type));
    // One frame sends all twelve, because each type has a queue of its own.
    engine::Loop::RunFrame();
    // Waits without running frames. The answers are thus on their way back but unread when the
    // clock jumps.
    ASSERT_TRUE(test::Eventually([&] { return server.Requests().Size() == 12 && test::OthersSleep(); }));
    // The next frame sees a minute pass in one go. It has to read the waiting answers before it
    // judges who is overdue, or all twelve would fail. Each "r+ " is three characters long, hence
    // 12 * 3.
    clock.Advance(60);
    EXPECT_TRUE(Until([&] { return ends.size() == 12 * 3; }));
    EXPECT_EQ(ends.find("10000"), std::string::npos) << ends;
}

TEST_F(NetSocketProtocolTest, PushesReachTheScriptsAndRefreshesAreAskedFor) {
    UtilUserData::LoginTime = 0;
    Connect();
    NetReqPtr init = Send("init");
    ASSERT_TRUE(Until([&] { return init->IsDone(); }));
    EXPECT_NE(UtilUserData::LoginTime, 0);
    std::string pushed;
    NetSocketProtocol::onReceivePushData.Add([&](std::string names) { pushed += names; });
    server.Push({{"a", "1"}, {"b", "2"}});
    ASSERT_TRUE(Until([&] { return !pushed.empty(); }));
    EXPECT_EQ(pushed, "a;b;");
    EXPECT_EQ(BinDatabase::GetTable("b")->m_data, "2");

    // The server's order is a push with a type and no tables. The client answers with a request of
    // its own: 2015 asks for everything with a refresh, 2014 for neither, and both name their
    // cause, as in "svr_push_2015".
    for (auto [type, all, refresh] : {std::tuple{2015, "1", "1"}, {2014, "0", "0"}}) {
        Answer order;
        order.service_type = type;
        server.Push(order);
        std::string expected = "svr_push_" + std::to_string(type);
        std::optional<standin::GameRequest> request;
        // Looks once per frame instead of blocking, because the request can only leave while
        // frames run.
        ASSERT_TRUE(Until([&] {
            request = server.Requests().Wait(
                [&](const auto& r) { return r.Param("login_get_type") == expected; }, 0);
            return request.has_value();
        }));
        EXPECT_EQ(request->command, "login_get");
        EXPECT_EQ(request->Param("all"), all);
        EXPECT_EQ(request->Param("list"), "[]");
        EXPECT_EQ(request->Header("rtype"), refresh);
    }
}

TEST_F(NetSocketProtocolTest, HeartbeatsGoOutEveryFortySecondsAndAtOnceAfterAReconnection) {
    Connect();
    NetSocketProtocol::InitPush();
    ASSERT_TRUE(Until([&] { return server.Connections() == 2; }));
    auto beats = [&](const char* command) {
        return server.Requests().Count([&](const auto& request) { return request.command == command; });
    };
    size_t seen = 0, seen_push = 0;
    // One more of each than before.
    auto next = [&] {
        // The counts are compared with those of the previous round, so both channels must have
        // sent something new.
        bool came = Until([&] { return beats("heart_beat") > seen && beats("heart_beat_push") > seen_push; });
        // A channel that has only just connected beats once more.
        for (int i = 0; i < 50; ++i)
            engine::Loop::RunFrame();
        // A beat still in the queue would be counted in the next round and mistaken for a new one,
        // so the counts are taken only when none is waiting.
        came = came && Until([&] { return !NetSocketProtocol::GetWaitRequestByCommand("heart_beat"); });
        seen = beats("heart_beat");
        seen_push = beats("heart_beat_push");
        return came;
    };
    NetSocketProtocol::HeartBeatStart();
    ASSERT_TRUE(next());
    EXPECT_EQ(server.Wait("heart_beat_push")->service_type, 36080);
    // 30 seconds bring no beat, and the 10 after them complete the forty.
    clock.Advance(30);
    for (int i = 0; i < 50; ++i)
        engine::Loop::RunFrame();
    EXPECT_EQ(beats("heart_beat"), seen);
    clock.Advance(10);
    ASSERT_TRUE(next());
    // No long jump of the clock follows, so the beats that come now are owed to the reconnection
    // and not to the forty seconds.
    server.DropConnections();
    EXPECT_TRUE(next());
}

TEST_F(NetSocketProtocolTest, BothChannelsComeBackWhateverHappensToTheNetwork) {
    Connect();
    NetSocketProtocol::InitPush();
    auto both = [&] { return server.Connections() == 2 && NetSocketProtocol::IsConnected(); };
    ASSERT_TRUE(Until(both));

    // The server is gone for a minute, in the middle of an upload.
    NetReqPtr upload = Request("upload");
    upload->AddJsonParam("\"" + std::string(20'000'000, 'x') + "\"");
    NetSocketProtocol::AddRequest(upload);
    engine::Loop::RunFrame();
    // Refuses before it drops; the other way round, the client could slip back in between.
    server.RefuseConnections(true);
    server.DropConnections();
    ASSERT_TRUE(Until([&] { return upload->IsDone(); }));
    EXPECT_EQ(ends, "upload10000 ");
    // A whole minute of refused attempts must not make the client give up, for both channels are
    // expected again afterwards.
    for (int second = 0; second < 60; ++second) {
        clock.Advance(1);
        engine::Loop::RunFrame();
    }
    server.RefuseConnections(false);
    ASSERT_TRUE(Until(both));

    // Without any network it waits three seconds before it tries all the same.
    engine::Device::Change([](auto& facts) { facts.reachability = engine::Reachability::None; });
    ASSERT_TRUE(Until([&] { return !NetSocketProtocol::IsConnected(); }));
    double start = engine::Time::RealSinceStart();
    ASSERT_TRUE(Until(both));
    // The start is read only after the loss was noticed, which can be slightly late, so 2.9 stands
    // for the three seconds.
    EXPECT_GE(engine::Time::RealSinceStart(), start + 2.9);
    engine::Device::Change([](auto& facts) { facts.reachability = engine::Reachability::LocalNetwork; });

    NetReqPtr request = Send("fine");
    ASSERT_TRUE(Until([&] { return request->IsDone(); }));
    EXPECT_EQ(ends, "upload10000 fine+ ");

    // A connection that is closed on purpose is not one to restore: ten seconds pass and it must
    // stay closed.
    NetSocketProtocol::Disconnect();
    for (int second = 0; second < 10; ++second) {
        clock.Advance(1);
        engine::Loop::RunFrame();
    }
    EXPECT_FALSE(NetSocketProtocol::IsConnected());
}

TEST_F(NetSocketProtocolTest, AReconnectionMovesToTheNextServerAndAtLastToTheConfiguredOne) {
    standin::GameServer next, configured;
    const auto lines = std::make_shared<NetSelectionResultObj>();
    // The list has a single line, and the configured server comes after it. Both original settings
    // are kept aside and put back at the end, since they are static like the list.
    lines->result_list = {{"next", "127.0.0.1", next.Port()}};
    NetSelectionMgr::m_result_obj = lines;
    const std::string host = std::exchange(Const::s_init_host, "127.0.0.1");
    const int port = std::exchange(Const::s_init_port, configured.Port());
    Connect();
    ASSERT_TRUE(Until([&] { return server.Connections() == 1; }));
    server.DropConnections();
    // Only one channel was opened here, yet two connections arrive, because a reconnection builds
    // both.
    EXPECT_TRUE(Until([&] { return next.Connections() == 2; }));
    EXPECT_EQ(server.Connections(), 0u);

    const auto first = [] {
        std::string first_host;
        int first_port = 0;
        NetSocketProtocol::ChooseFirstServer(first_host, first_port);
        return first_port;
    };
    // Each call goes one step further and wraps round: the line, then the configured server, then
    // the line again.
    EXPECT_EQ(first(), next.Port());
    EXPECT_EQ(first(), configured.Port());
    EXPECT_EQ(first(), next.Port());

    // One line refuses, the other takes the call and never says a word.
    test::LoopbackServer silent;
    // The first address belonged to a temporary server that is already gone, so connecting there
    // is refused at once.
    lines->result_list = {{"gone", "127.0.0.1", test::LoopbackServer().Port()},
                          {"silent", "127.0.0.1", silent.Port()}};
    configured.SetAnswer("*", Answer{});
    next.DropConnections();
    EXPECT_TRUE(Until([&] {
        // Keeps a single call under way until the configured server has seen one. The mute server
        // refuses nothing; only a call that becomes overdue after 0.3 seconds moves the client on.
        if (!configured.Requests().Size() && NetSocketProtocol::HasRequestFinish(m_last)) {
            const NetReqPtr request = Request("call");
            request->m_time_out = 0.3;
            m_last = request->m_seq_num;
            NetSocketProtocol::AddRequest(request);
        }
        return configured.Requests().Size() > 0;
    }));
    NetSelectionMgr::m_result_obj = nullptr;
    Const::s_init_host = host;
    Const::s_init_port = port;
}

TEST_F(NetSocketProtocolTest, AChosenServerStaysChosen) {
    server.SetAnswer("lost", {.fault = Fault::Drop});
    standin::GameServer chosen, next;
    const auto lines = std::make_shared<NetSelectionResultObj>();
    lines->result_list = {{"next", "127.0.0.1", next.Port()}};
    NetSelectionMgr::m_result_obj = lines;
    Connect();
    const NetReqPtr lost = Send("lost");
    ASSERT_TRUE(Until([&] { return server.Requests().Size() == 1; }));
    server.DropConnections();
    ASSERT_TRUE(Until([&] { return !NetSocketProtocol::IsConnected(); }));
    // The list would send the planned reconnection to "next". The explicit choice has to cancel
    // that plan, and the checks below require that "next" sees no connection at all.
    NetSocketProtocol::Connect("127.0.0.1", chosen.Port());  // while a reconnection is planned
    const NetReqPtr new_one = Send("new", 2);
    chosen.SetAnswer("*", Answer{});
    ASSERT_TRUE(Until([&] { return new_one->IsDone(); }));
    // Forty seconds, enough for a leftover plan or a forgotten time-out to disturb the new
    // connection if there were one.
    for (int i = 0; i < 40; ++i) {
        clock.Advance(1);
        engine::Loop::RunFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(new_one->m_err_code, 0);
    EXPECT_TRUE(lost->IsDone());
    EXPECT_TRUE(NetSocketProtocol::IsConnected());
    EXPECT_EQ(next.Connections(), 0u);

    // What was sent to a server that is left ends at once, and not by a time-out that would break the new
    // line.
    chosen.SetAnswer("lost", {.fault = Fault::Drop});
    const NetReqPtr old = Send("lost");
    ASSERT_TRUE(Until([&] { return chosen.Wait("lost").has_value(); }));
    Connect();
    EXPECT_TRUE(old->IsDone());

    // Chosen by a request that a reconnection ends: both channels are rebuilt there.
    const NetReqPtr chooser = Request("lost");
    // Runs in the middle of Reconnect, which ends the sent request. The address chosen here has to
    // win over the one the reconnection would have picked.
    chooser->m_fail_callback = [&](const NetReqPtr&) {
        NetSocketProtocol::Connect("127.0.0.1", chosen.Port());
    };
    NetSocketProtocol::AddRequest(chooser);
    ASSERT_TRUE(Until([&] { return chooser->m_status == RequestStatus::SENT; }));
    NetSocketProtocol::Reconnect();
    EXPECT_TRUE(Until([&] { return chosen.Connections() == 2; }));
    EXPECT_EQ(next.Connections(), 0u);
    NetSelectionMgr::m_result_obj = nullptr;
}

TEST_F(NetSocketProtocolTest, APlayerWhoWasThrownOutStaysOut) {
    Connect();
    // From here on a new request may be queued, but its time-out must not bring the connection
    // back, as an overdue request does while the client is online.
    NetSocketProtocol::Disconnect();
    const NetReqPtr late = Send("late");
    for (int second = 0; second < 30; ++second) {
        clock.Advance(1);
        engine::Loop::RunFrame();
    }
    EXPECT_TRUE(late->m_is_time_out);
    EXPECT_EQ(late->m_err_msg, "no answer in time");
    EXPECT_FALSE(NetSocketProtocol::IsConnecting());
}

TEST_F(NetSocketProtocolTest, ASuccessThatIsNoneBecomesAFailure) {
    Connect();
    const NetReqPtr request = Request("buy");
    request->m_suc_callback = [&](const NetReqPtr& done) {
        ends += "looked ";
        // The code is looked at again after the success callback. Set to 7, it makes the failure
        // callback run too, which adds "buy7 ".
        done->m_err_code = 7;
    };
    NetSocketProtocol::AddRequest(request);
    EXPECT_TRUE(Until([&] { return request->IsDone(); }));
    EXPECT_EQ(ends, "looked buy7 ");
}

TEST_F(NetSocketProtocolTest, ARequestThatFitsNoFrameFailsAlone) {
    // Keeps the first request unanswered while the second one fails, so any harm done to the
    // connection would show.
    server.SetAnswer("slow", {.delay = 0.2});
    Connect();
    const NetReqPtr slow = Send("slow", 1);
    const NetReqPtr huge = Request("huge", 2);
    // Two million characters exceed the 1048576 bytes a packet may declare.
    huge->AddJsonParam("\"" + std::string(2'000'000, 'x') + "\"");
    NetSocketProtocol::AddRequest(huge);
    EXPECT_TRUE(Until([&] { return slow->IsDone(); }));
    // A rebuilt connection would have ended the slow request with 10000 as well. Its success shows
    // that the oversized request was failed without touching the line.
    EXPECT_EQ(ends, "huge10000 slow+ ");
    EXPECT_FALSE(huge->m_is_time_out);
}

TEST_F(NetSocketProtocolTest, GameTimeFollowsTheServerWhateverTheDevicesClockDoes) {
    Connect();
    const NetReqPtr request = Send("buy");
    ASSERT_TRUE(Until([&] { return request->m_status == RequestStatus::SENT; }));
    // Adds 3,600 million microseconds, one hour, while the request is on its way.
    clock.SetUnixMicroseconds(clock.UnixMicroseconds() + 3'600'000'000);  // the player puts it forward
    ASSERT_TRUE(Until([&] { return request->IsDone(); }));
    const int64_t server_time = request->m_socket_response_list->front().game_time_us() / 1000;
    // Both values are in milliseconds. The tolerance of one minute is far below the hour by which
    // the device's clock is off, so game time that followed the device would fail.
    EXPECT_NEAR(static_cast<double>(TimerManager::GameTimeMs()), static_cast<double>(server_time), 60'000);
}

TEST_F(NetSocketProtocolTest, ScriptsSendRequests) {
    engine::DescribeEngine();
    DescribeNet();
    engine::ScriptState scripts(engine::ScriptLoader{});
    scripts.BindClasses();
    server.SetAnswer("buy", {.tables = {{"bag", "[1]"}}});
    Connect();
    // A number too large for 64 bits and a call with too few arguments must raise errors in the
    // script instead of passing quietly. The request made from two strings sends the second one as
    // its command, hence "again" in the list of commands. Assigning a function to the event serves
    // as adding a listener.
    scripts.RunText(R"(
        said = ''
        local request = NetReq('buy', 2003, 4)
        assert(request.m_err_msg == nil and request.m_socket_response_list == nil)
        assert(not pcall(request.AddJsonParam, request, '{"id":99223372036854775807}'))
        assert(not pcall(NetReq, 'buy', 2003))
        request:AddJsonParam('{"id":1}')
        request.m_suc_callback = function(r)
            local response = r.m_socket_response_list[1]
            said = said .. r.m_command .. r.m_err_code .. response.table_dom_data[1].table_name
            NetSocketProtocol.AddRequest(NetReq('nowhere', 'again'))
        end
        NetSocketProtocol.onDataTableUpdates = function(names) said = said .. '|' .. names[1] end
        NetSocketProtocol.AddRequest(request))",
                    "test");
    ASSERT_TRUE(Until([&] { return server.Requests().Size() == 2; }));
    // The callback writes command, code and table name, "buy0bag"; the listener then adds "|bag".
    EXPECT_EQ(scripts.Global("said").As<std::string>(), "buy0bag|bag");
    EXPECT_EQ(Commands(), "buy again ");

    // A request that its own callbacks mention is garbage once it is over, unless one of them sends it again.
    scripts.RunText(R"(
        said, alive = '', setmetatable({}, {__mode = 'v'})
        local function send(command, on_success)
            local request = NetReq(command, 2003, 4)
            request.m_suc_callback = function() on_success(request) end
            request.m_fail_callback = function() said = said .. request.m_err_code end
            NetSocketProtocol.AddRequest(request)
            alive[#alive + 1] = request
        end
        send('once', function(request) said = said .. request.m_command end)
        local times = 0
        send('twice', function(request)
            times, said = times + 1, said .. times
            if times == 1 then NetSocketProtocol.AddRequest(request) end
        end))",
                    "test");
    // The second request writes the count from before it is raised: 0 at its first success, where
    // it sends itself again, and 1 at the second.
    ASSERT_TRUE(Until([&] { return scripts.Global("said").As<std::string>() == "once01"; }));
    // Sent again later, it still has both.
    scripts.RunText("said = '' for _, request in pairs(alive) do NetSocketProtocol.AddRequest(request) end",
                    "test");
    // Each request still has its callback and its own memory: the first repeats its name, the
    // second goes on counting at 2.
    ASSERT_TRUE(Until([&] { return scripts.Global("said").As<std::string>() == "once2"; }));
    const auto is_collected = [&] {
        return scripts.RunText("collectgarbage() return next(alive) == nil", "test")[0] ==
               engine::Value(true);
    };
    // Asks up to three times, since one collection may free only what lets the next one free the
    // rest.
    EXPECT_TRUE(is_collected() || is_collected() || is_collected());
    // 18446744073709551616 is 2^64, one more than an unsigned 64-bit number can hold, and it must
    // be refused even inside a list. The call below accepts the number one smaller, and the same
    // digits when they are written as text.
    EXPECT_THROW(
        scripts.RunText("NetReq('buy', 2003, 4):AddJsonParam('{\"id\":[18446744073709551616]}')", "test"),
        engine::ScriptError);
    scripts.RunText(
        "NetReq('buy', 2003, 4):AddJsonParam('{\"id\":[18446744073709551615,\"18446744073709551616\"]}')",
        "test");
}

}  // namespace
}  // namespace game
