/*
 * Decides which waiting requests must go when a new one arrives, and lets the next one leave once
 * the one before it is over. Enqueue clears first and adds afterwards; GetRequest takes the head
 * and may mark it as in flight, and Release or SetCanRequest frees the queue again. Removed
 * requests are handed back, so that the caller can end them.
 */
#include "net/net_req_queue.h"

#include <algorithm>
#include <utility>

namespace game {

std::vector<NetReqPtr> NetReqQueue::Enqueue(const NetReqPtr& request) {
    std::vector<NetReqPtr> dropped;
    if (request->m_abandon_other)
        dropped = ClearAllRequest();
    else if (request->m_abandon_by_commond)
        dropped = ClearAbandonRequestByCommand(request->m_command);
    else
        dropped = ClearCanAbandonRequest();
    // By default the clearing above lets a new abandonable request replace a waiting abandonable
    // one, while behind one that can't be abandoned it is dropped itself.
    if (!AddRequest(request)) dropped.push_back(request);
    return dropped;
}

bool NetReqQueue::AddRequest(NetReqPtr request) {
    if (!m_request_list.empty() && request->m_can_abandon) return false;
    m_request_list.push_back(std::move(request));
    return true;
}

NetReqPtr NetReqQueue::GetRequest() {
    // CanRequest must hold before the call: front on an empty list is undefined.
    NetReqPtr head = std::move(m_request_list.front());
    m_request_list.pop_front();
    // A request that expects no answer would hold the queue for good.
    m_has_request = m_need_response && head->m_need_response;
    m_in_flight = head->m_seq_num;
    return head;
}

void NetReqQueue::Release(const NetReq& request) {
    if (m_has_request && m_in_flight == request.m_seq_num) {
        m_has_request = false;
        return;
    }
    // Where all run out of time together, the one that is asked for is the first.
    const auto found = std::ranges::find(m_request_list, &request, &NetReqPtr::get);
    if (found != m_request_list.end()) m_request_list.erase(found);
}

template <class Condition>
std::vector<NetReqPtr> NetReqQueue::TakeWhere(Condition condition) {
    std::vector<NetReqPtr> taken;
    std::erase_if(m_request_list, [&](NetReqPtr& request) {
        bool fits = condition(*request);
        // The condition is tested before the move, which leaves a null pointer in the list until
        // erase_if removes it.
        if (fits) taken.push_back(std::move(request));
        return fits;
    });
    return taken;
}

std::vector<NetReqPtr> NetReqQueue::ClearAllRequest() {
    return TakeWhere([](const NetReq&) { return true; });
}

std::vector<NetReqPtr> NetReqQueue::ClearAbandonRequestByCommand(std::string_view command) {
    return TakeWhere([&](const NetReq& request) { return request.m_command == command; });
}

std::vector<NetReqPtr> NetReqQueue::ClearCanAbandonRequest() {
    return TakeWhere([](const NetReq& request) { return request.m_can_abandon; });
}

std::vector<NetReqPtr> NetReqQueue::RemoveTypeOfRequest(int type) {
    return TakeWhere([&](const NetReq& request) { return request.m_request_type == type; });
}

std::vector<NetReqPtr> NetReqQueue::Uninit() {
    // The request in flight is forgotten too, so a queue that is filled again can send.
    m_has_request = false;
    return ClearAllRequest();
}

}  // namespace game
