/*
 * Stands in for the store with one log line.
 */
#include "app/later_services.h"

#include "platform/system/log.h"

namespace game {

void LaterServices::InitPurchases() {
    static bool s_told = false;
    if (!s_told) engine::Log::Info("purchases are switched off in this build");
    s_told = true;
}

// Nothing to undo, since InitPurchases acquires nothing.
void LaterServices::UnInitPurchases() {}

}  // namespace game
