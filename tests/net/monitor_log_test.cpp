/*
 * Follows log entries from memory to files and on to the server. Entries gather in a .tmp file
 * under data/monitor_log, full files end in .txt, and after the login these travel as
 * "operate_log" requests, oldest first, and are deleted once accepted. The last test sends such
 * requests directly, through a broadcast message and LogUtil. The protocol, the login flag and the
 * sink are static, so the fixture resets them around each test.
 */
#include "net/monitor_log_manager.h"

#include <algorithm>

#include "core/bus/msg_manager.h"
#include "core/bus/plugin.h"
#include "net/log_util.h"
#include "net/net_services_test.h"
#include "net/net_socket_protocol.h"
#include "standin/game_server.h"

namespace game {
namespace {

using standin::Answer;

class MonitorLogTest : public NetServicesTest {
  protected:
    MonitorLogTest() {
        NetSocketProtocol::ClearRequest();
        NetSocketProtocol::Init();
    }
    ~MonitorLogTest() override {
        BinDatabase::SetLoginOver(false);
        SetMonitorSink(nullptr);
        NetSocketProtocol::UnInit();
        NetSocketProtocol::ClearRequest();
    }

    // A failed assertion here leaves this helper but not the test that called it.
    void Connect() {
        NetSocketProtocol::Connect("127.0.0.1", server.Port());
        ASSERT_TRUE(Until([] { return NetSocketProtocol::IsConnected(); }));
    }
    // `ending` includes the dot. Directories count too, since just the name is looked at, and
    // sorting is needed because a directory is listed in no particular order.
    std::vector<std::string> Files(const std::string& ending) const {
        std::vector<std::string> files;
        if (Exists("data/monitor_log"))
            for (const auto& file : std::filesystem::directory_iterator(folder / "data/monitor_log"))
                if (file.path().extension() == ending)
                    files.push_back("data/monitor_log/" + file.path().filename().string());
        std::sort(files.begin(), files.end());
        return files;
    }
    static void Log(int count) {
        for (int i = 0; i < count; ++i)
            MonitorLogManager::Log(MonitorLogType::NetTrack, {std::to_string(i), "text"});
    }
    std::vector<std::string> Uploads() const {
        std::vector<std::string> texts;
        for (const auto& request : server.Requests().All())
            if (request.command == "operate_log") texts.push_back(request.Param("content"));
        return texts;
    }

    standin::GameServer server;
};

TEST_F(MonitorLogTest, EntriesGatherInFilesOfAHundred) {
    // An entry without fields leaves no trace: the text below starts with the first of the two
    // that follow.
    MonitorLogManager::Log(MonitorLogType::NetRspSpd, {});
    Log(2);
    engine::Time::SetScale(0);  // a paused game is measured all the same
    Frames(50);
    engine::Time::SetScale(1);
    ASSERT_EQ(Files(".tmp").size(), 1u);
    const std::string text = Read(Files(".tmp")[0]);
    EXPECT_EQ(text.substr(0, 46), "[PERF_TRACK][104]0|text;[104]1|text;[103]17500") << text;
    EXPECT_NE(text.find("|10|100;[103]"), std::string::npos) << text;  // frames a second, the longest one
    EXPECT_EQ(text.find('\n'), std::string::npos);

    // On top of what the .tmp file holds, these hundred complete it, so one .txt and no .tmp
    // remains.
    Log(100);
    Frames(1);
    EXPECT_EQ(Files(".txt").size(), 1u);
    EXPECT_EQ(Files(".tmp").size(), 0u);
    Log(1);
    Frames(50);
    ASSERT_EQ(Files(".tmp").size(), 1u);
    EXPECT_EQ(Read(Files(".tmp")[0]).substr(0, 17), "[PERF_TRACK][104]");

    // A reload loses nothing, and the next run finishes what is left.
    MonitorLogManager::Log(MonitorLogType::NetTrack, {"late"});
    // No frame has run since "late" was logged, so it has to survive the end of the manager or be
    // lost.
    engine::Scene::DestroyNow(engine::Scene::Find("MonitorLogManager"));
    MonitorLogManager::Instance()->Init();
    ASSERT_EQ(Files(".txt").size(), 2u);
    EXPECT_TRUE(Read(Files(".txt")[1]).ends_with(";[104]late")) << Read(Files(".txt")[1]);
    SendMonitorEntry(MonitorLogType::ConnectErr, {"told"});
    Frames(50);
    EXPECT_EQ(Read(Files(".tmp")[0]).substr(0, 22), "[PERF_TRACK][101]told;");
}

TEST_F(MonitorLogTest, FinishedFilesTravelAfterTheLoginOldestFirst) {
    // These are 102 files. The manager keeps a hundred, so 100 and 101 go unsent.
    for (int i = 100; i < 202; ++i)
        Write("data/monitor_log/log_" + std::to_string(i) + ".txt", "file " + std::to_string(i));
    std::filesystem::remove(folder / "data/monitor_log/log_102.txt");
    std::filesystem::create_directory(folder / "data/monitor_log/log_102.txt");  // cannot be read
    // Twice the longest frame can never be sent, so this file is passed over and the next one gets
    // its turn.
    Write("data/monitor_log/log_103.txt", std::string(2 * NetPacket::kMaxFrameLength, 'x'));
    // The text ends in two bytes of a three-byte UTF-8 character, which arrive as one U+FFFD.
    Write("data/monitor_log/log_104.txt", "cut \xEF\xBC");
    // The first upload is refused, so file 104 is sent a second time before file 105 follows.
    server.SetAnswer("operate_log", Answer{.return_code = 3}, 1);
    Connect();
    MonitorLogManager::Instance();
    Frames(1, 3.1);
    Frames(20, 0.001);
    EXPECT_EQ(Uploads().size(), 0u);
    EXPECT_EQ(Files(".txt").size(), 100u);

    BinDatabase::SetLoginOver(true);
    Frames(1, 3.1);
    ASSERT_TRUE(Until([&] { return Uploads().size() == 1; }));
    Frames(20, 0.001);
    ASSERT_TRUE(Until([&] { return Uploads().size() == 3; }, 0.1));
    EXPECT_EQ(Uploads(), (std::vector<std::string>{"cut \uFFFD", "cut \uFFFD", "file 105"}));
    EXPECT_FALSE(Exists("data/monitor_log/log_104.txt"));
    EXPECT_TRUE(Exists("data/monitor_log/log_102.txt"));
}

TEST_F(MonitorLogTest, AnybodyCanSendOperationLogs) {
    PluginManager::Init();
    PluginManager::RegistPlugin("LogUtil", Plugin::SYSTEM);  // runs LogUtilCtl's Init
    Connect();
    const std::string key = MsgHelper::Action("system", "action_send_operate_log");
    // Without log_content nothing is sent; the first upload is that of the next message.
    MsgManager::Broadcast(key, engine::Table());
    MsgManager::Broadcast(key, engine::Table{{"log_content", "{\"not\":\"parsed\"}"}});
    // Leaves room for one UTF-16 unit. The emoji needs two and is dropped whole, while "é" needs
    // one and fits, so that just the "z" is cut.
    std::string long_text(LogUtil::kLongestText - 1, 'x');
    LogUtil::OperateLog(long_text + "\xF0\x9F\x98\x80");  // whose first half would fit
    LogUtil::OperateLog(long_text + "éz");
    ASSERT_TRUE(Until([&] { return Uploads().size() == 3; }));
    EXPECT_EQ(Uploads()[0], "{\"not\":\"parsed\"}");
    // Comparing to true keeps the long texts out of a failure message.
    EXPECT_EQ(Uploads()[1] == long_text, true);
    EXPECT_EQ(Uploads()[2] == long_text + "é", true);
    MsgManager::UnInit();
    PluginManager::UnInit();
}

}  // namespace
}  // namespace game
