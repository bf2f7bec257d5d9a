#pragma once

#include <map>
#include <string>
#include <string_view>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/json/json_text.h"

namespace game {

// A message to or from the device's text fields. What is missing or of another kind reads as nothing.
using PluginMessage = engine::Json;
std::string TextIn(const PluginMessage& message, std::string_view key);
double NumberIn(const PluginMessage& message, std::string_view key);
bool FlagIn(const PluginMessage& message, std::string_view key);

class PluginMsgReceiver;

// Carries the messages between the client and the device's text fields and keyboard. Each receiver has an
// id, which the messages name.
class PluginMsgHandler : public engine::Component {
  public:
    static constexpr const char* MSG_SHOW_KEYBOARD = "ShowKeyboard";

    engine::Function<void(bool /*shown*/, int /*height*/)> OnShowKeyboard;

    static PluginMsgHandler* getInst() { return inst.Get(); }

    int RegisterAndGetReceiverId(PluginMsgReceiver* receiver);
    void RemoveReceiver(int id) { m_dictReceiver.erase(id); }
    PluginMsgReceiver* GetReceiver(int id) const;
    PluginMessage SendMsgToPlugin(int sender_id, PluginMessage message);
    void OnMsgFromPlugin(const std::string& text);

    // In pixels; 0 while no field is open.
    int GetCurrentKeyboardHeight() const { return currentKeyboardHeight; }
    void SetKeyboardState(bool shown);
    // The value for scripts: the same on phones, 300 on other devices.
    static int KeyboardHeight();

    static void FileLogError(const std::string& text);

    void Created() override;

  private:
    static inline engine::Ref<PluginMsgHandler> inst;
    std::map<int, engine::Ref<PluginMsgReceiver>> m_dictReceiver;
    int snCurReceiverIdx = 0;
    int keyBoardHeight = 0;  // the last one that the device reported
    int currentKeyboardHeight = 0;
};

// The base of the components that have a text field of the device.
class PluginMsgReceiver : public engine::Component {
  public:
    bool withDoneButton = true;

    virtual void OnPluginMsgDirect(const PluginMessage& message) = 0;

    void SendText(const std::string& text) const;
    std::string GetTextNative() const;
    void SetFocusNative(bool is_focus) const;
    void SetVisible(bool is_visible) const;
    void RemoveNative();
    // The scene gets the device's keys, also those that a text field needs: "backspace" and "enter".
    void ForceSendKeydown_Android(const std::string& key) const;
    void UpdateForceKeyeventForAndroid() const;  // those of this frame

    void Started() override { Register(); }
    void Destroyed() override;

  protected:
    // Replaces the old id by a new one, so that late messages for the old field are dropped.
    void Register();
    PluginMessage SendPluginMsg(PluginMessage message) const;
    // Logs a reply's error. True when there is none.
    static bool CheckErrorJsonRet(const PluginMessage& reply);
    // A field over a part of the screen: pixels from the upper left corner.
    void CreateNative(const engine::Rectangle& rect, const PluginMessage& look);
    void SendRect(const engine::Rectangle& rect) const;
    static void AddColor(PluginMessage& message, const std::string& name, const engine::Color& color);

    bool bNativeEditCreated = false;
    float m_lower = 0;  // how much lower than its place the field is drawn, as a part of the screen's width

  private:
    void AddRect(PluginMessage& message, const engine::Rectangle& rect) const;

    int nReceiverId = 0;
};

}  // namespace game
