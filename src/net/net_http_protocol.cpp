/*
 * Takes requests from per-type queues through HTTP to their callbacks, in three steps a frame.
 * SendPkg hands over what the queues allow, ReceivePkgCallback merely stores an arriving result,
 * and HandleRequestStatus later completes answered or overdue requests, so the outcome is
 * delivered from the frame step and not from within the exchange. The maps of requests and of
 * awaited packages share the sequence number as key; Forget removes a request from both and from
 * its queue. Init connects the receive callback and the helper that drives the steps.
 */
#include "net/net_http_protocol.h"

#include <chrono>

#include "core/bus/bin_database.h"
#include "core/bus/manager.h"
#include "core/logs/debuger.h"
#include "net/net_http.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/web_request.h"

namespace game {

void NetHttpProtocolHelper::Update() {
    // Marking comes before the status step, so a reply whose minimum wait has just passed is
    // delivered in this frame and not in the next.
    NetHttpProtocol::SendPkg();
    NetHttpProtocol::HandleCanProcessReq();
    NetHttpProtocol::HandleRequestStatus();
}

void NetHttpProtocol::Init() {
    for (const NetReqPtr& request : AllRequests()) {
        SetReqTimeOut(request);
        Debuger::LogError(
            "[Socket]Force Time out before reconnect, " + request->m_command +
            " request timeout, now reconnect socket, seq:" + std::to_string(request->m_seq_num));
    }
    // Requests that the callbacks above have just added are cleared as well, without a callback of
    // their own.
    ClearRequest();
    NetHttp::SetPackageReceiveCallback(ReceivePkgCallback);
    if (engine::SceneObject* helper = Manager::GetManagerObj())
        m_netHelper = helper->GetOrAdd<NetHttpProtocolHelper>();
}

NetReqPtr NetHttpProtocol::Find(int32_t seq_num) {
    const auto found = m_session_hash.find(seq_num);
    return found == m_session_hash.end() ? nullptr : found->second;
}

// A copy, since callbacks add and remove requests.
std::vector<NetReqPtr> NetHttpProtocol::AllRequests() {
    // The copied pointers also keep a request alive when a callback removes it during the walk.
    std::vector<NetReqPtr> requests;
    for (const auto& [seq_num, request] : m_session_hash)
        requests.push_back(request);
    return requests;
}

void NetHttpProtocol::AddRequest(NetReqPtr request) {
    if (!request) return;
    const NetReqPtr same_number = Find(request->m_seq_num);
    if (same_number == request) return Debuger::LogWarning("[Http]already under way:" + request->m_command);
    Drop(same_number);  // left over from before the numbers began again
    // Opens a new life in NetReq, which makes a SetIsDone(true) still running for the former use
    // stop after its callback.
    if (request->IsDone()) request->SetIsDone(false);
    // Entered before queueing: if Enqueue hands this request back as dropped, Drop has to find it
    // here.
    m_session_hash[request->m_seq_num] = request;
    request->m_status = RequestStatus::WAIT_SEND;
    request->m_is_time_out = false;
    request->m_err_code = 0;
    request->m_err_msg.reset();
    // Wait time and time-out count from here, so time spent in the queue uses them up too.
    request->m_begin_time = engine::Time::OutsideSeconds();
    request->m_can_process_pkg = false;
    request->m_need_response = true;  // over HTTP there always is one

    NetReqQueue& queue = m_type_to_queue_hash.try_emplace(request->m_request_type, true).first->second;
    for (const NetReqPtr& dropped : queue.Enqueue(request))
        Drop(dropped);
}

// The caller must hold its own pointer: erasing the map's may free the request while its fields
// are still being read here.
void NetHttpProtocol::Forget(const NetReq& request) {
    m_session_hash.erase(request.m_seq_num);
    m_package_hash.erase(request.m_seq_num);
    const auto queue = m_type_to_queue_hash.find(request.m_request_type);
    if (queue != m_type_to_queue_hash.end()) queue->second.Release(request);
}

void NetHttpProtocol::Drop(const NetReqPtr& request) {
    // Lets AddRequest and RemoveRequest pass on the result of Find unchecked.
    if (!request) return;
    request->m_err_code = NET_ERR;
    Forget(*request);
}

void NetHttpProtocol::RemoveRequest(int32_t seq_num) {
    Drop(Find(seq_num));
}

void NetHttpProtocol::ClearRequest() {
    m_session_hash.clear();
    // A reply still under way finds no entry here afterwards and is ignored.
    m_package_hash.clear();
    m_type_to_queue_hash.clear();
}

bool NetHttpProtocol::HasRequestFinish(int32_t seq_num) {
    // A number that was never added counts as finished too.
    return !m_session_hash.contains(seq_num);
}

void NetHttpProtocol::SetCanRequest(const NetReq& request) {
    const auto queue = m_type_to_queue_hash.find(request.m_request_type);
    if (queue != m_type_to_queue_hash.end()) queue->second.SetCanRequest();
}

void NetHttpProtocol::SendPkg() {
    for (auto& [type, queue] : m_type_to_queue_hash) {
        // GetRequest's result is used unchecked, so CanRequest may be true only while there is a
        // request to give.
        if (!queue.CanRequest()) continue;
        const NetReqPtr request = queue.GetRequest();
        request->m_send_time = engine::Time::UnixMilliseconds();
        request->m_status = RequestStatus::SENT;
        const auto package = std::make_shared<HttpPackage>(*request);
        m_package_hash[request->m_seq_num] = package;
        NetHttp::AddPackage(package);
        Debuger::Log("[Http]send request type:" + std::to_string(type) + ", cmd:" + request->m_command);
    }
}

void NetHttpProtocol::HandleCanProcessReq() {
    const double now = engine::Time::OutsideSeconds();
    // Begun at 100 with a wait of 2, a request whose answer came at 100.5 is held until the first
    // frame at or after 102.
    for (const auto& [seq_num, request] : m_session_hash)
        if (request->m_begin_time + request->m_wait_time <= now) request->m_can_process_pkg = true;
}

void NetHttpProtocol::ReceivePkgCallback(int32_t seq_num, HttpPackage& package) {
    const auto awaited = m_package_hash.find(seq_num);
    // Compares the package as well as the number, since a request sent again keeps its number but
    // waits for a new package.
    if (awaited == m_package_hash.end() || awaited->second.get() != &package) return;
    m_package_hash.erase(awaited);
    // Not checked for null: Forget and ClearRequest take a number out of both maps, so an awaited
    // package still has its request.
    const NetReqPtr request = Find(seq_num);
    request->m_table_data_list = std::move(package.m_data_list);
    request->m_err_code = package.m_ret_code;
    request->m_err_msg = package.m_error;
    request->m_status = RequestStatus::RECEIVED;
}

void NetHttpProtocol::HandleRequestStatus() {
    for (const NetReqPtr& request : AllRequests()) {
        if (Find(request->m_seq_num) != request) continue;  // a callback of another one removed it
        // Delivery goes first, so an answer already stored wins over a time limit that ran out in
        // the same frame.
        HandleReceivePkg(request);
        ProcessReqTimeOut(request);
    }
}

void NetHttpProtocol::Complete(const NetReqPtr& request) {
    Forget(*request);  // first, as a callback may send this very request again
    // Set before the callbacks run, so that a repeated AddRequest from one of them has the last
    // word on the status.
    request->m_status = RequestStatus::FINISH;
    request->SetIsDone(true);
    request->Finish();
}

void NetHttpProtocol::HandleReceivePkg(const NetReqPtr& request) {
    if (request->m_status != RequestStatus::RECEIVED || !request->m_can_process_pkg) return;
    // Outcome and tables are kept aside because a callback in Complete may send the request again,
    // which resets its error code. The tables enter the database after the callbacks.
    const bool is_success = request->m_err_code == 0;
    const auto tables = request->m_table_data_list;
    Complete(request);
    if (!is_success || !tables) return;
    for (const NetReq::TableDataNode& table : *tables)
        BinDatabase::AddTable(table.m_table_name, 0, table.m_data, 0, 0);
}

// Whether the overdue request's answer has arrived and only awaits this frame's delivery. After the device
// has slept, the reading thread gets a moment to catch up.
bool NetHttpProtocol::HasAnswerToTake(const NetReq& request, double overdue) {
    constexpr double kLongFrame = 0.1;
    const auto sent = m_package_hash.find(request.m_seq_num);
    // The exchange is missing while the package still waits for its turn in NetHttp; there is
    // nothing to take then.
    if (sent == m_package_hash.end() || !sent->second->m_exchange) return false;
    // Overdue by 0.03 s, it just asks without waiting; overdue by 5 s, it blocks for up to 20 ms.
    return sent->second->m_exchange->WaitFor(std::chrono::duration<double>(overdue > kLongFrame ? 0.02 : 0));
}

void NetHttpProtocol::ProcessReqTimeOut(NetReqPtr request) {
    if (!request || request->m_status == RequestStatus::FINISH) return;
    // Begun at 100 with a limit of 10, a request is 0.5 overdue at 110.5. The check for an answer,
    // which may block, runs only for a positive value.
    const double overdue = engine::Time::OutsideSeconds() - request->m_begin_time - request->m_time_out;
    if (overdue <= 0 || HasAnswerToTake(*request, overdue)) return;
    SetReqTimeOut(request);
    Debuger::LogError("[Socket]" + request->m_command +
                      " request timeout, now reconnect socket, seq:" + std::to_string(request->m_seq_num));
}

void NetHttpProtocol::SetReqTimeOut(const NetReqPtr& request) {
    // Flag and code must be set before Complete, since SetIsDone chooses callback, error text and
    // monitor type by them.
    request->m_is_time_out = true;
    request->m_err_code = NET_ERR;
    Debuger::LogError("enter setreqtimeout");
    Complete(request);
}

}  // namespace game
