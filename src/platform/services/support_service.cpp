/*
 * Turns customer support calls into journal lines, one named event with its fields per call. A
 * flag set by Start gates them all, so calls made before an accepted start leave no trace.
 */
#include "platform/services/support_service.h"

#include "platform/services/service_journal.h"

namespace engine {
namespace {

class LocalSupportService : public SupportService {
  public:
    void Start(const std::string& key, const std::string& domain, const std::string& app_id) override {
        // Set before the write below, so a start that the journal turns down leaves no line
        // either. A later Start asks again with its own key and may open or close the gate.
        m_started = m_journal.MayStart(key);
        Write("start", {{"domain", domain}, {"app_id", app_id}});
    }
    void SetLanguage(const std::string& language) override { Write("language", {{"language", language}}); }
    void UpdateUser(const Table& facts) override { Write("user", facts); }
    void ShowConversation(int intent, bool human_button) override {
        Write("conversation", {{"intent", intent}, {"human_button", human_button}});
    }
    void ShowQuestions() override { Write("questions", {}); }

  private:
    void Write(const char* event, const Table& fields) const {
        if (m_started) m_journal.Write(event, fields);
    }

    ServiceJournal m_journal{"support"};
    bool m_started = false;
};

}  // namespace

SupportService& SupportService::Get() {
    static LocalSupportService service;
    return service;
}

}  // namespace engine
