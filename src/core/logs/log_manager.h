#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/bus/session.h"
#include "platform/engine/component.h"

namespace game {

enum class CB_LOG_TYPE : int32_t { OTHER, LOADING, NEW_USER, IAP, ERROR, APPLE_AD };

enum class LOG_TYPE : int32_t { DEBUG, CB, TYPE_COUNT };

// Records what happens to the player (loading milestones, clicks, purchases) and brings it to the log server:
// urgent records in batches at the end of a frame, the others through files that survive the client. It
// lives on an object of its own, which the next record makes again when it is gone. Main thread.
class LogManager : public engine::Component {
  public:
    static constexpr size_t IMMEDIATE_SEND_COUNT = 50;  // records a batch
    static constexpr int32_t SAVE_COUNT = 100;          // records a file
    static constexpr size_t MAX_RECORD_SIZE = 10240;    // of the debug lines
    static constexpr double UPLOAD_INTERVAL = 5;
    static constexpr double UPLOAD_IDLE_INTERVAL = 120;
    static constexpr double CB_TIMEOUT = 60;

    // param_content: a JSON object with more members, or nothing. only_did: the record names the device but
    // no user, as there is none before the login.
    static void CBLog(CB_LOG_TYPE cb_type, const std::string& content, const std::string& param_content = {},
                      bool immediate = false, bool only_did = false);
    static void CBLog(const std::string& cb_type, const std::string& content,
                      const std::string& param_content = {}, bool immediate = false, bool only_did = false);

    // None once the client quits.
    static LogManager* Instance();
    static inline SessionVariable<bool> ForceSendImmediately{false};

    static std::string CB_URL();
    static std::string LOGFILE_PATH();

    void AddCBLog(LOG_TYPE type, const std::string& cb_type, const std::string& content,
                  const std::string& param_content, bool immediate, bool only_did);
    // The record as it travels: its content enciphered.
    std::string GenCBLogString(const std::string& cb_type, const std::string& content,
                               const std::string& param_content, bool only_did);

    // The latest debug lines, kept in memory only.
    void AddDebugLog(LOG_TYPE type, const std::string& content);
    static std::string GenLogString(LOG_TYPE type, const std::string& content);
    const std::string& GetAllLog() const { return m_record_cache; }

    static void DebugLog(const std::string&) {}
    static void LocalLog(const std::string&) {}

    // What higher parts of the client hand in at start-up.
    struct FromAbove {
        std::function<std::string()> meta_version;
        std::function<void(const std::string& message)> send_telemetry;
    };
    static FromAbove& HandedIn();

    struct Upload {
        std::string path;
        std::string records;  // as the server takes them
    };

    void Created() override;
    void Quitting() override;

  private:
    void InitCbLogCommonData(std::string& builder, bool only_did);
    void SaveLog(const std::string& record);

    engine::Step SendImmediately();
    engine::Step UploadBatch(std::string batch);
    engine::Step UploadFiles();
    engine::Step UploadFile(Upload file);

    int32_t m_log_count = 0;  // records in the current file
    int32_t m_cb_count = 0;   // records in the current second
    int64_t m_last_time = -1;
    std::string m_record_cache;
    std::string m_refused;  // the file that the server wouldn't have
};

}  // namespace game
