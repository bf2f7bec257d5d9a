/*
 * Checks the store that queues tables by name until somebody takes them, the listener that hears
 * of new ones, the snapshots drawn from the queues and the game clock set from server replies.
 * Add() puts items in and TakeAll() empties a queue into a text of data and numbers, so one
 * comparison covers both content and order. The store is static, so the fixture starts it anew for
 * every test.
 */
#include "core/bus/bin_database.h"

#include "core/bus/session.h"
#include "core/bus/timer_manager.h"
#include "core/describe_core.h"
#include "engine_test.h"
#include "platform/engine/class.h"

namespace game {
namespace {

using Texts = std::vector<std::string>;

class BinDatabaseTest : public EngineTest {
  protected:
    BinDatabaseTest() { BinDatabase::Init(); }
    ~BinDatabaseTest() override {
        BinDatabase::UnInit();
        Session::End();
    }

    // Items carry ten times their number: 5 becomes 50. With 0 the store counts by itself, so the
    // first two items become 10 and 20.
    static void Add(const char* name, const char* data, int64_t seq = 0, uint32_t node_type = 1) {
        BinDatabase::AddTable(name, 0, data, seq, node_type);
    }
    // Takes everything that is queued: "a5 b30".
    static std::string TakeAll(const char* name) {
        std::string text;
        while (const BinDatabase::Item item = BinDatabase::PopTable(name)) {
            text += (text.empty() ? "" : " ") + item->m_data + std::to_string(item->m_data_seq);
        }
        return text;
    }
};

TEST_F(BinDatabaseTest, TablesQueueByNumberAndTheNewestIsAnnounced) {
    Texts heard;
    const auto listen = [&heard](const std::string& name, int64_t seq) {
        heard.push_back(name + std::to_string(seq));
    };
    Add("early", "x");
    Add("early", "y");
    // A listener that comes late is told at once of what is already waiting, here by the front
    // item of "early".
    BinDatabase::SetTableSeqCbk(listen);
    // Null doesn't take the listener away: it still hears of the tables added below.
    BinDatabase::SetTableSeqCbk(nullptr);
    Add("t", "a", 5);
    Add("t", "b", 3);
    Add("t", "c", 5);
    // Three items went into "t", but only two calls came, both with 50. The late 30 is never
    // announced, though it moves to the front of the queue.
    EXPECT_EQ(heard, (Texts{"early10", "t50", "t50"}));
    EXPECT_EQ(BinDatabase::GetSeqNo("t"), 30);
    EXPECT_EQ(BinDatabase::GetTable("t")->m_data, "b");
    EXPECT_EQ(BinDatabase::GetUpdateTableNameList(), (Texts{"early", "t"}));
    // Lowest number first. Of two equal numbers the later item goes in front, so c comes before a.
    EXPECT_EQ(TakeAll("t"), "b30 c50 a50");
    EXPECT_EQ(TakeAll("early"), "x10 y20");
    EXPECT_EQ(BinDatabase::GetSeqNo("t"), 0);
    EXPECT_EQ(BinDatabase::GetTable("t"), nullptr);
}

TEST_F(BinDatabaseTest, AListenerThatFailsOverOneTableHearsOfTheNext) {
    const engine::LogCapture log;
    Add("a", "x");
    Add("b", "y");
    Texts heard;
    BinDatabase::SetTableSeqCbk([&heard](const std::string& name, int64_t) {
        heard.push_back(name);
        // Fails at every call, and still neither the other waiting table nor the one added later
        // is lost to it.
        throw std::runtime_error("listener");
    });
    Add("c", "z");
    EXPECT_EQ(heard, (Texts{"a", "b", "c"}));
}

TEST_F(BinDatabaseTest, TablesOfOneServiceAreDropped) {
    Add("a", "1", 0, 2);
    Add("b", "2", 0, 3);
    Add("c", "3", 0, 3);
    Add("c", "4", 0, 2);
    // One item of the service is enough to drop the whole table: "c" also loses the item that came
    // from service 3.
    EXPECT_EQ(BinDatabase::RemoveTableNameListByNodeType(2), (Texts{"a", "c"}));
    EXPECT_EQ(TakeAll("a") + TakeAll("c"), "");
    // Data "2" with number 20, because the automatic count runs across all tables and "a" already
    // took 10.
    EXPECT_EQ(TakeAll("b"), "220");
}

TEST_F(BinDatabaseTest, QueuesOutliveAReload) {
    Add("t", "a");
    BinDatabase::UnInit();
    // UnInit() leaves the queues alone; it is the next Init() that empties them.
    EXPECT_EQ(BinDatabase::GetSeqNo("t"), 10);
    BinDatabase::Init();
    EXPECT_EQ(BinDatabase::GetSeqNo("t"), 0);
}

TEST_F(BinDatabaseTest, SnapshotsFollowTheQueue) {
    EXPECT_EQ(Database::GetTable("t", true).m_data_seq, 0);
    Add("t", "a");
    Add("t", "b");
    EXPECT_EQ(Database::GetTable("t", false).m_data, "a");
    // The snapshot already stands at a10 and the front of the queue is no newer, so nothing moves
    // and both items stay queued.
    EXPECT_EQ(Database::GetTable("t", true).m_data, "a");
    EXPECT_EQ(TakeAll("t"), "a10 b20");
    Add("t", "c", 3);
    Add("t", "d", 4);
    // Now the front, 30, is newer than the snapshot's 10, so the snapshot runs through to the last
    // item and the queue is used up.
    EXPECT_EQ(Database::GetTable("t", true).m_data, "d");
    EXPECT_EQ(TakeAll("t"), "");
    // A late item hides what lies behind it.
    Add("t", "old", 1);
    Add("t", "new", 9);
    // The front is 10 and the snapshot stands at 40, so it doesn't move, and the 90 behind isn't
    // seen.
    EXPECT_EQ(Database::GetTable("t", true).m_data, "d");
}

TEST_F(BinDatabaseTest, TheShortestWaySetsTheGameClock) {
    int64_t told = 0;
    BinDatabase::m_sync_precise_game_time_func = [&told](int64_t time, int64_t) { told = time; };
    clock.Advance(1.2);
    // Before any reply the game time is simply the whole seconds that have passed.
    EXPECT_EQ(TimerManager::GameTime(), 1);
    const int64_t start = 1700000000500;
    // The server's time goes in as microseconds, the moment of asking as local milliseconds. The
    // clock stands still between replies, so only the arguments decide.
    const auto reply = [&](int64_t way, int64_t server_time) {
        BinDatabase::SyncGameTime("c", server_time * 1000, engine::Time::UnixMilliseconds() - way);
        return TimerManager::GameTimeMs();
    };
    // The reply is taken to have spent half of the way coming back: 300 ms add 150. A shorter way
    // is more exact and replaces it, a longer or negative one is ignored.
    EXPECT_EQ(reply(300, start), start + 150);
    EXPECT_EQ(reply(200, start), start + 100);
    EXPECT_EQ(told, start + 100);
    EXPECT_EQ(reply(250, start), start + 100);
    EXPECT_EQ(reply(-5, start + 10), start + 100);
    // The way is longer than the best so far, but the clock would be 2500 ms off, and then the
    // reply counts all the same.
    EXPECT_EQ(reply(400, start + 2400), start + 2600);

    // The next second comes when the server's does.
    TimerManager::SetGameTime(start);
    // The start lies 500 ms into a second, so four steps reach 900 ms and the fifth completes it.
    for (int i = 0; i < 4; ++i)
        clock.Advance(0.1);
    EXPECT_EQ(TimerManager::GameTime(), start / 1000);
    clock.Advance(0.1);
    EXPECT_EQ(TimerManager::GameTime(), start / 1000 + 1);
    EXPECT_EQ(TimerManager::GameTimeMs(), start + 500);
}

TEST_F(BinDatabaseTest, ScriptsReachFilesAndTables) {
    DescribeCore();
    const auto call = [](const char* type, const char* method, const engine::List& arguments) {
        const engine::ClassInfo* info = engine::ClassInfo::Find(type);
        // No object is passed, since only static methods are called here.
        return engine::ClassInfo::Invoke(*info->FindMethod(method), nullptr, arguments.data(),
                                         arguments.size());
    };
    const engine::Results missing = call("ZRFileUtil", "LoadString", {"/nowhere/a.txt", ""});
    EXPECT_EQ(missing.result.As<int>(), -1);
    ASSERT_EQ(missing.outs.size(), 1u);
    EXPECT_EQ(missing.outs[0].As<std::string>(), "");

    // The length is given because the text has a zero byte inside, which must survive both the way
    // in and the way out.
    call("BinDatabase", "AddTable", {"t", 0, std::string("a\0b", 3), 0, 1});
    const engine::Value item = call("BinDatabase", "GetTable", {"t"}).result;
    EXPECT_EQ(item.As<BinDatabase::Item>()->m_data, std::string("a\0b", 3));
}

}  // namespace
}  // namespace game
