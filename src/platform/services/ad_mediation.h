#pragma once

#include <functional>
#include <string>

#include "platform/engine/function.h"

namespace engine {

// One door to many advert networks. Events come on the main thread, never inside the call that leads to them.
// The stand-in loads and shows at once, or fails with the code of the platform settings ("services":
// {"ad_mediation": {"fail": 3}}).
class AdMediation {
  public:
    static AdMediation& Get();

    virtual ~AdMediation() = default;

    virtual void SetKey(const std::string& key) = 0;
    virtual void SetVerbose(bool on) = 0;
    virtual void SetUser(const std::string& id) = 0;
    virtual void Start() = 0;
    virtual bool IsStarted() const = 0;
    Event<> onStarted;

    // Full-screen adverts, by advert unit.
    virtual void Load(const std::string& unit) = 0;
    virtual bool IsReady(const std::string& unit) const = 0;
    virtual void Show(const std::string& unit) = 0;
    Event<std::string> onLoaded;
    Event<std::string, int> onLoadFailed;
    Event<std::string, int> onShowFailed;
    Event<std::string> onHidden;
};

}  // namespace engine
