/*
 * Collects measurements as text, writes them to files in batches and uploads finished files one at
 * a time. Log appends entries to a string in memory. Update drives the rest on separate timers: it
 * adds a frame rate entry, appends the string to the growing file and looks for a finished file to
 * send. A file is finished once it holds enough entries, or at the next start, and is deleted when
 * its upload succeeds or too many have piled up.
 */
#include "net/monitor_log_manager.h"

#include <algorithm>
#include <cstdio>

#include "core/bus/bin_database.h"
#include "core/bus/timer_manager.h"
#include "core/files/data_paths.h"
#include "core/files/file_util.h"
#include "core/text/numbers.h"
#include "net/log_util.h"
#include "net/net_socket_protocol.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"

namespace game {
namespace {

constexpr const char* kObject = "MonitorLogManager";
constexpr const char* kPrefix = "[PERF_TRACK]";

// Gives 60.0 as "60" but keeps 59.9 as it is.
std::string OneDecimal(double number) {
    std::string result = Util::FixedToString(number, 1);
    if (result.ends_with(".0")) result.resize(result.size() - 2);
    return result;
}

}  // namespace

std::string MonitorLogManager::LOGFILE_PATH() {
    return Util::GetPersistentDataPath() + "monitor_log";
}

LogFolder MonitorLogManager::Folder() {
    return LogFolder(LOGFILE_PATH(), ".tmp", ".txt");
}

// After Quitting this gives null, so late entries are dropped and no new object is made while the
// client shuts down.
MonitorLogManager* MonitorLogManager::Instance() {
    if (m_is_quiting) return nullptr;
    if (!m_instance) {
        engine::SceneObject* object = engine::Scene::Find(kObject);
        if (!object) object = engine::SceneObject::Create(kObject);
        m_instance = object->GetOrAdd<MonitorLogManager>();
    }
    return m_instance.Get();
}

void MonitorLogManager::Log(MonitorLogType type, const std::vector<std::string>& parameters) {
    MonitorLogManager* instance = Instance();
    if (instance && !parameters.empty()) instance->RecordLog(type, parameters);
}

void MonitorLogManager::Created() {
    // What an earlier run left behind.
    for (const std::string& file : Folder().Growing())
        Folder().Finish(file);
}

void MonitorLogManager::Quitting() {
    SaveLog();
    m_is_quiting = true;
}

// The count covers the whole file, not just the pending text, so an entry that follows a save
// starts with ";" and continues the same line. Two entries give "[PERF_TRACK][103]a|b;[101]c".
void MonitorLogManager::RecordLog(MonitorLogType type, const std::vector<std::string>& parameters) {
    m_log_builder += m_log_count == 0 ? kPrefix : ";";
    m_log_builder += "[" + std::to_string(static_cast<int32_t>(type)) + "]";
    for (size_t i = 0; i < parameters.size(); ++i)
        m_log_builder.append(i > 0 ? "|" : "").append(parameters[i]);
    ++m_log_count;
}

void MonitorLogManager::Update() {
    const double delta = engine::Time::UnscaledDelta();  // frames are as long while the game is paused
    CheckFPS(delta);
    CheckSaveLog(delta);
    CheckSavedLog(delta);
}

void MonitorLogManager::CheckFPS(double delta) {
    const int frame = engine::Time::FrameCount();
    // The first look sets the baseline, so frames from before this component started do not count.
    if (m_last_frame_count == 0) m_last_frame_count = frame;
    m_frame_cost = std::max(m_frame_cost, delta);
    m_fps_check_time += delta;
    if (m_fps_check_time < FPS_CHECK_INTERVAL) return;
    // Divides by the time that really passed, not by the interval: 61 frames in 1.02 seconds give
    // 59.8.
    RecordLog(MonitorLogType::FPS,
              {std::to_string(TimerManager::UnixTime()), std::to_string(TimerManager::GameTime()),
               OneDecimal((frame - m_last_frame_count) / m_fps_check_time),
               std::to_string(static_cast<int64_t>(m_frame_cost * 1000))});
    m_fps_check_time = 0;
    m_last_frame_count = frame;
    m_frame_cost = 0;
}

void MonitorLogManager::CheckSaveLog(double delta) {
    m_log_save_time += delta;
    if (m_log_save_time < SAVE_LOG_INTERVAL && m_log_count < MAX_LOG_COUNT) return;
    SaveLog();
    m_log_save_time = 0;
}

void MonitorLogManager::SaveLog() {
    // If the folder cannot be made, the text stays in memory for a later try.
    if (m_log_builder.empty() || CFileUtil::CreateDirectory(LOGFILE_PATH()) != 0) return;
    if (m_cur_logfile_name.empty()) m_cur_logfile_name = Folder().NewFile();
    CFileUtil::AppendFileSameLine(m_cur_logfile_name, m_log_builder);
    m_log_builder.clear();
    // A file with fewer entries stays open for the next save. At 100 the name and the count are
    // reset together, so the next entry starts a new file with the prefix.
    if (m_log_count < MAX_LOG_COUNT) return;
    Folder().Finish(m_cur_logfile_name);
    m_cur_logfile_name.clear();
    m_log_count = 0;
}

void MonitorLogManager::CheckSavedLog(double delta) {
    m_log_send_time += delta;
    if (m_log_send_time < SEND_LOG_INTERVAL) return;
    m_log_send_time = 0;
    if (m_sending_log < 0) {
        const std::vector<std::string> files = DeleteOldLogs();
        if (BinDatabase::LoginOver()) SendMonitorLogRequest(files);
    } else if (TimerManager::UnixTime() >= m_log_request_time_out_time) {
        m_sending_log = -1;  // the file stays for another time
    }
}

std::vector<std::string> MonitorLogManager::DeleteOldLogs() {
    std::vector<std::string> files = Folder().Finished();
    for (; files.size() > MAX_FILE_COUNT; files.erase(files.begin()))
        CFileUtil::DeleteFile(files.front());
    return files;
}

void MonitorLogManager::SendMonitorLogRequest(const std::vector<std::string>& files) {
    std::string text;
    // The search leaves the content of the chosen file in `text`. Files that are unreadable, empty
    // or too long are passed over, so they do not block those behind them.
    const auto fit = std::ranges::find_if(files, [&](const std::string& file) {
        return CFileUtil::ReadText(file, text) == FileRead::Done && !text.empty() &&
               text.size() <= kLongestUpload;
    });
    if (fit == files.end()) return;
    NetReqPtr request = LogUtil::NewRequest(text);
    const engine::Ref<MonitorLogManager> self = this;
    request->m_suc_callback = [self, path = *fit](const NetReqPtr& done) {
        // After a timeout the number is -1 or that of a newer upload, so a late answer is ignored
        // and the file stays to be sent again.
        if (!self || self->m_sending_log != done->m_seq_num) return;
        self->m_sending_log = -1;
        CFileUtil::DeleteFile(path);
    };
    request->m_fail_callback = [self](const NetReqPtr& done) {
        if (self && self->m_sending_log == done->m_seq_num) self->m_sending_log = -1;
    };
    m_sending_log = request->m_seq_num;
    m_log_request_time_out_time = TimerManager::UnixTime() + LOG_REQUEST_TIMEOUT_INTERVAL;
    NetSocketProtocol::AddRequest(std::move(request));
}

}  // namespace game
