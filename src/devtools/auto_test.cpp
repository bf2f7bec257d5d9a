/*
 * Records what a tester does as a log of JSON lines and two replay scripts, one that finds objects
 * by their path and one by their place on the screen. StartTest opens the files and attaches
 * handlers to clicks, drags, requests, pushes, views and exceptions. Each handler writes to the
 * log first; clicks and drags add to the scripts only if that succeeded. All of them share the one
 * Recording behind Current(), whose last_time turns the gaps between steps into pauses. The two
 * upload steps close the files, read them back and send them as a form.
 */
#include "devtools/auto_test.h"

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <fstream>

#include "core/bus/timer_manager.h"
#include "core/files/data_paths.h"
#include "core/logs/debuger.h"
#include "core/settings/build_settings.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "core/settings/url_replace_model.h"
#include "core/settings/util_user_data.h"
#include "devtools/file_name.h"
#include "devtools/recording_text.h"
#include "net/net_socket_protocol.h"
#include "platform/engine/scene.h"
#include "platform/engine/screen.h"
#include "platform/json/json_text.h"
#include "platform/services/test_agent.h"
#include "platform/system/clock.h"
#include "platform/system/dispatcher.h"
#include "platform/system/web_request.h"
#include "platform/system/whole_file.h"
#include "platform/toolkit/ui_camera.h"
#include "ui/input/scene_camera.h"
#include "ui/windows/ui_camera_maneger.h"

namespace game {
namespace {

using engine::Camera;
using engine::SceneObject;
using engine::Screen;
using engine::Time;
using engine::Vector2;
using engine::Vector3;
using Path = std::vector<std::string>;

// The root of all windows. ScreenPoint knows windows by it, and a click or drag on the root itself
// is not recorded.
constexpr const char* kWindows = "UI_root";

// One file of the recording. It takes nothing more once it is closed, broken, or too large to be sent.
class Writer {
  public:
    void Open(const std::string& path) {
        // A new stream takes the place of the old one, which closes that file and also leaves its
        // error state behind.
        m_file = std::ofstream(path, std::ios::binary | std::ios::trunc);
        m_size = 0;
    }
    void Close() { m_file.close(); }
    void Write(std::string_view text) {
        // Counted even when nothing is written, so once the limit is passed a later, shorter text
        // can't slip in and leave a gap.
        m_size += text.size();
        if (m_size <= kMostBytes) m_file.write(text.data(), static_cast<std::streamsize>(text.size()));
    }
    // Tells whether the recording is still whole. It is false before the first Open and after
    // Close, which is how handlers that are still attached come to do nothing.
    bool Flush() { return m_file.is_open() && m_file.flush().good() && m_size <= kMostBytes; }

  private:
    static constexpr size_t kMostBytes = size_t{64} << 20;
    std::ofstream m_file;
    size_t m_size = 0;
};

// One kind of drag, from its start to its end. Windows and the scene have one each, so the two can
// run at the same time without mixing.
struct Drag {
    const char* start_type;
    const char* end_type;
    Vector2 (*touch)();  // in pixels
    bool is_started = false;
    // A fraction of the screen, measured from the bottom until EndDrag turns it to count from the
    // top.
    Vector2 start;
    engine::Ref<SceneObject> object;
    // Kept from the start because it can't be asked for once the object is destroyed.
    Path path;  // where the object was
};

struct Recording {
    std::string test_id, version, origin_uid, start_time;
    Writer log, path_code, point_code;
    std::string log_name, path_code_name, point_code_name;
    // When the last click or drag was written, in seconds since the start of the program.
    double last_time = 0;
    // Below zero while no tap is set; Listen uses that to set it only once.
    int log_tap = -1;
    Drag ui_drag{"drag_start", "drag_end", [] { return engine::UICamera::lastTouchPosition; }};
    Drag scene_drag{"drag_scene_start", "drag_scene_end", [] {
                        Camera* camera = SceneCamera::currentCamera.Get();
                        auto* touches = camera ? camera->Owner().Get<SceneCamera>() : nullptr;
                        return touches ? touches->lastTouchPosition : Vector2();
                    }};
};

Recording& Current() {
    static Recording s_recording;
    return s_recording;
}

std::string Folder() {
    return Util::GetPersistentDataPath() + "AutoTest/";
}

// Local, as testers read it.
std::string DateStamp() {
    const std::time_t now = TimerManager::UnixTime();
    std::tm local{};
    localtime_r(&now, &local);
    char text[32];
    // The braces take the buffer and the length from strftime, evaluated in that order.
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d-%H-%M-%S", &local)};
}

Path PathOf(const SceneObject& object) {
    Path path;
    AutoTest::GetNodePath(path, object);
    return path;
}

bool WriteLine(const engine::Json& line) {
    Current().log.Write(engine::WriteJson(line) + "\n");
    // Flushed line by line, so that what led up to a crash is already in the file.
    return Current().log.Flush();
}

engine::Json GetLogDict(const char* type) {
    return engine::Json::NewTable({{"type", type},
                                   {"time", RecordingText::Seconds(Time::RealSinceStart())},
                                   {"svr_time", std::to_string(TimerManager::GameTime())}});
}

bool WriteEvent(const char* type, const std::string& content) {
    engine::Json line = GetLogDict(type);
    line.Set("content", engine::Json::NewString(content));
    return WriteLine(line);
}

double SinceLast() {
    return Time::RealSinceStart() - Current().last_time;
}

// Writes the same step into both scripts to keep them in time. The callers set last_time only
// afterwards, or the pause would come out as zero.
void WriteSleeps() {
    Current().path_code.Write(RecordingText::Sleep(SinceLast()));
    Current().point_code.Write(RecordingText::Sleep(SinceLast()));
}

// Fractions let a script run on a screen of another size. On 1080 by 1920, the pixel (540, 480)
// becomes (0.5, 0.25), and FromTop makes (0.5, 0.75) of it.
Vector2 Fractions(Vector2 pixels) {
    const Vector2 size = Screen::Size();
    return {pixels.x / size.x, pixels.y / size.y};
}

Vector2 FromTop(Vector2 fractions) {
    return {fractions.x, 1 - fractions.y};
}

bool IsOnScreen(Vector3 point) {
    const Vector2 size = Screen::Size();
    return point.x >= 0 && point.y >= 0 && point.x <= size.x && point.y <= size.y;
}

// Where a window's object is seen: through the windows' own camera or the first that shows it on the screen.
Vector3 WindowPoint(const SceneObject& object) {
    const Vector3 place = object.GetTransform().Position();
    Vector3 point;
    if (const Camera* windows = UICameraManeger::GetInstance().GetUICamera())
        point = windows->WorldToScreen(place);
    if (IsOnScreen(point)) return point;
    for (const Camera* camera : Camera::All()) {
        // A camera that does not draw the object's layer could give a point where nothing is seen.
        if (!camera->Draws(object.layer)) continue;
        point = camera->WorldToScreen(place);
        if (IsOnScreen(point)) break;
    }
    // If no camera had it on the screen, this is the point of the last one asked.
    return point;
}

Vector2 ScreenPoint(const SceneObject& object, const std::string& root) {
    Vector3 point;
    // The name of the topmost object decides which camera is used: roots ending in "_scene" go
    // through the scene's camera.
    if (root.ends_with("_scene")) {
        if (const Camera* camera = SceneCamera::currentCamera.Get())
            point = camera->WorldToScreen(object.GetTransform().Position());
    } else if (root == kWindows) {
        point = WindowPoint(object);
    }
    return {point.x, point.y};
}

// Cameras may report the same drag twice. And the previous drag may never have ended, if its object was
// destroyed, as in a reload.
void StartDrag(Drag& drag, const SceneObject& object) {
    if (drag.is_started && drag.object) return;
    drag.is_started = true;
    drag.start = Fractions(drag.touch());
    drag.object = &object;
    drag.path = PathOf(object);
    // If the log takes nothing more, the scripts get nothing either, so they never hold a step
    // that the log lacks.
    if (!WriteEvent(drag.start_type, RecordingText::Joined(drag.path))) return;
    WriteSleeps();
    Current().path_code.Write(RecordingText::DragComment(drag.path));
    Current().point_code.Write(RecordingText::DragComment(drag.path));
    // Makes SinceLast in EndDrag give the time the swipe took.
    Current().last_time = Time::RealSinceStart();
}

// The object is none when it was destroyed during the drag.
void EndDrag(Drag& drag, const SceneObject* object) {
    // An end without a start, or for another object than the one the drag began on, is ignored.
    if (!drag.is_started || drag.object != object) return;
    // Cleared before start is turned over below, so a second report of the same end can't turn it
    // back.
    drag.is_started = false;
    const Vector2 end = FromTop(Fractions(drag.touch()));
    drag.start = FromTop(drag.start);
    if (!WriteEvent(drag.end_type, RecordingText::Joined(object ? PathOf(*object) : drag.path))) return;
    for (Writer* code : {&Current().path_code, &Current().point_code}) {
        code->Write(RecordingText::Swipe(drag.start, end, SinceLast()));
        code->Flush();
    }
    Current().last_time = Time::RealSinceStart();
}

// The engine tells of an exception in one text, the trace below the message; on any thread.
void TapLog(engine::LogLevel level, std::string_view text) {
    if (level != engine::LogLevel::Exception) return;
    // "Broken\nat A\nat B" gives the condition "Broken" and the trace "at A\nat B". Without a line
    // break the trace is empty; both minimums keep the positions inside the text.
    const size_t end = std::min(text.find('\n'), text.size());
    // Holds copies, since the text is only a view and the record may be written after this call
    // has returned.
    auto record = [condition = std::string(text.substr(0, end)),
                   trace = std::string(text.substr(std::min(end + 1, text.size())))] {
        AutoTest::OnLogCallbackHandler(condition, trace, engine::LogLevel::Exception);
    };
    // The recording has no lock, so its state is only touched on the main thread; other threads
    // hand their record over.
    if (engine::Dispatcher::OnMainThread())
        record();
    else
        engine::Dispatcher::Post(record);
}

template <class... P>
void AddOnce(engine::Event<P...>& event, void (*handler)(P...)) {
    // StartTest may run several times. Without the removal, each further run would write every
    // event once more.
    event.Remove(handler);
    event.Add(handler);
}

// Called once the log is open. The handlers stay attached when the files are closed; they then
// fail at the log and leave the scripts alone.
void Listen() {
    AddOnce(engine::UICamera::onClick, AutoTest::RecordClick);
    AddOnce(engine::UICamera::onDragStart, AutoTest::RecordUiDragStart);
    AddOnce(engine::UICamera::onDragEnd, AutoTest::RecordUiDragEnd);
    AddOnce(SceneCamera::clicked, AutoTest::RecordClick);
    AddOnce(SceneCamera::dragStarted, AutoTest::RecordSceneDragStart);
    AddOnce(SceneCamera::dragEnded, AutoTest::RecordSceneDragEnd);
    if (Current().log_tap < 0) Current().log_tap = engine::Log::AddTap(TapLog);
    AddOnce(NetReq::onFinished, AutoTest::NetReqOnOnFinished);
    AddOnce(NetSocketProtocol::onReceivePushData, AutoTest::NetSocketProtocolOnOnReceivePushData);
    AutoTest::HandedIn().set_view_sink(AutoTest::OnRecordView);
}

void CloseFiles() {
    for (Writer* file : {&Current().log, &Current().path_code, &Current().point_code})
        file->Close();
}

// A recording to keep has its program with it; one to play again names the version it is for.
std::vector<engine::FormPart> CloseAndPack(bool is_to_keep) {
    // Comes before the files are read, so that text still in the buffers is on disk.
    CloseFiles();
    const Recording& s = Current();
    auto file = [](const char* name, const std::string& on_disk, const std::string& file_name) {
        return engine::FormPart{name, engine::ReadWholeFile(Folder() + on_disk), file_name};
    };
    std::vector<engine::FormPart> form;
    auto text = [&form](const char* name, const std::string& value) { form.push_back({name, value, ""}); };
    text("project", "Brakmoor");
    form.push_back(file("log_name", s.log_name, s.log_name));
    if (is_to_keep) form.push_back(file("code_name", s.path_code_name + ".py", s.path_code_name));
    text("case_name", s.path_code_name);
    text("start_time", s.start_time);
    text("end_time", std::to_string(TimerManager::UnixTime()));
    if (!is_to_keep) text("version", s.version);
    text("client_version", Const::META_VERSION);
    text("uid", std::to_string(UtilUserData::GetUserId()));
    text("copy_uid", s.origin_uid);
    return form;
}

// Nothing when the test server is switched off.
std::string UploadUrl(int port, const char* path) {
    const std::string host = Const::Setting(setting::kTestUploadHost);
    if (host.empty()) Debuger::LogWarning("no server for recorded tests (test_upload_host)");
    return host.empty() ? "" : "http://" + host + ":" + std::to_string(port) + path;
}

// The answer is not looked at: the recording stays on disk, and a refused one can be sent again.
engine::Step Send(std::string url, std::vector<engine::FormPart> form) {
    // The request lives in the coroutine's frame, so the reference in the condition holds while
    // the step is suspended. Waiting to the end also keeps the request alive until it is done. The
    // parameters are taken by value for the same reason: the caller's texts might be gone by then.
    const engine::WebRequest request(engine::HttpRequest{.url = std::move(url), .form = std::move(form)});
    const engine::Until done{[&request] { return request.IsDone(); }};
    co_await done;
}

}  // namespace

AutoTest::FromAbove& AutoTest::HandedIn() {
    static FromAbove s_above;
    return s_above;
}

void AutoTest::StartTest(const std::string& testId, const std::string& version,
                         const std::string& originUid) {
    if (Const::IS_RELEASE) return;
    // The id becomes part of three file names. It is checked before anything changes, so a refused
    // id leaves a running recording as it was.
    if (testId.empty() || !IsFileName(testId))
        throw engine::ArgumentError("a test's id must do as a file name");
    Recording& s = Current();
    s.test_id = testId;
    s.version = version;
    s.origin_uid = originUid;
    s.start_time = std::to_string(TimerManager::UnixTime());
    // A drag left over from the previous recording must not end in this one.
    s.ui_drag.is_started = s.scene_drag.is_started = false;
    // Done even if the last test was never uploaded; its files stay on disk.
    CloseFiles();
    std::filesystem::create_directories(Folder());
    const std::string stamp = DateStamp();
    s.log_name = testId + "_" + stamp + ".txt";
    s.log.Open(Folder() + s.log_name);
    Listen();
    // The first line of the log says who plays and which test this is; the events follow it.
    WriteLine(engine::Json::NewTable({{"uid", std::to_string(ConfigUtil::GetIntField(ConfigType::LastUid))},
                                      {"test_id", testId},
                                      {"time", stamp}}));
    // The scripts carry no time in their names, unlike the log: with the id "shop", each new
    // recording replaces shop_path.py and shop_point.py.
    s.path_code_name = testId + "_path";
    s.point_code_name = testId + "_point";
    s.path_code.Open(Folder() + s.path_code_name + ".py");
    s.point_code.Open(Folder() + s.point_code_name + ".py");
    s.last_time = Time::RealSinceStart();
}

// Takes only the agent away. The files stay open and recording goes on until an upload or the next
// StartTest closes them.
void AutoTest::StopTest() {
    SceneObject* game = engine::Scene::Find("Game");
    if (auto* agent = game ? game->Get<engine::UiTestAgent>() : nullptr) engine::Scene::DestroyNow(agent);
}

const std::string& AutoTest::GetTestId() {
    return Current().test_id;
}

// Goes up to the root before adding a name, so the names run from the root down: UI_root, Shop,
// Buy. It adds to what the path already holds, so callers pass an empty one.
void AutoTest::GetNodePath(Path& path, const SceneObject& object) {
    if (const engine::Transform* parent = object.GetTransform().Parent()) GetNodePath(path, parent->Owner());
    path.push_back(object.name);
}

SceneObject& AutoTest::GetRootNode(SceneObject& object) {
    engine::Transform* parent = object.GetTransform().Parent();
    return parent ? GetRootNode(parent->Owner()) : object;
}

void AutoTest::RecordClick(SceneObject* object) {
    if (!object || object->name == kWindows) return;
    const Path path = PathOf(*object);
    if (!WriteEvent("click", RecordingText::Joined(path))) return;
    WriteSleeps();
    // Set after the sleeps and before the next step, so the next pause is counted from this click.
    Current().last_time = Time::RealSinceStart();
    Current().path_code.Write(RecordingText::ClickPath(path));
    Current().path_code.Flush();
    // The path holds at least the object's own name, so there is always a front; for an object
    // without a parent it is its own root.
    const Vector2 point = FromTop(Fractions(ScreenPoint(*object, path.front())));
    Current().point_code.Write(RecordingText::ClickPoint(path, point));
    Current().point_code.Flush();
}

void AutoTest::RecordUiDragStart(SceneObject* object) {
    if (object && object->name != kWindows) StartDrag(Current().ui_drag, *object);
}

void AutoTest::RecordUiDragEnd(SceneObject* object) {
    // A missing object is passed on here, unlike at the start, because a drag whose object was
    // destroyed still has to end.
    EndDrag(Current().ui_drag, object);
}

void AutoTest::RecordSceneDragStart(SceneObject* object) {
    if (object) StartDrag(Current().scene_drag, *object);
}

void AutoTest::RecordSceneDragEnd(SceneObject* object) {
    EndDrag(Current().scene_drag, object);
}

void AutoTest::NetReqOnOnFinished(NetReqPtr request) {
    engine::Json line = GetLogDict("net_cmd");
    line.Set("cmd", engine::Json::NewString(request->m_command));
    line.Set("ret_code", engine::Json::NewString(std::to_string(request->m_err_code)));
    line.Set("params",
             engine::Json::NewString(RecordingText::Parameters(request->m_command, request->GetJsonParam())));
    WriteLine(line);
}

void AutoTest::NetSocketProtocolOnOnReceivePushData(std::string tableNames) {
    WriteEvent("net_push", tableNames);
}

void AutoTest::OnLogCallbackHandler(const std::string& condition, const std::string& stackTrace,
                                    engine::LogLevel type) {
    if (type == engine::LogLevel::Exception) WriteEvent("exception", condition + "\n" + stackTrace);
}

void AutoTest::OnRecordView(std::string winName, std::string funcName) {
    // Other functions of a window are left out; only its opening and closing are logged.
    if (funcName == "action_open" || funcName == "action_close") WriteEvent("view", winName + ":" + funcName);
}

engine::Step AutoTest::RequestRecordUpload() {
    // Packed first, so the recording is closed even when no server is set and nothing is sent.
    const std::vector<engine::FormPart> form = CloseAndPack(true);
    const std::string url = UploadUrl(8008, "/auto/case_record_upload/");
    if (url.empty()) co_return;
    Debuger::LogError("upload record data begin:" + url);
    // Sent as a copy, because the same form goes to the second port once this one is finished.
    co_await Send(url, form);
    co_await Send(UploadUrl(8009, "/auto/case_record_upload/"), form);
    Debuger::LogError("upload record finish");
}

engine::Step AutoTest::RequestExecuteUpload() {
    const std::vector<engine::FormPart> form = CloseAndPack(false);
    // A replay is sent to one port only, chosen by the selected back end: 8008 for test, 8009 for
    // all others.
    const int port = UrlReplaceModel::BACKSTAGE_SELECT == BACKSTAGE_SELECT_TYPE::test ? 8008 : 8009;
    const std::string url = UploadUrl(port, "/auto/case_execute_upload/");
    if (url.empty()) co_return;
    Debuger::LogError("upload execute data begin:" + url);
    co_await Send(url, form);
    Debuger::LogError("upload execute finish");
}

}  // namespace game
