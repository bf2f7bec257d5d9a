/*
 * Checks the recorder that turns play into test cases. AutoTest::StartTest hooks into clicks,
 * drags, network traffic, exceptions and views, and writes a log and two Python scripts to
 * data/AutoTest; the upload then sends them as forms over HTTP. The fixture sets up a camera and a
 * scene so that screen positions can be worked out by hand, and a manual clock supplies the times.
 * Sink plays the receiving server on a thread of its own. The hooks hang on static events, so the
 * fixture clears these after each test.
 */
#include "devtools/auto_test.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <regex>
#include <thread>

#include "client_test.h"
#include "core/bus/timer_manager.h"
#include "devtools/recording_text.h"
#include "net/net_socket_protocol.h"
#include "platform/engine/scene.h"
#include "platform/engine/screen.h"
#include "platform/services/test_agent.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_camera.h"
#include "ui/input/scene_camera.h"

namespace game {
namespace {

using engine::SceneObject;

// Takes one request at a port of an address that only this process uses.
class Sink {
  public:
    explicit Sink(uint16_t port) : m_listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        const int yes = 1;
        setsockopt(m_listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(port);
        inet_pton(AF_INET, Host().c_str(), &address.sin_addr);
        EXPECT_EQ(bind(m_listener, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        const timeval limit{5, 0};
        // On Linux this limit holds for accept as well, so the thread ends after five seconds even
        // if nobody connects.
        setsockopt(m_listener, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
        listen(m_listener, 1);
        // The socket listens before the thread starts, so a client may connect as soon as the
        // constructor returns.
        m_thread = std::thread([this] { Serve(); });
    }
    ~Sink() {
        // Wakes the thread if it still waits in accept. The socket is closed after the join, since
        // its number could otherwise be given to another file while the thread uses it.
        shutdown(m_listener, SHUT_RDWR);
        if (m_thread.joinable()) m_thread.join();
        close(m_listener);
    }
    // The path, and each part of the form as "name=content;".
    std::string Got() {
        // Waits until the request is complete, after which m_text can be read without a lock. The
        // thread can be joined just once, so call this once for each Sink.
        m_thread.join();
        std::string fields = m_text.substr(0, m_text.find(" HTTP"));
        static const std::regex s_part(
            "name=\"([^\"]*)\"(?:; filename=\"([^\"]*)\")?[^]*?\r\n\r\n([^]*?)\r\n--");
        // For a part that is a file, the file's name stands in for its content.
        for (std::sregex_iterator at(m_text.begin(), m_text.end(), s_part), end; at != end; ++at)
            fields += " " + (*at)[1].str() + "=" + ((*at)[2].matched ? (*at)[2].str() : (*at)[3].str());
        return fields;
    }
    static std::string Host() {
        // Spreads the process id over the last three numbers of a loopback address, so that test
        // processes running side by side can use the same ports. Process 70000, for example, gives
        // 2, 17 and 112.
        const int process = getpid();
        return "127." + std::to_string(1 + (process >> 16)) + "." + std::to_string(process >> 8 & 255) + "." +
               std::to_string(process & 255);
    }

  private:
    void Serve() {
        const int peer = accept(m_listener, nullptr, nullptr);
        char bytes[4096];
        // A request may come in several pieces, so it reads on until the form's end. If accept
        // gave up, peer is negative and nothing is read or sent.
        while (peer >= 0 && !IsWhole()) {
            const ssize_t count = recv(peer, bytes, sizeof bytes, 0);
            if (count <= 0) break;
            m_text.append(bytes, static_cast<size_t>(count));
        }
        const std::string_view answer = "HTTP/1.1 500 No\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
        // Without MSG_NOSIGNAL a client that has already hung up would end the whole test process
        // by a signal.
        if (peer >= 0) send(peer, answer.data(), answer.size(), MSG_NOSIGNAL);
        close(peer);
    }
    // The last boundary of a multipart form ends in two hyphens and a line end; the end of the
    // headers does not look like this.
    bool IsWhole() const { return m_text.ends_with("--\r\n"); }

    int m_listener;
    std::string m_text;
    std::thread m_thread;
};

class AutoTestTest : public ClientTest {
  protected:
    AutoTestTest() {
        engine::DescribeToolkit();
        engine::Screen::SetResolution(1000, 500, true);
        Const::IS_RELEASE = false;
        ConfigUtil::Init();
        // Keeps the sink that StartTest hands over, so that a test can report views without any
        // user interface. It stays empty if nothing is recorded.
        AutoTest::HandedIn().set_view_sink = [this](AutoTest::ViewSink sink) {
            record_view = std::move(sink);
        };
        scene = SceneObject::Create("city_scene");
        eye = SceneObject::Create("eye", &scene->GetTransform())->Add<engine::Camera>();
        eye->orthographic = true;
        // Half the height of the view: 10 units high and, at 1000 by 500 pixels, 20 wide, with the
        // centre at the origin.
        eye->orthographicSize = 5;
        SceneCamera::currentCamera = eye;
    }
    ~AutoTestTest() override {
        SceneCamera::currentCamera = nullptr;
        for (auto* event :
             {&engine::UICamera::onClick, &engine::UICamera::onDragStart, &engine::UICamera::onDragEnd,
              &SceneCamera::clicked, &SceneCamera::dragStarted, &SceneCamera::dragEnded})
            event->Clear();
        NetReq::onFinished.Clear();
        NetSocketProtocol::onReceivePushData.Clear();
    }
    bool SendsAll(const engine::StepHandle& sending) {
        // The sinks answer in real time from other threads, so each frame also sleeps for a
        // millisecond.
        return FramesUntil([&] { return usleep(1000), !sending; }, 5000, 0.01);
    }
    std::string LogText() const {
        // The log's name contains the time, so it is found by its extension; the scripts end in
        // .py.
        for (const auto& file : std::filesystem::directory_iterator(folder / "data/AutoTest"))
            if (file.path().extension() == ".txt") return engine::ReadWholeFile(file.path());
        return "";
    }
    // Without its first line, and with the server's time left out.
    std::string Events() const {
        std::string text = LogText();
        // If there is no line end, npos + 1 wraps to 0 and nothing is erased.
        text.erase(0, text.find('\n') + 1);
        return std::regex_replace(text, std::regex(R"(,"svr_time":"\d+")"), "");
    }
    SceneObject* Place(const char* name, engine::Vector3 place) {
        SceneObject* object = SceneObject::Create(name, &scene->GetTransform());
        object->GetTransform().SetPosition(place);
        return object;
    }

    SceneObject* scene;
    engine::Camera* eye;
    AutoTest::ViewSink record_view;
};

TEST_F(AutoTestTest, WritesWhatHappensExactly) {
    AutoTest::StartTest("case 1", "1.5", "77");
    EXPECT_EQ(AutoTest::GetTestId(), "case 1");
    clock.Advance(2.5);
    // This click leaves no trace in any of the three files.
    engine::UICamera::onClick(SceneObject::Create("UI_root"));
    // The camera's view reaches from -10 to 10 across and from -5 to 5 upwards. The point is
    // therefore (5 + 10) / 20 = 0.750 from the left and (5 - 2.5) / 10 = 0.250 from the top.
    SceneCamera::clicked(Place("farm", {5, 2.5f, 3}));
    clock.Advance(1);
    SceneObject* ground = Place("ground", {});
    auto* touches = eye->Owner().Add<SceneCamera>();
    // Touches count from the bottom, the scripts from the top: 100 / 1000 = 0.100 and 1 - 50 / 500
    // = 0.900.
    touches->lastTouchPosition = {100, 50};
    SceneCamera::dragStarted(ground);
    // A second start during a drag is passed over; the drag stays with ground.
    SceneCamera::dragStarted(scene);
    clock.Advance(0.25);
    touches->lastTouchPosition = {500, 400};
    SceneCamera::dragEnded(ground);
    clock.Advance(1);
    // Each output needs its own escapes for this name. In the point script it stands in a comment,
    // where a real line break would turn the rest into code, so it becomes a space.
    SceneObject* odd = SceneObject::Create("a\"b\\\n", nullptr);
    engine::UICamera::onClick(odd);

    auto request = std::make_shared<NetReq>("login", 34079, 24);
    // The log masks key0 and key1, the name and the hash of the password, and leaves key3
    // readable.
    request->AddJsonParam(R"({"key0":"me@x.y","key1":"hash","key3":"android"})");
    request->m_err_code = 10000;
    request->Finish();
    std::make_shared<NetReq>("tick", 2003, 1)->Finish();
    NetSocketProtocol::onReceivePushData("user;item;");
    engine::Log::Write(engine::LogLevel::Exception, "broken\nat a\nat b");
    // Neither an ordinary error nor, below, the view action "action_buy" is recorded.
    engine::Log::Error("no exception");
    record_view("Shop", "action_open");
    record_view("Shop", "action_buy");

    EXPECT_TRUE(std::regex_match(LogText().substr(0, LogText().find('\n')),
                                 std::regex(R"(\{"uid":"0","test_id":"case 1","time":"\d{4}(-\d\d){5}"\})")));
    EXPECT_EQ(Events(), R"({"type":"click","time":"2.500","content":"city_scene/farm"}
{"type":"drag_scene_start","time":"3.500","content":"city_scene/ground"}
{"type":"drag_scene_end","time":"3.750","content":"city_scene/ground"}
{"type":"click","time":"4.750","content":"a\"b\\\n"}
{"type":"net_cmd","time":"4.750","cmd":"login","ret_code":"10000","params":"\"{\\\"key0\\\":\\\"***\\\",\\\"key1\\\":\\\"***\\\",\\\"key3\\\":\\\"android\\\"}\""}
{"type":"net_cmd","time":"4.750","cmd":"tick","ret_code":"0","params":"null"}
{"type":"net_push","time":"4.750","content":"user;item;"}
{"type":"exception","time":"4.750","content":"broken\nat a\nat b"}
{"type":"view","time":"4.750","content":"Shop:action_open"}
)");
    // This script finds objects by their names in the scene, so it survives a change of layout;
    // the other one taps positions on the screen. The pauses are the time between recorded
    // actions.
    EXPECT_EQ(Read("data/AutoTest/case 1_path.py"), R"(sleep(2.500)
poco("city_scene").child("farm").click()
sleep(1.000)
#drag:city_scene/ground
poco.swipe([0.100, 0.900], [0.500, 0.200], duration=0.250)
sleep(1.000)
poco("a\"b\\\x0a").click()
)");
    EXPECT_EQ(Read("data/AutoTest/case 1_point.py"), R"(sleep(2.500)
#city_scene/farm
poco.click([0.750, 0.250])
sleep(1.000)
#drag:city_scene/ground
poco.swipe([0.100, 0.900], [0.500, 0.200], duration=0.250)
sleep(1.000)
)"
                                                     "#a\"b\\ \n"
                                                     R"(poco.click([0.000, 1.000])
)");
}

// What is dragged may vanish; after a reload nobody tells of the end either.
TEST_F(AutoTestTest, DragsAreNotMixedUp) {
    AutoTest::StartTest("drags", "1.5", "77");
    const auto drag = [&](float from, float to, bool vanishes, bool is_ended) {
        engine::UICamera::lastTouchPosition = {from, 0};
        SceneObject* sail = Place("sail", {});
        engine::UICamera::onDragStart(sail);
        engine::UICamera::lastTouchPosition = {to, 0};
        // The object is gone before the drag ends, so the recorder must have kept all it needs at
        // the start.
        if (vanishes) engine::Scene::DestroyNow(sail);
        if (is_ended) engine::UICamera::onDragEnd(vanishes ? nullptr : sail);
    };
    drag(100, 200, true, true);
    // This drag never ends and must leave no swipe. The next one has to begin at its own 500, not
    // at the 300 left over from here.
    drag(300, 400, true, false);
    drag(500, 600, false, true);
    const std::string code = Read("data/AutoTest/drags_path.py");
    std::string swipes;
    const std::regex swipe(R"(swipe\(\[(\S+), \S+ \[(\S+),)");
    for (std::sregex_iterator at(code.begin(), code.end(), swipe), end; at != end; ++at)
        swipes += (*at)[1].str() + "-" + (*at)[2].str() + " ";
    EXPECT_EQ(swipes, "0.100-0.200 0.500-0.600 ") << code;
}

TEST_F(AutoTestTest, RequestsAreRecordedOverAReload) {
    AutoTest::StartTest("reload", "1.5", "77");
    // Stands for a reload of the game; the recorder must still hear of requests that finish
    // afterwards.
    NetSocketProtocol::UnInit();
    std::make_shared<NetReq>("tick", 2003, 1)->Finish();
    EXPECT_NE(Events().find("tick"), std::string::npos) << LogText();
}

TEST_F(AutoTestTest, OnlyDevelopmentBuildsRecordAndOnlyUnderAFileName) {
    // The id becomes part of file names, so an empty one, path separators and line breaks are
    // refused.
    for (const char* id : {"", "../x", "a/b", "a\\b", "a\nb"})
        EXPECT_THROW(AutoTest::StartTest(id, "", ""), engine::ArgumentError) << id;
    Const::IS_RELEASE = true;
    AutoTest::StartTest("case", "", "");
    EXPECT_FALSE(Exists("data/AutoTest"));
    EXPECT_FALSE(record_view);
}

TEST_F(AutoTestTest, RecordingsAreSentAndThenClosed) {
    engine::Device::Change([](engine::DeviceFacts& facts) {
        facts.services["servers"] = R"({"test_upload_host":")" + Sink::Host() + R"("})";
    });
    Const::SetContent();
    AutoTest::StartTest("send", "1.5", "77");
    AutoTest::StartTest("send", "1.5", "77");
    SceneCamera::clicked(Place("farm", {}));
    // The two lines are the header and the click. Had the second start hooked in again, the click
    // would stand there twice.
    EXPECT_EQ(std::ranges::count(LogText(), '\n'), 2) << "a second start records nothing twice";
    const std::string now = std::to_string(TimerManager::UnixTime());
    SceneObject* game = SceneObject::Create("Game");
    auto* agent = game->Add<engine::UiTestAgent>();

    // The sinks must listen before the upload starts. Both ports get the same form, although each
    // sink answers with an error.
    auto first = std::make_unique<Sink>(8008), second = std::make_unique<Sink>(8009);
    engine::StepHandle sending = agent->Run(AutoTest::RequestRecordUpload());
    EXPECT_TRUE(SendsAll(sending));
    const std::regex expected(
        "POST /auto/case_record_upload/ project=Brakmoor log_name=send_[-0-9]+\\.txt "
        "code_name=send_path case_name=send_path start_time=" +
        now +
        " end_time=\\d+ "
        "client_version=1.0 uid=0 copy_uid=77");
    for (auto* sink : {&first, &second}) {
        const std::string got = (*sink)->Got();
        // Frees the port, which the third sink needs below.
        sink->reset();
        EXPECT_TRUE(std::regex_match(got, expected)) << got;
    }
    // The upload has closed the recording, so this click is no longer written.
    engine::UICamera::onClick(scene);
    EXPECT_EQ(std::ranges::count(LogText(), '\n'), 2);

    UrlReplaceModel::BACKSTAGE_SELECT = BACKSTAGE_SELECT_TYPE::test;
    Sink third(8008);
    sending = agent->Run(AutoTest::RequestExecuteUpload());
    EXPECT_TRUE(SendsAll(sending));
    const std::string got = third.Got();
    EXPECT_TRUE(got.starts_with("POST /auto/case_execute_upload/ project=Brakmoor log_name=send_")) << got;
    // Unlike the form above, this one also carries the version given to StartTest.
    EXPECT_TRUE(got.find(" case_name=send_path ") != std::string::npos &&
                got.find(" version=1.5 client_version=1.0 ") != std::string::npos)
        << got;

    AutoTest::StopTest();
    // Stopping also removes the agent from its object.
    EXPECT_FALSE(game->Get<engine::UiTestAgent>());
}

}  // namespace
}  // namespace game
