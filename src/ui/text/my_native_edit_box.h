#pragma once

#include "ui/text/plugin_msg_handler.h"

namespace engine {
class CanvasInput;
class CanvasText;
}  // namespace engine

namespace game {

// Shows a text field of the device over an input of the scene's own widgets, from its start until its end.
class MyNativeEditBox : public PluginMsgReceiver {
  public:
    void OnPluginMsgDirect(const PluginMessage& message) override;
    void Started() override;
    void Update() override;
    void SwitchedOn() override;
    void SwitchedOff() override;

  private:
    PluginMessage PrepareNativeEdit();

    engine::Ref<engine::CanvasInput> objInput;
    engine::Ref<engine::CanvasText> objText;
};

}  // namespace game
