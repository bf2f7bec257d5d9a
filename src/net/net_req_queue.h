#pragma once

#include <list>
#include <string_view>
#include <vector>

#include "net/net_req.h"

namespace game {

// The requests of one type, sent one at a time in order.
class NetReqQueue {
  public:
    // Without a need for responses nothing is ever in flight: one request leaves each frame.
    explicit NetReqQueue(bool need_response) : m_need_response(need_response) {}

    // Adds the request and gives those that have to go for it; it may be one of them.
    std::vector<NetReqPtr> Enqueue(const NetReqPtr& request);
    // Refuses a request that can be abandoned when others wait.
    bool AddRequest(NetReqPtr request);
    // Takes the head, which is then in flight.
    NetReqPtr GetRequest();
    bool CanRequest() const { return !m_has_request && !m_request_list.empty(); }
    void SetCanRequest() { m_has_request = false; }
    // The request is over, whether it waited here or was in flight.
    void Release(const NetReq& request);

    std::vector<NetReqPtr> ClearAllRequest();
    std::vector<NetReqPtr> ClearAbandonRequestByCommand(std::string_view command);
    std::vector<NetReqPtr> ClearCanAbandonRequest();
    std::vector<NetReqPtr> RemoveTypeOfRequest(int type);
    std::vector<NetReqPtr> Uninit();
    const std::list<NetReqPtr>& GetAllRequest() const { return m_request_list; }
    int RequestNum() const { return static_cast<int>(m_request_list.size()); }

  private:
    template <class Condition>
    std::vector<NetReqPtr> TakeWhere(Condition condition);

    std::list<NetReqPtr> m_request_list;
    bool m_need_response;
    bool m_has_request = false;
    int m_in_flight = 0;  // sequence number, while m_has_request is set
};

}  // namespace game
