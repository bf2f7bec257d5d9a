#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/engine/function.h"

namespace client_netio_protocol {
class ClientResponse;
}

namespace game {

class NetReq;
using NetReqPtr = std::shared_ptr<NetReq>;
using NetReqCallback = engine::Function<void(NetReqPtr)>;
using ResponseList = std::vector<client_netio_protocol::ClientResponse>;

enum class PackageType : int32_t {
    CLIENT__INVALID = 0,
    CLIENT__BEGIN = 2000,
    CLIENT__HEARTBEAT_REQ = 2001,
    CLIENT__HEARTBEAT_RSP = 2002,
    CLIENT__COMMAND_REQ = 2003,
    CLIENT__COMMAND_RSP = 2004,
    CLIENT__LOGIN_REQ = 2005,
    CLIENT__LOGIN_RSP = 2006,
    CLIENT__DATA_PUSH_REQ = 2007,
    CLIENT__DATA_PUSH_RSP = 2008,
    CLIENT__CREATE_NEW_PLAYER_REQ = 2009,
    CLIENT__CHAT_REQ = 2010,
    CLIENT__CHAT_RSP = 2011,
    CLIENT__RANK_REQ = 2012,
    CLIENT__RANK_RSP = 2013,
    CLIENT__INC_REFRESH_RSP = 2014,
    CLIENT__ALL_REFRESH_RSP = 2015,
    CLIENT__OP_SVR_REQ = 2019,
    CLIENT__OP_SVR_RSP = 2020,
    CLIENT__NEW_CHAT_REQ = 2021,
    CLIENT__NEW_CHAT_RSP = 2022,
    CLIENT__ACCOUNT_REQ = 34079,
    CLIENT__ACCOUNT_RSP = 34080,
    CLIENT__PUSH_HEARTBEAT_REQ = 36080,
    CLIENT__PUSH_HEARTBEAT_RSP = 36081,
};

// The life of a request. Nothing ever ends in TIMEOUT: an overdue request is finished and says so in
// m_is_time_out.
enum class RequestStatus : int32_t { WAIT_SEND, SENT, TIMEOUT, RECEIVED, FINISH };

// One request to the game server: what to call, how to queue it, whom to tell, and what came back.
class NetReq : public std::enable_shared_from_this<NetReq> {
  public:
    static constexpr int kNetError = 10000;
    static constexpr int kLastSequenceNumber = 10000000;

    struct TableDataNode {
        std::string m_table_name;
        std::string m_data;
    };

    NetReq(std::string command, int service_type, int request_type);
    // The host and the command choose the service type.
    NetReq(std::string host, std::string command, int request_type);
    ~NetReq();

    // These take JSON. A whole number that 64 bits can't hold is an error: it would arrive as another one.
    void AddJsonParam(std::string json);
    void SetHeaderParam(std::string json);
    void SetHeaderExtraParam(std::string json);
    const std::string& GetJsonParam() const { return json_param; }
    void SetLocalParam(engine::Value value) { m_local_param = std::move(value); }
    const engine::Value& GetLocalParam() const { return m_local_param; }

    // What higher parts of the client hand in at start-up for the headers of all requests.
    struct FromAbove {
        std::function<std::string()> adjust_did;
        std::function<std::string()> firebase_id;
    };
    static FromAbove& HandedIn();

    // The JSON body, with the state of player and device at this moment.
    std::string ToJson() const;

    bool IsDone() const { return isdone; }
    // True completes the request: it runs the callback that fits the error code and writes a monitor entry. A
    // success callback that sets an error code hands over to the other one. A callback that sets this back to
    // false, as by sending the request again, stops the rest.
    void SetIsDone(bool done);
    // Tells the subscribers of onFinished.
    void Finish();

    static void SetLastNetCost(double seconds) {
        m_last_req_time_cost = static_cast<int64_t>(seconds * 1000);
    }
    static int64_t GetLastNetCost() { return m_last_req_time_cost; }

    static inline engine::Event<NetReqPtr> onFinished;

    std::string m_host = "None";
    std::string m_command;
    int m_request_type = 0;
    bool m_can_abandon = false;
    bool m_abandon_other = false;
    bool m_abandon_by_commond = false;
    bool m_sync = false;
    bool m_is_time_out = false;
    int m_err_code = 0;
    std::optional<std::string> m_err_msg;  // none until the request ends
    double m_time_cost = 0;
    int m_seq_num = 0;
    double m_begin_time = 0;  // seconds since the start of the application
    double m_time_out = 15;
    int m_refresh_type = 0;
    bool m_need_response = true;
    int m_is_login = 0;
    std::optional<std::string> extra_info;
    double m_wait_time = -1;  // seconds after m_begin_time before which a reply is not processed
    RequestStatus m_status = RequestStatus::WAIT_SEND;
    bool m_can_process_pkg = true;
    std::string str_bids_list;
    NetReqCallback m_suc_callback;
    NetReqCallback m_fail_callback;
    int64_t m_add_time;                                           // Unix time in ms
    int64_t m_send_time = 0;                                      // Unix time in ms; 0 before it
    std::optional<std::vector<TableDataNode>> m_table_data_list;  // returned over HTTP
    std::optional<ResponseList> m_socket_response_list;
    int m_service_type = static_cast<int>(PackageType::CLIENT__COMMAND_REQ);
    bool m_is_socket = false;
    engine::Value m_local_param;

  private:
    friend class NetSocketProtocol;

    static inline int m_static_seq_num = 0;
    static inline int64_t m_last_req_time_cost = 0;

    static int NextSequenceNumber();

    std::string json_param;
    std::string m_json_header_param;
    std::string m_json_header_extra_param;
    bool isdone = false;
    int m_life = 0;            // grows when the request is used again
    double m_sent_at = 0;      // on the monotonic clock, like m_begin_time
    bool m_is_doomed = false;  // chosen to fail; sending it again is a new life
};

}  // namespace game
