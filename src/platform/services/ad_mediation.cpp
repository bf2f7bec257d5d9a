/*
 * Acts out the life of an advert in memory: Load makes a unit ready and Show uses it up, both
 * without effect until Start has succeeded. Events are posted to the dispatcher, so handlers run
 * after the call.
 */
#include "platform/services/ad_mediation.h"

#include <set>

#include "platform/services/service_journal.h"
#include "platform/system/dispatcher.h"

namespace engine {
namespace {

class LocalAdMediation : public AdMediation {
  public:
    void SetKey(const std::string& key) override { m_key = key; }
    void SetVerbose(bool on) override { m_setup.Set("verbose", on); }
    void SetUser(const std::string& id) override { m_setup.Set("user", id); }
    void Start() override {
        // SetKey must come before this, as the journal decides by the key.
        m_started = m_journal.MayStart(m_key);
        if (!m_started) return;
        m_journal.Write("start", m_setup);
        Dispatcher::Post([this] { onStarted(); });
    }
    bool IsStarted() const override { return m_started; }

    void Load(const std::string& unit) override {
        if (!m_started) return;
        m_journal.Write("load", {{"unit", unit}});
        // The failure is settled now, but the unit becomes ready only in the posted task, just
        // before onLoaded.
        Dispatcher::Post([this, unit, failure = Failure()] {
            if (failure != 0) return onLoadFailed(unit, failure);
            m_ready.insert(unit);
            onLoaded(unit);
        });
    }
    bool IsReady(const std::string& unit) const override { return m_ready.contains(unit); }
    void Show(const std::string& unit) override {
        if (!m_started) return;
        // Used up even if showing fails; -1 means that it wasn't ready.
        const int failure = m_ready.erase(unit) > 0 ? Failure() : -1;
        if (failure == 0) m_journal.Write("show", {{"unit", unit}});
        Dispatcher::Post([this, unit, failure] {
            if (failure != 0)
                onShowFailed(unit, failure);
            else
                onHidden(unit);
        });
    }

  private:
    int Failure() const { return m_journal.Setting("fail").Or(0); }

    ServiceJournal m_journal{"ad_mediation"};
    std::string m_key;
    Table m_setup;
    bool m_started = false;
    std::set<std::string> m_ready;
};

}  // namespace

AdMediation& AdMediation::Get() {
    // Lives until the program ends, so posted tasks may hold "this".
    static LocalAdMediation service;
    return service;
}

}  // namespace engine
