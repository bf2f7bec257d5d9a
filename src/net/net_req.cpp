/*
 * Classifies a request when it is made and reports its outcome when it ends. The constructors
 * assign a sequence number and choose service type and transport from host and command.
 * SetIsDone(true) runs the callback that fits the error code and then sends a monitor entry, while
 * SetIsDone(false) prepares the same object for another use. Error code and time-out flag must
 * therefore be set before a request is marked done; NetHttpProtocol::Complete then calls Finish
 * for the remaining listeners.
 */
#include "net/net_req.h"

#include "core/bus/bin_database.h"
#include "core/bus/timer_manager.h"
#include "core/settings/const.h"
#include "net/monitor_entry.h"
#include "net_messages.pb.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"

namespace game {
namespace {

int ServerType(std::string_view command) {
    struct Row {
        std::string_view command;
        PackageType type;
        bool before_login_only;
    };
    static constexpr Row kRows[] = {
        {"guide_finish", PackageType::CLIENT__CREATE_NEW_PLAYER_REQ, false},
        {"heart_beat", PackageType::CLIENT__HEARTBEAT_REQ, false},
        {"login_get", PackageType::CLIENT__CREATE_NEW_PLAYER_REQ, true},
        {"operate_log", PackageType::CLIENT__CREATE_NEW_PLAYER_REQ, true},
        {"login", PackageType::CLIENT__ACCOUNT_REQ, false},
        {"register", PackageType::CLIENT__ACCOUNT_REQ, false},
        {"binding_product", PackageType::CLIENT__ACCOUNT_REQ, false},
        {"forget_passwd", PackageType::CLIENT__ACCOUNT_REQ, false},
        {"change_passwd", PackageType::CLIENT__ACCOUNT_REQ, false},
        {"check_account_status", PackageType::CLIENT__ACCOUNT_REQ, false},
    };
    // The rows marked before_login_only count only while the user id is 0: "login_get" then gets
    // the new-player type and later falls through to the ordinary command type, as unlisted
    // commands do.
    for (const Row& row : kRows)
        if (row.command == command && (!row.before_login_only || BinDatabase::UserId() == 0))
            return static_cast<int>(row.type);
    return static_cast<int>(PackageType::CLIENT__COMMAND_REQ);
}

}  // namespace

NetReq::NetReq(std::string command, int service_type, int request_type)
    : m_command(std::move(command)),
      m_request_type(request_type),
      m_seq_num(NextSequenceNumber()),
      m_add_time(engine::Time::UnixMilliseconds()),
      m_service_type(service_type),
      m_is_socket(true) {}

NetReq::NetReq(std::string host, std::string command, int request_type)
    : NetReq(std::move(command), static_cast<int>(PackageType::CLIENT__COMMAND_REQ), request_type) {
    m_host = std::move(host);
    // The first matching host wins. The IAP host keeps the command type and the socket set by the
    // delegated constructor; an unknown host keeps the type but loses the socket.
    if (m_host == Const::s_server_url)
        m_service_type = ServerType(m_command);
    else if (m_host == Const::m_rank_url)
        m_service_type = static_cast<int>(PackageType::CLIENT__RANK_REQ);
    else if (m_host == Const::s_chat_url)
        m_service_type = static_cast<int>(PackageType::CLIENT__NEW_CHAT_REQ);
    else if (m_host == Const::s_static_url)
        m_service_type = static_cast<int>(PackageType::CLIENT__LOGIN_REQ);
    else
        m_is_socket = m_host == Const::s_iap_url;
}

NetReq::~NetReq() = default;

int NetReq::NextSequenceNumber() {
    // After kLastSequenceNumber comes 0, so numbers repeat; AddRequest drops an older request that
    // still holds the same one.
    if (++m_static_seq_num > kLastSequenceNumber) m_static_seq_num = 0;
    return m_static_seq_num;
}

void NetReq::SetIsDone(bool done) {
    isdone = done;
    if (!done) {
        // Tells a SetIsDone(true) further up the call stack that the request has been taken into
        // use again.
        ++m_life;
        return;
    }
    // Fills in a text only where the network layer left none.
    if (m_err_code == kNetError && m_err_msg.value_or("").empty())
        m_err_msg = m_is_time_out ? "no answer in time" : "ended without an answer";
    // A callback may send this request again. The new use then owns it, and this one stops.
    const auto is_over = [this, life = m_life] { return life != m_life; };
    const auto call = [this](const NetReqCallback& callback) {
        // Calls a copy, so a callback may replace the stored one while it runs. The request must
        // be owned by a shared pointer for shared_from_this to work.
        engine::Guarded("NetReq " + m_command, [&, called = callback] { called(shared_from_this()); });
    };
    if (m_err_code == 0) call(m_suc_callback);
    if (is_over()) return;
    // Also when the success callback has set an error code.
    if (m_err_code != 0) call(m_fail_callback);
    // A request sent again gets no monitor entry for the use that has just ended.
    if (is_over()) return;

    // The current time is captured once, so both durations refer to the same moment. A difference
    // that overflows is reported as 0.
    const auto passed_since = [now = engine::Time::UnixMilliseconds()](int64_t moment) {
        int64_t passed = 0;  // scripts may have set the moment to any number
        return std::to_string(__builtin_sub_overflow(now, moment, &passed) ? 0 : passed);
    };
    SendMonitorEntry(m_is_time_out ? MonitorLogType::ReqTimedOut : MonitorLogType::NetRspSpd,
                     {m_command, std::to_string(m_seq_num), std::to_string(engine::Time::UnixSeconds()),
                      std::to_string(TimerManager::GameTime()), passed_since(m_add_time),
                      passed_since(m_send_time), std::to_string(m_err_code)});
}

void NetReq::Finish() {
    onFinished.Guarded("NetReq.onFinished", shared_from_this());
}

}  // namespace game
