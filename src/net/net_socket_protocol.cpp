/*
 * Carries requests to the server over a Main and a Push connection. AddRequest files a request by
 * number in m_session_hash if it needs a response, and by type in a queue; OnUpdate then sends,
 * handles answers and looks for time-outs. Dropped, refused and overdue requests go through Fail
 * to End, which clears the tables before the request's callback runs. Such callbacks may call back
 * in here, so loops that fail requests work on copies and check the tables again. Init has to come
 * first, as it makes the connections and the helper that calls OnUpdate.
 */
#include "net/net_socket_protocol.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>

#include "core/bus/manager.h"
#include "core/logs/debuger.h"
#include "core/scripts/script_mistake.h"
#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "net/monitor_entry.h"
#include "net/package_protocol.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/read_number.h"

namespace game {

void NetSocketProtocolHelper::Update() {
    NetSocketProtocol::OnUpdate();
}

void NetSocketProtocolHelper::Quitting() {
    NetSocketProtocol::UnInit();
}

void NetSocketProtocol::Init() {
    const std::string key = Const::Setting(setting::kFrameChecksumKey);  // a whole number, also as 0x…
    // Without its prefix, 0x1F is read as 1F in base 16 and gives 31, the same as a plain 31.
    const auto number = key.starts_with("0x") ? engine::ReadNumber<uint32_t>(key.substr(2), 16)
                                              : engine::ReadNumber<uint32_t>(key);
    if (number)
        PackageProtocol::SetChecksumKey(*number);
    else if (!key.empty())
        Debuger::LogError("the setting frame_checksum_key is no whole number");
    m_given_up = false;
    // Fails what an earlier session left in the table, answered requests included.
    SetAllReqTimeOut(true);
    m_netClient.onConnected = OnConnected;
    m_netClient.onDisconnected = OnDisconnected;
    m_netClient.onReceived = [](int, NetPacket& packet) { OnReceived(packet); };
    m_netClient.CreateConnection(EConnType::TCP, Main);
    m_netClient.CreateConnection(EConnType::TCP, Push);
    // A second Init keeps the helper it finds, so OnUpdate doesn't run twice in a frame.
    if (!m_netHelper)
        if (engine::SceneObject* manager = Manager::GetManagerObj())
            m_netHelper = manager->Add<NetSocketProtocolHelper>();
}

void NetSocketProtocol::UnInit() {
    onReceivePushData.Clear();
    onDataTableUpdates.Clear();
    m_given_up = true;
    m_netClient.Cleanup();
    engine::Scene::DestroyNow(m_netHelper.Get());
    m_netHelper = {};
}

// The pointer refers into the table: look it up again after callbacks, which may clear the queues.
NetReqQueue* NetSocketProtocol::FindQueue(int request_type) {
    auto found = m_type_to_queue_hash.find(request_type);
    return found == m_type_to_queue_hash.end() ? nullptr : &found->second;
}

// Compares the request itself and not only its number, since another request may hold the same
// number by now. AddRequest doesn't enter requests without a response, so for them this is false.
bool NetSocketProtocol::IsWaitingForEnd(const NetReqPtr& request) {
    auto found = m_session_hash.find(request->m_seq_num);
    return found != m_session_hash.end() && found->second == request;
}

void NetSocketProtocol::End(const NetReqPtr& request) {
    // First of all the tables: a callback may send this very request again.
    if (IsWaitingForEnd(request)) m_session_hash.erase(request->m_seq_num);
    if (NetReqQueue* queue = FindQueue(request->m_request_type)) queue->Release(*request);
    request->m_is_doomed = false;
    request->m_status = RequestStatus::FINISH;
    request->SetIsDone(true);
    request->Finish();
}

void NetSocketProtocol::Fail(const NetReqPtr& request) {
    request->m_err_code = NET_ERR;
    End(request);
}

void NetSocketProtocol::AddRequest(NetReqPtr request) {
    if (!request) return LogScriptMistake("AddRequest: no request");
    if (request->m_need_response) {
        if (IsWaitingForEnd(request))
            return Debuger::LogWarning("[NetSocketProtocol]already under way:" + request->m_command);
        // Has to come before the new entry is written, as RemoveRequest would otherwise fail the
        // new request.
        RemoveRequest(request->m_seq_num);  // left over from before the numbers began again
        m_session_hash[request->m_seq_num] = request;
    }
    // A finished request may be sent again, and what the last round left in it must not pass for a
    // new result.
    if (request->m_status == RequestStatus::FINISH) {
        request->SetIsDone(false);
        request->m_is_time_out = false;
        request->m_err_code = 0;
        request->m_err_msg.reset();
        request->m_socket_response_list.reset();
    }
    request->m_status = RequestStatus::WAIT_SEND;
    // The time-out counts from here and includes the wait in the queue: added at 100 with 10
    // seconds allowed, a request is overdue after 110 even if it was sent at 108.
    request->m_begin_time = engine::Time::OutsideSeconds();
    request->m_can_process_pkg = false;
    request->m_is_doomed = false;

    // The first request of a type decides with its m_need_response how the queue is made; later
    // ones don't change that.
    NetReqQueue& queue =
        m_type_to_queue_hash.try_emplace(request->m_request_type, request->m_need_response).first->second;
    DropRequests(queue.Enqueue(request));
}

void NetSocketProtocol::DropRequests(const std::vector<NetReqPtr>& requests) {
    for (const NetReqPtr& request : requests) {
        if (!IsWaitingForEnd(request)) continue;
        request->m_is_doomed = true;
        m_dropped.push_back(request);
    }
    // A request that sends itself again whenever it is dropped would never let us return: what callbacks
    // drop fails in the next frame.
    if (!m_failing_dropped) FailDropped();
}

void NetSocketProtocol::FailDropped() {
    m_failing_dropped = true;
    // The exchange empties m_dropped, so what callbacks drop meanwhile waits for the next call.
    // The mark is checked again because AddRequest clears it when a callback has sent the request
    // anew.
    for (const NetReqPtr& request : std::exchange(m_dropped, {}))
        if (request->m_is_doomed && IsWaitingForEnd(request)) Fail(request);
    m_failing_dropped = false;
}

void NetSocketProtocol::RemoveRequest(int seq_num) {
    auto found = m_session_hash.find(seq_num);
    // End erases the table entry, so the request needs a pointer of its own here; a reference to
    // found->second would dangle.
    if (found != m_session_hash.end()) Fail(NetReqPtr(found->second));
}

// Forgets the requests without ending them: no callback runs, unlike in SetAllReqTimeOut.
void NetSocketProtocol::ClearRequest() {
    m_session_hash.clear();
    m_type_to_queue_hash.clear();
}

// Also true for a number that was never in the table or whose request was popped.
bool NetSocketProtocol::HasRequestFinish(int seq_num) {
    return !m_session_hash.contains(seq_num);
}

void NetSocketProtocol::SetCanRequest(const NetReq& request) {
    if (NetReqQueue* queue = FindQueue(request.m_request_type)) queue->SetCanRequest();
}

NetReqPtr NetSocketProtocol::GetWaitRequestByCommand(const std::string& command) {
    for (const auto& [seq_num, request] : m_session_hash)
        if (request->m_status == RequestStatus::WAIT_SEND && request->m_command == command) return request;
    return nullptr;
}

NetReqPtr NetSocketProtocol::PopWaitRequestByCommand(const std::string& command) {
    NetReqPtr request = GetWaitRequestByCommand(command);
    if (!request) return nullptr;
    // The request leaves the table first, so DropRequests passes over it and doesn't fail it; the
    // caller gets it unfinished.
    m_session_hash.erase(request->m_seq_num);
    if (NetReqQueue* queue = FindQueue(request->m_request_type))
        DropRequests(queue->ClearAbandonRequestByCommand(command));
    return request;
}

void NetSocketProtocol::OnUpdate() {
    constexpr auto kPause = std::chrono::milliseconds(1);
    const auto take_turn = [] {
        m_netClient.Update();
        FailDropped();
        const double now = engine::Time::OutsideSeconds();
        // Heartbeats come before SendPkg, so that one that is due can leave in the same turn.
        if (m_main_heartbeat && m_netClient.IsConnected(Main)) m_main_heartbeat->CheckSendHeartBeat(now);
        if (m_push_heartbeat && m_netClient.IsConnected(Push)) m_push_heartbeat->CheckSendHeartBeat(now);
        SendPkg();
        HandleCanProcessReq();
        HandleReceivePkg();
        ProcessReqTimeOut();
    };
    take_turn();
    if (engine::Time::FrameStep() <= 0) return;
    // A replay would pass through many seconds while the server answers, another number each time. So the
    // frame lasts until the answer is there, or the real time for it is over.
    std::vector<std::pair<NetReqPtr, double>> asked;  // with the begin, as a callback may send one again
    for (const auto& [seq_num, request] : m_session_hash)
        if (request->m_status == RequestStatus::SENT && request->m_need_response)
            asked.emplace_back(request, request->m_begin_time);
    constexpr double kLongestWait = 30;  // a script may allow a request any time
    const auto is_awaited = [](const auto& entry) {
        // An entry stops counting when its request has ended, was sent again with a new begin
        // time, or is 30 seconds old. Requests first sent during the wait aren't in the list and
        // don't prolong it.
        return entry.first->m_begin_time == entry.second && IsWaitingForEnd(entry.first) &&
               std::abs(engine::Time::OutsideSeconds() - entry.second) < kLongestWait;
    };
    while (std::ranges::any_of(asked, is_awaited) && IsConnected()) {
        std::this_thread::sleep_for(kPause);
        engine::ClockDriver& clock = engine::Time::Driver();
        if (clock.IsStepped())
            clock.WaitUntil(clock.RealSeconds() + std::chrono::duration<double>(kPause).count());
        take_turn();
    }
}

void NetSocketProtocol::SendPkg() {
    // By type: a request that cannot be sent fails, and its callback may change all queues.
    std::vector<int> types;
    for (const auto& [type, queue] : m_type_to_queue_hash)
        if (queue.CanRequest()) types.push_back(type);
    for (int type : types) {
        const NetChannel channel = type == kPushHeartbeatQueue ? Push : Main;
        NetReqQueue* queue = FindQueue(type);
        // Checked anew, since the callback of a request that failed for an earlier type may have
        // removed or blocked this queue. Without a connection the request stays in its queue.
        if (!queue || !queue->CanRequest() || !m_netClient.IsConnected(channel)) continue;
        NetReqPtr request = queue->GetRequest();
        if (!SendOver(channel, request)) Fail(request);
    }
}

bool NetSocketProtocol::SendOver(NetChannel channel, const NetReqPtr& request) {
    // The push channel takes only its own heartbeat; for anything else the result is false, and
    // SendPkg fails the request.
    if (channel == Push &&
        request->m_service_type != static_cast<int>(PackageType::CLIENT__PUSH_HEARTBEAT_REQ)) {
        Debuger::LogError("[NetSocketProtocol]not for the push channel:" + request->m_command);
        return false;
    }
    request->m_send_time = engine::Time::UnixMilliseconds();
    request->m_sent_at = engine::Time::OutsideSeconds();
    std::optional<std::vector<uint8_t>> bytes = PackageProtocol::encode(Package(*request));
    if (!bytes) {
        Debuger::LogError("加密数据包失败！！！");
        request->m_err_msg = "the request cannot be sent";
        return false;
    }
    // The server would end the connection, and every other request with it.
    if (bytes->size() > NetPacket::kMaxFrameLength) {
        request->m_err_msg = "a request of " + std::to_string(bytes->size()) + " bytes, and a frame holds " +
                             std::to_string(NetPacket::kMaxFrameLength);
        Debuger::LogError("[NetSocketProtocol]" + request->m_command + ": " + *request->m_err_msg);
        return false;
    }
    NetPacketPtr packet = m_netClient.NewPacket(channel);
    packet->WriteBytes(*bytes);
    m_netClient.Send(channel, std::move(packet));  // a channel lost this moment is reported as such
    request->m_status = RequestStatus::SENT;
    return true;
}

NetReqPtr NetSocketProtocol::FindOverdue() {
    const double now = engine::Time::OutsideSeconds();
    // The comparison relies on RequestStatus listing the states before an answer ahead of
    // RECEIVED. An answered request that still waits to be handled is not overdue.
    for (const auto& [seq_num, request] : m_session_hash)
        if (request->m_status < RequestStatus::RECEIVED && now > request->m_begin_time + request->m_time_out)
            return request;
    return nullptr;
}

void NetSocketProtocol::ProcessReqTimeOut() {
    constexpr double kLongFrame = 0.5;  // seconds
    const double now = engine::Time::OutsideSeconds();
    // m_last_look moves on at each call, overdue or not, so this measures the gap between two
    // turns: from 100.0 to 100.7 is 0.7 seconds and counts as away.
    const bool was_away = now - std::exchange(m_last_look, now) > kLongFrame;
    if (!FindOverdue()) return;
    // After a long frame the answer may have arrived without being delivered yet. If the device has slept,
    // the reading thread needs a moment to catch up.
    if (was_away) std::this_thread::sleep_for(std::chrono::milliseconds(20));
    m_netClient.DeliverReceived();
    // Searched again, because the delivery may have brought the answer to the one found before.
    NetReqPtr request = FindOverdue();
    if (!request) return;
    SetReqTimeOut(request);
    NetReq::SetLastNetCost(request->m_time_out);
    if (m_given_up) return;  // after Disconnect, a time-out doesn't reconnect
    TrackNetwork("all",
                 "[NetSocketProtocol]" + request->m_command +
                     " request timeout, now reconnect socket, seq:" + std::to_string(request->m_seq_num));
    Reconnect();
    TrackNetwork("all", "[NET_TRACK]: Request timeout to reconnect");
}

void NetSocketProtocol::SetReqTimeOut(const NetReqPtr& request) {
    // Set before Fail, so that the callback already sees it was a time-out.
    request->m_is_time_out = true;
    Fail(request);
}

// With answered_too false, a request whose answer has arrived stays in the table to be handled.
void NetSocketProtocol::SetAllReqTimeOut(bool answered_too) {
    // The queues go first: a request that a callback sends meanwhile then enters a new queue and
    // isn't lost with the old ones.
    m_type_to_queue_hash.clear();
    SetReqTimeOutWhere([answered_too](const NetReq& request) {
        return request.m_status != RequestStatus::RECEIVED || answered_too;
    });
}

void NetSocketProtocol::SetReqTimeOutWhere(const std::function<bool(const NetReq&)>& condition) {
    std::vector<NetReqPtr> requests;
    for (const auto& [seq_num, request] : m_session_hash) {
        if (!condition(*request)) continue;
        // The requests are marked and copied before the first one fails, as callbacks may change
        // the table. One that a callback sends again loses its mark in AddRequest and is spared by
        // the second loop.
        request->m_is_doomed = true;
        requests.push_back(request);
    }
    for (const NetReqPtr& request : requests) {
        if (!request->m_is_doomed || !IsWaitingForEnd(request)) continue;
        Debuger::LogError(
            "[NetSocketProtocol]Force Time out before reconnect, " + request->m_command +
            " request timeout, now reconnect socket, seq:" + std::to_string(request->m_seq_num));
        SetReqTimeOut(request);
    }
}

}  // namespace game
