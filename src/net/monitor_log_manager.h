#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/logs/log_folder.h"
#include "net/monitor_entry.h"
#include "net/net_packet.h"
#include "net/net_req.h"
#include "platform/engine/component.h"

namespace game {

// Gathers measurements of the network and the frame rate in files, and brings the finished files to the game
// server once the player is logged in. It lives on an object of its own.
class MonitorLogManager : public engine::Component {
  public:
    static constexpr int32_t MAX_LOG_COUNT = 100;  // entries a file, or a few more
    static constexpr size_t MAX_FILE_COUNT = 100;
    // The server hangs up on a longer frame, and would do so at each new attempt. Escapes need room too.
    static constexpr size_t kLongestUpload = NetPacket::kMaxFrameLength / 2;
    static constexpr double SEND_LOG_INTERVAL = 3;
    static constexpr double SAVE_LOG_INTERVAL = 5;
    static constexpr double FPS_CHECK_INTERVAL = 1;
    static constexpr int64_t LOG_REQUEST_TIMEOUT_INTERVAL = 20;

    // None once the client quits.
    static MonitorLogManager* Instance();
    // From now on it gets what the client measures.
    static void Init() { SetMonitorSink(Log); }
    static void Log(MonitorLogType type, const std::vector<std::string>& parameters);
    static std::string LOGFILE_PATH();

    void Created() override;
    void Update() override;
    void Quitting() override;
    void Destroyed() override { SaveLog(); }

  private:
    static LogFolder Folder();

    void RecordLog(MonitorLogType type, const std::vector<std::string>& parameters);
    void CheckFPS(double delta);
    void CheckSaveLog(double delta);
    void SaveLog();

    void CheckSavedLog(double delta);
    static std::vector<std::string> DeleteOldLogs();  // gives the others
    void SendMonitorLogRequest(const std::vector<std::string>& files);

    static inline engine::Ref<MonitorLogManager> m_instance;
    static inline bool m_is_quiting = false;

    std::string m_log_builder;  // not yet written
    int32_t m_log_count = 0;    // of the current file, with those not yet written
    std::string m_cur_logfile_name;
    double m_log_save_time = 0;
    double m_fps_check_time = 0;
    int m_last_frame_count = 0;
    double m_frame_cost = 0;  // the longest frame since the last look

    double m_log_send_time = 0;
    int32_t m_sending_log = -1;  // the sequence number of the upload under way
    int64_t m_log_request_time_out_time = 0;
};

}  // namespace game
