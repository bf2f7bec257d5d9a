#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "net/net_client.h"
#include "net/net_req_queue.h"
#include "net/net_socket_heartbeat.h"
#include "platform/engine/component.h"

namespace game {

struct Package;

// Drives the request layer while it lives on the manager object.
class NetSocketProtocolHelper : public engine::Component {
  public:
    void Update() override;
    void Quitting() override;
};

// The requests to the game server: queued by type, sent over the main channel one a queue at a time,
// answered, timed out. A lost channel or an overdue request rebuilds both channels. Main thread only.
//
// Every request added gets exactly one end, unless ClearRequest discards it or it expects no response.
class NetSocketProtocol {
  public:
    enum NetChannel { Main = 0, Push = 1 };
    enum class NetStatus { Connected = 2, Disconnected = 3 };

    static constexpr int NET_ERR = NetReq::kNetError;
    static constexpr int kMainHeartbeatQueue = 10000;
    static constexpr int kPushHeartbeatQueue = 10001;  // the only queue of the push channel
    static constexpr double cAutoReconnectInterval = 3;

    static void Init();
    static void UnInit();

    static void AddRequest(NetReqPtr request);
    // Fails the request, wherever it is.
    static void RemoveRequest(int seq_num);
    // Forgets all requests without a word.
    static void ClearRequest();
    static bool HasRequestFinish(int seq_num);
    // Lets the queue of the request send its next one.
    static void SetCanRequest(const NetReq& request);
    static NetReqPtr GetWaitRequestByCommand(const std::string& command);
    // Takes a waiting request back; no callback of it runs. Others of that command in its queue fail.
    static NetReqPtr PopWaitRequestByCommand(const std::string& command);

    // One frame, and its steps.
    static void OnUpdate();
    static void SendPkg();
    static void HandleCanProcessReq();
    static void HandleReceivePkg();
    static void ProcessReqTimeOut();

    // The server for a start of the client: the line that was best or, when the last start went unanswered,
    // the configured one in turn.
    static void ChooseFirstServer(std::string& host, int& port);
    // Cancels a planned reconnection, and fails the requests that the previous server hasn't answered.
    static void Connect(const std::string& host, int port);
    static void Connect(bool with_heartbeat, const std::string& host, int port);
    static void InitPush();
    static void HeartBeatStart();
    static bool IsConnected();
    // Also true while an automatic reconnection is planned.
    static bool IsConnecting();
    // Stays disconnected until the next call that connects.
    static void Disconnect();
    static void Reconnect();

    // The names of the tables of one push, each followed by ";".
    static inline engine::Event<std::string> onReceivePushData;
    // The names of the tables that replies stored in one frame.
    static inline engine::Event<std::vector<std::string>> onDataTableUpdates;

  private:
    static void OnConnected(int channel);
    static void OnDisconnected(int channel);
    static void OnReceived(NetPacket& packet);
    static void NetStatusChangeCallback(NetStatus status);
    static void NetStatusChangeCallbackPush(NetStatus status);
    // The next server to try: each known line in turn and then, until one has answered, the configured
    // server. False when there is no choice.
    static bool TrySelectBetterHostAndPort(std::string& host, int& port);

    static void ReceivePkgCallback(Package package);
    static void TakeReply(ResponseList responses);
    static void RequestRefresh(bool all);

    static NetReqQueue* FindQueue(int request_type);
    static bool IsWaitingForEnd(const NetReqPtr& request);
    // Takes the request out of the tables and lets its queue go on, then calls its listeners.
    static void End(const NetReqPtr& request);
    static void Fail(const NetReqPtr& request);
    static void DropRequests(const std::vector<NetReqPtr>& requests);
    static void FailDropped();
    static void SetReqTimeOut(const NetReqPtr& request);
    static void SetAllReqTimeOut(bool answered_too);
    static void SetReqTimeOutWhere(const std::function<bool(const NetReq&)>& condition);
    static NetChannel ChannelOf(const NetReq& request) {
        return request.m_request_type == kPushHeartbeatQueue ? Push : Main;
    }
    static void ConnectChannel(NetChannel channel, const std::string& host, int port);
    static bool SendOver(NetChannel channel, const NetReqPtr& request);
    static NetReqPtr FindOverdue();

    static inline std::map<int, NetReqQueue> m_type_to_queue_hash;
    static inline std::map<int, NetReqPtr> m_session_hash;  // awaiting a reply, by sequence number
    static inline std::vector<NetReqPtr> m_dropped;
    static inline NetClient m_netClient;
    static inline std::unique_ptr<NetSocketHeartbeat> m_main_heartbeat;
    static inline std::unique_ptr<NetSocketPushHeartbeat> m_push_heartbeat;
    static inline engine::Ref<NetSocketProtocolHelper> m_netHelper;
    static inline double m_last_look = 0;  // when requests were last checked for time-outs
    static inline bool m_failing_dropped = false;
    static inline bool m_reconnecting = false;
    static inline bool m_given_up = false;     // the last word was to disconnect
    static inline size_t m_silent_starts = 0;  // both since a server last answered
    static inline size_t m_silent_lines = 0;
};

}  // namespace game
