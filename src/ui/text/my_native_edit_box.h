#pragma once

#include "ui/text/plugin_msg_handler.h"

namespace engine {
class CanvasInput;
class CanvasText;
}  // namespace engine

namespace game {

// The text field of the device for an input of the scene's own widgets. It is there as long as the component.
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
