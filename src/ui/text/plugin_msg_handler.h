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

// The line to the device's text fields and keyboard. Those who use it have an id each.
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

    // In pixels, while somebody types; 0 at other times.
    int GetCurrentKeyboardHeight() const { return currentKeyboardHeight; }
    void SetKeyboardState(bool shown);
    // The same, as scripts ask for it: devices without a keyboard on the screen have 300.
    static int KeyboardHeight();

    static void FileLogError(const std::string& text);

    void Created() override;

  private:
    static inline engine::Ref<PluginMsgHandler> inst;
    std::map<int, engine::Ref<PluginMsgReceiver>> m_dictReceiver;
    int snCurReceiverIdx = 0;
    int keyBoardHeight = 0;  // as the device told it last
    int currentKeyboardHeight = 0;
};

// Whoever has a text field of the device.
class PluginMsgReceiver : public engine::Component {
  public:
    bool withDoneButton = true;

    virtual void OnPluginMsgDirect(const PluginMessage& message) = 0;

    void SendText(const std::string& text) const;
    std::string GetTextNative() const;
    void SetFocusNative(bool is_focus) const;
    void SetVisible(bool is_visible) const;
    void RemoveNative();

    void Started() override { Register(); }
    void Destroyed() override;

  protected:
    // A new id takes the place of the old one: nothing late reaches the new field.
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
