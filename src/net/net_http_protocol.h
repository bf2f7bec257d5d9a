#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "net/net_req_queue.h"
#include "platform/engine/component.h"

namespace game {

struct HttpPackage;

class NetHttpProtocolHelper : public engine::Component {
  public:
    void Update() override;
};

// The scripts' requests over HTTP: queued by type and sent one of each type at a time. Main thread only.
class NetHttpProtocol {
  public:
    static constexpr int NET_ERR = NetReq::kNetError;

    static void Init();

    static void AddRequest(NetReqPtr request);
    // Drops it with an error code; no callback runs.
    static void RemoveRequest(int32_t seq_num);
    static void ClearRequest();
    static bool HasRequestFinish(int32_t seq_num);
    // Lets the queue of the request send its next one.
    static void SetCanRequest(const NetReq& request);

    // The steps of a frame.
    static void SendPkg();
    static void HandleCanProcessReq();
    static void HandleRequestStatus();
    static void ProcessReqTimeOut(NetReqPtr request);

    static inline engine::Ref<NetHttpProtocolHelper> m_netHelper;

  private:
    static NetReqPtr Find(int32_t seq_num);
    static std::vector<NetReqPtr> AllRequests();
    static void ReceivePkgCallback(int32_t seq_num, HttpPackage& package);
    static void HandleReceivePkg(const NetReqPtr& request);
    static bool HasAnswerToTake(const NetReq& request, double overdue);
    static void SetReqTimeOut(const NetReqPtr& request);
    static void Drop(const NetReqPtr& request);
    static void Forget(const NetReq& request);
    static void Complete(const NetReqPtr& request);

    static inline std::map<int32_t, NetReqQueue> m_type_to_queue_hash;
    static inline std::map<int32_t, NetReqPtr> m_session_hash;  // until they end, by sequence number
    // What each request that was sent waits for. Sent again, it must not take the end of its former exchange.
    static inline std::map<int32_t, std::shared_ptr<const HttpPackage>> m_package_hash;
};

}  // namespace game
