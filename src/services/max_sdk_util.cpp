#include "services/max_sdk_util.h"

#include <string>

#include "core/bus/bin_database.h"
#include "core/settings/const.h"
#include "platform/services/ad_mediation.h"
#include "platform/system/log.h"
#include "services/analytics.h"

namespace game {

void MaxSDKUtil::Init() {
    engine::Log::Error("MaxSDKUtil Init -----");
    engine::AdMediation& service = engine::AdMediation::Get();
    // Set, not added: a reload starts the services again.
    service.onStarted.Set([] {
        engine::Log::Error("MAX SDK Initialized");
        AdjustUtil::Init();
    });
    service.SetKey(Const::Setting("ad_mediation_key", ""));
    if (!Const::IS_RELEASE) service.SetVerbose(true);
    if (const int32_t user = BinDatabase::UserId(); user > 0) {
        engine::Log::Error("userID = " + std::to_string(user));
        service.SetUser(std::to_string(user));
    }
    service.Start();
}

}  // namespace game
