/*
 * Builds the requests that carry client log text to the game server, and sends one when a message
 * on the bus asks for it. The listener hands the text to OperateLog, which cuts it to the limit
 * first; callers of NewRequest must keep the size in bounds themselves.
 */
#include "net/log_util.h"

#include "core/bus/msg_manager.h"
#include "core/json/json.h"
#include "net/net_socket_protocol.h"
#include "platform/system/utf16.h"

namespace game {
namespace {

constexpr int kQueue = 12;

std::string Shortened(const std::string& text) {
    if (text.size() <= LogUtil::kLongestText) return text;  // then it has no more units either
    std::u16string units = engine::ToUtf16(text);
    if (units.size() <= LogUtil::kLongestText) return text;
    units.resize(LogUtil::kLongestText);
    // The cut can fall inside a surrogate pair: with a pair at units 102400 and 102401, counted
    // from one, its first half goes too and 102399 units remain.
    if (engine::IsHighSurrogate(units.back())) units.pop_back();
    return engine::ToUtf8(units);
}

}  // namespace

NetReqPtr LogUtil::NewRequest(const std::string& content) {
    auto request =
        std::make_shared<NetReq>("operate_log", static_cast<int>(PackageType::CLIENT__COMMAND_REQ), kQueue);
    JSONObject param(JSONObject::Type::OBJECT);
    // A file that a crash cut within a character would make the whole request unreadable.
    param.AddField("content", JSONObject::StringJson(engine::ToUtf8(engine::ToUtf16(content))));
    request->AddJsonParam(param.ToString());
    return request;
}

void LogUtil::OperateLog(const std::string& content) {
    NetReqPtr request = NewRequest(Shortened(content));
    request->m_time_out = 60;
    request->m_need_response = false;
    NetSocketProtocol::AddRequest(std::move(request));
}

void LogUtilCtl::Init() {
    MsgManager::AddListener("system:action_send_operate_log",
                            Messenger::TableCallback(&action_send_operate_log));
}

void LogUtilCtl::action_send_operate_log(const engine::Table& param) {
    if (param.Has("log_content")) LogUtil::OperateLog(param.Get<std::string>("log_content"));
}

}  // namespace game
