/*
 * Gathers the crash settings in one table and turns the calls on the service into journal lines.
 * The setters only fill the table; Start adds the application's id and writes the whole table as
 * the "start" line. Later calls pass through one private writer that drops them unless the journal
 * has allowed the start, so a service that is switched off or has no id leaves no lines.
 */
#include "platform/services/crash_service.h"

#include "platform/services/service_journal.h"

namespace engine {
namespace {

class LocalCrashService : public CrashService {
  public:
    void SetDebugMode(bool on) override { m_setup.Set("debug", on); }
    void SetQuitAfterReport(bool on) override { m_setup.Set("quit_after_report", on); }
    void SetDefaults(const std::string& channel, const std::string& version, const std::string& user,
                     int delay) override {
        m_setup.Set("channel", channel);
        m_setup.Set("version", version);
        m_setup.Set("user", user);
        m_setup.Set("delay", delay);
    }
    void SetReportExceptionsOnly() override { m_setup.Set("exceptions_only", true); }
    void Start(const std::string& app_id) override {
        // Has to come before the write below, which checks this flag. A repeated Start decides
        // anew, so an empty id then silences the service.
        m_started = m_journal.MayStart(app_id);
        m_setup.Set("app_id", app_id);
        Write("start", m_setup);
    }
    void SetHandler(bool on) override { Write("handler", {{"on", on}}); }
    void SetUser(const std::string& id) override { Write("user", {{"id", id}}); }
    void AddSceneData(const std::string& key, const std::string& value) override {
        Write("scene_data", {{"key", key}, {"value", value}});
    }
    void LogWarning(std::string_view text) override { Write("warning", {{"text", text}}); }
    void Report(const std::string& exception_type, const std::string& message,
                const std::string& remark) override {
        Write("report", {{"type", exception_type}, {"message", message}, {"remark", remark}});
    }

  private:
    void Write(const char* event, const Table& fields) const {
        if (m_started) m_journal.Write(event, fields);
    }

    ServiceJournal m_journal{"crash_report"};
    Table m_setup;
    bool m_started = false;
};

}  // namespace

CrashService& CrashService::Get() {
    static LocalCrashService service;
    return service;
}

}  // namespace engine
