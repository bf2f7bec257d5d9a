/*
 * Runs the log client against a real HTTP server in the same process. Urgent records are sent
 * straight away in batches; ordinary ones are first written to files in data/log_new_memory, where
 * a file still being filled ends in .txt_tmp and a finished one in .txt. A file is removed once
 * the server has taken it. The tests inject server faults, move the clock by frames and then look
 * at the records that arrived, the number of requests and the files left over.
 */
#include "core/logs/log_manager.h"

#include <nlohmann/json.hpp>

#include "client_test.h"
#include "core/describe_core.h"
#include "standin/log_server.h"

namespace game {
namespace {

using nlohmann::json;

// Against a real log server. The test's clock only moves frame by frame, so waits for the network let real
// time pass between frames.
class LogManagerTest : public ClientTest {
  protected:
    LogManagerTest() {
        DescribeCore();
        UseServer(server.Http().Url() + "/behaviour");
        BinDatabase::SetLoginOver(true);
    }
    ~LogManagerTest() override {
        // Lets go of what a test left on its way.
        engine::Scene::Clear();
        // Handed-in functions may refer to locals of the test, so they are dropped with it.
        LogManager::HandedIn() = {};
    }

    // The enciphered name in the streaming file matches the empty section "t" beside "common".
    // Both files are written before Const::SetContent is called.
    void UseServer(const std::string& url) {
        Write("builtin/Config/game_config.json",
              json{{"common", {{"settings", {{"log_url", url}}}}}, {"t", json::object()}}.dump());
        Write("streaming/config/game_config.txt", crypt_compress::Encipher("t"));
        Const::SetContent();
    }
    // Each round sleeps a millisecond of real time and moves the test's clock by 0.05 seconds. All
    // 10,000 rounds therefore cover at least 10 real seconds and 500 on the clock, enough for a
    // retry that comes minutes later.
    template <class Condition>
    bool Wait(Condition condition) {
        for (int i = 0; i < 10000; ++i) {
            if (condition()) return true;
            usleep(1000);
            Frames(1, 0.05);  // a busy server has more than a second before the client gives up
        }
        return false;
    }
    // The first record that the server got with this text in it.
    json Find(const std::string& part) {
        for (const std::string& line : server.Logs().Lines().All())
            if (line.find(part) != std::string::npos) return json::parse(line);
        // A JSON null stands for "not found", which callers test with is_null.
        return {};
    }
    size_t Received() { return server.Logs().Lines().Size(); }
    size_t Files(const std::string& ending) const {
        size_t count = 0;
        if (Exists("data/log_new_memory"))
            for (const auto& file : std::filesystem::directory_iterator(folder / "data/log_new_memory"))
                count += file.path().extension() == ending;
        return count;
    }

    standin::LogServer server;
};

TEST_F(LogManagerTest, UrgentRecordsTravelInBatches) {
    for (int i = 0; i < 120; ++i)
        LogManager::CBLog(CB_LOG_TYPE::LOADING, "step " + std::to_string(i), "", true);
    ASSERT_TRUE(Wait([&] { return Received() == 120; }));
    std::vector<size_t> sizes;
    for (const standin::HttpRequest& request : server.Http().Requests().All())
        sizes.push_back(json::parse(request.body).size());
    // Batches may arrive in any order; sorted, 120 records are 20, 50 and 50.
    std::sort(sizes.begin(), sizes.end());
    EXPECT_EQ(sizes, (std::vector<size_t>{20, 50, 50}));
}

TEST_F(LogManagerTest, TheOldestOfTooManyUrgentRecordsAreGivenUp) {
    // The loop makes 10,001 records, one more than are kept. The dot after the number keeps "step
    // 1." from matching "step 10.".
    for (int i = 0; i <= 10'000; ++i)
        LogManager::CBLog(CB_LOG_TYPE::LOADING, "step " + std::to_string(i) + ".", "", true);
    ASSERT_TRUE(Wait([&] { return Received() == 10'000; }));
    EXPECT_TRUE(Find("step 0.").is_null());
    EXPECT_FALSE(Find("step 1.").is_null());
}

TEST_F(LogManagerTest, RecordsArriveAsTheyWereWritten) {
    UtilUserData::SetUserId(77);
    const std::string typed = "say \"hi\"\\\n\t{}, \x01 日本 😀";
    LogManager::CBLog("chat", typed, R"({"extra":[1,"a"]})", true);
    // The text ends after two bytes of a three-byte character, and the record must still arrive as
    // valid JSON. The last argument makes its uid 0 instead of 77.
    LogManager::CBLog("chat", "cut \xE6\x97", "{}", true, true);
    // An "iap" text is split at the bars: the first part is the operation and the second the
    // project. The extra text is no JSON object, which must not stop the record.
    LogManager::CBLog("iap", "bought|gems|rest", "no object", true);
    ASSERT_TRUE(Wait([&] { return Received() == 3; }));
    EXPECT_TRUE(server.Complaints().All().empty());

    const json chat = Find("say");
    EXPECT_EQ(chat["operate"], typed);
    EXPECT_EQ(chat["extra"], json::parse(R"([1,"a"])"));
    EXPECT_EQ(chat["uid"], 77);
    EXPECT_EQ(chat["cb_count"], "000");
    EXPECT_EQ(chat["meta_ver"], "1.0.0");
    const json cut = Find("cut");
    EXPECT_EQ(cut["uid"], 0);
    // The counter goes up by one with each record, as three-digit text.
    EXPECT_EQ(cut["cb_count"], "001");
    const json bought = Find("bought");
    EXPECT_EQ(bought["operate"], "bought");
    EXPECT_EQ(bought["project_id"], "gems");
}

TEST_F(LogManagerTest, OrdinaryRecordsTravelInFilesOfAHundred) {
    BinDatabase::SetLoginOver(false);
    LogManager::CBLog(CB_LOG_TYPE::OTHER, "too early");
    // Before the login is over an ordinary record isn't even written to a file.
    EXPECT_EQ(Files(".txt_tmp"), 0U);
    BinDatabase::SetLoginOver(true);
    for (int i = 0; i < 101; ++i)
        LogManager::CBLog(CB_LOG_TYPE::OTHER, "click " + std::to_string(i));
    // The first hundred records fill and close one file, and the 101st opens the next. That makes
    // two files and two requests.
    EXPECT_EQ(Files(".txt"), 1U);
    EXPECT_EQ(Files(".txt_tmp"), 1U);
    ASSERT_TRUE(Wait([&] { return Received() == 101; }));
    EXPECT_TRUE(Find("too early").is_null());
    EXPECT_EQ(server.Http().Requests().Size(), 2U);
    EXPECT_TRUE(Wait([&] { return Files(".txt") == 0; }));
}

TEST_F(LogManagerTest, AKilledClientLosesAtMostTheLastRecord) {
    LogManager::CBLog(CB_LOG_TYPE::OTHER, "whole");
    std::string path;
    for (const auto& file : std::filesystem::directory_iterator(folder / "data/log_new_memory"))
        path = file.path();
    // Imitates a process that died in the middle of a write: the record has no end.
    engine::AppendToFile(path, R"({"headers":"{}","body":"half)");
    // One long frame lets the idle time pass, after which a file that isn't full is sent too.
    Frames(1, LogManager::UPLOAD_IDLE_INTERVAL);
    ASSERT_TRUE(Wait([&] { return Received() == 1; }));
    EXPECT_EQ(Find("whole")["operate"], "whole");
    EXPECT_TRUE(Wait([&] { return Files(".txt") + Files(".txt_tmp") == 0; }));
}

TEST_F(LogManagerTest, AFileStaysUntilTheServerTookIt) {
    server.Http().AddFault({.times = 1, .status = 500});
    LogManager::CBLog(CB_LOG_TYPE::OTHER, "again");
    Frames(1, LogManager::UPLOAD_IDLE_INTERVAL);
    ASSERT_TRUE(Wait([&] { return server.Http().Requests().Size() == 1; }));
    // The failed answer leaves the file in place, and the next attempt sends it again.
    EXPECT_EQ(Files(".txt"), 1U);
    EXPECT_TRUE(Wait([&] { return !Find("again").is_null(); }));

    // No answer in time: the next attempt comes two minutes later.
    const auto requests = [&] { return server.Http().Requests().Size(); };
    ASSERT_TRUE(Wait([&] { return Files(".txt") == 0; }));
    server.Http().AddFault({.times = 1, .silent = true});
    LogManager::CBLog(CB_LOG_TYPE::OTHER, "late");
    const size_t before = requests();
    ASSERT_TRUE(Wait([&] { return requests() == before + 1; }));
    // These 170 seconds are more than two minutes because the client first waits for the answer;
    // only after giving up does the pause begin.
    Frames(170, 1);
    EXPECT_EQ(requests(), before + 1);
    EXPECT_TRUE(Wait([&] { return !Find("late").is_null(); }));
}

TEST_F(LogManagerTest, AFileThatCannotPassHoldsUpNoOther) {
    std::filesystem::create_directories(folder / "data/log_new_memory/log_1.txt");  // can't be read
    // In a file each record is followed by a comma; the upload drops the last one and adds
    // brackets to make an array.
    Write("data/log_new_memory/log_2.txt", R"({"n":2},)");
    Write("data/log_new_memory/log_3.txt", R"({"n":3},)");
    server.Http().AddFault({.times = 1, .status = 413});
    LogManager::Instance();
    ASSERT_TRUE(Wait([&] { return server.Http().Requests().Size() == 3; }));
    std::string bodies;
    for (const standin::HttpRequest& request : server.Http().Requests().All())
        bodies += request.body;
    // The refused second file is tried again only after the third has had its turn.
    EXPECT_EQ(bodies, R"([{"n":2}][{"n":3}][{"n":2}])");
}

TEST_F(LogManagerTest, TooManyFilesAreGivenUpWithAReport) {
    std::string told;
    LogManager::HandedIn().send_telemetry = [&](const std::string& message) { told += message; };
    // Numbers from 1000 on have the same number of digits, so the names sort in the order of the
    // numbers.
    for (int i = 0; i < 101; ++i)
        Write("data/log_new_memory/log_" + std::to_string(1000 + i) + ".txt", "{\"a\":1},");
    // With the server gone the remaining file can't be uploaded, so the count below shows only
    // what was given up.
    server.Http().SetGone(true);
    LogManager::Instance();
    EXPECT_EQ(told, "[LogManager]Too many cb log number:101");
    EXPECT_TRUE(Exists("data/log_new_memory/log_1000.txt"));
    EXPECT_EQ(Files(".txt"), 1U);
}

TEST_F(LogManagerTest, AReloadGivesTheBatchesOnTheirWayBack) {
    server.Http().AddFault({.times = 2, .silent = true});
    // Each round destroys the manager while its batch is still unanswered. The record sent after
    // both rounds must get through, so the abandoned batches must not hold up the next manager.
    for (int reload = 0; reload < 2; ++reload) {
        LogManager::CBLog(CB_LOG_TYPE::LOADING, "lost", "", true);
        ASSERT_TRUE(Wait([&] { return server.Http().Requests().Size() == reload + 1U; }));
        engine::Scene::Destroy(engine::Scene::Find("LogManager"));
        Frames(1);
    }
    LogManager::CBLog(CB_LOG_TYPE::LOADING, "after", "", true);
    EXPECT_TRUE(Wait([&] { return !Find("after").is_null(); }));
}

}  // namespace
}  // namespace game
