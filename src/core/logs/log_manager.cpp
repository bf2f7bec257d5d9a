/*
 * Builds enciphered JSON records and brings them to the log server by two routes. AddCBLog puts
 * urgent records into a queue in memory, which SendImmediately empties in batches; after the
 * login, SaveLog appends the others to a growing file. Such a file is finished when it is full or
 * when no finished one is left to send, and only then does UploadFiles take it. Queue, current
 * file and batch count live in State() and outlast the component, while its own counters and
 * m_refused start anew with it. Created starts both sending loops.
 */
#include "core/logs/log_manager.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <deque>
#include <filesystem>
#include <vector>

#include "core/bus/bin_database.h"
#include "core/bus/timer_manager.h"
#include "core/files/data_paths.h"
#include "core/files/external_lib.h"
#include "core/files/file_util.h"
#include "core/json/json.h"
#include "core/json/json_line.h"
#include "core/logs/debuger.h"
#include "core/logs/log_folder.h"
#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "core/settings/device_description.h"
#include "core/settings/util_user_data.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/error.h"
#include "platform/system/web_request.h"

namespace game {
namespace {

namespace fs = std::filesystem;
using engine::Seconds;

// Indexed by CB_LOG_TYPE, so the order has to follow the enum: IAP is 3 and gives "iap", which
// GenCBLogString compares with.
constexpr const char* kNames[] = {"other", "loading", "new_user", "iap", "error", "apple_ad"};
constexpr const char* kFinished = ".txt";
constexpr const char* kGrowing = ".txt_tmp";
constexpr size_t kMostFiles = 100;
constexpr int kMostBatches = 2;
constexpr size_t kMostWaiting = 10'000;  // urgent records while the log server is away

// The file that records are added to. A record is in it whole or not at all.
class RecordFile {
  public:
    const std::string& Path() const { return m_path; }

    void Add(const std::string& path, std::string_view text) {
        // The file stays open between records and changes only with the path. If opening fails,
        // m_path is left empty, so the next call tries again.
        if (path != m_path) {
            Close();
            m_file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
            if (m_file < 0) engine::ThrowSystemError(errno, path);
            m_path = path;
        }
        // The size before the record is the point to return to when a write fails halfway.
        struct stat before = {};
        fstat(m_file, &before);
        while (!text.empty()) {
            const ssize_t written = write(m_file, text.data(), text.size());
            // A signal interrupted the call before anything was written, so the same bytes are
            // tried again.
            if (written < 0 && errno == EINTR) continue;
            if (written < 0) {
                // Kept aside because ftruncate and close may overwrite errno before it is
                // reported.
                const int error = errno;
                if (ftruncate(m_file, before.st_size) != 0) Close();
                engine::ThrowSystemError(error, path);
            }
            // write may take fewer bytes than it was given; the loop goes on with the rest.
            text.remove_prefix(static_cast<size_t>(written));
        }
    }

    void Close() {
        if (m_file >= 0) close(m_file);
        m_file = -1;
        m_path.clear();
    }

  private:
    int m_file = -1;
    std::string m_path;
};

// What outlives the component when a reload destroys it.
struct Shared {
    engine::Ref<LogManager> manager;
    bool is_quiting = false;
    std::deque<std::string> waiting;
    int batches = 0;  // on their way
    std::string file_name;
    RecordFile file;
};

// Never deleted, so a BatchSlot that is destroyed late still finds its counter.
Shared& State() {
    static auto* s_state = new Shared;
    return *s_state;
}

// Counts a batch for as long as its upload lives, also when a reload ends it.
class BatchSlot {
  public:
    BatchSlot() { ++State().batches; }
    ~BatchSlot() { --State().batches; }
    BatchSlot(const BatchSlot&) = delete;
    BatchSlot& operator=(const BatchSlot&) = delete;
};

LogFolder Folder() {
    return LogFolder(LogManager::LOGFILE_PATH(), kGrowing, kFinished);
}

// The file is closed before it is renamed, so that no further record is added to it under its
// finished name.
void FinishTmpLogFile(const std::string& path) {
    if (State().file.Path() == path) {
        Debuger::LogError("end save log :" + path);
        State().file.Close();
    }
    Folder().Finish(path);
}

// The oldest finished file behind the one that the server refused last, and its records. Without one, the
// files in progress are finished for the next time, which begins at the oldest again; when too many wait, all
// but the oldest are given up.
LogManager::Upload NextUpload(std::string& refused) {
    const std::vector<std::string> files = Folder().Finished();
    if (files.size() > kMostFiles) {
        for (size_t i = 1; i < files.size(); ++i)
            CFileUtil::DeleteFile(files[i]);
        const auto& tell = LogManager::HandedIn().send_telemetry;
        if (tell) tell("[LogManager]Too many cb log number:" + std::to_string(files.size()));
        return {};
    }
    for (const std::string& path : files) {
        std::string text;
        // Paths sort by age, so this passes over the refused file and all older ones. A file that
        // can't be read is left for a later round.
        if (path <= refused || CFileUtil::ReadText(path, text) != FileRead::Done) continue;
        // A client that was killed may have left half a record behind.
        const size_t end = text.rfind("},");
        // SaveLog ends each record with a comma. From {"a":1},{"b":2},{"c the last "}," is the one
        // after b, and the result is [{"a":1},{"b":2}], with the comma dropped.
        if (end != std::string::npos) return {path, "[" + text.substr(0, end + 1) + "]"};
        // Not one whole record is in it, so there is nothing to send.
        CFileUtil::DeleteFile(path);
    }
    refused.clear();
    // This includes the file that SaveLog is filling; it notices that the name is gone and begins
    // another.
    for (const std::string& file : Folder().Growing())
        FinishTmpLogFile(file);
    return {};
}

// A parameter object's members, each with its comma.
std::string MembersOf(const std::string& param_content) {
    if (param_content.empty()) return {};
    const JSONObject param(param_content, false);
    // Text that is no JSON object still travels, as one string under "param".
    if (!JSONObject::IsObject(param)) {
        std::string text;
        Util::AddJsonString(text, "param", Util::EscapeJson(param_content));
        return text;
    }
    if (param.keys_count() == 0) return {};
    std::string text = param.print();
    // The braces give way to a blank in front and a comma behind, and the blank is cut off:
    // {"a":1} becomes "a":1, with the comma that GenCBLogString relies on.
    text.front() = ' ';
    text.back() = ',';
    return text.substr(1);
}

}  // namespace

LogManager::FromAbove& LogManager::HandedIn() {
    static auto* s_handed_in = new FromAbove;
    return *s_handed_in;
}

std::string LogManager::CB_URL() {
    return Const::Setting(Const::IS_RELEASE ? setting::kLogUrl : setting::kDevelopmentLogUrl);
}

std::string LogManager::LOGFILE_PATH() {
    return Util::GetPersistentDataPath() + "log_new_memory";
}

void LogManager::CBLog(CB_LOG_TYPE cb_type, const std::string& content, const std::string& param_content,
                       bool immediate, bool only_did) {
    CBLog(std::string(kNames[static_cast<size_t>(cb_type)]), content, param_content, immediate, only_did);
}

void LogManager::CBLog(const std::string& cb_type, const std::string& content,
                       const std::string& param_content, bool immediate, bool only_did) {
    // After Quitting there is no manager, and the record is dropped.
    if (LogManager* manager = Instance())
        manager->AddCBLog(LOG_TYPE::DEBUG, cb_type, content, param_content, immediate, only_did);
}

LogManager* LogManager::Instance() {
    Shared& state = State();
    // Tested first, so that a late record doesn't create a new object while the client shuts down.
    if (state.is_quiting) return nullptr;
    if (!state.manager) {
        // An object of that name is used again, and GetOrAdd keeps it from getting a second
        // manager.
        engine::SceneObject* object = engine::Scene::Find("LogManager");
        if (!object) object = engine::SceneObject::Create("LogManager");
        state.manager = object->GetOrAdd<LogManager>();
    }
    return state.manager.Get();
}

void LogManager::Created() {
    Run(UploadFiles());
    Run(SendImmediately());
}

void LogManager::Quitting() {
    // Set before the file is closed, as a record that came in through CBLog afterwards would open
    // it again.
    State().is_quiting = true;
    State().file.Close();
}

void LogManager::AddCBLog(LOG_TYPE, const std::string& cb_type, const std::string& content,
                          const std::string& param_content, bool immediate, bool only_did) {
    const bool urgent = immediate || ForceSendImmediately;
    // Before the login only urgent records are taken; others are dropped before the work of
    // building them.
    if (!urgent && !BinDatabase::LoginOver()) return;
    std::string record = GenCBLogString(cb_type, content, param_content, only_did);
    if (urgent) {
        std::deque<std::string>& waiting = State().waiting;
        waiting.push_back(std::move(record));
        // At 10,000 waiting records each new one pushes out the oldest.
        if (waiting.size() > kMostWaiting) waiting.pop_front();
    } else {
        ++m_log_count;
        SaveLog(record);
    }
}

std::string LogManager::GenCBLogString(const std::string& cb_type, const std::string& content,
                                       const std::string& param_content, bool only_did) {
    std::string inner = "{";
    InitCbLogCommonData(inner, only_did);
    Util::AddJsonString(inner, "log_type", Util::EscapeJson(cb_type));
    // Only purchases carry a project in their content: "buy|p1|x" gives the operation "buy" and
    // the project "p1". For other types bar stays npos, and substr takes the whole content, bars
    // included.
    const size_t bar = cb_type == "iap" ? content.find('|') : std::string::npos;
    Util::AddJsonString(inner, "operate", Util::EscapeJson(content.substr(0, bar)));
    if (bar != std::string::npos) {
        // Without a second bar the length comes out far too large, and substr stops at the end of
        // the text: "buy|p1" also gives "p1".
        const std::string project = content.substr(bar + 1, content.find('|', bar + 1) - bar - 1);
        Util::AddJsonString(inner, "project_id", Util::EscapeJson(project));
    }
    inner += MembersOf(param_content);
    // Every member before this ends in a comma, and the last comma becomes the closing brace. A
    // member added without one would lose its last character.
    inner.back() = '}';

    std::string body;
    ExternalLib::EncryptUrl(inner, body);
    // Escaped for builds that do not encipher.
    return R"({"headers":"{}","body":")" + Util::EscapeJson(body) + "\"}";
}

void LogManager::InitCbLogCommonData(std::string& builder, bool only_did) {
    const int64_t now = TimerManager::GameTime();
    // Tells records with the same timestamp apart: the first gets "000", the third "002". If the
    // clock steps back, the count goes on until the time passes its highest value so far.
    if (now > m_last_time) {
        m_cb_count = 0;
        m_last_time = now;
    } else {
        ++m_cb_count;
    }
    char count[16];
    std::snprintf(count, sizeof count, "%03d", m_cb_count);

    const auto add_id = [&](const char* key, int32_t id) {
        // The keys stay in the record with the value 0, so its shape is the same before and after
        // the login.
        Util::AddJsonInt(builder, key, only_did ? 0 : id);
    };
    const auto add_text = [&](const char* key, const std::string& text) {
        Util::AddJsonString(builder, key, Util::EscapeJson(text));
    };
    // May not have been handed in; then, as with an empty answer, the default version below is
    // sent.
    const auto& meta_version = HandedIn().meta_version;
    const std::string meta = meta_version ? meta_version() : std::string();
    add_id("ksid", UtilUserData::GetKindomId());
    add_id("active_sid", UtilUserData::GetServerId());
    add_id("uid", UtilUserData::GetUserId());
    add_id("aid", UtilUserData::GetAllianceId());
    Util::AddJsonLong(builder, "timestamp", now);
    add_text("did", Util::GetDeviceId());
    add_text("os", Util::GetOS());
    add_text("device", Util::GetDevice());
    add_text("app_id", Const::APP_ID);
    add_text("client_version", Util::FloatText(Const::CLIENT_VERSION));
    add_text("platform", Util::GetPlatform());
    add_text("app_version", engine::Device::Facts()->application_version);
    add_text("meta_ver", meta.empty() ? "1.0.0" : meta);
    add_text("cb_count", count);
}

void LogManager::SaveLog(const std::string& record) {
    std::string& name = State().file_name;
    if (CFileUtil::CreateDirectory(LOGFILE_PATH()) != 0) return;
    // AddCBLog has already counted this record. The 101st finds 101 > 100, finishes the file with
    // its 100 records and counts as the first of the next.
    if (m_log_count > SAVE_COUNT) {
        FinishTmpLogFile(name);
        m_log_count = 1;
    }
    std::error_code ignored;
    // NextUpload may have finished the file in the meantime, so the name alone doesn't prove that
    // it is still growing.
    if (name.empty() || !fs::exists(name, ignored)) name = Folder().NewFile();
    try {
        State().file.Add(name, record + ",");
    } catch (const engine::Error& error) {
        Debuger::LogError(std::string("AddSaveLog Error: ") + error.what());
    }
}

engine::Step LogManager::SendImmediately() {
    for (;;) {
        std::deque<std::string>& waiting = State().waiting;
        // At most one batch starts in a frame and two are on their way. With 120 records waiting,
        // 50 and 50 go out, and the last 20 follow once one of those has ended.
        if (State().batches < kMostBatches && !waiting.empty()) {
            std::string batch = "[";
            for (size_t i = 0; i < IMMEDIATE_SEND_COUNT && !waiting.empty(); ++i) {
                batch += waiting.front() + ",";
                waiting.pop_front();
            }
            // The queue wasn't empty, so the last character is a record's comma and not the
            // opening bracket.
            batch.back() = ']';
            Run(UploadBatch(std::move(batch)));
        }
        co_await engine::EndOfFrame{};
    }
}

engine::Step LogManager::UploadBatch(std::string batch) {
    // Held until the coroutine ends, by whichever way, so its place is given back on a timeout
    // too.
    const BatchSlot slot;
    // The body is a copy, because the batch is logged after the upload.
    engine::WebRequest request(engine::HttpRequest{.url = CB_URL(), .body = batch});
    const double start = engine::Time::OutsideSeconds();
    while (!request.IsDone()) {
        if (engine::Time::OutsideSeconds() - start > CB_TIMEOUT) co_return;
        co_await engine::NextFrame{};
    }
    if (!request.Error()) Debuger::Log("upload cblog suc:" + batch);
}

engine::Step LogManager::UploadFiles() {
    for (;;) {
        // Before the login nothing is read from the folder, and the loop only waits.
        Upload next = BinDatabase::LoginOver() ? NextUpload(m_refused) : Upload();
        if (!next.path.empty()) {
            engine::Step upload = UploadFile(std::move(next));
            // Waits for the upload and its pause, so one file at a time is on its way.
            co_await std::move(upload);
        } else {
            std::error_code ignored;
            // The folder appears with the first saved record. Until then a look every 120 seconds
            // is enough; afterwards it is every 5.
            const bool idle = BinDatabase::LoginOver() && !fs::exists(LOGFILE_PATH(), ignored);
            co_await Seconds{idle ? UPLOAD_IDLE_INTERVAL : UPLOAD_INTERVAL};
        }
    }
}

// A file is deleted only after the server took it. After a timeout it stays and is tried again in
// 120 seconds; after an error in 5.
engine::Step LogManager::UploadFile(Upload file) {
    double pause = UPLOAD_INTERVAL;
    {
        engine::WebRequest request(engine::HttpRequest{.url = CB_URL(), .body = std::move(file.records)});
        const double start = engine::Time::OutsideSeconds();
        while (!request.IsDone() && engine::Time::OutsideSeconds() - start <= CB_TIMEOUT)
            co_await engine::NextFrame{};
        if (!request.IsDone()) {
            pause = UPLOAD_IDLE_INTERVAL;
        } else if (!request.Error()) {
            Debuger::Log("upload log file: " + file.path);
            CFileUtil::DeleteFile(file.path);
        } else if (request.Status() / 100 == 4) {
            m_refused = file.path;  // what is wrong with it won't change, and others wait
        }
    }
    co_await Seconds{pause};
}

// A line of type DEBUG at time 1700 reads "<0><1700>text".
std::string LogManager::GenLogString(LOG_TYPE type, const std::string& content) {
    return "<" + std::to_string(static_cast<int32_t>(type)) + "><" +
           std::to_string(TimerManager::GameTime()) + ">" + content + "\n";
}

void LogManager::AddDebugLog(LOG_TYPE type, const std::string& content) {
    m_record_cache += GenLogString(type, content);
    // Drops the oldest bytes, not whole lines: at 10300 bytes the first 60 go, so the text may
    // begin in the middle of a line.
    if (m_record_cache.size() > MAX_RECORD_SIZE)
        m_record_cache.erase(0, m_record_cache.size() - MAX_RECORD_SIZE);
}

}  // namespace game
