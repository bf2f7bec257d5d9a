#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "net/line_probe.h"
#include "platform/engine/component.h"

namespace client_netio_protocol {
class ClientRequest;
}

namespace game {

// One way to reach the game server, and how fast it was when it was last measured.
struct NetSelectionResult {
    std::string m_net_name;
    std::string m_domain;
    int32_t m_port = 0;
    float m_socket_connect_time = 0;  // milliseconds of all probes together; 0: never measured
    float m_socket_send_time = 0;     // milliseconds of all probes, to the answer

    float total_time() const { return m_socket_connect_time + m_socket_send_time; }
    bool is_available() const { return m_socket_connect_time > 0 && m_socket_send_time > 0; }
};

struct NetSelectionResultObj {
    std::vector<NetSelectionResult> result_list;
};

// What the scripts know of the lines of one environment.
struct NetSelectionConfig {
    struct NetDomainInfo {
        std::string domain;
        std::string port;
    };
    std::map<std::string, NetDomainInfo> net_group_dic;                // by net name
    std::map<std::string, std::vector<std::string>> country_code_dic;  // net names by region, or "default"
    int32_t m_interval = 0;                                            // seconds between measurings; 0: none
    int32_t m_req_count = 0;                                           // probes for each line
};

struct ThreadParameter {
    NetSelectionConfig config;
    std::vector<NetSelectionResult> result_list;
};

// Measures the lines now and then.
class NetSelectionHelper : public engine::Component {
  public:
    // From now on with the present configuration.
    void Restart();
    void Quitting() override;

  private:
    engine::Step CheckNetWork(int32_t interval);
};

// Chooses the line to the game server: the best one at the start, the next one at each reconnection. What was
// measured survives the client in a file for each environment. Main thread only.
class NetSelectionMgr {
  public:
    using ResultObj = std::shared_ptr<NetSelectionResultObj>;

    // region: a country code or "default".
    static void Init(const std::string& region);
    static void CheckAndUpdateNetWorkSelection(const std::string& region, const std::string& config);
    static void InitConfig(const std::string& config);
    static void InitPingPackage();
    static client_netio_protocol::ClientRequest GetPackageRequest();

    // Decides between the configured lines and those known so far, which stay while they are the same.
    static void GeneralNetworkTestList(const std::string& region);
    static ResultObj GetSvrNetSelectionResultObj(const std::string& region);
    static bool HasConfigChanged(const NetSelectionResultObj& current,
                                 const NetSelectionResultObj& candidates);

    static ResultObj GetResultFromFile();
    static std::string SaveResultToFile(const NetSelectionResultObj& obj);
    static std::string GetConfigFullPath() { return full_path; }

    static std::vector<NetSelectionResult> GetNetSelectionResultList();
    static NetSelectionResult GetTopSelectResult();
    static NetSelectionResult GetCurrentSelectionResult();
    // An empty host and port 0 when no line is known.
    static void GetServerEndPoint(std::string& host, int& port);
    // Gives the present line, and at the next call the next one.
    static void GetNextEndPoint(std::string& host, int& port);
    static std::string CurNetName() { return m_cur_net_name; }

    static float CalculateNetTime(double before, double after);  // from seconds to milliseconds
    // Measures the lines in the background, then sorts and saves them.
    static void CheckNetWorkThread(const ThreadParameter& parameter);
    static void StopMeasuring();

    static inline ResultObj m_result_obj;
    static inline NetSelectionConfig m_config;
    static inline std::string full_path;
    static inline bool has_finish = true;
    static inline bool has_init = true;
    static inline bool has_init_config = false;

  private:
    static void FinishMeasuring();

    static inline std::vector<uint8_t> m_send_byte;
    static inline size_t index = 0;
    static inline std::string m_cur_net_name;
    static inline std::unique_ptr<LineProbe> m_probe;
};

}  // namespace game
