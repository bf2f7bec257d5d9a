/*
 * Passes JSON messages between the components and the text fields of the device. A receiver
 * registers for an id, sends through SendPluginMsg and gets its answer as the return value of the
 * same call. Messages that the device starts arrive in OnMsgFromPlugin, which handles the keyboard
 * message itself and hands the others to the receiver named by senderId. The handler must exist
 * before a receiver registers, since without it Register does nothing and messages are dropped.
 */
#include "ui/text/plugin_msg_handler.h"

#include <algorithm>

#include "core/logs/debuger.h"
#include "core/text/time_text.h"
#include "platform/engine/input.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/services/edit_plugin.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/read_number.h"

namespace game {
namespace {

// Text that is not a JSON table becomes an empty one, so callers can look up members without a
// test.
PluginMessage Parse(const std::string& text) {
    PluginMessage message = engine::ReadJsonOrNone(text);
    return message.IsTable() ? message : PluginMessage::NewTable();
}

}  // namespace

// Other kinds are written as JSON, so true reads as "true" and 12 as "12"; NumberIn and FlagIn
// build on that.
std::string TextIn(const PluginMessage& message, std::string_view key) {
    const engine::Json& member = message.Get(key);
    if (!member.IsAny() || member.IsNull()) return {};
    return member.IsString() ? member.AsString() : engine::WriteJson(member);
}

double NumberIn(const PluginMessage& message, std::string_view key) {
    return engine::ReadNumber<double>(TextIn(message, key)).value_or(0);
}

// Accepts a JSON true as well as the strings "true" and "True".
bool FlagIn(const PluginMessage& message, std::string_view key) {
    const std::string text = TextIn(message, key);
    return text == "true" || text == "True";
}

void PluginMsgHandler::Created() {
    inst = this;
    // Static, so a later handler replaces inst but does not initialize the plugin again.
    static bool s_plugin_initialized = false;
    if (!std::exchange(s_plugin_initialized, true)) engine::EditPlugin::Get().InitPluginMsgHandler(Name());
}

int PluginMsgHandler::RegisterAndGetReceiverId(PluginMsgReceiver* receiver) {
    // The first id is 1, so the 0 of an unregistered receiver matches no entry.
    m_dictReceiver[++snCurReceiverIdx] = receiver;
    return snCurReceiverIdx;
}

PluginMsgReceiver* PluginMsgHandler::GetReceiver(int id) const {
    const auto found = m_dictReceiver.find(id);
    return found == m_dictReceiver.end() ? nullptr : found->second.Get();
}

PluginMessage PluginMsgHandler::SendMsgToPlugin(int sender_id, PluginMessage message) {
    message.Set("senderId", PluginMessage::NewInt(sender_id));
    return Parse(engine::EditPlugin::Get().SendClientMsgToPlugin(sender_id, engine::WriteJson(message)));
}

void PluginMsgHandler::OnMsgFromPlugin(const std::string& text) {
    const PluginMessage message = Parse(text);
    if (TextIn(message, "msg") != MSG_SHOW_KEYBOARD) {
        // The clamp keeps the number within the range of int for the cast. A missing senderId
        // reads as 0, which finds no receiver.
        PluginMsgReceiver* receiver = GetReceiver(static_cast<int>(
            std::clamp(NumberIn(message, "senderId"), 0.0, static_cast<double>(snCurReceiverIdx))));
        if (receiver) receiver->OnPluginMsgDirect(message);
        return;
    }
    // The device reports a part of the screen height: 0.25 on a screen of 2000 gives 500 pixels.
    const double part = std::clamp(NumberIn(message, "keyheight"), 0.0, 1.0);
    const int height = static_cast<int>(part * engine::Screen::Height());
    const bool is_shown = FlagIn(message, "show");
    // A hidden keyboard leaves the last height in place, because SetKeyboardState uses it for the
    // next opening.
    if (is_shown) keyBoardHeight = height;
    OnShowKeyboard(is_shown, height);
}

void PluginMsgHandler::SetKeyboardState(bool shown) {
    constexpr double kUsualPart = 0.4;
    const int usual = static_cast<int>(kUsualPart * engine::Screen::Height());
    // Until the device has reported a height, two fifths of the screen stand in for it: 800 of
    // 2000. A height reported later counts from the next call on.
    currentKeyboardHeight = !shown ? 0 : keyBoardHeight != 0 ? keyBoardHeight : usual;
}

int PluginMsgHandler::KeyboardHeight() {
    constexpr int kWithoutKeyboard = 300;
    const engine::PlatformKind platform = engine::Device::Facts()->platform;
    if (platform != engine::PlatformKind::Android && platform != engine::PlatformKind::Ios)
        return kWithoutKeyboard;
    // On phones this is 0 as long as there is no handler.
    return inst ? inst->GetCurrentKeyboardHeight() : 0;
}

void PluginMsgHandler::FileLogError(const std::string& text) {
    const std::string now = Util::SecToYMDHMS(engine::Time::UnixSeconds());
    Debuger::LogError("[!ERROR!] " + text + " [" + now + "]");
}

void PluginMsgReceiver::Register() {
    auto* handler = PluginMsgHandler::getInst();
    if (!handler) return;
    // On the first call the id is still 0 and nothing is removed.
    handler->RemoveReceiver(nReceiverId);
    nReceiverId = handler->RegisterAndGetReceiverId(this);
}

void PluginMsgReceiver::Destroyed() {
    if (auto* handler = PluginMsgHandler::getInst()) handler->RemoveReceiver(nReceiverId);
}

PluginMessage PluginMsgReceiver::SendPluginMsg(PluginMessage message) const {
    auto* handler = PluginMsgHandler::getInst();
    return handler ? handler->SendMsgToPlugin(nReceiverId, std::move(message)) : PluginMessage::NewTable();
}

// Only bError marks a failure, so an empty reply counts as success.
bool PluginMsgReceiver::CheckErrorJsonRet(const PluginMessage& reply) {
    if (!FlagIn(reply, "bError")) return true;
    PluginMsgHandler::FileLogError("NativeEditbox error " + TextIn(reply, "strError"));
    return false;
}

// Adds one member for each channel: "textColor" gives "textColor_r" to "textColor_a".
void PluginMsgReceiver::AddColor(PluginMessage& message, const std::string& name,
                                 const engine::Color& color) {
    const std::pair<const char*, float> parts[] = {
        {"_r", color.r}, {"_g", color.g}, {"_b", color.b}, {"_a", color.a}};
    for (const auto& [suffix, part] : parts)
        message.Set(name + suffix, PluginMessage::NewNumber(part));
}

void PluginMsgReceiver::AddRect(PluginMessage& message, const engine::Rectangle& rect) const {
    const auto [width, height] = engine::Screen::Size();
    message.Set("x", PluginMessage::NewNumber(rect.x / width));
    // Places and sizes go out as parts of the screen. The shift is the width in pixels times
    // m_lower, added to a part of the height: with 0.003 / 750 and a width of 1500 it is 0.006.
    message.Set("y", PluginMessage::NewNumber(rect.y / height + width * m_lower));
    message.Set("width", PluginMessage::NewNumber(rect.width / width));
    message.Set("height", PluginMessage::NewNumber(rect.height / height));
}

void PluginMsgReceiver::CreateNative(const engine::Rectangle& rect, const PluginMessage& look) {
    PluginMessage message = PluginMessage::NewTable({{"msg", "CreateEdit"}});
    AddRect(message, rect);
    // Set after the rectangle, so a member of the same name in the look would win.
    for (const auto& [name, value] : look.AsTable())
        message.Set(name, value);
    bNativeEditCreated = CheckErrorJsonRet(SendPluginMsg(std::move(message)));
}

void PluginMsgReceiver::SendRect(const engine::Rectangle& rect) const {
    PluginMessage message = PluginMessage::NewTable({{"msg", "SetRect"}});
    AddRect(message, rect);
    SendPluginMsg(std::move(message));
}

void PluginMsgReceiver::SendText(const std::string& text) const {
    SendPluginMsg(PluginMessage::NewTable({{"msg", "SetText"}, {"text", text}}));
}

// An error and an empty field both give an empty string.
std::string PluginMsgReceiver::GetTextNative() const {
    const PluginMessage reply = SendPluginMsg(PluginMessage::NewTable({{"msg", "GetText"}}));
    return CheckErrorJsonRet(reply) ? TextIn(reply, "text") : "";
}

void PluginMsgReceiver::SetFocusNative(bool is_focus) const {
    SendPluginMsg(PluginMessage::NewTable({{"msg", "SetFocus"}, {"isFocus", is_focus}}));
}

void PluginMsgReceiver::SetVisible(bool is_visible) const {
    SendPluginMsg(PluginMessage::NewTable({{"msg", "SetVisible"}, {"isVisible", is_visible}}));
}

void PluginMsgReceiver::ForceSendKeydown_Android(const std::string& key) const {
    SendPluginMsg(PluginMessage::NewTable({{"msg", "AndroidKeyDown"}, {"key", key}}));
}

// Other typed characters are passed over; each backspace or line break sends a message of its own.
void PluginMsgReceiver::UpdateForceKeyeventForAndroid() const {
    for (char key : engine::Input::TypedText()) {
        if (key == '\b') ForceSendKeydown_Android("backspace");
        if (key == '\n') ForceSendKeydown_Android("enter");
    }
}

void PluginMsgReceiver::RemoveNative() {
    SendPluginMsg(PluginMessage::NewTable({{"msg", "RemoveEdit"}}));
    // Cleared whatever the reply says, so the field counts as gone.
    bNativeEditCreated = false;
}

}  // namespace game
