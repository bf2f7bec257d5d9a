#include "ui/text/plugin_msg_handler.h"

#include <algorithm>
#include <charconv>
#include <nlohmann/json.hpp>

#include "core/text/time_text.h"
#include "platform/engine/input.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/services/edit_plugin.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/log.h"

namespace game {
namespace {

PluginMessage Parse(const std::string& text) {
    PluginMessage message = PluginMessage::parse(text, nullptr, false);
    return message.is_object() ? message : PluginMessage::object();
}

}  // namespace

std::string TextIn(const PluginMessage& message, std::string_view key) {
    const auto found = message.find(std::string(key));
    if (found == message.end() || found->is_null()) return {};
    return found->is_string() ? found->get<std::string>() : found->dump();
}

double NumberIn(const PluginMessage& message, std::string_view key) {
    const std::string text = TextIn(message, key);
    double number = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    return read.ec == std::errc() && read.ptr == text.data() + text.size() ? number : 0;
}

bool FlagIn(const PluginMessage& message, std::string_view key) {
    const std::string text = TextIn(message, key);
    return text == "true" || text == "True";
}

void PluginMsgHandler::Created() {
    inst = this;
    static bool s_plugin_initialized = false;
    if (!std::exchange(s_plugin_initialized, true)) engine::EditPlugin::Get().InitPluginMsgHandler(Name());
}

int PluginMsgHandler::RegisterAndGetReceiverId(PluginMsgReceiver* receiver) {
    m_dictReceiver[++snCurReceiverIdx] = receiver;
    return snCurReceiverIdx;
}

PluginMsgReceiver* PluginMsgHandler::GetReceiver(int id) const {
    const auto found = m_dictReceiver.find(id);
    return found == m_dictReceiver.end() ? nullptr : found->second.Get();
}

PluginMessage PluginMsgHandler::SendMsgToPlugin(int sender_id, PluginMessage message) {
    message["senderId"] = sender_id;
    const std::string text = message.dump(-1, ' ', false, PluginMessage::error_handler_t::replace);
    return Parse(engine::EditPlugin::Get().SendClientMsgToPlugin(sender_id, text));
}

void PluginMsgHandler::OnMsgFromPlugin(const std::string& text) {
    const PluginMessage message = Parse(text);
    if (TextIn(message, "msg") != MSG_SHOW_KEYBOARD) {
        PluginMsgReceiver* receiver = GetReceiver(static_cast<int>(
            std::clamp(NumberIn(message, "senderId"), 0.0, static_cast<double>(snCurReceiverIdx))));
        if (receiver) receiver->OnPluginMsgDirect(message);
        return;
    }
    const double part = std::clamp(NumberIn(message, "keyheight"), 0.0, 1.0);
    const int height = static_cast<int>(part * engine::Screen::Height());
    const bool is_shown = FlagIn(message, "show");
    if (is_shown) keyBoardHeight = height;
    OnShowKeyboard(is_shown, height);
}

void PluginMsgHandler::SetKeyboardState(bool shown) {
    constexpr double kUsualPart = 0.4;
    const int usual = static_cast<int>(kUsualPart * engine::Screen::Height());
    currentKeyboardHeight = !shown ? 0 : keyBoardHeight != 0 ? keyBoardHeight : usual;
}

int PluginMsgHandler::KeyboardHeight() {
    constexpr int kWithoutKeyboard = 300;
    const engine::PlatformKind platform = engine::Device::Facts()->platform;
    if (platform != engine::PlatformKind::Android && platform != engine::PlatformKind::Ios)
        return kWithoutKeyboard;
    return inst ? inst->GetCurrentKeyboardHeight() : 0;
}

void PluginMsgHandler::FileLogError(const std::string& text) {
    const std::string now = Util::SecToYMDHMS(engine::Time::UnixSeconds());
    engine::Log::Error("[!ERROR!] " + text + " [" + now + "]");
}

void PluginMsgReceiver::Register() {
    auto* handler = PluginMsgHandler::getInst();
    if (!handler) return;
    handler->RemoveReceiver(nReceiverId);
    nReceiverId = handler->RegisterAndGetReceiverId(this);
}

void PluginMsgReceiver::Destroyed() {
    if (auto* handler = PluginMsgHandler::getInst()) handler->RemoveReceiver(nReceiverId);
}

PluginMessage PluginMsgReceiver::SendPluginMsg(PluginMessage message) const {
    auto* handler = PluginMsgHandler::getInst();
    return handler ? handler->SendMsgToPlugin(nReceiverId, std::move(message)) : PluginMessage::object();
}

bool PluginMsgReceiver::CheckErrorJsonRet(const PluginMessage& reply) {
    if (!FlagIn(reply, "bError")) return true;
    PluginMsgHandler::FileLogError("NativeEditbox error " + TextIn(reply, "strError"));
    return false;
}

void PluginMsgReceiver::AddColor(PluginMessage& message, const std::string& name,
                                 const engine::Color& color) {
    message[name + "_r"] = color.r;
    message[name + "_g"] = color.g;
    message[name + "_b"] = color.b;
    message[name + "_a"] = color.a;
}

void PluginMsgReceiver::AddRect(PluginMessage& message, const engine::Rectangle& rect) const {
    const auto [width, height] = engine::Screen::Size();
    message["x"] = rect.x / width;
    message["y"] = rect.y / height + width * m_lower;
    message["width"] = rect.width / width;
    message["height"] = rect.height / height;
}

void PluginMsgReceiver::CreateNative(const engine::Rectangle& rect, const PluginMessage& look) {
    PluginMessage message{{"msg", "CreateEdit"}};
    AddRect(message, rect);
    message.update(look);
    bNativeEditCreated = CheckErrorJsonRet(SendPluginMsg(std::move(message)));
}

void PluginMsgReceiver::SendRect(const engine::Rectangle& rect) const {
    PluginMessage message{{"msg", "SetRect"}};
    AddRect(message, rect);
    SendPluginMsg(std::move(message));
}

void PluginMsgReceiver::SendText(const std::string& text) const {
    SendPluginMsg({{"msg", "SetText"}, {"text", text}});
}

std::string PluginMsgReceiver::GetTextNative() const {
    const PluginMessage reply = SendPluginMsg({{"msg", "GetText"}});
    return CheckErrorJsonRet(reply) ? TextIn(reply, "text") : "";
}

void PluginMsgReceiver::SetFocusNative(bool is_focus) const {
    SendPluginMsg({{"msg", "SetFocus"}, {"isFocus", is_focus}});
}

void PluginMsgReceiver::SetVisible(bool is_visible) const {
    SendPluginMsg({{"msg", "SetVisible"}, {"isVisible", is_visible}});
}

void PluginMsgReceiver::ForceSendKeydown_Android(const std::string& key) const {
    SendPluginMsg({{"msg", "AndroidKeyDown"}, {"key", key}});
}

void PluginMsgReceiver::UpdateForceKeyeventForAndroid() const {
    const std::string& typed = engine::Input::TypedText();
    if (typed.find('\b') != std::string::npos) return ForceSendKeydown_Android("backspace");
    for (auto enters = std::ranges::count(typed, '\n'); enters > 0; --enters)
        ForceSendKeydown_Android("enter");
}

void PluginMsgReceiver::RemoveNative() {
    SendPluginMsg({{"msg", "RemoveEdit"}});
    bNativeEditCreated = false;
}

}  // namespace game
