/*
 * Puts a heartbeat request into the queues of NetSocketProtocol when sending is allowed and the
 * interval has passed since the last one.
 */
#include "net/net_socket_heartbeat.h"

#include "net/net_socket_protocol.h"

namespace game {

void NetSocketHeartbeat::Init(double interval) {
    m_interval = interval;
    m_last_send_time = kNever;
    // Whoever calls Init has to allow sending again afterwards.
    CanSend = false;
}

bool NetSocketHeartbeat::IsDue(double now) {
    if (!CanSend || now < m_last_send_time + m_interval) return false;
    // The interval counts from this check: with 40 seconds, a heartbeat due at 100 but checked at
    // 100.3 is followed by one due at 140.3.
    m_last_send_time = now;
    return true;
}

void NetSocketHeartbeat::CheckSendHeartBeat(double now) {
    if (IsDue(now))
        NetSocketProtocol::AddRequest(
            std::make_shared<NetReq>("heart_beat", static_cast<int>(PackageType::CLIENT__HEARTBEAT_REQ),
                                     NetSocketProtocol::kMainHeartbeatQueue));
}

void NetSocketPushHeartbeat::CheckSendHeartBeat(double now) {
    if (IsDue(now))
        NetSocketProtocol::AddRequest(std::make_shared<NetReq>(
            "heart_beat_push", static_cast<int>(PackageType::CLIENT__PUSH_HEARTBEAT_REQ),
            NetSocketProtocol::kPushHeartbeatQueue));
}

}  // namespace game
