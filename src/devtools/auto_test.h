#pragma once

#include <functional>
#include <string>
#include <vector>

#include "net/net_req.h"
#include "platform/engine/function.h"
#include "platform/engine/step.h"

namespace engine {
enum class LogLevel;
class SceneObject;
}  // namespace engine

namespace game {

// Records what a tester of a development build does, as a log and as two programs that do the same again: one
// touches objects by their place in the scene, one touches places on the screen. The recording can be sent to
// the server of the test team. Release builds record nothing.
class AutoTest {
  public:
    using SceneObject = engine::SceneObject;

    // The id names the files; one that is no file name is refused.
    static void StartTest(const std::string& testId, const std::string& version,
                          const std::string& originUid);
    // Takes the automation agent away. The recording goes on.
    static void StopTest();
    static const std::string& GetTestId();

    // Close the recording and send it.
    static engine::Step RequestRecordUpload();
    static engine::Step RequestExecuteUpload();

    static void RecordClick(SceneObject* object);
    static void RecordUiDragStart(SceneObject* object);
    static void RecordUiDragEnd(SceneObject* object);
    static void RecordSceneDragStart(SceneObject* object);
    static void RecordSceneDragEnd(SceneObject* object);
    static void NetReqOnOnFinished(NetReqPtr request);
    static void NetSocketProtocolOnOnReceivePushData(std::string tableNames);
    static void OnLogCallbackHandler(const std::string& condition, const std::string& stackTrace,
                                     engine::LogLevel type);
    static void OnRecordView(std::string winName, std::string funcName);

    static void GetNodePath(std::vector<std::string>& path, const SceneObject& object);
    static SceneObject& GetRootNode(SceneObject& object);

    using ViewSink = engine::Function<void(std::string, std::string)>;
    struct FromAbove {
        // Where the scripts' reports of windows go from now on.
        std::function<void(ViewSink)> set_view_sink = [](const ViewSink&) {};
    };
    static FromAbove& HandedIn();
};

}  // namespace game
