#pragma once

#include <memory>
#include <string>
#include <vector>

#include "devtools/development_only.h"
#include "platform/engine/camera.h"
#include "platform/script/script_state.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/hud_text.h"
#include "ui/input/scene_camera.h"

// Small components for the scenes in which developers try things out.
namespace game {

// Runs the game's scripts without the game.
class TestLuaClient : public DevelopmentOnly<engine::Component> {
  public:
    void Started() override;

  private:
    std::unique_ptr<engine::ScriptState> m_scripts;
};

// Drags move the camera, the wheel zooms.
class TestVixScroll : public DevelopmentOnly<engine::Component> {
  public:
    void Started() override;

  private:
    void OnDrag(engine::SceneObject*, engine::Vector2 way);
    void OnScroll(engine::SceneObject*, float way);

    engine::Ref<engine::Camera> m_camera;
};

// A text for the editor of documents.
class ZRDynDocEditor : public engine::Component {
  public:
    std::string m_doc;
    int32_t m_id = 0;
};

// The key Return fades a picture, the key A moves an object.
class MyTest : public DevelopmentOnly<engine::Component> {
  public:
    engine::Ref<engine::CanvasImage> image;
    engine::Ref<engine::SceneObject> go;
    engine::Vector2 Speed;

    void Started() override;
    void Update() override;
    void MyTestExecutedFun(engine::Component* joystick, engine::Vector2 amount);
};

// Space lets every floating text below it show a loss.
class HudTestController : public DevelopmentOnly<engine::Component> {
  public:
    void Started() override;
    void Update() override;

  private:
    std::vector<engine::Ref<engine::HudText>> hud_text_list;
};

class NewBehaviourScript : public engine::Component {};

void DescribeTestScaffolds();

}  // namespace game
